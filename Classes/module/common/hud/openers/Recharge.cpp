#include "module/common/hud/Panels.h"

void QNMenuController::openPayCharge() {
  if (getChildByTag(panelTags::kRecharge)) return;
  closeAllLayerOnMainScene();
  // Later: hud::open<QNNewPayLayer>(*this, panelTags::kRecharge);
}

void QNMenuController::enterFirstPay() {
  // Later: hud::open<QNNewFirstPay>(*this, panelTags::kFirstPay);
}
