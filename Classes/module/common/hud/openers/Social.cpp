/*
 * Puts the social panels on the menu, each under a fixed tag from panelTags. The friends and guild
 * entries open nothing themselves: they send a request. The friends entry also leaves the wanted
 * mode in the shared friend model, where openFriend() writes it too. Three of the guild views
 * close the guild panel as their first step.
 */
#include "QNGlobal.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/chat/mail/QNMailSystem.h"
#include "module/common/hud/Panels.h"
#include "module/friend/QNNewFriend.h"

void QNMenuController::enterChatLayer() { hud::open<QNNewChatLayer>(*this, panelTags::kChat); }

void QNMenuController::enterMailSystem() { hud::open<QNMailSystem>(*this, panelTags::kMail); }

void QNMenuController::enterFriends() {
  // The mode goes into the model before the list is asked for, so it is already there when the
  // answer is handled.
  QNGlobal::model()->friendModel->openMode = QNFriendModel::kLists;
  QNFriendModel::getFriendList();
}

void QNMenuController::openFriend(uint32_t mode) {
  QNGlobal::model()->friendModel->openMode = static_cast<QNFriendModel::Mode>(mode);
  // Both ends belong to the range: kLists and kInviteGuild still open the panel.
  if (mode < QNFriendModel::kLists || mode > QNFriendModel::kInviteGuild) return;
  hud::open<QNNewFriend>(*this, panelTags::kFriends);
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
  // Closed by its tag, so this needs no pointer to the guild panel.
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
