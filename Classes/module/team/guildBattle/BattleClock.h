#pragma once

#include <cstdint>

#include "module/common/panel/QNParts.h"

// Puts a countdown of the guilds' battle on a panel: red, on a pale plate. At its end it is removed and calls `onEnd`.
void addBattleClock(engine::Node* panel, uint32_t seconds, const QNParts::Place& place, engine::Callback<> onEnd = {});
