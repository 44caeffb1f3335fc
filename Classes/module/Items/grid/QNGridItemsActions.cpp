// What a tap, a double tap and a drag do in a grid of items.
#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/draw/Sprite.h"
#include "hud/Panels.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNItemTips.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/Notice.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/viewer/QNPayMessage.h"
#include "pb/enum.xml.pb.h"

using namespace engine;
using namespace itemUse;
using Quen::Msg::ITEM_TYPE_EQUIP;
using Quen::Msg::ITEM_TYPE_PROPS;

namespace {

constexpr uint32_t kCellGuide = 922;
constexpr uint64_t kCellPrice = 2;  // in gold
constexpr int kDialogZ = 5;
constexpr int kGhostZ = 20000;

// packageType is where the item lies now. Gifts are refused on the way into the depot only; the
// target cell is left open.
void moveOneToOther(const GridItemData& item, int packageType) {
  if (packageType == PACKAGE_BAG && item.propsType == PROPS_GIFT) return notice::show("cannotputintodepot");
  items().moveItemsBagDepot(packageType, static_cast<uint32_t>(item.cellIndex), QNPackageModel::kAnyCell, 1);
}

}  // namespace

// --- a tap

void QNGridItemsController::onTap(int cell, Vec2 point) {
  // Worn pieces have their own handling. Elsewhere a filled cell shows its tips, and an empty one
  // matters only in a storage, where it may be locked.
  if (packageType_ == PACKAGE_WORN) return chooseSlot(cell, point);
  const PickedItem item = pick(cell);
  if (item.cfgId != 0) return QNItemTips::show(point, item);
  if (isStorage()) offerCell(cell);
}

void QNGridItemsController::chooseSlot(int cell, Vec2 point) {
  const PickedItem piece = pick(cell);
  if (piece.cfgId == 0) return;
  setCellSelect(cell);
  // A listener that returns true has dealt with the tap; otherwise the tips appear. An empty slot
  // returned earlier, so it leaves the old selection as it was.
  if (!onSlotChosen || !onSlotChosen(cell)) QNItemTips::show(point, piece);
}

// A locked cell is opened together with all before it.
void QNGridItemsController::offerCell(int cell) {
  // The guide step counts as done on any empty storage cell, locked or not.
  guides().setNewGuideDone(kCellGuide, true);
  if (!isLocked(cell) || Quen::isPending(Quen::Msg::CS_MSG_ACTIVATE_CELLS)) return;
  // Kept in a member because buyGride runs later, as the callback of the payment check.
  cellToBuy_ = static_cast<uint32_t>(cell);
  // With 40 cells open, a tap on cell 44 buys 44 - 40 + 1 = 5 cells for 10 gold. isLocked has made
  // sure that the cell is not below the open ones, so the unsigned subtraction cannot wrap.
  const uint32_t cells = cellToBuy_ - items().getItemCellsNums(packageType_) + 1;
  hub().payMessage->check(PAY_BAG_CELLS, cells * kCellPrice, hub().getMainScene(),
                          {this, &QNGridItemsController::buyGride},
                          say("shop buy") + std::to_string(cells) + say("pay_gride"));
}

void QNGridItemsController::buyGride() {
  QNModel::writeToLogFile("void QNGridItemsController::buyGride() index = %u", cellToBuy_);
  // Passes the index of the last cell to open, not the number of cells.
  items().activeCells(cellToBuy_, packageType_);
}

void QNGridItemsController::askHowManyToBuy(int place) {
  if (!hud::isOpen(panelTags::kNpcShop)) return;
  QNChooseNum::createOn(this, kDialogTag, kDialogZ)
      ->initData(PACKAGE_NPC_SHOP, CHOOSE_BUY, 0, static_cast<uint32_t>(place), shopId, 0);
}

// --- a double tap

void QNGridItemsController::DoubleClickItem(int cell) {
  const PickedItem item = pick(cell);
  const GridItemData* held = item.find();
  // The functions called below use the found item and its row without asking again, so both must
  // be checked here.
  if (!held || !item.getRow()) return;
  switch (packageType_) {
    case PACKAGE_BAG:
      return actInBag(item);
    case PACKAGE_DEPOT:  // only what lies in the bag can be used
      if (hud::isOpen(panelTags::kBag)) moveOneToOther(*held, packageType_);
      return;
    case PACKAGE_WEARABLE:
      return putOn(item, items().getCurrentMasterId());
    case PACKAGE_WORN:
      return takeOff(item);
    default:
      return;
  }
}

