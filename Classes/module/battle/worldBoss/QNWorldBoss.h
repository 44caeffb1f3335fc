#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"
#include "pb/boss_battle.pb.h"

class QNStageObject;

// What lies over the world boss's map. All players fight three bosses one after the other; the server says which phase
// it is, and this layer asks for it again and again. It shows the boss, the ranking and the countdowns, opens the way
// and sets out a box when a boss has fallen, and takes the player home at the end.
class QNWorldBoss : public QNPanel {
 public:
  enum Tags {
    kBossInfo = 100,
    kLayout = 101,
    kBoard = 102,
    kCountdown = 107,
    kCopperBonus = 108,
    kGoldBonus = 109,
    kBonusIcon = 110,
    kLeave = 12001,
    kEventName = 20215,
  };
  static constexpr uint32_t kBosses = 3;

  static QNWorldBoss* create(float endHours) { return engine::makeInit<QNWorldBoss>(endHours); }  // a time of day
  static QNWorldBoss* get();  // null on every other map
  bool init(float endHours);
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;
  bool onTouchBegan(const engine::Touch& touch) override;

  void manageWorldBossInfo(const Quen::Msg::BossStateQryRsp& state);
  int getPhase() const { return phase_; }  // an `EWorldBossState`; 0 before the first answer

  // The player has walked up to one of them.
  void attack(const QNStageObject& boss);
  void openBox(const QNStageObject& box);

 private:
  // --- the phases (QNWorldBoss.cpp)
  void poll();
  void keepPolling();
  void setBossState(int phase, int64_t nextStateTime);
  void showObjects() const;
  void startCountdown(int64_t end);
  void countdownEnded();
  void runToBoss();
  void showBoxAwards(const Quen::Msg::BossRewardBoxGetRsp& box);
  void closeCallBack();

  // --- the bonus to the attack (QNWorldBossBonus.cpp)
  void addBonusButtons();
  void showBonus();
  void updateBufInfo();
  void showBufTips();
  void hideBufTips(const engine::Touch& touch);
  QNMenuItem* getBonusIcon() const;

  int phase_ = 0;
  uint32_t beaten_ = 0;
  uint32_t maxHp_ = 0;
  uint32_t hp_ = 0;
  std::array<bool, kBosses> boxTaken_{};
  uint32_t openingBox_ = 0;  // the object on the map
  bool firstEntry_ = true;
};
