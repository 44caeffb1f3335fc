/*
 * Sends the requests of the world boss event and takes in the answers. A state answer updates the
 * phase, then the HUD's icon and the event's map if they are there. A bonus answer updates the
 * percentage and posts `kBonusChanged`.
 */
#include "module/battle/worldBoss/QNWorldBossManager.h"

#include <utility>

#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/common/hud/QNMenuItemIconCtrl.h"

using namespace Quen::Msg;

bool QNWorldBossManager::canBeEntered() const {
  return state_ != WORLD_BOSS_STATE_CLOSED && state_ != WORLD_BOSS_STATE_OVER;
}

void QNWorldBossManager::reqWorldBossInfo() { Quen::JustSendTheMsg(CS_MSG_BOSS_STATE_QRY); }

void QNWorldBossManager::reqAttackBuf(BonusRequest type) {
  // A request made while another is pending is dropped, so `lastRequest_` still names the one that
  // the coming answer belongs to.
  if (Quen::isPending(CS_MSG_BOSS_ADD_ATTACK)) return;
  lastRequest_ = type;
  CltMsg request;
  request.mutable_msgbody()->mutable_bossaddattackrqst()->set_reqtype(type);
  Quen::sendMsg(request, CS_MSG_BOSS_ADD_ATTACK);
}

void QNWorldBossManager::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  if (message.getMsgId() == CS_MSG_BOSS_STATE_QRY && body.has_bossstateqry()) takeState(body.bossstateqry());
  if (message.getMsgId() == CS_MSG_BOSS_ADD_ATTACK && body.has_bossaddattackrsp()) {
    takeBonus(body.bossaddattackrsp().attackpercent());
  }
}

void QNWorldBossManager::takeState(const BossStateQryRsp& state) {
  // Read before `state_` changes: the HUD's icon is updated only when entry opens or closes, not
  // with each answer.
  const bool couldBeEntered = canBeEntered();
  state_ = state.bossstate();
  const QNMainScene* scene = QNMainScene::get();
  if (scene && couldBeEntered != canBeEntered()) scene->getItemIconCtrl()->manageWorldBoss();
  if (QNWorldBoss* event = QNWorldBoss::get()) event->manageWorldBossInfo(state);
}

void QNWorldBossManager::takeBonus(uint32_t percent) {
  // `exchange` stores the new percentage and returns the old one: 20 then 30 gives true, 30 then
  // 30 false. Both fields must be set before the post, because listeners read them.
  changed_ = std::exchange(attackPercent_, percent) != percent;
  engine::notifications::post(kBonusChanged);
}
