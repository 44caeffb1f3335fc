/*
 * Lays out one page of cells for a package and turns touches into taps, swipes and drags. Children
 * are tagged by their place on the page, while items are addressed by place plus page offset;
 * inGrid gives the former and getCellAt the latter. initData builds the cells, updateItemIcon sets
 * page and mask, and redraw fills the cells from them. Touches go to the page turner first, then
 * to the cells.
 */
#include "module/Items/grid/QNGridItemsController.h"

#include "Hub.h"
#include "engine/draw/Sprite.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/common/lists/QNTurnPage.h"
#include "module/common/panel/QNParts.h"

using namespace engine;

// --- cells

bool QNGridItemsController::init() {
  setAnchor({0, 0});
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

void QNGridItemsController::initData(Vec2 origin, int rows, int columns, float cellW, float cellH, int page,
                                     int packageType) {
  constexpr float kGap = 5;
  initData(origin, rows, columns, cellW, cellH, kGap, kGap, page, packageType);
}

// The origin is the upper left corner, but the node is anchored at its lower left, hence the
// height taken off y. Five columns of 80 with gaps of 5 make 85 * 5 - 5 = 420 in width.
void QNGridItemsController::initData(Vec2 origin, int rows, int columns, float cellW, float cellH, float gapY,
                                     float gapX, int page, int packageType) {
  QNDragBetweenGrideController* drags = isOnStage() ? QNDragBetweenGrideController::get() : nullptr;
  // The registry is keyed by type, so the grid leaves its old entry before the type changes. Off
  // the stage nothing is registered yet; onEnter does it.
  if (drags) drags->deletePackage(this);
  packageType_ = packageType;
  if (drags) drags->addPackage(this);

  const Vec2 step{cellW + gapX, cellH + gapY};
  const Size size{step.x * static_cast<float>(columns) - gapX, step.y * static_cast<float>(rows) - gapY};
  setContentSize(size);
  setPosition(origin.x, origin.y - size.height);
  removeAllChildren();
  cells_ = rows * columns;
  for (int place = 0; place < cells_; ++place) {
    Node* cell = makeCell(place);
    if (!cell) continue;
    // Places run along the rows from the top: with five columns, place 7 is row 1, column 2, and
    // at a step of 85 its x is 170.
    const int row = place / columns;
    cell->setAnchor({0, 1});
    cell->setPosition(static_cast<float>(place % columns) * step.x, size.height - static_cast<float>(row) * step.y);
    addChild(cell, 0, place);
  }
  updateItemIcon(page, mask_);
}

Node* QNGridItemsController::makeCell(int place) {
  if (!isShop()) return QNCellItem::create();
  return QNShopItem::create({this, [this, place](Node*) { askHowManyToBuy(place); }});
}

// Page and mask must both be set before redraw, because every cell reads them.
void QNGridItemsController::updateItemIcon(int page, uint32_t mask) {
  setPageNum(page);
  mask_ = mask;
  redraw();
}

void QNGridItemsController::redraw() {
  if (packageType_ == PACKAGE_WEARABLE) items().getEquipUniqueIdArray();
  for (int place = 0; place < cells_; ++place) drawCell(place);
}

void QNGridItemsController::drawCell(int place) {
  const int index = place + getPageOffset();
  const PickedItem item = pick(index);
  if (auto* goods = getChild<QNShopItem>(place)) {
    goods->updateItem(item.getRow(),
                      packageType_ == PACKAGE_MYSTERY_SHOP ? items().getMysteryItemNumId(item.index) : 0);
  } else if (auto* cell = getChild<QNCellItem>(place)) {
    // An item that has no row under the present mask is drawn as an empty cell.
    const QNTextReader* row = items().getItemDictByIndexAndType(item.index, packageType_, mask_);
    if (!row) return cell->showEmpty(isLocked(index));
    cell->updateItem(row, item.look() ? item.look()->count : 0);
  }
}

bool QNGridItemsController::isLocked(int cell) const {
  // With 40 cells open, 0 to 39 are free and 40 is the first locked one. Packages that are no
  // storage have no locks.
  return isStorage() && static_cast<uint32_t>(cell) >= items().getItemCellsNums(packageType_);
}

// Takes the mark off the old cell before setting the new one; an i of cells_ or more just clears
// the selection.
void QNGridItemsController::setCellSelect(int i) {
  if (Node* before = getChildByTag(selected_)) before->removeChildByTag(kSelectionTag);
  selected_ = i;
  Node* cell = i < cells_ ? getChildByTag(i) : nullptr;
  if (cell) QNParts::centre(cell, Sprite::create("gameUI/newrole/euipFrame.png"), kSelectionTag, 10);
}

void QNGridItemsController::updateOneItem(int i, bool bought) {
  if (auto* goods = getChild<QNShopItem>(i)) goods->updateButton(bought);
}

int QNGridItemsController::inGrid(Vec2 windowPoint) const {
  const Vec2 point = toNode(windowPoint);
  for (int place = 0; place < cells_; ++place) {
    const Node* cell = getChildByTag(place);
    // Visibility is tested in window coordinates and the box in the grid's own. A cell that cannot
    // be seen at the point is not hit even if its box contains it.
    if (cell && cell->canBeSeenAt(windowPoint) && cell->getBoundingBox().contains(point)) return place;
  }
  return kNoCell;
}

int QNGridItemsController::getCellAt(Vec2 windowPoint) const {
  const int place = inGrid(windowPoint);
  return place == kNoCell ? kNoCell : place + getPageOffset();
}

// --- coming and going

void QNGridItemsController::onEnter() {
  QNItemTouchLayer::onEnter();
  if (auto* drags = QNDragBetweenGrideController::get()) drags->addPackage(this);
  if (packageType_ == PACKAGE_WEARABLE) redraw();
}

void QNGridItemsController::onExit() {
  // The ghost is a child of the scene, not of this grid, so it would stay on the screen if the
  // grid left during a drag.
  endDrag();
  if (auto* drags = QNDragBetweenGrideController::get()) drags->deletePackage(this);
  QNItemTouchLayer::onExit();
}

// --- touches

QNTurnPage* QNGridItemsController::getTurnPage() const {
  // The page turner is a sibling, found through the parent; grids that are no storage have none.
  return isStorage() && getParent() ? getParent()->getChild<QNTurnPage>(kTurnPageTag) : nullptr;
}

bool QNGridItemsController::onTouchBegan(const Touch& touch) {
  QNTurnPage* pages = isShown() ? getTurnPage() : nullptr;
  const bool maySwipe = pages && pages->onTouchBegan(touch);
  // A touch that misses the cells is still claimed if the page turner wants it, so that a swipe
  // can begin between them.
  if (!QNItemTouchLayer::onTouchBegan(touch)) return maySwipe;
  fingerAt_ = touch.location;
  return true;
}

void QNGridItemsController::onTouchMoved(const Touch& touch) {
  if (QNTurnPage* pages = getTurnPage()) {
    pages->onTouchMoved(touch);
    // Once a swipe has a direction, the same touch must not also count as a tap.
    if (pages->getDirection() != QNTurnPage::None) forgetTap();
  }
  if (!isFollowing(touch)) return;
  fingerAt_ = touch.location;
  if (Node* ghost = ghost_.get()) ghost->setPosition(fingerAt_);
}

void QNGridItemsController::onTouchEnded(const Touch& touch) {
  if (QNTurnPage* pages = getTurnPage()) pages->onTouchEnded(touch);
  if (ghost_ && isFollowing(touch)) {
    // The drop comes before endDrag, which clears the item and source grid that IsEnd and
    // processDrag still need.
    drop(touch.location);
    endDrag();
    redraw();  // changes of items passed it over during the drag
  }
  QNItemTouchLayer::onTouchEnded(touch);
}

void QNGridItemsController::onTouchCancelled(const Touch& touch) {
  // The page turner is told of a normal end, while the dragged item is put back without a drop.
  if (QNTurnPage* pages = getTurnPage()) pages->onTouchEnded(touch);
  if (isFollowing(touch)) {
    endDrag();
    redraw();
  }
  QNItemTouchLayer::onTouchCancelled(touch);
}
