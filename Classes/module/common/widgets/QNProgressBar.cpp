/*
 * Moves either its own fill pictures or a layout's widget to a value between 0 and 100. The
 * pictures are moved by engine actions, the widget by update, which interpolates from the percent
 * it showed when the value was set. A value set before initLayer is stored but moves no picture.
 * Settling ends both kinds of movement and shows the stored value.
 */
#include "module/common/widgets/QNProgressBar.h"

#include <algorithm>
#include <cmath>

#include "QNModel.h"
#include "engine/scene/Actions.h"

using namespace engine;

QNProgressBar* QNProgressBar::create() {
  auto* bar = makeInit<QNProgressBar>();
  bar->setAnchor({0, 0});
  return bar;
}

QNProgressBar* QNProgressBar::createUILoadingBar(LoadingBarWidget* widget) {
  if (!widget) return nullptr;
  QNProgressBar* bar = create();
  bar->widget_ = widget;
  bar->scheduleUpdate();
  return bar;
}

bool QNProgressBar::initLayer(const std::string& fill, const std::string& background) {
  Sprite* frame = Sprite::create(background);
  Sprite* picture = Sprite::create(fill);
  if (QNModel::breakIf(!frame || !picture)) return false;
  frame->setAnchor({0, 0});
  setContentSize(frame->getContentSize());
  addChild(frame, getZ());
  fill_ = addFill(frame, picture, 2);
  return true;
}

bool QNProgressBar::initLayer(const std::string& fill, const std::string& secondFill, const std::string& background) {
  Sprite* picture = Sprite::create(secondFill);
  // The second picture is loaded before the other initLayer adds its children; if it failed after
  // that, a half-built bar would remain.
  if (QNModel::breakIf(!picture) || !initLayer(fill, background)) return false;
  // Depth 1 puts this fill behind the first one, which has 2, so only the part that reaches
  // further is seen.
  secondFill_ = addFill(fill_->getParent(), picture, 1);
  setCurrentProgress(60);
  setNextCurrentProgress(90);
  return true;
}

ProgressBar* QNProgressBar::addFill(Node* background, Sprite* picture, int z) {
  ProgressBar* bar = ProgressBar::create(picture);
  const Size room = background->getContentSize();
  const Size size = bar->getContentSize();
  bar->setAnchor({0, 0});
  // Centres the fill: one 180 wide in a frame of 200 leaves 10 on either side.
  bar->setPosition((room.width - size.width) / 2, (room.height - size.height) / 2);
  bar->setChangeRate({1, 0});
  background->addChild(bar, z);
  return bar;
}

void QNProgressBar::move(ProgressBar* bar, int value, bool fromRight) {
  bar->setMiddle({fromRight ? 1.0f : 0.0f, 0});
  // An action still running from the last value would go on writing its own percents beside the
  // new one.
  bar->stopAllActions();
  bar->runAction(actions::progressTo(kSeconds, static_cast<float>(value) * 100 / kMaximum));
}

void QNProgressBar::setCurrentProgress(int value, bool fromRight) {
  current_ = std::clamp(value, 0, kMaximum);
  if (const LoadingBarWidget* widget = widget_.get()) {
    // Starting from what the widget shows now lets a new value take over in the middle of a move
    // without a jump.
    startPercent_ = widget->getPercent();
    elapsed_ = 0;
  }
  if (fill_) move(fill_, current_, fromRight);
}

void QNProgressBar::setNextCurrentProgress(int value) {
  next_ = std::clamp(value, 0, kMaximum);
  if (secondFill_) move(secondFill_, next_, false);
}

void QNProgressBar::empty() {
  current_ = 0;
  settle();
}

void QNProgressBar::settle() {
  if (LoadingBarWidget* widget = widget_.get()) widget->setPercent(static_cast<float>(current_));
  // Marks the move as finished; otherwise the next update would carry on from the old start
  // percent.
  elapsed_ = kSeconds;
  if (!fill_) return;
  fill_->stopAllActions();
  fill_->setPercent(static_cast<float>(current_) * 100 / kMaximum);
}

void QNProgressBar::setOpacity(uint8_t opacity) {
  Layer::setOpacity(opacity);
  if (fill_) fill_->setOpacity(opacity);
}

// Whole percents, like the number that often stands beside the bar.
void QNProgressBar::update(float seconds) {
  LoadingBarWidget* widget = widget_.get();
  if (!widget || elapsed_ >= kSeconds) return;
  // The time is capped, so a long frame can't overshoot. From 0 to 50, 0.05 s in, the widget gets
  // 12, cut from 12.5. The last step sets the value itself, so rounding can't leave it one short.
  elapsed_ = std::min(elapsed_ + seconds, kSeconds);
  const float way = static_cast<float>(current_) - startPercent_;
  widget->setPercent(elapsed_ < kSeconds ? std::trunc(startPercent_ + way * elapsed_ / kSeconds)
                                         : static_cast<float>(current_));
}
