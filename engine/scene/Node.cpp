/*
 * Keeps a tree of nodes with their places, drawing order, actions and timers. Setters mark the
 * transform or the child order stale; getTransform and sortChildren rebuild it when next asked.
 * Parents hold references to their children, while parent_ is a bare pointer that addChild, detach
 * and the destructor keep right. onEnter and onExit carry the on-stage state down the tree, and
 * that state decides whether timers rest and whether ActionRunner steps a node's actions.
 */
#include "engine/scene/Node.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/ActionRunner.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Timers.h"

namespace engine {
namespace {

uint32_t lastArrival = 0;

}  // namespace

Node* Node::create() { return make<Node>(); }

Node::Node() = default;

Node::~Node() {
  // A child held elsewhere outlives its parent, so its bare pointer back has to be cleared.
  for (const Ptr<Node>& child : children_) child->parent_ = nullptr;
}

// --- place and looks

void Node::setPosition(Vec2 position) { slideTo(position); }

void Node::slideTo(Vec2 position) {
  position_ = position;
  transformDirty_ = true;
}

void Node::setScale(float x, float y) {
  scaleX_ = x;
  scaleY_ = y;
  transformDirty_ = true;
}

void Node::setRotation(float x, float y) {
  rotationX_ = x;
  rotationY_ = y;
  transformDirty_ = true;
}

void Node::setAnchor(Vec2 anchor) {
  anchor_ = anchor;
  transformDirty_ = true;
}

void Node::setPlacedByAnchor(bool on) {
  placedByAnchor_ = on;
  transformDirty_ = true;
}

void Node::setOriginAtAnchor(bool on) {
  originAtAnchor_ = on;
  transformDirty_ = true;
}

void Node::setContentSize(Size size) {
  size_ = size;
  transformDirty_ = true;
}

void Node::setVisible(bool visible) { visible_ = visible; }
void Node::setOpacity(uint8_t opacity) { opacity_ = opacity; }
void Node::setColor(Color3 color) { color_ = color; }

void Node::setZ(int z) {
  if (z_ == z) return;
  z_ = z;
  misplace();
}

void Node::bringToFront() {
  arrival_ = ++lastArrival;
  misplace();
}

// The node's own flag tells sortChildren which child to lift out, the parent's that there is
// something to sort. Without a parent neither is needed: addChild works both out anew.
void Node::misplace() {
  if (!parent_) return;
  misplaced_ = true;
  parent_->orderDirty_ = true;
}

// --- family

void Node::addChild(Node* child, int z, int tag) {
  if (!child) return log("a missing node was added as a child: ignored");
  // The walk starts at this node, so adding a node to itself is refused too. A ring of parents
  // would keep the loops up the tree from ending.
  for (const Node* node = this; node; node = node->parent_) {
    if (node == child) return log("a node can't stand below itself: ignored");
  }
  const Ptr<Node> held(child);
  child->setTag(tag);
  if (child->parent_ == this) return child->setZ(z);
  // Without clean-up, so actions and timers survive the move.
  if (child->parent_) child->removeFromParent(false);
  child->z_ = z;
  child->arrival_ = ++lastArrival;
  child->parent_ = this;
  // Appending keeps the order unless the last child has a higher z: after z 0 and 5, another 5
  // fits but a 3 does not. Once the order is stale the last child proves nothing, so the newcomer
  // is marked as well.
  orderDirty_ = orderDirty_ || (!children_.empty() && children_.back()->z_ > z);
  child->misplaced_ = orderDirty_;
  children_.push_back(held);
  if (onStage_) child->onEnter();
}

void Node::removeChild(Node* child, bool cleanup) {
  if (child && child->parent_ == this) detach(child, cleanup);
}

void Node::removeChildByTag(int tag, bool cleanup) { removeChild(getChildByTag(tag), cleanup); }

void Node::removeAllChildren(bool cleanup) {
  const std::vector<Ptr<Node>> leaving = getChildren();
  for (const Ptr<Node>& child : leaving) removeChild(child.get(), cleanup);
}

void Node::removeFromParent(bool cleanup) {
  if (parent_) parent_->removeChild(this, cleanup);
}

void Node::detach(Node* child, bool cleanup) {
  // It lives to the end of the frame: whoever is being called in it may go on.
  child->retain();
  child->autorelease();
  if (child->onStage_) child->onExit();
  if (cleanup) child->cleanup();
  if (child->parent_ != this) return;  // left by itself meanwhile
  child->parent_ = nullptr;
  child->misplaced_ = false;
  // Looked up only now, because the calls above may have changed the list.
  const auto found = std::ranges::find(children_, child, [](const Ptr<Node>& each) { return each.get(); });
  if (found != children_.end()) children_.erase(found);
}

// Children whose z changed are taken out, sorted among themselves and merged in again.
void Node::sortChildren() const {
  if (!orderDirty_) return;
  orderDirty_ = false;
  static std::vector<Ptr<Node>> moved;  // kept for its memory
  const auto before = [](const Ptr<Node>& a, const Ptr<Node>& b) {
    return a->z_ != b->z_ ? a->z_ < b->z_ : a->arrival_ < b->arrival_;
  };
  // Children that stayed in place close ranks at the front in their old order, which leaves one
  // empty slot at the back for each moved child.
  size_t kept = 0;
  for (Ptr<Node>& child : children_) {
    if (child->misplaced_) {
      child->misplaced_ = false;
      moved.push_back(std::move(child));
    } else {
      std::swap(children_[kept++], child);
    }
  }
  std::ranges::sort(moved, before);
  // Fills from the back with the later of the two candidates, so nothing is overwritten. With kept
  // z 0 and 2 and moved -1, the 2 goes to slot 2, the 0 to slot 1 and the -1 to slot 0.
  for (size_t to = children_.size(); !moved.empty(); --to) {
    if (kept > 0 && before(moved.back(), children_[kept - 1])) {
      std::swap(children_[to - 1], children_[kept - 1]);
      --kept;
    } else {
      children_[to - 1] = std::move(moved.back());
      moved.pop_back();
    }
  }
}

const std::vector<Ptr<Node>>& Node::getChildren() const {
  sortChildren();
  return children_;
}

Node* Node::getChildByTag(int tag) const {
  // Untagged children carry kNoTag, so a search for it would return whichever comes first.
  if (tag == kNoTag) return nullptr;
  for (const Ptr<Node>& child : getChildren()) {
    if (child->tag_ == tag) return child.get();
  }
  return nullptr;
}

bool Node::isShown() const {
  for (const Node* node = this; node; node = node->parent_) {
    if (!node->isVisible()) return false;
  }
  return true;
}

bool Node::canBeSeenAt(Vec2 windowPoint) const {
  if (!isShown()) return false;
  const Transform own = getWindowTransform();
  if (own.a * own.d == own.b * own.c) return false;  // squeezed to nothing
  for (const Node* node = this; node; node = node->parent_) {
    if (node->clip_ && !node->clip_->contains(node->toNode(windowPoint))) return false;
  }
  return true;
}

bool Node::isTouched(const Touch& touch) const {
  return canBeSeenAt(touch.location) && getContentBox().contains(toNode(touch.location));
}

// --- spaces

const Transform& Node::getTransform() const {
  if (!transformDirty_) return transform_;
  transformDirty_ = false;
  Transform& t = transform_;
  t = {scaleX_, 0, 0, scaleY_, position_.x, position_.y};
  if (rotationX_ != 0 || rotationY_ != 0) {
    constexpr float kRadians = std::numbers::pi_v<float> / 180;
    // Angles count clockwise while sine and cosine turn the other way, hence the sign. At 90
    // degrees and scale 1, b is -1 and c is 1, so (1, 0) goes to (0, -1).
    const float x = -rotationX_ * kRadians;
    const float y = rotationX_ == rotationY_ ? x : -rotationY_ * kRadians;
    t.a = std::cos(y) * scaleX_;
    t.b = std::sin(y) * scaleX_;
    t.c = -std::sin(x) * scaleY_;
    t.d = std::cos(x) * scaleY_;
  }
  const Vec2 pivot{anchor_.x * size_.width, anchor_.y * size_.height};
  // Here the position names the lower left corner of the unscaled box, so the anchor point lies
  // one pivot further: size 100 x 50, anchor (0.5, 0.5) and position (10, 10) put it at (60, 35).
  if (!placedByAnchor_) {
    t.tx += pivot.x;
    t.ty += pivot.y;
  }
  // Moves the origin from the anchor to the lower left corner. In the same example at scale 2 the
  // corner comes to (60 - 100, 35 - 50) = (-40, -15), and the anchor point stays at (60, 35).
  if (!originAtAnchor_) {
    t.tx -= t.a * pivot.x + t.c * pivot.y;
    t.ty -= t.b * pivot.x + t.d * pivot.y;
  }
  return t;
}

// Each parent is multiplied on the left, so a point passes through the node's own transform first
// and the root's last. The product itself is not cached.
Transform Node::getWindowTransform() const {
  Transform transform = getTransform();
  for (const Node* node = parent_; node; node = node->parent_) transform = node->getTransform() * transform;
  return transform;
}

Vec2 Node::toWindow(Vec2 nodePoint) const { return getWindowTransform().apply(nodePoint); }
Vec2 Node::toNode(Vec2 windowPoint) const { return getWindowTransform().inverse().apply(windowPoint); }

Rect Node::getContentBox() const {
  return originAtAnchor_ ? Rect({-anchor_.x * size_.width, -anchor_.y * size_.height}, size_) : Rect({}, size_);
}

Rect Node::getBoundingBox() const { return getTransform().apply(getContentBox()); }

// --- actions

void Node::runAction(Action* action) {
  if (!action) return;
  Ptr<Action> running(action);
  // Running the same action again restarts it: it leaves the list first, so that it does not stand
  // there twice.
  if (action->target_ == this) {
    stopAction(action);
  } else if (action->target_) {
    log("an action that runs on another node was started: a copy runs instead");
    running = action->clone();
    running->setTag(action->getTag());
  }
  // In the list before it starts, so that code run by start can find or stop it. Off stage it
  // waits there until onEnter lists the node.
  actions_.push_back(running);
  running->start(this);
  if (onStage_) listActions();
}

void Node::runAction(Action* action, int tag) {
  if (!action) return;
  action->setTag(tag);
  runAction(action);
}

void Node::listActions() {
  // One entry for each node: a second would step its actions twice a frame.
  if (actionsListed_ || actions_.empty()) return;
  actionsListed_ = true;
  ActionRunner::get().add(this);
}

void Node::endAction(size_t index) {
  // The slot is emptied before stop is called, so whatever stop sets off no longer finds the
  // action. While stepActions runs the empty slot stays, because erasing it would shift the
  // indexes.
  const Ptr<Action> action = std::exchange(actions_[index], {});
  if (!steppingActions_) actions_.erase(actions_.begin() + static_cast<ptrdiff_t>(index));
  if (action) action->stop();
}

void Node::stopAction(Action* action) {
  if (!action) return;
  const auto found = std::ranges::find(actions_, action, [](const Ptr<Action>& each) { return each.get(); });
  if (found != actions_.end()) endAction(static_cast<size_t>(found - actions_.begin()));
}

void Node::stopActionByTag(int tag) { stopAction(getActionByTag(tag)); }

void Node::stopAllActions() {
  for (size_t i = actions_.size(); i-- > 0;) {
    if (i < actions_.size()) endAction(i);
  }
}

Action* Node::getActionByTag(int tag) const {
  if (tag == kNoTag) return nullptr;
  for (const Ptr<Action>& action : actions_) {
    if (action && action->getTag() == tag) return action.get();
  }
  return nullptr;
}

int Node::countActions() const {
  return static_cast<int>(std::ranges::count_if(actions_, [](const Ptr<Action>& action) { return bool(action); }));
}

void Node::stepActions(float seconds) {
  steppingActions_ = true;
  const size_t count = actions_.size();  // what is started meanwhile begins with the next frame
  for (size_t i = 0; i < count && onStage_; ++i) {
    const Ptr<Action> action = actions_[i];
    if (!action) continue;
    action->advance(seconds);
    // The slot no longer matches when the action was stopped during its own advance; it has then
    // been ended already.
    if (actions_[i] == action && action->isDone()) endAction(i);
  }
  steppingActions_ = false;
  std::erase_if(actions_, [](const Ptr<Action>& action) { return !action; });
}

// --- time

void Node::schedule(Callback<float> call, float interval, int repeats, float delay) {
  hasTimers_ = true;
  Timers::get().scheduleFor(this, std::move(call), interval, repeats, delay);
  // Pausing follows arming, since Timers::pause passes over an owner it does not know yet.
  if (!onStage_) Timers::get().pause(this);
}

void Node::unschedule(const Callback<float>& call) {
  if (hasTimers_) Timers::get().unscheduleFor(this, call);
}

void Node::scheduleUpdate(int priority) {
  hasTimers_ = true;
  Timers::get().scheduleUpdate(Callback<float>(this, &Node::update), priority);
  if (!onStage_) Timers::get().pause(this);
}

void Node::unscheduleUpdate() {
  if (hasTimers_) Timers::get().unscheduleUpdate(this);
}

void Node::unscheduleAll() {
  if (hasTimers_) Timers::get().unscheduleAll(this);
}

void Node::update(float /*seconds*/) {}

// --- touches

bool Node::offersTouch(const Node& /*child*/, const Touch& /*touch*/) const { return true; }
bool Node::takesOver(const Touch& /*touch*/) const { return false; }

bool Node::onTouchBegan(const Touch& /*touch*/) { return false; }
void Node::onTouchMoved(const Touch& /*touch*/) {}
void Node::onTouchEnded(const Touch& /*touch*/) {}
void Node::onTouchCancelled(const Touch& /*touch*/) {}

// --- life on stage

void Node::onEnter() {
  // Set before the children are gone through, so a child added from now on enters through
  // addChild.
  onStage_ = true;
  if (hasTimers_) Timers::get().resume(this);
  listActions();
  // A copy: children may come and go while they enter. Those that come then have entered already.
  const std::vector<Ptr<Node>> children = getChildren();
  for (const Ptr<Node>& child : children) {
    if (onStage_ && child->parent_ == this && !child->onStage_) child->onEnter();
  }
}

void Node::onExit() {
  // The action list is left alone: ActionRunner sees the flag on its next step and drops the node.
  onStage_ = false;
  if (hasTimers_) Timers::get().pause(this);
  const std::vector<Ptr<Node>> children = getChildren();
  for (const Ptr<Node>& child : children) {
    if (child->parent_ == this && child->onStage_) child->onExit();
  }
}

void Node::cleanup() {
  stopAllActions();
  unscheduleAll();
  Director::get().getTouchDispatcher().remove(this);
  const std::vector<Ptr<Node>> children = getChildren();
  for (const Ptr<Node>& child : children) child->cleanup();
}

// --- drawing

void Node::visit(Renderer& renderer) {
  if (!isVisible()) return;
  // The clip comes after the transform because it is given in the node's own space. The pops below
  // undo both in reverse order.
  renderer.pushTransform(getTransform());
  const bool clips = clip_.has_value();
  if (clips) renderer.pushClip(*clip_);
  sortChildren();
  size_t next = 0;
  for (; next < children_.size() && children_[next]->z_ < 0; ++next) children_[next]->visit(renderer);
  draw(renderer);
  for (; next < children_.size(); ++next) children_[next]->visit(renderer);
  if (clips) renderer.popClip();
  renderer.popTransform();
}

void Node::draw(Renderer& /*renderer*/) {}

// --- the runner

void ActionRunner::step(float seconds) {
  // Nodes listed during this loop land behind count and get their first step next frame.
  const size_t count = nodes_.size();
  size_t kept = 0;
  for (size_t i = 0; i < count; ++i) {
    // The list holds weak references, so a node that is gone falls out; the lock keeps a living
    // one through its step.
    const Ptr<Node> node = nodes_[i].lock();
    if (!node) continue;
    if (node->onStage_) node->stepActions(seconds);
    if (node->onStage_ && !node->actions_.empty()) {
      if (kept != i) nodes_[kept] = std::move(nodes_[i]);
      ++kept;
    } else {
      node->actionsListed_ = false;  // comes again when it enters or starts one
    }
  }
  // Removes just the gap: if 3 of 4 nodes are kept and a fifth was listed meanwhile, slot 3 goes
  // and the fifth moves up into it.
  nodes_.erase(nodes_.begin() + static_cast<ptrdiff_t>(kept), nodes_.begin() + static_cast<ptrdiff_t>(count));
}

void ActionRunner::clear() {
  for (const Weak<Node>& each : nodes_) {
    // Without this, living nodes would still count as listed and listActions would not add them
    // again.
    if (const Ptr<Node> node = each.lock()) node->actionsListed_ = false;
  }
  nodes_.clear();
}

}  // namespace engine
