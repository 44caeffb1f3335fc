#pragma once

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/scene/Node.h"

namespace engine {

// The touch dispatcher behind the director: who is registered, and who claimed which finger.
class TouchWalk : public TouchDispatcher {
 public:
  void add(Node* node, int priority, bool swallows) override;
  void remove(Node* node) override;
  void setPriority(Node* node, int priority) override;
  bool contains(const Node* node) const override { return find(node) != nullptr; }
  int getPriority(const Node* node) const override;
  void setEnabled(bool enabled) override;
  void cancelFor(const std::function<bool(const Node&)>& isMeant) override;

  void down(int finger, Vec2 location);
  void move(int finger, Vec2 location);
  void up(int finger, Vec2 location);
  void cancel(int finger);
  void cancelAll();
  void clear();

  // Whether all parents of the node offer it the touch.
  static bool isOffered(const Node& node, const Touch& touch);

 private:
  struct Handler {
    Weak<Node> node;
    const Node* id = nullptr;
    int priority = 0;
    bool swallows = false;
    uint64_t arrival = 0;
    bool gone = false;

    Ptr<Node> lock() const;  // empty when it left, for good or for now
  };
  using HandlerPtr = std::shared_ptr<Handler>;
  struct Finger {
    Touch touch;
    std::vector<HandlerPtr> claimers;
  };

  HandlerPtr find(const Node* node) const;
  void sort();
  bool isDown(const std::shared_ptr<Finger>& finger) const;  // false once it was cancelled from inside a call
  void handOver(const std::shared_ptr<Finger>& finger);
  void end(int finger, void (Node::*call)(const Touch&));

  std::vector<HandlerPtr> handlers_;  // in the order of asking
  std::unordered_map<const Node*, HandlerPtr> byNode_;
  std::map<int, std::shared_ptr<Finger>> fingers_;
  uint64_t lastArrival_ = 0;
  bool enabled_ = true;
  bool sorted_ = true;
};

}  // namespace engine
