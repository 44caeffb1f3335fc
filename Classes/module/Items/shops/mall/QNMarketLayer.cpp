/*
 * Turns the server's mall messages into lists and offers: `update` takes the waiting ones,
 * `processMsg` sorts them, and `keepList`, `refreshSpeInfo` and `refreshLimmiteInfo` store and
 * draw them. A tab shows its kept list if there is one and asks for it otherwise. Both offers are
 * bought through the one item that `MarketModel` holds, so `choose` has to run right before the
 * dialog opens or the request leaves. `onEnter` and `onExit` tell the server that the player is in
 * or out, and entering once more is also how new offers are asked for.
 */
#include "module/Items/shops/mall/QNMarketLayer.h"

#include <utility>

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/mall/MarketListBoard.h"
#include "module/Items/shops/mall/MarketModel.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/model/ItemType.h"
#include "module/model/QNSocketController.h"
#include "module/model/SvrMsgModel.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace Quen::Msg;

// The layout's tags for the four parts that both offers have, under different numbers: the price,
// for one, is 20004 for the special offer and 20011 for the limited one.
struct QNMarketLayer::OfferTags {
  int icon, name, basePrice, price;
};

namespace {

constexpr int kPriority = -10;
constexpr int kButtonPriority = -100;
constexpr int kStockText = 20020;
constexpr int kIconTag = 1;  // on an offer's holder
constexpr int kDialogZ = 50000;
constexpr uint32_t kMostAtOnce = 999;
constexpr int64_t kOfferDelay = 3;  // seconds after its end, when the server surely has the next one

constexpr uint32_t kFirstCacheKey = 100;  // of the stores' lists among the kept messages

// Store 0 is kept under 100 and store 3 under 103, so the keys stand in a row and `renewPrices`
// can drop them in a loop.
uint32_t cacheKeyOf(int store) { return kFirstCacheKey + static_cast<uint32_t>(store); }

// A template because the special and the limited offer are separate message types that merely
// share these field names.
template <class Offer>
void choose(const Offer& offer) {
  MarketModel::getInstance()->choose(static_cast<uint32_t>(offer.storetype()), offer.itemtype(), offer.itemconfid(),
                                     offer.itemnowprice());
}

// For who buys: how many are left, and what they cost before, doesn't matter to it.
template <class Offer>
bool isSameDeal(const Offer& one, const Offer& other) {
  // An offer of the same item at 40 instead of 50 gold is another deal; one whose base price alone
  // went from 90 to 80 is the same.
  return one.storetype() == other.storetype() && one.itemtype() == other.itemtype() &&
         one.itemconfid() == other.itemconfid() && one.itemnowprice() == other.itemnowprice();
}

}  // namespace

// --- coming and going

QNMarketLayer::~QNMarketLayer() { MarketModel::releaseRes(); }

bool QNMarketLayer::init() {
  if (!load("panelkit/shangcheng.json", Fit::Window, kLayout)) return false;
  setButtons({{kClose, &QNMarketLayer::close}});
  // One callback serves the tabs 12003 to 12006. It gets the button's tag and takes `kFirstTab`
  // off to find the store.
  setButtons(
      {
          {kFirstTab, kFirstTab + kStores - 1, &QNMarketLayer::switchTypeCallback},
          {kBuySpecial, &QNMarketLayer::menuBuyCallBack},
          {kBuyLimited, &QNMarketLayer::reqBuyLimmite},
          {kRecharge, &QNMarketLayer::chargeCallback},
      },
      kButtonPriority);
  if (!setModal(kPriority, kClose)) return false;
  QNParts::label(this, "", {.size = 22, .color = colors::kYellow}, {.at = {866, 120}, .tag = kGold});

  MarketModel& market = *MarketModel::getInstance();
  // Somebody asked for a certain item before opening the mall. Store and id are taken over, and
  // the flag is cleared so that the next visit starts at store 0 without a wish.
  if (market.getbOpen()) {
    store_ = market.getShopType();
    wanted_ = market.getItemId();
    market.setbOpen(false);
  }
  // Answers that an earlier visit didn't wait for are no news now.
  hub().pbController->globalRecevieList({CS_MSG_MALL_BUY_ITEM, CS_MSG_MALL_BUY_SPE_ITEM, CS_MSG_MALL_BUY_LIMIT_ITEM});
  // Has to come after `store_` is set: store 2 gives tab 12005, which leads back to 2, so the
  // callback sees no change of store and keeps `wanted_`.
  switchTypeCallback(kFirstTab + store_);
  scheduleUpdate();
  return true;
}

void QNMarketLayer::onEnter() {
  QNPanel::onEnter();
  notifications::observe(news::kGold, {this, &QNMarketLayer::updateGoldNum});
  notifications::observe(news::kRefused + std::to_string(CS_MSG_MALL_BUY_LIMIT_ITEM),
                         {this, [](Ref*) { reqEnterMarket(); }});  // others may have bought the rest
  // The observer hears only of later changes, and the label was made empty, so the present amount
  // is written here.
  updateGoldNum();
  reqEnterMarket();
}

