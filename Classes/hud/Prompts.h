#pragma once

#include <cstdint>

class QNMenuController;

// The ways in which the HUD speaks to the player. The action is what the player's "yes" does.
namespace hud {

using Action = void (QNMenuController::*)();

// An operation of the HUD with its arguments, as a plain function for a table.
template <auto operation, auto... args, class Hud>
void call(Hud& hud) {
  (hud.*operation)(args...);
}

// The guide decides whether it shows a box of that type; true when it does.
bool askForGuideBox(QNMenuController& hud, uint32_t type, Action action, uint32_t itemId = 0);
void remind(QNMenuController& hud, uint32_t reminder, Action action);

}  // namespace hud
