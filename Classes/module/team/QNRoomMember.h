#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

namespace Quen::Msg {
class MembInfo;
}

// Another member's card in the room: head, name, levels and power, and whether that player is ready or the captain.
class QNRoomMember : public QNPanel {
 public:
  enum Tags { kRemove = 12001, kNotReadyMark = 21184, kReadyMark = 21185, kCaptainMark = 21187 };

  static QNRoomMember* create(const Quen::Msg::MembInfo& member, bool removable);
  static engine::Node* createMyself(const Quen::Msg::MembInfo& member);  // the large card, with the portrait
  bool init(const Quen::Msg::MembInfo& member, bool removable);
  void updateMemberState(const Quen::Msg::MembInfo& member);

 private:
  void removeMember();

  uint64_t roleId_ = 0;
};
