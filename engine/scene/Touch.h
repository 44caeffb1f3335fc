#pragma once

#include <functional>

#include "engine/base/Geometry.h"

namespace engine {

class Node;

// One finger on the window, from down to up. Locations are in window points.
struct Touch {
  int id = 0;
  Vec2 location;
  Vec2 previous;
  Vec2 start;

  Vec2 delta() const { return location - previous; }
};

// Offers every new touch to the registered nodes by priority: the lower number first, of equal numbers the one
// registered last. Whoever claims it (onTouchBegan answers true) gets the rest of it; a claimer that swallows ends
// the walk. Looks at neither visibility nor bounds: nodes ask Node::canBeSeenAt themselves. Their parents are asked
// first whether they offer it (Node::offersTouch).
// Nodes may register, leave and change priority at any time, also while a touch is being offered.
class TouchDispatcher {
 public:
  virtual ~TouchDispatcher() = default;
  virtual void add(Node* node, int priority, bool swallows) = 0;  // again: the new values, as registered last
  virtual void remove(Node* node) = 0;
  virtual void setPriority(Node* node, int priority) = 0;
  virtual bool contains(const Node* node) const = 0;
  virtual int getPriority(const Node* node) const = 0;
  virtual void setEnabled(bool enabled) = 0;
  // The fingers that these nodes have claimed are cancelled for them.
  virtual void cancelFor(const std::function<bool(const Node&)>& isMeant) = 0;
};

}  // namespace engine
