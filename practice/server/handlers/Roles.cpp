/*
 * Looks roles up, proposes names, creates and removes roles, and lets one of them enter the game.
 * enterGame sets world.roles.playing, the id that other handlers take for the player's, before it
 * announces the entry. Apart from the requests, a new role gets its creation time here, from which
 * Recharge.cpp reckons the time left for its offer, and an advanced role gets its level and means.
 */
#include <algorithm>
#include <array>

#include "practice/server/Feature.h"
#include "practice/server/Refusals.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

void query(const CltMsg& request, World& world, Reply& reply) {
  const uint64_t id = request.msgbody().roleqry().roleid();
  // The roles come first; only an id that isn't among them is looked for among the player's own
  // units.
  const RoleQryRsp* role = world.roles.find(id) ? world.roles.find(id) : world.findOwnUnit(id);
  if (!role) return reply.refuse(kNoSuchRole);
  *reply.add().mutable_roleqry() = *role;
}

void randomName(const CltMsg& request, World&, Reply& reply) {
  // Both lists need the same length, or the choice between them below would not compile.
  static constexpr std::array men = {"萧行云", "陆惊鸿", "沈孤舟", "顾长风", "叶知秋"};
  static constexpr std::array women = {"苏晚晴", "林素衣", "柳如眉", "白芷若", "江疏影"};
  // One counter for both lists, kept between requests: at 6 it gives 6 % 5 = 1, the second name of
  // whichever list is asked for.
  static size_t next = 0;
  const auto& names = request.msgbody().rolenamegenerate().sex() == 2 ? women : men;
  reply.add().mutable_rolenamegenerate()->set_name(names[next++ % names.size()]);
}

void create(const CltMsg& request, World& world, Reply& reply) {
  const RoleCreateRqst& wish = request.msgbody().rolecreate();
  reply.add().mutable_rolecreate()->set_roleid(addRole(world, wish.rolename(), wish.job(), wish.sex()));
}

void remove(const CltMsg& request, World& world, Reply& reply) {
  const uint64_t id = request.msgbody().roleremove().roleid();
  // An unknown id removes nothing and is answered all the same.
  std::erase_if(world.roles.all, [id](const RoleQryRsp& role) { return role.roleid() == id; });
  reply.add().mutable_roleremove()->set_roleid(id);
}

void enterGame(const CltMsg& request, World& world, Reply& reply) {
  const uint64_t id = request.msgbody().rolelogin().roleid();
  if (!world.roles.find(id)) return reply.refuse(kNoSuchRole);
  // Has to come before announceEntry, so that the features told of the entry work on this role.
  world.roles.playing = id;
  RoleLoginRsp& answer = *reply.add().mutable_rolelogin();
  answer.set_reason(0);
  *answer.mutable_position() = world.start();
  announceEntry(world, reply);
}

void advance(World& world) {
  RoleQryRsp& role = world.role();
  role.set_level(60);
  role.set_exp(90'000);
  role.set_gold(20'000);
  role.set_copper(3'000'000);
  role.set_yueli(50'000);
  role.set_potential(50'000);
  role.set_tili(150);
  role.set_viplevel(5);
}

}  // namespace

extern const Feature roles = {
    .answers =
        {
            {CS_MSG_QRY_ROLE, query},
            {CS_MSG_ROLE_NAME_GENERATE, randomName},
            {CS_MSG_ROLE_CREATE, create},
            {CS_MSG_ROLE_REMOVE, remove},
            {CS_MSG_ROLE_LOGIN, enterGame},
        },
    .created = [](World& world) { world.role().set_createtime(static_cast<uint32_t>(world.now())); },
    .advanced = advance,
};

}  // namespace practice::handlers
