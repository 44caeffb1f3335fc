#pragma once

#include <cstdint>
#include <vector>

#include "practice/server/Server.h"

namespace practice {

constexpr int kSoldOut = 0xC001;  // error codes
constexpr int kNotOnSale = 0x27001;

// The mystery shop as one role sees it.
struct MysteryShop {
  std::vector<Quen::Msg::MysteryItemInfo> goods;
  int64_t renewsAt = 0;
};

// Takes the price and puts the goods into the bag; or does neither, and refuses the request.
bool sellToRole(World& world, Reply& reply, Quen::Msg::ERoleAttrType currency, uint32_t priceOfOne, uint32_t itemType,
                uint32_t cfgId, uint32_t count);

}  // namespace practice
