#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

// One of the four bonuses that the girl pet's level gives the guild's members.
class QNGirlPetAttribute : public engine::Layer {
 public:
  enum Tags { kFrame = 1, kName, kValue };

  static QNGirlPetAttribute* create(uint32_t index, uint32_t level) {
    return engine::makeInit<QNGirlPetAttribute>(index, level);
  }
  bool init(uint32_t index, uint32_t level);
  void setGirlPetAttribute(uint32_t index, uint32_t level);
};

// What the girl pet is good for, in words.
class QNGirlPetInstruction : public engine::Layer {
 public:
  static QNGirlPetInstruction* create() { return engine::makeInit<QNGirlPetInstruction>(); }
  bool init();
};
