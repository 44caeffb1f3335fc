#pragma once

#include <vector>

#include "engine/scene/Node.h"
#include "module/common/hud/EventTimes.h"

class QNMenuController;

// The HUD's clock. It opens and locks the buttons of the events that have fixed times of day, reminds the player when
// one begins, and asks again for what the server renews each day. It draws nothing.
class QNMenuItemIconCtrl : public engine::Node {
 public:
  static QNMenuItemIconCtrl* create() { return engine::make<QNMenuItemIconCtrl>(); }
  void onEnter() override;
  void onExit() override;

  // Each sets its button as the time of day has it.
  void manageEvents();  // all three
  void manageWorldBoss();
  void manageGamble();
  void manageMutiBoss();
  void updateZhaoCaiItemIcon(bool active);

 private:
  struct DailyCall {
    float hour;
    void (QNMenuItemIconCtrl::*call)();
  };

  static std::vector<DailyCall> listDailyCalls();
  QNMenuController* getHud() const;  // null also while no role is logged in
  void refreshDailyCounts();
  void refreshLateCounts();
  void refreshVipdata();
  void manageLoginAward();
  void updateGetTiliTimer();
  void updateGirlData();
  void lookForWorldBoss();

  std::vector<DailyCall> dailyCalls_;  // while it is on stage
};
