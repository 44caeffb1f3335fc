#pragma once

#include "engine/scene/Layer.h"

// A line with the time until the next fight against a world boss. No screen of this edition shows it.
class QNWorldBossTick : public engine::Layer {
 public:
  enum Tags { kWords = 1, kCountdown = 2 };

  // `time` and `type` are those of a `QNCountDownLabel`.
  static QNWorldBossTick* create(double time, int type, const engine::Callback<>& onEnd) {
    return engine::makeInit<QNWorldBossTick>(time, type, onEnd);
  }
  bool init(double time, int type, const engine::Callback<>& onEnd);
};
