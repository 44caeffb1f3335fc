#pragma once

#include <cstdint>
#include <map>

#include "practice/server/Server.h"

// The fighting values of the role that plays and of its pets: what equipment, gems, washing and training add to them.
namespace practice {

using Values = std::map<uint32_t, int64_t>;  // by ERoleAttrType

Quen::Msg::RoleQryRsp* findOwnUnit(World& world, uint64_t unitId);  // null for anybody else
// Adds `after` less `before` to the unit, and to its power. The game gets its whole record: a push carries few of
// these.
void changeValues(World& world, Reply& reply, uint64_t unitId, const Values& before, const Values& after);

Values getWornValues(World& world, uint64_t unitId);
// For a unit that has worn the piece since before its login: its record counts it already.
void dress(Things& things, Quen::Msg::RoleQryRsp& unit, uint32_t equipCfgId, uint32_t improveLevel);

}  // namespace practice
