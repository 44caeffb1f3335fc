#pragma once

#include <string>

#include "engine/draw/Label.h"

// A big word of the battle ("miss", "critical", "block") that pops up and goes.
class QNFloatText : public engine::Label {
 public:
  static QNFloatText* create(const std::string& text);  // null for an empty text
  void play();                                          // grows to the scale that it has
  void dismiss() { removeFromParent(); }
};
