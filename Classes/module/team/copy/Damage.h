#pragma once

#include <algorithm>
#include <vector>

#include "module/battle/worldBoss/QNBillBoard.h"

// The four members who have done the most damage, the best first; of equals the one whom the server named first.
template <class Roles>
std::vector<MutiBillBoardInfo> rankByDamage(const Roles& roles) {
  constexpr size_t kRows = 4;
  std::vector<MutiBillBoardInfo> rows;
  for (const auto& role : roles) rows.push_back({role.rolename(), role.roleharm()});
  std::ranges::stable_sort(rows, std::ranges::greater(), &MutiBillBoardInfo::damage);
  rows.resize(std::min(rows.size(), kRows));
  return rows;
}
