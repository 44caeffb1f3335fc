#pragma once

#include <string>

#include "practice/server/Server.h"

namespace practice {

// What the others and the system say by themselves.
struct Chatter {
  bool quiet = false;                // they only answer; so it is in tests
  int greetingMilliseconds = 30000;  // after the login, when its award and the welcome have been read
  int pauseMilliseconds = 45'000;    // between two lines in the world channel
  size_t said = 0;
};

void say(Reply& reply, Quen::Msg::EChatChannel channel, const std::string& line);
std::string tappable(const std::string& name);  // as it stands in a line

}  // namespace practice
