#pragma once

#include <string>

#include "pb/tavologincheck.pb.h"

namespace practice {

// The login checks of the other editions. A channel's session is good when it begins with "practice-", as those of the
// practice shell do.
struct Editions {
  std::string loginKey;                    // the Taiwan edition's, 16 bytes; without it nobody enters that way
  Quen::Msg::TaiWanLoginCheckInfo record;  // the last one that was deciphered
  bool tavoPassed = false;
};

}  // namespace practice
