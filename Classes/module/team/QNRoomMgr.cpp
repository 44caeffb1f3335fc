/*
 * Keeps the one record of the room, room_, and moves it between server and screens. Requests are
 * built by describe out of that record, so it must hold the right room before one is sent and may
 * be cleared only after one is built. Answers enter at proccessRsp, which changes the record and
 * then has an open window redraw itself from it; news of team copies goes on to processCopy.
 * Leaving runs through two Leaving objects, one for the room and one for the copy, which tell a
 * late answer from news about the present room.
 */
#include "module/team/QNRoomMgr.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "QNSceneController.h"
#include "hud/Panels.h"
#include "module/common/hud/QNMenuItemIconCtrl.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/team/QNRoom.h"
#include "module/team/copy/QNMutiCopy.h"
#include "module/team/copy/TeamCopies.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"

using namespace Quen::Msg;

namespace {

bool isTaken(const RoomMemberInfo& slot) { return slot.roleid() != 0; }
// The window is looked up at each use and may be null, as the room can exist while no window shows
// it.
QNRoom* roomPanel() { return hud::find<QNRoom>(panelTags::kRoom); }
QNMutiCopy* display() { return hud::find<QNMutiCopy>(panelTags::kTeamCopy); }

}  // namespace

// --- the room

size_t QNRoomMgr::getRoomSizeByRoomType() const {
  if (room_.type == ROOM_TYPE_MULTI_COPY) return 4;
  return room_.type == ROOM_TYPE_GUILD_PK ? 5 : 6;
}

double QNRoomMgr::getMutiCopyEndTime() const {
  const std::optional<TeamCopy> copy = TeamCopy::find(room_.copyId);
  // The tables give seconds: 1800 become 0.5 hours. An unknown copy has 0.
  return copy ? copy->seconds / 3600.0 : 0;
}

double QNRoomMgr::getMutiCopyTimeLeft() const {
  // The cast comes before the division, which would otherwise cut to whole hours. With 0.5 hours
  // allowed and 900 seconds gone, 0.25 are left; after the end the result is negative.
  return getMutiCopyEndTime() - static_cast<double>(engine::clock::seconds() - copyBegan_) / 3600;
}

void QNRoomMgr::copyBegins() { copyBegan_ = engine::clock::seconds(); }

void QNRoomMgr::recordBox(uint32_t roomType, uint32_t copyId, BoxType box) {
  setRoomType(roomType);
  room_.copyId = copyId;
  box_ = box;
}

void QNRoomMgr::showAgain() {
  QNMainScene* scene = QNMainScene::get();
  // Without a room there is nothing to show, and in a team copy the window would lie over the
  // fight.
  if (!scene || getOwnSlot() == kSlots || QNMainScene::isTeamCopy(scene->getSceneId())) return;
  if (isInGuildBattle()) return scene->enterGuildPK(guildBattle().getActivityState(), 0);
  openPanel(*scene);
}

// The server may know copies that the tables don't. Without its window nothing would lead out of their room.
void QNRoomMgr::openPanel(QNMainScene& scene) {
  scene.openRoom(room_.type, room_.copyId);
  if (roomPanel()) return;
  // The request must be built before closeRoom clears the id and type that it is made of.
  leavingRoom_.askUnseen(CS_MSG_LEAVE_ROOM, describe(&CltMsgBody::mutable_leaveroomrqst), &scene);
  closeRoom();
}

bool QNRoomMgr::isInGuildBattle() const { return guildBattle().getOwnSlot() < QNGuildPKMgr::kGuilds; }

bool QNRoomMgr::setRoomType(uint32_t type) {
  // The number comes from outside, so it is checked before the cast; an unknown one leaves the old
  // type in place.
  if (!eRoomType_IsValid(static_cast<int>(type))) return false;
  room_.type = static_cast<eRoomType>(type);
  return true;
}

// --- its members

const RoomMemberInfo& QNRoomMgr::getRoomMemberInfo(size_t slot) const {
  // A slot past the end gives an empty member with role id 0. So callers may pass getOwnSlot()
  // unchecked even outside a room, where it is kSlots.
  return slot < kSlots ? room_.slots[slot] : RoomMemberInfo::default_instance();
}

