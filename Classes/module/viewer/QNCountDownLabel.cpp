/*
 * Shows the time left until a moment on the server's clock. init() and setTime() turn the given
 * time into that moment through findEnd(), depending on the type, and update() compares it with
 * the clock and rewrites the label once a second. Since the rest is worked out anew from the
 * clock, slow or missed frames don't add up to an error. At the end the updates stop, and
 * setTime() starts them again.
 */
#include "module/viewer/QNCountDownLabel.h"

#include <cstdio>

#include "Hub.h"
#include "engine/base/Clock.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/time/QNTime.h"
#include "module/common/widgets/QNPercent.h"

using namespace engine;

namespace {

constexpr int64_t kHour = 3600;
constexpr int64_t kDay = 24 * kHour;

int64_t secondOfDay(int64_t moment) {
  const std::tm time = clock::localTime(moment);
  return time.tm_hour * kHour + time.tm_min * 60 + time.tm_sec;
}

// Callers divide whole seconds by 3600; the little that gets lost must not cost one.
int64_t toSeconds(double hours) { return QNPercent::whole<int32_t>(hours * kHour + 0.01); }

}  // namespace

QNCountDownLabel* QNCountDownLabel::create(double time, int type) { return makeInit<QNCountDownLabel>(time, type); }

bool QNCountDownLabel::init(double time, int type) {
  if (QNModel::breakIf(!initWithSprite(nullptr))) return false;
  setColor(colors::kCream);
  font_ = QNLabelTTF::kPlainFont;
  type_ = type;
  start_ = shown_ = QNTime::getServerTime();
  end_ = findEnd(time);
  label_ = Label::create("", font_, fontSize_);
  label_->setAnchor({0, 0});
  addChild(label_.get(), 0, kLabelTag);
  setContentSize(label_->getContentSize());
  scheduleUpdate();
  return true;
}

int64_t QNCountDownLabel::findEnd(double time) const {
  const int64_t now = QNTime::getServerTime();
  if (type_ == COUNTDOWN_HOURS) return now + toSeconds(time);
  if (type_ == COUNTDOWN_MOMENT) return QNPercent::whole<int64_t>(time);
  if (type_ != COUNTDOWN_TIME_OF_DAY) return now;
  // The next time that the clock stands a second before it, from the first second on that is shown.
  const int64_t left = (toSeconds(time) - secondOfDay(now + 1) - 1) % kDay;
  // For 20.5 (second 73800), with the next second being 20:00:00 (72000), 1799 are left, and that
  // second shows 00:29:59. If it is 21:00:00 instead, the result is -1801, and a day is added to
  // reach tomorrow's.
  return now + 1 + (left < 0 ? left + kDay : left);
}

void QNCountDownLabel::setTime(double time) {
  if (type_ != COUNTDOWN_HOURS && type_ != COUNTDOWN_MOMENT) return;
  end_ = findEnd(time);
  // Updates have stopped only if the end was reached; otherwise they are still running and will
  // see the new end.
  if (text_ == kOver) scheduleUpdate();
}

int64_t QNCountDownLabel::getOnlineTime() const { return QNTime::getServerTime() - start_; }
int64_t QNCountDownLabel::getOverTime() const { return QNTime::getServerTime() - end_; }

std::string QNCountDownLabel::textFor(int64_t left) const {
  if (left <= 0) return kOver;
  if (type_ == COUNTDOWN_MOMENT && left > kDay) {
    // Days are rounded up: 90000 seconds, a day and an hour, show as 2. Exactly one day still
    // shows as 24:00:00.
    return QNFormat::text(say("leftday"), (left + kDay - 1) / kDay);
  }
  char text[32];
  // The hours aren't cut at a day: 90061 seconds in hours mode give 25:01:01.
  std::snprintf(text, sizeof text, "%02d:%02d:%02d", static_cast<int>(left / kHour), static_cast<int>(left / 60 % 60),
                static_cast<int>(left % 60));
  return text;
}

void QNCountDownLabel::update(float /*seconds*/) {
  const int64_t now = QNTime::getServerTime();
  // Runs each frame, but the text can change only with the second.
  if (now == shown_) return;
  shown_ = now;
  text_ = textFor(end_ - now);
  label_->setFont(font_);
  label_->setFontSize(fontSize_);
  label_->setColor(getColor());
  label_->setText(text_);
  setContentSize(label_->getContentSize());
  if (text_ != kOver) return;
  // Stops before the callback, so that a callback which sets a new time can start the updates
  // again.
  unscheduleUpdate();
  onEnd_();
}
