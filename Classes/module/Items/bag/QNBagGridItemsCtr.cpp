/*
 * Shows the bag as scrolling rows of four and decides what a tap or a double tap on an item does.
 * updateAllCell takes the bag's mask and reloads the table, whose rows read the package model by
 * position. onPressed settles which item a touch means and keeps it in touched_ by its bag cell;
 * onTap and DoubleClickItem act on that and not on the position. Redraws through updateAllCell
 * also run showGuides, which places the guide's hand: aim_ holds its position in the list, and
 * update keeps it over the item.
 */
#include "module/Items/bag/QNBagGridItemsCtr.h"

#include <algorithm>
#include <cmath>

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/draw/Sprite.h"
#include "hud/Panels.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNItemTips.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/Colors.h"
#include "module/newGuide/GuidePointer.h"
#include "module/occult/QNOccultSciences.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "pb/enum.xml.pb.h"

using namespace engine;
using namespace itemUse;

namespace {

constexpr Size kView{490, 585};
constexpr int kColumns = QNBagGridItemsCell::kColumns;
constexpr int kSpareRows = 3, kFewestRows = 5;
constexpr int kTablePriority = -125;
constexpr float kScrollFrom = 20;  // points that a finger may stray in a tap

constexpr GuidePointer kPickToSmelt{333, 501}, kPickAgain{334, 503};
constexpr GuidePointer kGemToSet{225, 50024}, kGemToMerge{2011, 505}, kBook{2031, 18000};
// Reminders name the cell in one of the guide's public numbers.
constexpr GuidePointer kRemindedGemToMerge{92011, 20000}, kRemindedGemToSet{90221, 25000};
constexpr int kMergeParam = 0, kSetParam = 3;
constexpr uint32_t kOccultGuide = 2032;

// Null past the end of the list, which is what stops the walks that look for a position.
const GridItemData* listed(int position, uint32_t mask) {
  return items().getItemDataByIndexAndType(static_cast<uint32_t>(position), PACKAGE_BAG_ITEMS, mask);
}

PickedItem pick(const GridItemData* item) {
  return item ? PickedItem(static_cast<uint32_t>(item->cellIndex), PACKAGE_BAG) : PickedItem();
}

// Whether it is a gem of the colour that the role's panel has opened the bag for.
bool suitsBoard(const GridItemData& item) {
  const auto* role = QNNewRoleAndEquipController::get();
  return role && item.propsType == PROPS_GEM && items().getGemColorOfItem(item.cfgId) == role->getWantedGemColor();
}

}  // namespace

// --- a row

bool QNBagGridItemsCell::init() {
  if (!QNTableViewCell::init(kSize, Node::create(), Node::create())) return false;  // the frames are background enough
  for (int place = 0; place < kColumns; ++place) {
    QNCellItem* cell = QNCellItem::create({"gameUI/common/itemFrame.png", 18, kCountTag});
    if (!cell) continue;
    cell->setAnchor({0, 0.5f});
    cell->setPosition((cell->getContentSize().width + 11) * static_cast<float>(place), kSize.height / 2);
    addChild(cell, 0, place);
  }
  return true;
}

// Rows are reused, so whatever an earlier row left must be overwritten, the cover included. Row 2,
// place 1 is position 2 * 4 + 1 = 9. An item in the fast sale data is drawn as an empty frame but
// keeps its place, so the positions after it do not shift.
void QNBagGridItemsCell::show(int row, uint32_t mask) {
  for (int place = 0; place < kColumns; ++place) {
    auto* cell = getChild<QNCellItem>(place);
    if (!cell) continue;
    const GridItemData* item = listed(row * kColumns + place, mask);
    items_[static_cast<size_t>(place)] = pick(item);
    const bool isShown = item && !items().isInFastSaleData(static_cast<uint32_t>(item->cellIndex));
    cell->updateItem(isShown ? items().getItemDictById(item->kind, item->cfgId) : nullptr, item ? item->count : 0);
    cell->removeChildByTag(kCoverTag);
    uint32_t chosen = 0;
    if (items().checkIsInSmeltDataByIndex(item, chosen)) markChosen(cell, item->count - chosen);
  }
}

