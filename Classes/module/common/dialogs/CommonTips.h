#pragma once

#include "engine/scene/Layer.h"

// Holds a tip that goes with the next touch, wherever that is; the touch does nothing else. Nothing in this edition
// uses it.
class CommonTips : public engine::Layer {
 public:
  static CommonTips* create() { return engine::makeInit<CommonTips>(); }
  bool init() {
    setTouchPriority(-127);
    setTouchEnabled(true);
    return true;
  }
  bool onTouchBegan(const engine::Touch& /*touch*/) override {
    removeFromParent();
    return true;
  }
};
