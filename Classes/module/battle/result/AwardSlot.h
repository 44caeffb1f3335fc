#pragma once

#include <string>

#include "engine/ui/Widget.h"
#include "module/battle/result/CltBattleResult.h"

// How layouts show what a copy drops: several widgets that are alike, with children of the same tags in each.
struct AwardSlot {
  int iconTag = 0;   // gets the icon with its quality frame into its middle
  int nameTag = 0;   // a label; takes the quality's colour
  int countTag = 0;  // a label, "X5"; 0 for none

  // Shows the slot. It stays empty for what has no picture. A name wider than its room gets smaller.
  void fill(engine::Widget* slot, const CltBattleResult& award, float nameRoom) const;

  static engine::Node* makeIcon(const CltBattleResult& award);  // null without a picture
  static void setText(engine::Widget* slot, int labelTag, const std::string& text);
};
