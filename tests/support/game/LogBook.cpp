/*
 * Gathers log lines and sound names in two file-level lists and searches them by substring. The
 * constructor empties both lists and hooks listeners into the engine; the destructor unhooks them
 * before it reads anything back, and prints only for a failed test. Because the lists belong to
 * the file and not to the object, a second LogBook alive at once would wipe the first one's
 * record.
 */
#include "support/game/LogBook.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <mutex>

#include "engine/base/Log.h"
#include "engine/services/Audio.h"

namespace {

constexpr size_t kLinesAfterFailure = 30;

// How the engine and the game say that something is amiss.
constexpr const char* kSigns[] = {
    "not found",
    "Not Find",
    "not find",
    "is not exist",
    "there is no ",
    "no widget",
    "is no button",
    "QN_BREAK_IF",
    "ERROR",
    "Error:",
    " error",
    "damaged",
    "can't play",
    " given",
    "missing",
    "unknown key",
    "no object for key",
    "no picture",
    "no normal picture",
    "nothing of that name",
    "has no ",
    "impossible",
    "could not be loaded",
    "NULL pic",
};

std::mutex mutex;  // other threads log too
std::vector<std::string> lines, sounds;

bool holds(const std::string& line, const std::string& words) { return line.find(words) != line.npos; }

// Counts entries, not occurrences: a line that holds the words twice adds one, and empty words
// match every entry. It takes the mutex itself, so a caller must not hold it.
unsigned countWith(const std::vector<std::string>& list, const std::string& words) {
  const std::lock_guard lock(mutex);
  return static_cast<unsigned>(std::ranges::count_if(list, [&](const auto& entry) { return holds(entry, words); }));
}

}  // namespace

LogBook::LogBook() {
  lines.clear();
  sounds.clear();
  engine::setLogPrinted(std::getenv("QUEN_LOG") != nullptr);
  engine::setLogListener([](std::string_view line) {
    const std::lock_guard lock(mutex);
    lines.emplace_back(line);
  });
  engine::audio::setListener([](const std::string& file, bool) { sounds.push_back(file); });
}

LogBook::~LogBook() {
  engine::setLogListener(nullptr);
  engine::setLogPrinted(true);
  engine::audio::setListener(nullptr);
  if (!testing::Test::HasFailure()) return;
  for (const std::string& line : getTroubles()) std::cerr << "trouble: " << line << "\n";
  // The minimum keeps the subtraction from wrapping below zero: 12 lines start at 0, 100 lines at
  // 70.
  const size_t first = lines.size() - std::min(lines.size(), kLinesAfterFailure);
  for (size_t i = first; i < lines.size(); ++i) std::cerr << "log: " << lines[i] << "\n";
}

unsigned LogBook::count(const std::string& words) const { return countWith(lines, words); }
unsigned LogBook::heard(const std::string& sound) const { return countWith(sounds, sound); }

bool LogBook::isExpected(const std::string& line) const {
  return std::ranges::any_of(expected_, [&](const std::string& words) { return holds(line, words); });
}

std::vector<std::string> LogBook::getTroubles() const {
  const std::lock_guard lock(mutex);
  std::vector<std::string> troubles;
  for (const std::string& stamped : lines) {
    // sizeof counts the closing zero too, so 11 characters are cut: the ten of the stamp and the
    // one after them. A shorter line becomes empty instead of throwing.
    constexpr size_t kStamp = sizeof("-12:00:00:");
    const std::string line = stamped.starts_with('-') ? stamped.substr(std::min(kStamp, stamped.size())) : stamped;
    const bool isTrouble = std::ranges::any_of(kSigns, [&](const char* sign) { return holds(line, sign); });
    // The stamp is already gone, so the same trouble logged at two times is listed once.
    if (isTrouble && !isExpected(line) && !std::ranges::count(troubles, line)) troubles.push_back(line);
  }
  return troubles;
}
