#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/Label.h"
#include "engine/scene/Layer.h"

class QNCommonObject;
class QNGradualFont;
class QNProgressBar;

// Makes a number on a label roll up to its value, one decimal place after the other: 25 shows 1, 2, 3, 4, 5, 15, 25.
// Works while it is on stage, and leaves when the number is complete.
class QNScoreDynamicAdd : public engine::Layer {
 public:
  // A role or pet before it gained experience.
  struct Before {
    uint64_t roleId = 0;
    uint32_t level = 0;
    uint32_t exp = 0;
  };

  // The label shows "+25". Null without a label.
  static QNScoreDynamicAdd* create(uint32_t target, engine::Label* label);
  // The title shows an arrow and the number added to `base`; it rolls twice as fast.
  static QNScoreDynamicAdd* create(uint32_t target, uint32_t base, QNGradualFont* title);
  // The label shows "25", and the bar fills with the experience that is gained, across level-ups. Each of these plays
  // the effect. Label and effect may be missing; null without a bar.
  static QNScoreDynamicAdd* create(uint32_t target, engine::Label* label, const Before& before, QNProgressBar* bar,
                                   QNCommonObject* effect);

  void setScoreAddEndCallBack(engine::Callback<> onEnd) { onEnd_ = std::move(onEnd); }

 private:
  // Where the bar stands after a tick.
  struct BarStep {
    float percent = 0;
    bool isNewLevel = false;
  };
  static constexpr float kInterval = 0.1f;
  static constexpr float kBarDelay = 0.5f;
  static QNScoreDynamicAdd* start(uint32_t target, uint32_t step, float delay = 0);
  void onTimer();
  void addStep();
  void show() const;
  int countDigitTicks() const;
  void manageScorePercent(const Before& before);
  void moveBar();

  uint32_t target_ = 0;
  uint32_t base_ = 0;
  uint32_t step_ = 1;
  uint64_t current_ = 0;
  uint64_t place_ = 1;    // of the digit that is counted now: 1, 10, 100 …
  uint32_t counted_ = 0;  // of that digit
  engine::Weak<engine::Label> label_;
  engine::Weak<QNGradualFont> title_;
  engine::Weak<QNProgressBar> bar_;
  engine::Weak<QNCommonObject> levelUpEffect_;
  std::vector<BarStep> barSteps_;
  size_t nextBarStep_ = 0;
  engine::Callback<> onEnd_;
};
