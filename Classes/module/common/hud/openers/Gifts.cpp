#include "QNPbController.h"
#include "module/common/hud/Panels.h"

void QNMenuController::enterGameHelper() {
  // Later: hud::open<QNGameHelper>(*this, panelTags::kGameHelper);
}

void QNMenuController::enterLoginAward() {
  // Later: from level 3 on, while award days wait: hud::open<QNLoginAward>(*this, panelTags::kLoginAward).
}

void QNMenuController::enterLevelGift() {
  // Later: hud::open<QNLevelGift>(*this, panelTags::kLevelGift);
}

void QNMenuController::enterRandomAward() {
  // Later: hud::open<QNqishengtan>(*this, panelTags::kAltar);
}

void QNMenuController::enterZhaoCaiFu() {
  // Later: hud::open<QNJiShen>(*this, panelTags::kWorship);
}

void QNMenuController::openActivationNum() {
  // Later: hud::open<QNActivation>(*this, panelTags::kGiftCode);
}

void QNMenuController::openOnlinePackage() {
  // Later: QNPlayerAndOnlinePackage's showOnlineAward(5).
}

void QNMenuController::openPlayerPackage() {
  // Later: the bag's getPlayerAndOnlinePkg(6) goes to QNPlayerAndOnlinePackage's showPlayerAward(item, 4).
}

void QNMenuController::openFarm() {
  // Later: hud::open<QNTree>(*this, panelTags::kFarm);
}

void QNMenuController::openGallery([[maybe_unused]] int module) {
  // Later: hud::open<QNGallery>(*this, panelTags::kGallery), with that module.
}

void QNMenuController::sendAchieveRsq() { Quen::JustSendTheMsg(Quen::Msg::CS_MSG_ACHIEVE_ROLE_TASK_INFO); }
