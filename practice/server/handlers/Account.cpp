
/*
 * Answers the requests around signing in and out: the time, registration, two logins and two kinds
 * of logout. What the answers tell comes from the world's clock, account and role list. Both
 * logins compare the request's pass with the one in `world.center` before they tell anything about
 * the account.
 */
#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kPassRefused = 1;

void serverTime(const CltMsg&, World& world, Reply& reply) {
  reply.add().set_servertime(static_cast<uint32_t>(world.now()));
}

// The channel's login: who comes with the center server's pass may enter.
void channelCheck(const CltMsg& request, World& world, Reply& reply) {
  MRWLoginRsp& answer = *reply.add().mutable_mrwloginrsp();
  if (request.msgbody().mrwloginrqst().centerkey() != world.center.passId) {
    answer.set_result(kPassRefused);
    return;
  }
  answer.set_result(0);
  answer.set_playerid(world.account.playerId);
  answer.set_servertime(world.now());
  // Without a role the field stays unset; with several, the first in the list is named.
  if (!world.roles.all.empty()) answer.set_roleid(world.roles.all.front().roleid());
}

void registration(const CltMsg& request, World& world, Reply& reply) {
  world.account.name = request.msgbody().playerreg().username();
  reply.add().mutable_playerreg()->set_reason(0);
}

void login(const CltMsg& request, World& world, Reply& reply) {
  // A wrong pass gets no message here, unlike in `channelCheck`, which answers with a result code.
  if (request.msgbody().playerlogincenter().acceptid() != world.center.passId) return reply.hangUp();
  PlayerLoginRsp& answer = *reply.add().mutable_playerlogin();
  answer.set_username(world.account.name);
  answer.set_sex(1);
  answer.set_mail("");
  answer.set_stat(0);
  answer.set_statstarttime(0);
  answer.set_statendtime(0);
  answer.set_avatarid(0);
  answer.set_registertime(0);
  answer.set_lastlogintime(0);
  for (const RoleQryRsp& role : world.roles.all) answer.add_roleidlist(role.roleid());
  answer.set_uin(world.account.playerId);
  answer.set_servertime(world.now());
}

// The empty body still leaves under the request's own id, so one function serves both logouts.
void logout(const CltMsg&, World&, Reply& reply) { reply.add(); }

}  // namespace

// Without `extern` a const at namespace scope would be visible in this source file alone.
extern const Feature account = {
    .answers =
        {
            {CS_MSG_SERVER_TIME, serverTime},
            {CS_MSG_MRW_LOGIN_VERIFY, channelCheck},
            {CS_MSG_PLAYER_REG, registration},
            {CS_MSG_PLAYER_LOGIN, login},
            {CS_MSG_PLAYER_LOGOUT, logout},
            {CS_MSG_ROLE_LOGOUT, logout},
        },
};

}  // namespace practice::handlers
