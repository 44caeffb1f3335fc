/*
 * Counts a number up on a timer, digit by digit from the ones upwards, and writes it to a label or
 * a title. Both ways of creating it go through `start`, which schedules `onTimer`. A tick adds a
 * step and shows the sum; once the target is reached it stops the timer, runs the end callback and
 * leaves the parent.
 */
#include "module/common/QNScoreDynamicAdd.h"

#include <algorithm>
#include <string>

#include "QNGlobal.h"
#include "QNModel.h"
#include "module/common/QNGradualFont.h"

using namespace engine;

QNScoreDynamicAdd* QNScoreDynamicAdd::create(uint32_t target, Label* label) {
  if (!label) return nullptr;
  QNScoreDynamicAdd* score = start(target, 1);
  score->label_ = label;
  return score;
}

QNScoreDynamicAdd* QNScoreDynamicAdd::create(uint32_t target, uint32_t base, QNGradualFont* title) {
  if (!title) return nullptr;
  QNScoreDynamicAdd* score = start(target, 2);
  score->base_ = base;
  score->title_ = title;
  return score;
}

QNScoreDynamicAdd* QNScoreDynamicAdd::start(uint32_t target, uint32_t step) {
  auto* score = makeInit<QNScoreDynamicAdd>();
  score->target_ = target;
  score->step_ = step;
  score->schedule(&QNScoreDynamicAdd::onTimer, kInterval);
  return score;
}

void QNScoreDynamicAdd::onTimer() {
  addStep();
  show();
  if (current_ < target_) return;
  unschedule(&QNScoreDynamicAdd::onTimer);
  onEnd_();
  removeFromParent();
}

void QNScoreDynamicAdd::addStep() {
  const auto digit = static_cast<uint32_t>(target_ / place_ % 10);
  // Capped at what the digit still lacks: 25 in steps of 2 runs 2, 4, 5, 25. A digit 0 gives a
  // step of 0, so it takes one tick without a change.
  const uint32_t step = std::min(step_, digit - counted_);
  current_ += step * place_;
  counted_ += step;
  if (counted_ < digit) return;
  counted_ = 0;
  place_ *= 10;
}

void QNScoreDynamicAdd::show() const {
  if (Label* label = label_.get()) label->setText("+" + std::to_string(current_));
  const QNModel* model = QNGlobal::model();
  if (QNGradualFont* title = title_.get(); title && model) {
    title->setString(model->getString("arrowChar") + std::to_string(base_ + current_));
  }
}