// Open panels decide first, the shop before the depot; only with neither open is the item worn or
// used. Equipment leaves before the "can_use" test, which therefore concerns other items alone.
void QNGridItemsController::actInBag(const PickedItem& item) {
  if (hud::isOpen(panelTags::kNpcShop)) return chooseForSale(item);
  if (hud::isOpen(panelTags::kDepot)) return moveOneToOther(*item.find(), packageType_);
  if (item.kind == ITEM_TYPE_EQUIP) return putOn(item, hub().getRoleId());
  if (item.getRow()->getString("can_use") != "1") return notice::show("cant use item");
  useProps(item, From::Grid);
}

void QNGridItemsController::chooseForSale(const PickedItem& item) {
  // Only an explicit "0" forbids the sale, whereas "can_use" must be exactly "1".
  if (item.getRow()->getString("can_sell") == "0") return notice::show("cant sell item");
  const bool added = items().setFastSaleData(static_cast<uint32_t>(item.find()->cellIndex));
  // Posted even when the item was not added; the item panels are redrawn only if it was.
  notifications::post(kChosenForSale);
  if (added) QNDragBetweenGrideController::renewItemPanels();
}

void QNGridItemsController::takeOff(const PickedItem& item) {
  // Worn cells count from 0 and slot types from 1: cell 3 is slot type 4.
  const int slotType = static_cast<int>(item.index) + 1;
  confirmGemLoss(item, item.find()->hasGem(),
                 [slotType, master = items().getCurrentMasterId()] { items().takeOffEquip(slotType, master); });
}

// --- a drag

void QNGridItemsController::onLongPress(int cell) {
  if (packageType_ == PACKAGE_WEARABLE || packageType_ == PACKAGE_WORN) return;
  // Otherwise lifting the finger after the long press could still count as a tap.
  forgetTap();
  dragged_ = pick(cell);
  // Children are tagged by their place on the page: with a page offset of 20, cell 23 is child 3.
  const auto* source = getChild<QNCellItem>(cell - getPageOffset());
  QNMainScene* scene = QNMainScene::get();
  // Leaving here means that no drag begins, since the touch handlers take the ghost as the sign of
  // one. An empty cell or an item outside the mask ends here.
  if (!source || !scene || !items().getItemDictByIndexAndType(dragged_.index, packageType_, mask_)) return;

  const Sprite* icon = source->getIcon();  // hidden where the pictures lack it
  Sprite* ghost = Sprite::create();
  // An item without a picture still gets a ghost, only a blank one, so it can be dragged too.
  if (icon->isVisible()) ghost->setFrame(icon->getFrame());
  ghost->setPosition(fingerAt_);
  ghost->setOpacity(200);
  ghost->setScale(1.5f);
  scene->addChild(ghost, kGhostZ, kGhostTag);
  ghost_ = ghost;
  if (auto* drags = QNDragBetweenGrideController::get()) drags->setBegin(dragged_, this);
}

// Tries the targets from near to far: a cell of this grid, another grid, then the space outside
// the panel. While the shop is open a drag moves nothing.
void QNGridItemsController::drop(Vec2 point) {
  const GridItemData* item = dragged_.find();
  if (!item || hud::isOpen(panelTags::kNpcShop)) return;
  const int target = getCellAt(point);
  if (target != kNoCell) {
    // Cells can be rearranged in a storage only, and letting go over the starting cell changes
    // nothing. Either way the drop ends here.
    const bool moves = isStorage() && static_cast<uint32_t>(target) != dragged_.index;
    if (moves) items().dragBetweenCells(packageType_, item->cellIndex, static_cast<uint32_t>(target));
    return;
  }
  QNDragBetweenGrideController* drags = QNDragBetweenGrideController::get();
  if (drags && drags->IsEnd(point)) return;
  // Between the cells but still inside the parent panel the item simply stays where it was.
  if (!getParent()->getContentBox().contains(getParent()->toNode(point))) dropItem();
}

void QNGridItemsController::dropItem() {
  const QNTextReader* row = dragged_.getRow();
  if (!isStorage() || !row) return;
  // Equipment is not asked for "can_drop"; the rule is applied to props alone.
  if (dragged_.kind == ITEM_TYPE_PROPS && row->getString("can_drop") != "1") return notice::show("cant dorp item");
  QNChooseNum::createOn(this, kDialogTag, kDialogZ)
      ->initData(packageType_, CHOOSE_DROP_DRAGGED, dragged_.find()->count, dragged_.index, 0, mask_);
}

// Does nothing without a ghost, so leaving the stage may call it at any time. Clearing the source
// lets updateItems redraw this grid again.
void QNGridItemsController::endDrag() {
  Node* ghost = ghost_.get();
  if (!ghost) return;
  ghost_.reset();
  ghost->removeFromParent();
  if (auto* drags = QNDragBetweenGrideController::get()) drags->setBegin({}, nullptr);
}
