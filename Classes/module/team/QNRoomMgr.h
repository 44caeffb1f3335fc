#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

#include "engine/base/Clock.h"
#include "module/common/panel/UnderFinger.h"
#include "module/team/Leaving.h"
#include "pb/room.pb.h"

class CCSvrMsg;
class QNMainScene;
namespace Quen::Msg {
class CltMsg;
class CltMsgBody;
}  // namespace Quen::Msg

using RoomMemberInfo = Quen::Msg::MembInfo;  // a slot of the room; empty while its role id is 0

// The room in which a few players gather before a team copy or a guild battle, as the server last told it. It sends all
// requests of rooms and team copies, and opens and renews their screens when the answers come.
class QNRoomMgr {
 public:
  static constexpr size_t kSlots = 7;
  enum BoxType : uint32_t { kCreate = 0, kLeave = 1, kAccept = 2 };

  // --- the room
  uint64_t getRoomId() const { return room_.id; }  // 0: none
  uint32_t getRoomType() const { return room_.type; }
  uint32_t getCopyId() const { return room_.copyId; }
  bool hasCaptainFlag() const { return room_.captain; }  // this client has made the room, or was given it
  size_t getRoomSizeByRoomType() const;                  // its seats
  double getMutiCopyEndTime() const;                     // the hours that its copy allows
  double getMutiCopyTimeLeft() const;                    // what is left of them
  void copyBegins();                                     // the server says so; the player may be in a battle
  void clearRoomInfo() { room_ = {}; }
  void showAgain();  // on a new main scene: its window, or the guilds' board, went with the last one

  // Remembers what the room's message box asks (make a room, leave it, accept an invitation), for its buttons.
  void recordBox(uint32_t roomType, uint32_t copyId, BoxType box);
  BoxType getBoxType() const { return box_; }

  // --- its members
  const RoomMemberInfo& getRoomMemberInfo(size_t slot) const;
  size_t getMemberIndexByMemberId(uint64_t roleId) const;  // kSlots when there is none
  size_t getOwnSlot() const;                               // kSlots outside a room
  size_t countMembers() const;
  uint64_t getCaptainId() const;                           // 0: none
  bool areSeatsMeant() const { return seats_.isMeant(); }  // not when the members have just moved up or on
  bool checkIfMyselfIsCaptain() const { return isCaptain(getRoomMemberInfo(getOwnSlot())); }
  bool checkIfNeedCoundDown() const;  // there are others than the captain, and all of them are ready
  static bool isCaptain(const RoomMemberInfo& member) { return member.membrank() == Quen::Msg::MEMB_RANK_CAPTAIN; }
  static bool isReady(const RoomMemberInfo& member) { return member.membstate() == Quen::Msg::MEMB_STATE_READY; }

  // --- requests
  void reqRoomNumOfCopy() const;
  void reqCreateRoom() const;
  void reqJoinRoom() const;  // any room with a free seat
  void reqLeaveRoom();
  void reqRemoveMember(uint64_t roleId) const;
  void reqReadyState() const;  // switches between ready and not ready
  void reqRoomState() const;   // locks an open room and opens a locked one; a guild's room has no lock
  void reqInvitationOthers(const std::string& name) const;
  void reqAnswerInvitation() const;
  void reqStartGame() const;
  void reqMutiCopyInfo() const;
  void reqLeaveMutiCopy();
  void reqMutiCopyResult() const;
  void reqBuyBuff(uint32_t buffId) const;

  void leaveCopy();  // back to the town, without asking
  void closeRoom();  // with its window
  void proccessRsp(const CCSvrMsg& message);

 private:
  struct Room {
    uint64_t id = 0;
    Quen::Msg::eRoomType type = Quen::Msg::ROOM_TYPE_MULTI_COPY;
    Quen::Msg::eRoomState state = Quen::Msg::ROOM_STATE_OPEN;
    uint32_t copyId = 0;
    bool captain = true;
    std::array<RoomMemberInfo, kSlots> slots;
  };

  template <class Request, class... Fill>
  Quen::Msg::CltMsg describe(Request* (Quen::Msg::CltMsgBody::*field)(), Fill... fill) const;
  template <class Request, class... Fill>
  void send(int msgId, Request* (Quen::Msg::CltMsgBody::*field)(), Fill... fill) const;
  bool isInGuildBattle() const;                                      // the room's guild has signed up
  bool setRoomType(uint32_t type);                                   // false for an unknown type
  void addOneMemberInfo(size_t slot, const RoomMemberInfo& member);  // a slot beyond the last is ignored
  void removeOneMemberInfo(size_t slot) { addOneMemberInfo(slot, {}); }
  void processCopy(const CCSvrMsg& message);
  void takeRoom(const Quen::Msg::RetRoomInfo& room, bool asCaptain);
  void openPanel(QNMainScene& scene);
  void takeInvitation(const Quen::Msg::SendRoomFridInvite& invitation);
  void addMember(const RoomMemberInfo& member);
  void removeMember(uint64_t roleId, uint64_t newCaptain);
  void changeMemberState(const Quen::Msg::UpdateMembStateRsp& news);

  Room room_;
  Leaving leavingRoom_, leavingCopy_;
  BoxType box_ = kCreate;
  int64_t copyBegan_ = engine::clock::seconds();  // at the latest
  UnderFinger seats_{UnderFinger::kTwoTaps};
};
