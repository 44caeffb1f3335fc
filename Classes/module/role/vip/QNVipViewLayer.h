#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"
#include "module/role/data/QNListener.h"
#include "module/role/vip/QNVipData.h"

// The VIP levels: for the chosen one its privileges and rewards, and how far the player's recharges have come towards
// the next. The rewards of the own level are taken here. It is built in code and placed by "layout/QNVipconfig".
class QNVipViewLayer : public QNPanel, public QNListener {
 public:
  enum Children {
    kBackground = 200,
    kTitle = 201,
    kLevel = 202,
    kClose = 203,
    kDailyButton = 204,
    kOnceButton = 205,
    kUpArrow = 206,
    kDownArrow = 207,
    kProgress = 208,
    kList = 209,
    kPrivileges = 212,
    kDescription = 213,
    kHint = 214,
    kDailyHeading = 249,
    kFirstDailyLine = 250,
    kFirstOnceSlot = 300,
  };
  static constexpr int kPointer = 500;  // on the daily button

  static QNVipViewLayer* create() { return engine::makeInit<QNVipViewLayer>(); }
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;

 private:
  bool addFrame();
  bool addButtons();
  bool addContent();

  void followRisenLevel();
  void showLevel();
  void dealProgress(uint32_t level);
  void showOnceReward(int tag, uint32_t level, VIP_REWARD_ENUMTYPE slot);
  void showDailyReward(int tag, uint32_t level, VIP_REWARD_ENUMTYPE slot);
  void showPrivileges(uint32_t level);
  void updateButtonStatus();
  void doGuideEveryReawrd(bool on);
  QNMenuItem* getRewardButton(int tag) const;

  void takeDailyReward();
  void takeOnceReward();

  int shown_ = -1;  // the level
};
