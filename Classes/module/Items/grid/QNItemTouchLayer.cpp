/*
 * Turns the touches of one finger into presses, taps, double taps and long presses on a cell, by
 * means of two timers and the time of the last release. A press starts both timers. The release
 * stops the one for the long press but leaves the tap timer running, so that a second release soon
 * after can still make the two a double tap. forgetTap drops the timers, the cell and the release
 * time, and the release that follows it then counts for nothing.
 */
#include "module/Items/grid/QNItemTouchLayer.h"

#include <cstdlib>
#include <utility>

#include "engine/base/Clock.h"

using namespace engine;

namespace {

constexpr float kTapDelay = 0.5f;
constexpr float kLongPress = 0.3f;
constexpr int64_t kDoubleTap = 249;  // milliseconds between the two releases

}  // namespace

bool QNItemTouchLayer::onTouchBegan(const Touch& touch) {
  const int cell = !finger_ && isShown() ? getCellAt(touch.location) : kNoCell;
  if (cell == kNoCell) return false;
  if (tapWaits_ && cell != cell_ && isPicking()) {
    // The waiting tap is delivered from cell_ and point_, so this has to come before the new press
    // overwrites them.
    tapTimeUp();
    forgetTap();
  }
  const bool isSecond = cell == cell_ && lastRelease_ && clock::milliseconds() - *lastRelease_ <= kDoubleTap;
  finger_ = touch.id;
  tapWaits_ = true;
  cell_ = cell;
  point_ = touch.location;
  scheduleOnce(&QNItemTouchLayer::tapTimeUp, kTapDelay);
  scheduleOnce(&QNItemTouchLayer::pressTimeUp, kLongPress);
  if (!isSecond) onPressed(cell, point_);
  return true;
}

void QNItemTouchLayer::onTouchEnded(const Touch& touch) {
  if (!isFollowing(touch)) return;
  finger_.reset();
  unschedule(&QNItemTouchLayer::pressTimeUp);
  if (cell_ == kNoCell || getCellAt(touch.location) == kNoCell) return;

  const int64_t now = clock::milliseconds();
  const std::optional<int64_t> before = std::exchange(lastRelease_, now);
  // Releases at 1000 and 1249 ms make a double tap, at 1000 and 1250 ms they do not.
  if (!before || std::abs(now - *before) > kDoubleTap) return;
  const int cell = cell_;
  // This also stops the tap timer, or the double tap would be followed by a tap.
  forgetTap();
  DoubleClickItem(cell);
}

void QNItemTouchLayer::onTouchCancelled(const Touch& touch) {
  if (!isFollowing(touch)) return;
  finger_.reset();
  forgetTap();
}

void QNItemTouchLayer::onExit() {
  finger_.reset();
  forgetTap();
  Layer::onExit();
}

void QNItemTouchLayer::forgetTap() {
  unschedule(&QNItemTouchLayer::tapTimeUp);
  unschedule(&QNItemTouchLayer::pressTimeUp);
  tapWaits_ = false;
  cell_ = kNoCell;
  lastRelease_.reset();
}

void QNItemTouchLayer::tapTimeUp() {
  tapWaits_ = false;
  onTap(cell_, point_);
}

void QNItemTouchLayer::pressTimeUp() { onLongPress(cell_); }
