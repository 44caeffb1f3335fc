#include "module/team/QNRoomMgr.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "QNSceneController.h"
#include "module/common/hud/Panels.h"
#include "module/common/panel/Patience.h"
#include "module/team/QNRoom.h"
#include "module/team/copy/QNMutiCopy.h"
#include "module/team/copy/TeamCopies.h"

using namespace Quen::Msg;

namespace {

bool isTaken(const QNRoomMgr::Member& slot) { return slot.roleid() != 0; }
QNMutiCopy* display() { return hud::find<QNMutiCopy>(panelTags::kTeamCopy); }

}  // namespace

// --- the room

size_t QNRoomMgr::getRoomSizeByRoomType() const {
  if (room_.type == ROOM_TYPE_MULTI_COPY) return 4;
  return room_.type == ROOM_TYPE_GUILD_PK ? 5 : 6;
}

double QNRoomMgr::getMutiCopyEndTime() const {
  const std::optional<TeamCopy> copy = TeamCopy::find(room_.copyId);
  return copy ? copy->seconds / 3600.0 : 0;
}

void QNRoomMgr::recordBox(uint32_t roomType, uint32_t copyId, BoxType box) {
  setRoomType(roomType);
  room_.copyId = copyId;
  box_ = box;
}

bool QNRoomMgr::setRoomType(uint32_t type) {
  if (!eRoomType_IsValid(static_cast<int>(type))) return false;
  room_.type = static_cast<eRoomType>(type);
  return true;
}

// --- its members

const QNRoomMgr::Member& QNRoomMgr::getRoomMemberInfo(size_t slot) const {
  return slot < kSlots ? room_.slots[slot] : Member::default_instance();
}

size_t QNRoomMgr::getMemberIndexByMemberId(uint64_t roleId) const {
  if (roleId == 0) return kSlots;
  return static_cast<size_t>(std::ranges::find(room_.slots, roleId, &Member::roleid) - room_.slots.begin());
}

size_t QNRoomMgr::getOwnSlot() const { return getMemberIndexByMemberId(hub().getRoleId()); }

size_t QNRoomMgr::countMembers() const { return static_cast<size_t>(std::ranges::count_if(room_.slots, isTaken)); }

bool QNRoomMgr::checkIfNeedCoundDown() const {
  bool anybody = false;
  for (const Member& member : room_.slots) {
    if (!isTaken(member) || isCaptain(member)) continue;
    if (!isReady(member)) return false;
    anybody = true;
  }
  return anybody;
}

// --- requests

template <class Request>
Request& QNRoomMgr::nameRoom(Request* request) const {
  if constexpr (requires { request->roomtype(); }) request->set_roomtype(room_.type);
  if constexpr (requires { request->roomid(); }) request->set_roomid(room_.id);
  if constexpr (requires { request->copyid(); }) {
    if (room_.copyId != 0) request->set_copyid(room_.copyId);
  }
  return *request;
}

void QNRoomMgr::reqRoomNumOfCopy() const {
  CltMsg request;
  request.mutable_msgbody()->mutable_getallroomnumrqst()->set_roomtype(ROOM_TYPE_MULTI_COPY);
  Quen::sendMsg(request, CS_MSG_GET_ALL_ROOM_NUM);
}

void QNRoomMgr::reqCreateRoom() const {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_createroomrqst());
  Quen::sendMsg(request, CS_MSG_CREATE_ROOM);
}

void QNRoomMgr::reqJoinRoom() const {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_joinroomrqst());
  Quen::sendMsg(request, CS_MSG_JOIN_ROOM);
}

void QNRoomMgr::reqLeaveRoom() {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_leaveroomrqst());
  Quen::sendMsg(request, CS_MSG_LEAVE_ROOM);
  patience::leaveAnyway(hud::find<QNRoom>(panelTags::kRoom), [this] { closeRoom(); });
}

void QNRoomMgr::reqRemoveMember(uint64_t roleId) const {
  if (roleId == 0) return;
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_removemembrqst()).set_roleid(roleId);
  Quen::sendMsg(request, CS_MSG_REMOVE_MEMB);
}

void QNRoomMgr::reqReadyState() const {
  const Member& myself = getRoomMemberInfo(getOwnSlot());
  if (!isTaken(myself)) return;
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_updatemembstaterqst())
      .set_membstate(isReady(myself) ? MEMB_STATE_NOT_READY : MEMB_STATE_READY);
  Quen::sendMsg(request, CS_MSG_UPDATE_MEMB_STATE);
}

void QNRoomMgr::reqRoomState() const {
  if (room_.id == 0 || room_.type == ROOM_TYPE_GUILD_PK) return;
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_updateroomstaterqst())
      .set_roomstate(room_.state == ROOM_STATE_LOCKED ? ROOM_STATE_OPEN : ROOM_STATE_LOCKED);
  Quen::sendMsg(request, CS_MSG_UPDATE_ROOM_STATE);
}

void QNRoomMgr::reqInvitationOthers(const std::string& name) const {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_inviteroomfridrqst()).set_rolename(name);
  Quen::sendMsg(request, CS_MSG_INVITE_ROOM_FRID);
}

void QNRoomMgr::reqAnswerInvitation() const {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_answerroomfridinvite());
  Quen::sendMsg(request, CS_MSG_ANSWER_ROOM_FRID_INVITE);
}

