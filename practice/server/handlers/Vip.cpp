/*
 * Hands out the rewards of VIP levels, one kind daily and one kind once, and reports the day's use
 * counts. Both kinds come from the role's row in "vip_config.pbd" through giveRewards, and what
 * has been had is kept in Rewarded as a level, which the state queries read. A claim is marked
 * only after the goods were given, so a failed one can be repeated.
 */
#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

// The VIP levels whose rewards the role has had. A higher level has its own daily one, on the same day.
struct Rewarded {
  // 0 while nothing has been taken since the day began.
  uint32_t today = 0;
  uint32_t once = 0;
};

bool hasDailyReward(World& world) {
  const uint32_t level = world.ofRole<Rewarded>().today;
  // After the reward of level 3, a role still at 3 has had it, but at 4 the test 3 >= 4 fails and
  // it may claim again. Level 0 is ruled out first, since 0 >= 0 would hold.
  return level > 0 && level >= world.role().viplevel();
}

// `kind` begins the names of the columns: "Daily" or "Onece".
bool giveRewards(World& world, Reply& reply, const std::string& kind) {
  const TableRow& level = table("vip_config.pbd")[world.role().viplevel()];
  Awards awards;
  // The columns are numbered from 1, and the first count of 0 ends the list.
  for (size_t n = 1; level.number(kind + "Count", n) > 0; ++n) {
    awards.push_back({level.number(kind + "Type", n), level.number(kind + "ID", n), level.number(kind + "Count", n)});
  }
  return give(world, reply, awards);
}

void counts(const CltMsg&, World& world, Reply& reply) { *reply.add().mutable_roleusecountinfo() = world.today().used; }

void dailyReward(const CltMsg&, World& world, Reply& reply) {
  if (world.role().viplevel() == 0) return reply.refuse(kVipTooLow);
  if (hasDailyReward(world)) return reply.refuse(kNoTimesLeft);
  if (!giveRewards(world, reply, "Daily")) return;
  world.ofRole<Rewarded>().today = world.role().viplevel();
  reply.add();
}

void dailyRewardState(const CltMsg&, World& world, Reply& reply) {
  reply.add().set_vipdailyitem(hasDailyReward(world));
}

void onceReward(const CltMsg&, World& world, Reply& reply) {
  // This also refuses a role without VIP, as both numbers are then 0.
  if (world.role().viplevel() <= world.ofRole<Rewarded>().once) return reply.refuse(kVipTooLow);
  if (!giveRewards(world, reply, "Onece")) return;
  world.ofRole<Rewarded>().once = world.role().viplevel();
  reply.add();
}

void onceRewardLevel(const CltMsg&, World& world, Reply& reply) {
  reply.add().set_viponeceitem(world.ofRole<Rewarded>().once);
}

// The mark of the one-time reward stays, or it could be claimed daily.
void beginDay(World& world, Reply&) { world.ofRole<Rewarded>().today = 0; }

}  // namespace

extern const Feature vip = {
    .answers =
        {
            {CS_MSG_ROLE_USE_COUNT_INFO, counts},
            {CS_MSG_VIP_EVERY_REWARD, dailyReward},
            {CS_MSG_VIP_EVERY_REWARD_FLAG, dailyRewardState},
            {CS_MSG_VIP_ONCE_REWARD, onceReward},
            {CS_MSG_VIP_ONCE_RECV_LEV, onceRewardLevel},
        },
    .newDay = beginDay,
};

}  // namespace practice::handlers
