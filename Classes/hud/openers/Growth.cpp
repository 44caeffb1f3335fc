/*
 * Opens the panels for pets, the magic weapon, occult sciences, VIP and ranks. The two pet entries
 * share one panel and tag and differ only in the page.
 */
#include "hud/Panels.h"
#include "module/magicWeapon/QNMagicWeapon.h"
#include "module/occult/QNOccultSciences.h"
#include "module/role/pets/QNXianyuanlu.h"
#include "module/role/ranks/QNRankList.h"
#include "module/role/vip/QNVipViewLayer.h"

void QNMenuController::enterPetList(uint32_t index) {
  // The job pages follow one another, so the recruit guide's index 1 opens the one after
  // kFirstJobPage.
  hud::open<QNXianyuanlu>(*this, panelTags::kPets, QNXianyuanlu::kFirstJobPage + static_cast<int>(index));
}

void QNMenuController::enterPetOptimize() { hud::open<QNXianyuanlu>(*this, panelTags::kPets, QNXianyuanlu::kOwnPage); }

void QNMenuController::enterMagicWeapon() { hud::open<QNMagicWeapon>(*this, panelTags::kMagicWeapon); }

void QNMenuController::enterOccultSciences() { hud::open<QNOccultSciences>(*this, panelTags::kOccult); }

void QNMenuController::enterVip() { hud::open<QNVipViewLayer>(*this, panelTags::kVip); }

void QNMenuController::enterRankList() { hud::open<QNRankList>(*this, panelTags::kRankList); }
