#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

class QNCommonObject;
namespace Quen::Msg {
class BattleRecord;
class TowerRankInfo;
}  // namespace Quen::Msg

// The tower as a scene of its own: five floors at a time, the three best climbers, and the role's figure, which a tap
// sends to the next floor. There it fights, or, where it has won before, collects the award and runs on. No button of
// this edition leads here.
class QNSkyBattle : public QNPanel {
 public:
  enum Tags {
    kRunner = 10,
    kAwardTip = 11,
    kFoot = 200,  // where the figure stands before the first of the five
    kFirstFloor = 201,
    kClose = 12001,
    kReset = 12002,
    kFirstFloorNumber = 20001,
    kFirstClimber = 20011,
    kFirstClimberFloor = 20021,
  };

  static QNSkyBattle* create() { return engine::makeInit<QNSkyBattle>(); }
  bool init();
  void onEnter() override;
  void update(float seconds) override;
  bool onTouchBegan(const engine::Touch& touch) override;

 private:
  void showFloors();
  void showLadder(const Quen::Msg::TowerRankInfo& ladder);
  void showRecord(const Quen::Msg::BattleRecord& record);
  engine::Vec2 placeOf(int tag) const;

  void runOn();
  void arrive();
  void reset();
  void leave();

  QNCommonObject* runner_ = nullptr;  // a child
  uint32_t floor_ = 1;                // the next that it runs to
  bool underWay_ = false;
};
