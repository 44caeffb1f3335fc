#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

uint32_t levelOfPlayer(World& world) {
  const RoleQryRsp* role = world.roles.find(world.roles.playing);
  return role ? role->viplevel() : 0;
}

// The level whose daily reward the role has had: a higher one has its own, on the same day.
struct DailyReward {
  uint32_t level = 0;
};

bool hasDailyReward(World& world) {
  return world.today().vipRewardTaken && world.ofRole<DailyReward>().level >= levelOfPlayer(world);
}

// `kind` begins the names of the columns: "Daily" or "Onece".
bool giveRewards(World& world, Reply& reply, const std::string& kind) {
  const TableRow& level = table("vip_config.pbd")[levelOfPlayer(world)];
  Awards awards;
  for (size_t n = 1; level.number(kind + "Count", n) > 0; ++n) {
    awards.push_back({level.number(kind + "Type", n), level.number(kind + "ID", n), level.number(kind + "Count", n)});
  }
  return give(world, reply, awards);
}

void useCounts(const CltMsg&, World& world, Reply& reply) {
  *reply.add().mutable_roleusecountinfo() = world.today().used;
}

void dailyReward(const CltMsg&, World& world, Reply& reply) {
  if (levelOfPlayer(world) == 0) return reply.refuse(kVipTooLow);
  if (hasDailyReward(world)) return reply.refuse(kNoTimesLeft);
  if (!giveRewards(world, reply, "Daily")) return;
  world.ofRole<DailyReward>().level = levelOfPlayer(world);
  world.today().vipRewardTaken = true;
  reply.add();
}

void isDailyRewardTaken(const CltMsg&, World& world, Reply& reply) {
  reply.add().set_vipdailyitem(hasDailyReward(world));
}

void onceReward(const CltMsg&, World& world, Reply& reply) {
  if (levelOfPlayer(world) <= world.today().vipRewardLevel) return reply.refuse(kVipTooLow);
  if (!giveRewards(world, reply, "Onece")) return;
  world.today().vipRewardLevel = levelOfPlayer(world);
  reply.add();
}

void onceRewardLevel(const CltMsg&, World& world, Reply& reply) {
  reply.add().set_viponeceitem(world.today().vipRewardLevel);
}

}  // namespace

extern const Feature vip = {
    .answers =
        {
            {CS_MSG_ROLE_USE_COUNT_INFO, useCounts},
            {CS_MSG_VIP_EVERY_REWARD, dailyReward},
            {CS_MSG_VIP_EVERY_REWARD_FLAG, isDailyRewardTaken},
            {CS_MSG_VIP_ONCE_REWARD, onceReward},
            {CS_MSG_VIP_ONCE_RECV_LEV, onceRewardLevel},
        },
};

}  // namespace practice::handlers
