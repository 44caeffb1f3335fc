/*
 * Sends a request to leave and keeps in lateUntil_ how long its answer may still arrive after the
 * player was let out: ask sets it with the second request, askUnseen with the first, and
 * takeLateAnswer spends it.
 */
#include "module/team/Leaving.h"

#include <utility>

#include "Hub.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "module/common/panel/Patience.h"
#include "module/team/QNRoomMgr.h"

using namespace Quen::Msg;

namespace {

constexpr int64_t kLatest = 15'000;  // milliseconds after the last request

}  // namespace

void Leaving::ask(int msgId, CltMsg request, engine::Node* screen, engine::Callback<> leave) {
  lateUntil_ = 0;
  Quen::sendMsg(request, msgId);
  patience::leaveAnyway(screen, [=, this]() mutable {
    Quen::sendMsg(request, msgId);
    lateUntil_ = engine::clock::milliseconds() + kLatest;
    leave();
  });
}

void Leaving::askUnseen(int msgId, CltMsg request, engine::Node* scene) {
  Quen::sendMsg(request, msgId);
  lateUntil_ = engine::clock::milliseconds() + kLatest;
  patience::leaveAnyway(scene, [=, this]() mutable {
    // Zero means that the answer was taken or the wait dropped, so nothing is asked again.
    if (lateUntil_ != 0 && isOver(msgId)) Quen::sendMsg(request, msgId);
  });
}

// The deadline is cleared even when it has passed: at 20,000 ms one of 15,000 gives false and is
// gone.
bool Leaving::takeLateAnswer() { return std::exchange(lateUntil_, 0) > engine::clock::milliseconds(); }

bool Leaving::isOver(int msgId) {
  const QNRoomMgr* rooms = hub().getRoomMgr();
  const bool isWayOut =
      msgId == CS_MSG_LEAVE_ROOM || msgId == CS_MSG_LEAVE_MULTI_COPY || msgId == CS_MSG_LEAVE_GUILD_BATTLE;
  return isWayOut && (!rooms || rooms->getOwnSlot() == QNRoomMgr::kSlots);
}
