#pragma once

#include <cstdint>

#include "module/BangPai/GuildPanel.h"
#include "module/BangPai/GuildRecords.h"

class QNCountDownLabel;

// The guild's tree. Members water it, each with a pause between two waterings; once it is fully grown, each may take
// its reward once.
class QNBangPaiTree : public GuildPanel {
 public:
  enum Tags { kSide = 101, kCountDown, kGrowthPlate, kGrowth, kWater, kReward, kBackground = 1000 };

  static QNBangPaiTree* create() { return engine::makeInit<QNBangPaiTree>(); }
  bool init();

  void initData(const QNGuildTreeInfo* info);
  void updateUIWithData(const Quen::Msg::GuildTreeWaterRsp& answer);
  void getAwardFinish(const Quen::Msg::GuildTreeRewardGetRsp& answer);

  static float getRemainTime(int64_t lastWatering);  // in hours; the pause ends at midnight at the latest

 private:
  bool addSide();
  void show(uint32_t growth, uint32_t fullGrowth, int64_t lastWatering);
  void water();
  void lookAgain();
  void takeReward();
  void playAni();
  void timeEndCallBack() { blocked_ = false; }

  bool blocked_ = false;  // from a watering until the end of its pause
  bool rewardTaken_ = false;
  engine::Node* background_ = nullptr;  // a child; the others stand on it
  engine::Label* growth_ = nullptr;
  QNCountDownLabel* countDown_ = nullptr;
  QNMenu* waterButton_ = nullptr;
  QNMenu* rewardButton_ = nullptr;
};
