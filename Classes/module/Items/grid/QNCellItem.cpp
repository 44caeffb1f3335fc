/*
 * Draws one item in its frame, and a shop's goods built around such an item. Each node takes its
 * size from its background picture, so the background has to be added before any child is placed
 * by that size. Cells are reused: updateItem overwrites whatever the last item left, showEmpty
 * builds on it, and the shop's version hands the item part on to its inner cell.
 */
#include "module/Items/grid/QNCellItem.h"

#include "Hub.h"
#include "engine/draw/Label.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNLabelTTF.h"

using namespace engine;

namespace {

// Null means that the picture could not be made; both init functions then fail. The negative z
// keeps it behind the other children.
Sprite* addBackground(Node* cell, const char* picture) {
  Sprite* background = QNParts::picture(cell, picture, {.z = -1});
  if (background) cell->setContentSize(background->getContentSize());
  return background;
}

}  // namespace

// --- an item

bool QNCellItem::init(const Look& look) {
  if (!addBackground(this, look.frame)) return false;
  QNAward::loadIcons();
  icon_ = QNParts::add(this, Sprite::create(), {QNParts::middleOf(this), QNParts::kMiddle, 0, look.iconTag});
  count_ = Label::create("", QNLabelTTF::kPlainFont, look.countSize);
  QNLabelTTF::addShadow(count_);
  // Anchored at its lower right corner, so longer numbers grow to the left and stay 13 from the
  // edge.
  QNParts::put(this, count_, {{getContentSize().width - 13, 9}, {1, 0}, 2, look.countTag});
  return true;
}

// A row whose picture is missing hides the icon and its quality frame but still shows the count. A
// count of 1 is left blank, 5 shows "5". The lock goes too, as the cell may have been a locked one
// before.
void QNCellItem::updateItem(const QNTextReader* row, uint32_t count) {
  const bool hasIcon = row && !QNModel::breakIf(!icon_->setFrame(row->getString("icon_id")));
  icon_->setVisible(hasIcon);
  QNQualityIcon::AddQualityIconByDic(icon_, hasIcon ? row : nullptr);
  showCount(row && count > 1 ? std::to_string(count) : "");
  removeChildByTag(kLockTag);
}

void QNCellItem::showEmpty(bool isLocked) {
  // Clears count, quality and any earlier lock first, so repeated calls never pile up locks.
  updateItem(nullptr, 0);
  icon_->setVisible(icon_->setFrame("backGround.png"));
  Sprite* lock = isLocked ? Sprite::createWithFrame("lock.png") : nullptr;
  if (!lock) return;
  lock->setScale(0.6f);
  lock->setOpacity(130);
  QNParts::centre(this, lock, kLockTag, 1);
}

void QNCellItem::showCount(const std::string& text, Color3 color) {
  count_->setText(text);
  count_->setColor(color);
  count_->setVisible(true);
}

void QNCellItem::hideCellItem() {
  icon_->setVisible(false);
  count_->setVisible(false);
}

// Brings back what hideCellItem hid without redrawing: picture and text are those last set.
void QNCellItem::showCellItem(bool withCount) {
  icon_->setVisible(true);
  count_->setVisible(withCount);
}

// --- goods

bool QNShopItem::init(const Callback<Node*>& onBuy) {
  // Loaded before the button is made, because its pictures are looked up by frame name.
  frames::load("UI/Package/shop.plist");
  item_ = QNCellItem::create();
  buy_ = QNMenu::createWithMenuItem(Sprite::createWithFrame("shop_commit.png"),
                                    Sprite::createWithFrame("shop_haveBuy.png"), say("shop buy"), onBuy);
  if (!item_ || !buy_ || !addBackground(this, "UI/Package/itme_back.png")) return false;
  const Size size = getContentSize();
  item_->setPosition(6, (size.height - item_->getContentSize().height) / 2);
  addChild(item_);
  name_ = addLine(size.height - 5);
  price_ = addLine(size.height - 35);

  QNMenuItem* button = buy_->getQNMenuItem();
  button->setTag(kBuyButton);
  button->setFontSize(22);
  // Leaves 10 free at the right: in a cell 300 wide, a button of 80 starts at 210.
  buy_->setPosition(size.width - 10 - button->getContentSize().width, 10);
  addChild(buy_);
  return true;
}

Label* QNShopItem::addLine(float top) {
  // The box starts at the left edge and is 10 narrower than the cell, so right-aligned text ends
  // 10 before the border.
  const Size box{getContentSize().width - 10, 30};
  return QNParts::label(this, "", {.box = box, .align = HAlign::Right}, {{0, top}, QNParts::kTopLeft});
}

void QNShopItem::updateItem(const QNTextReader* row, uint32_t count) {
  setVisible(row != nullptr);
  item_->updateItem(row, count);
  if (!row) return;
  name_->setText(row->getString("name"));
  price_->setText(say("coin") + row->getString("buy_price"));
}

// updateItem does not touch the button, so a reused cell needs this call as well to lose its
// bought state.
void QNShopItem::updateButton(bool bought) {
  buy_->getQNMenuItem()->setString(say(bought ? "bought" : "shop buy"));
  buy_->getQNMenuItem()->setEnabled(!bought);
}
