#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "engine/base/Callback.h"
#include "engine/base/Clock.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

// A refusal comes as the common message, which tells no panel of it, and an answer may not come at all. So whatever
// rests until an answer goes on after a while without one.
namespace patience {

inline constexpr float kSeconds = 3;
inline constexpr float kLongSeconds = 15;  // where a second tap would cost more than the player sees

// For a screen that goes when the server agrees: if it is still there by then, the player is let out all the same.
inline void leaveAnyway(engine::Node* screen, engine::Callback<> leave) {
  using namespace engine::actions;
  if (screen) screen->runAction(sequence({delay(kSeconds), call(std::move(leave))}));
}

}  // namespace patience

// Keeps a double tap from sending twice what costs something: a request is pending until its answer, or until patience
// runs out.
class PendingRequest {
 public:
  bool isPending() const { return engine::clock::milliseconds() < until_; }
  bool isLate() const { return engine::clock::milliseconds() > late_; }  // since it was first sent without an answer
  void sent(float seconds = patience::kSeconds) {
    until_ = in(seconds);
    late_ = std::min(late_, in(patience::kSeconds));
  }
  void answered() { *this = {}; }

 private:
  static int64_t in(float seconds) { return engine::clock::milliseconds() + static_cast<int64_t>(seconds * 1000); }

  int64_t until_ = 0;
  int64_t late_ = std::numeric_limits<int64_t>::max();
};
