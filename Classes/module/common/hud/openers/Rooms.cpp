/*
 * The guild fight's entry is a shorthand for the general invitation call with fixed arguments.
 */
#include "module/common/hud/Panels.h"

void QNMenuController::reqMutiCopyInfo() {
  // Later: QNRoomMgr
}

void QNMenuController::openInviteFriendMessageBox(uint32_t, uint32_t, const std::string&, uint32_t) {
  // Later: QNRoomMgr
}

void QNMenuController::enterGuildPKCallBack() { openInviteFriendMessageBox(3, 0, "", 0); }
