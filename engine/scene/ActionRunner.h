#pragma once

#include <vector>

#include "engine/base/Ref.h"

namespace engine {

class Node;

// Knows the nodes on stage that have actions; the actions themselves belong to the nodes.
class ActionRunner {
 public:
  static ActionRunner& get();
  void add(Node* node) { nodes_.emplace_back(node); }
  void step(float seconds);
  void clear();

 private:
  std::vector<Weak<Node>> nodes_;
};

}  // namespace engine
