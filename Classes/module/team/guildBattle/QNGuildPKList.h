#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"

// The two line-ups of a fight between guilds, the own on the left, and how each fighter fares. Tips lead the player
// through it: draw a number, learn it, learn the opponent, hear the winner.
class QNGuildPKList : public QNPanel {
 public:
  enum Tags { kLayout = 10, kFrame = 12, kFirstFighter = 13, kTip = 100, kCountDown = 101 };
  enum Tip { kDrawTip = 0, kNumberTip, kOpponentTip, kWinnerTip };

  static QNGuildPKList* create() { return engine::makeInit<QNGuildPKList>(); }
  bool init();
  void onEnter() override;

  void updateGuildMemberState(size_t fighter, uint32_t state);  // an eGuildMembState
  void openPKTips(Tip tip, const std::string& winner = {});
  void closePKTips();

 private:
  void addGuildName(int widget, const std::string& name);
  void addFighter(size_t index);
  void addCountDown();
  void showNextTip() { openPKTips(tip_); }
  void dropTip();
  void tipConfirmed();

  Tip tip_ = kDrawTip;  // the one that is shown, or is next
};
