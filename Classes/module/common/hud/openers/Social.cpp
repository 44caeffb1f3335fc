#include "QNPbController.h"
#include "module/common/hud/Panels.h"

void QNMenuController::enterChatLayer() {
  // Later: hud::open<QNNewChatLayer>(*this, panelTags::kChat);
}

void QNMenuController::enterMailSystem() {
  // Later: hud::open<QNMailSystem>(*this, panelTags::kMail);
}

void QNMenuController::enterFriends() {
  // Later: QNFriendModel's open mode becomes 1, then its getFriendList.
}

void QNMenuController::openFriend([[maybe_unused]] uint32_t mode) {
  // Later: QNFriendModel keeps the mode; hud::open<QNNewFriend>(*this, panelTags::kFriends) for 1, 2 and 3.
}

// --- the guild

void QNMenuController::enterBangPai() { Quen::JustSendTheMsg(Quen::Msg::CS_MSG_SELF_GUILD_QRY); }

void QNMenuController::showBangPai() {
  // Later: hud::open<QNBangPaiLayer>(*this, panelTags::kGuild);
}

void QNMenuController::showBangpaiGuideLayer() {
  // Later: hud::open<QNBangPaiGuideLayer>(*this, panelTags::kGuildList);
}

void QNMenuController::createBangPai() {
  // Later: hud::open<QNBangPaiChuangjian>(*this, panelTags::kGuildFounding);
}

void QNMenuController::showBanpaiMemberLayer() {
  closeViewerByTag(panelTags::kGuild);
  // Later: hud::open<QNBangPaiMemberLayer>(*this, panelTags::kGuildMembers);
}

void QNMenuController::openBangpaiTree() {
  closeViewerByTag(panelTags::kGuild);
  // Later: hud::open<QNBangPaiTree>(*this, panelTags::kGuildTree);
}

void QNMenuController::openBeautyGirlPet() {
  closeViewerByTag(panelTags::kGuild);
  // Later: hud::open<QNBeautifulGirlPet>(*this, panelTags::kGirlPet);
}

void QNMenuController::opreatorBangpaiMember([[maybe_unused]] int operation) {
  // Later: the guild panel closes; "quitBangpaiSuccess", or QNBangPaiMemberLayer is renewed and told the operation.
}
