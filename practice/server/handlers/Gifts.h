#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "pb/msg.pb.h"

// What the gifts of every day, the shrines and the farm remember.
namespace practice {

// Of the world.
struct LevelGiftStock {
  int64_t since = 0;                   // the server has opened; 0: when somebody asks first
  std::map<uint32_t, uint32_t> taken;  // by the account's roles, by gift
};

// Each of a role, like all that follow.
struct GiftBook {
  int32_t loginDays = 1;
  int32_t loginAwardsTaken = 0;
  std::set<uint32_t> levelGifts;  // taken
  uint32_t onlineGift = 1;        // the next one
  int64_t onlineSince = 0;        // the login, or the gift before
  bool hasUsedCode = false;
};

struct Activities {
  std::map<uint32_t, uint32_t> counts;  // today, by type
  std::set<uint32_t> openBoxes;
};

struct Shrines {
  static constexpr uint32_t kFreePrayers = 3;  // a day

  uint32_t freePrayers = kFreePrayers;
  std::vector<Quen::Msg::SingleAwardItem> cards;  // dealt and not yet picked from
  uint32_t worships = 0;                          // today
  bool hasWorshipped = false;                     // ever: the first time is free
};

struct Farm {
  struct Fruit {
    uint32_t type = 0;
    uint32_t state = 0;
    int64_t ripeAt = 0;
  };
  uint32_t level = 1;
  std::vector<Fruit> fruits;
};

}  // namespace practice
