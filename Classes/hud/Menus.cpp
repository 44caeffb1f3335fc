/*
 * Lets the HUD's controller drive its menus. Building, folding and finding a button go straight on
 * to the HudMenus object. The icons that come and go take another path: each operation works out
 * whether its icon should be there, and one helper changes the menu manager's list and then
 * rebuilds the top menu from it. The rest opens a group of buttons beside a menu button, and swaps
 * a finished countdown for the words under it.
 */
#include "Hub.h"
#include "QNMenuController.h"
#include "hud/Displays.h"
#include "hud/HudMenus.h"
#include "module/buttonSet/QNButtonCompose.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/panel/QNLayout.h"
#include "module/mission/QNMissionModel.h"
#include "module/openServerSale/QNLevelGiftData.h"

using namespace engine;

namespace {

// The list is changed and the menu rebuilt only when the icon's presence differs from what is
// wanted, so repeated calls cost no rebuild. Outside the town the call has no effect and isn't
// made up for later: whoever needs the icon must ask again.
void showIcon(QNMenuController& hud, QN_MENU_TYPE type, bool show) {
  QNMenuManager* menus = hub().getMenuManager();
  uint32_t tag = 0;
  QNMenuManager::getMenuIconName(type, tag);
  if (!menus || !hud::isInTown() || show == (hud.getMenuButton(static_cast<int>(tag)) != nullptr)) return;
  menus->setTopMenuArray(type, show);
  hud.manageTopMenu();
}

// Without a menu manager a button counts as closed, so its icon is asked to go.
bool isOpen(uint32_t buttonTag) {
  const QNMenuManager* menus = hub().getMenuManager();
  return menus && menus->getButtonStatus(buttonTag) == BUTTON_OPEN;
}

// Tags of two children of the same icon, of which one is visible at a time.
struct Captions {
  int wordsTag, countDownTag;
};

// An icon's countdown is over: the words that were hidden take its place.
void endCountDown(const Node* button, Captions captions) {
  if (!button) return;
  if (Node* words = button->getChildByTag(captions.wordsTag)) words->setVisible(true);
  if (Node* countDown = button->getChildByTag(captions.countDownTag)) countDown->setVisible(false);
}

}  // namespace

void QNMenuController::manageTopMenu() { menus_->buildTop(); }

void QNMenuController::manageBottomMenu() { menus_->buildBottom(); }

void QNMenuController::manageRightMenu() { menus_->buildRight(); }

void QNMenuController::MoreMenu() { menus_->toggle(); }

bool QNMenuController::isButtomMenuMove() const { return menus_->isMoving(); }

Node* QNMenuController::getMenuButton(int buttonTag) const { return menus_->findButton(buttonTag); }

// To the left of a button of the right column; under one of the top menu.
void QNMenuController::openButtonCompose(std::span<const uint32_t> members, int buttonTag, int menuKind) {
  if (menuKind != MENU_TOP && menuKind != MENU_RIGHT) {
    return QNModel::writeToLogFile("QNMenuController::openButtonCompose not deal this MenuType");
  }
  const QNMenu* menu = menus_->getMenu(static_cast<QN_MENU_POS>(menuKind));
  Node* button = menu ? menu->getChildByTag(buttonTag) : nullptr;
  if (QNModel::breakIf(!button)) return;
  Node* holder = menuKind == MENU_TOP ? this : button;
  // One group per holder. The HUD holds those of the top menu, so one open group there blocks the
  // group of any other top button; in the right column each button holds its own.
  if (holder->getChildByTag(panelTags::kButtonGroup)) return;
  QNButtonCompose* group = QNButtonCompose::create(members, menuKind);
  if (!group) return;
  const Size size = button->getContentSize();
  if (menuKind == MENU_TOP) {
    group->setAnchor({0.5f, 1});
    group->setScale(menu->getScale());
    // The group is a child of the HUD and not of the menu, so the menu's scale and position must
    // be applied by hand. With the menu at x 100 and scale 0.5, a button at x 200 that is 97 wide
    // gives 100 + (200 + 48.5) * 0.5 = 224.25.
    group->setPosition(menu->getPosition() + (button->getPosition() + Vec2{size.width / 2, 0}) * menu->getScale());
  } else {
    group->setAnchor({1, 0.5f});
    // Here the group is a child of the button and the position is in the button's own space: 15
    // units left of its edge, at half its height.
    group->setPosition(-15, size.height / 2);
  }
  holder->addChild(group, kHudZ, panelTags::kButtonGroup);
}

// --- icons that come and go

void QNMenuController::openZhaoCai() {
  // A closed button takes the icon away. An open one whose step check fails leaves the icon as it
  // is.
  if (!isOpen(buttonTags::kWorship)) return showIcon(*this, MENU_FORTUNE, false);
  const uint32_t order = tasks().finishedMainOrder;
  if (QNMenuManager::checkIfNeedOpenFunc(order, featureSteps::kWorship)) showIcon(*this, MENU_FORTUNE, true);
}

void QNMenuController::openWorldBoss() { showIcon(*this, MENU_WORLD_BOSS, isOpen(buttonTags::kWorldBoss)); }

void QNMenuController::openGuildPK() { showIcon(*this, MENU_GUILD_BATTLE, isOpen(buttonTags::kGuildBattle)); }

void QNMenuController::openMultyCopy() { showIcon(*this, MENU_TEAM_COPY, isOpen(buttonTags::kTeamCopy)); }

void QNMenuController::changeLevelGiftIcon() {
  const QNLevelGiftData* gifts = hub().getLevelGiftData();
  // Without gift data the icon goes, as it does when all gifts have been awarded.
  showIcon(*this, MENU_LEVEL_GIFT, gifts && !gifts->isAwardAllGift());
}

void QNMenuController::changeFirstPayIcon(bool show) { showIcon(*this, MENU_FIRST_PAY, show); }

void QNMenuController::scheduleForFirstPayIcon(float seconds) {
  scheduleOnce(&QNMenuController::setFirstPayIconNoVisible, seconds);
}

void QNMenuController::setFirstPayIconNoVisible() { changeFirstPayIcon(false); }

void QNMenuController::onLinePkgGetCallBack() {
  endCountDown(getMenuButton(buttonTags::kOnlinePackage), {.wordsTag = 1001, .countDownTag = 1000});
}

void QNMenuController::openServerSaleEndCallBack() {
  endCountDown(getMenuButton(buttonTags::kOpenServer), {.wordsTag = 600, .countDownTag = 555});
}
