#pragma once

#include <cstddef>
#include <cstdint>

#include "module/common/panel/QNPanel.h"

namespace Quen::Msg {
class MembInfo;
}

// The card of a slot of the room. The player's own is large and has a portrait; another member's shows head, name,
// levels and power, and whether that player is ready or the captain.
class QNRoomMember : public QNPanel {
 public:
  enum Tags { kRemove = 12001, kNotReadyMark = 21184, kReadyMark = 21185, kCaptainMark = 21187 };

  // Null for an empty slot. Only the captain gets a button to remove the member.
  static QNRoomMember* createMyselfIsCaptain(size_t slot) { return engine::makeInit<QNRoomMember>(slot, true); }
  static QNRoomMember* createMyselfIsNotCaptain(size_t slot) { return engine::makeInit<QNRoomMember>(slot, false); }
  bool init(size_t slot, bool withRemove);

  void updateMemberState(const Quen::Msg::MembInfo& member);  // of another member's card

 private:
  bool creatMyself(const Quen::Msg::MembInfo& member);
  bool createOthers(const Quen::Msg::MembInfo& member, bool withRemove);
  void removeMember();

  uint64_t roleId_ = 0;
};
