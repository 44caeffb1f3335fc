#pragma once

#include <cstdint>

#include "practice/server/Server.h"

namespace practice::handlers {

// Puts on the piece in that cell of the bag, in place of what was worn. False when the request has been refused.
bool wear(World& world, Reply& reply, uint32_t cell, uint64_t masterId);

}  // namespace practice::handlers
