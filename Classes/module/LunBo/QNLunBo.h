#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

// A strip for the main screen that shows, every half minute, the next of today's activities that is still to do; a tap
// opens it. It hides when all are done. Nothing in this edition uses it.
class QNLunBo : public engine::Layer {
 public:
  static QNLunBo* create() { return engine::makeInit<QNLunBo>(); }
  bool init();
  bool onTouchBegan(const engine::Touch& touch) override { return isTouched(touch); }
  void onTouchEnded(const engine::Touch& touch) override;

 private:
  void showUI();  // with the next activity

  uint32_t row_ = 0;  // of the activity that is shown
  uint32_t type_ = 0;
};
