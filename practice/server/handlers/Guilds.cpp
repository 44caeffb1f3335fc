/*
 * Keeps the guilds of the world and answers the requests to found, list, join, leave and lead
 * them. All guilds stand in one vector, which allGuilds() fills on first use and which the lookups
 * by name or by member search from the front. A handler first gets its guild, from ownGuild() or,
 * where a position is needed, from ledGuild(); null means that the refusal is already in the reply
 * and the handler just returns. The playing role also carries its position as an attribute, so
 * whatever changes its membership has to end in tellPosition(). Pointers to guilds and members
 * last only until their vector grows or shrinks.
 */
#include "practice/server/handlers/Guilds.h"

#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice {

namespace {

enum Refusal {
  kNoSuchGuild = 0x12001,
  kNameTaken = 0x12002,
  kInAGuild = 0x12003,
  kInNoGuild = 0x12004,
  kGuildFull = 0x12005,
  kNoRight = 0x12006,
  kNoMember = 0x12007,
  kOtherInAGuild = 0x12008,
  kChiefMustStay = 0x12009,
  kHasThatPosition = 0x1200A,
};

// The first of the people is the chief, the second the vice chief. Some of the others stay free, to be invited.
void foundGuilds(World& world, std::vector<Guild>& all) {
  struct Founding {
    const char* name;
    uint32_t level, exp, joinLevel, joinVipLevel;
    const char* notice;
    std::vector<const char*> people;
  };
  // The order counts: the first row becomes the novice guild. Each row gives name, level, exp, the
  // level and VIP level needed to join, notice and people.
  const Founding foundings[] = {
      // clang-format off
      {"新手之家", 1, 120, 1, 0, "", {"云中鹤", "小莲", "小石头", "阿朵"}},
      {"凌霄阁", 6, 5200, 70, 6, "只收高手，非诚勿扰。", {"独孤寒", "上官月"}},
      {"听雨楼", 5, 3900, 20, 0, "每天记得给神树浇水，仙盟之战人人有份。",
       {"燕归来", "慕容雪", "洛青衫", "石惊天", "温如玉", "唐小棠", "韩山客"}},
      {"天涯盟", 4, 2500, 30, 1, "海内存知己，天涯若比邻。", {"楚天阔", "秦小蛮", "铁无心"}},
      {"百花谷", 3, 1400, 10, 0, "花开堪折直须折。", {"花想容", "水云烟", "夏初晴"}},
      {"问剑山庄", 2, 700, 25, 0, "以剑会友。", {"莫问剑", "风不语"}},
      {"醉仙居", 2, 300, 1, 0, "有酒就是朋友。", {"酒中仙", "牛大力"}},
      {"渔樵社", 1, 60, 1, 0, "闲来垂钓碧溪上。", {"江上渔", "采菱"}},
      // clang-format on
  };
  for (const Founding& founding : foundings) {
    Guild& guild = all.emplace_back();
    guild.name = founding.name;
    guild.novice = all.size() == 1;
    guild.level = founding.level;
    guild.exp = founding.exp;
    guild.joinLevel = founding.joinLevel;
    guild.joinVipLevel = founding.joinVipLevel;
    guild.notice = founding.notice;
    for (const char* name : founding.people) {
      // The position follows from how many members are in already: four people get 1, 2, 3 and 3.
      // A name that findOther() doesn't know is left out and the next one moves up, so a guild
      // whose first name is missing still gets a chief.
      const auto position = static_cast<EGuildPosition>(std::min<size_t>(guild.members.size() + 1, 3));
      // Members are kept by role id, not by name; names are looked up again whenever they are
      // shown.
      if (const RoleQryRsp* role = findOther(world, name)) guild.members.push_back({role->roleid(), position});
    }
  }
}

// Membership must be changed before this is called, because the bonuses are worked out from the
// guild the role is in at that moment.
void tellPosition(World& world, Reply& reply, EGuildPosition position) {
  // gain() takes a difference, not the new value: from 3 to 1 it is -2, from 1 to 3 it is 2. The
  // 64-bit signed type lets it go below zero.
  gain(world, reply, ROLE_ATTR_GUILD_POSITION, int64_t{position} - world.role().guildposition());
  updateValues(world, reply);  // the girl pet's bonuses come and go with the guild
}

}  // namespace

