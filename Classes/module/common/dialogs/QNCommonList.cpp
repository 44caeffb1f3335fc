/*
 * Opens a window with a table of props and reports the index of the row that is tapped. init
 * refuses an empty list or a missing callback, so onCellTouched can call onChosen_ without a
 * check. The table is told of cellCount_ rows, which may be more than items_ holds; makeCell and
 * onCellTouched therefore both compare the index with items_.size(), and a surplus row has only
 * its background and ignores taps.
 */
#include "module/common/dialogs/QNCommonList.h"

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/widgets/QNFigureLayer.h"

using namespace engine;
using Quen::Msg::ITEM_TYPE_PROPS;

QNCommonList* QNCommonList::create(const std::vector<uint32_t>& items, int cellCount, Callback<int> onChosen) {
  return makeInit<QNCommonList>(items, cellCount, std::move(onChosen));
}

bool QNCommonList::init(const std::vector<uint32_t>& items, int cellCount, Callback<int> onChosen) {
  if (QNModel::breakIf(items.empty() || !onChosen)) return false;
  const Sprite* background = QNParts::picture(this, "UI/gem/gemListBg.jpg", {.z = 1, .tag = kBackgroundTag});
  if (!background) return false;
  items_ = items;
  cellCount_ = cellCount;
  onChosen_ = std::move(onChosen);
  const Size size = background->getContentSize();
  setContentSize(size);

  // The width is less by twice the 8 of the position, which leaves the same margin on both sides.
  // Of the 102 taken from the height, 50 lie below the table and 52 above it.
  TableView* table = TableView::create(this, Size{size.width - 16, size.height - 102});
  table->setOrder(TableView::Order::TopDown);
  table->setEvents(this);
  table->setTouchPriority(kPriority);
  table->setPosition(8, 50);
  addChild(table, 2);

  QNFigureLayer* frame = QNFigureLayer::create();
  addChild(frame, 3);
  frame->setItems(QNFIGURE_MESSAGE_BOX);
  frame->setCloseButton({this, &QNCommonList::close}, QNMenu::kPriority);
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

// Claims each touch, even the one beside the window that closes it.
bool QNCommonList::onTouchBegan(const Touch& touch) {
  if (!isTouched(touch)) close();
  return true;
}

TableCell* QNCommonList::makeCell(TableView* table, int index) {
  TableCell* cell = table->takeReusableCell();
  if (!cell) cell = TableCell::create();
  // A reused cell still has the pictures and labels of its former row, and the new ones would lie
  // over them.
  cell->removeAllChildren();
  QNParts::picture(cell, "UI/gem/gemListCellBg.png", {});
  if (static_cast<size_t>(index) < items_.size()) fillRow(cell, items_[static_cast<size_t>(index)]);
  return cell;
}

// An id that has no entry leaves the row with its background alone. The quality decides only the
// colour of the name; a pet_point of 25 ends the second line with "+25".
void QNCommonList::fillRow(Node* row, uint32_t item) {
  const auto* props = items().getItemDictById(ITEM_TYPE_PROPS, item);
  if (QNModel::breakIf(!props)) return;
  Sprite* frame = QNParts::picture(row, "UI/common/itemFrame.png", {{0, 2}});
  if (!frame) return;
  frame->setScale(0.9f);
  QNParts::centre(frame, QNQualityIcon::CreateIconWithQualityByID(item, ITEM_TYPE_PROPS), kNoTag);
  const Color3 quality = QNPackageModel::getColorByQuality(props->getInt("quality"));
  QNParts::label(row, props->getString("name"), {.color = quality, .room = 156}, {{120, 58}});
  const std::string worth = say("composeName") + "  +" + std::to_string(props->getUInt("pet_point"));
  QNParts::label(row, worth, {.color = colors::kGreen}, {{120, 10}});
}

void QNCommonList::onCellTouched(TableView* /*table*/, TableCell* cell) {
  if (static_cast<size_t>(cell->getIndex()) >= items_.size()) return;
  // The callback may take this window off its parent. The extra reference keeps the object alive
  // until close has returned.
  const Ptr<QNCommonList> held(this);
  onChosen_(cell->getIndex());
  close();
}
