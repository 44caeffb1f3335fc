#include <algorithm>
#include <optional>

#include "practice/server/Feature.h"
#include "practice/server/Field.h"
#include "practice/server/Formation.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr int kNoBattle = ERROR_BATTLE_2003;

// The battle that the role is in.
struct Fighting {
  std::optional<Battle> battle;
  size_t scene = 0;
  std::optional<Field> field;  // from the scene's line-up to its last round
  uint64_t harm = 0;           // in the scenes before
};

Awards end(World& world, Reply& reply, Outcome outcome) {
  const Fighting over = std::exchange(world.ofRole<Fighting>(), {});
  outcome.harm = over.harm + (over.field ? over.field->getHarm() : 0);
  return over.battle && over.battle->ended ? over.battle->ended(world, reply, outcome) : Awards{};
}

void leave(World& world, Reply& reply) { end(world, reply, {.left = true}); }

// What leads a pet to its next level: its kind needs more or less than the role.
uint32_t experienceForPet(const Pet& pet) {
  const uint64_t factor = table("Pets.pbd")[pet.info.mconfid()].number("ExpFactor");
  return static_cast<uint32_t>(experienceFor(pet.unit.level()) * factor / globalParam("PercentBase"));
}

// The pets of the formation learn as much as the role, and rise as far as it has.
void teachPets(World& world, Reply& reply, uint32_t experience) {
  for (Pet& pet : world.things().pets) {
    if (std::ranges::count(formationOf(world).places, pet.info.mid()) == 0) continue;
    RoleQryRsp& unit = pet.unit;
    unit.set_exp(unit.exp() + experience);
    while (unit.level() < world.role().level() && unit.exp() >= experienceForPet(pet)) {
      unit.set_exp(unit.exp() - experienceForPet(pet));
      unit.set_level(unit.level() + 1);
    }
    pet.info.set_mlevel(unit.level());
    UnitAttrUpdateNotify& news = *reply.add(CS_MSG_UNIT_ATTR_UPDATE).mutable_unitattrupdate();
    news.set_unitid(unit.roleid());
    for (const auto& [type, value] : {std::pair(ROLE_ATTR_EXP, unit.exp()), std::pair(ROLE_ATTR_LEVEL, unit.level())}) {
      AttrInfo& info = *news.add_newattr();
      info.set_type(type);
      info.set_value(value);
    }
  }
  updateValues(world, reply);
}

void finish(World& world, Reply& reply, bool won) {
  const Spoils spoils = sortOut(giveWhatFits(world, reply, end(world, reply, {.won = won})));
  if (spoils.experience > 0) teachPets(world, reply, static_cast<uint32_t>(spoils.experience));

  PushBattleResult& result = *reply.add(CS_MSG_BATTLE_RESULT).mutable_battleresult();
  result.set_winparty(won ? BATTLE_PARTY_1 : BATTLE_PARTY_2);
  result.set_grade(won ? 3 : 0);
  result.set_exp(spoils.experience);
  result.set_money(spoils.copper);
  result.set_yueli(spoils.yueli);
  *result.mutable_awarditems() = spoils.others;
}

void lineUp(const CltMsg& request, World& world, Reply& reply) {
  if (request.msgbody().battlechgscene() != 1) return reply.refuse(kBadRequest);
  Fighting& fighting = world.ofRole<Fighting>();
  if (!fighting.battle || fighting.scene >= fighting.battle->scenes.size()) return reply.refuse(kNoBattle);
  Party own = partyOfPlayer(world);
  for (Fighter& fighter : own) fighter.attack += fighter.attack * fighting.battle->attackBonus / 100;
  fighting.field.emplace(own, fighting.battle->scenes[fighting.scene]);
  *reply.add(CS_MSG_BATTLE_SYNS).mutable_battlesyns() = fighting.field->getLineUp();
}

void nextRound(const CltMsg& request, World& world, Reply& reply) {
  Fighting& fighting = world.ofRole<Fighting>();
  if (!fighting.field) return reply.refuse(kNoBattle);
  Field& field = *fighting.field;
  for (const uint64_t unit : request.msgbody().unitbattlestartrqst().unitid()) field.orderBigSkill(unit);
  PushBattleRound& round = *reply.add(CS_MSG_BATTLE_ROUND).mutable_battleround();
  round = field.playRound(world);
  if (!field.isWon() && !field.isLost() && field.getRounds() < fighting.battle->mostRounds) return;

  round.set_sceneend(1);
  if (!field.isWon()) return finish(world, reply, false);
  for (const Fighter& foe : fighting.battle->scenes[fighting.scene]) {
    if (foe.unit.type() == UNIT_TYPE_MONSTER_2) announce(world, reply, {Deed::kBeatMonster, foe.unit.cfgid()});
  }
  if (++fighting.scene == fighting.battle->scenes.size()) return finish(world, reply, true);
  fighting.harm += field.getHarm();
  fighting.field.reset();
}

}  // namespace

void beginBattle(World& world, Reply& reply, Battle battle) {
  leave(world, reply);
  world.ofRole<Fighting>().battle = std::move(battle);
}

namespace handlers {

extern const Feature battles = {
    .answers =
        {
            {CS_MSG_BATTLE_CHG_SCENE, lineUp},
            {CS_MSG_UNIT_BATTLE_START, nextRound},
            {CS_MSG_BATTLE_EXIT, plainly<leave>},
        },
    .entered = leave,
};

}  // namespace handlers
}  // namespace practice
