/*
 * Keeps the one shared record of where the mall opens and what is being bought, and makes purchase
 * requests of it. The three requests carry the same fields and differ in their message id; the
 * goods must have been chosen before.
 */
#include "module/Items/shops/mall/MarketModel.h"

#include "QNPbController.h"

using namespace Quen::Msg;

MarketModel* MarketModel::getInstance() {
  static MarketModel instance;
  return &instance;
}

// Overwrites the one instance with a fresh one, so pointers from `getInstance` stay valid.
void MarketModel::releaseRes() { *getInstance() = {}; }

void MarketModel::choose(uint32_t store, uint32_t kind, uint32_t cfgId, uint32_t price) {
  setClickStroeType(store);
  setClickItemType(kind);
  setClickCfgID(cfgId);
  setClickItemPrice(price);
}

void MarketModel::reqBuy(uint32_t count) const { send(CS_MSG_MALL_BUY_ITEM, count); }
void MarketModel::reqBuySpe(uint32_t count) const { send(CS_MSG_MALL_BUY_SPE_ITEM, count); }
void MarketModel::reqBuyLimit() const { send(CS_MSG_MALL_BUY_LIMIT_ITEM, 1); }

// The price isn't sent, only store, kind, id and count.
void MarketModel::send(int msgId, uint32_t count) const {
  CltMsg request;
  MallBuyItemRqst& wish = *request.mutable_msgbody()->mutable_mallbuyitemrqst();
  wish.set_storetype(static_cast<int32_t>(getClickStroeType()));
  wish.set_itemtype(getClickItemType());
  wish.set_itemconfid(getClickCfgID());
  wish.set_itemcount(count);
  Quen::sendMsg(request, msgId);
}
