#pragma once

#include <cstddef>
#include <cstdint>

#include "module/common/panel/QNPanel.h"

// The room's window: a card for each member, and the buttons to invite, get ready, start and leave. Once all but the
// captain are ready a countdown runs; a captain who hasn't started by its end leaves. A new captain's begins anew.
class QNRoom : public QNPanel {
 public:
  enum Tags {
    kCountDown = 101,
    kFirstCard = 102,  // by slot
    kLeave = 12001,
    kInvite = 12002,
    kStart = 12003,
    kReady = 12004,
  };

  static QNRoom* create(uint32_t roomType, uint32_t copyId) { return engine::makeInit<QNRoom>(roomType, copyId); }
  bool init(uint32_t roomType, uint32_t copyId);

  bool showRoom(uint32_t roomType, uint32_t copyId);  // false for a copy that the tables don't know
  void updateRoomMemberInfo(bool stopCountDown);
  void updateReadyState(size_t slot);

 private:
  void showCards();
  void showButtons();
  void createCountDown();
  void destroyCountDown();
  void timeIsUp();
  void menuCallBack(int tag);
  void toggleReady();  // its button rests until the answer
  void invite();

  uint64_t countsFor_ = 0;  // the captain
};
