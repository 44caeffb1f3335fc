#pragma once

#include <cstdint>
#include <deque>
#include <set>
#include <string>
#include <vector>

#include "practice/server/Server.h"

namespace practice {

struct Guild {
  struct Member {
    uint64_t roleId = 0;
    Quen::Msg::EGuildPosition position = Quen::Msg::GUILD_POSITION_MEMBER;
  };
  struct Tree {
    uint32_t growth = 0;
    int64_t tendedUntil = 0;      // the others have watered up to this moment; 0: the player has never looked
    std::set<uint64_t> rewarded;  // who has taken the reward of this tree
  };
  struct GirlPet {
    uint32_t id = 1;
    uint32_t level = 1;
    uint32_t exp = 0;
    std::set<uint32_t> owned = {1};
  };

  std::string name;
  bool novice = false;  // takes everybody, and nobody leads it
  uint32_t level = 1;
  uint32_t exp = 0;
  uint32_t joinLevel = 1;
  uint32_t joinVipLevel = 0;
  std::string notice;
  std::vector<Member> members;
  std::deque<Quen::Msg::GuildEvent> events;  // the newest first
  Tree tree;
  GirlPet girlPet;

  Member* find(uint64_t roleId);  // null when that role is no member
  uint32_t getCapacity() const;
  void gainExp(uint32_t amount);
  Quen::Msg::GuildEvent& addEvent();
};

struct Guilds {
  bool founded = false;  // by the others, when somebody first asks
  std::vector<Guild> all;
};

std::vector<Guild>& allGuilds(World& world);
Guild* findGuild(World& world, const std::string& name);  // null when there is none, like the next
Guild* guildOf(World& world, uint64_t roleId);
Guild* ownGuild(World& world, Reply& reply);  // of the role that plays; null when the request has been refused
const Quen::Msg::RoleQryRsp& roleOf(World& world, const Guild::Member& member);

// Into a guild, or to another position in it. The game hears of it when it is the role that plays.
void appoint(World& world, Reply& reply, Guild& guild, uint64_t roleId, Quen::Msg::EGuildPosition position);

// The other members water the tree now and then; this makes up for the time since the player last looked.
void letOthersWater(World& world, Guild& guild);

}  // namespace practice
