#pragma once

#include <vector>

#include "module/common/panel/QNPanel.h"

class AwardSprite;

// The awards for logging in on seven days in a row: a card for each day, and a button that takes the next one that is
// due. The guide model keeps the counts of the days.
class QNLoginAward : public QNPanel {
 public:
  static constexpr int32_t kDays = 7;
  enum Tags { kRuleTitle = 401, kRules, kCards = 405, kClose = 12001, kTake };

  static QNLoginAward* create() { return engine::makeInit<QNLoginAward>(); }
  bool init();
  static void reqLoginState();  // once a day; nobody reads the answer
  void updateUI();

 private:
  void addRules();
  void addCards();
  void reqGetAward();

  std::vector<AwardSprite*> cards_;  // by day; null for one that couldn't be made
};
