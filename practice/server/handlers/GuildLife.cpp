// What members do for their guild: they water its tree and keep its girl pet company.

#include <algorithm>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Guilds.h"

using namespace Quen::Msg;

namespace practice {

namespace {

// The codes go on after those in Guilds.cpp, which end at 0x1200A. Both enums are called Refusal,
// which works only because each sits in an unnamed namespace.
enum Refusal {
  kOwnedAlready = 0x1200C,
  kNotOwned = 0x1200D,
  kHighestLevel = 0x1200E,
  kTooSoon = 0x1200F,
  kRipe = 0x12010,
  kNotRipe = 0x12011,
  kRewardTaken = 0x12012,
};

constexpr uint32_t kWateringGift = 625001;  // award lists
constexpr uint32_t kTreeReward = 625002;
constexpr uint32_t kGrowth = 10;          // of one watering
constexpr uint32_t kGuildExp = 20;        // of a watering or an interaction
constexpr int64_t kBetweenOthers = 25;    // seconds from one's watering to the next one's
constexpr int64_t kUntilNewTree = 120;    // seconds after the reward
constexpr uint32_t kFreeInteraction = 1;  // of three

// One for each role.
struct Care {
  int64_t watered = 0;  // moments
  int64_t rewarded = 0;
  // Counted down by interact() and put back to 5 by beginDay().
  uint32_t freeTimes = 5;
};

bool isRipe(const Guild& guild) { return guild.tree.growth >= globalParam("MaxGuildTreeGrowth"); }

// A template because the water event and the girl pet event are different message types with the
// same setters. The moment is passed in, since the waterings of others are dated in the past.
template <class Event>
void sign(World& world, const Guild::Member& member, int64_t moment, Event& event) {
  event.set_time(static_cast<uint32_t>(moment));
  event.set_rolename(roleOf(world, member).rolename());
  event.set_position(member.position);
  event.set_guildexpgain(kGuildExp);
}

// Changes only what belongs to the guild. The gift is merely described in the event; water() hands
// it to the playing role, so the waterings of others bring nobody any items.
void waterTree(World& world, Guild& guild, const Guild::Member& member, int64_t moment) {
  guild.tree.growth = std::min(guild.tree.growth + kGrowth, globalParam("MaxGuildTreeGrowth"));
  guild.gainExp(kGuildExp);
  GuildWaterEvent& event = *guild.addEvent().mutable_waterevent();
  sign(world, member, moment, event);
  event.set_growthgain(kGrowth);
  describe(awardsOfList(kWateringGift), *event.mutable_itemreward());
}

}  // namespace

// Makes up for the waterings of other members that fell due since the last call, so it has to run
// before growth or events are shown. Works without a timer: tendedUntil holds the moment up to
// which the others' waterings are settled, and each round moves it on by 25 seconds.
void letOthersWater(World& world, Guild& guild) {
  std::vector<Guild::Member> helpers;
  for (const Guild::Member& member : guild.members) {
    const RoleQryRsp* other = findOther(world, member.roleId);
    if (other && isOnline(world, *other)) helpers.push_back(member);
  }
  int64_t& until = guild.tree.tendedUntil;
  // With now = 1000 this starts at 920, and the loop waters at 945, 970 and 995. The next one is
  // due at 1020.
  if (until == 0) until = world.now() - 3 * kBetweenOthers - 5;  // so that a newcomer finds something going on
  while (!helpers.empty() && !isRipe(guild) && until + kBetweenOthers <= world.now()) {
    until += kBetweenOthers;
    // Growth picks the helper, so they take turns: with 3 helpers and growth 40, 4 % 3 gives the
    // second, and at 50 the third. The loop's test for an empty list also keeps this from dividing
    // by zero.
    waterTree(world, guild, helpers[guild.tree.growth / kGrowth % helpers.size()], until);
  }
  // Time with nobody online or with a ripe tree must not pile up, or it would be made up for in
  // one burst as soon as watering can go on.
  if (helpers.empty() || isRipe(guild)) until = world.now();
}

}  // namespace practice

