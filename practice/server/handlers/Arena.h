#pragma once

#include <cstdint>
#include <vector>

#include "practice/server/World.h"

namespace practice {

// The arena's ranking, by role id, the best first. The role that plays has its place in it.
std::vector<uint64_t>& arenaLadder(World& world);

}  // namespace practice
