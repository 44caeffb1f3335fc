/*
 * Builds the HUD's three menus and folds two of them away. The manager says which buttons each
 * menu holds; `createMenu` makes them, and the top ones become a grid while the others fill a bar
 * and a column. Every tap comes to `tapped`, which hands the tag to the HUD and starts the idle
 * time anew. Whether the bar and the column are out is kept in the HUD's `menusShown`, which
 * `toggle` flips before it starts the animations.
 */
#include "hud/HudMenus.h"

#include <algorithm>
#include <array>

#include "Hub.h"
#include "QNMenuController.h"
#include "engine/draw/NineSlice.h"
#include "hud/Displays.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"
#include "module/mission/QNMissionModel.h"
#include "module/openServerSale/QNLevelGiftData.h"

using namespace engine;
using namespace panelTags;

namespace {

constexpr int kTopPlates = 30304;  // on the HUD
constexpr int kBarPlates = 20015;  // in a bar
constexpr int kTopZ = QNMenuController::kHudZ - 1;
constexpr int kTopColumns = 5;
constexpr float kFoot = 20;  // under the bottom bar
constexpr float kIdleTime = 15;
constexpr float kFoldTime = 0.12f;
constexpr float kSettleTime = 0.15f;

// May be null: the three builders ask before they call `createMenu`, which uses it unchecked.
const QNMenuManager* manager() { return hub().getMenuManager(); }

// Types that the manager lists but that get no button for now: the level gift once
// `isAwardAllGift` holds, and fortune while the worship button is locked.
bool isHeldBack(uint32_t type) {
  if (type == MENU_LEVEL_GIFT) return levelGifts().isAwardAllGift();
  return type == MENU_FORTUNE && manager()->getButtonStatus(buttonTags::kWorship) == BUTTON_LOCKED;
}

bool alwaysShines(int tag) {
  return tag == buttonTags::kWorldBoss || tag == buttonTags::kWorship || tag == buttonTags::kFirstPay;
}

// Puts the nth button where `place` says, and answers a plate for each.
template <class Place>
Node* arrange(QNMenu* menu, const char* plateFile, Place place) {
  // The plates use the menu's coordinates, so the caller has to give both layers the same place
  // and scale. A missing plate leaves its button standing, and the count goes on, so no later
  // button shifts.
  Node* plates = Node::create();
  int n = 0;
  for (const Ptr<Node>& button : menu->getChildren()) {
    button->setPosition(place(n++, button->getContentSize()));
    Sprite* plate = Sprite::create(plateFile);
    if (QNModel::breakIf(!plate)) continue;
    plate->setAnchor({0, 0});
    plate->setPosition(button->getPosition());
    plates->addChild(plate);
  }
  return plates;
}

float lengthOf(const QNMenu* menu) { return static_cast<float>(menu->getChildren().size()) * HudMenus::kCell; }

}  // namespace

// --- building

void HudMenus::buildAll() {
  addToggle();
  // The states have to be set before the menus are built, because `createMenu` only reads what the
  // manager holds by then.
  if (QNMenuManager* menus = hub().getMenuManager()) {
    menus->setButtonStatus(buttonTags::kFriends, BUTTON_OPEN);
    menus->setTopMenuArray(MENU_ONLINE_AWARD, hub().getPlayerAndOnlineMgr()->isOnlineGiftLeft());
    // The teacher of a new feature may have gone with the last scene, before she showed its button.
    menus->setOpenMenuArray(tasks().finishedMainOrder);
  }
  buildTop();
  buildBottom();
  buildRight();
  keepShown();
}

void HudMenus::addToggle() {
  std::vector<MenuItem*> states;
  for (const char* frame : {"PopButton.png", "PushButton.png"}) {
    states.push_back(QNMenuItem::create(Sprite::createWithFrame(frame), nullptr, "", {}));
    // With one picture missing there is no toggle at all; `toggle_` stays empty, and the code
    // below asks for it before use.
    if (QNModel::breakIf(!states.back())) return;
  }
  const float rate = QNLayout::getRate();
  toggle_ = MenuToggle::create(states, {this, &HudMenus::toggle});
  toggle_->setTag(kToggleTag);
  toggle_->setScale(rate);
  QNMenu* menu = QNMenu::createWithItem(toggle_.get());
  menu->setTouchPriority(QNMenuController::kHudPriority);
  menu->setPosition(hud_.getContentSize().width - toggle_->getContentSize().width * rate, kFoot * rate);
  hud_.addChild(menu, QNMenuController::kHudZ + 1, kMenuToggle);
}

QNMenu* HudMenus::createMenu(QN_MENU_POS position) {
  std::vector<MenuItem*> buttons;
  for (const uint32_t type : manager()->getMenu(position)) {
    if (type == MENU_EMPTY || isHeldBack(type)) continue;
    uint32_t tag = 0;
    // This call also writes `tag`, so it has to come before the tag is given to the button.
    Sprite* icon = Sprite::createWithFrame(QNMenuManager::getMenuIconName(type, tag));
    MenuItem* button = QNSpecialMenuItem::create(icon, {this, &HudMenus::tapped});
    if (QNModel::breakIf(!button)) continue;
    button->setAnchor({0, 0});
    button->setTag(static_cast<int>(tag));
    buttons.push_back(button);
  }
  QNMenu* menu = QNMenu::create(buttons);
  menu->setTouchPriority(QNMenuController::kHudPriority);
  menu->setAnchor({0, 0});
  menu->setPosition(0, 0);
  return menu;
}