size_t QNRoomMgr::getMemberIndexByMemberId(uint64_t roleId) const {
  // Empty slots have role id 0 too, so a search for 0 would find the first of them instead of
  // nobody.
  if (roleId == 0) return kSlots;
  // When nobody matches, find returns the end, and the distance from the beginning is 7, which is
  // kSlots.
  return static_cast<size_t>(std::ranges::find(room_.slots, roleId, &RoomMemberInfo::roleid) - room_.slots.begin());
}

size_t QNRoomMgr::getOwnSlot() const { return getMemberIndexByMemberId(hub().getRoleId()); }

size_t QNRoomMgr::countMembers() const { return static_cast<size_t>(std::ranges::count_if(room_.slots, isTaken)); }

uint64_t QNRoomMgr::getCaptainId() const {
  const auto captain = std::ranges::find_if(room_.slots, isCaptain);
  return captain == room_.slots.end() ? 0 : captain->roleid();
}

bool QNRoomMgr::checkIfNeedCoundDown() const {
  // Stays false when the captain is alone, so that a room without others doesn't start counting.
  bool anybody = false;
  for (const RoomMemberInfo& member : room_.slots) {
    if (!isTaken(member) || isCaptain(member)) continue;
    if (!isReady(member)) return false;
    anybody = true;
  }
  return anybody;
}

void QNRoomMgr::addOneMemberInfo(size_t slot, const RoomMemberInfo& member) {
  if (slot < kSlots) room_.slots[slot] = member;
}

// --- requests

// The request in that field of the body. It names the room by whichever of type, id and copy it has fields for; `fill`
// sets the rest.
template <class Request, class... Fill>
CltMsg QNRoomMgr::describe(Request* (CltMsgBody::*field)(), Fill... fill) const {
  CltMsg message;
  Request& request = *(message.mutable_msgbody()->*field)();
  // These tests are made at compile time for each type of request, so one function serves messages
  // with different fields.
  if constexpr (requires { request.roomtype(); }) request.set_roomtype(room_.type);
  if constexpr (requires { request.roomid(); }) request.set_roomid(room_.id);
  if constexpr (requires { request.copyid(); }) {
    // A copy id of 0 is left unset, so the message doesn't carry the field at all.
    if (room_.copyId != 0) request.set_copyid(room_.copyId);
  }
  (fill(request), ...);
  return message;
}

template <class Request, class... Fill>
void QNRoomMgr::send(int msgId, Request* (CltMsgBody::*field)(), Fill... fill) const {
  CltMsg message = describe(field, fill...);
  Quen::sendMsg(message, msgId);
}

void QNRoomMgr::reqRoomNumOfCopy() const {
  // The fill runs after describe has set the record's type and replaces it, so team copies are
  // asked for even if the last room was a guild's.
  send(CS_MSG_GET_ALL_ROOM_NUM, &CltMsgBody::mutable_getallroomnumrqst,
       [](auto& request) { request.set_roomtype(ROOM_TYPE_MULTI_COPY); });
}

void QNRoomMgr::reqCreateRoom() const { send(CS_MSG_CREATE_ROOM, &CltMsgBody::mutable_createroomrqst); }

void QNRoomMgr::reqJoinRoom() const { send(CS_MSG_JOIN_ROOM, &CltMsgBody::mutable_joinroomrqst); }

void QNRoomMgr::reqLeaveRoom() {
  // The request is built now and kept for the second try, when the record may have changed. The
  // window is what the wait hangs on: if it is still there at the end, closeRoom runs without the
  // server's word.
  leavingRoom_.ask(CS_MSG_LEAVE_ROOM, describe(&CltMsgBody::mutable_leaveroomrqst), roomPanel(),
                   [this] { closeRoom(); });
}

void QNRoomMgr::reqRemoveMember(uint64_t roleId) const {
  if (roleId == 0) return;
  send(CS_MSG_REMOVE_MEMB, &CltMsgBody::mutable_removemembrqst, [=](auto& request) { request.set_roleid(roleId); });
}

