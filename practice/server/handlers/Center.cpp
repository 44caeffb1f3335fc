#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace practice {

namespace {

void serverList(const CltMsg&, World& world, Reply& reply) { *reply.add().mutable_svrlistrsp() = world.center.servers; }

// Moves up a place a second, and gets the pass at the end.
void wait(World& world, Reply& reply, int turn, int milliseconds) {
  if (turn != world.center.turn) return;  // has left this queue, or has joined anew behind the others
  reply.add(CS_MSG_WAIT_NO).mutable_waitnorsp()->set_waitno(1 + milliseconds / 1000);
  if (milliseconds > 1000) {
    return reply.after(1000, [=](World& then, Reply& later) { wait(then, later, turn, milliseconds - 1000); });
  }
  reply.after(milliseconds, [turn](World& then, Reply& later) {
    if (turn == then.center.turn) later.add(CS_MSG_PASS_ID).mutable_pass()->set_passid(then.center.passId);
  });
}

void joinQueue(const CltMsg&, World& world, Reply& reply) {
  wait(world, reply, ++world.center.turn, world.center.queueMilliseconds);
}

void leaveQueue(const CltMsg&, World& world, Reply&) { ++world.center.turn; }

}  // namespace

const Handlers centerServer = {
    {CS_MSG_SVR_LIST_RQST, serverList},
    {CS_MSG_CENTER_WAIT, joinQueue},
    {CS_MSG_CENTER_STOP_WAIT, leaveQueue},
};

}  // namespace practice