void HudMenus::buildTop() {
  if (!manager() || !hud::isInTown()) return;
  // The numbers of the top buttons hang on the HUD and not in the menu, so they wouldn't go with
  // it. They are found by the tags of the old buttons and must be taken off while that menu still
  // exists.
  if (const Ptr<QNMenu> old = getMenu(MENU_TOP)) {
    for (const Ptr<Node>& button : old->getChildren()) QNLayout::delMenuNumForMenuIcon(&hud_, button->getTag());
  }
  hud_.removeChildByTag(kTopMenu);
  hud_.removeChildByTag(kTopPlates);

  QNMenu* menu = createMenu(MENU_TOP);
  Node* plates = arrange(menu, "gameUI/common/topDi.png", [](int n, Size) {
    // Five in a row, counted from the upper edge down: button 7 is in column 2 of the second row,
    // at (260, -200).
    return Vec2{static_cast<float>(40 + n % kTopColumns * 110), static_cast<float>(-100 - n / kTopColumns * 100)};
  });
  for (Node* layer : {plates, static_cast<Node*>(menu)}) {
    layer->setPosition(420 * QNLayout::getRate(), hud_.getContentSize().height);
    layer->setScale(QNLayout::getRate());
    hud_.addChild(layer, kTopZ, layer == menu ? kTopMenu : kTopPlates);
  }
  // Only after the menu is on the HUD: `showNumber` needs its parent and compares it with the menu
  // found there.
  for (const Ptr<Node>& button : menu->getChildren()) {
    if (alwaysShines(button->getTag())) QNLayout::AddMenuEffectForMenuIcon(button.get(), 1);
    showNumber(button.get());
  }
  if (menu->getChildByTag(buttonTags::kOnlinePackage)) hub().getPlayerAndOnlineMgr()->reqOnlinePkgInfo();
}

void HudMenus::buildBottom() {
  if (!manager()) return;
  const float rate = QNLayout::getRate();
  QNMenu* menu = createMenu(MENU_BOTTOM);
  // The bar ends one cell before the right edge, which leaves the corner to the toggle.
  fillBar(kBottomBar, menu, {lengthOf(menu), kCell}, {hud_.getContentSize().width - kCell * rate, kFoot * rate});
}

void HudMenus::buildRight() {
  if (!manager() || manager()->getMenuCount(MENU_RIGHT) == 0) return;
  QNMenu* menu = createMenu(MENU_RIGHT);
  // The column stands at the right edge, above the toggle's cell. Its foot is one unit below the
  // upper edge of the bottom bar.
  fillBar(kRightColumn, menu, {kCell, lengthOf(menu)},
          {hud_.getContentSize().width, (kFoot + kCell - 1) * QNLayout::getRate()});
}

// The bar itself stays, and with it how far it is folded. It hangs by its lower right corner.
void HudMenus::fillBar(int tag, QNMenu* menu, Size size, Vec2 corner) {
  Node* bar = hud_.getChildByTag(tag);
  if (!bar) {
    bar = NineSlice::create("gameUI/common/blackBottom.png", {0, 0, 32, 32});
    // Without its picture the bar is a bare node, so that the buttons still have a parent to hang
    // on.
    if (QNModel::breakIf(!bar)) bar = Node::create();
    bar->setAnchor({1, 0});
    bar->setScale(QNLayout::getRate());
    bar->setVisible(hud_.menusShown);
    hud_.addChild(bar, QNMenuController::kHudZ, tag);
  }
  // Takes the old buttons, plates and numbers away together, as they are all children of the bar.
  bar->removeAllChildren();
  bar->setContentSize(size);
  bar->setPosition(corner);
  Node* plates = arrange(menu, "gameUI/common/yuanDi.png", [&](int n, Size button) {
    const float along = static_cast<float>(n) * kCell;
    // The column is filled from the top: of three buttons the first stands two cells up and the
    // last at 0, each against the right edge.
    return tag == kBottomBar ? Vec2{along, 0} : Vec2{kCell - button.width, size.height - kCell - along};
  });
  bar->addChild(plates, 1, kBarPlates);
  // The menu bears the same tag as its bar, and `getMenu` relies on that.
  bar->addChild(menu, 2, tag);
  for (const Ptr<Node>& button : menu->getChildren()) showNumber(button.get());
}

// --- buttons

QNMenu* HudMenus::getMenu(QN_MENU_POS position) const {
  if (position == MENU_TOP) return hud_.getChild<QNMenu>(kTopMenu);
  if (position != MENU_BOTTOM && position != MENU_RIGHT) return nullptr;
  const int tag = position == MENU_BOTTOM ? kBottomBar : kRightColumn;
  const Node* bar = hud_.getChildByTag(tag);
  return bar ? bar->getChild<QNMenu>(tag) : nullptr;
}

