#pragma once

#include <cstdint>
#include <string>

#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNPanel.h"
#include "module/role/data/QNListener.h"

// The tower: who waits on the next floor, and the buttons to fight there, to begin again at the foot, and to buy the
// award of the floor below. The day's first awards cost copper, the later ones gold.
class QNSkyBattleField : public QNPanel, public QNListener {
 public:
  enum Tags {
    kLayout = 20,
    kMonster = 100,
    kAwardIcon = 220,
    kView = 518,
    kClose = 12002,
    kFight = 12003,
    kReset = 12004,
    kAward = 12005,
    kAwardsLeft = 20007,
    kAwardCount = 20008,
    kAwardPrice = 20009,
    kFloorName = 21001,
  };
  static constexpr uint32_t kTopFloor = 100;

  static QNSkyBattleField* create() { return engine::makeInit<QNSkyBattleField>(); }
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;

 private:
  struct Price {
    int32_t currency;  // an `EItemType`
    uint32_t amount;
  };
  uint32_t getTowerData(uint32_t floor, const std::string& column) const;  // 0 where there is no such floor
  Price getAwardPrice() const;

  void initData();
  void showMonster(uint32_t copyId);
  void updateCount();

  void fight();
  void reset();
  void takeAward();

  engine::Ptr<QNPTController> floors_;
};
