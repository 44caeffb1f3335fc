#pragma once

#include <string>
#include <vector>

// Keeps the game's log while it lives, in place of standard error, and prints its end when the test has failed.
// With QUEN_LOG set in the environment all is printed as it comes. One at a time.
class LogBook {
 public:
  LogBook();
  ~LogBook();
  LogBook(const LogBook&) = delete;
  LogBook& operator=(const LogBook&) = delete;

  unsigned count(const std::string& words) const;  // of the lines that hold these
  unsigned heard(const std::string& sound) const;  // how often a sound was asked for: "qnTap"

  // The lines that tell of something missing or of a failed check, each once, but for those that were expected.
  std::vector<std::string> getTroubles() const;
  void expect(const std::string& words) { expected_.push_back(words); }
  bool isExpected(const std::string& line) const;

 private:
  std::vector<std::string> expected_;
};
