/*
 * Turns the touches it is handed into at most one swipe each. A touch that begins inside the
 * rectangle resets the decision and the clock; moves are then measured from that start until one
 * axis passes its threshold, and the end clears the direction.
 */
#include "module/common/lists/QNTurnPage.h"

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/scene/Director.h"
#include "module/common/panel/QNLayout.h"

using namespace engine;

QNTurnPage* QNTurnPage::create(Rect rect, Callback<> onTurn, int horizontal, int vertical) {
  auto* page = make<QNTurnPage>();
  return page->init(rect, std::move(onTurn), horizontal, vertical) ? page : nullptr;
}

bool QNTurnPage::init(Rect rect, Callback<> onTurn, int horizontal, int vertical) {
  if (rect.size.width <= 0 || rect.size.height <= 0) return false;
  rect_ = rect;
  onTurn_ = std::move(onTurn);
  const Size window = Director::get().getWindowSize();
  const Size design = QNLayout::getDefalutSize();
  // The way grows with the window and is cut to whole points: 30 becomes 45 in a window 1920 wide.
  threshold_ = {std::trunc(static_cast<float>(horizontal) * window.width / design.width),
                std::trunc(static_cast<float>(vertical) * window.height / design.height)};
  return true;
}

bool QNTurnPage::checkIfTouchLoction(const Touch& touch) {
  start_ = toNode(touch.location);
  return rect_.contains(start_);
}

bool QNTurnPage::onTouchBegan(const Touch& touch) {
  if (!checkIfTouchLoction(touch)) return false;
  direction_ = None;
  decided_ = false;
  startTime_ = engine::clock::milliseconds();
  return true;
}

void QNTurnPage::onTouchMoved(const Touch& touch) {
  if (decided_ || engine::clock::milliseconds() - startTime_ > kLongest) return;
  const Vec2 way = toNode(touch.location) - start_;
  // Sideways is tested first, so a slanted move that passes both thresholds at once turns a page.
  if (std::abs(way.x) > threshold_.width) {
    direction_ = way.x > 0 ? Right : Left;
  } else if (std::abs(way.y) > threshold_.height) {
    direction_ = way.y > 0 ? Up : Down;
  } else {
    return;
  }
  decided_ = true;
  // The direction is already set here, so the callback can read it.
  if (direction_ == Left || direction_ == Right) onTurn_();
}

void QNTurnPage::onTouchEnded(const Touch& /*touch*/) {
  direction_ = None;
  decided_ = true;
}
