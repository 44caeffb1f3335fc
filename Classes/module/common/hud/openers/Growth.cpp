#include "module/common/hud/Panels.h"

void QNMenuController::enterPetList([[maybe_unused]] uint32_t index) {
  // Later: hud::open<QNXianyuanlu>(*this, panelTags::kPets, 12004 + index);
}

void QNMenuController::enterPetOptimize() {
  // Later: hud::open<QNXianyuanlu>(*this, panelTags::kPets, 12003);
}

void QNMenuController::enterMagicWeapon() {
  // Later: hud::open<QNMagicWeapon>(*this, panelTags::kMagicWeapon);
}

void QNMenuController::enterOccultSciences() {
  // Later: hud::open<QNOccultSciences>(*this, panelTags::kOccult);
}

void QNMenuController::enterVip() {
  // Later: hud::open<QNVipViewLayer>(*this, panelTags::kVip);
}

void QNMenuController::enterRankList() {
  // Later: hud::open<QNRankList>(*this, panelTags::kRankList);
}
