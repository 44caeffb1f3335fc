#pragma once

#include "engine/scene/Node.h"

namespace engine {

// The root of what is on the screen; the director shows one at a time.
class Scene : public Node {
 public:
  static Scene* create();
  Scene();
};

}  // namespace engine