void QNMarketLayer::onExit() {
  notifications::ignoreAll(this);
  reqExitMarket();
  QNPanel::onExit();
}

void QNMarketLayer::update(float /*seconds*/) {
  const auto messages = hub().pbController->globalRecevieList({CS_MSG_MALL_STORE_ITEM, CS_MSG_MALL_BUY_ITEM,
                                                               CS_MSG_MALL_SPE_STAT_INFO, CS_MSG_MALL_LIMIT_STAT_INFO,
                                                               CS_MSG_MALL_BUY_SPE_ITEM, CS_MSG_MALL_BUY_LIMIT_ITEM});
  for (const Ptr<CCSvrMsg>& message : messages) processMsg(*message);
  // The time is moved on before the request leaves. Otherwise it would stay in the past, and each
  // update would ask again until the answer came.
  if (nextOffersAt_ == 0 || clock::seconds() < nextOffersAt_) return;
  awaitNextOffers();
  reqEnterMarket();
}

void QNMarketLayer::processMsg(CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_MALL_STORE_ITEM:
      // A message without the part that its id promises is dropped, here and in the cases below.
      if (body.has_mallstoreitemrsp()) keepList(message);
      return;
    case CS_MSG_MALL_LIMIT_STAT_INFO:
      if (body.has_malllimitstatinfo()) refreshLimmiteInfo(body.malllimitstatinfo());
      return;
    case CS_MSG_MALL_SPE_STAT_INFO:
      break;
    default:  // the answer to a purchase
      notice::show("buyItemSuccess", this);
  }
  // The answer to a purchase may carry the special offer as well, so this serves both the push and
  // the answers.
  if (body.has_mallspestatinfo()) refreshSpeInfo(body.mallspestatinfo());
}

void QNMarketLayer::updateGoldNum() { getChild<Label>(kGold)->setText(std::to_string(ownRole::number(ROLE_GOLD))); }

void QNMarketLayer::chargeCallback() {
  if (QNMainScene* scene = QNMainScene::get()) scene->openPayCharge();
  remove();
}

// --- the stores

void QNMarketLayer::switchTypeCallback(int tab) {
  // The wish belongs to the store it came with. A player who turns to another tab has given it up.
  if (tab - kFirstTab != store_) wanted_ = 0;
  store_ = tab - kFirstTab;
  setMenuStatus();
  // The old list goes before the new one is there, so that another store's goods don't stand under
  // this tab while the answer is on its way.
  removeChildByTag(kList);
  const CCSvrMsg* kept = hub().svrMsgModel->objectForKey(cacheKeyOf(store_));
  if (kept) return showList(kept->getBody().mallstoreitemrsp());
  reqMarketListByType();
}

// An open list stays until the new one comes.
void QNMarketLayer::renewPrices() {
  hub().pbController->globalRecevieList({CS_MSG_MALL_STORE_ITEM});  // what a closed mall didn't wait for
  for (int store = 0; store < kStores; ++store) hub().svrMsgModel->removeObjectForKey(cacheKeyOf(store));
  // Just the open store is asked for again at once. The others have lost their kept list, so
  // `switchTypeCallback` asks when their tab is chosen.
  if (const auto* mall = hud::find<QNMarketLayer>(panelTags::kMarket)) mall->reqMarketListByType();
}

void QNMarketLayer::setMenuStatus() {
  for (int store = 0; store < kStores; ++store) setButtonChosen(kFirstTab + store, store == store_);
}

void QNMarketLayer::reqMarketListByType() const {
  CltMsg request;
  request.mutable_msgbody()->mutable_mallstoreitemrqst()->set_storetype(store_);
  Quen::sendMsg(request, CS_MSG_MALL_STORE_ITEM);
}

// A list that comes late is kept for its own tab, and a second one for the same tab only shown.
void QNMarketLayer::keepList(CCSvrMsg& message) {
  const MallStoreItemRsp& goods = message.getBody().mallstoreitemrsp();
  // Checked before the number becomes a key, since keys outside the four stores would never be
  // cleared by `renewPrices`.
  if (!EMall_Stroe_Type_IsValid(goods.storetype())) {
    return QNModel::writeToLogFile("+++++++++++++++++ WARNING : not exist this type!");
  }
  // The key comes from the answer, not from the open tab: with store 2 open, an answer for store 1
  // goes under 101 and isn't drawn.
  hub().svrMsgModel->addObject(&message, cacheKeyOf(goods.storetype()));
  const auto* shown = getChild<MarketListBoard>(kList);
  // A board that already offers these goods isn't rebuilt, which also spares an open dialog, as
  // `showList` would close it.
  if (goods.storetype() == store_ && !(shown && shown->offers(goods))) showList(goods);
}