// Null when the role is no member. The pointer leads into the member list, so it must not be used
// after someone has been added or removed.
Guild::Member* Guild::find(uint64_t roleId) {
  const auto found = std::ranges::find(members, roleId, &Member::roleId);
  return found == members.end() ? nullptr : &*found;
}

uint32_t Guild::getCapacity() const { return table("Guild.pbd")[level].number("Capacity"); }

// Exp counts from the start of the current level. If a level needs 1000, then 990 + 20 leads to
// the next one with 10 left, and a large amount can pass several levels. At the last row of the
// table the level stays and exp keeps adding up.
void Guild::gainExp(uint32_t amount) {
  const Table& levels = table("Guild.pbd");
  for (exp += amount; levels[level + 1] && exp >= levels[level].number("Exp"); ++level) {
    exp -= levels[level].number("Exp");
  }
}

// Newest first. The caller fills in the empty event it gets back.
GuildEvent& Guild::addEvent() {
  constexpr size_t kKept = 10;
  // The oldest stands at the back and makes room. Testing for equality is enough, as each call
  // adds just one.
  if (events.size() == kKept) events.pop_back();
  return events.emplace_front();
}

std::vector<Guild>& allGuilds(World& world) {
  Guilds& guilds = world.of<Guilds>();
  // The flag is set before the founding starts, so a call from within it would not found
  // everything twice. It is a flag rather than a test for an empty list, so that guilds which have
  // broken up don't come back.
  if (!std::exchange(guilds.founded, true)) foundGuilds(world, guilds.all);
  return guilds.all;
}

Guild* findGuild(World& world, const std::string& name) {
  std::vector<Guild>& all = allGuilds(world);
  const auto found = std::ranges::find(all, name, &Guild::name);
  return found == all.end() ? nullptr : &*found;
}

// The first match will do, because a role is in one guild at most: found(), join() and invite()
// turn down those who already have one.
Guild* guildOf(World& world, uint64_t roleId) {
  for (Guild& guild : allGuilds(world)) {
    if (guild.find(roleId)) return &guild;
  }
  return nullptr;
}

Guild* ownGuild(World& world, Reply& reply) {
  Guild* guild = guildOf(world, world.roles.playing);
  if (!guild) reply.refuse(kInNoGuild);
  return guild;
}

const RoleQryRsp& roleOf(World& world, const Guild::Member& member) {
  // Stands in for a member whose role can't be found, so that lists and events still have a name
  // to show. Being static, it can be returned by reference.
  static const RoleQryRsp deleted = makeRole(0, "无名氏", 1, 1);
  const RoleQryRsp* role = findRole(world, member.roleId);
  return role ? *role : deleted;
}

// Serves both for taking in a new member and for moving one to another position.
void appoint(World& world, Reply& reply, Guild& guild, uint64_t roleId, EGuildPosition position) {
  if (!guild.find(roleId)) guild.members.push_back({roleId});
  // Searched again, since adding a member may have moved the others in memory.
  guild.find(roleId)->position = position;
  // Only the playing role has its attribute updated here; remindOfPosition() sees to a role when
  // it enters.
  if (roleId == world.roles.playing) tellPosition(world, reply, position);
}

}  // namespace practice