void QNRoomMgr::reqReadyState() const {
  const RoomMemberInfo& myself = getRoomMemberInfo(getOwnSlot());
  // Outside a room the own member is empty, and no request goes out.
  if (!isTaken(myself)) return;
  const eMembState state = isReady(myself) ? MEMB_STATE_NOT_READY : MEMB_STATE_READY;
  send(CS_MSG_UPDATE_MEMB_STATE, &CltMsgBody::mutable_updatemembstaterqst,
       [=](auto& request) { request.set_membstate(state); });
}

void QNRoomMgr::reqRoomState() const {
  if (room_.id == 0 || room_.type == ROOM_TYPE_GUILD_PK) return;
  const eRoomState state = room_.state == ROOM_STATE_LOCKED ? ROOM_STATE_OPEN : ROOM_STATE_LOCKED;
  send(CS_MSG_UPDATE_ROOM_STATE, &CltMsgBody::mutable_updateroomstaterqst,
       [=](auto& request) { request.set_roomstate(state); });
}

void QNRoomMgr::reqInvitationOthers(const std::string& name) const {
  send(CS_MSG_INVITE_ROOM_FRID, &CltMsgBody::mutable_inviteroomfridrqst,
       [&](auto& request) { request.set_rolename(name); });
}

void QNRoomMgr::reqAnswerInvitation() const {
  if (QNMainScene* scene = QNMainScene::get()) scene->StopPlayerMove();  // or what he walks to would cover the room
  send(CS_MSG_ANSWER_ROOM_FRID_INVITE, &CltMsgBody::mutable_answerroomfridinvite);
}

void QNRoomMgr::reqStartGame() const {
  // A second tap before the answer sends nothing. QNRoom::timeIsUp looks at the same pending
  // request before it lets the captain leave.
  if (Quen::isPending(CS_MSG_BEGIN_ROOM_ACTION)) return;
  send(CS_MSG_BEGIN_ROOM_ACTION, &CltMsgBody::mutable_beginroomactionrqst);
}

void QNRoomMgr::reqMutiCopyInfo() const { send(CS_MSG_QURY_MULTI_INFO, &CltMsgBody::mutable_qurymultiinforqst); }

void QNRoomMgr::reqLeaveMutiCopy() {
  if (Quen::isPending(CS_MSG_LEAVE_MULTI_COPY)) return;
  // The wait hangs on the main scene here, because a copy is left by changing scenes and not by
  // closing a window.
  leavingCopy_.ask(CS_MSG_LEAVE_MULTI_COPY, describe(&CltMsgBody::mutable_leavemulticopyrqst), QNMainScene::get(),
                   [this] { leaveCopy(); });
}

void QNRoomMgr::reqMutiCopyResult() const { send(CS_MSG_MULTI_PAYMENT, &CltMsgBody::mutable_multipaymentrqst); }

void QNRoomMgr::reqBuyBuff(uint32_t buffId) const {
  if (Quen::isPending(CS_MSG_BUY_MULTI_BUFF)) return;
  send(CS_MSG_BUY_MULTI_BUFF, &CltMsgBody::mutable_multibuffrqst, [=](auto& request) { request.set_buffid(buffId); });
}

// --- answers

void QNRoomMgr::proccessRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  // The cases here work without a main scene, as they change the record first. What is left goes
  // to processCopy, which drops its message when there is no scene.
  switch (message.getMsgId()) {
    case CS_MSG_CREATE_ROOM:
    case CS_MSG_JOIN_ROOM:
    case CS_MSG_ROOM_MEMB_INFO:
      // These three answers carry the whole room. Only the one to creating it marks the player as
      // its captain outright; for the others his rank in the list decides.
      if (body.has_retroominfo()) takeRoom(body.retroominfo(), message.getMsgId() == CS_MSG_CREATE_ROOM);
      return;
    case CS_MSG_LEAVE_ROOM:
      // The role is compared first, because takeLateAnswer spends the deadline: another member's
      // leaving must not use it up.
      if (body.memblveroomrsp().roleid() == hub().getRoleId() && leavingRoom_.takeLateAnswer()) return;
      return removeMember(body.memblveroomrsp().roleid(), body.memblveroomrsp().captainid());
    case CS_MSG_REMOVE_MEMB:
      // This news names no new captain, and 0 matches nobody in removeMember.
      return removeMember(body.removemembrsp().roleid(), 0);
    case CS_MSG_UPDATE_MEMB_STATE:
      return changeMemberState(body.updatemembstatersp());
    case CS_MSG_UPDATE_ROOM_STATE:
      if (body.has_updateroomstatersp()) room_.state = body.updateroomstatersp().roomstate();
      return;
    case CS_MSG_SEND_ROOM_FRID_INVITE:
      return takeInvitation(body.sendroomfridinvite());
    case CS_MSG_ADD_NEW_ROOM_MEMB:
      return addMember(body.addnewroommemb().membinfo());
    default:
      return processCopy(message);
  }
}

