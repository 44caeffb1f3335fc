/*
 * Holds what the equipment and props popups share: choosing and opening the right one, placing it
 * on the screen, and making its labels, icon, separators and buttons. A popup is found again by
 * its tag on the current host, so opening and searching both go through getHost. A subclass first
 * calls takePlaceOf, then addPlate, and only then adds parts, as these are measured from the
 * plate's size. A touch outside the plate closes the popup together with its children, the
 * quantity dialog included.
 */
#include "module/Items/tips/QNItemTips.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNEquipsTips.h"
#include "module/Items/tips/QNPropsTips.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNLabelTTF.h"
#include "pb/enum.xml.pb.h"

using namespace engine;
using Quen::Msg::ITEM_TYPE_EQUIP;
using Quen::Msg::ITEM_TYPE_PROPS;

namespace {

constexpr int kTipsZ = 50000;
constexpr int kFrontZ = 10000;  // on the tips
constexpr int kPriority = -129;
constexpr const char* kButtonPicture = "panelkit/public/luseanniu.png";
constexpr Size kButtonSize{80, 44};  // three fit side by side

// The town, or the scene that covers it: a battle, a list of copies.
Node* getHost() {
  // A town that exists but isn't on stage doesn't count. The result can be null when no scene is
  // running, which both callers check.
  QNMainScene* town = QNMainScene::get();
  if (town && town->isOnStage()) return town;
  return Director::get().getRunningScene();
}

// Right of the point and below it, where there is room.
Vec2 placeBeside(Vec2 point, Size size) {
  // The choice is made in design units and the result scaled back by the same rate.
  const float rate = QNLayout::getRate();
  const Size design = QNLayout::getDefalutSize();
  const auto [x, y] = QNLayout::GetTouchPointWithScale(point);
  // In a design 960 wide, a plate of 405 touched at x 800 would end at 1205, so it goes to the
  // left and begins at 395.
  const float left = design.width > x + size.width ? x : x - size.width;
  // Three cases, for a design 640 high and a plate of 409: y 500 puts it below the point, at 91; y
  // 200 leaves no room below but enough above, so it stands on the point; y 300 has room for
  // neither, so it goes to the bottom edge.
  const float bottom = y > size.height ? y - size.height : design.height > y + size.height ? y : 0;
  return Vec2{left, bottom} * rate;
}

Node* buttonFace(Color3 shade) {
  // Makes a new node at each call, because the states of a button each need a face of their own.
  NineSlice* face = NineSlice::create(kButtonPicture);
  face->setPreferredSize(kButtonSize);
  face->setColor(shade);
  return face;
}

}  // namespace

// --- opening

void QNItemTips::show(Vec2 point, const PickedItem& item) {
  // Props popups replace the one that is open, through takePlaceOf. An open equipment popup stays
  // as it is and the new request is dropped.
  if (item.kind == ITEM_TYPE_PROPS) {
    QNPropsTips::create()->initData(point, item.index, item.packageType, item.mask, item.shopId);
  } else if (!QNEquipsTips::getTipsOnMainScene()) {
    QNEquipsTips::create()->initData(point, item.index, item.packageType, item.mask, item.shopId);
  }
}

void QNItemTips::show(Vec2 point, int kind, uint32_t cfgId, uint64_t uniqueId) {
  // Here 0 means no item. Kinds other than props and equipment open nothing, and neither does a
  // kind whose popup is already open.
  if (cfgId == 0) return;
  if (kind == ITEM_TYPE_PROPS && !QNPropsTips::getTipsOnMainScene()) {
    QNPropsTips::create()->initData(point, cfgId);
  } else if (kind == ITEM_TYPE_EQUIP && !QNEquipsTips::getTipsOnMainScene()) {
    QNEquipsTips::create()->initData(point, cfgId, uniqueId);
  }
}

Node* QNItemTips::findOpen(int tag) {
  const Node* host = getHost();
  return host ? host->getChildByTag(tag) : nullptr;
}

void QNItemTips::takePlaceOf(int tag) {
  setAnchor({0, 0});
  // Empty until addPlate gives it a size.
  setContentSize({});
  QNLayout::setScaleByRate(this);
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  Node* host = getHost();
  if (!host) return;
  // The old popup has to go first: both carry the same tag, and findOpen could otherwise return
  // the wrong one.
  host->removeChildByTag(tag);
  host->addChild(this, kTipsZ, tag);
}

