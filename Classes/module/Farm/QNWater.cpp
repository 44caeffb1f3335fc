/*
 * Builds the seed list from the fruit table and asks the server to plant the kind whose button is
 * tapped. The fruit table has to be loaded before the TableView exists, since the callbacks that
 * count and fill the rows read it. A row's index plus 1 is its kind, which is both the key in the
 * fruit table and the offset of the button's tag.
 */
#include "module/Farm/QNWater.h"

#include <algorithm>

#include "Hub.h"
#include "module/Farm/QNTreeData.h"
#include "module/Farm/QNWaterTableCell.h"
#include "module/common/panel/QNParts.h"
#include "module/model/QNPbDictListController.h"
#include "module/newGuide/GuidePointer.h"

using namespace engine;

namespace {

constexpr int kLayout = 1000;
constexpr GuidePointer kGuide{823, 16004, false};

}  // namespace

QNWater::QNWater() = default;
QNWater::~QNWater() = default;

bool QNWater::init() {
  fruitKinds_ = QNPbDictListController::createWithPdbAndHash("xml/farm_total.pbd");
  if (QNModel::breakIf(!fruitKinds_) || !load("panelkit/jiaoshui.json", Fit::Parent, kLayout)) return false;
  setButtons({{kClose, &QNWater::close}});
  TableView* table = TableView::create(this, Size{910, 490});
  table->setEvents(this);
  table->setTouchPriority(-101);
  QNParts::put(this, table, {.at = {185, 97}, .z = 1, .tag = kTable});

  // The row with the last index counts as the top one. With 5 kinds it is index 4, and its button
  // has the tag 12001 + 5 = 12006, the same that fillCell gives it.
  const Node* topRow = table->getCell(countCells(table) - 1);
  const auto* use = topRow ? topRow->getChild<QNMenu>(kClose + countCells(table)) : nullptr;
  if (use) kGuide.showIfBegun(this, use->getQNMenuItem());
  return setModal(80, kClose);
}

// The kinds are numbered from 1 on; the table's version is a key too.
int QNWater::countCells(TableView* /*table*/) { return std::max(static_cast<int>(fruitKinds_->count()) - 1, 0); }

Size QNWater::getCellSize(TableView* /*table*/, int /*index*/) { return QNWaterTableCell::kSize; }

QNTableViewCell* QNWater::createCell(TableView* /*table*/, int /*index*/) { return QNWaterTableCell::create(); }

void QNWater::fillCell(QNTableViewCell* cell, int index) {
  const auto kind = static_cast<uint32_t>(index + 1);
  const auto read = [&](const char* column) { return fruitKinds_->getChildCCStringValueForKey(kind, column); };
  auto* row = static_cast<QNWaterTableCell*>(cell);
  row->updateCell(read("icon"), read("describe"), read("effectdescribe"), read("timedescribe"));
  row->setButton(kClose + index + 1, {this, [this, kind](Node*) { plant(kind); }});
}

void QNWater::plant(uint32_t kind) {
  // A second tap while the panel is on its way out must not plant another fruit.
  if (isClosing()) return;
  farm().reqNewFruit(kind);
  kGuide.hide(this);
  close();
}
