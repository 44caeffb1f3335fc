#include "engine/base/Log.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <string>

#ifdef __ANDROID__
#include <android/log.h>
#endif

namespace engine {
namespace {

std::atomic<LogListener> listener{nullptr};
std::atomic<bool> isPrinted{true};

}  // namespace

void log(std::string_view line) {
  std::string text(line);
  // A text from outside must not be able to forge a second line.
  for (char& c : text) {
    if (c == '\n' || c == '\r') c = ' ';
  }
  if (const LogListener heard = listener) heard(text);
  if (!isPrinted) return;
#ifdef __ANDROID__
  __android_log_write(ANDROID_LOG_INFO, "quen", text.c_str());  // a phone throws standard error away
#else
  text += '\n';
  std::fwrite(text.data(), 1, text.size(), stderr);  // in one go, so that threads don't mix their lines
#endif
}

void logf(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  va_list again;
  va_copy(again, arguments);
  const int length = std::vsnprintf(nullptr, 0, format, arguments);
  va_end(arguments);
  if (length >= 0) {
    std::string line(static_cast<size_t>(length), '\0');
    std::vsnprintf(line.data(), line.size() + 1, format, again);
    log(line);
  }
  va_end(again);
}

void setLogListener(LogListener heard) { listener = heard; }
void setLogPrinted(bool printed) { isPrinted = printed; }

}  // namespace engine
