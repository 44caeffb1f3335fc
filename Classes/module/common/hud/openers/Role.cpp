#include "module/common/hud/Panels.h"
#include "QNGlobal.h"
#include "QNModel.h"
#include "module/newGuide/QNNewGuideModel.h"

namespace {

// The pages of the role's board.
constexpr int kComposePage = 1;
constexpr int kEquipPage = 301;
constexpr int kUpgradePage = 303;
constexpr int kTrainPage = 304;

}  // namespace

void QNMenuController::roleBoard() {
  // Later: hud::open<QNNewRoleAndEquipController>(*this, panelTags::kRoleBoard, 0);
}

void QNMenuController::openEquipSystem([[maybe_unused]] int page) {
  // Later: the same QNNewRoleAndEquipController, then its changeLayer(page).
}

void QNMenuController::openOtherPlayerDetailInfo() {
  // Later: the first of the other players becomes current; QNNewRoleAndEquipController with its id, changeLayer(302).
}

void QNMenuController::openRoleBoard() { openEquipSystem(kTrainPage); }

void QNMenuController::openTrain() { openEquipSystem(kTrainPage); }

void QNMenuController::enterEquipController() { openEquipSystem(kEquipPage); }

void QNMenuController::enterGemInsert() { openEquipSystem(kUpgradePage); }

void QNMenuController::enterEquipsCompose() { openEquipSystem(kComposePage); }

void QNMenuController::enterEquipsImprove() {
  QNNewGuideModel& guides = *QNGlobal::model()->newGuideModel;
  guides.setEquipsImprove(true);
  guides.setEquipsSysImprove(true);
  openEquipSystem(kEquipPage);
}

void QNMenuController::enterEquipsUpgrade() {
  QNNewGuideModel& guides = *QNGlobal::model()->newGuideModel;
  guides.setEquipsUpgrade(true);
  guides.setEquipsSysUpgrade(true);
  openEquipSystem(kUpgradePage);
}
