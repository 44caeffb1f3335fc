#pragma once

#include <string_view>

namespace engine {

// One line to the platform's log (standard error on the desktop). Any thread.
void log(std::string_view line);
#if defined(__GNUC__)
[[gnu::format(printf, 1, 2)]]
#endif
void logf(const char* format, ...);

// Tests may listen to the log; null ends it.
using LogListener = void (*)(std::string_view line);
void setLogListener(LogListener listener);
// Off: lines go to the listener only.
void setLogPrinted(bool printed);

}  // namespace engine
