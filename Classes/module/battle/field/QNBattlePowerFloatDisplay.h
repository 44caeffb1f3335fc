#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

// Shows that the battle power has risen: the number rolls up under a flash. It goes when both are over.
class QNBattlePowerFloatDisplay : public engine::Layer {
 public:
  enum Tags { kNumber = 10, kFlash = 11, kBackground = 12, kCaption = 13 };

  static QNBattlePowerFloatDisplay* create(uint32_t before, uint32_t now);
  bool init(uint32_t before, uint32_t now);

 private:
  void addFlash();
  void rolled();
  void finish();

  bool done_ = false;  // with the number
};
