#pragma once

#include <array>
#include <cstdint>

#include "practice/server/World.h"

namespace practice {

// Who of a role and its pets fights, and where.
struct Formation {
  static constexpr uint32_t kMiddle = 4;

  uint32_t level = 1;
  std::array<uint64_t, 9> places{};  // line * 3 + column, the front line first; 0: empty

  bool isOpen(uint32_t position) const;
};

// Of the role that plays. It stands in it itself, and no pet that has gone.
Formation& formationOf(World& world);

}  // namespace practice