void QNRoomMgr::processCopy(const CCSvrMsg& message) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_GET_ALL_ROOM_NUM:
      return scene->enterMutiCopy(body.getallroomnumrsp());
    case CS_MSG_NOTICE_CHANGE_SCENE:
      if (!setRoomType(body.noticechangescene().roomtype())) return;
      room_.copyId = body.noticechangescene().copyid();
      if (room_.type != ROOM_TYPE_MULTI_COPY) return;
      // The server has taken him along from the room that he left: when it lets him go, that means this copy.
      if (getOwnSlot() == kSlots) leavingRoom_ = {};
      if (QNRoom* panel = roomPanel()) panel->updateRoomMemberInfo(true);  // the captain has started in time
      return scene->enterMutiCopyScene();
    case CS_MSG_QURY_MULTI_INFO:
      if (display() && body.has_qurymultiinforsp()) display()->updateMutiCopyInfo(body.qurymultiinforsp());
      return;
    case CS_MSG_MULTI_COPY_BUFF_INFO:
      if (display()) display()->updateBufInfo(body.copybuffinfo());
      return;
    case CS_MSG_MULTI_PAYMENT:
      if (display()) display()->showMutiCopyResult(body.multicopypayment());
      return;
    case CS_MSG_LEAVE_MULTI_COPY:
      // A leaver of 0 counts as the player himself, like his own role id.
      if (const uint64_t leaver = body.leavemulticopyrsp().roleid(); leaver != 0 && leaver != hub().getRoleId()) {
        return removeMember(leaver, 0);
      }
      // A late answer is about a copy that he was already let out of, so it must not throw him out
      // of the present one.
      if (!leavingCopy_.takeLateAnswer()) leaveCopy();
      return;
    default:
      return;
  }
}

void QNRoomMgr::leaveCopy() {
  const QNMainScene* scene = QNMainScene::get();
  // In a normal scene he is out already. Returning here also keeps the record, which may by now be
  // that of a new room.
  if (!scene || scene->checkIfNormalScene()) return;
  clearRoomInfo();
  QNSceneController::returnToTown();
}

// An invitation may have come just before this room. Its box is closed, because refusing it would clear the record.
// In its copy or battle the members are told anew when one of them comes back.
void QNRoomMgr::takeRoom(const RetRoomInfo& room, bool asCaptain) {
  const uint32_t copyId = room.has_copyid() ? room.copyid() : room_.copyId;
  // The whole record is replaced, so slots that the message doesn't fill are empty and nobody from
  // an earlier room stays behind.
  room_ = {room.roomid(), room.roomtype(), room.roomstate(), copyId, asCaptain, {}};
  size_t slot = 0;
  for (const RoomMemberInfo& member : room.membarray()) addOneMemberInfo(slot++, member);
  // Somebody who comes back to a room that he leads gets the flag by his rank, though this answer
  // isn't the one to creating it.
  if (checkIfMyselfIsCaptain()) room_.captain = true;
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  // A box that asks whether to leave stays open.
  if (box_ != kLeave) scene->closeViewerByTag(panelTags::kRoomBox);
  const bool isAtBoard = isInGuildBattle() && hud::isOpen(panelTags::kGuildBattle);
  if (QNMainScene::isTeamCopy(hub().getNextSceneId()) || isAtBoard) return;
  openPanel(*scene);
}

