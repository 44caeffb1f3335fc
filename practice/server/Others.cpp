#include "practice/server/Others.h"

#include <algorithm>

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

// At level 60 about as strong as the advanced role.
void grow(RoleQryRsp& role, uint32_t level, uint32_t vip) {
  const auto steps = static_cast<int32_t>(level - 1);
  const bool fightsWithSpirit = role.job() % 2 == 0;
  role.set_level(level);
  role.set_viplevel(vip);
  role.set_hpmax(role.hpmax() + 90 * (level - 1));
  role.set_hp(role.hpmax());
  role.set_str(role.str() + 3 * steps);
  role.set_sta(role.sta() + 3 * steps);
  role.set_spi(role.spi() + 3 * steps);
  role.set_dex(role.dex() + 2 * steps);
  role.set_patk(role.patk() + (fightsWithSpirit ? 10 : 14) * steps);
  role.set_matk(role.matk() + (fightsWithSpirit ? 14 : 10) * steps);
  role.set_pdef(role.pdef() + 8 * steps);
  role.set_mdef(role.mdef() + 7 * steps);
  role.set_power(role.power() + 3 * level * level + 17 * level + 130 * vip);
  role.set_maxtowerfloor(level / 4);
}

}  // namespace

RoleQryRsp makeRole(uint64_t id, const std::string& name, uint32_t job, uint32_t sex) {
  RoleQryRsp role;
  role.set_roleid(id);
  role.set_rolename(name);
  role.set_sex(sex);
  role.set_job(job);
  role.set_avatarid(0);
  role.set_hp(500);
  role.set_hpmax(500);
  role.set_exp(0);
  role.set_level(1);
  role.set_createtime(0);
  role.set_str(20);
  role.set_sta(20);
  role.set_spi(20);
  role.set_dex(20);
  role.set_patk(60);
  role.set_pdef(40);
  role.set_matk(60);
  role.set_mdef(40);
  role.set_hit(95);
  role.set_dod(5);
  role.set_cri(5);
  role.set_tou(5);
  role.set_blk(5);
  role.set_pnt(5);
  role.set_dsr(0);
  role.set_mdsr(0);
  role.set_crg(0);
  role.set_gold(100);
  role.set_copper(10000);
  role.set_tili(200);
  role.set_yueli(0);
  role.set_power(320);
  role.set_curtowerfloor(1);
  role.set_wash(10000);
  return role;
}

void populate(World& world) {
  uint64_t id = kRoleIdOffset + kFirstPlayerId;
  for (const Person& person : people) {
    RoleQryRsp& role = world.roles.others.emplace_back(makeRole(id++, person.name, person.job, person.sex));
    grow(role, person.level, person.vip);
    if (!person.online) world.roles.offline.insert(role.roleid());
    if (world.town.others.size() < kWalkers) world.town.others.push_back(walkerOf(role));
  }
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

uint32_t playerIdOf(const RoleQryRsp& other) { return static_cast<uint32_t>(other.roleid() - kRoleIdOffset); }

bool isOnline(const World& world, const RoleQryRsp& role) { return !world.roles.offline.contains(role.roleid()); }

std::vector<const RoleQryRsp*> onlineOthers(const World& world) {
  std::vector<const RoleQryRsp*> online;
  for (const RoleQryRsp& other : world.roles.others) {
    if (isOnline(world, other)) online.push_back(&other);
  }
  return online;
}

}  // namespace practice
