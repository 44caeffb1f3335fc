#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace practice {

namespace {

void serverList(const CltMsg&, World& world, Reply& reply) { *reply.add().mutable_svrlistrsp() = world.center.servers; }

// One place in the queue, then the pass.
void joinQueue(const CltMsg&, World& world, Reply& reply) {
  reply.add(CS_MSG_WAIT_NO).mutable_waitnorsp()->set_waitno(1);
  reply.after(world.center.queueMilliseconds, [](World& then, Reply& later) {
    later.add(CS_MSG_PASS_ID).mutable_pass()->set_passid(then.center.passId);
  });
}

void leaveQueue(const CltMsg&, World&, Reply&) {}  // the pass comes all the same; the game no longer waits for it

}  // namespace

const Handlers centerServer = {
    {CS_MSG_SVR_LIST_RQST, serverList},
    {CS_MSG_CENTER_WAIT, joinQueue},
    {CS_MSG_CENTER_STOP_WAIT, leaveQueue},
};

}  // namespace practice
