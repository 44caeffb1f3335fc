/*
 * Opens chat, mail, friends and the panels of the guild. The guild's panels come in two halves: a
 * request goes out, and once its data has arrived a second method opens the panel, if takeAwaited
 * confirms that it is still wanted. The tree and the girl pet may also appear unasked, within the
 * limits that mayShow sets. The members, the tree and the girl pet close the guild's main panel
 * and take its place.
 */
#include <algorithm>

#include "Hub.h"
#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/BangPai/GuildRequests.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/BangPai/QNBangPaiLayer.h"
#include "module/BangPai/girlPet/QNBeautifulGirlPet.h"
#include "module/BangPai/joining/QNBangPaiChuangjian.h"
#include "module/BangPai/joining/QNBangPaiGuideLayer.h"
#include "module/BangPai/members/QNBangPaiMemberLayer.h"
#include "module/BangPai/tree/QNBangPaiTree.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/chat/mail/QNMailSystem.h"
#include "module/common/panel/QNParts.h"
#include "module/friend/QNNewFriend.h"

using namespace Quen::Msg;

namespace {

// The guild's tree and its girl pet may also come of themselves. Then the tree renews its open panel and the girl pet
// closes hers, or else they cover none but that of the guild; and not that either while the player is on the way back
// to it.
bool mayShow(const QNMenuController& hud, int tag, int msgId) {
  // takeAwaited comes first so that the mark is used up even if the panel is already open. Left
  // behind, it would later let an unasked panel through.
  if (hud::takeAwaited(msgId) || hud.getChildByTag(tag)) return true;
  if (Quen::isPending(CS_MSG_SELF_GUILD_QRY)) return false;
  return std::ranges::none_of(hud.getChildren(), [](const engine::Ptr<engine::Node>& child) {
    return hud::isWindow(*child) && child->getTag() != panelTags::kGuild;
  });
}

}  // namespace

void QNMenuController::enterChatLayer() { hud::open<QNNewChatLayer>(*this, panelTags::kChat); }

void QNMenuController::enterMailSystem() { hud::open<QNMailSystem>(*this, panelTags::kMail); }

void QNMenuController::enterFriends() { friends().open(QNFriendModel::kLists); }

void QNMenuController::openFriend(uint32_t mode) {
  // The mode is kept even if it lies outside kLists to kInviteGuild; such a mode just opens no
  // panel.
  friends().openMode = static_cast<QNFriendModel::Mode>(mode);
  if (mode < QNFriendModel::kLists || mode > QNFriendModel::kInviteGuild) return;
  hud::open<QNNewFriend>(*this, panelTags::kFriends);
}

// --- the guild

void QNMenuController::enterBangPai() { guildRequests::ownGuild(); }

void QNMenuController::reqNewGuild() { Quen::JustSendTheMsg(CS_MSG_SELF_GUILD_QRY); }

void QNMenuController::showBangPai() {
  if (!hud::takeAwaited(CS_MSG_SELF_GUILD_QRY)) return;
  if (auto* guild = hud::open<QNBangPaiLayer>(*this, panelTags::kGuild)) guild->initData(guilds().getSelfBangpaiInfo());
}

void QNMenuController::showBangpaiGuideLayer() {
  // This waits for the same request as showBangPai. Whichever of the two is called first uses up
  // the mark, so one request opens one of the panels and not both.
  if (!hud::takeAwaited(CS_MSG_SELF_GUILD_QRY)) return;
  if (auto* list = hud::open<QNBangPaiGuideLayer>(*this, panelTags::kGuildList))
    list->initData(guilds().getGuildList());
}

void QNMenuController::createBangPai() { hud::open<QNBangPaiChuangjian>(*this, panelTags::kGuildFounding); }

void QNMenuController::showBanpaiMemberLayer() {
  if (!hud::takeAwaited(CS_MSG_GUILD_MEM_LIST_QRY)) return;
  closeViewerByTag(panelTags::kGuild);
  auto* list = hud::open<QNBangPaiMemberLayer>(*this, panelTags::kGuildMembers);
  if (list) list->updateUIWithData(guilds().getGuildMemberInfoArray());
}

void QNMenuController::openBangpaiTree() {
  if (!mayShow(*this, panelTags::kGuildTree, CS_MSG_GUILD_TREE_QRY)) return;
  closeViewerByTag(panelTags::kGuild);
  // bringUp keeps a tree that is already open, and initData then renews it. hud::open, used for
  // the girl pet below, would close it instead.
  if (auto* tree = hud::bringUp<QNBangPaiTree>(*this, panelTags::kGuildTree)) tree->initData(guilds().getTreeInfo());
}

void QNMenuController::openBeautyGirlPet() {
  if (!mayShow(*this, panelTags::kGirlPet, CS_MSG_GUILD_BEAUTY_QRY)) return;
  closeViewerByTag(panelTags::kGuild);
  hud::open<QNBeautifulGirlPet>(*this, panelTags::kGirlPet);
}

void QNMenuController::opreatorBangpaiMember(int operation) {
  // Has to be read before the guild's panel is closed on the next line, or the panel would already
  // be gone. When it is true, the player has quit with that panel open, and a short message takes
  // the place of renewing the member list.
  const bool hasLeft = operation == CS_MSG_GUILD_QUIT && getChildByTag(panelTags::kGuild);
  closeViewerByTag(panelTags::kGuild);
  if (hasLeft) {
    QNParts::tipsBox(this, say("quitBangpaiSuccess"));
    return;
  }
  // Other operations, and a quit without the guild's main panel open, are answered in the member
  // list, which is expected to be there.
  auto* list = getChild<QNBangPaiMemberLayer>(panelTags::kGuildMembers);
  if (QNModel::breakIf(!list)) return;
  list->updateUIWithData(guilds().getGuildMemberInfoArray());
  // The list gets its new members first and only then hears which operation took place and whom it
  // concerned.
  list->receiveMsgId(operation, guilds().getMemName());
}
