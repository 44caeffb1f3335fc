/*
 * Fills one table view with either VIP levels or recharge products, and the kind given to init
 * decides the pictures, the sizes and what a row holds. A touch on a level only lights the row and
 * stores its index in vip(), where the VIP panel picks it up in its next update. Product rows
 * ignore touches and act through their own button, whose tag carries the row.
 */
#include "module/role/vip/QNViplistView.h"

#include "Hub.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNGradualFont.h"
#include "module/payCharge/QNPayDataManage.h"
#include "module/role/vip/QNVipData.h"

using namespace engine;

bool QNViplistView::init(Kind kind, int rows) {
  const bool isLevels = kind == kLevels;
  kind_ = kind;
  rows_ = rows;
  frames::load(isLevels ? "UI/Role/vipview.plist" : "UI/PetBoard/PetBoard.plist");
  normal_ = frames::find(isLevels ? "vipnormal.png" : "BGCellNode.png");
  selected_ = frames::find(isLevels ? "vipselect.png" : "MaskCellSel.png");
  // Both frames are needed from here on: the size of a product row and the width of its list are
  // taken from them.
  if (QNModel::breakIf(!normal_ || !selected_)) return false;
  rowSize_ = isLevels ? Size{179, 76} : normal_->getSize();
  setAnchor({0, 0});
  setContentSize(isLevels ? Size{179, 456} : Size{selected_->getSize().width, 465});

  table_ = QNParts::add(this, TableView::create(getContentSize()), {.tag = kTable});
  table_->setOrder(TableView::Order::TopDown);
  table_->setTouchPriority(isLevels ? 89 : -100);
  // Set after the row count and row size, which the table asks its source for.
  table_->setSource(this);
  table_->setEvents(this);
  return true;
}

// An index outside the list is ignored. This only lights and scrolls; unlike a touch, it does not
// change the chosen level in vip().
void QNViplistView::setCellHighlightByIndex(int index) {
  if (index < 0 || index >= rows_) return;
  table_->highlight(index);
  table_->scrollToIndex(index);
}

void QNViplistView::onCellTouched(TableView* table, TableCell* cell) {
  if (kind_ != kLevels) return;
  table->highlight(cell->getIndex());
  vip().setCurrentIndex(cell->getIndex());
}

// A row is lit while the finger is on it.
void QNViplistView::onCellHighlighted(TableView* /*table*/, TableCell* cell) {
  static_cast<QNTableViewCell*>(cell)->setCellHighLight(true);
}

// Asks the cell instead of simply switching the light off, so that the chosen row stays lit when
// the finger leaves it.
void QNViplistView::onCellUnhighlighted(TableView* /*table*/, TableCell* cell) {
  static_cast<QNTableViewCell*>(cell)->setCellHighLight(cell->isHighlighted());
}

// --- rows

QNTableViewCell* QNViplistView::createCell(TableView* /*table*/, int /*index*/) {
  return QNTableViewCell::create(rowSize_, Sprite::createWithFrame(normal_.get()),
                                 Sprite::createWithFrame(selected_.get()));
}

void QNViplistView::fillCell(QNTableViewCell* cell, int index) {
  // A cell may come back for another index, so its former content is removed before the new row is
  // added.
  cell->removeChildByTag(kRow);
  Node* row = QNParts::add(cell, Node::create(), {.z = QNTableViewCell::kBackgroundZ + 1, .tag = kRow});
  kind_ == kLevels ? fillLevel(row, index) : fillProduct(row, index);
}

void QNViplistView::fillLevel(Node* row, int level) {
  QNGradualFont* number =
      QNGradualFont::create(QNGradualFont::kFill, std::to_string(level), QNLabelTTF::kPlainFont, 48, 1);
  QNParts::put(row, number, {.tag = kNumber});
  QNLayoutConfig::layoutByConfig("QNVipconfig", row);
}

void QNViplistView::fillProduct(Node* row, int index) {
  const QNPayDataManage& products = *hub().getPayDataMgr();
  const auto product = static_cast<unsigned>(index);
  const Sprite* icon = QNParts::picture(row, "UI/common/gold.png", {.at = {10, 60}, .tag = kGoldIcon});
  // The title starts at the right edge of the gold icon, or at 10 if that picture is missing.
  QNParts::label(row, products.getSkuTitle(product), {.size = 22, .color = colors::kYellow},
                 {.at = {icon ? icon->getBoundingBox().maxX() : 10, 60}, .tag = kTitle});
  QNParts::label(row, products.getSkuPrice(product), {.size = 22}, {.at = {10, 10}, .tag = kPrice});
  QNParts::button(row, {"UI/common/buttonBuy.png", "UI/common/buttonBuySelect3d.png", say("exchangeGold")},
                  {this, &purchaseAnItem}, {.at = {155, 10}, .tag = kFirstBuyButton + index});
}

// Undoes the tag given in fillProduct: row 3 has the button tag 10003, which gives product 3
// again.
void QNViplistView::purchaseAnItem(Node* button) {
  hub().getPayDataMgr()->reqDevelopPayload(static_cast<unsigned>(button->getTag() - kFirstBuyButton));
}