namespace practice::handlers {

namespace {

// --- the tree

void lookAtTree(const CltMsg&, World& world, Reply& reply) {
  Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  const Care& care = world.ofRole<Care>();
  // A new tree starts for the whole guild once a member who took the reward looks at it 120
  // seconds later or more. The set of rewarded roles goes with the old tree, so the reward can be
  // earned again.
  if (guild->tree.rewarded.contains(world.roles.playing) && world.now() >= care.rewarded + kUntilNewTree) {
    guild->tree = {};
  }
  letOthersWater(world, *guild);
  GuildTreeQryRsp& answer = *reply.add().mutable_guildtreeqry();
  answer.set_growth(guild->tree.growth);
  answer.set_hasrewarded(guild->tree.rewarded.contains(world.roles.playing));
  answer.set_lastwatertime(static_cast<uint32_t>(care.watered));
}

// The game's countdown goes by whole seconds, and may end one early.
void water(const CltMsg&, World& world, Reply& reply) {
  Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  Care& care = world.ofRole<Care>();
  if (isRipe(*guild)) return reply.refuse(kRipe);
  // With a wait of 60 seconds and a watering at 1000, a request at 1058 is refused and one at 1059
  // goes through.
  if (world.now() + 1 < care.watered + globalParam("GuildWaterCdSeconds")) return reply.refuse(kTooSoon);
  const Awards gift = awardsOfList(kWateringGift);
  // The wait starts only after the gift has been given, so a failed gift doesn't cost the role its
  // turn.
  if (!give(world, reply, gift)) return;
  care.watered = world.now();
  // The others come first, so that their earlier moments lie behind the role's own event in the
  // list, which has the newest in front. They may fill the tree here; waterTree() then holds
  // growth at the maximum.
  letOthersWater(world, *guild);
  waterTree(world, *guild, *guild->find(world.roles.playing), world.now());
  GuildTreeWaterRsp& answer = *reply.add().mutable_guildtreewater();
  answer.set_growth(guild->tree.growth);
  answer.set_guildexpreward(kGuildExp);
  answer.set_lastwatertime(static_cast<uint32_t>(care.watered));
  describe(gift, *answer.mutable_itemreward());
}

// Ripeness stays until the tree is replaced, so every member can take the reward once. The set of
// rewarded roles stops a second try, and the moment noted in Care starts the 120 seconds that
// lookAtTree() waits for.
void takeReward(const CltMsg&, World& world, Reply& reply) {
  Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  if (!isRipe(*guild)) return reply.refuse(kNotRipe);
  if (guild->tree.rewarded.contains(world.roles.playing)) return reply.refuse(kRewardTaken);
  const Awards reward = awardsOfList(kTreeReward);
  if (!give(world, reply, reward)) return;
  guild->tree.rewarded.insert(world.roles.playing);
  world.ofRole<Care>().rewarded = world.now();
  describe(reward, *reply.add().mutable_guildtreerewardget()->mutable_itemreward());
}

// --- the girl pet

void lookAtGirlPet(const CltMsg&, World& world, Reply& reply) {
  const Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  GuildBeautyQryRsp& answer = *reply.add().mutable_guildbeautyqry();
  answer.set_level(guild->girlPet.level);
  answer.set_exp(guild->girlPet.exp);
  answer.set_avatarid(guild->girlPet.id);
  for (const uint32_t id : guild->girlPet.owned) answer.add_ownedavatarid(id);
  answer.set_usableqinjintimes(world.ofRole<Care>().freeTimes);
}

void buy(const CltMsg& request, World& world, Reply& reply) {
  Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  const TableRow& girl = table("Beauty.pbd")[request.msgbody().guildbeautybuy().beautyid()];
  if (!girl) return reply.refuse(kNoSuchGirlPet);
  if (guild->girlPet.owned.contains(girl.id)) return reply.refuse(kOwnedAlready);
  // A copper price, where there is one, goes before the gold price. Payment is the last check, so
  // a refused purchase changes nothing.
  const uint32_t copper = girl.number("price_tb");
  if (!pay(world, reply, copper ? ROLE_ATTR_COPPER : ROLE_ATTR_GOLD, copper ? copper : girl.number("price_yb"))) return;
  guild->girlPet.owned.insert(girl.id);
  guild->girlPet.id = girl.id;
  reply.add().mutable_guildbeautybuy()->set_beautyid(girl.id);
}

void change(const CltMsg& request, World& world, Reply& reply) {
  Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  const uint32_t id = request.msgbody().guildbeautychange().beautyid();
  if (!guild->girlPet.owned.contains(id)) return reply.refuse(kNotOwned);
  guild->girlPet.id = id;
  reply.add().mutable_guildbeautychange()->set_beautyid(id);
}

// Exp counts from the start of the current level. If level 3 needs 100, then 90 + 30 leads to
// level 4 with 20 left. The cost is taken off before the level goes up, so both lookups in a round
// use the same row. Without a next row the level stays and exp just adds up.
void grow(Guild::GirlPet& girl, uint32_t amount) {
  const Table& levels = table("BeautyEffect.pbd");
  for (girl.exp += amount; levels[girl.level + 1] && girl.exp >= levels[girl.level].number("exp"); ++girl.level) {
    girl.exp -= levels[girl.level].number("exp");
  }
}

void interact(const CltMsg& request, World& world, Reply& reply) {
  Guild* guild = ownGuild(world, reply);
  if (!guild) return;
  const uint32_t type = request.msgbody().guildbeautyinteract().type();
  const TableRow& girl = table("Beauty.pbd")[guild->girlPet.id];
  const uint32_t feeling = girl.number("feelin_", type);
  const uint32_t copper = girl.number("copper_", type);
  uint32_t& freeTimes = world.ofRole<Care>().freeTimes;
  // The type comes straight from the request, and this is the one test that turns down a type
  // without feeling.
  if (feeling == 0) return reply.refuse(kNoSuchGirlPet);
  if (!table("BeautyEffect.pbd")[guild->girlPet.level + 1]) return reply.refuse(kHighestLevel);
  if (type == kFreeInteraction && freeTimes == 0) return reply.refuse(kNoTimesLeft);
  if (!pay(world, reply, ROLE_ATTR_GOLD, girl.number("love_", type))) return;
  // Taken off only after payment succeeded. The test for zero above keeps this unsigned count from
  // wrapping round.
  if (type == kFreeInteraction) --freeTimes;
  gain(world, reply, ROLE_ATTR_COPPER, copper);
  grow(guild->girlPet, feeling);
  // Has to follow grow(), because addValues() reads the level that may just have risen.
  updateValues(world, reply);
  guild->gainExp(kGuildExp);

  GuildBeautyEvent& event = *guild->addEvent().mutable_beautyevent();
  sign(world, *guild->find(world.roles.playing), world.now(), event);
  event.set_type(type);
  event.set_beautyexpgain(feeling);
  event.set_coppergain(copper);
  GuildBeautyInteractRsp& answer = *reply.add().mutable_guildbeautyinteract();
  answer.set_type(type);
  answer.set_coppergain(copper);
  answer.set_guildexpgain(kGuildExp);
  answer.set_expgain(feeling);
  answer.set_exp(guild->girlPet.exp);
  answer.set_level(guild->girlPet.level);
  answer.set_usableqinjintimes(freeTimes);
}

// Every member gains what her level gives.
void addValues(World& world, uint64_t unitId, Values& values) {
  constexpr size_t kBonuses = 4;
  // Only the playing role gets the bonuses; for any other unit the guild stays null.
  const Guild* guild = unitId == world.roles.playing ? guildOf(world, unitId) : nullptr;
  if (!guild) return;
  const TableRow& level = table("BeautyEffect.pbd")[guild->girlPet.level];
  for (size_t n = 1; n <= kBonuses; ++n) values[level.number("type_attr", n)] += level.number("value_attr", n);
}

// Watering is possible at once and the free times are full again. The moment of the reward is
// kept: at zero, the 120 seconds would count as over and lookAtTree() would replace the tree too
// early.
void beginDay(World& world, Reply&) { world.ofRole<Care>() = {.rewarded = world.ofRole<Care>().rewarded}; }

}  // namespace

extern const Feature guildLife = {
    .answers =
        {
            {CS_MSG_GUILD_TREE_QRY, lookAtTree},
            {CS_MSG_GUILD_TREE_WATER, water},
            {CS_MSG_GUILD_TREE_REWARD_GET, takeReward},
            {CS_MSG_GUILD_BEAUTY_QRY, lookAtGirlPet},
            {CS_MSG_GUILD_BEAUTY_BUY, buy},
            {CS_MSG_GUILD_BEAUTY_CHANGE, change},
            {CS_MSG_GUILD_BEAUTY_INTERACT, interact},
        },
    .newDay = beginDay,
    .adds = addValues,
};

}  // namespace practice::handlers
