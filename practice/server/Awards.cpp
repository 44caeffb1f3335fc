/*
 * Reads lists of awards from the tables, puts them into the forms that messages need and hands
 * them to the role that plays. All giving goes through one function: it first tries the things for
 * the bag, takes them back if one finds no room, and only then adds money, experience and the
 * other attributes. The strict way turns its failure into a refusal; the mild way tries again
 * award by award and mails the rest.
 */
#include "practice/server/Awards.h"

#include <map>

#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Mail.h"

using namespace Quen::Msg;

namespace practice {

Awards awardsOfBundle(uint32_t baseId) {
  const TableRow& row = table("AwardBase.cfg")[baseId];
  Awards awards;
  for (size_t n = 1; n <= row.number("Num"); ++n) {
    awards.push_back({row.number("Type", n), row.number("ID", n), row.number("Count", n)});
  }
  return awards;
}

Awards awardsOfList(uint32_t listId) {
  const TableRow& row = table("AwardList.cfg")[listId];
  Awards awards;
  for (size_t n = 1; n <= row.number("Num"); ++n) {
    for (const Award& award : awardsOfBundle(row.number("ID", n))) awards.push_back(award);
  }
  return awards;
}

// The table of equipment is asked only after the type is checked, since the id of another type
// means nothing there.
bool isForOtherJob(World& world, const Award& award) {
  const auto job = static_cast<uint32_t>(world.role().job());
  return award.type == Award::kEquip && rowOf(ITEM_TYPE_EQUIP, award.id).number("occupation") != job;
}

// Whatever isn't kGold counts as copper, unknown types too.
ERoleAttrType currencyOf(uint32_t awardType) { return awardType == Award::kGold ? ROLE_ATTR_GOLD : ROLE_ATTR_COPPER; }

void describe(const Awards& awards, google::protobuf::RepeatedPtrField<Item>& items) {
  for (const Award& award : awards) {
    Item& item = *items.Add();
    item.set_type(static_cast<EItemType>(award.type));
    item.set_id(award.id);
    item.set_count(award.count);
  }
}

SingleAwardItem toMessage(const Award& award) {
  SingleAwardItem item;
  item.set_itemcfgid(award.id);
  item.set_count(static_cast<int32_t>(award.count));
  item.set_type(static_cast<int32_t>(award.type));
  return item;
}

// Awards of one kind are summed: 100 and 50 copper become 150. Only kExperience goes into the sum
// of experience; kAlsoExperience stays among the others under its own type.
Spoils sortOut(const Awards& awards) {
  Spoils spoils;
  for (const Award& award : awards) {
    const auto count = static_cast<int32_t>(award.count);
    if (award.type == Award::kExperience) {
      spoils.experience += count;
    } else if (award.type == Award::kCopper) {
      spoils.copper += count;
    } else if (award.type == Award::kYueli) {
      spoils.yueli += count;
    } else {
      *spoils.others.Add() = toMessage(award);
    }
  }
  return spoils;
}

bool tryToGive(World& world, Reply& reply, const Awards& awards) {
  Packages packages(world, reply);
  for (const Award& award : awards) {
    if (!award.isThing()) continue;
    if (packages.add(award.type == Award::kEquip ? ITEM_TYPE_EQUIP : ITEM_TYPE_PROPS, award.id, award.count)) continue;
    // The things added before this one go back as well. No attribute has changed yet, because
    // their loop comes after this one.
    packages.undo();
    return false;
  }
  packages.tell();

  static const std::map<uint32_t, ERoleAttrType> attributes = {
      {Award::kExperience, ROLE_ATTR_EXP}, {Award::kCopper, ROLE_ATTR_COPPER},
      {Award::kGold, ROLE_ATTR_GOLD},      {Award::kAlsoExperience, ROLE_ATTR_EXP},
      {Award::kYueli, ROLE_ATTR_YUELI},    {Award::kPotential, ROLE_ATTR_POTENTIAL},
      {Award::kStamina, ROLE_ATTR_TILI},
  };
  for (const Award& award : awards) {
    const auto attribute = attributes.find(award.type);
    // Types that the map doesn't hold, such as equipment, were dealt with above.
    if (attribute != attributes.end() && award.count > 0) gain(world, reply, attribute->second, award.count);
  }
  return true;
}

bool give(World& world, Reply& reply, const Awards& awards) {
  return tryToGive(world, reply, awards) || reply.deny(kBagIsFull);
}

Awards giveWhatFits(World& world, Reply& reply, const Awards& awards) {
  if (tryToGive(world, reply, awards)) return awards;
  Awards given, rest;
  // One by one in the order of the list, so a later award may still fit after an earlier one
  // didn't. Money and experience end up in given, since only things can fail.
  for (const Award& award : awards) (tryToGive(world, reply, {award}) ? given : rest).push_back(award);
  sendMail(world, reply, "背包已满", "背包里放不下的东西，随信奉上。", rest);
  return given;
}

}  // namespace practice
