#include "engine/base/Clock.h"

#include <mutex>
#include <optional>

namespace engine::clock {
namespace {

std::mutex mutex;
std::optional<int64_t> fixed;
std::optional<int> zone;              // seconds east of Greenwich
std::optional<int64_t> machineStart;  // since 1970

int64_t read(clockid_t clock) {
  std::timespec now{};
  clock_gettime(clock, &now);
  return int64_t{now.tv_sec} * 1000 + now.tv_nsec / 1'000'000;
}

// Asks once what time it is, and goes on by itself, also while the machine sleeps: whoever sets its clock meanwhile,
// once or back and forth, doesn't move the game's.
int64_t machineTime() {
  const int64_t running = read(CLOCK_BOOTTIME);
  if (!machineStart) machineStart = read(CLOCK_REALTIME) - running;
  return *machineStart + running;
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

int64_t seconds() { return milliseconds() / 1000; }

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
  machineStart.reset();
}

}  // namespace engine::clock
