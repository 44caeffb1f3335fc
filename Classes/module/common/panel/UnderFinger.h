#pragma once

#include <cstdint>

#include "engine/base/Clock.h"

// What has just come under the finger isn't meant yet: the tap was on its way to what the player saw there before.
//   offer_.changed();                  // another one shows from now on
//   if (!offer_.isMeant()) return;     // in what a tap does
class UnderFinger {
 public:
  // In milliseconds.
  static constexpr int64_t kOneTap = 400;
  static constexpr int64_t kTwoTaps = 600;  // where a hurried player has just tapped, and taps again

  explicit UnderFinger(int64_t rest = kOneTap) : rest_(rest) {}
  void changed() { since_ = engine::clock::milliseconds(); }
  bool isMeant() const { return engine::clock::milliseconds() - since_ >= rest_; }

 private:
  int64_t rest_;
  int64_t since_ = 0;
};
