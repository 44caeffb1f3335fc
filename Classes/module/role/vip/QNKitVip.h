#pragma once

#include "engine/draw/Sprite.h"

// A small plate with the role's VIP level. Nothing in this edition uses it.
class QNKitVip : public engine::Sprite {
 public:
  static constexpr int kLevelTag = 100;

  static QNKitVip* create() { return engine::makeInit<QNKitVip>(); }
  bool init();
};