// left is what remains of the stack: 4 chosen out of 10 show a red 6. With nothing left the count
// goes and a grey cover comes.
void QNBagGridItemsCell::markChosen(QNCellItem* cell, uint32_t left) {
  cell->showCount(left == 0 ? "" : std::to_string(left), colors::kBrightRed);
  if (left == 0) QNParts::centre(cell, Sprite::createWithFrame("greyIcon.png"), kCoverTag, 3);
}

// --- the list

bool QNBagGridItemsCtr::init() {
  setAnchor({0, 0});
  setContentSize(kView);
  setTouchPriority(kTablePriority + 1);
  setTouchEnabled(true);
  table_ = TableView::create(kView);
  table_->setOrder(TableView::Order::TopDown);
  table_->setTouchPriority(kTablePriority);
  table_->setSource(this);
  addChild(table_, 0, kTableTag);
  handHolder_ = Node::create();
  addChild(handHolder_, 1);
  showGuides();
  return true;
}

// Rounds up to full rows and adds three spare ones: 9 items make (9 + 3) / 4 = 3, so 6 rows. An
// empty bag would get 3 and is raised to 5.
int QNBagGridItemsCtr::countCells(TableView* /*table*/) {
  const int filled = static_cast<int>(items().getShowBagNum(mask_) + kColumns - 1) / kColumns;
  return std::max(filled + kSpareRows, kFewestRows);
}

void QNBagGridItemsCtr::fillCell(QNTableViewCell* cell, int index) {
  static_cast<QNBagGridItemsCell*>(cell)->show(index, mask_);
}

void QNBagGridItemsCtr::updateAllCell(uint32_t mask) {
  const bool isSameTab = mask == mask_;
  // The places and the distance from the top must both be read before the reload, since the lowest
  // offset changes with the number of rows. At -250 with a minimum of -400 the distance is 150; if
  // one more row makes the minimum -530, the list goes to -380, as far from the top as before.
  const std::vector<Place> before = getPlaces();
  const float scrolled = isSameTab ? table_->getOffset().y - table_->getMinOffset().y : 0;
  mask_ = mask;
  table_->reload();
  const float top = table_->getMinOffset().y;
  if (!table_->isDragging()) table_->setOffset({0, std::max(top, std::min(top + scrolled, table_->getMaxOffset().y))});
  if (!isSameTab) {
    list_ = UnderFinger();  // the player has asked for other items
  } else if (!std::ranges::equal(before, getPlaces(), {}, &Place::item, &Place::item)) {
    if (list_.isMeant()) before_ = before;  // of several moves in a row nobody has seen what came between
    list_.changed();
    // onPressed needs this to allow for scrolling after the move.
    movedAt_ = table_->getOffset();
  }
  showGuides();
}

QNCellItem* QNBagGridItemsCtr::getItem(int position) const {
  const TableCell* row = position < 0 ? nullptr : table_->getCell(position / kColumns);
  return row ? row->getChild<QNCellItem>(position % kColumns) : nullptr;
}

// --- touches

std::vector<QNBagGridItemsCtr::Place> QNBagGridItemsCtr::getPlaces() const {
  std::vector<Place> places;
  for (const TableCell* row : table_->getCells()) {
    for (int place = 0; place < kColumns; ++place) {
      const Node* cell = row->getChildByTag(place);
      if (!cell) continue;
      const PickedItem& item = static_cast<const QNBagGridItemsCell*>(row)->getItem(place);
      places.push_back({{toNode(cell->toWindow({})), cell->getContentSize()}, item});
    }
  }
  return places;
}

int QNBagGridItemsCtr::getCellAt(Vec2 windowPoint) const {
  for (const TableCell* row : table_->getCells()) {
    for (int place = 0; place < kColumns; ++place) {
      const Node* cell = row->getChildByTag(place);
      // A row may reach beyond the list's window; the part that is cut off must not take touches.
      if (!cell || !cell->canBeSeenAt(windowPoint)) continue;
      if (cell->getContentBox().contains(cell->toNode(windowPoint))) return row->getIndex() * kColumns + place;
    }
  }
  return kNoCell;
}

// Just after the list has moved a tap means what lay there before, wherever that is now.
void QNBagGridItemsCtr::onPressed(int position, Vec2 point) {
  // What lies there now is the default. It is replaced only when the list has just moved and an
  // old place lies under the finger. If the table's offset has grown by 30 since the move, a touch
  // at height 200 is looked up at 170.
  touched_ = pick(listed(position, mask_));
  if (list_.isMeant()) return;
  const Vec2 then = toNode(point) - (table_->getOffset() - movedAt_);  // it may have been scrolled since
  const auto lay = std::ranges::find_if(before_, [then](const Place& one) { return one.box.contains(then); });
  if (lay != before_.end()) touched_ = lay->item;
}

