/*
 * Opens the recharge panel, after closing the main scene's other layers, and the first payment
 * panel, which leaves them alone.
 */
#include "hud/Panels.h"
#include "module/FirstPay/QNNewFirstPay.h"
#include "module/payCharge/QNNewPayLayer.h"

void QNMenuController::openPayCharge() {
  if (getChildByTag(panelTags::kRecharge)) return;
  closeAllLayerOnMainScene();
  hud::open<QNNewPayLayer>(*this, panelTags::kRecharge);
}

void QNMenuController::enterFirstPay() { hud::open<QNNewFirstPay>(*this, panelTags::kFirstPay); }
