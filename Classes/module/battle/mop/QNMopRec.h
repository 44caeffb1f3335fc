#pragma once

#include <cstdint>
#include <utility>

#include "engine/scene/Node.h"
#include "module/battle/mop/QNOneRecord.h"

// The parts of a history of sweeps that take their time. The layout tables "QNMopRec" and "QNMopTime" place their
// texts. Nothing in this edition uses them.

// What one sweep has brought, in a line or two.
class BattleRec : public engine::Node {
 public:
  static constexpr int kFirstLine = 100;  // experience, copper, yueli
  static constexpr int kAwards = 103;

  static BattleRec* create(const QNOneRecord& record) { return engine::makeInit<BattleRec>(record); }
  bool init(const QNOneRecord& record);
};

// A bar with the number of a run, over the lines of its sweeps.
class QNMopRec : public engine::Node {
 public:
  static QNMopRec* create() { return engine::makeInit<QNMopRec>(); }
  bool init();
  void setMopCount(int count);
  void addBattleRec(const QNOneRecord& record);
  using Node::update;
  void update();  // stacks them, the first at the top, and takes their size
};

// How long the sweeps still take, and how many are left. It counts the instance manager's seconds down.
class MopTime : public engine::Node {
 public:
  static constexpr int kTime = 101;
  static constexpr int kSweepsLeft = 103;

  static MopTime* create() { return engine::makeInit<MopTime>(); }
  bool init();
  void setRestCount(uint32_t count);
  void startCountDown() { schedule(&MopTime::countDown, 1); }
  void stopCountDown() { unschedule(&MopTime::countDown); }
  bool isSweepDone() { return std::exchange(sweepDone_, false); }  // once for each sweep whose time is up

 private:
  void countDown();

  bool sweepDone_ = false;
};
