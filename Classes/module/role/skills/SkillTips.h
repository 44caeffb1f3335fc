#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

// Describes one skill: name, level, job and what it does. A touch beside it closes it.
class SkillTips : public engine::Layer {
 public:
  static constexpr int kPriority = -128;

  static SkillTips* create(uint32_t skillId) { return engine::makeInit<SkillTips>(skillId); }
  bool init(uint32_t skillId);
  bool onTouchBegan(const engine::Touch& touch) override;
  void menuCloseCallback() { removeFromParent(); }

 private:
  void addDescription(uint32_t skillId);
};
