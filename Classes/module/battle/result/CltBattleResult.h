#pragma once

#include <cstdint>

#include "pb/battle.pb.h"
#include "pb/item.pb.h"

// An award as the game shows it, whichever message it came in.
struct CltBattleResult {
  int32_t type = 0;  // an `EItemType`
  uint32_t id = 0;   // which piece of equipment or item; 0 for all other types
  int32_t count = 0;

  static CltBattleResult create(const Quen::Msg::SingleAwardItem& award);
  static CltBattleResult createWithAward(const Quen::Msg::Item& award);
  static CltBattleResult createWithData(int32_t type, uint32_t id, int32_t count) { return {type, id, count}; }
};
