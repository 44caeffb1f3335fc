/*
 * Sorts the server's guild answers into the stored state and then tells those who show it.
 * processRsp passes each message through all its branches, and the id decides which one acts. What
 * is kept is stored before anyone is told, so listeners read the new values. The list, the own
 * guild, joining and the notice are told by notification; other answers open panels through the
 * main scene or call a panel that is already open.
 */
#include "module/BangPai/QNBangPaiData.h"

#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"
#include "module/BangPai/girlPet/QNBeautifulGirlPet.h"
#include "module/BangPai/tree/QNBangPaiTree.h"
#include "module/friend/QNFriendModel.h"
#include "module/model/CCSvrMsg.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// Makes one record for each message, in the same order. An empty field gives an empty vector,
// which clears the list that it replaces.
template <class Message>
std::vector<Ptr<MessageRecord<Message>>> recordsOf(const google::protobuf::RepeatedPtrField<Message>& messages) {
  std::vector<Ptr<MessageRecord<Message>>> records;
  for (const Message& message : messages) records.emplace_back(make<MessageRecord<Message>>(message));
  return records;
}

// Takes a method of the menu controller and calls it on the main scene. Without a main scene
// nothing opens, but the data stored before stays.
void open(void (QNMenuController::*opener)()) {
  if (QNMainScene* scene = QNMainScene::get()) (scene->*opener)();
}

void tellOfOperation(int msgId) {
  if (QNMainScene* scene = QNMainScene::get()) scene->opreatorBangpaiMember(msgId);
}

template <class Answer>
void tellTree(void (QNBangPaiTree::*take)(const Answer&), const Answer& answer) {
  // Answers about watering and rewards aren't kept here, so one that comes after the tree's panel
  // has closed is dropped.
  auto* tree = hud::find<QNBangPaiTree>(panelTags::kGuildTree);
  if (!QNModel::breakIf(!tree)) (tree->*take)(answer);
}

}  // namespace

void QNBangPaiData::processRsp(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  if (id == CS_MSG_SELF_GUILD_QRY && body.has_selfguildqry()) takeGuild(body.selfguildqry());
  if (id == CS_MSG_GUILD_CREATE || id == CS_MSG_GUILD_JOIN) takeJoining(id);
  if (id == CS_MSG_GUILD_NOTICE_MODIFY) notifications::post(kNoticeChanged);
  processMembers(id, body);
  processTree(id, body);
  processGirlPet(id, body);
}

// The HUD asks for the new guild now. Its panel opens if the player has waited for that, and not for another by now.
void QNBangPaiData::takeJoining(int msgId) {
  hud::passAwaited(msgId, CS_MSG_SELF_GUILD_QRY);
  notifications::post(kJoined);
}

void QNBangPaiData::takeGuild(const SelfGuildQryRsp& answer) {
  // An answer without info is read as the list of guilds. It replaces guilds_ and leaves own_ as
  // it was.
  if (answer.has_info()) {
    setSelfBangpaiInfo(make<QNSelfGuildInfo>(answer.info()));
    notifications::post(kOwnGuildCame);
  } else {
    guilds_ = recordsOf(answer.entry());
    notifications::post(kListCame);
  }
}

// --- members

template <class Answer>
void QNBangPaiData::takeOperation(int msgId, const Answer& answer) {
  // The list and the name must be in place before tellOfOperation, because the scene gets only the
  // message id and has to fetch the rest from here.
  setGuildMemberInfoArray(recordsOf(answer.entry()));
  setMemName(answer.name());
  tellOfOperation(msgId);
}

void QNBangPaiData::processMembers(int id, const SvrMsgBody& body) {
  if (id == CS_MSG_GUILD_MEM_LIST_QRY && body.has_guildmemlistqry()) takeMemberList(body.guildmemlistqry());
  if (id == CS_MSG_GUILD_JOIN_COND_MODIFY || id == CS_MSG_GUILD_QUIT) tellOfOperation(id);
  if (id == CS_MSG_GUILD_MEM_INVITE && body.has_guildmeminvite()) takeOperation(id, body.guildmeminvite());
  if (id == CS_MSG_GUILD_MEM_KICK && body.has_guildmemkick()) takeOperation(id, body.guildmemkick());
  if (id == CS_MSG_GUILD_CHIEF_ABDICATE && body.has_guildchiefabdicate()) takeOperation(id, body.guildchiefabdicate());
  if (id == CS_MSG_GUILD_MEM_DEMOTION && body.has_guildmemdemotion()) takeOperation(id, body.guildmemdemotion());
  if (id == CS_MSG_GUILD_MEM_PROMOTION && body.has_guildmempromotion()) takeOperation(id, body.guildmempromotion());
}

