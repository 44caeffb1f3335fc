/*
 * Rolls a number up by timer: each tick adds to the current digit, shows the result and moves the
 * bar, if there is one. When the target is reached, the timer stops, the callback runs and the
 * layer removes itself. The bar's positions are all planned before the first tick, and the ticks
 * then only play them. Label, title, bar and effect are held weakly, so the count goes on to its
 * end even if one of them disappears.
 */
#include "module/common/widgets/QNScoreDynamicAdd.h"

#include <algorithm>
#include <string>

#include "Hub.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/role/data/QNRolePropertyMgr.h"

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

QNScoreDynamicAdd* QNScoreDynamicAdd::create(uint32_t target, Label* label, const Before& before, QNProgressBar* bar,
                                             QNCommonObject* effect) {
  if (!bar) return nullptr;
  QNScoreDynamicAdd* score = start(target, 1, kBarDelay);
  score->label_ = label;
  score->bar_ = bar;
  score->levelUpEffect_ = effect;
  // Has to come after start and the bar's assignment, since the plan uses the target, the step and
  // the bar.
  score->manageScorePercent(before);
  return score;
}

QNScoreDynamicAdd* QNScoreDynamicAdd::start(uint32_t target, uint32_t step, float delay) {
  auto* score = makeInit<QNScoreDynamicAdd>();
  score->target_ = target;
  score->step_ = step;
  score->schedule(&QNScoreDynamicAdd::onTimer, kInterval, kForever, delay);
  return score;
}

void QNScoreDynamicAdd::onTimer() {
  addStep();
  show();
  moveBar();
  // A target of 0 ends here on the first tick, after 0 has been shown.
  if (current_ < target_) return;
  unschedule(&QNScoreDynamicAdd::onTimer);
  onEnd_();
  removeFromParent();
}

void QNScoreDynamicAdd::addStep() {
  // Picks the digit at the current place. With step 2, a target of 25 shows 2, 4, 5, 25: the
  // minimum cuts the third step to 1. A digit 0 takes a tick without changing the number.
  const auto digit = static_cast<uint32_t>(target_ / place_ % 10);
  const uint32_t step = std::min(step_, digit - counted_);
  current_ += step * place_;
  counted_ += step;
  if (counted_ < digit) return;
  counted_ = 0;
  // After the last digit of a ten-digit target this is 10000000000, which needs the 64 bits.
  place_ *= 10;
}

void QNScoreDynamicAdd::show() const {
  if (Label* label = label_.get()) label->setText((bar_ ? "" : "+") + std::to_string(current_));
  const QNModel* model = QNGlobal::model();
  if (QNGradualFont* title = title_.get(); title && model) {
    title->setString(model->getString("arrowChar") + std::to_string(base_ + current_));
  }
}

// --- the experience bar

int QNScoreDynamicAdd::countDigitTicks() const {
  int ticks = 0;
  // Rounds up for each digit: 25 takes 5 + 2 ticks at step 1, and 3 + 1 at step 2.
  for (uint32_t rest = target_; rest > 0; rest /= 10) ticks += static_cast<int>((rest % 10 + step_ - 1) / step_);
  return ticks;
}

// Plans where the bar stands after each tick: in even steps, as small as the time that the number takes allows. At the
// top level, where no experience is needed, the bar is full; it stays so when the server gave no new level.
void QNScoreDynamicAdd::manageScorePercent(const Before& before) {
  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  if (before.roleId == 0 || !roles || !roles->getQNRoleById(before.roleId)) return;
  // From level 10 to level 12 this is -2 once cast to int; each level passed in the loop below
  // adds 1.
  uint32_t offset = before.level - roles->getU32RoleAtributeById(before.roleId, ROLE_LEVEL);  // 0 or below: it wraps
  const auto neededThere = [&] { return roles->getExpToUpgrade(before.roleId, static_cast<int>(offset)); };
  const auto percentOf = [](uint64_t exp, uint64_t needed) {
    return needed > 0 ? std::min(100.0f, static_cast<float>(exp) * 100 / static_cast<float>(needed)) : 100.0f;
  };

  struct Segment {
    float from, to;
  };
  std::vector<Segment> segments;
  uint64_t needed = neededThere();
  uint64_t exp = before.exp;
  uint64_t reached = exp + target_;
  // Shows the old state first. The delay before the first tick is longer than the bar's own move,
  // so it gets there in time.
  bar_.get()->setCurrentProgress(static_cast<int>(percentOf(exp, needed)));
  // One segment for each level that was filled; the next one starts at 0. With 80 of 100 before, a
  // gain of 170 and 200 needed next, the segments are 80 to 100 and 0 to 75. Without a new level
  // the loop is skipped, and percentOf holds the bar at 100.
  for (const bool hasRisen = offset != 0; hasRisen && needed > 0 && reached > needed; exp = 0) {
    segments.push_back({percentOf(exp, needed), 100});
    reached -= needed;
    ++offset;
    needed = neededThere();
  }
  segments.push_back({percentOf(exp, needed), percentOf(reached, needed)});

  // The step doubles until the way fits into the ticks. In the example the way is 95 and the
  // number 170 counts 8 ticks, so the step becomes 16.
  float way = 0;
  for (const Segment& segment : segments) way += segment.to - segment.from;
  float step = 1;
  while (static_cast<int>(way / step) > countDigitTicks()) step *= 2;
  for (const Segment& segment : segments) {
    // At least one step per segment, so that even a tiny one keeps its level-up mark. The example
    // gives 100, then 16, 32, 48 and 75, the last taken from the segment's end because 16 doesn't
    // divide the way evenly.
    const int count = std::max(1, static_cast<int>((segment.to - segment.from) / step));
    for (int i = 1; i <= count; ++i) {
      const float percent = i < count ? segment.from + step * static_cast<float>(i) : segment.to;
      barSteps_.push_back({percent, i == 1 && &segment != &segments.front()});
    }
  }
}

// With the number's last tick the bar is at its end too, however many levels it has to go through.
void QNScoreDynamicAdd::moveBar() {
  QNProgressBar* bar = bar_.get();
  if (!bar || nextBarStep_ >= barSteps_.size()) return;
  // One planned step per tick, but the last tick takes all that remain. Several level-ups among
  // those play sound and effect once.
  const size_t end = current_ < target_ ? nextBarStep_ + 1 : barSteps_.size();
  bool isNewLevel = false;
  for (; nextBarStep_ < end; ++nextBarStep_) isNewLevel |= barSteps_[nextBarStep_].isNewLevel;
  if (isNewLevel) {
    // Without this the bar would run backwards from its old position to the lower one of the new
    // level.
    bar->empty();
    QNAudioManager::play("soundAndriod/music/qnRoleUpGrade.mp3");
    if (QNCommonObject* effect = levelUpEffect_.get()) {
      effect->setVisible(true);
      effect->playDefaultAni(false);
    }
  }
  bar->setCurrentProgress(static_cast<int>(barSteps_[end - 1].percent));
}
