#include "module/role/head/QNRoleHead.h"

#include <utility>

#include "Hub.h"
#include "QNMenuController.h"
#include "QNMessageBox.h"
#include "engine/draw/ProgressBar.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/vip/QNVipData.h"
#include "module/viewer/QNGoldAndCopperLayer.h"
#include "module/viewer/QNMaskSprite.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;

namespace Quen {

namespace {

Sprite* createFace(const std::string& frame) {
  return QNMaskSprite::create(Sprite::createWithFrame(frame), Sprite::createWithFrame("roleHeadMask.png"));
}

}  // namespace

// --- building

QNRoleHead* QNRoleHead::create(Callback<> onPortrait) { return makeInit<QNRoleHead>(std::move(onPortrait)); }

bool QNRoleHead::init(Callback<> onPortrait) {
  frames::load("gameUI/role/roleHead/rolehead.plist");
  Sprite* plate = Sprite::createWithFrame("roleHeadDi.png");
  if (QNModel::breakIf(!plate)) return false;
  plate->setAnchor({0, 0});
  plate->setPosition(11, 0);
  addChild(plate);
  setContentSize({0, plate->getContentSize().height + 6});
  addStamina();
  levelText_ = addLabel(20, {155, 42, 34}, {32, 93}, kLevelText);
  addMoney();
  addButtons(std::move(onPortrait));
  scheduleUpdate();
  return true;
}

Label* QNRoleHead::addLabel(float size, Color3 color, Vec2 position, int tag) {
  Label* label = Label::create("", QNLabelTTF::kPlainFont, size);
  label->setColor(color);
  label->setPosition(position);
  addChild(label, 6, tag);
  return label;
}

void QNRoleHead::addStamina() {
  staminaText_ = addLabel(18, {57, 20, 0}, {219, 36}, kStaminaText);
  staminaText_->setText(say("apValue") + " 0");
  Sprite* fill = Sprite::createWithFrame("tili.png");
  if (QNModel::breakIf(!fill)) return;
  staminaBar_ = ProgressBar::create(fill);
  staminaBar_->setAnchor({0.5f, 0.5f});
  staminaBar_->setPosition(223, 36);
  staminaBar_->setMiddle({0, 0});
  staminaBar_->setChangeRate({1, 0});
  addChild(staminaBar_, 0, kStaminaBar);
}

void QNRoleHead::addMoney() {
  for (const QN_PROPERTY_TYPE property : {PROPERTY_GOLD, PROPERTY_COPPER}) {
    auto* amount = QNGoldAndCopperLayer::create(property, false, COUNT_POINT, false);
    if (QNModel::breakIf(!amount)) continue;
    amount->setFontSize(24);
    amount->setShadow(true);
    amount->setPosition(property == PROPERTY_GOLD ? 154 : 259, 56);
    addChild(amount, 1, property == PROPERTY_GOLD ? kGold : kCopper);
  }
}

void QNRoleHead::addButtons(Callback<> onPortrait) {
  QNMenu* menu = QNMenu::create();
  menu->setTouchPriority(QNMenuController::kHudPriority);
  menu->setPosition(0, 0);
  addChild(menu, 4, kMenu);

  portrait_ = MenuItemSprite::create(Node::create(), nullptr, nullptr, [onPortrait](Node*) { onPortrait(); });
  portrait_->setPosition(61, 53);
  menu->addChild(portrait_, 0, kPortrait);

  Sprite* plus = Sprite::createWithFrame("addtili.png");
  if (QNModel::breakIf(!plus)) return;
  QNMenuItem* buy = QNMenuItem::create(plus, nullptr, "", {this, &QNRoleHead::canBuyTiLi});
  buy->setAnchor({0.5f, 0.5f});
  buy->setPosition(312, 36);
  menu->addChild(buy, 106, kBuyStamina);
}

// --- showing

void QNRoleHead::onEnter() {
  Node::onEnter();
  if (QNRolePropertyMgr* roles = hub().getPropertyInstance()) roles->addListener(this);
  refresh();
  addGuideBuyTili();
}

void QNRoleHead::onExit() {
  const QNModel* model = QNGlobal::model();
  if (model && model->getPropertyInstance()) model->getPropertyInstance()->removeListener(this);
  Node::onExit();
}

void QNRoleHead::update(float /*seconds*/) {
  if (isUpdate()) refresh();
}

void QNRoleHead::refresh() {
  const uint32_t level = ownRole::number(ROLE_LEVEL);
  if (level == 0) return;  // the server hasn't told of the role yet
  const uint32_t stamina = ownRole::number(ROLE_TILI);
  levelText_->setText(std::to_string(level));
  staminaText_->setText(QNFormat::text(say("Percentage"), stamina, kFullStamina));
  if (staminaBar_) staminaBar_->setPercent(static_cast<float>(stamina) * 100 / kFullStamina);
  showPortrait();
}

void QNRoleHead::showPortrait() {
  const std::string frame = QNRolePropertyMgr::getHeadFrameName(static_cast<int>(ownRole::number(ROLE_JOB)),
                                                                static_cast<int>(ownRole::number(ROLE_SEX)));
  if (std::exchange(portraitFrame_, frame) == frame) return;
  Sprite* normal = createFace(frame);
  Sprite* pressed = createFace(frame);
  if (!normal || !pressed) return;
  pressed->setColor(QNMenuItem::kShaded);
  portrait_->setNormalImage(normal);
  portrait_->setSelectedImage(pressed);
}

// --- buying stamina

bool QNRoleHead::canBuyTiLi() {
  removeChildByTag(kGuide);
  if (!hub().vipData) return false;
  const bool isFull = ownRole::number(ROLE_TILI) >= kFullStamina;
  if (!isFull && vip().getCanBuyTili()) {
    hub().payMessage->check(PAY_COPY_AND_TILI, vip().getBuyTiliCost(), getParent(), {this, &QNRoleHead::BuyTiLI},
                            say("pay_buy_tili"));
    return true;
  }
  QNMessageBox* box = isFull ? QNMessageBox::create(say("tips"), say("ap_enough")) : vip().doVipCDBuyFail();
  if (!QNModel::breakIf(!box)) box->showOn(getParent());
  return !isFull;
}

void QNRoleHead::BuyTiLI() { roles().reqBuyTiLI(); }

void QNRoleHead::addGuideBuyTili() {
  constexpr uint32_t kStep = 114;
  const Node* menu = getChildByTag(kMenu);
  const Node* button = menu ? menu->getChildByTag(kBuyStamina) : nullptr;
  if (QNModel::breakIf(!button) || getChildByTag(kGuide)) return;
  const auto guides = hub().newGuideModel;
  if (!guides || !guides->getBuyTili() || ownRole::number(ROLE_TILI) > 2) return;
  const Size size = button->getContentSize();
  QNNewGuideLayer* guide = QNNewGuideLayer::create();
  guide->runGuideData(kStep, {332, 46, size.width + 5, size.height + 5}, false);
  addChild(guide, 1000, kGuide);
}

}  // namespace Quen
