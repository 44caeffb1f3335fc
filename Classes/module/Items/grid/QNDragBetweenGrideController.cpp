/*
 * Keeps weak references to the grids by package type and carries a drag between them. A grid
 * registers itself, reports the start of a drag through setBegin, asks IsEnd where the item
 * landed, and clears the drag with an empty setBegin.
 */
#include "module/Items/grid/QNDragBetweenGrideController.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/common/dialogs/Notice.h"

using namespace engine;

QNDragBetweenGrideController* QNDragBetweenGrideController::get() {
  const QNMainScene* scene = QNMainScene::get();
  return scene ? scene->dragController : nullptr;
}

void QNDragBetweenGrideController::renewItemPanels() {
  if (QNDragBetweenGrideController* drags = get()) drags->updateItems();
  notifications::post(kItemsChanged);
}

// A later grid of the same type replaces the earlier one. A negative type turns into a huge size_t
// and is passed over like those beyond the array.
void QNDragBetweenGrideController::addPackage(QNGridItemsController* grid) {
  const auto type = static_cast<size_t>(grid->getPackageType());
  if (type < grids_.size()) grids_[type] = grid;
}

// Compares the grid, not its type, so a grid that leaves late cannot remove its successor.
void QNDragBetweenGrideController::deletePackage(const QNGridItemsController* grid) {
  for (Weak<QNGridItemsController>& known : grids_) {
    if (known.get() == grid) known.reset();
  }
}

void QNDragBetweenGrideController::updateItems() {
  for (const Weak<QNGridItemsController>& grid : grids_) {
    // The source grid is left alone during the drag and redraws itself when the touch ends.
    if (grid && grid.get() != source_.get()) grid.get()->redraw();
  }
}

void QNDragBetweenGrideController::setBegin(const PickedItem& item, QNGridItemsController* grid) {
  dragged_ = item;
  source_ = grid;
}

bool QNDragBetweenGrideController::IsEnd(Vec2 windowPoint) {
  for (const Weak<QNGridItemsController>& grid : grids_) {
    if (!grid || grid.get() == source_.get()) continue;
    const int cell = grid.get()->getCellAt(windowPoint);
    if (cell == QNGridItemsController::kNoCell) return hud::isOpen(panelTags::kDepot);
    // True follows even if processDrag refuses the move, so a refused item is not then offered for
    // throwing away.
    processDrag(grid.get()->getPackageType(), cell);
    return true;
  }
  return false;
}

void QNDragBetweenGrideController::processDrag(int targetType, int targetCell) {
  const GridItemData* item = dragged_.find();
  if (!item) return;
  const int sourceType = dragged_.packageType;
  const auto cell = static_cast<uint32_t>(item->cellIndex);
  const bool toDepot = sourceType == PACKAGE_BAG && targetType == PACKAGE_DEPOT;
  const bool toBag = sourceType == PACKAGE_DEPOT && targetType == PACKAGE_BAG;
  if (toDepot && item->propsType == PROPS_GIFT) return notice::show("cannotputintodepot");
  if (toDepot || toBag) return items().moveItemsBagDepot(sourceType, cell, static_cast<uint32_t>(targetCell), 1);
  // Pairs of packages not named here do nothing. Panels are renewed only if the item was really
  // added to the sale.
  if (sourceType == PACKAGE_BAG && targetType == PACKAGE_FAST_SALE && items().setFastSaleData(cell)) renewItemPanels();
}