void QNBangPaiData::takeMemberList(const GuildMemListQryRsp& answer) {
  setGuildMemberInfoArray(recordsOf(answer.entry()));
  // The exchange reads the flag and sets it back to true, so false holds for one answer only. Then
  // the friend model gets the members and no panel opens.
  if (std::exchange(showMemberList, true)) return open(&QNMenuController::showBanpaiMemberLayer);
  friends().manageBangPaiMember(members_);
}

// --- the tree

void QNBangPaiData::processTree(int id, const SvrMsgBody& body) {
  // Only the query stores the tree and opens its panel; the other two answers go to the open
  // panel.
  if (id == CS_MSG_GUILD_TREE_QRY && body.has_guildtreeqry()) {
    setTreeInfo(make<QNGuildTreeInfo>(body.guildtreeqry()));
    open(&QNMenuController::openBangpaiTree);
  } else if (id == CS_MSG_GUILD_TREE_WATER && body.has_guildtreewater()) {
    tellTree(&QNBangPaiTree::updateUIWithData, body.guildtreewater());
  } else if (id == CS_MSG_GUILD_TREE_REWARD_GET && body.has_guildtreerewardget()) {
    tellTree(&QNBangPaiTree::getAwardFinish, body.guildtreerewardget());
  }
}

// --- the girl pet

void QNBangPaiData::processGirlPet(int id, const SvrMsgBody& body) {
  if (id == CS_MSG_GUILD_BEAUTY_QRY) takeGirlPet(body.guildbeautyqry());
  if (id == CS_MSG_GUILD_BEAUTY_BUY) takeOtherGirlPet(body.guildbeautybuy().beautyid(), true);
  if (id == CS_MSG_GUILD_BEAUTY_CHANGE) takeOtherGirlPet(body.guildbeautychange().beautyid(), false);
  if (id == CS_MSG_GUILD_BEAUTY_INTERACT) takeInteraction(body.guildbeautyinteract());
}

void QNBangPaiData::takeGirlPet(const GuildBeautyQryRsp& answer) {
  // The query's answer says nothing of the last interaction, so the old value is carried over.
  girlPet_ = {answer.avatarid(), answer.level(), answer.exp(), answer.usableqinjintimes(), girlPet_.lastInteraction};
  // Starts anew with the first pet in slot 0 and zeros elsewhere, so pets missing from the answer
  // don't linger. Then each id goes one slot below its number: 4 into slot 3.
  owned_ = {1};
  for (const uint32_t id : answer.ownedavatarid()) setGirlPetArray(id - 1, id);
  open(&QNMenuController::openBeautyGirlPet);
}

void QNBangPaiData::takeOtherGirlPet(uint32_t id, bool bought) {
  // Stored even when the panel is closed, so that it shows the right pet when it opens next.
  girlPet_.id = id;
  if (bought) setGirlPetArray(id - 1, id);
  if (auto* panel = hud::find<QNBeautifulGirlPet>(panelTags::kGirlPet)) panel->updateGirlPetInfo(id, bought);
}

void QNBangPaiData::takeInteraction(const GuildBeautyInteractRsp& answer) {
  // The values go in by position and are all uint32_t, so the order of GirlPet's fields must not
  // change without this line and the one in takeGirlPet. The id stays, as an interaction doesn't
  // change the pet.
  girlPet_ = {girlPet_.id, answer.level(), answer.exp(), answer.usableqinjintimes(), answer.type()};
  if (auto* panel = hud::find<QNBeautifulGirlPet>(panelTags::kGirlPet)) panel->updateBeautyInfo();
}

void QNBangPaiData::setGirlPetArray(uint32_t index, uint32_t value) {
  // Ids 1 to 10 have a slot. Id 0 arrives as the largest uint32_t and is ignored, as are 11 and
  // above.
  if (index < owned_.size()) owned_[index] = value;
}
