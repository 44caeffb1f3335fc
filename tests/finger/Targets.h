#pragma once

#include <string>
#include <vector>

#include "engine/scene/Node.h"

// A place on the screen where a touch may do something.
struct Target {
  std::string name;  // the same whenever that thing is shown again: "QNNewPvp/12003"
  engine::Vec2 point;
  engine::Ptr<const engine::Node> node;
};

struct Targets {
  std::vector<Target> open;
  std::vector<Target> shutOff;  // by a dialog, as far as can be told without touching them
};

// Buttons, rows, items, people, and a few spots of whatever else takes touches. `luck` decides which spots those are.
Targets findTargets(const engine::Node* scene, size_t luck);

std::string classOf(const engine::Node* node);
