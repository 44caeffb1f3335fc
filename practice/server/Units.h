#pragma once

#include <cstdint>
#include <map>

#include "practice/server/Server.h"
#include "practice/server/Tables.h"

// The fighting values and the battle power of roles and pets. They are never changed step by step, but worked out anew:
//   the job's values at that level × aptitude (× a pet's stars) + equipment and gems + what features add
//   (`Feature::adds`)
// So a handler changes what a unit has or is, and then calls `updateValues`.
namespace practice {

using Values = std::map<uint32_t, int64_t>;  // by ERoleAttrType

constexpr uint32_t kWhole = 10000;  // aptitudes and the factors of the tables are in ten-thousandths

// What the tables say of a role, or of a pet.
struct Talent {
  Talent(const Quen::Msg::RoleQryRsp& unit, const Pet* pet);

  const TableRow& job;  // of "role_attr_config.cfg", at the unit's level
  double nature = 1;    // a pet's factor by its kind
  double stars = 1;     // and by its stars
  uint32_t lowest;      // aptitudes
  uint32_t highest;
};

inline bool fightsWithMagic(const Quen::Msg::RoleQryRsp& unit) { return unit.job() % 2 == 0; }

// Each as it begins, with its values.
Quen::Msg::RoleQryRsp makeRole(uint64_t id, const std::string& name, uint32_t job, uint32_t sex);
Pet& addPet(Things& things, uint32_t petCfgId, uint32_t level);

void dress(Things& things, uint64_t unitId, uint32_t equipCfgId, uint32_t improveLevel);  // without the bag

// For the role that plays and its pets. The game gets the whole record of each one that has changed, since the push of
// single attributes carries few of these.
void updateValues(World& world, Reply& reply);
// For another player and its pets, to whom features add nothing.
void updateValues(Quen::Msg::RoleQryRsp& other, Things& things);

}  // namespace practice
