#pragma once

#include <cstdint>
#include <optional>
#include <vector>

// When an event is open, every day: a row of "xml/funcOpen_time.pbd". Times are minutes since midnight, on the server's
// clock in the phone's time zone.
struct EventTimes {
  enum Event : uint32_t { kWorldBoss = 1, kIngotRealm = 3, kTeamCopy = 4 };
  struct Window {
    int opening = 0;  // its start, or the time before it in which players get ready
    int start = 0;
    int end = 0;
  };

  static std::optional<EventTimes> read(Event event);  // none without the row
  static int now();
  static float toHours(int minutes) { return static_cast<float>(minutes / 60.0); }
  const Window* findOpen(int minute) const;

  std::vector<Window> windows;  // the earliest first
};
