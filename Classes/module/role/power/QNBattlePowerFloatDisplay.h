#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

// Shows that the battle power has risen: the number rolls up under a flash. It goes when both are over.
class QNBattlePowerFloatDisplay : public engine::Layer {
 public:
  enum Tags { kNumber = 10, kFlash = 11, kBackground = 12, kCaption = 13 };

  static QNBattlePowerFloatDisplay* create(uint32_t before, uint32_t now);
  static void showInTown(int64_t before, int64_t now);  // in place of the one that is there
  bool init(uint32_t before, uint32_t now);

 private:
  void addFlash();
  void rolled();
  void finish();

  bool done_ = false;  // with the number
};
