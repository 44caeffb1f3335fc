#include "module/role/board/QNNewEquipLayer.h"

#include "engine/base/Notifications.h"
#include "module/Items/bag/QNBagController.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/Items/inventory/ItemUse.h"

// It looks like the bag under its tab of equipment; the tabs take no taps.
bool QNNewEquipLayer::init() {
  using Bag = QNBagController;
  if (!loadPage(Bag::kLayoutFile)) return false;
  setButtons({{Bag::kFirstTab, Bag::kSmeltTab, &QNNewEquipLayer::ignore}});
  for (int tab = Bag::kFirstTab; tab <= Bag::kSmeltTab; ++tab) {
    if (QNMenu* menu = getMenu(tab)) menu->setEnabled(false);
  }
  setButtonChosen(Bag::kFirstTab + Bag::kEquipment, true);
  setButtonEnabled(Bag::kSmeltTab, itemUse::isFeatureOpen(itemUse::kSmeltGuide));

  grid_ = QNGridItemsController::create();
  grid_->initData({40, 625}, 4, 4, 110, 110, 25, 15, 0, PACKAGE_WEARABLE);
  addChild(grid_, 1, kGrid);
  // The grid follows the items by itself, but before the board has made its unit the current one again.
  engine::notifications::observe(QNDragBetweenGrideController::kItemsChanged, {this, &QNNewEquipLayer::updateData});
  return true;
}

void QNNewEquipLayer::updateData() { grid_->redraw(); }
