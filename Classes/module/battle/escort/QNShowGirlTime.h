#pragma once

#include "engine/scene/Layer.h"

// A line with the time that the role's escort still takes; it shows only while one runs, and ends it. No screen of this
// edition has it.
class QNShowGirlTime : public engine::Layer {
 public:
  enum Tags { kWords = 404, kCountdown = 405 };

  static QNShowGirlTime* create() { return engine::makeInit<QNShowGirlTime>(); }
  bool init();

 private:
  void follow();
  void escortOver();
};
