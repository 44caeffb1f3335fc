/*
 * Opens the bag, on a particular page if need be, and the shops. The entries for gems and smelting
 * get the bag from bringUpBag and then turn it to their page, whereas enterBag opens it as it is.
 */
#include "QNModel.h"
#include "hud/Panels.h"
#include "module/Items/bag/QNBagController.h"
#include "module/Items/shops/auction/QNAuctionLayer.h"
#include "module/Items/shops/mall/MarketModel.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/Items/shops/mystery/QNMysticalStore.h"

namespace {

// It doesn't pop in: it may have to slide aside at once.
QNBagController* bringUpBag(QNMenuController& hud) {
  // A bag already open is used again, so going from gems to smelting turns its page and doesn't
  // make a second bag.
  if (QNBagController* bag = QNBagController::get()) return bag;
  QNBagController* bag = QNBagController::create();
  QNLayout::AddLayerSetMidAndPop(&hud, bag, panelTags::kBag, QNLayout::kMiddle, QNPanel::kPanelZ, QNPOP_NONE);
  return bag;
}

}  // namespace

void QNMenuController::enterBag() { hud::open<QNBagController>(*this, panelTags::kBag); }

void QNMenuController::enterGemCompose() {
  if (QNBagController* bag = bringUpBag(*this)) bag->setBagType(QNBagController::kGems);
}

void QNMenuController::enterGemIdentify() {
  if (QNBagController* bag = bringUpBag(*this)) bag->openNewGemUpgrade(-1);
}

void QNMenuController::enterSmelt() {
  if (QNBagController* bag = bringUpBag(*this)) bag->setBagType(QNBagController::kSmelting);
}

// --- shops

void QNMenuController::enterMarket(uint32_t store) {
  constexpr uint32_t kLastStore = 3;
  // Stores run from 0 to 3. A higher number is logged and opens nothing, so the cast below only
  // meets numbers in that range.
  if (store > kLastStore) {
    return QNModel::writeToLogFile("+++++++++++++++++++++++ No this market Index!!++++++++++++++++++");
  }
  // Chosen before the panel opens, because the panel itself is handed no store.
  MarketModel::getInstance()->setShopType(static_cast<Quen::Msg::EMall_Stroe_Type>(store));
  hud::open<QNMarketLayer>(*this, panelTags::kMarket);
}

void QNMenuController::enterAuction() { hud::open<QNAuctionLayer>(*this, panelTags::kAuction); }

void QNMenuController::enterMythShop() { hud::open<QNMysticalStore>(*this, panelTags::kMysteryShop); }
