#pragma once

#include <cstdint>
#include <vector>

#include "practice/server/Server.h"

// Whatever the role that plays is given: things for the bag, money, experience.
namespace practice {

struct Award {
  // As the tables number them.
  enum Type { kEquip = 1, kProps, kExperience, kCopper, kGold, kYueli, kPotential = 10, kStamina };
  uint32_t type = 0;
  uint32_t id = 0;  // of equipment and items
  uint32_t count = 0;
};
using Awards = std::vector<Award>;

Awards awardsOfBundle(uint32_t baseId);  // a row of "AwardBase.cfg"
Awards awardsOfList(uint32_t listId);    // all bundles of a row of "AwardList.cfg"

void describe(const Awards& awards, google::protobuf::RepeatedPtrField<Quen::Msg::Item>& items);  // for a message
Quen::Msg::SingleAwardItem toMessage(const Award& award);

// Gives all, and the game hears of it; or nothing, when the bag has no room.
bool tryToGive(World& world, Reply& reply, const Awards& awards);
// The same, but a full bag refuses the request.
bool give(World& world, Reply& reply, const Awards& awards);

}  // namespace practice
