#pragma once

#include <cstdint>
#include <vector>

#include "module/Farm/QNSinleAwardItemInfo.h"
#include "module/common/panel/QNPanel.h"

class QNCommonObject;
class QNProgressBar;

// The furnace beside the bag. The player picks items there, sees here what points they would bring, and smelts them;
// whenever the points reach the threshold the panel fetches the award.
class QNBagSmelt : public QNPanel {
 public:
  enum Tags {
    kBarHolder = 13,
    kAwardSlot = 18,
    kAwardList = 52,
    kClose = 12001,
    kSmelt = 12002,
    kPoints = 20001,
    kThreshold = 20002,
  };

  static QNBagSmelt* create() { return engine::makeInit<QNBagSmelt>(); }
  static QNBagSmelt* get();  // the one on the main scene; null when it is closed
  static uint32_t getBasicDropValue();
  bool init();

  void addVirtualExp();   // one more item was picked
  void checkDropValue();  // the server has smelted
  void showAward(const std::vector<QNSinleAwardItemInfo>& awards);

  void close() override;
  void update(float seconds) override;
  bool onTouchBegan(const engine::Touch& touch) override { return isTouched(touch); }

 private:
  bool addParts();
  void showPoints();
  void changeDropValue();
  void askToClose();
  void smelt();
  void burn();
  void stoke(int framesPerSecond);
  void giveUp();
  void delayIconAni();
  void closeAniAndReqGem();

  QNProgressBar* bar_ = nullptr;  // on the panel, like the furnace
  QNCommonObject* furnace_ = nullptr;
  bool ready_ = true;  // the award may be asked for; once after each smelting
};
