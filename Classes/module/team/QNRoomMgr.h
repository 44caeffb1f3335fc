#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

#include "pb/room.pb.h"

class CCSvrMsg;

// The room in which a few players gather before a team copy or a guild battle, as the server last told it. It sends all
// requests of rooms and team copies, and opens and renews their screens when the answers come.
class QNRoomMgr {
 public:
  using Member = Quen::Msg::MembInfo;  // role id 0: the slot is empty
  static constexpr size_t kSlots = 7;
  enum BoxType : uint32_t { kCreate = 0, kLeave = 1, kAccept = 2 };

  // --- the room
  uint64_t getRoomId() const { return room_.id; }  // 0: none
  uint32_t getRoomType() const { return room_.type; }
  uint32_t getRoomState() const { return room_.state; }
  uint32_t getCopyId() const { return room_.copyId; }
  bool hasCaptainFlag() const { return room_.captain; }  // this client has made the room, or was given it
  size_t getRoomSizeByRoomType() const;                  // its seats
  double getMutiCopyEndTime() const;                     // the hours that its copy allows
  void clearRoomInfo() { room_ = {}; }

  // What the room box asks about; its answers act on that.
  void recordBox(uint32_t roomType, uint32_t copyId, BoxType box);
  BoxType getBoxType() const { return box_; }

  // --- its members
  const Member& getRoomMemberInfo(size_t slot) const;
  size_t getMemberIndexByMemberId(uint64_t roleId) const;  // kSlots when there is none
  size_t getOwnSlot() const;
  size_t countMembers() const;
  bool checkIfMyselfIsCaptain() const { return isCaptain(getRoomMemberInfo(getOwnSlot())); }
  bool checkIfNeedCoundDown() const;  // there are others than the captain, and all of them are ready
  static bool isCaptain(const Member& member) { return member.membrank() == Quen::Msg::MEMB_RANK_CAPTAIN; }
  static bool isReady(const Member& member) { return member.membstate() == Quen::Msg::MEMB_STATE_READY; }

  // --- requests
  void reqRoomNumOfCopy() const;
  void reqCreateRoom() const;
  void reqJoinRoom() const;  // any that has a seat
  void reqLeaveRoom();
  void reqRemoveMember(uint64_t roleId) const;
  void reqReadyState() const;  // the other one
  void reqRoomState() const;   // locks an open room and opens a locked one; a guild's room has no lock
  void reqInvitationOthers(const std::string& name) const;
  void reqAnswerInvitation() const;
  void reqStartGame() const;
  void reqMutiCopyInfo() const;
  void reqLeaveMutiCopy();
  void reqMutiCopyResult() const;
  static void reqBuyBuff(uint32_t buffId);

  void proccessRsp(const CCSvrMsg& message);

 private:
  struct Room {
    uint64_t id = 0;
    Quen::Msg::eRoomType type = Quen::Msg::ROOM_TYPE_MULTI_COPY;
    Quen::Msg::eRoomState state = Quen::Msg::ROOM_STATE_OPEN;
    uint32_t copyId = 0;
    bool captain = true;
    std::array<Member, kSlots> slots;
  };

  template <class Request>
  Request& nameRoom(Request* request) const;
  bool setRoomType(uint32_t type);  // false for one that there isn't
  void processCopy(const CCSvrMsg& message);
  void takeRoom(const Quen::Msg::RetRoomInfo& room, bool asCaptain);
  void takeInvitation(const Quen::Msg::SendRoomFridInvite& invitation);
  void addMember(const Member& member);
  void removeMember(uint64_t roleId, uint64_t newCaptain);
  void changeMemberState(const Quen::Msg::UpdateMembStateRsp& news);
  void closeRoom();
  void leaveCopy();

  Room room_;
  BoxType box_ = kCreate;
};
