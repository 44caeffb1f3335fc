#include "module/battle/tower/Tower.h"

#include "QNGlobal.h"
#include "QNMessageBox.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "module/battle/contests/Contests.h"
#include "module/model/GlobalParam.h"
#include "module/role/data/OwnRole.h"
#include "module/role/vip/QNVipData.h"
#include "module/viewer/QNPayMessage.h"

using namespace Quen::Msg;

uint32_t tower::getCurTowerId() { return ownRole::number(ROLE_CUR_TOWER_FLOOR); }
uint32_t tower::getMaxTowerId() { return ownRole::number(ROLE_MAX_TOWER_FLOOR); }

void tower::reqLadder() { Quen::JustSendTheMsg(CS_MSG_TOWER_RANK_QRY); }
void tower::reqReset() { Quen::JustSendTheMsg(CS_MSG_TOWER_RESET); }
void tower::reqAward() { Quen::JustSendTheMsg(CS_MSG_TOWER_AWARD); }

void tower::reqGetBattleResult(uint32_t floor) {
  CltMsg request;
  request.mutable_msgbody()->set_towerfloor(floor);
  Quen::sendMsg(request, CS_MSG_TOWER_BATTLE_RECORD);
}

void tower::reqStartBattle(uint32_t floor, uint32_t copyId) {
  QNGlobal::model()->getQNInstanceMgr()->setSkyBattleIndex(static_cast<int>(floor));
  contests::fight(BATTLE_TOWER, copyId);
}

void tower::askForReset(engine::Node* screen) {
  const QNModel& model = *QNGlobal::model();
  if (!model.vipData->getCanResetSkyBattle()) return showVipLimit(screen);
  model.payMessage->check(PAY_SKY_BATTLE, 0, screen, reqReset, model.getString("pay_reset"),
                          {{globalParam::number("ResetTowerGold"), 1}});
}

void tower::countReset() {
  QNModel::writeToLogFile("CS_MSG_TOWER_RESET ok");
  QNGlobal::model()->vipData->updateResetSkyBattleCD();
}

void tower::showVipLimit(engine::Node* screen) {
  if (QNMessageBox* box = QNGlobal::model()->vipData->doVipCDBuyFail()) box->showOn(screen);
}
