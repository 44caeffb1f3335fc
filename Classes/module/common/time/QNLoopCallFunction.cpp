/*
 * Keeps a fixed table of functions with their hours and runs each when its hour has passed on a
 * new day. One call of RunLoop looks at one slot, so at most one function runs per call, and the
 * table and its cursor are shared by all callers.
 */
#include "module/common/time/QNLoopCallFunction.h"

#include <algorithm>
#include <array>
#include <utility>

#include "QNModel.h"
#include "engine/base/Clock.h"
#include "module/common/time/QNTime.h"

namespace {

struct Slot {
  engine::Callback<> function;
  float hour = 0;
  std::pair<int, int> lastRun;  // year and day of the year
};

std::array<Slot, 100> slots;
size_t cursor = 0;

}  // namespace

void QNLoopCallFunction::add(float hour, engine::Callback<> function) {
  if (!function) {
    QNModel::writeToLogFile("ERROR!!! AddFunctionToLoop !!the param is error!!!!!");
    return;
  }
  const auto free = std::ranges::find_if(slots, [](const Slot& slot) { return !slot.function; });
  if (free == slots.end()) {
    QNModel::writeToLogFile("ERROR!!! AddFunctionToLoop !!CallFunctionList  over count!!!!!");
    return;
  }
  // Checked before the slot is filled; with an empty table the free slot is the first.
  if (std::ranges::none_of(slots, [](const Slot& slot) { return bool(slot.function); }))
    cursor = 0;  // begin with this one
  *free = {std::move(function), hour, {}};
}

void QNLoopCallFunction::remove(float hour, const engine::Callback<>& function) {
  for (Slot& slot : slots) {
    // The hour is compared exactly, so it must be the value given to add.
    if (slot.hour == hour && slot.function == function) slot.function = {};
  }
}

void QNLoopCallFunction::RunLoop() {
  if (cursor == slots.size()) {
    cursor = 0;
    return;
  }
  Slot& slot = slots[cursor++];
  if (!slot.function) return;

  const std::tm now = engine::clock::localTime(QNTime::getServerTime());
  const std::pair today(now.tm_year, now.tm_yday);
  const float hour = static_cast<float>(now.tm_hour + now.tm_min / 60.0 + now.tm_sec / 3600.0);
  // For 20.5, 20:30:00 is still too early and 20:30:01 runs. An empty last run lets a function
  // added after its hour run the same day.
  if (slot.hour >= hour || today <= slot.lastRun) return;
  slot.lastRun = today;
  const engine::Callback<> function = slot.function;  // the call may take its own slot away
  function();
}
