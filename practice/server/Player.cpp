/*
 * Changes the numbers of the role that plays and puts the new values into the reply. `pay` checks
 * the balance and then calls `gain` with a negative amount; `gain` leaves the sum to `change` and,
 * for experience, goes on to `raiseLevel`. The `attributes` table ties a type to its getter,
 * setter and refusal code, so a type without a row there can be neither changed nor paid with.
 */
#include "practice/server/Player.h"

#include <algorithm>
#include <limits>

#include "practice/server/Feature.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice {

namespace {

struct Attribute {
  ERoleAttrType type;
  uint32_t (RoleQryRsp::*get)() const;
  void (RoleQryRsp::*set)(uint32_t);
  int errorCode;  // when there is too little of it to pay with
};

constexpr Attribute attributes[] = {
    {ROLE_ATTR_LEVEL, &RoleQryRsp::level, &RoleQryRsp::set_level, kLevelTooLow},
    {ROLE_ATTR_EXP, &RoleQryRsp::exp, &RoleQryRsp::set_exp, 0},
    {ROLE_ATTR_GOLD, &RoleQryRsp::gold, &RoleQryRsp::set_gold, kTooLittleGold},
    {ROLE_ATTR_COPPER, &RoleQryRsp::copper, &RoleQryRsp::set_copper, kTooLittleCopper},
    {ROLE_ATTR_YUELI, &RoleQryRsp::yueli, &RoleQryRsp::set_yueli, kTooLittleYueli},
    {ROLE_ATTR_TILI, &RoleQryRsp::tili, &RoleQryRsp::set_tili, kTooTired},
    {ROLE_ATTR_MAX_COPY_ID, &RoleQryRsp::maxcopyid, &RoleQryRsp::set_maxcopyid, 0},
    {ROLE_ATTR_CUR_TOWER_FLOOR, &RoleQryRsp::curtowerfloor, &RoleQryRsp::set_curtowerfloor, 0},
    {ROLE_ATTR_MAX_TOWER_FLOOR, &RoleQryRsp::maxtowerfloor, &RoleQryRsp::set_maxtowerfloor, 0},
    {ROLE_ATTR_VIP_LEVEL, &RoleQryRsp::viplevel, &RoleQryRsp::set_viplevel, kVipTooLow},
    {ROLE_ATTR_GUILD_POSITION, &RoleQryRsp::guildposition, &RoleQryRsp::set_guildposition, 0},
    {ROLE_ATTR_RECHARGE, &RoleQryRsp::recharge, &RoleQryRsp::set_recharge, 0},
    {ROLE_ATTR_MELT, &RoleQryRsp::melt, &RoleQryRsp::set_melt, 0},
    {ROLE_ATTR_POTENTIAL, &RoleQryRsp::potential, &RoleQryRsp::set_potential, kTooLittlePotential},
};

const Attribute* find(ERoleAttrType type) {
  const auto* found = std::ranges::find(attributes, type, &Attribute::type);
  return found == std::end(attributes) ? nullptr : found;
}

// Sums in 64 bits and clamps, so that 30 less 50 gives 0 and doesn't wrap to a huge number. The
// news carries the new value, not the difference.
void change(RoleQryRsp& role, UnitAttrUpdateNotify& news, ERoleAttrType type, int64_t amount) {
  const Attribute* attribute = find(type);
  if (!attribute) return;
  const int64_t sum = int64_t{(role.*attribute->get)()} + amount;
  const auto value = static_cast<uint32_t>(std::clamp<int64_t>(sum, 0, std::numeric_limits<uint32_t>::max()));
  (role.*attribute->set)(value);
  AttrInfo& info = *news.add_newattr();
  info.set_type(type);
  info.set_value(value);
}

constexpr uint32_t kHighestLevel = 80;  // of the tables

// The cost goes by the level before the step, so the experience is taken first. Level 1 with 450
// pays 100, then level 2 pays 320, which leaves level 3 with 30. At `kHighestLevel` experience
// just piles up.
void raiseLevel(RoleQryRsp& role, UnitAttrUpdateNotify& news) {
  while (role.level() < kHighestLevel && role.exp() >= experienceFor(role.level())) {
    change(role, news, ROLE_ATTR_EXP, -int64_t{experienceFor(role.level())});
    change(role, news, ROLE_ATTR_LEVEL, 1);
  }
}

}  // namespace

uint32_t experienceFor(uint32_t level) { return 60 * level * level + 40 * level; }

void gain(World& world, Reply& reply, ERoleAttrType attribute, int64_t amount) {
  RoleQryRsp* role = world.roles.find(world.roles.playing);
  if (!role) return;
  UnitAttrUpdateNotify& news = *reply.add(CS_MSG_UNIT_ATTR_UPDATE).mutable_unitattrupdate();
  news.set_unitid(role->roleid());
  change(*role, news, attribute, amount);
  if (attribute != ROLE_ATTR_EXP) return;
  const uint32_t before = role->level();
  raiseLevel(*role, news);
  if (role->level() == before) return;
  updateValues(world, reply);
  // Carries the level reached and how many were gained: from 1 to 3 that is 3 and 2.
  announce(world, reply, {Deed::kReachedLevel, role->level(), role->level() - before});
}

// A balance equal to the price is enough, and a price of 0 succeeds without a message. Without a
// role, or a row for the currency, it returns false and adds nothing to the reply.
bool pay(World& world, Reply& reply, ERoleAttrType currency, uint32_t price) {
  const RoleQryRsp* role = world.roles.find(world.roles.playing);
  const Attribute* attribute = find(currency);
  if (!role || !attribute) return false;
  if ((role->*attribute->get)() < price) return reply.deny(attribute->errorCode);
  // Widened before the minus, as an unsigned price would wrap instead of turning negative.
  if (price > 0) gain(world, reply, currency, -int64_t{price});
  return true;
}

// `done` counts the times already used: with a limit of 3, 2 passes and 3 doesn't.
bool hasTimesLeft(World& world, ECD_BUY_Type action, int64_t done) {
  return done < table("VIP_cdbuy.pbd")[static_cast<uint32_t>(action)].number("VIP", world.role().viplevel());
}

}  // namespace practice
