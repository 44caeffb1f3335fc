/*
 * Makes the players whom the computer runs from a fixed list and answers questions about them.
 * `populate` turns each entry into a role, lets `grow` add pets, equipment and values, marks those
 * who are away and puts the first into the town. The lookups and lists hand out pointers to the
 * roles that the world keeps, not copies, so a pointer must not outlive its role there.
 */
#include "practice/server/Others.h"

#include <algorithm>

#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr uint32_t kFirstPlayerId = 20001;
constexpr uint64_t kRoleIdOffset = 800'000;  // from the player's id
constexpr size_t kWalkers = 2;

struct Person {
  const char* name;
  uint32_t job, sex, level, vip;
  bool online;
};

// The order matters: ids go by position, 820001 for the first entry, and the first `kWalkers`
// entries stand in the town. A new entry belongs at the end if the others are to keep their ids.
constexpr Person people[] = {
    // clang-format off
    {"云中鹤", 3, 1, 12, 0, true},   {"小莲", 1, 2, 8, 0, true},
    {"独孤寒", 3, 1, 78, 10, true},  {"慕容雪", 2, 2, 75, 9, true},
    {"燕归来", 4, 1, 72, 8, false},  {"上官月", 1, 2, 70, 7, true},
    {"楚天阔", 3, 1, 68, 6, true},   {"花想容", 2, 2, 66, 6, false},
    {"洛青衫", 4, 1, 64, 5, true},   {"秦小蛮", 1, 2, 62, 5, true},
    {"石惊天", 3, 1, 61, 4, false},  {"温如玉", 2, 2, 59, 4, true},
    {"莫问剑", 4, 1, 57, 3, true},   {"唐小棠", 1, 2, 55, 3, true},
    {"铁无心", 3, 1, 53, 3, false},  {"水云烟", 2, 2, 51, 2, true},
    {"风不语", 4, 1, 49, 2, true},   {"夏初晴", 1, 2, 47, 2, false},
    {"韩山客", 3, 1, 45, 1, true},   {"竹影清", 2, 2, 43, 1, true},
    {"酒中仙", 4, 1, 40, 1, false},  {"红叶儿", 1, 2, 38, 1, true},
    {"牛大力", 3, 1, 35, 0, true},   {"青青子衿", 2, 2, 32, 0, false},
    {"一叶舟", 4, 1, 30, 0, true},   {"桃小夭", 1, 2, 27, 0, true},
    {"江上渔", 3, 1, 24, 0, false},  {"采菱", 2, 2, 21, 0, true},
    {"无名书生", 4, 1, 18, 0, true}, {"豆蔻", 1, 2, 15, 0, false},
    {"小石头", 3, 1, 10, 0, true},   {"阿朵", 2, 2, 6, 0, false},
    // clang-format on
};

// At level 12 with job 3 the tier is 2, so slot 1 gets the piece 2 * 10001 + 300 + 10 = 20312,
// with 12 / 20 + 2 = 2 as the last number. From level 20 on the tier stays 3.
void dressUp(Things& things, const RoleQryRsp& unit, uint32_t slots) {
  const uint32_t tier = std::min(unit.level() / 10 + 1, 3u);
  for (uint32_t slot = 1; slot <= slots; ++slot) {
    const uint32_t piece = tier * 10001 + static_cast<uint32_t>(unit.job()) * 100 + slot * 10;
    dress(things, unit.roleid(), piece, unit.level() / 20 + 2);
  }
}

// With equipment, and with pets from the levels 10, 30 and 50 on. At level 60 about as strong as the advanced role.
void grow(RoleQryRsp& role, Things& things, const Person& person) {
  constexpr uint32_t kPets[] = {131, 121, 112};
  role.set_level(person.level);
  role.set_viplevel(person.vip);
  role.set_wash(role.wash() + 300 * person.vip);
  role.set_maxtowerfloor(person.level / 4);
  // The starts lie 100 apart, 82000100 and 82000200 for the first two roles, so a role can use 100
  // ids before it meets those of the next.
  things.nextId = role.roleid() * 100;  // apart from the ids of the own pets
  // At level 45 two pets come, since 10 and 30 are reached and 50 isn't. Below level 65 a pet gets
  // one piece, from there on three.
  for (size_t i = 0; i < std::size(kPets) && 10 + 20 * i <= person.level; ++i) {
    dressUp(things, addPet(things, kPets[i], person.level).unit, person.level < 65 ? 1 : 3);
  }
  dressUp(things, role, 6);
  // Comes last, when level, pets and equipment are in place.
  updateValues(role, things);
}

}  // namespace

void populate(World& world) {
  uint64_t id = kRoleIdOffset + kFirstPlayerId;
  for (const Person& person : people) {
    RoleQryRsp& role = world.roles.others.emplace_back(makeRole(id++, person.name, person.job, person.sex));
    grow(role, world.belongings[role.roleid()], person);
    if (!person.online) world.roles.offline.insert(role.roleid());
    if (world.town.others.size() < kWalkers) world.town.others.push_back(walkerOf(role));
  }
  // `back` needs at least one walker, which the loop has seen to.
  world.town.others.back().info.add_honor(1001);
}

Town::Other walkerOf(const RoleQryRsp& role) {
  Town::Other walker;
  walker.playerId = playerIdOf(role);
  walker.info.set_name(role.rolename());
  walker.info.set_occupation(role.job());
  walker.info.set_sex(role.sex());
  walker.info.set_level(role.level());
  walker.info.set_status(0);
  return walker;
}

const RoleQryRsp* findOther(const World& world, const std::string& name) {
  const auto found = std::ranges::find(world.roles.others, name, &RoleQryRsp::rolename);
  return found == world.roles.others.end() ? nullptr : &*found;
}

const RoleQryRsp* findOther(const World& world, uint64_t roleId) {
  const auto found = std::ranges::find(world.roles.others, roleId, &RoleQryRsp::roleid);
  return found == world.roles.others.end() ? nullptr : &*found;
}

const RoleQryRsp* findRole(World& world, uint64_t roleId) {
  const RoleQryRsp* other = findOther(world, roleId);
  return other ? other : world.roles.find(roleId);
}

RankOneInfo rankEntryOf(const RoleQryRsp& role, int32_t rank) {
  RankOneInfo entry;
  entry.set_uid(role.roleid());
  entry.set_nick(role.rolename());
  entry.set_rank(rank);
  entry.set_level(static_cast<int32_t>(role.level()));
  entry.set_job(static_cast<int32_t>(role.job()));
  entry.set_sex(static_cast<int32_t>(role.sex()));
  return entry;
}

// Takes the offset off again: 820001 becomes 20001. An id below the offset would wrap around.
uint32_t playerIdOf(const RoleQryRsp& other) { return static_cast<uint32_t>(other.roleid() - kRoleIdOffset); }

// Only those who are away are listed, so a role that isn't in the set counts as online.
bool isOnline(const World& world, const RoleQryRsp& role) { return !world.roles.offline.contains(role.roleid()); }

Players onlineOthers(const World& world) {
  Players online;
  for (const RoleQryRsp& other : world.roles.others) {
    if (isOnline(world, other)) online.push_back(&other);
  }
  return online;
}

Players allPlayers(World& world) {
  Players players{&world.role()};
  for (const RoleQryRsp& other : world.roles.others) players.push_back(&other);
  return players;
}

}  // namespace practice
