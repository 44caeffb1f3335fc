#pragma once

#include <cstdint>

#include "practice/server/Server.h"

namespace practice::handlers {

// A pet of that kind joins the role for nothing, as from its egg. False when the request has been refused.
bool hatch(World& world, Reply& reply, uint32_t petCfgId);

}  // namespace practice::handlers
