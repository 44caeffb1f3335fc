#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/Label.h"
#include "engine/scene/Layer.h"

class QNGradualFont;

// Makes a number on a label roll up to its value, one decimal place after the other: 25 shows 1, 2, 3, 4, 5, 15, 25.
// Works while it is on stage, and leaves when the number is complete.
class QNScoreDynamicAdd : public engine::Layer {
 public:
  // The label shows "+25". Null without a label.
  static QNScoreDynamicAdd* create(uint32_t target, engine::Label* label);
  // The title shows an arrow and the number added to `base`; it rolls twice as fast.
  static QNScoreDynamicAdd* create(uint32_t target, uint32_t base, QNGradualFont* title);
  // Later: an experience bar that fills in step with the number, across level-ups.

  void setScoreAddEndCallBack(engine::Callback<> onEnd) { onEnd_ = std::move(onEnd); }

 private:
  static constexpr float kInterval = 0.1f;
  static QNScoreDynamicAdd* start(uint32_t target, uint32_t step);
  void onTimer();
  void addStep();
  void show() const;

  uint32_t target_ = 0;
  uint32_t base_ = 0;
  uint32_t step_ = 1;
  uint64_t current_ = 0;
  uint64_t place_ = 1;    // of the digit that is counted now: 1, 10, 100 …
  uint32_t counted_ = 0;  // of that digit
  engine::Weak<engine::Label> label_;
  engine::Weak<QNGradualFont> title_;
  engine::Callback<> onEnd_;
};
