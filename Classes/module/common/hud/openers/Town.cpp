#include "QNModel.h"
#include "QNSceneController.h"
#include "module/common/hud/Panels.h"
#include "module/gameHelper/QNSetup.h"
#include "module/scene/QNStagePlayerInfo.h"

void QNMenuController::enterMap() {
  const engine::Ptr<QNSceneController> map(QNSceneController::create());  // it may go at once
  if (QNModel::breakIf(!map)) return;
  addChild(map.get(), QNSceneController::kMapZ);
}

void QNMenuController::openSetup() { hud::open<QNSetup>(*this, panelTags::kSetup); }

void QNMenuController::openPlayerInfo(const std::string& name, uint32_t sex, uint32_t job, uint32_t level) {
  hud::open<QNStagePlayerInfo>(*this, panelTags::kPlayerInfo, name, sex, job, level);
}

void QNMenuController::enterMissionList() {
  // Later: hud::open<QNMissionTypeContainer>(*this, panelTags::kMissionList), then its initData.
}

void QNMenuController::openNpcDialog() {
  // Later: only in scene 10. All panels close; hud::open<QNNPCMissionController>(*this, panelTags::kNpcDialog), then
  // its setDialog with the stage object 1043001.
}
