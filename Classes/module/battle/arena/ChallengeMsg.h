#pragma once

#include <string>

#include "engine/scene/Node.h"

struct PVPChallengeOne;

// A line of the arena's log, in several colours: when, who challenged whom, who won, and what became of the rank.
class ChallengeMsg : public engine::Node {
 public:
  static ChallengeMsg* create(const PVPChallengeOne& fight) { return engine::makeInit<ChallengeMsg>(fight); }
  bool init(const PVPChallengeOne& fight);

 private:
  void addLabelWithColor(const std::string& text, engine::Color3 color);

  engine::Vec2 pen_{50, 70};
};