void QNBagGridItemsCtr::onTouchMoved(const Touch& touch) {
  const Vec2 way = touch.location - touch.start;
  // Each direction counts by itself: straying 15 by 15 is still a tap, 21 along one of them is
  // not.
  if (isFollowing(touch) && std::max(std::abs(way.x), std::abs(way.y)) > kScrollFrom) forgetTap();
}

void QNBagGridItemsCtr::onTap(int /*position*/, Vec2 point) {
  // While one of these two hands is shown a single tap does nothing, so no tips open in the middle
  // of the double tap.
  const bool guideWantsDoubleTap = getChildByTag(kBook.tag) || getChildByTag(kRemindedGemToSet.tag);
  if (guideWantsDoubleTap || !touched_.look() || !touched_.getRow()) return;
  if (isPicking()) return chooseForSmelting();
  if (touched_.kind == Quen::Msg::ITEM_TYPE_PROPS) {
    kGemToMerge.hide(this);
    kRemindedGemToMerge.hide(this);
    // Without this the next redraw would point at the gem again, as guide_ outlives redraws.
    if (guide_ == kRemindedGemToMerge.step) {
      guide_ = 0;
      guides().setPublicIntParam(-1, kMergeParam);
    }
  }
  QNItemTips::show(point, touched_);
}

// Stays true while the smelting panel is closing; chooseForSmelting then drops the tap, and no
// tips open meanwhile.
bool QNBagGridItemsCtr::isPicking() const { return QNBagSmelt::get() != nullptr; }

void QNBagGridItemsCtr::chooseForSmelting() {
  const GridItemData* item = touched_.find();
  uint32_t chosen = 0;
  // Adding comes last because it changes the picks; a refusal ends here with nothing redrawn.
  if (!item || QNBagSmelt::get()->isClosing() || !items().addItemDataToSmeltData(*item, chosen)) return;
  kPickToSmelt.hide(this);
  guideToSecondPiece();
  QNBagSmelt::get()->addVirtualExp();
  // Redraws the rows in view without a reload, so the list stays where it is under the finger.
  for (const TableCell* row : table_->getCells()) table_->updateCell(row->getIndex());
}

void QNBagGridItemsCtr::guideToSecondPiece() {
  if (!kPickAgain.hasBegun()) return kPickAgain.hide(this);
  const int position = findLeftToSmelt();
  if (position == kNoCell) return guides().setOneStepNextBegin(kPickAgain.step);  // there is none
  kPickAgain.show(this, aimAt(position));
}

// The panel beside the bag decides: gem merging takes the item first, then the role's board; with
// neither open, props are used and other items put on. The item is found afresh, since it may have
// gone after the press.
void QNBagGridItemsCtr::DoubleClickItem(int /*position*/) {
  const GridItemData* item = touched_.find();
  if (!item || !touched_.getRow() || getChildByTag(kRemindedGemToMerge.tag) || isPicking()) return;
  if (QNGemNewUpgrade* gems = QNGemNewUpgrade::get()) return gems->setItemIndex(item->cellIndex);
  if (hud::isOpen(panelTags::kRoleBoard)) return offerGemToBoard();
  if (item->kind == Quen::Msg::ITEM_TYPE_PROPS) return use();
  putOn(touched_, hub().getRoleId(), [] { QNAudioManager::play("soundAndriod/music/qnChangeEquip.mp3"); });
}

void QNBagGridItemsCtr::offerGemToBoard() {
  // Needs an item that is still there; DoubleClickItem has checked that just before.
  const GridItemData& gem = *touched_.find();
  if (gem.propsType != PROPS_GEM) return;
  if (!suitsBoard(gem)) return notice::show("colorNotTrue");
  kGemToSet.hide(this);
  QNNewRoleAndEquipController::get()->reSetSelf(gem.cellIndex);
}

