/*
 * Reads the role's tower floors and sends the tower's requests. Nothing here waits for an answer,
 * and no state is kept. A battle goes through the instance manager, and a reset must pass the
 * pending check and the VIP limit before the payment check is handed `reqReset`.
 */
#include "module/battle/tower/Tower.h"

#include "Hub.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/model/GlobalParam.h"
#include "module/role/data/OwnRole.h"
#include "module/role/vip/QNVipData.h"
#include "module/viewer/QNPayMessage.h"

using namespace Quen::Msg;

uint32_t tower::getCurTowerId() { return ownRole::number(ROLE_CUR_TOWER_FLOOR); }
uint32_t tower::getMaxTowerId() { return ownRole::number(ROLE_MAX_TOWER_FLOOR); }

// After the top the current floor is 0, as it is for a role that has never been here.
bool tower::canReset() { return getCurTowerId() > 1 || (getCurTowerId() == 0 && getMaxTowerId() > 0); }

void tower::reqLadder() { Quen::JustSendTheMsg(CS_MSG_TOWER_RANK_QRY); }
void tower::reqReset() { Quen::JustSendTheMsg(CS_MSG_TOWER_RESET); }
void tower::reqAward() { Quen::JustSendTheMsg(CS_MSG_TOWER_AWARD); }

void tower::reqGetBattleResult(uint32_t floor) {
  CltMsg request;
  request.mutable_msgbody()->set_towerfloor(floor);
  Quen::sendMsg(request, CS_MSG_TOWER_BATTLE_RECORD);
}

void tower::reqStartBattle(uint32_t floor, uint32_t copyId) {
  // The floor is stored before the fight starts, since `fight` is told only the copy.
  instances().setSkyBattleIndex(static_cast<int>(floor));
  instances().fight(BATTLE_TOWER, copyId);
}

void tower::askForReset(engine::Node* screen) {
  // While one reset is pending a second tap ends here, before any limit or price is shown.
  if (Quen::isPending(CS_MSG_TOWER_RESET)) return;
  if (!vip().getCanResetSkyBattle()) return showVipLimit(screen, VIP_RESET_TOWER);
  hub().payMessage->check(PAY_SKY_BATTLE, 0, screen, reqReset, say("pay_reset"),
                          {{globalParam::number("ResetTowerGold"), 1}});
}

void tower::showVipLimit(engine::Node* screen, VIP_CD_BUY_TYPE type) {
  // Where no box can be made, nothing is shown.
  if (QNMessageBox* box = vip().createLimitBox(type)) box->showOn(screen);
}
