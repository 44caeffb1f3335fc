#pragma once

#include <string>

#include "engine/scene/Node.h"

// The name of a skill that has just been used, on a banner that grows and goes after a second.
class QNSkillName : public engine::Node {
 public:
  static QNSkillName* create(const std::string& name);

 private:
  void initWithName(const std::string& name);
};
