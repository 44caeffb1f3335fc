#pragma once

#include <cstdint>
#include <map>

namespace Quen {

// What a formation of some level gives to its three lines, and what the next level costs.
struct QNFormationAttr {
  int32_t frontBuffType = 0;
  int32_t frontBuffValue = 0;
  int32_t middleBuffValue = 0;
  int32_t backBuffType = 0;
  int32_t backBuffValue = 0;
  int32_t upgradeCopper = 0;
  int32_t upgradeYueli = 0;
  std::map<uint32_t, int32_t> upgradeItems;  // count by item id
  int32_t upgradeItemId = 0;                 // the first of them
  int32_t upgradeItemCount = 0;
};

}  // namespace Quen
