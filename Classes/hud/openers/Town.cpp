/*
 * Opens the map, the setup, player info, mission list and NPC dialog on the menu controller. The
 * panels go through hud::open with a tag, and where one needs filling, the returned pointer is
 * tested first because it may be null. The map is created and added by hand.
 */
#include "QNMainScene.h"
#include "QNModel.h"
#include "QNSceneController.h"
#include "hud/Panels.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/mission/QNNPCMissionController.h"
#include "module/mission/panel/QNMissionTypeContainer.h"
#include "module/scene/QNStageObjectNpc.h"
#include "module/scene/QNStagePlayerInfo.h"

void QNMenuController::enterMap() {
  const engine::Ptr<QNSceneController> map(QNSceneController::create());  // it may go at once
  if (QNModel::breakIf(!map)) return;
  addChild(map.get(), QNSceneController::kMapZ, QNSceneController::kMapTag);
}

void QNMenuController::openSetup() { hud::open<QNSetup>(*this, panelTags::kSetup); }

void QNMenuController::openPlayerInfo(const std::string& name, uint32_t sex, uint32_t job, uint32_t level) {
  hud::open<QNStagePlayerInfo>(*this, panelTags::kPlayerInfo, name, sex, job, level);
}

void QNMenuController::enterMissionList() {
  if (auto* panel = hud::open<QNMissionTypeContainer>(*this, panelTags::kMissionList)) panel->initData();
}

void QNMenuController::openNpcDialog() {
  constexpr int kFirstTown = 10;
  constexpr uint32_t kNpc = 1043001;
  const QNMainScene* scene = QNMainScene::get();
  if (!scene || scene->getSceneId() != kFirstTown) return;
  // The scene is checked before this, so a call from a scene other than 10 leaves the open layers
  // alone. The NPC is looked up only afterwards: if it is missing, the layers are closed and no
  // dialog opens.
  closeAllLayerOnMainScene();
  auto* npc = dynamic_cast<QNStageObjectNpc*>(scene->getObjectByID(kNpc));
  if (QNModel::breakIf(!npc)) return;
  if (auto* window = hud::open<QNNPCMissionController>(*this, panelTags::kNpcDialog)) window->setDialog(npc);
}
