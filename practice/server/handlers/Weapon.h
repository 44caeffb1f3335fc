#pragma once

#include <cstdint>

namespace practice {

// A role's magic weapon.
struct Weapon {
  uint32_t id = 101;  // a row of "Hallows.pbd"
  uint64_t exp = 0;
  uint32_t goldRefines = 0;  // today
};

}  // namespace practice
