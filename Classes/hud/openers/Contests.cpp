/*
 * Leads to the arena, the tower, the escort and the world boss. Each entry first asks
 * refuseDuringSweep and goes no further if that refuses; the first three then open a panel, while
 * the boss is a scene to visit.
 */
#include "Hub.h"
#include "QNMainScene.h"
#include "hud/Panels.h"
#include "module/battle/arena/QNNewPvp.h"
#include "module/battle/escort/QNEscortAndRob.h"
#include "module/battle/escort/QNEscortGirl.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/tower/QNSkyBattleField.h"
#include "module/battle/worldBoss/QNWorldBossManager.h"
#include "module/common/hud/QNMenuManager.h"

void QNMenuController::enterPVP() {
  if (refuseDuringSweep()) return;
  hud::open<QNNewPvp>(*this, panelTags::kArena);
}

void QNMenuController::enterSkyBattle() {
  if (refuseDuringSweep()) return;
  hud::open<QNSkyBattleField>(*this, panelTags::kTower);
}

void QNMenuController::enterGirl() {
  if (refuseDuringSweep()) return;
  hud::openPanel(*this, panelTags::kEscort, []() -> Node* {
    // An escort under way shows its road. If none is under way, or the road can't be made, the
    // girl's panel opens instead.
    if (Node* road = escorts().isEscorting() ? QNEscortAndRob::create(escorts().getOwnGirl()) : nullptr) return road;
    return QNEscortGirl::create();
  });
}

void QNMenuController::enterWolrdBoss() {
  // A player already bound for the boss's scene stops here, so neither the visit nor the request
  // that follows it is made twice.
  if (refuseDuringSweep() || hub().getNextSceneId() == QNMainScene::kWorldBossScene) return;
  if (hudButtons().getButtonStatus(buttonTags::kWorldBoss) != BUTTON_OPEN) return;
  if (!worldBoss().canBeEntered()) return;
  hud::visitScene(QNMainScene::kWorldBossScene);
  worldBoss().reqAttackBuf(QNWorldBossManager::kAsk);
}