bool QNItemTips::onTouchBegan(const Touch& touch) {
  if (isTouched(touch)) return true;
  // The popup may be gone after this call, so nothing of it is used afterwards.
  menuCloseCallback();
  return false;
}

bool QNItemTips::isGoods() const {
  return item_.packageType == PACKAGE_NPC_SHOP || item_.packageType == PACKAGE_MYSTERY_SHOP;
}

// --- what they are made of

void QNItemTips::addPlate(Size size, Vec2 point) {
  // Size and place go together, since the side of the point on which the plate stands depends on
  // how large it is. The background lies at z -1, behind the parts.
  setContentSize(size);
  setPosition(placeBeside(point, size));
  QNParts::stretched(this, "panelkit/public/tipBg.png", size, {.z = -1});
}

Label* QNItemTips::addLabel(const std::string& words, float size, Vec2 position, Color3 color, int tag, Vec2 anchor) {
  return QNParts::label(this, words, {.size = size, .color = color, .align = HAlign::Left}, {position, anchor, 0, tag});
}

QNCellItem* QNItemTips::addIcon(float x, int iconTag, int countTag) {
  QNCellItem* icon = QNCellItem::create({"gameUI/common/itemFrame.png", 16, countTag, iconTag});
  if (!icon) return nullptr;
  // Measured from the top, so the plate must have its size: an icon 90 high on a plate of 409 gets
  // y 300.
  icon->setPosition(x, getContentSize().height - 19 - icon->getContentSize().height);
  addChild(icon);
  return icon;
}

Node* QNItemTips::addSeparator(float y, float anchorY) {
  NineSlice* line = NineSlice::create("panelkit/public/fengexian.png");
  if (QNModel::breakIf(!line)) return nullptr;
  // 3 are left free on either side. With an anchorY of 1 the line hangs from y, with 0 it stands
  // on it.
  line->setPreferredSize({getContentSize().width - 6, line->getOriginalSize().height});
  line->setAnchor({0, anchorY});
  line->setPosition(3, y);
  addChild(line);
  return line;
}

QNMenuItem* QNItemTips::addButton(const char* textKey, int tag, Vec2 position, Callback<Node*> onTap) {
  QNMenuItem* button = QNMenuItem::create(kButtonPicture, "", say(textKey), std::move(onTap));
  if (QNModel::breakIf(!button)) return nullptr;
  button->setNormalImage(buttonFace({}));
  button->setSelectedImage(buttonFace(QNMenuItem::kShaded));
  button->setDisabledImage(buttonFace({110, 110, 110}));
  button->getTextLabel()->setPosition(kButtonSize.width / 2, kButtonSize.height / 2);
  button->setFontName(QNLabelTTF::kPlainFont);
  button->setFontSize(20);
  button->closeShadow();
  button->setAnchor({0, 0});
  button->setPosition(position);
  // The menu is made with the first button, so popups that only describe have none and getButton
  // answers null for them.
  if (!menu_) {
    menu_ = QNMenu::create();
    // One less than the plate's own priority: the buttons lie inside the plate, whose onTouchBegan
    // claims every touch there.
    menu_->setTouchPriority(kPriority - 1);
    menu_->setPosition(0, 0);
    addChild(menu_);
  }
  menu_->addChild(button, kFrontZ, tag);
  return button;
}

QNMenuItem* QNItemTips::getButton(int tag) const { return menu_ ? menu_->getChild<QNMenuItem>(tag) : nullptr; }

std::string QNItemTips::getPriceText() const {
  // Needs a config row; callers check for one before they build the labels.
  return say("price") + item_.getRow()->getCStrWithDefault("sell_price", "0");
}

void QNItemTips::askHowMany(QNCHOOSETYPE chooseType) {
  // Looked up again for its present count, which becomes the dialog's maximum. An item that is
  // gone closes the popup instead.
  const GridItemData* item = item_.find();
  if (!item) return menuCloseCallback();
  // The fixed tag makes a second tap replace the dialog and not stack another on top.
  QNChooseNum::createOn(this, kDialogTag, kFrontZ)
      ->initData(item_.packageType, chooseType, item->count, item_.index, 0, item_.mask);
}
