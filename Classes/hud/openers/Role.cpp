/*
 * Opens the role board and turns it to a page. The entries for the player's own role all end in
 * openEquipSystem, while openOtherPlayerDetailInfo passes another role's id; both use the same
 * tag, so the two boards share one place on the HUD.
 */
#include "Hub.h"
#include "hud/Panels.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/data/QNRolePropertyMgr.h"

namespace {

using Panel = QNNewRoleAndEquipController;

constexpr uint64_t kOwnRole = 0;
constexpr int kComposePage = 1;  // this edition has none: the board opens alone

}  // namespace

void QNMenuController::roleBoard() { openEquipSystem(Panel::kNoPage); }

void QNMenuController::openEquipSystem(int page) {
  // The role is fixed when the panel is made and the page is turned afterwards, which is skipped
  // if no panel came up.
  if (Panel* panel = hud::open<Panel>(*this, panelTags::kRoleBoard, kOwnRole)) panel->changeLayer(page);
}

void QNMenuController::openOtherPlayerDetailInfo() {
  const auto& others = roles().m_pOtherPlayers;
  // Only the first of the other players is shown, and front() needs a list that isn't empty.
  if (others.empty()) return;
  const uint64_t roleId = others.front().id;
  if (Panel* panel = hud::open<Panel>(*this, panelTags::kRoleBoard, roleId)) panel->changeLayer(Panel::kAttributes);
  hud::bringToFront(panelTags::kRoleBoard);
}

void QNMenuController::openRoleBoard() { openEquipSystem(Panel::kCultivation); }

void QNMenuController::openTrain() { openEquipSystem(Panel::kCultivation); }

void QNMenuController::enterEquipController() { openEquipSystem(Panel::kEquipment); }

void QNMenuController::enterGemInsert() { openEquipSystem(Panel::kStrengthen); }

void QNMenuController::enterEquipsCompose() { openEquipSystem(kComposePage); }

void QNMenuController::enterEquipsImprove() {
  // Both marks are set before the board opens, so they are in place while it is being built.
  guides().setEquipsImprove(true);
  guides().setEquipsSysImprove(true);
  openEquipSystem(Panel::kEquipment);
}

void QNMenuController::enterEquipsUpgrade() {
  guides().setEquipsUpgrade(true);
  guides().setEquipsSysUpgrade(true);
  openEquipSystem(Panel::kStrengthen);
}
