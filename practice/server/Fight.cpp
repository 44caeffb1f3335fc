// Who fights: monsters, roles and pets as the tables and their attributes make them.

#include "practice/server/Fight.h"

#include <algorithm>

#include "practice/server/Formation.h"
#include "practice/server/Tables.h"
#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice {

namespace {

// The place keeps the ids within a party apart: a monster at 4 gets 70'004. Two at the same place
// would share an id, and orders and messages name units by it.
constexpr uint64_t kFirstMonsterId = 70'000;  // plus its place
constexpr uint32_t kFirstRage = 50;
constexpr size_t kMostOfTable = 5;  // scenes of a copy, monsters of a scene

// Life serves as hp and hpmax alike, so whoever is made here starts whole, with some rage already.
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

Fighter roleAt(const RoleQryRsp& role, int position) {
  const TableRow& skills = table("RoleSkill.pbd")[role.job()];
  // Decides which of the two attacks counts here and, in a blow, which defence of the target.
  const bool isMagic = fightsWithMagic(role);
  Fighter fighter{
      .unit = unitAt(position, role.roleid(), UNIT_TYPE_ROLE, 0, role.level(), role.hpmax()),
      .isMagic = isMagic,
      .attack = static_cast<uint32_t>(isMagic ? role.matk() : role.patk()),
      .defence = static_cast<uint32_t>(role.pdef()),
      .magicDefence = static_cast<uint32_t>(role.mdef()),
      .speed = static_cast<uint32_t>(role.dex()),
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
  // A pet's values come in the same message as a role's, so roleAt does the work, and only what
  // differs is replaced: type, table row and both skills. Without the new skills the pet would
  // fight with those of a role's job.
  Fighter fighter = roleAt(pet.unit, position);
  fighter.unit.set_type(UNIT_TYPE_PET_4);
  fighter.unit.set_cfgid(kind.id);
  fighter.skill = kind.number("ASkill1");
  fighter.bigSkill = kind.number("ASkill3");
  return fighter;
}

}  // namespace

Fighter monsterAt(uint32_t monsterId, int position) {
  const TableRow& row = table("Monster.cfg")[monsterId];
  const uint64_t id = kFirstMonsterId + static_cast<uint64_t>(position);
  // A monster without a skill of its own gets the common one. This is settled first because the
  // skill also says whether the monster fights with magic.
  const uint32_t skill = row.number("Skill1") ? row.number("Skill1") : globalParam("MonsterSkill");
  return {
      .unit = unitAt(position, id, UNIT_TYPE_MONSTER_2, monsterId, row.number("Level"), row.number("HP")),
      .isMagic = table("ActiveSkill.cfg")[skill].number("IsCast") != 0,
      .attack = row.number("PATK"),
      .defence = row.number("PDEF"),
      .magicDefence = row.number("PDEF"),
      .speed = row.number("DEX"),
      .skill = skill,
      .bigSkill = row.number("Skill2"),
  };
}

// Both must change together: blows and healing keep life within hpmax, so a higher hp alone would
// be cut back at the next change.
void setLife(Fighter& fighter, uint32_t life) {
  fighter.unit.set_hp(life);
  fighter.unit.set_hpmax(life);
}

Party partyOfScene(uint32_t sceneId) {
  const TableRow& row = table("CopyScene.cfg")[sceneId];
  Party party;
  // The columns count from 1, and the first empty one ends the party: with monsters in 1, 2 and 4
  // only two come.
  for (size_t n = 1; n <= kMostOfTable && row.number("MstID", n); ++n) {
    party.push_back(monsterAt(row.number("MstID", n), static_cast<int>(row.number("Pos", n))));
  }
  return party;
}

std::vector<Party> partiesOfCopy(uint32_t copyId) {
  const TableRow& row = table("CommCopy.cfg")[copyId];
  std::vector<Party> parties;
  // Ends at the first empty column too, so the scenes must stand without gaps.
  for (size_t n = 1; n <= kMostOfTable && row.number("SceneID", n); ++n) {
    parties.push_back(partyOfScene(row.number("SceneID", n)));
  }
  return parties;
}

// The floors share a few scenes. Whoever stands there, together they are as strong as the height says.
std::vector<Party> partiesOfFloor(uint32_t floor) {
  std::vector<Party> parties = partiesOfCopy(table("heaventower.cfg")[floor].number("CopyID"));
  for (Party& party : parties) {
    const auto count = static_cast<uint32_t>(party.size());
    for (Fighter& foe : party) {
      foe.unit.set_level(static_cast<int32_t>(floor));
      // On floor 10 the party has 1800 + 4800 = 6600 life, so three foes get 2200 each. Their
      // attack is shared in the same way, (480 + 840) / 3 = 440, while each has the full defence
      // of 80. An empty party never gets here, so count isn't 0.
      setLife(foe, (1800 + 480 * floor) / count);
      foe.attack = (480 + 84 * floor) / count;
      foe.defence = foe.magicDefence = 20 + 6 * floor;
    }
  }
  return parties;
}

Party partyOfRival(World& world, const RoleQryRsp& rival) {
  constexpr int kPlacesOfPets[] = {1, 3, 5};
  // A rival's own formation isn't asked: the role stands in the middle and the pets take the fixed
  // places in the order in which it has them. From the fourth on they stay out.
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
  // The place is the index in the formation. An id that isn't there gives the number of places,
  // one past the last.
  const auto placeOf = [&places](uint64_t id) {
    return static_cast<int>(std::ranges::find(places, id) - places.begin());
  };
  // The role's place isn't compared with the number of places as a pet's is, so the role has to be
  // in its formation.
  party.push_back(roleAt(world.role(), placeOf(world.roles.playing)));
  for (const Pet& pet : world.things().pets) {
    // Pets outside the formation get that number and stay at home.
    if (const int place = placeOf(pet.info.mid()); place < std::ssize(places)) party.push_back(petAt(pet, place));
  }
  return party;
}

}  // namespace practice
