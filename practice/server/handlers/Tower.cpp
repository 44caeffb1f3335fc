/*
 * Runs the climb of a tower whose floors are rows of "heaventower.cfg". A role has the floor it
 * stands on and the highest it has won: fight and passAgain take only the floor it stands on and
 * both move it up through pass, while reset puts it back on floor 1. Counts of resets and bought
 * awards lie in the day's shared record, and each is raised only once its payment has gone
 * through.
 */
#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Fight.h"
#include "practice/server/Items.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kWrongFloor = 0x2022;
constexpr size_t kLadderLength = 10;

const TableRow& floorRow(uint32_t floor) { return table("heaventower.cfg")[floor]; }

// The floor is won, now or on an earlier climb.
Awards pass(World& world, Reply& reply, uint32_t floor) {
  // Only a floor above the record raises it, so climbing again after a reset leaves it alone. With
  // a record of 17, winning floor 18 makes it 18.
  if (floor > world.role().maxtowerfloor()) gain(world, reply, ROLE_ATTR_MAX_TOWER_FLOOR, 1);
  gain(world, reply, ROLE_ATTR_CUR_TOWER_FLOOR, 1);
  // Read by the parameter, because the role's current floor has already moved on.
  return awardsOfList(floorRow(floor).number("DropID"));
}

void fight(const CltMsg& request, World& world, Reply& reply) {
  const uint32_t floor = request.msgbody().towerfloor();
  if (floor != world.role().curtowerfloor() || !floorRow(floor)) return reply.refuse(kWrongFloor);
  beginBattle(world, reply,
              {.scenes = partiesOfFloor(floor), .ended = [floor](World& then, Reply& later, const Outcome& end) {
                 if (!end.left) announce(then, later, {Deed::kFoughtInTower, floor});
                 return end.won ? pass(then, later, floor) : Awards{};
               }});
}

void passAgain(const CltMsg& request, World& world, Reply& reply) {
  const uint32_t floor = request.msgbody().towerfloor();
  // A floor that was won before is passed without a battle, so it must lie within the record as
  // well.
  if (floor != world.role().curtowerfloor() || floor > world.role().maxtowerfloor()) return reply.refuse(kWrongFloor);
  const Awards awards = awardsOfList(floorRow(floor).number("DropID"));
  // Awards come before the step up: if they can't be given, the role stays on this floor and can
  // ask again.
  if (!give(world, reply, awards)) return;
  pass(world, reply, floor);
  const Spoils spoils = sortOut(awards);
  BattleRecord& record = *reply.add().mutable_batrec();
  record.set_exp(spoils.experience);
  record.set_gold(spoils.copper);
  record.set_yueli(spoils.yueli);
  *record.mutable_awarditems() = spoils.others;
}

void reset(const CltMsg&, World& world, Reply& reply) {
  RoleUseCountInfoRsp& used = world.today().used;
  if (!hasTimesLeft(world, CD_BUY_TOWER_RESET, used.towerresetcount())) return reply.refuse(kNoTimesLeft);
  if (!payWithItems(world, reply, globalParam("ResetTowerGold"), 1)) return;
  used.set_towerresetcount(used.towerresetcount() + 1);
  // gain adds a difference, so floor 18 needs -17 to become 1. The signed type lets it go below
  // zero.
  gain(world, reply, ROLE_ATTR_CUR_TOWER_FLOOR, 1 - int64_t{world.role().curtowerfloor()});
  reply.add();
}

void sellAward(const CltMsg&, World& world, Reply& reply) {
  RoleUseCountInfoRsp& used = world.today().used;
  const auto taken = static_cast<uint32_t>(used.curtowerawardcount());
  const TableRow& below = floorRow(world.role().curtowerfloor() - 1);
  if (!below) return reply.refuse(kNothingToTake);
  if (!hasTimesLeft(world, CD_BUY_TOWER_AWARD, used.curtowerawardcount())) return reply.refuse(kNoTimesLeft);
  // The day's first purchases have one currency and later ones another. Were the limit 2, the
  // third purchase would use the second type.
  const bool isEarly = taken < globalParam("HeaventowerAwardCount1");
  const ERoleAttrType currency = currencyOf(globalParam(isEarly ? "HeaventowerAwardType1" : "HeaventowerAwardType2"));
  if (!pay(world, reply, currency, below.number("cost_quantity", taken))) return;
  give(world, reply, {{below.number("award_type"), 0, below.number("award_quantity")}});
  used.set_curtowerawardcount(used.curtowerawardcount() + 1);
  reply.add();
}

void tellLadder(const CltMsg&, World& world, Reply& reply) {
  Players climbers = allPlayers(world);
  // Equals keep the order in which allPlayers lists them.
  std::ranges::stable_sort(climbers, std::greater(), &RoleQryRsp::maxtowerfloor);
  climbers.resize(std::min(climbers.size(), kLadderLength));
  TowerRankInfo& ladder = *reply.add().mutable_qrytowerrankinforsp();
  for (const RoleQryRsp* climber : climbers) {
    TowerRankOneInfo& one = *ladder.add_targets();
    one.set_nick(climber->rolename());
    // The entry has been added already, so the first rank is 1.
    one.set_rank(ladder.targets_size());
    one.set_maxfloor(static_cast<int32_t>(climber->maxtowerfloor()));
  }
}

void advance(World& world) {
  // Floor 18 is the next to be fought, and passAgain refuses it because it is above the record.
  world.role().set_maxtowerfloor(17);
  world.role().set_curtowerfloor(18);
}

}  // namespace

extern const Feature tower = {
    .answers =
        {
            {CS_MSG_TOWER_BATTLE_START, fight},
            {CS_MSG_TOWER_BATTLE_RECORD, passAgain},
            {CS_MSG_TOWER_RESET, reset},
            {CS_MSG_TOWER_AWARD, sellAward},
            {CS_MSG_TOWER_RANK_QRY, tellLadder},
        },
    .advanced = advance,
};

}  // namespace practice::handlers
