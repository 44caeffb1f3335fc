#pragma once

#include <string>
#include <vector>

#include "engine/draw/Label.h"

// Small helpers of the battle and role panels.
class UIAssist : public engine::Ref {
 public:
  static UIAssist* create() { return engine::make<UIAssist>(); }

  engine::Sprite* createSpriteByName(const std::string& name) const;  // a frame of that name, else a file
  engine::Label* addCCLableTTF(const std::string& text, float size, const std::string& font, engine::Node* parent,
                               engine::Vec2 position, engine::Color3 color) const;
  // The first shown node under the finger, −1 for none.
  int getNodeTouchIndex(const engine::Touch& touch, const std::vector<engine::Node*>& nodes) const;
  float getXFactor(const engine::Node* a, const engine::Node* b) const;  // how many times as wide a is; 0 without a b
  float getYFactor(const engine::Node* a, const engine::Node* b) const;
};
