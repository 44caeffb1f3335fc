#pragma once

#include <cstdint>
#include <string>

// A unit of time for the calls below.
enum ETIMELOCAL { TIME_DAY, TIME_HOUR, TIME_MINUTE, TIME_SECOND, TIME_WEEKDAY };

// Small sums with times, for countdowns and "so many minutes ago".
class TimeUtils {
 public:
  int hours = 0;
  int minutes = 0;
  int seconds = 0;
  void getTimeSplitByDiffSec(int difference);  // fills the three above

  static int getMinutesAgo(int64_t moment);  // a moment as the server gives it
  // To a multiple of the step: down when at most ten too many, else up.
  static int adjustTime(int value, int step);
  static std::string convertTimeToStr(int number);  // two digits at least
  static int convertHourToMinutes(int hours) { return hours * 60; }

  // The phone's calendar: the day of the month; hour, minute, second and day of the week count from 1.
  static int getCurTime(ETIMELOCAL unit);
  static unsigned getTimeByType(unsigned value, ETIMELOCAL unit);
  static unsigned getIntervalTime(unsigned a, unsigned b, ETIMELOCAL unit);
};

// 1 when the second time of day lies before the first, else 0.
constexpr int timeComper(int hour1, int minute1, int hour2, int minute2) {
  return hour2 < hour1 || (hour2 == hour1 && minute2 < minute1) ? 1 : 0;
}