namespace practice::handlers {

namespace {

constexpr uint32_t kFoundingLevel = 25;
constexpr uint32_t kFoundingPrice = 100;

// --- describing

std::string chiefOf(World& world, const Guild& guild) {
  const auto chief = std::ranges::find(guild.members, GUILD_POSITION_CHIEF, &Guild::Member::position);
  return chief == guild.members.end() ? "" : roleOf(world, *chief).rolename();
}

// What the own guild and one of the list have in common.
template <class Description>
void describeGuild(World& world, const Guild& guild, Description& description) {
  description.set_type(guild.novice ? GUILD_TYPE_NOVICE : GUILD_TYPE_NORMAL);
  description.set_name(guild.name);
  description.set_chief(chiefOf(world, guild));
  description.set_level(guild.level);
  description.set_membercount(static_cast<uint32_t>(guild.members.size()));
  description.set_capacity(guild.getCapacity());
  description.set_exp(guild.exp);
}

// A template, because the member list and the answers to invite, kick, promote, demote and hand
// over are different messages with the same entries.
template <class Answer>
void describeMembers(World& world, const Guild& guild, Answer& answer) {
  for (const Guild::Member& member : guild.members) {
    const RoleQryRsp& role = roleOf(world, member);
    GuildMemEntry& entry = *answer.add_entry();
    entry.set_name(role.rolename());
    entry.set_position(member.position);
    entry.set_level(role.level());
    entry.set_viplevel(role.viplevel());
    // A job number unknown to the enum is shown as its lowest value instead of being cast as it
    // is.
    entry.set_occ(ERoleOccupation_IsValid(role.job()) ? static_cast<ERoleOccupation>(role.job()) : ERoleOccupation_MIN);
    entry.set_isonline(isOnline(world, role));
    entry.set_sex(role.sex());
  }
}

// Sends the whole member list after a change, so it must be called once the change is made.
template <class Answer>
void describeOperation(World& world, const Guild& guild, const std::string& name, Answer& answer) {
  answer.set_name(name);
  describeMembers(world, guild, answer);
}

void listGuilds(World& world, SelfGuildQryRsp& answer) {
  for (const Guild& guild : allGuilds(world)) {
    GuildListEntry& entry = *answer.add_entry();
    describeGuild(world, guild, entry);
    // The entry holds only the chief's name, so the role is looked up by it; if there is none, the
    // VIP level is 0.
    const RoleQryRsp* chief = findOther(world, entry.chief());
    entry.set_chiefviplevel(chief ? chief->viplevel() : 0);
    entry.set_joinlevel(guild.joinLevel);
    entry.set_joinviplevel(guild.joinVipLevel);
    // The entry is already added, so the count is its own place: the first guild gets 1. Rank is
    // therefore the order in the vector, not a matter of level.
    entry.set_rank(static_cast<uint32_t>(answer.entry_size()));
  }
}

// One request with two answers: a role in a guild gets its details and events, one without gets
// the list of guilds to join.
void query(const CltMsg&, World& world, Reply& reply) {
  SelfGuildQryRsp& answer = *reply.add().mutable_selfguildqry();
  Guild* guild = guildOf(world, world.roles.playing);
  if (!guild) return listGuilds(world, answer);
  // Before anything is described, as waterings add events and exp and may raise the level.
  letOthersWater(world, *guild);
  SelfGuildInfo& info = *answer.mutable_info();
  describeGuild(world, *guild, info);
  info.set_welfare(0);
  info.set_usabletimes(0);
  info.set_notice(guild->notice);
  for (const GuildEvent& event : guild->events) *info.add_event() = event;
}

// Without a name the own guild is meant; nobody is shown another one's.
void members(const CltMsg& request, World& world, Reply& reply) {
  const Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  const GuildMemListQryRqst& wish = request.msgbody().guildmemlistqry();
  if (wish.has_guildname() && wish.guildname() != guild->name) return reply.refuse(kNoSuchGuild);
  describeMembers(world, *guild, *reply.add().mutable_guildmemlistqry());
}

// --- coming and going

void found(const CltMsg& request, World& world, Reply& reply) {
  const GuildCreateRqst& wish = request.msgbody().guildcreate();
  const TableRow& girl = table("Beauty.pbd")[wish.beautyid()];
  if (guildOf(world, world.roles.playing)) return reply.refuse(kInAGuild);
  if (world.role().level() < kFoundingLevel) return reply.refuse(kLevelTooLow);
  if (world.role().viplevel() == 0) return reply.refuse(kVipTooLow);
  if (findGuild(world, wish.guildname())) return reply.refuse(kNameTaken);
  if (!girl) return reply.refuse(kNoSuchGirlPet);
  // The girl pet's gold price comes on top: one of 200 makes 300. Paying comes after all the
  // checks, so a refused founding costs nothing.
  if (!pay(world, reply, ROLE_ATTR_GOLD, kFoundingPrice + girl.number("price_yb"))) return;
  // This may move all the guilds in memory, so no pointer to a guild from before may be used from
  // here on.
  Guild& guild = allGuilds(world).emplace_back();
  guild.name = wish.guildname();
  guild.girlPet.id = girl.id;
  guild.girlPet.owned.insert(girl.id);
  appoint(world, reply, guild, world.roles.playing, GUILD_POSITION_CHIEF);
  reply.add();
}

// Nobody has to agree; the guild's conditions decide. The second guild in the list above wants
// level 70 and VIP level 6, so a role of level 70 with VIP level 5 is refused for its VIP level.
void join(const CltMsg& request, World& world, Reply& reply) {
  Guild* guild = findGuild(world, request.msgbody().guildjoin().guildname());
  if (!guild) return reply.refuse(kNoSuchGuild);
  if (guildOf(world, world.roles.playing)) return reply.refuse(kInAGuild);
  if (world.role().level() < guild->joinLevel) return reply.refuse(kLevelTooLow);
  if (world.role().viplevel() < guild->joinVipLevel) return reply.refuse(kVipTooLow);
  if (guild->members.size() >= guild->getCapacity()) return reply.refuse(kGuildFull);
  appoint(world, reply, *guild, world.roles.playing, GUILD_POSITION_MEMBER);
  reply.add();
}

// The id is taken by value on purpose: kick() passes it out of the very member that is removed,
// and a reference would change while the list closes up.
void dismiss(Guild& guild, uint64_t roleId) {
  std::erase_if(guild.members, [roleId](const Guild::Member& member) { return member.roleId == roleId; });
}

// The last one takes the guild along.
void leave(const CltMsg&, World& world, Reply& reply) {
  Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  const bool leads = guild->find(world.roles.playing)->position == GUILD_POSITION_CHIEF;
  // A chief with others in the guild has to use handOver() first; alone, the chief may go.
  if (leads && guild->members.size() > 1) return reply.refuse(kChiefMustStay);
  dismiss(*guild, world.roles.playing);
  // Removes every guild without members, not just this one. The guild pointer must not be used
  // after this.
  std::erase_if(allGuilds(world), [](const Guild& each) { return each.members.empty(); });
  // After the dismissal, so that the girl pet's bonuses are already gone when the values are
  // worked out.
  tellPosition(world, reply, GUILD_POSITION_NONE);
  reply.add();
}

// --- leading. A lower number is a higher position.

// The own guild when the role has at least that position there; else null, and the request has been refused.
Guild* ledGuild(World& world, Reply& reply, EGuildPosition least) {
  Guild* guild = ownGuild(world, reply);
  // With the vice chief as the least position, 1 and 2 pass and 3 is refused. A null guild goes
  // back as it is, since ownGuild() has refused already and a second refusal would be one too
  // many.
  if (!guild || guild->find(world.roles.playing)->position <= least) return guild;
  reply.refuse(kNoRight);
  return nullptr;
}

// The member of that name when the role stands above it; else null, and the request has been refused.
Guild::Member* subordinate(World& world, Reply& reply, Guild* guild, const std::string& name) {
  // Lets callers hand on the result of ledGuild() unchecked.
  if (!guild) return nullptr;
  const RoleQryRsp* role = findOther(world, name);
  Guild::Member* member = role ? guild->find(role->roleid()) : nullptr;
  // Strictly above: a vice chief can remove a plain member, but not another vice chief, and nobody
  // can act on themselves, as equal positions fail.
  if (member && member->position > guild->find(world.roles.playing)->position) return member;
  reply.refuse(member ? kNoRight : kNoMember);
  return nullptr;
}

void setNotice(const CltMsg& request, World& world, Reply& reply) {
  Guild* guild = ledGuild(world, reply, GUILD_POSITION_VICE_CHIEF);
  if (!guild) return;
  guild->notice = request.msgbody().guildnoticemodify().newnotice();
  reply.add();
}

// These conditions bind those who join by themselves; invite() doesn't look at them.
void setConditions(const CltMsg& request, World& world, Reply& reply) {
  Guild* guild = ledGuild(world, reply, GUILD_POSITION_CHIEF);
  if (!guild) return;
  guild->joinLevel = request.msgbody().guildjoincondmodify().joinlevel();
  guild->joinVipLevel = request.msgbody().guildjoincondmodify().joinviplevel();
  reply.add();
}

void invite(const CltMsg& request, World& world, Reply& reply) {
  Guild* guild = ledGuild(world, reply, GUILD_POSITION_VICE_CHIEF);
  if (!guild) return;
  const RoleQryRsp* other = findOther(world, request.msgbody().guildmeminvite().name());
  if (!other) return reply.refuse(kNoSuchRole);
  if (guildOf(world, other->roleid())) return reply.refuse(kOtherInAGuild);
  if (!isOnline(world, *other)) return reply.refuse(kOffline);
  if (guild->members.size() >= guild->getCapacity()) return reply.refuse(kGuildFull);
  // The invited role is a member at once, without being asked.
  appoint(world, reply, *guild, other->roleid(), GUILD_POSITION_MEMBER);
  describeOperation(world, *guild, other->rolename(), *reply.add().mutable_guildmeminvite());
}

void kick(const CltMsg& request, World& world, Reply& reply) {
  const std::string& name = request.msgbody().guildmemkick().name();
  Guild* guild = ledGuild(world, reply, GUILD_POSITION_VICE_CHIEF);
  const Guild::Member* member = subordinate(world, reply, guild, name);
  if (!member) return;
  // The member pointer is of no use after this, so the answer takes the name from the request.
  dismiss(*guild, member->roleId);
  describeOperation(world, *guild, name, *reply.add().mutable_guildmemkick());
}

// The chief gives a member another position. Null when the request has been refused.
Guild* reappoint(World& world, Reply& reply, const std::string& name, EGuildPosition position) {
  Guild* guild = ledGuild(world, reply, GUILD_POSITION_CHIEF);
  Guild::Member* member = subordinate(world, reply, guild, name);
  if (!member) return nullptr;
  // Sets the position and compares the old one in one step. Promoting a vice chief finds 2 where 2
  // was wanted; nothing has really changed then, and the request is refused.
  if (std::exchange(member->position, position) != position) return guild;
  reply.refuse(kHasThatPosition);
  return nullptr;
}

void promote(const CltMsg& request, World& world, Reply& reply) {
  const std::string& name = request.msgbody().guildmempromotion().name();
  const Guild* guild = reappoint(world, reply, name, GUILD_POSITION_VICE_CHIEF);
  if (guild) describeOperation(world, *guild, name, *reply.add().mutable_guildmempromotion());
}

void demote(const CltMsg& request, World& world, Reply& reply) {
  const std::string& name = request.msgbody().guildmemdemotion().name();
  const Guild* guild = reappoint(world, reply, name, GUILD_POSITION_MEMBER);
  if (guild) describeOperation(world, *guild, name, *reply.add().mutable_guildmemdemotion());
}

// reappoint() has to come first, as it demands that the playing role is still chief. For a moment
// there are two chiefs, until the old one steps down to plain member, not to vice chief.
void handOver(const CltMsg& request, World& world, Reply& reply) {
  const std::string& name = request.msgbody().guildchiefabdicate().name();
  Guild* guild = reappoint(world, reply, name, GUILD_POSITION_CHIEF);
  if (!guild) return;
  appoint(world, reply, *guild, world.roles.playing, GUILD_POSITION_MEMBER);
  describeOperation(world, *guild, name, *reply.add().mutable_guildchiefabdicate());
}

void remindOfPosition(World& world, Reply& reply) {
  Guild* guild = guildOf(world, world.roles.playing);
  if (guild) tellPosition(world, reply, guild->find(world.roles.playing)->position);
}

}  // namespace

// The handlers are hidden in the unnamed namespace, so this table is the way to reach them: a new
// one needs its line here. Without extern the constant would be visible in this file only.
extern const Feature guilds = {
    .answers =
        {
            {CS_MSG_SELF_GUILD_QRY, query},
            {CS_MSG_GUILD_MEM_LIST_QRY, members},
            {CS_MSG_GUILD_CREATE, found},
            {CS_MSG_GUILD_JOIN, join},
            {CS_MSG_GUILD_QUIT, leave},
            {CS_MSG_GUILD_NOTICE_MODIFY, setNotice},
            {CS_MSG_GUILD_JOIN_COND_MODIFY, setConditions},
            {CS_MSG_GUILD_MEM_INVITE, invite},
            {CS_MSG_GUILD_MEM_KICK, kick},
            {CS_MSG_GUILD_MEM_PROMOTION, promote},
            {CS_MSG_GUILD_MEM_DEMOTION, demote},
            {CS_MSG_GUILD_CHIEF_ABDICATE, handOver},
        },
    .entered = remindOfPosition,
};

}  // namespace practice::handlers
