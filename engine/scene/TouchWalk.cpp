/*
 * Leads each finger from down to up. A new touch goes through the registered nodes in sorted
 * order, those that claim it are noted with the finger, and moves and the end reach these claimers
 * alone. Handlers are shared records: the list, the map by address and the fingers may all hold
 * the same one. Node callbacks may register, leave or cancel in the middle of a walk, so the code
 * walks copies or indexes and looks again at the state after a call.
 */
#include "engine/scene/TouchWalk.h"

#include <algorithm>

namespace engine {

namespace {

// The nearest ancestor that takes the touch over, or null; the claimer itself isn't asked.
Node* findTaker(const Node& claimer, const Touch& touch) {
  Node* parent = claimer.getParent();
  while (parent && !parent->takesOver(touch)) parent = parent->getParent();
  return parent;
}

}  // namespace

Ptr<Node> TouchWalk::Handler::lock() const {
  // A node that left may still stand in a copied list or with a finger. One that is merely off the
  // stage is passed over but stays registered.
  if (gone) return {};
  Ptr<Node> held = node.lock();
  return held && held->isOnStage() ? held : Ptr<Node>();
}

void TouchWalk::add(Node* node, int priority, bool swallows) {
  if (!node) return;
  HandlerPtr handler = find(node);
  if (!handler) {
    remove(node);  // what is left of a dead one at the same address
    handler = std::make_shared<Handler>();
    handler->node = Weak<Node>(node);
    handler->id = node;
    byNode_[node] = handler;
    handlers_.push_back(handler);
  }
  handler->priority = priority;
  handler->swallows = swallows;
  // Adding again keeps the handler and so its claimed fingers; the new number puts it ahead of its
  // equals.
  handler->arrival = ++lastArrival_;
  sorted_ = false;
}

void TouchWalk::remove(Node* node) {
  const auto found = byNode_.find(node);
  if (found == byNode_.end()) return;
  found->second->gone = true;
  std::erase(handlers_, found->second);
  byNode_.erase(found);
}

void TouchWalk::setPriority(Node* node, int priority) {
  const HandlerPtr handler = find(node);
  if (!handler || handler->priority == priority) return;
  // The arrival number stays, so among its new equals the node ranks by when it was added.
  handler->priority = priority;
  sorted_ = false;
}

int TouchWalk::getPriority(const Node* node) const {
  const HandlerPtr handler = find(node);
  return handler ? handler->priority : 0;
}

void TouchWalk::setEnabled(bool enabled) {
  enabled_ = enabled;
  if (!enabled) cancelAll();
}

TouchWalk::HandlerPtr TouchWalk::find(const Node* node) const {
  const auto found = byNode_.find(node);
  return found != byNode_.end() && found->second->node ? found->second : nullptr;
}

void TouchWalk::sort() {
  if (sorted_) return;
  sorted_ = true;
  std::erase_if(handlers_, [this](const HandlerPtr& handler) {
    if (handler->node) return false;
    // The weak pointer is empty by now, hence the stored address. The entry is still this
    // handler's, as add removes a dead one before the address is used again.
    byNode_.erase(handler->id);
    return true;
  });
  std::ranges::sort(handlers_, [](const HandlerPtr& a, const HandlerPtr& b) {
    // Priority -1 comes before 0; of two with 0, arrival 7 comes before arrival 3.
    return a->priority != b->priority ? a->priority < b->priority : a->arrival > b->arrival;
  });
}

bool TouchWalk::isOffered(const Node& node, const Touch& touch) {
  const Node* child = &node;
  for (const Node* parent = child->getParent(); parent; child = parent, parent = child->getParent()) {
    if (!parent->offersTouch(*child, touch)) return false;
  }
  return true;
}

void TouchWalk::down(int id, Vec2 location) {
  cancel(id);  // its end was missed
  if (!enabled_) return;
  const auto finger = std::make_shared<Finger>();
  finger->touch = {id, location, location, location};
  // Entered before anyone is asked, so that a cancel from inside onTouchBegan finds it.
  fingers_[id] = finger;
  sort();
  const std::vector<HandlerPtr> asked = handlers_;  // whoever registers meanwhile waits for the next touch
  for (const HandlerPtr& handler : asked) {
    const Ptr<Node> node = handler->lock();
    if (!node || !isOffered(*node, finger->touch) || !node->onTouchBegan(finger->touch)) continue;
    if (!isDown(finger)) return;
    if (!handler->gone) finger->claimers.push_back(handler);
    if (handler->swallows) return;
  }
}

// Compares the record, not just the id: a callback may have ended this finger and begun another
// with the same number.
bool TouchWalk::isDown(const std::shared_ptr<Finger>& finger) const {
  const auto current = fingers_.find(finger->touch.id);
  return current != fingers_.end() && current->second == finger;
}

void TouchWalk::handOver(const std::shared_ptr<Finger>& finger) {
  const std::vector<HandlerPtr> claimers = finger->claimers;
  for (const HandlerPtr& claimer : claimers) {
    const Ptr<Node> node = claimer->lock();
    const Ptr<Node> taker(node ? findTaker(*node, finger->touch) : nullptr);
    if (!taker) continue;
    // Taken out before the call, so that a cancel from inside it doesn't tell the node twice.
    std::erase(finger->claimers, claimer);
    node->onTouchCancelled(finger->touch);
    const HandlerPtr handler = find(taker.get());
    // Two claimers may share a taker: the first brings it in, the second only drops out. An
    // unregistered taker gets nothing, yet the claimer has lost the touch.
    if (!handler || std::ranges::count(finger->claimers, handler) || !taker->onTouchBegan(finger->touch)) continue;
    if (!isDown(finger)) return;
    finger->claimers.push_back(handler);
  }
}

void TouchWalk::move(int id, Vec2 location) {
  const auto found = fingers_.find(id);
  if (found == fingers_.end()) return;
  const std::shared_ptr<Finger> finger = found->second;
  finger->touch.previous = finger->touch.location;
  finger->touch.location = location;
  // Done before the moves go out, so a new taker gets this step as its first move.
  handOver(finger);
  // By index, as callbacks may shorten the list; ending the finger empties it and stops the loop.
  for (size_t i = 0; i < finger->claimers.size(); ++i) {
    if (const Ptr<Node> node = finger->claimers[i]->lock()) node->onTouchMoved(finger->touch);
  }
}

void TouchWalk::up(int id, Vec2 location) {
  const auto found = fingers_.find(id);
  if (found == fingers_.end()) return;
  Touch& touch = found->second->touch;
  touch.previous = touch.location;
  touch.location = location;
  end(id, &Node::onTouchEnded);
}

void TouchWalk::cancel(int id) { end(id, &Node::onTouchCancelled); }

void TouchWalk::end(int id, void (Node::*call)(const Touch&)) {
  const auto found = fingers_.find(id);
  if (found == fingers_.end()) return;
  const std::shared_ptr<Finger> finger = found->second;
  // Finger and claimers are detached before anyone is told, so a nested end of the same id finds
  // nothing.
  fingers_.erase(found);
  const std::vector<HandlerPtr> claimers = std::exchange(finger->claimers, {});
  for (const HandlerPtr& handler : claimers) {
    if (const Ptr<Node> node = handler->lock()) (node.get()->*call)(finger->touch);
  }
}

void TouchWalk::cancelFor(const std::function<bool(const Node&)>& isMeant) {
  const std::map<int, std::shared_ptr<Finger>> fingers = fingers_;  // the calls may end them
  for (const auto& [id, finger] : fingers) {
    const std::vector<HandlerPtr> claimers = finger->claimers;
    for (const HandlerPtr& claimer : claimers) {
      const Ptr<Node> node = claimer->lock();
      // The erase tells whether the node still held the finger; an earlier call may have released
      // it.
      if (node && isMeant(*node) && std::erase(finger->claimers, claimer)) node->onTouchCancelled(finger->touch);
    }
  }
}

void TouchWalk::cancelAll() {
  while (!fingers_.empty()) cancel(fingers_.begin()->first);
}

void TouchWalk::clear() {
  // Unlike cancelAll, this tells no node.
  fingers_.clear();
  for (const HandlerPtr& handler : handlers_) handler->gone = true;
  handlers_.clear();
  byNode_.clear();
  enabled_ = true;
}

}  // namespace engine
