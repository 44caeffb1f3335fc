#pragma once

#include <cstdint>
#include <vector>

#include "module/battle/result/CltBattleResult.h"
#include "module/common/panel/QNPanel.h"

// "Victory" or "defeat" and a button: the end of a battle that has no awards to show.
class QNBattleResultWinOrFail : public QNPanel {
 public:
  static constexpr int kWinButton = 12001;
  static constexpr int kFailButton = 14002;

  static QNBattleResultWinOrFail* create(bool won) { return engine::makeInit<QNBattleResultWinOrFail>(won); }
  bool init(bool won);
  void onEnter() override;
  void setBattleWinCallBack(engine::Callback<> onTap) { onTap_ = std::move(onTap); }
  bool isWon() const { return won_; }

 private:
  void menuCallBack() { onTap_(); }

  bool won_ = false;
  engine::Callback<> onTap_;
};

// What a won copy or tower floor has brought, one thing after the other: the title, the copper, the units with their
// experience and the drops, and at last the buttons.
class QNBattleResult : public QNPanel {
 public:
  static constexpr int kAgain = 12001;
  static constexpr int kClose = 12002;

  static QNBattleResult* create(const std::vector<CltBattleResult>& awards);
  bool init(const std::vector<CltBattleResult>& awards);
  void onEnter() override;
  bool isComplete() const { return step_ >= kButtons; }

 private:
  enum Step { kTitle, kCopper, kUnits, kButtons };

  void changeState();
  void stepEndCallBack();
  void showTitle();
  void showCopper();
  void initRoles();
  bool addUnit(engine::Widget* slot, uint64_t unitId);  // true when its experience has begun to roll
  void unitDone();
  void initDrops();
  void showButtons();
  void again();
  void leave();

  std::vector<CltBattleResult> awards_;
  int step_ = kTitle;
  int rolling_ = 0;  // units whose experience still rises
};
