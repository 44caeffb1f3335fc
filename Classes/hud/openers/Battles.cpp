/*
 * Opens the line-up and offline sweep panels on the HUD, and the copy list as a scene of its own,
 * pushed over the running one.
 */
#include "Hub.h"
#include "engine/scene/Director.h"
#include "hud/Panels.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/OfflineMop/QNOfflineMopLayer.h"
#include "module/battle/copies/QNCopyListScene.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/lineup/LineUpLayer.h"

void QNMenuController::openLineup() { hud::open<Quen::LineUpLayer>(*this, panelTags::kLineUp); }

void QNMenuController::enterCopyList(uint32_t list) {
  // The list is entered before its scene is made. If no scene comes of it, the player stays where
  // he is.
  instances().EnterCopyList(list);
  if (engine::Scene* scene = QNCopyListScene::scene()) engine::Director::get().pushScene(scene);
}

void QNMenuController::enterHighInstance() {
  enterCopyList(QNInstanceMgr::kEliteList);
  instances().syncHInstance(QNInstanceMgr::kEliteList);
}

void QNMenuController::showOfflineMopLayer() { hud::open<QNOfflineMopLayer>(*this, panelTags::kOfflineMop); }

void QNMenuController::enterOfflineMopLayer() {
  showOfflineMopLayer();
  // Asked for after the panel has been opened, so that it is in place when the result arrives.
  sweeps().reqLoginOfflineMopResult();
}
