#pragma once

#include <string>

#include "engine/draw/Label.h"

// Gives plain labels their shadows and measures texts.
class QNLabelTTF {
 public:
  static constexpr const char* kPlainFont = "Arial";
  static constexpr const char* kArtFont = "fonts/artFont.ttf";
  static constexpr int kShadowTag = 999;

  static void addShadow(engine::Label* label);  // soft, of the label itself
  // A black copy behind the label; again after its text, font or size has changed.
  static void addBlackShadow(engine::Label* label);
  static void addShadow(engine::Label* label, engine::Color3 color, engine::Vec2 corner);  // such a copy, coloured
  static void addStroke(engine::Label* label);                                             // a thin black edge
  static void deleteBlackShadow(engine::Label* label);
  static engine::Size getWidthOfFont(const std::string& text, const std::string& font, float size);
};
