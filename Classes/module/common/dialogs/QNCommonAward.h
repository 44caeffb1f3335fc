#pragma once

#include <string>
#include <vector>

#include "module/battle/result/CltBattleResult.h"
#include "module/common/panel/QNPanel.h"

enum AWARD_TYPE {
  AWARD_WORLD_BOSS = 0,
  AWARD_BOX = 1,            // of the daily helper: calls back
  AWARD_BOX_LOCKED = 2,     // not yet earned
  AWARD_LEVEL_PACKAGE = 4,  // of a new player: needs room in the bag
  AWARD_NOT_YET = 5,
  AWARD_ONLINE = 6,
};

// Shows what awards there are and has one button, which takes them or, when that isn't possible yet, says so.
class QNCommonAward : public QNPanel {
 public:
  static constexpr int kLayoutTag = 10;
  static constexpr int kTitle = 11001;
  static constexpr int kConfirmButton = 12001;
  static constexpr int kCloseButton = 12002;
  static constexpr int kAwardsTag = 11;
  static constexpr int kPriority = -125;

  static QNCommonAward* create(int type, const std::string& title, const std::vector<CltBattleResult>& awards);
  bool init(int type, const std::string& title, const std::vector<CltBattleResult>& awards);

  engine::Callback<> onTake;  // of AWARD_BOX

 private:
  void confirm();

  int type_ = AWARD_WORLD_BOSS;
};
