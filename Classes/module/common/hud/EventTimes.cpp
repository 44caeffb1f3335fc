/*
 * Turns an event's table row into daily windows, counted in minutes since midnight, and finds the
 * window that holds a given minute. read() builds one window per round and now() gives the
 * server's minute to compare with them. findOpen() returns a pointer into `windows`, so the
 * EventTimes must outlive it unchanged.
 */
#include "module/common/hud/EventTimes.h"

#include <algorithm>
#include <string>

#include "module/common/time/QNTime.h"
#include "module/model/TableRow.h"

namespace {

constexpr uint32_t kMostWindows = 48;  // the daily calls have no room for more

// `moment`: "ready", "start" or "end".
int readTime(const QNTextReader& row, const std::string& moment, uint32_t round) {
  const std::string n = "_round" + std::to_string(round);
  // Each part is clamped before the sum: 7 and 30 give 450, and no row leaves the range -1500 to
  // 2940.
  return std::clamp(row.getInt(moment + "Hour" + n), -24, 48) * 60 +
         std::clamp(row.getInt(moment + "Min" + n), -60, 60);
}

}  // namespace

std::optional<EventTimes> EventTimes::read(Event event) {
  const QNTextReader* row = tableRow("xml/funcOpen_time.pbd", event);
  if (!row) return std::nullopt;
  const bool hasReadyTime = row->getUInt("ready_yn") == 1 || row->getString("ready_yn") == "true";
  EventTimes times;
  for (uint32_t round = 1; round <= std::min(row->getUInt("func_num"), kMostWindows); ++round) {
    const int start = readTime(*row, "start", round);
    times.windows.push_back(
        {hasReadyTime ? readTime(*row, "ready", round) : start, start, readTime(*row, "end", round)});
  }
  return times;
}

int EventTimes::now() {
  int hour = 0, minute = 0, second = 0;
  QNTime::getServerTime(hour, minute, second);
  return hour * 60 + minute;
}

const EventTimes::Window* EventTimes::findOpen(int minute) const {
  const auto open =
      std::ranges::find_if(windows, [&](Window one) { return one.opening <= minute && minute < one.end; });
  return open == windows.end() ? nullptr : &*open;
}
