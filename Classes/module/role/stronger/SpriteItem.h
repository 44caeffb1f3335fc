#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

class QNTextReader;

enum TYPE_ACTIVITY {
  ACTIVITY_IMPROVE = 111,
  ACTIVITY_UPGRADE = 112,
  ACTIVITY_GEM = 113,
  ACTIVITY_COMPOUND = 114,
  ACTIVITY_TRAIN = 115,
};

// One way of growing, in the guide to becoming stronger: what a role of this level should have reached, how far the
// player's role is, and a button to the screen where it grows.
class SpriteItem : public engine::Layer {
 public:
  static constexpr engine::Size kSize{275, 150};
  static constexpr int kTextTag = 1;
  static constexpr int kButtonTag = 2;

  // Null for an unknown type, and for a level that "xml/Wanna_stronger.pbd" lacks.
  static SpriteItem* create(TYPE_ACTIVITY type, uint32_t level, int priority);
  bool init(TYPE_ACTIVITY type, uint32_t level, int priority);
  static const QNTextReader* getDicByLevel(uint32_t level);

  void refresh();

 private:
  struct Kind;
  static const Kind* findKind(TYPE_ACTIVITY type);
  void openScreen();

  const Kind* kind_ = nullptr;
  uint32_t goal_ = 0;
};
