#pragma once

#include <cstdint>
#include <vector>

#include "practice/server/Server.h"

// Whatever the role that plays is given: things for the bag, money, experience.
namespace practice {

struct Award {
  // As the tables number them.
  enum Type { kEquip = 1, kProps, kExperience, kCopper, kGold, kYueli, kAlsoExperience = 8, kPotential = 10, kStamina };
  uint32_t type = 0;
  uint32_t id = 0;  // of equipment and items
  uint32_t count = 0;

  bool isThing() const { return type == kEquip || type == kProps; }  // for the bag
};
using Awards = std::vector<Award>;

Awards awardsOfBundle(uint32_t baseId);  // a row of "AwardBase.cfg"
Awards awardsOfList(uint32_t listId);    // all bundles of a row of "AwardList.cfg"

bool isForOtherJob(World& world, const Award& award);     // equipment that the role can't wear
Quen::Msg::ERoleAttrType currencyOf(uint32_t awardType);  // where a table says "gold or copper" that way

void describe(const Awards& awards, google::protobuf::RepeatedPtrField<Quen::Msg::Item>& items);  // for a message
Quen::Msg::SingleAwardItem toMessage(const Award& award);

// Awards as results and sweeps name them.
struct Spoils {
  int32_t experience = 0;
  int32_t copper = 0;
  int32_t yueli = 0;
  google::protobuf::RepeatedPtrField<Quen::Msg::SingleAwardItem> others;
};
Spoils sortOut(const Awards& awards);

// Gives all, and the game hears of it; or nothing, when the bag has no room.
bool tryToGive(World& world, Reply& reply, const Awards& awards);
// The same, but a full bag refuses the request.
bool give(World& world, Reply& reply, const Awards& awards);
// For what can't wait: things that find no room come by mail. Answers the others.
Awards giveWhatFits(World& world, Reply& reply, const Awards& awards);

}  // namespace practice
