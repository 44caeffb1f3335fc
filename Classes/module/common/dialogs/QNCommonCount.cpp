/*
 * Builds a number picker from two buttons and a disabled edit box, set out as a row or a column.
 * number_ holds the value and the box mirrors it, so changes go through setNumValue, which writes
 * both. setNumValue takes what it is given and checks no limit.
 */
#include "module/common/dialogs/QNCommonCount.h"

#include <algorithm>

#include "Hub.h"
#include "QNMessageBox.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"

using namespace engine;

QNCommonCount* QNCommonCount::create(int type, Size boxSize) { return makeInit<QNCommonCount>(type, boxSize); }

bool QNCommonCount::init(int type, Size boxSize) {
  Node* frame = Node::create();
  // Must be there before the buttons, since addButton finds it by its tag.
  addChild(frame, 0, kFrame);
  QNMenu* plus = addButton("panelkit/public/jiahao_xiao.png", kPlus, &QNCommonCount::addOne);
  QNMenu* minus = addButton("panelkit/public/jianhao_xiao.png", kMinus, &QNCommonCount::takeOne);
  NineSlice* background = NineSlice::create("gameUI/login/nicename_box.png");
  if (QNModel::breakIf(!plus || !minus || !background)) return false;
  if (boxSize.width <= 0 || boxSize.height <= 0) boxSize = {115, 53};

  // It only shows the number: what one could type there would not count.
  box_ = EditBox::create(boxSize, background);
  box_->setEnabled(false);
  box_->setFontColor(colors::kBrightGreen);
  box_->setAnchor({0, 0});
  frame->addChild(box_, 0, kBox);
  // Has to wait until box_ exists, because setNumValue writes into it.
  setNumValue(number_);

  const Size button = minus->getQNMenuItem()->getContentSize();
  // With buttons 30 high and a box of 53, the plus hangs by its top edge from 2 * 30 + 53 = 113,
  // the box starts at 30 and the minus stays at 0.
  if (type == COUNT_COLUMN) {
    plus->setAnchor({0, 1});
    plus->setPosition(0, 2 * button.height + boxSize.height);
    box_->setScale(0.6f, 0.7f);
    box_->setPosition(5, button.height);
  } else if (type == COUNT_ROW) {
    // With buttons of 40 by 30 and a box of 115 by 53, the box lies at x 40 and y -11.5, level
    // with their middle, and the minus follows at 155.
    box_->setPosition(button.width, (button.height - boxSize.height) / 2);
    minus->setPosition(button.width + boxSize.width, 0);
  }
  return true;
}

QNMenu* QNCommonCount::addButton(const char* picture, int tag, void (QNCommonCount::*onTap)()) {
  QNMenu* menu = QNMenu::createWithMenuItem(picture, "", "", {this, onTap});
  if (!menu) return nullptr;
  menu->setAnchor({0, 0});
  menu->setPosition(0, 0);
  menu->getQNMenuItem()->setTag(tag);
  getChildByTag(kFrame)->addChild(menu, 0, tag);
  return menu;
}

// A negative limit counts as 0. A number chosen earlier is overwritten, so set the limit first and
// the number after it.
void QNCommonCount::setMinValue(int number) {
  least_ = static_cast<uint32_t>(std::max(number, 0));
  setNumValue(least_);
}

void QNCommonCount::setNumValue(uint32_t number) {
  number_ = number;
  box_->setText(std::to_string(number));
}

void QNCommonCount::addOne() {
  if (number_ != most_) return setNumValue(number_ + 1);
  if (!message_.empty()) QNParts::tipsBox(this, message_, kMessage);
}

// Comparing before subtracting also keeps the unsigned number from wrapping round when the limit
// is 0.
void QNCommonCount::takeOne() {
  if (number_ > least_) setNumValue(number_ - 1);
}
