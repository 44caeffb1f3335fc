#include "QNModel.h"
#include "module/common/hud/Panels.h"

void QNMenuController::enterBag() {
  // Later: hud::open<QNBagController>(*this, panelTags::kBag);
}

void QNMenuController::enterGemCompose() {
  // Later: hud::bringUp<QNBagController>(*this, panelTags::kBag), without popping in, then its setBagType(2).
}

void QNMenuController::enterGemIdentify() {
  // Later: the same QNBagController, then its openNewGemUpgrade(-1).
}

void QNMenuController::enterSmelt() {
  // Later: the same QNBagController, then its setBagType(4).
}

// --- shops

void QNMenuController::enterMarket(uint32_t store) {
  constexpr uint32_t kLastStore = 3;
  if (store > kLastStore) {
    return QNModel::writeToLogFile("+++++++++++++++++++++++ No this market Index!!++++++++++++++++++");
  }
  // Later: MarketModel's setShopType(store), then hud::open<QNMarketLayer>(*this, panelTags::kMarket);
}

void QNMenuController::enterAuction() {
  // Later: hud::open<QNAuctionLayer>(*this, panelTags::kAuction);
}

void QNMenuController::enterMythShop() {
  // Later: hud::open<QNMysticalStore>(*this, panelTags::kMysteryShop);
}