void QNBagGridItemsCtr::use() {
  if (touched_.getRow()->getString("can_use") != "1") return;
  // Read before useProps, after which the item may be gone from its cell.
  const bool isBook = touched_.find()->propsType == PROPS_OCCULT_BOOK;
  if (!useProps(touched_, From::Bag) || !isBook) return;
  kBook.hide(this);
  if (guide_ == kBook.step) guide_ = 0;
  if (!guides().getIsBegin(kOccultGuide)) return;
  QNMainScene::get()->enterOccultSciences();
  if (auto* sciences = hud::find<QNOccultSciences>(panelTags::kOccult)) sciences->begainGuide();
}

// --- the guide

void QNBagGridItemsCtr::showGuides() {
  // The first three hands each go with one tab. The three reminders last through guide_: smelting
  // takes their hands back but leaves guide_ as it is, so they return under another tab. If
  // several have begun, the last in the loop wins.
  pointUnder(ITEM_MASK_CAN_DROP, kPickToSmelt, 0);
  pointUnder(ITEM_MASK_GEM, kGemToSet, findGemForBoard());
  pointUnder(ITEM_MASK_GEM, kGemToMerge, 0);
  if (!items().hasSmeltData()) kPickAgain.hide(this);  // burnt already, or given back
  const bool isForSmelting = mask_ == ITEM_MASK_CAN_DROP;
  for (const GuidePointer& pointer : {kBook, kRemindedGemToMerge, kRemindedGemToSet}) {
    if (isForSmelting) {
      pointer.takeBack(this);  // a tap would burn the item
    } else if (pointer.hasBegun()) {
      guide_ = pointer.step;
    }
  }
  if (isForSmelting) return;
  if (guide_ == kBook.step) keepPointing(kBook, 0);
  if (guide_ == kRemindedGemToMerge.step) {
    keepPointing(kRemindedGemToMerge, findPosition(guides().getPublicIntParam(kMergeParam)));
  }
  if (guide_ == kRemindedGemToSet.step) {
    keepPointing(kRemindedGemToSet, findPosition(guides().getPublicIntParam(kSetParam)));
  }
}

// The hand goes with the items at which it points, and comes back with them.
void QNBagGridItemsCtr::pointUnder(uint32_t mask, const GuidePointer& pointer, int position) {
  if (mask_ != mask || !listed(position, mask_)) return pointer.takeBack(this);
  if (pointer.hasBegun()) pointer.show(this, aimAt(position));
}

// aimAt runs at each redraw, so the hand follows the item to a new position; show runs only when
// the hand is not there yet.
void QNBagGridItemsCtr::keepPointing(const GuidePointer& pointer, int position) {
  Node* target = aimAt(position);
  if (!getChildByTag(pointer.tag)) pointer.show(this, target);
}

// Rows are used again as they scroll, so the hand stands on a node of its own that follows the item.
Node* QNBagGridItemsCtr::aimAt(int position) {
  aim_ = position;
  if (position == kNoCell) return nullptr;
  // The row must be in view before update(0), because getItem finds nothing in a row that is
  // scrolled out.
  table_->scrollToIndex(position / kColumns);
  update(0);
  scheduleUpdate();
  return handHolder_;
}

void QNBagGridItemsCtr::update(float /*seconds*/) {
  const QNCellItem* item = getItem(aim_);
  handHolder_->setVisible(item != nullptr);
  if (item) handHolder_->setPosition(toNode(item->toWindow(item->getIcon()->getPosition())));
}

int QNBagGridItemsCtr::findPosition(int32_t bagCell) const {
  // The guide names a cell of the bag, which has no fixed position in a filtered list, so the list
  // is searched for it.
  for (int position = 0; const GridItemData* item = listed(position, mask_); ++position) {
    if (item->cellIndex == bagCell) return position;
  }
  return kNoCell;
}

// The first item of which not all is in the furnace.
int QNBagGridItemsCtr::findLeftToSmelt() const {
  uint32_t chosen = 0;
  for (int position = 0; const GridItemData* item = listed(position, mask_); ++position) {
    // A stack of 10 with 4 chosen still counts; with all 10 chosen it is passed over.
    if (!items().checkIsInSmeltDataByIndex(item, chosen) || chosen < item->count) return position;
  }
  return kNoCell;
}

// With the role's panel closed suitsBoard refuses every gem, and this gives kNoCell.
int QNBagGridItemsCtr::findGemForBoard() const {
  for (int position = 0; const GridItemData* item = listed(position, mask_); ++position) {
    if (suitsBoard(*item)) return position;
  }
  return kNoCell;
}
