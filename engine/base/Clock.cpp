#include "engine/base/Clock.h"

#include <chrono>
#include <mutex>
#include <optional>

namespace engine::clock {
namespace {

std::mutex mutex;
std::optional<int64_t> fixed;
std::optional<int> zone;  // seconds east of Greenwich
std::optional<int64_t> offset;

template <class Clock>
int64_t read() {
  return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count();
}

// Follows the machine's clock forward (also over a sleep), but runs on when that is set back.
int64_t machineTime() {
  const int64_t steady = read<std::chrono::steady_clock>();
  const int64_t ahead = read<std::chrono::system_clock>() - steady;
  if (!offset || ahead > *offset) offset = ahead;
  return steady + *offset;
}

std::optional<int> fixedZone() {
  const std::lock_guard guard(mutex);
  return zone;
}

}  // namespace

int64_t milliseconds() {
  const std::lock_guard guard(mutex);
  return fixed ? *fixed : machineTime();
}

std::time_t seconds() { return static_cast<std::time_t>(milliseconds() / 1000); }

std::tm localTime(std::time_t moment) {
  std::tm result{};
  if (const auto east = fixedZone()) {
    moment += *east;
    gmtime_r(&moment, &result);
    return result;
  }
  localtime_r(&moment, &result);
  return result;
}

std::time_t fromLocalTime(std::tm local) {
  if (const auto east = fixedZone()) return timegm(&local) - *east;
  local.tm_isdst = -1;  // let the zone say
  return std::mktime(&local);
}

void set(int64_t milliseconds) {
  const std::lock_guard guard(mutex);
  fixed = milliseconds;
}

void advance(int64_t milliseconds) {
  const std::lock_guard guard(mutex);
  fixed = (fixed ? *fixed : machineTime()) + milliseconds;
}

void setTimeZone(int secondsEastOfGreenwich) {
  const std::lock_guard guard(mutex);
  zone = secondsEastOfGreenwich;
}

void reset() {
  const std::lock_guard guard(mutex);
  fixed.reset();
  zone.reset();
  offset.reset();
}

}  // namespace engine::clock
