#include <algorithm>

#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace practice {

namespace {

void serverList(const CltMsg&, World& world, Reply& reply) { *reply.add().mutable_svrlistrsp() = world.center.servers; }

// Moves up a place a second, and gets the pass at the end.
void wait(World& world, Reply& reply, int milliseconds) {
  reply.add(CS_MSG_WAIT_NO).mutable_waitnorsp()->set_waitno(1 + (milliseconds - 1) / 1000);
  reply.after(std::min(milliseconds, 1000), [milliseconds, turn = world.center.turn](World& then, Reply& later) {
    if (turn != then.center.turn) return;  // has left this queue, or has joined anew behind the others
    if (milliseconds > 1000) return wait(then, later, milliseconds - 1000);
    later.add(CS_MSG_PASS_ID).mutable_pass()->set_passid(then.center.passId);
  });
}

void joinQueue(const CltMsg&, World& world, Reply& reply) {
  ++world.center.turn;
  wait(world, reply, world.center.queueMilliseconds);
}

void leaveQueue(const CltMsg&, World& world, Reply&) { ++world.center.turn; }

}  // namespace

const Handlers centerServer = {
    {CS_MSG_SVR_LIST_RQST, serverList},
    {CS_MSG_CENTER_WAIT, joinQueue},
    {CS_MSG_CENTER_STOP_WAIT, leaveQueue},
};

}  // namespace practice
