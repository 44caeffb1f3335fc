#pragma once

#include "engine/base/Callback.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Node.h"

// A refusal comes as the common message, which tells no panel of it, and an answer may not come at all. So whatever
// rests until an answer goes on after a while without one.
namespace patience {

inline constexpr float kSeconds = 3;

// For a screen that goes when the server agrees: if it is still there by then, the player is let out all the same.
inline void leaveAnyway(engine::Node* screen, engine::Callback<> leave) {
  using namespace engine::actions;
  if (screen) screen->runAction(sequence({delay(kSeconds), call(std::move(leave))}));
}

}  // namespace patience
