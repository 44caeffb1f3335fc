#pragma once

#include <string>

#include "engine/scene/Node.h"

// An award in its frame, with name and count under it. It is as large as the frame.
class AwardItem : public engine::Node {
 public:
  // `twoLines`: name and "+5" centred, one under the other; else "name X5" in one line.
  static AwardItem* create(engine::Node* icon, const std::string& name, const std::string& count, bool twoLines);

 private:
  bool initWithData(engine::Node* icon, const std::string& name, const std::string& count, bool twoLines);
};
