/*
 * Raises a unit's wash value by chance and lets it train strength, stamina and spirit for gold.
 * Washing works straight on the unit, while training goes in two steps: a roll is put aside in
 * `Training::rolled` and counts for nothing until `keepRoll` moves it to `kept`. From there
 * `addTraining` adds it to the unit's values, so whatever changes `kept` or the wash value must
 * call `updateValues` afterwards. Training needs a minimum wash value, which ties the two halves
 * together.
 */
#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

enum Refusal { kNoWashItem = 0xA001, kFullyWashed = 0xA002, kAptitudeTooLow = 0xA003 };

constexpr uint32_t kWashToTrain = 20000;
constexpr uint32_t kTrainingPrice = 20;  // in gold
constexpr uint32_t kTrainingType = 3;    // the game knows no other

Talent talentOf(World& world, const RoleQryRsp& unit) { return {unit, world.things().findPet(unit.roleid())}; }

// --- washing

void washed(const CltMsg& request, World& world, Reply& reply) {
  const RoleQryRsp* unit = world.findOwnUnit(request.msgbody().qrywash().roleid());
  if (!unit) return reply.refuse(kNoSuchRole);
  reply.add().mutable_wash()->set_wash(unit->wash());
}

// The nearer to its highest aptitude a unit is, the more often it fails; then the answer has no value.
void wash(const CltMsg& request, World& world, Reply& reply) {
  RoleQryRsp* unit = world.findOwnUnit(request.msgbody().wash().roleid());
  if (!unit) return reply.refuse(kNoSuchRole);
  if (request.msgbody().wash().itemnum() != 0) return reply.refuse(kBadRequest);  // the table says how many
  const Talent talent = talentOf(world, *unit);
  const TableRow& terms = table("Wash.cfg")[unit->level()];
  // 0 at the lowest aptitude, 1 at the highest: with bounds 10000 and 30000 a wash of 20000 is
  // halfway, so half of `Factor1` comes off `InitRatio1`. The cast makes the subtraction one of
  // doubles, so a wash below the lowest gives a negative way and not a huge one.
  const double way = (static_cast<double>(unit->wash()) - talent.lowest) / (talent.highest - talent.lowest);
  const double chance = (terms.number("InitRatio1") - way * terms.number("Factor1")) / kWhole;
  // Before the items are touched, so that a unit at its limit loses none.
  if (unit->wash() >= talent.highest) return reply.refuse(kFullyWashed);
  Packages packages(world, reply);
  // The price is taken before the roll; a failed wash costs it too.
  if (!packages.take(terms.number("Item1ID1"), terms.number("Item1Num1"))) return reply.refuse(kNoWashItem);
  packages.tell();

  const bool succeeds = world.roll(100) < chance * 100;
  if (succeeds) {
    // The last step may be smaller than `WashValue1`, since the highest aptitude is the limit.
    unit->set_wash(std::min(unit->wash() + terms.number("WashValue1"), talent.highest));
    updateValues(world, reply);
  }
  WashRsp& answer = *reply.add().mutable_wash();
  if (succeeds) answer.set_wash(unit->wash());
}

// --- training: each roll says what the trained amounts would be

struct Training {
  std::map<uint64_t, Values> kept;    // by unit
  std::map<uint64_t, Values> rolled;  // until they are kept or forgotten
};

void describe(const Values& amounts, TrainRsp& answer) {
  for (const auto& [type, amount] : amounts) {
    OneAttr& one = *answer.add_attrs();
    one.set_attrtype(type);
    one.set_attrvalue(static_cast<int32_t>(amount));
  }
}

void roll(const CltMsg& request, World& world, Reply& reply) {
  const RoleQryRsp* unit = world.findOwnUnit(request.msgbody().train().roleid());
  if (!unit) return reply.refuse(kNoSuchRole);
  if (request.msgbody().train().type() != kTrainingType) return reply.refuse(kBadRequest);
  if (unit->wash() < kWashToTrain) return reply.refuse(kAptitudeTooLow);
  if (!pay(world, reply, ROLE_ATTR_GOLD, kTrainingPrice)) return;
  const Talent talent = talentOf(world, *unit);
  const double factor = table("Train.pbd")[unit->level()].number("Factor") * talent.stars / kWhole;
  // A copy of what is kept, not of the last roll: rolling again replaces the earlier offer and
  // doesn't build on it. For an untrained unit the lookup makes an empty entry, which counts as
  // zeros.
  Values amounts = world.ofRole<Training>().kept[unit->roleid()];
  for (const auto& [type, column] : {std::pair(ROLE_ATTR_STR, "STR"), {ROLE_ATTR_STA, "STA"}, {ROLE_ATTR_SPI, "SPI"}}) {
    const auto cap = static_cast<uint32_t>(talent.job.number(column) * factor);
    // With a cap of 40 and 10 kept, this adds 1 and a roll over 11 numbers; from 38 the result is
    // cut off at 40. The `+ 1` in the argument keeps it above 0 when the cap is tiny.
    amounts[type] = std::min<int64_t>(amounts[type] + 1 + world.roll(cap / 4 + 1), cap);
  }
  // Replaces the unit's earlier roll if that was neither kept nor forgotten.
  describe(world.ofRole<Training>().rolled[unit->roleid()] = amounts, *reply.add().mutable_train());
  announce(world, reply, {Deed::kTrained});
}

void keepRoll(const CltMsg& request, World& world, Reply& reply) {
  Training& training = world.ofRole<Training>();
  // Extracting removes the roll, so a second request to save finds nothing, changes nothing and
  // still gets its answer.
  if (const auto rolled = training.rolled.extract(request.msgbody().savetrain().roleid())) {
    training.kept[rolled.key()] = rolled.mapped();
    updateValues(world, reply);
  }
  reply.add();
}

void forgetRoll(const CltMsg&, World& world, Reply& reply) {
  // Drops the rolls of all the role's units, whichever one the request was about.
  world.ofRole<Training>().rolled.clear();
  reply.add();
}

void trained(const CltMsg& request, World& world, Reply& reply) {
  describe(world.ofRole<Training>().kept[request.msgbody().qrytrain().roleid()], *reply.add().mutable_train());
}

void addTraining(World& world, uint64_t unitId, Values& values) {
  for (const auto& [type, amount] : world.ofRole<Training>().kept[unitId]) values[type] += amount;
}

}  // namespace

// An advanced role starts with a wash of 22000, above the 20000 that training asks for.
extern const Feature cultivation = {
    .answers =
        {
            {CS_MSG_QRY_WASH, washed},
            {CS_MSG_WASH, wash},
            {CS_MSG_TRAIN, roll},
            {CS_MSG_SAVE_TRAIN, keepRoll},
            {CS_MSG_CANCEL_TRAIN, forgetRoll},
            {CS_MSG_QRY_TRAIN, trained},
        },
    .adds = addTraining,
    .advanced = [](World& world) { world.role().set_wash(22000); },
};

}  // namespace practice::handlers
