#include "module/Farm/QNWater.h"

#include <algorithm>

#include "Hub.h"
#include "module/Farm/QNTree.h"
#include "module/Farm/QNTreeData.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/model/QNPbDictListController.h"
#include "module/newGuide/GuidePointer.h"

using namespace engine;

namespace {

constexpr int kLayout = 1000;
constexpr int kRowTag = 1;
constexpr GuidePointer kGuide{823, 16004, false};

NineSlice* createBackground(const char* file) {
  NineSlice* plate = NineSlice::create(file);
  if (plate) plate->setPreferredSize({905, 117});
  return plate;
}

}  // namespace

QNWater::QNWater() = default;
QNWater::~QNWater() = default;

bool QNWater::init() {
  QNAward::loadIcons();
  fruitKinds_ = QNPbDictListController::createWithPdbAndHash("xml/farm_total.pbd");
  if (QNModel::breakIf(!fruitKinds_) || !load("panelkit/jiaoshui.json", Fit::Parent, kLayout)) return false;
  setButtons({{kClose, &QNWater::close}});
  TableView* table = TableView::create(this, Size{910, 490});
  table->setEvents(this);
  table->setTouchPriority(-101);
  QNParts::put(this, table, {.at = {185, 97}, .z = 1, .tag = kTable});

  const int kinds = countCells(table);
  const Node* topRow = table->getCell(kinds - 1);
  const Node* row = topRow ? topRow->getChildByTag(kRowTag) : nullptr;
  const auto* use = row ? row->getChild<QNMenu>(kClose + kinds) : nullptr;
  if (use) kGuide.showIfBegun(this, use->getQNMenuItem());
  return setModal(80, kClose);
}

int QNWater::countCells(TableView* /*table*/) { return std::max(static_cast<int>(fruitKinds_->count()) - 1, 0); }

QNTableViewCell* QNWater::createCell(TableView* table, int index) {
  QNTableViewCell* cell =
      QNTableViewCell::create(getCellSize(table, index), createBackground("gameUI/common/table_nor.png"),
                              createBackground("gameUI/common/table_sel.png"));
  if (cell) cell->setBgAnchorPointAndPostion({0, 0}, {0, 4});
  return cell;
}

void QNWater::fillCell(QNTableViewCell* cell, int index) {
  const auto kind = static_cast<uint32_t>(index + 1);
  cell->removeChildByTag(kRowTag);
  const QNPbdRow* fruit = fruitKinds_->getDict(kind);
  if (QNModel::breakIf(!fruit)) return;
  Node* row = QNParts::add(cell, Node::create(), {.z = QNTableViewCell::kBackgroundZ + 1, .tag = kRowTag});
  Node* frame = QNParts::picture(row, "gameUI/common/itemFrame.png", {.at = {5, 10}, .tag = 1000});
  QNParts::picture(frame, fruit->getString("icon"), {QNParts::middleOf(frame), QNParts::kMiddle, 0, 1001});

  int tag = 1002;
  const auto write = [&](const std::string& text, float x, float size, Color3 color) {
    QNParts::label(row, text, {.size = size, .color = color}, {{x, 58.5f}, QNParts::kLeft, 0, tag++});
  };
  write(fruit->getString("describe"), 135, 26, colors::kBrown);
  write(say("Farmshouhuohou"), 300, 20, colors::kBrown);
  write(fruit->getString("effectdescribe"), 370, 20, {190, 40, 0});
  write(say("Farmchengshushijian"), 500, 20, colors::kBrown);
  write(fruit->getString("timedescribe"), 570, 20, {0, 110, 175});
  QNParts::button(row, {.picture = "gameUI/common/button1.png", .caption = say("Farmshiyong"), .priority = -100},
                  {this, [this, kind](Node*) { plant(kind); }},
                  {.at = {770, 30}, .z = 1000, .tag = kClose + index + 1});
}

void QNWater::plant(uint32_t kind) {
  if (isClosing()) return;
  farm().reqNewFruit(kind);
  kGuide.hide(this);
  if (auto* tree = dynamic_cast<QNTree*>(getParent())) tree->guideToFruit();
  close();
}