Node* HudMenus::findButton(int tag) const {
  for (const QN_MENU_POS position : {MENU_TOP, MENU_BOTTOM, MENU_RIGHT}) {
    const QNMenu* menu = getMenu(position);
    if (Node* button = menu ? menu->getChildByTag(tag) : nullptr) return button;
  }
  return nullptr;
}

// A group's button shines for the numbers of its members; the others have theirs in the upper right corner.
void HudMenus::showNumber(Node* button) {
  Node* menu = button->getParent();
  const int tag = button->getTag();
  if (menu == getMenu(MENU_RIGHT)) {
    return QNLayout::AddMenuEffectForMenuIcon(button, manager()->getOnMenuIconNum(static_cast<uint32_t>(tag)));
  }
  const Size size = button->getContentSize();
  // In the coordinates of the menu's parent: with the menu at (420, 720), scale 1, and a button 90
  // × 90 at (40, -100), the corner is (550, 710).
  const Vec2 corner = menu->getPosition() + (button->getPosition() + Vec2{size.width, size.height}) * menu->getScale();
  QNLayout::AddNumForMenuIcon(menu->getParent(), tag, corner, menu == getMenu(MENU_TOP));
}

void HudMenus::tapped(Node* button) {
  // While a bar moves, its buttons aren't where they seem to be, so taps are dropped.
  if (isMoving()) return;
  hud_.AllMenuCallBack(button->getTag());
  keepShown();
}

// --- folding

void HudMenus::keepShown() {
  // Taking the timer off first makes the wait begin again; folded menus need none.
  unschedule(&HudMenus::foldWhenIdle);
  if (hud_.menusShown) schedule(&HudMenus::foldWhenIdle, kIdleTime);
}

void HudMenus::foldWhenIdle() {
  if (!hud_.guideRunning && toggle_) toggle();  // without its button nothing would bring them back
}

void HudMenus::closeGroups() {
  const QNMenu* column = getMenu(MENU_RIGHT);
  if (!column) return;
  // A group hangs on its button in the column and would otherwise be squeezed and faded with it.
  for (const Ptr<Node>& button : column->getChildren()) button->removeChildByTag(kButtonGroup);
}

void HudMenus::toggle() {
  // Flipped first, because the picture, both animations and the timer below go by the new value.
  hud_.menusShown = !hud_.menusShown;
  if (toggle_) toggle_->setSelectedIndex(hud_.menusShown ? 0 : 1);
  closeGroups();
  animate(kRightColumn);
  animate(kBottomBar);
  keepShown();
}

// A bar shrinks and grows along its length, and overshoots a little when it comes.
void HudMenus::animate(int barTag) {
  Node* bar = hud_.getChildByTag(barTag);
  if (!bar) return;
  const float rate = QNLayout::getRate();
  // The factor is relative to the rate, the bar's normal scale: 1.15 overshoots, 1 settles. The
  // bottom bar changes its width, the column its height.
  const auto stretch = [&](float seconds, float factor) {
    return barTag == kBottomBar ? actions::scaleTo(seconds, rate * factor, rate)
                                : actions::scaleTo(seconds, rate, rate * factor);
  };
  Action* end = actions::call(this, &HudMenus::animationEnded);
  // On coming, `end` runs before the bar settles, so the toggle works again at once while
  // `isMoving` still holds back the other buttons. On folding, it runs at half length and hides
  // the bar.
  Action* move =
      hud_.menusShown
          ? actions::sequence({actions::together({actions::fadeIn(kFoldTime), stretch(kFoldTime, 1.15f)}), end,
                               stretch(kSettleTime, 1)})
          : actions::together({actions::fadeOut(kFoldTime), actions::sequence({stretch(kFoldTime, 0.5f), end})});
  // The toggle is disabled too, so that no second tap turns the bars round halfway.
  setMenusEnabled(false);
  // A folded bar was hidden by `animationEnded` and would otherwise grow unseen.
  if (hud_.menusShown) bar->setVisible(true);
  bar->stopActionByTag(kAnimation);
  bar->runAction(move, kAnimation);
}

void HudMenus::setMenusEnabled(bool enabled) {
  for (QNMenu* menu : {getMenu(MENU_BOTTOM), getMenu(MENU_RIGHT), hud_.getChild<QNMenu>(kMenuToggle)}) {
    if (menu) menu->setEnabled(enabled);
  }
}

// Runs once for each bar that moved. It sets both by `menusShown`, so the second call changes
// nothing.
void HudMenus::animationEnded() {
  setMenusEnabled(true);
  for (const int tag : {kBottomBar, kRightColumn}) {
    if (Node* bar = hud_.getChildByTag(tag)) bar->setVisible(hud_.menusShown);
  }
}

bool HudMenus::isMoving() const {
  return std::ranges::any_of(std::array{kBottomBar, kRightColumn}, [this](int tag) {
    const Node* bar = hud_.getChildByTag(tag);
    // Found by the tag under which `animate` starts its action; the settling counts as moving too.
    return bar && bar->getActionByTag(kAnimation);
  });
}
