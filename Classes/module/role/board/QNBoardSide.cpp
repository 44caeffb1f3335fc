/*
 * Loads the layout of a page beside the board, ties its close button to leave(), and reads
 * attributes of the unit that is current in roles().
 */
#include "module/role/board/QNBoardSide.h"

#include "Hub.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/data/QNRolePropertyMgr.h"

bool QNBoardSide::loadPage(const std::string& layout) {
  constexpr int kLayout = 1000;
  constexpr int kPriority = 80;
  if (!load(layout, Fit::Parent, kLayout)) return false;
  // leave() is virtual, so the button runs a page's own override where there is one.
  setButtons({{kClose, &QNBoardSide::leave}});
  return setModal(kPriority, kClose);
}

// The page does not remove itself: the panel does that, and slides the board back.
void QNBoardSide::leave() {
  if (auto* panel = QNNewRoleAndEquipController::get()) panel->reSetLayerTag();
}

QNNewRoleBoard* QNBoardSide::getBoard() {
  const auto* panel = QNNewRoleAndEquipController::get();
  return panel ? panel->getBoard() : nullptr;
}

uint64_t QNBoardSide::getUnitId() { return roles().getCurrentInstanceId(); }

uint32_t QNBoardSide::valueOf(EROLEATTRIBUTE attribute) {
  return roles().getU32RoleAtributeById(getUnitId(), attribute);
}
