/*
 * Builds the corner's pictures, texts and buttons once in `init` and then fills them from the
 * role's values. From `onEnter` to `onExit` it listens to the property manager; `update` looks
 * every frame whether something has changed and only then calls `refresh`. A press on the plus
 * button goes to `canBuyTiLi`, which does the checks and asks the player, while `BuyTiLI` sends
 * the request.
 */
#include "module/role/head/QNRoleHead.h"

#include <utility>

#include "Hub.h"
#include "QNMenuController.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/draw/ProgressBar.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNFormat.h"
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

constexpr uint32_t kStaminaGuide = 114;
constexpr uint32_t kLowStamina = 2;  // with no more than this, that guide points at the button
constexpr int kTextZ = 6;
constexpr int kGuideZ = 1000;

Sprite* createFace(const std::string& frame) {
  return QNMaskSprite::create(Sprite::createWithFrame(frame), Sprite::createWithFrame("roleHeadMask.png"));
}

}  // namespace

// --- building

QNRoleHead* QNRoleHead::create(Callback<> onPortrait) { return makeInit<QNRoleHead>(std::move(onPortrait)); }

bool QNRoleHead::init(Callback<> onPortrait) {
  // The pictures below are found by frame name, so their sheet has to be loaded first.
  frames::load("gameUI/role/roleHead/rolehead.plist");
  const Sprite* plate = QNParts::picture(this, "roleHeadDi.png", {.at = {11, 0}});
  if (!plate) return false;
  setContentSize({0, plate->getContentSize().height + 6});
  addStamina();
  levelText_ = QNParts::label(this, "", {20, {155, 42, 34}}, {{32, 93}, QNParts::kMiddle, kTextZ, kLevelText});
  addMoney();
  addButtons(std::move(onPortrait));
  // Without this `update` wouldn't run, and changes after `onEnter` would not be shown.
  scheduleUpdate();
  return true;
}

void QNRoleHead::addStamina() {
  staminaText_ = QNParts::label(this, say("apValue") + " 0", {18, {57, 20, 0}},
                                {{219, 36}, QNParts::kMiddle, kTextZ, kStaminaText});
  Sprite* fill = Sprite::createWithFrame("tili.png");
  // The text is there by now, so a missing picture costs only the bar. `refresh` tests
  // `staminaBar_` for that reason.
  if (QNModel::breakIf(!fill)) return;
  staminaBar_ = QNParts::add(this, ProgressBar::create(fill), {{223, 36}, QNParts::kMiddle, 0, kStaminaBar});
  staminaBar_->setMiddle({0, 0});
  staminaBar_->setChangeRate({1, 0});
}

void QNRoleHead::addMoney() {
  for (const QN_PROPERTY_TYPE property : {PROPERTY_GOLD, PROPERTY_COPPER}) {
    auto* amount = QNGoldAndCopperLayer::create(property, false, COUNT_POINT, false);
    // One amount that can't be made doesn't keep the other from being added.
    if (QNModel::breakIf(!amount)) continue;
    amount->setFontSize(24);
    amount->setShadow(true);
    amount->setPosition(property == PROPERTY_GOLD ? 154 : 259, 56);
    amount->setRoom(property == PROPERTY_GOLD ? 78 : 84);  // up to the coin, and to the plate's end
    addChild(amount, 1, property == PROPERTY_GOLD ? kGold : kCopper);
  }
}

void QNRoleHead::addButtons(Callback<> onPortrait) {
  QNMenu* menu = QNMenu::create();
  menu->setTouchPriority(QNMenuController::kHudPriority);
  menu->setPosition(0, 0);
  addChild(menu, 4, kMenu);

  // The item starts with an empty node because job and sex may not be known yet; `showPortrait`
  // puts the faces in later. The item must exist before the first `refresh`, which uses
  // `portrait_` untested.
  portrait_ = MenuItemSprite::create(Node::create(), nullptr, nullptr, [onPortrait](Node*) { onPortrait(); });
  portrait_->setPosition(61, 53);
  menu->addChild(portrait_, 0, kPortrait);

  Sprite* plus = Sprite::createWithFrame("addtili.png");
  // The portrait is in the menu already and goes on working. `addGuideBuyTili` then finds no
  // button and shows no guide.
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
  // Undoes `addListener`, or the manager would keep a pointer to a node that may be destroyed. The
  // model is asked for with tests because it or its manager may be gone by now.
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
  // 50 of 200 gives 25 percent. The conversion to float comes first, so the fraction isn't cut
  // off.
  if (staminaBar_) staminaBar_->setPercent(static_cast<float>(stamina) * 100 / kFullStamina);
  showPortrait();
}

void QNRoleHead::showPortrait() {
  const std::string frame = QNRolePropertyMgr::getHeadFrameName(static_cast<int>(ownRole::number(ROLE_JOB)),
                                                                static_cast<int>(ownRole::number(ROLE_SEX)));
  // Stores the new name and compares the old one with it in one step, so a refresh that changes
  // neither job nor sex doesn't build the faces again.
  if (std::exchange(portraitFrame_, frame) == frame) return;
  Sprite* normal = createFace(frame);
  // A second sprite of its own, as the shade for the pressed state would otherwise colour the
  // normal face too.
  Sprite* pressed = createFace(frame);
  if (!normal || !pressed) return;
  pressed->setColor(QNMenuItem::kShaded);
  portrait_->setNormalImage(normal);
  portrait_->setSelectedImage(pressed);
}

// --- buying stamina

bool QNRoleHead::canBuyTiLi() {
  // The guide has done its work with the first press, whether or not a purchase follows.
  removeChildByTag(kGuide);
  // While a purchase waits for its answer another press does nothing, so the player doesn't pay
  // twice.
  if (!hub().vipData || isPending(Msg::CS_MSG_BUY_TILI)) return false;
  if (ownRole::number(ROLE_TILI) >= kFullStamina) {
    QNParts::tipsBox(getParent(), say("ap_enough"));
    return false;
  }
  // The limit and the price below are asked for only after this has said yes.
  if (!vip().ensureCounts()) return false;
  if (vip().getCanBuyTili()) {
    // Nothing is sent here: `BuyTiLI` is handed over as the callback. The result is true as well
    // when the player merely gets the box about the limit.
    hub().payMessage->check(PAY_COPY_AND_TILI, vip().getBuyTiliCost(), getParent(), {this, &QNRoleHead::BuyTiLI},
                            say("pay_buy_tili"));
  } else if (QNMessageBox* box = vip().createLimitBox(VIP_BUY_TILI)) {
    box->showOn(getParent());
  }
  return true;
}

void QNRoleHead::BuyTiLI() { roles().reqBuyTiLI(); }

void QNRoleHead::addGuideBuyTili() {
  const Node* menu = getChildByTag(kMenu);
  const Node* button = menu ? menu->getChildByTag(kBuyStamina) : nullptr;
  // `onEnter` can run more than once for the same node, and a guide still there must not get a
  // second one on top.
  if (QNModel::breakIf(!button) || getChildByTag(kGuide)) return;
  if (!hub().newGuideModel || !guides().getBuyTili() || ownRole::number(ROLE_TILI) > kLowStamina) return;
  const Size size = button->getContentSize();
  QNNewGuideLayer* guide = QNNewGuideLayer::create();
  // The frame is 5 larger than the button each way, 45 wide for a button of 40, but its place is
  // fixed and has to be changed along with the button's.
  guide->runGuideData(kStaminaGuide, {332, 46, size.width + 5, size.height + 5}, false);
  addChild(guide, kGuideZ, kGuide);
}

}  // namespace Quen
