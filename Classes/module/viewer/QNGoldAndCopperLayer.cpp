/*
 * Builds a row from an optional icon, an optional colon and a formatted amount, and keeps the
 * amount current. `refresh` is the way to a new number: it reads the amount, formats it, fits it
 * into the room and lays the row out again. Size, font and shadow go through `updateUI` instead,
 * which restyles both labels and leaves the number alone. The layer listens for changes only
 * between `onEnter` and `onExit`.
 */
#include "module/viewer/QNGoldAndCopperLayer.h"

#include <cstdio>

#include "Hub.h"
#include "engine/base/Notifications.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/model/QNRoleModel.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

QNGoldAndCopperLayer* QNGoldAndCopperLayer::create(QN_PROPERTY_TYPE property, bool colon, QN_COUT_TYPE countType,
                                                   bool icon) {
  return makeInit<QNGoldAndCopperLayer>(property, colon, countType, icon);
}

bool QNGoldAndCopperLayer::init(QN_PROPERTY_TYPE property, bool colon, QN_COUT_TYPE countType, bool icon) {
  if (QNModel::breakIf(!initWithSprite(nullptr))) return false;
  property_ = property;
  countType_ = countType;
  font_ = QNLabelTTF::kPlainFont;
  // The padding counts for each node: an icon 20 wide, a colon of 5 and an amount of 40 give a row
  // of 22 + 7 + 42 = 71.
  setPaddingMid(2);
  if (icon) addChildNode(Sprite::create(property == PROPERTY_GOLD ? "UI/common/gold.png" : "UI/common/coin.png"));
  if (colon) {
    colon_ = Label::create(say("Operator_Colon"), font_, fontSize_);
    addChildNode(colon_.get());
  }
  // It starts empty, and `refresh` fills it. The label must exist by then, because `refresh` uses
  // it without a check.
  amount_ = Label::create("", font_, fontSize_);
  addChildNode(amount_.get());
  refresh();
  return true;
}

void QNGoldAndCopperLayer::onEnter() {
  QNTipsAutoSizeHorizontal::onEnter();
  notifications::observe(notification(), {this, &QNGoldAndCopperLayer::refresh});
  refresh();  // it may have missed a change while it was off stage
}

void QNGoldAndCopperLayer::onExit() {
  notifications::ignore(notification(), this);
  QNTipsAutoSizeHorizontal::onExit();
}

// Until the role's attributes have come, the login's answer knows it.
uint32_t QNGoldAndCopperLayer::getAmount() const {
  const QNRolePropertyMgr* attributes = hub().getPropertyInstance();
  const bool isGold = property_ == PROPERTY_GOLD;
  if (attributes && attributes->getQNRoleById(hub().getRoleId())) {
    return attributes->getU32RoleAtributeById(hub().getRoleId(), isGold ? ROLE_GOLD : ROLE_COPPER);
  }
  const Quen::Msg::RoleQryRsp& role = hub().roleModel->getRoleData();
  return isGold ? role.gold() : role.copper();
}

void QNGoldAndCopperLayer::refresh() {
  amount_->setText(getWithFormat(getAmount(), countType_));
  // The order matters: fitting needs the new text, and the layout measures the nodes, so it comes
  // last.
  QNParts::fitInto(amount_.get(), room_);
  updateContentSize();
}

// --- looks

void QNGoldAndCopperLayer::setFontSize(float size) {
  fontSize_ = size;
  updateUI();
}

void QNGoldAndCopperLayer::setFontName(const std::string& font) {
  font_ = font;
  updateUI();
}

void QNGoldAndCopperLayer::setFontColor(Color3 color) { amount_->setColor(color); }

void QNGoldAndCopperLayer::setShadow(bool on) {
  shadow_ = on;
  updateUI();
}

void QNGoldAndCopperLayer::setRoom(float width) {
  room_ = width;
  refresh();
}

void QNGoldAndCopperLayer::updateUI() {
  for (Label* label : {amount_.get(), colon_.get()}) {
    if (!label) continue;
    label->setFont(font_);
    label->setFontSize(fontSize_);
    if (shadow_ && colon_) QNLabelTTF::addShadow(label);
  }
  updateContentSize();
}

// Amounts below 10000 are written in full whatever the type. 25000 gives "2" and the unit with
// COUNT_WHOLE, but "2.5" with COUNT_POINT; 20000 gives "2" with both, as an even multiple gets no
// ".0". COUNT_WHOLE cuts off and COUNT_POINT rounds: 19999 becomes "1" with the first and "2.0"
// with the second.
std::string QNGoldAndCopperLayer::getWithFormat(uint64_t amount, QN_COUT_TYPE type) {
  constexpr uint64_t kUnit = 10000;
  if (type == COUNT_FULL || amount < kUnit) return std::to_string(amount);
  const std::string& unit = say("Miriade");
  if (type == COUNT_WHOLE || amount % kUnit == 0) return std::to_string(amount / kUnit) + unit;
  char text[32];
  std::snprintf(text, sizeof text, "%.1f", static_cast<double>(amount) / kUnit);
  return text + unit;
}
