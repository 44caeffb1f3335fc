// Who fights: monsters, roles and pets as the tables and their attributes make them.

#include "practice/server/Fight.h"

#include <algorithm>

#include "practice/server/Formation.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr uint64_t kFirstMonsterId = 70'000;  // plus its place
constexpr uint32_t kFirstRage = 50;
constexpr size_t kMostOfTable = 5;  // scenes of a copy, monsters of a scene

ActUnit unitAt(int position, uint64_t id, eUnitType type, uint32_t cfgId, uint32_t level, uint32_t life) {
  ActUnit unit;
  unit.set_uid(id);
  unit.set_pos(position);
  unit.set_type(type);
  unit.set_cfgid(cfgId);
  unit.set_job(0);
  unit.set_level(static_cast<int32_t>(level));
  unit.set_hp(life);
  unit.set_hpmax(life);
  unit.set_angervalue(kFirstRage);
  return unit;
}

// What its level gives, and on top what its attributes say.
Fighter roleAt(const RoleQryRsp& role, int position) {
  const TableRow& level = table("role_attr_config.cfg")[role.level() * 100 + role.job() * 10 + 1];
  const TableRow& skills = table("RoleSkill.pbd")[role.job()];
  Fighter fighter{
      .unit = unitAt(position, role.roleid(), UNIT_TYPE_ROLE, 0, role.level(), role.hpmax() + level.number("HP")),
      .attack = std::max(role.patk(), role.matk()) + std::max(level.number("PATK"), level.number("MATK")),
      .defence = role.pdef() + level.number("PDEF"),
      .speed = role.dex() + level.number("DEX"),
      .skill = skills.number("ASkill1"),
      .bigSkill = skills.number("ASkill3"),
  };
  fighter.unit.set_job(static_cast<int32_t>(role.job()));
  fighter.unit.set_sex(role.sex());
  fighter.unit.set_sname(role.rolename());
  return fighter;
}

Fighter petAt(const Pet& pet, int position) {
  const TableRow& kind = table("Pets.pbd")[pet.info.mconfid()];
  Fighter fighter = roleAt(pet.unit, position);
  fighter.unit.set_type(UNIT_TYPE_PET_4);
  fighter.unit.set_cfgid(kind.id);
  fighter.skill = kind.number("ASkill1");
  fighter.bigSkill = kind.number("ASkill3");
  return fighter;
}

// Each line of the formation gives something else.
void strengthen(Fighter& fighter, uint32_t formationLevel) {
  const TableRow& gains = table("formation_attr_config.pbd")[formationLevel];
  ActUnit& unit = fighter.unit;
  if (unit.pos() / 3 == 0) fighter.defence += gains.number("buff_attr_value1");
  if (unit.pos() / 3 == 1) unit.set_hpmax(unit.hpmax() + gains.number("buff_attr_value2A"));
  if (unit.pos() / 3 == 2) fighter.attack += gains.number("buff_attr_value3");
  unit.set_hp(unit.hpmax());
}

}  // namespace

Fighter monsterAt(uint32_t monsterId, int position) {
  const TableRow& row = table("Monster.cfg")[monsterId];
  const uint64_t id = kFirstMonsterId + static_cast<uint64_t>(position);
  const uint32_t skill = row.number("Skill1");
  return {
      .unit = unitAt(position, id, UNIT_TYPE_MONSTER_2, monsterId, row.number("Level"), row.number("HP")),
      .attack = row.number("PATK"),
      .defence = row.number("PDEF"),
      .speed = row.number("DEX"),
      .skill = skill ? skill : globalParam("MonsterSkill"),
      .bigSkill = row.number("Skill2"),
  };
}

void setLife(Fighter& fighter, uint32_t life) {
  fighter.unit.set_hp(life);
  fighter.unit.set_hpmax(life);
}

Party partyOfScene(uint32_t sceneId) {
  const TableRow& row = table("CopyScene.cfg")[sceneId];
  Party party;
  for (size_t n = 1; n <= kMostOfTable && row.number("MstID", n); ++n) {
    party.push_back(monsterAt(row.number("MstID", n), static_cast<int>(row.number("Pos", n))));
  }
  return party;
}

std::vector<Party> partiesOfCopy(uint32_t copyId) {
  const TableRow& row = table("CommCopy.cfg")[copyId];
  std::vector<Party> parties;
  for (size_t n = 1; n <= kMostOfTable && row.number("SceneID", n); ++n) {
    parties.push_back(partyOfScene(row.number("SceneID", n)));
  }
  return parties;
}

Party partyOfRival(World& world, const RoleQryRsp& rival) {
  constexpr int kPlacesOfPets[] = {1, 3, 5};
  Party party{roleAt(rival, Formation::kMiddle)};
  const std::vector<Pet>& pets = world.belongings[rival.roleid()].pets;
  for (size_t i = 0; i < std::min(pets.size(), std::size(kPlacesOfPets)); ++i) {
    party.push_back(petAt(pets[i], kPlacesOfPets[i]));
  }
  return party;
}

Party partyOfPlayer(World& world) {
  const auto& places = formationOf(world).places;
  Party party;
  const auto placeOf = [&places](uint64_t id) {
    return static_cast<int>(std::ranges::find(places, id) - places.begin());
  };
  party.push_back(roleAt(world.role(), placeOf(world.roles.playing)));
  for (const Pet& pet : world.things().pets) {
    if (const int place = placeOf(pet.info.mid()); place < std::ssize(places)) party.push_back(petAt(pet, place));
  }
  for (Fighter& fighter : party) strengthen(fighter, formationOf(world).level);
  return party;
}

}  // namespace practice
