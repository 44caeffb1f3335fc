// The magic weapon: refined with all stones that the role has, or some times a day for gold.
#include "practice/server/handlers/Weapon.h"

#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"
#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kFullyGrown = 0x29001;
constexpr uint32_t kOpeningLevel = 28;  // at which the story hands it over
constexpr uint32_t kWithGold = 1;
constexpr uint32_t kDailyRefines = 3;  // and one for each VIP level

const TableRow& rowOfWeapon(uint32_t id) { return table("Hallows.pbd")[id]; }
// Each hundred holds ten rows: 108 leads to 109, but 110 leads to 201.
uint32_t nextOf(uint32_t id) { return id % 100 == 10 ? id + 91 : id + 1; }

void addValues(World& world, uint64_t unitId, Values& values) {
  // Other units get nothing from the weapon, nor does the role before the opening level.
  if (unitId != world.roles.playing || world.role().level() < kOpeningLevel) return;
  const TableRow& row = rowOfWeapon(world.ofRole<Weapon>().id);
  // The one attack column serves both kinds of fighter; it goes to whichever attack the role uses.
  values[fightsWithMagic(world.role()) ? ROLE_ATTR_MATK : ROLE_ATTR_PATK] += row.number("PATK");
  values[ROLE_ATTR_PDEF] += row.number("PDEF");
  values[ROLE_ATTR_MDEF] += row.number("MDEF");
  values[ROLE_ATTR_HP_MAX] += row.number("HP");
}

uint32_t goldRefinesLeft(World& world) {
  const uint32_t allowed = kDailyRefines + world.role().viplevel();
  // The cap keeps the unsigned difference from wrapping. At VIP level 2 five are allowed, so two
  // used leave three and five or more leave none.
  return allowed - std::min(world.ofRole<Weapon>().goldRefines, allowed);
}

void describe(World& world, SvrMsgBody& body) {
  const Weapon& weapon = world.ofRole<Weapon>();
  FairyWeaponInfo& info = *body.mutable_fwinfo();
  info.set_fwid(static_cast<int32_t>(weapon.id));
  info.set_exp(static_cast<uint32_t>(weapon.exp));
  info.set_yuanbaonum(static_cast<int32_t>(goldRefinesLeft(world)));
}

void query(const CltMsg&, World& world, Reply& reply) { describe(world, reply.add()); }

// Both answer the experience that was paid for; 0 when the request has been refused.
uint64_t takeStones(World& world, Reply& reply) {
  const uint32_t stone = globalParam("ItemidForFairy");
  Packages packages(world, reply);
  uint64_t count = 0;
  for (Package* package : {&world.things().bag, &world.things().depot}) {
    for (const PackageCell& cell : *package) {
      if (cell.item().props().confid() != stone) continue;
      // Added up before the cell is emptied. Stones in the bag and in the depot count alike.
      count += cell.itemnum();
      packages.take(*package, cell.cellindex(), cell.itemnum());
    }
  }
  if (count == 0) reply.refuse(kTooFewItems);
  packages.tell();
  return count * globalParam("ItemExpForFairy");
}

uint64_t takeGold(World& world, Reply& reply) {
  if (goldRefinesLeft(world) == 0) {
    reply.refuse(kNoTimesLeft);
    return 0;
  }
  if (!pay(world, reply, ROLE_ATTR_GOLD, globalParam("GoldCountForFairy"))) return 0;
  Weapon& weapon = world.ofRole<Weapon>();
  ++weapon.goldRefines;
  // A sixth of what this row needs, rounded down, plus the worth of one stone: a need of 600 gives
  // 100 and that.
  return rowOfWeapon(weapon.id).number("item_exp") / 6 + globalParam("ItemExpForFairy");
}

void refine(const CltMsg& request, World& world, Reply& reply) {
  Weapon& weapon = world.ofRole<Weapon>();
  // Reads the id anew at each call, so the loop below sees the need of the row just reached.
  const auto needed = [&weapon] { return rowOfWeapon(weapon.id).number("item_exp"); };
  // Asked before anything is taken, so a finished weapon costs neither stones nor gold.
  if (!rowOfWeapon(nextOf(weapon.id))) return reply.refuse(kFullyGrown);
  const bool withGold = request.msgbody().worshipfairyweapon().type() == kWithGold;
  const uint64_t gained = withGold ? takeGold(world, reply) : takeStones(world, reply);
  if (gained == 0) return;

  // One refining can climb several rows, and the rest carries over. With 60 + 250 = 310 and needs
  // of 100, 150 and 200, it climbs two rows and keeps 60. The id moves after the subtraction,
  // which needs the old row.
  for (weapon.exp += gained; weapon.exp >= needed() && rowOfWeapon(nextOf(weapon.id)); weapon.id = nextOf(weapon.id)) {
    weapon.exp -= needed();
  }
  // On the last row the surplus is dropped, and the experience stands at exactly what the row
  // asks.
  if (!rowOfWeapon(nextOf(weapon.id))) weapon.exp = needed();
  describe(world, reply.add(CS_MSG_4003));
  // Comes after the id has settled, because addValues looks up the row by it.
  updateValues(world, reply);
}

// Its stones and one refining for gold lead into the next stage.
void advance(World& world) {
  // The day's count of gold refinings starts at 0 here, being left out.
  world.ofRole<Weapon>() = {.id = 108, .exp = 60};
  stock(world, ITEM_TYPE_PROPS, globalParam("ItemidForFairy"), 30);
}

void beginDay(World& world, Reply&) { world.ofRole<Weapon>().goldRefines = 0; }

}  // namespace

extern const Feature weapon = {
    .answers =
        {
            {CS_MSG_FAIRY_WEAPON_INFO, query},
            {CS_MSG_WORSHIP_FAIRY_WEAPON, refine},
        },
    .newDay = beginDay,
    .adds = addValues,
    .advanced = advance,
};

}  // namespace practice::handlers
