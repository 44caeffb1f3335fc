#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNModel.h"
#include "module/common/hud/Panels.h"
#include "module/common/hud/QNMenuManager.h"

void QNMenuController::enterPVP() {
  if (refuseDuringSweep()) return;
  // Later: hud::open<QNNewPvp>(*this, panelTags::kArena);
}

void QNMenuController::enterSkyBattle() {
  if (refuseDuringSweep()) return;
  // Later: hud::open<QNSkyBattleField>(*this, panelTags::kTower);
}

void QNMenuController::enterGirl() {
  if (refuseDuringSweep()) return;
  // Later: hud::openPanel(*this, panelTags::kEscort, …) with QNEscortAndRob while an escort runs, else QNEscortGirl.
}

void QNMenuController::enterWolrdBoss() {
  const QNModel& model = *QNGlobal::model();
  if (refuseDuringSweep() || model.getNextSceneId() == QNMainScene::kWorldBossScene) return;
  if (model.getMenuManager()->getButtonStatus(buttonTags::kWorldBoss) != BUTTON_OPEN) return;
  // Later: not in QNWorldBossManager's states 1 and 8. hud::visitScene(QNMainScene::kWorldBossScene), reqAttackBuf(0).
}
