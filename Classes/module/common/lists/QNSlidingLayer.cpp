/*
 * Scrolls a column of nodes up and down inside a view, with a thumb at the right edge. The nodes
 * hang on one content node, and its y is the slide position, which belongs between lowest() and
 * highest(). A finger moves it directly; after the release update() lets it glide on, slower each
 * frame, and a short action pulls it back if it ended outside the range. Nodes are first added and
 * then placed by updateAlgin().
 */
#include "module/common/lists/QNSlidingLayer.h"

#include <algorithm>
#include <cmath>

#include "QNModel.h"
#include "engine/scene/Actions.h"
#include "module/common/text/Colors.h"

using namespace engine;

QNSlidingLayer* QNSlidingLayer::create() { return makeInit<QNSlidingLayer>(); }

bool QNSlidingLayer::init() {
  if (!ColorLayer::init()) return false;
  setColor(colors::kWhite);
  setOpacity(10);
  setContentSize({});
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  content_ = Node::create();
  addChild(content_.get(), kContentZ);
  scheduleUpdate();
  return true;
}

void QNSlidingLayer::setDisplayRec(Rect rect) {
  view_ = rect;
  setClip(Rect{{}, rect.size});
}

// --- content

void QNSlidingLayer::addChildToSlideLayer(Node* node) {
  if (!node) return;
  nodes_.emplace_back(node);
  // Joins the node without placing it; that is left to updateAlgin().
  content_->addChild(node, getSlideItemCount());
  const float width = node->getContentSize().width;
  // A wider node widens the view, and a narrower one leaves it as it is.
  if (width > view_.size.width) setDisplayRec({view_.origin, {width, view_.size.height}});
}

void QNSlidingLayer::removeAllChildrenOnSlideLayer() {
  if (nodes_.empty()) return;
  nodes_.clear();
  content_->removeAllChildren();
  resetSlidePosition();
}

void QNSlidingLayer::updateAlgin() {
  float total = 0;
  for (const Ptr<Node>& node : nodes_) total += node->getContentSize().height;
  const float view = view_.size.height;
  setContentSize({view_.size.width, std::max(total, view)});

  // Short content hangs from the top of the view. At position 0, high content shows the end it opens at.
  float y = opensAtTop_ ? view : std::max(total, view);
  // Placed downwards in the order of adding. Three nodes of 100 in a view of 240 lie at 140, 40
  // and -60 if the list opens at its top, otherwise at 200, 100 and 0.
  for (const Ptr<Node>& node : nodes_) {
    y -= node->getContentSize().height;
    node->setAnchor({0, 0});
    node->setPosition(0, y);
  }
  // Neither a finger nor a glide is disturbed; a glide comes back into range by itself.
  if (finger_ == kNoFinger && !gliding_) moveContent(std::clamp(getSlidePosition(), lowest(), highest()));
  setSliderSlip();
}

Node* QNSlidingLayer::getChildNodeByIndex(size_t index) const {
  return index < nodes_.size() ? nodes_[index].get() : nullptr;
}

// --- moving

void QNSlidingLayer::moveContent(float y) { content_->setPosition(0, y); }

void QNSlidingLayer::resetSlidePosition() {
  // A pull-back still running would carry the content away from 0 again.
  content_->stopAllActions();
  gliding_ = false;
  moveContent(0);
}

void QNSlidingLayer::relocateSlidingLayer() {
  speed_ = 0;
  const float y = std::clamp(getSlidePosition(), lowest(), highest());
  if (y != getSlidePosition()) content_->runAction(actions::moveTo(0.1f, {0, y}));
}

// The glide rests while a finger holds the content.
void QNSlidingLayer::update(float /*seconds*/) {
  if (gliding_ && finger_ == kNoFinger) speedDown();
  setSliderSlip();
}

void QNSlidingLayer::speedDown() {
  // The speed is a way per frame, not per second. From 20 it goes to 19, then 18.05, and falls
  // below 1 after 59 frames; leaving the range ends the glide sooner.
  const float y = getSlidePosition() + speed_;
  moveContent(y);
  speed_ *= 0.95f;
  if (std::abs(speed_) > 1 && y >= lowest() && y <= highest()) return;
  gliding_ = false;
  relocateSlidingLayer();
}

// --- touch

bool QNSlidingLayer::onTouchBegan(const Touch& touch) {
  const Vec2 point = toNode(touch.location);
  if (!canBeSeenAt(touch.location) || !view_.contains(point)) return false;
  if (finger_ != kNoFinger) return true;  // a second finger does nothing, here or below
  finger_ = touch.id;
  lastY_ = point.y;
  return true;
}

void QNSlidingLayer::onTouchMoved(const Touch& touch) {
  const Vec2 point = toNode(touch.location);
  if (touch.id != finger_ || !view_.contains(point)) return;
  // The last step of the finger becomes the first step of the glide.
  speed_ = point.y - lastY_;
  lastY_ = point.y;
  content_->stopAllActions();
  // Dragged out of sight, the content starts again from its end.
  const float view = view_.size.height;
  const float y = getSlidePosition() + speed_;
  // The finger may pull up to one view height past an end: with a view of 240 and highest() at 60,
  // 300 still follows and 301 goes back to 60.
  moveContent(y < lowest() - view ? lowest() : y > highest() + view ? highest() : y);
}

void QNSlidingLayer::onTouchEnded(const Touch& touch) {
  if (touch.id != finger_) return;
  finger_ = kNoFinger;
  // Also for a finger that stood still: the first update then ends the glide and pulls the content
  // into range.
  gliding_ = true;
}

// Off stage it would never get the touch's end.
void QNSlidingLayer::onExit() {
  if (finger_ != kNoFinger) {
    finger_ = kNoFinger;
    speed_ = 0;
    gliding_ = true;  // back into range
  }
  ColorLayer::onExit();
}

// --- the thumb

// As long as the part of the content that one sees; none without content.
void QNSlidingLayer::setSliderSlip() {
  if (thumb_) thumb_->setVisible(!nodes_.empty());
  const float content = getContentSize().height;
  // A zero height must not get past here, since the thumb's measures are divided by it.
  if (nodes_.empty() || content <= 0 || thumbIsMissing_) return;
  if (!thumb_) {
    thumb_ = NineSlice::create("UI/common/sliderslip.png", {3, 3, 11, 33});
    // Remembered, because update() comes here each frame and would try to load the picture and
    // report it again.
    thumbIsMissing_ = !thumb_;
    if (QNModel::breakIf(thumbIsMissing_)) return;
    thumb_->setAnchor({1, 0});
    addChild(thumb_.get(), kThumbZ, kThumbTag);
  }
  const float view = view_.size.height;
  const float below = highest() - getSlidePosition();  // of the content, unseen
  // The view's share of the content: a view of 240 on 300 gives 192. With 60 unseen below, the
  // thumb stands at 240 * 60 / 300 = 48 and just reaches the top, 240.
  thumb_->setPreferredSize({thumb_->getOriginalSize().width, std::min(view * view / content, view)});
  thumb_->setPosition(view_.size.width, view * below / content);
}