void QNRoomMgr::reqStartGame() const {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_beginroomactionrqst());
  Quen::sendMsg(request, CS_MSG_BEGIN_ROOM_ACTION);
}

void QNRoomMgr::reqMutiCopyInfo() const {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_qurymultiinforqst());
  Quen::sendMsg(request, CS_MSG_QURY_MULTI_INFO);
}

void QNRoomMgr::reqLeaveMutiCopy() {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_leavemulticopyrqst());
  Quen::sendMsg(request, CS_MSG_LEAVE_MULTI_COPY);
  patience::leaveAnyway(display(), [this] { leaveCopy(); });
}

void QNRoomMgr::reqMutiCopyResult() const {
  CltMsg request;
  nameRoom(request.mutable_msgbody()->mutable_multipaymentrqst());
  Quen::sendMsg(request, CS_MSG_MULTI_PAYMENT);
}

void QNRoomMgr::reqBuyBuff(uint32_t buffId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_multibuffrqst()->set_buffid(buffId);
  Quen::sendMsg(request, CS_MSG_BUY_MULTI_BUFF);
}

// --- answers

void QNRoomMgr::proccessRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_CREATE_ROOM:
    case CS_MSG_JOIN_ROOM:
    case CS_MSG_ROOM_MEMB_INFO:
      if (body.has_retroominfo()) takeRoom(body.retroominfo(), message.getMsgId() == CS_MSG_CREATE_ROOM);
      return;
    case CS_MSG_LEAVE_ROOM:
      return removeMember(body.memblveroomrsp().roleid(), body.memblveroomrsp().captainid());
    case CS_MSG_REMOVE_MEMB:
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
      if (room_.type == ROOM_TYPE_MULTI_COPY) scene->enterMutiCopyScene();
      return;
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
      return leaveCopy();
    default:
      return;
  }
}

void QNRoomMgr::leaveCopy() {
  const QNMainScene* scene = QNMainScene::get();
  if (!scene || scene->checkIfNormalScene()) return;
  clearRoomInfo();
  QNSceneController::switchSceneById(hub().getReturnSceneId());
}

// An invitation may have slipped in before the answer. Its box goes: refusing it would wipe this room from the record.
void QNRoomMgr::takeRoom(const RetRoomInfo& room, bool asCaptain) {
  room_ = {room.roomid(),    room.roomtype(),
           room.roomstate(), room.has_copyid() ? room.copyid() : room_.copyId,
           asCaptain,        {}};
  std::copy_n(room.membarray().begin(), std::min<size_t>(room.membarray().size(), kSlots), room_.slots.begin());
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  scene->closeViewerByTag(panelTags::kRoomBox);
  scene->openRoom(room_.type, room_.copyId);
}

// The record holds one room: an invitation counts only when its box opens, and never in a room.
void QNRoomMgr::takeInvitation(const SendRoomFridInvite& invitation) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene || scene->getChildByTag(panelTags::kRoomBox) || getOwnSlot() < kSlots) return;
  const Room before = room_;
  room_.id = invitation.roomid();
  scene->openInviteFriendMessageBox(invitation.roomtype(), invitation.copyid(), invitation.rolename(), kAccept);
  if (!scene->getChildByTag(panelTags::kRoomBox)) room_ = before;
}

void QNRoomMgr::addMember(const Member& member) {
  const auto slot = std::ranges::find_if_not(room_.slots, isTaken);
  if (slot == room_.slots.end() || !isTaken(member) || getMemberIndexByMemberId(member.roleid()) < kSlots) return;
  *slot = member;
  if (auto* panel = hud::find<QNRoom>(panelTags::kRoom)) panel->updateRoomMemberInfo(true);
}

// A guild's room ends with its captain; any other goes on under a new one.
void QNRoomMgr::removeMember(uint64_t roleId, uint64_t newCaptain) {
  if (roleId != 0 && roleId == hub().getRoleId()) return closeRoom();
  const size_t slot = getMemberIndexByMemberId(roleId);
  if (slot == kSlots) return;
  if (room_.type == ROOM_TYPE_GUILD_PK && isCaptain(room_.slots[slot])) return closeRoom();
  room_.slots[slot].Clear();
  if (const size_t heir = getMemberIndexByMemberId(newCaptain); heir < kSlots) {
    room_.slots[heir].set_membrank(MEMB_RANK_CAPTAIN);
    if (heir == getOwnSlot()) room_.captain = true;
  }
  if (auto* panel = hud::find<QNRoom>(panelTags::kRoom)) panel->updateRoomMemberInfo(!checkIfNeedCoundDown());
}

void QNRoomMgr::changeMemberState(const UpdateMembStateRsp& news) {
  const size_t slot = getMemberIndexByMemberId(news.roleid());
  if (slot == kSlots) return;
  room_.slots[slot].set_membstate(news.membstate());
  if (auto* panel = hud::find<QNRoom>(panelTags::kRoom)) panel->updateReadyState(slot);
}

// A question whether to leave it goes with it.
void QNRoomMgr::closeRoom() {
  clearRoomInfo();
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  scene->closeViewerByTag(panelTags::kRoom);
  if (box_ == kLeave) scene->closeViewerByTag(panelTags::kRoomBox);
}
