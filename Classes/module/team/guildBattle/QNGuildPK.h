#pragma once

#include <cstddef>
#include <cstdint>

#include "module/common/panel/QNPanel.h"

// The board of the guilds' battle, over the whole window: a flag for each guild, and the round or the time until the
// next. During a round the captain of the guild's room taps the flag of the guild to fight.
class QNGuildPK : public QNPanel {
 public:
  enum Tags { kLayout = 10, kCountDown, kRound, kLeaveBox, kFirstGuild, kLeave = 12001 };

  static QNGuildPK* create(uint32_t phase, uint32_t seconds) { return engine::makeInit<QNGuildPK>(phase, seconds); }
  bool init(uint32_t phase, uint32_t seconds);

  void changeState(uint32_t phase, uint32_t seconds);  // an eGuildActionState, and how long it lasts
  void updateGuildInfo();
  void updateGuildState(size_t slot, uint32_t state);

 private:
  void manageTimer(uint32_t seconds);
  void showRound(uint32_t round);  // 0: none
  void challenge(size_t slot);
  void askToLeave();

  uint32_t round_ = 0;
};
