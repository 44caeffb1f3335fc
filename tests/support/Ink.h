#pragma once

#include <cstring>

#include "engine/scene/Director.h"
#include "engine/scene/Node.h"
#include "support/Pictures.h"

// How many pixels of the surface a node paints: those that change when it is hidden. Time stands still meanwhile.
inline int inkOf(engine::Node* node) {
  if (!node) return 0;
  const auto look = [node](bool shown) {
    node->setVisible(shown);
    engine::Director::get().step(0);
    return takePicture();
  };
  const engine::Image without = look(false);
  const engine::Image with = look(true);
  int changed = 0;
  for (size_t at = 0; at < with.pixels.size(); at += 4)
    changed += std::memcmp(&with.pixels[at], &without.pixels[at], 3) != 0;
  return changed;
}
