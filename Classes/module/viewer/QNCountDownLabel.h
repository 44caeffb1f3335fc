#pragma once

#include <cstdint>
#include <string>

#include "engine/draw/Label.h"
#include "module/viewer/QNTipsAutoSize.h"

// A countdown in hours, minutes and seconds by the server's clock, also over midnight. At "00:00:00" it stops and calls
// back. A new one shows nothing until the next second begins.
//   QNCountDownLabel* left = QNCountDownLabel::create(20.5, COUNTDOWN_TIME_OF_DAY);  // to half past eight
//   left->timeEndCallback({this, &QNShop::renew});
class QNCountDownLabel : public QNTipsAutoSizeHorizontal {
 public:
  enum Type {
    COUNTDOWN_TIME_OF_DAY = 1,  // `time`: the clock time in hours
    COUNTDOWN_HOURS = 2,        // hours from now
    COUNTDOWN_MOMENT = 3,       // a moment in the server's seconds; more than a day before, only the days are shown
  };
  static constexpr int kLabelTag = 999;

  static QNCountDownLabel* create(double time, int type);
  bool init(double time, int type);

  void setTime(double time);  // a new end, also after the old one; not for a time of day
  void timeEndCallback(engine::Callback<> onEnd) { onEnd_ = std::move(onEnd); }

  // Seen with the next second, like the colour.
  void setFontName(const std::string& font) { font_ = font; }
  void setFontSize(float size) { fontSize_ = size; }

  const std::string& getCountDownTimeForString() const { return text_; }
  int64_t getOnlineTime() const;  // seconds since it was made
  int64_t getOverTime() const;    // seconds since its end; negative before
  void update(float seconds) override;

 private:
  static constexpr const char* kOver = "00:00:00";
  int64_t findEnd(double time) const;
  std::string textFor(int64_t left) const;

  engine::Ptr<engine::Label> label_;  // a child, unless somebody has removed it
  std::string font_;
  float fontSize_ = 20;
  std::string text_;
  int type_ = COUNTDOWN_HOURS;
  int64_t start_ = 0;  // moments in the server's seconds
  int64_t end_ = 0;
  int64_t shown_ = 0;
  engine::Callback<> onEnd_;
};