void QNMarketLayer::showList(const MallStoreItemRsp& goods) {
  // A list can still be open here only when new goods came for the same store, because a change of
  // tab has removed it before. The special offer's dialog is left to `refreshSpeInfo`.
  if (getChildByTag(kList)) {
    removeChildByTag(kList);
    const auto* dialog = getChild<QNChooseNum>(kDialog);
    if (dialog && !dialog->isForSpecialOffer()) removeChildByTag(kDialog);  // it names yesterday's price
  }
  // Read and cleared in one step, so the player is led to the item once and a later list of this
  // store opens as usual.
  const uint32_t wanted = std::exchange(wanted_, 0);
  MarketListBoard* list = QNParts::add(this, MarketListBoard::create(goods, wanted), {.at = {148, 56}, .tag = kList});
  if (wanted == 0) return;
  // A negative index means that the store doesn't have the item. The list stays open all the same,
  // with a notice over it.
  const int index = list->getItemIndex(wanted);
  if (index >= 0) return list->showCellOfIndex(index);
  notice::show("noItem", this);
}

void QNMarketLayer::askHowMany(bool isSpecialOffer) {
  if (isClosing()) return;
  const MarketModel& market = *MarketModel::getInstance();
  // The mall's goods lie in no cell, hence the index 0. Their id and type travel in the parameters
  // for shop and mask, and `initData` sorts that out.
  QNChooseNum::createOn(this, kDialog, kDialogZ)
      ->initData(isSpecialOffer ? QNChooseNum::kMallSpecialOffer : QNChooseNum::kMallGoods, CHOOSE_BUY_IN_MALL,
                 kMostAtOnce, 0, market.getClickCfgID(), market.getClickItemType());
}

// --- the offers

template <class Offer>
void QNMarketLayer::showOffer(const Offer& offer, const OfferTags& tags) {
  const auto kind = static_cast<int>(offer.itemtype());
  // Items that the client's tables don't know get no icon, but their prices are still shown.
  const bool isKnown = items().getItemDictById(kind, offer.itemconfid()) != nullptr;
  put(tags.icon, isKnown ? QNQualityIcon::CreateIconWithQualityByID(offer.itemconfid(), kind) : nullptr, kIconTag);
  setText(tags.name, items().getItemNameById(kind, offer.itemconfid()), getRoomToEdge(tags.name));
  setNumber(tags.basePrice, offer.itembaseprice());
  setNumber(tags.price, offer.itemnowprice());
}

void QNMarketLayer::refreshSpeInfo(const MallSpeStatInfo& offer) {
  // Compared before `special_` is overwritten. The dialog stands for the deal that was chosen when
  // it opened, so another item or price closes it, while a new base price alone doesn't.
  const auto* dialog = getChild<QNChooseNum>(kDialog);
  if (dialog && dialog->isForSpecialOffer() && !isSameDeal(special_, offer)) removeChildByTag(kDialog);
  special_ = offer;
  showOffer(offer, {.icon = 12, .name = 20005, .basePrice = 20002, .price = 20004});
}

void QNMarketLayer::refreshLimmiteInfo(const MallLimitStatInfo& offer) {
  // One touch buys this offer, so a deal that changes just under the finger must not be taken for
  // the one that was meant; `reqBuyLimmite` asks `isMeant` for that. A stock that falls from 5 to
  // 4 is no change.
  if (!isSameDeal(limited_, offer)) limitedDeal_.changed();
  limited_ = offer;
  // Reads the remaining time from `limited_`, which therefore has to be stored first.
  awaitNextOffers();
  showOffer(offer, {.icon = 20, .name = 20012, .basePrice = 20009, .price = 20011});
  setText(kStockText, QNFormat::text(say("Percentage"), offer.itemcount(), offer.itemmaxcount()));
}

// By the clock: a timer would stand still while the phone sleeps.
void QNMarketLayer::awaitNextOffers() {
  // The message gives the seconds that are left: 600 at clock 1000 means asking at 1603. With 0
  // there is no end to wait for, and `update` doesn't ask.
  nextOffersAt_ = limited_.itemtime() == 0 ? 0 : clock::seconds() + limited_.itemtime() + kOfferDelay;
}

void QNMarketLayer::reqEnterMarket() { Quen::JustSendTheMsg(CS_MSG_MALL_ENTER); }

void QNMarketLayer::reqExitMarket() {
  // The farewell is sent only over a standing connection; leaving the panel doesn't depend on it.
  if (hub().socketController->isConnected()) Quen::JustSendTheMsg(CS_MSG_MALL_EXIT);
}

void QNMarketLayer::menuBuyCallBack() {
  // The id is 0 until the first offer has come, and then there is nothing to choose.
  if (special_.itemconfid() == 0) return;
  choose(special_);
  askHowMany(true);
}

void QNMarketLayer::reqBuyLimmite() {
  // Does nothing before the first offer, too soon after a change of deal, or while an earlier
  // purchase is unanswered, so a double touch sends one request.
  if (limited_.itemconfid() == 0 || !limitedDeal_.isMeant() || Quen::isPending(CS_MSG_MALL_BUY_LIMIT_ITEM)) return;
  if (limited_.itemcount() == 0) return notice::show("limmiteButTips", this);
  if (!isItem(limited_.itemtype())) return;
  removeChildByTag(kDialog);  // another thumb may have opened it, and it buys what was chosen last
  choose(limited_);
  MarketModel::getInstance()->reqBuyLimit();
}
