#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int levelTooLow = 0x13001;
constexpr int notTwiceADay = 0x14001;

uint32_t levelOfPlayer(World& world) {
  const RoleQryRsp* role = world.roles.find(world.roles.playing);
  return role ? role->viplevel() : 0;
}

void useCounts(const CltMsg&, World& world, Reply& reply) {
  *reply.add().mutable_roleusecountinfo() = world.today().used;
}

void dailyReward(const CltMsg&, World& world, Reply& reply) {
  if (levelOfPlayer(world) == 0) return reply.refuse(levelTooLow);
  if (world.today().vipRewardTaken) return reply.refuse(notTwiceADay);
  world.today().vipRewardTaken = true;
  reply.add();
}

void isDailyRewardTaken(const CltMsg&, World& world, Reply& reply) {
  reply.add().set_vipdailyitem(world.today().vipRewardTaken);
}

void onceReward(const CltMsg&, World& world, Reply& reply) {
  if (levelOfPlayer(world) <= world.today().vipRewardLevel) return reply.refuse(levelTooLow);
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
