#pragma once

#include "engine/base/Geometry.h"

class QNMenuController;

// All that stands on the HUD besides its menus: the corner with the map, the role's head, the boards, the chat, and
// what an event's map shows. Whatever can't be made is left out, and the rest is built.
namespace hud {

void addDisplays(QNMenuController& hud);
engine::Vec2 getCountDownPlace();  // the upper left corner of the button and of what it unrolls
bool isInTown();                   // or in a field: on no event's map

}  // namespace hud
