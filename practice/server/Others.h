#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "practice/server/World.h"

// The players whom the computer runs: `world.roles.others`. Ranks, arena, guilds, rooms, friends and chat all take
// their people from this one list, so that a name means the same player everywhere. The first two walk in the town.
namespace practice {

using Players = std::vector<const Quen::Msg::RoleQryRsp*>;

void populate(World& world);  // part of making a world

const Quen::Msg::RoleQryRsp* findOther(const World& world, const std::string& name);  // null when there is none
const Quen::Msg::RoleQryRsp* findOther(const World& world, uint64_t roleId);
const Quen::Msg::RoleQryRsp* findRole(World& world, uint64_t roleId);  // another player's, or one of the account
Quen::Msg::RankOneInfo rankEntryOf(const Quen::Msg::RoleQryRsp& role, int32_t rank);
uint32_t playerIdOf(const Quen::Msg::RoleQryRsp& other);
Town::Other walkerOf(const Quen::Msg::RoleQryRsp& other);  // as a figure in a scene, without a position yet
bool isOnline(const World& world, const Quen::Msg::RoleQryRsp& role);
Players onlineOthers(const World& world);
Players allPlayers(World& world);  // the role that plays, then the others

}  // namespace practice