// There is one record for the own room and for the one that invites. So an invitation is ignored while the player is in
// a room, still in the copy of one that has ended, or asked whether to end his sweep for one, and forgotten when its
// box doesn't open.
void QNRoomMgr::takeInvitation(const SendRoomFridInvite& invitation) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene || getOwnSlot() < kSlots || QNMainScene::isTeamCopy(hub().getNextSceneId())) return;
  if (scene->getChildByTag(panelTags::kRoomBox) || scene->getChildByTag(panelTags::kSweepNotice)) return;
  // At the event's first minute its button may still wait for its turn.
  if (hudButtons().getButtonStatus(buttonTags::kTeamCopy) != BUTTON_OPEN) scene->getItemIconCtrl()->manageMutiBoss();
  const Room before = room_;
  // The answer to an invitation names its room out of this record, so the id has to be here before
  // the box can be accepted. The copy in `before` undoes it if no box opens.
  room_.id = invitation.roomid();
  scene->openInviteFriendMessageBox(invitation.roomtype(), invitation.copyid(), invitation.rolename(), kAccept);
  if (!scene->getChildByTag(panelTags::kRoomBox)) room_ = before;
}

void QNRoomMgr::addMember(const RoomMemberInfo& member) {
  if (room_.id == 0) return;  // it has been left meanwhile
  // The first free slot, which may lie between taken ones; in a full room this is kSlots and the
  // newcomer is ignored.
  const auto slot = static_cast<size_t>(std::ranges::find_if_not(room_.slots, isTaken) - room_.slots.begin());
  // News of a member who is already listed is ignored too, or he would hold two slots.
  if (slot == kSlots || !isTaken(member) || getMemberIndexByMemberId(member.roleid()) < kSlots) return;
  addOneMemberInfo(slot, member);
  // A newcomer in a gap moves those after him. With slots 0, 1 and 3 taken he gets slot 2, and the
  // card of slot 3 goes one seat on, so taps must be held back for a moment. At the end of the row
  // nobody moves.
  if (std::any_of(room_.slots.begin() + static_cast<ptrdiff_t>(slot) + 1, room_.slots.end(), isTaken)) seats_.changed();
  // Somebody new stops the countdown; his getting ready can start it again.
  if (QNRoom* panel = roomPanel()) panel->updateRoomMemberInfo(true);
}

// A guild's room ends with its captain; any other goes on under a new one.
void QNRoomMgr::removeMember(uint64_t roleId, uint64_t newCaptain) {
  if (roleId != 0 && roleId == hub().getRoleId()) {
    const bool isSettled = display() && display()->getChildByTag(QNMutiCopy::kAward);  // to be read first
    // In a copy this leads back to the town, unless the award is on show: then just the room is
    // closed, and he can go on reading.
    return QNMainScene::isTeamCopy(hub().getNextSceneId()) && !isSettled ? leaveCopy() : closeRoom();
  }
  const size_t slot = getMemberIndexByMemberId(roleId);
  if (slot == kSlots) return;
  if (room_.type == ROOM_TYPE_GUILD_PK && isCaptain(room_.slots[slot])) return closeRoom();
  // The slot is emptied before the new captain gets his rank, so a captain who leaves isn't found
  // beside his heir.
  removeOneMemberInfo(slot);
  seats_.changed();
  if (const size_t heir = getMemberIndexByMemberId(newCaptain); heir < kSlots) {
    // The rank must be in the record before the window is redrawn, as seats, buttons and the
    // countdown follow from it.
    room_.slots[heir].set_membrank(MEMB_RANK_CAPTAIN);
    if (heir == getOwnSlot()) room_.captain = true;
  }
  // A leaver may have been the last one not ready. With the captain, B ready and C not, C's going
  // makes the check true, and the countdown starts.
  if (QNRoom* panel = roomPanel()) panel->updateRoomMemberInfo(!checkIfNeedCoundDown());
}

void QNRoomMgr::changeMemberState(const UpdateMembStateRsp& news) {
  const size_t slot = getMemberIndexByMemberId(news.roleid());
  if (slot == kSlots) return;
  // The state is stored first, because updateReadyState reads it back from the record.
  room_.slots[slot].set_membstate(news.membstate());
  if (QNRoom* panel = roomPanel()) panel->updateReadyState(slot);
}

// An open question whether to leave the room closes too.
void QNRoomMgr::closeRoom() {
  // This comes before the test for a scene, so the room is forgotten even when there is no window
  // to close.
  clearRoomInfo();
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  scene->closeRoom();
  if (box_ == kLeave) scene->closeViewerByTag(panelTags::kRoomBox);
}
