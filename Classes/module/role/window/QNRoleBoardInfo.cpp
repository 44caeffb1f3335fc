/*
 * Shows another player's role and pets, one at a time, with equipment, battle power and a moving
 * figure. The radio buttons store the choice in chosen_, an index into m_pOtherPlayers whose first
 * entry is the role and whose others are pets. A choice does not redraw directly: it posts the
 * unit news, or requests the unit if its data is not there yet, and needUpdate answers that news.
 * Closing clears the other player's data and makes the own role current again.
 */
#include "module/role/window/QNRoleBoardInfo.h"

#include <algorithm>

#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/common/buttons/QNRadioMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/model/QNRoleModel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/power/QNBattlePowerDisplay.h"
#include "module/role/window/QNRoleMenuItem.h"

using namespace engine;

namespace {

constexpr int kPriority = -100;
constexpr Vec2 kFeet{465, 180};
constexpr float kFigureScale = 1.6f;
constexpr int kFigureZ = 2;

// Accepts a figure that could not be created and only skips the scaling; the callers test what
// comes back.
QNCommonObject* addFigure(Node* window, QNCommonObject* figure, int tag) {
  if (figure) figure->setScale(kFigureScale);
  return QNParts::add(window, figure, {kFeet, QNParts::kFoot, kFigureZ, tag});
}

// Plays one motion of the figure, and then that action.
void playOnce(QNCommonObject& figure, const std::string& motion, Action* then) {
  figure.runAction(actions::sequence({actions::animate(figure.getAni(figure.getPicId() + motion)), then}));
}

}  // namespace

bool QNRoleBoardInfo::init(unsigned /*kind*/) {
  for (const char* sheet : {"UI/Buttons/Buttons.plist", "UI/RoleBoard/RoleBoard.plist"}) frames::load(sheet);
  // Without any unit there is nothing to choose or draw, so the window refuses to open before it
  // loads its layout.
  if (QNModel::breakIf(roles().m_pOtherPlayers.empty())) return false;
  if (!load("json/character.json", Fit::Window, kLayout, 1)) return false;
  if (!addUnits() ||
      !QNFigureLayer::addTo(this, QNFIGURE_BIG, {this, &QNRoleBoardInfo::closeCallBack}, QNMenu::kPriority, kFrame)) {
    return false;
  }
  QNGridItemsController* grid = QNGridItemsController::create();
  grid->initData({660, 520}, 3, 2, 110, 110, 0, PACKAGE_OTHER_PLAYER);
  addChild(grid, 100, kGrid);
  QNParts::picture(this, "languageRes/Role/BattlePowerScene.png", {{280, 10}, QNParts::kCorner, 2, kPowerPlate});
  QNParts::put(this, QNBattlePowerDisplay::create(0, 0, BATTLEPOWER_CHOSEN), {{480, 68}, QNParts::kCorner, 3, kPower});
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

// A new radio menu chooses its first item by itself.
bool QNRoleBoardInfo::addUnits() {
  const auto& units = roles().m_pOtherPlayers;
  std::vector<MenuItem*> buttons;
  // Makes no more than kMasters buttons, even if the list is longer.
  for (size_t i = 0; i < std::min(units.size(), QNPackageModel::kMasters); ++i) {
    QNRoleMenuItem* item =
        QNRoleMenuItem::create(units[i].id, Sprite::createWithFrame("BTNRoleNor.png"),
                               Sprite::createWithFrame(i == 0 ? "FrameRoleBtn.png" : "BTNRoleSel.png"), nullptr,
                               {this, &QNRoleBoardInfo::roleChangeCallBack});
    if (QNModel::breakIf(!item)) return false;
    // The tag is the index into m_pOtherPlayers, by which roleChangeCallBack finds the unit.
    item->setTag(static_cast<int>(i));
    buttons.push_back(item);
  }
  Quen::QNRadioMenu* menu = Quen::QNRadioMenu::createWithArray(buttons);
  menu->setAlignDirection(Quen::kAlignColumn);
  menu->setInterval(4);
  menu->setPosition(0, 0);
  menu->orderMenuItemByDefault({152, 564});
  addChild(menu, 3, kUnits);
  return true;
}

void QNRoleBoardInfo::onEnter() {
  QNPanel::onEnter();
  notifications::observe(news::kUnitInfo, {this, &QNRoleBoardInfo::needUpdate});
  // Draws once by hand, because news posted while the window was being built came before it was
  // observing.
  needUpdate();
}

void QNRoleBoardInfo::onExit() {
  notifications::ignore(news::kUnitInfo, this);
  QNPanel::onExit();
}

void QNRoleBoardInfo::roleChangeCallBack(Node* item) {
  const auto& units = roles().m_pOtherPlayers;
  const auto index = static_cast<size_t>(item->getTag());
  // The list may have been cleared since the buttons were made, so the tag is checked against its
  // present size.
  if (index >= units.size()) return;
  chosen_ = index;
  const uint64_t id = units[index].id;
  // The choice and the current unit are both set before the news goes out, since the redraw reads
  // them.
  roles().setCurrentInstanceId(id);
  if (roles().getQNRoleById(id)) return notifications::post(news::kUnitInfo);
  // The first entry is the role that owns the pet, so its id goes along with that of the pet.
  roles().reqOtherPlayerPet(units.front().id, id);
}

// An answer may be of a pet that is no longer chosen; what is shown is the chosen one in any case.
void QNRoleBoardInfo::needUpdate() {
  if (chosen_ >= roles().m_pOtherPlayers.size()) return;
  const QNOtherPlayerBasicInfo& unit = roles().m_pOtherPlayers[chosen_];
  // Selects the chosen unit's equipment first; the grid is redrawn from it afterwards.
  items().getOtherPlayerEquipByIndex(static_cast<uint32_t>(chosen_));
  getChild<QNGridItemsController>(kGrid)->redraw();
  if (auto* power = getChild<QNBattlePowerDisplay>(kPower)) power->needUpdate();

  // All three figures are removed, as the choice may have gone from role to pet or back, and a
  // repeated redraw would otherwise add a second figure under the same tag.
  for (const int tag : {kAttackingRole, kStandingRole, kPet}) removeChildByTag(tag);
  if (chosen_ > 0) return showPet(pets().getPetAttributeById(unit.cfgId, PET_ANI_ID));
  const auto number = [&unit](EROLEATTRIBUTE attribute) { return roles().getU32RoleAtributeById(unit.id, attribute); };
  showRole(hub().roleModel->getBattlePicNameById(number(ROLE_JOB), number(ROLE_SEX) == 1, number(ROLE_LEVEL)));
}

// --- the figure strikes once, then stands

void QNRoleBoardInfo::showRole(const std::string& picture) {
  // Both figures stand on the same spot, the looping one hidden until the strike is over. If
  // either is missing, no motion is started.
  QNCommonObject* standing = addFigure(this, QNCommonObject::createLoop(picture, "role", 8), kStandingRole);
  QNCommonObject* attacking = addFigure(this, QNCommonObject::create(picture, "role"), kAttackingRole);
  if (!standing || !attacking) return;
  standing->setVisible(false);
  playOnce(*attacking, "_attack", actions::call(this, &QNRoleBoardInfo::checkRoleActionIsDone));
}

// Only swaps which figure is visible; both stay in the window until the next redraw removes them
// by tag.
void QNRoleBoardInfo::checkRoleActionIsDone() {
  getChildByTag(kAttackingRole)->setVisible(false);
  getChildByTag(kStandingRole)->setVisible(true);
}

// A pet needs only one figure, which plays the strike and then its second motion itself.
void QNRoleBoardInfo::showPet(const std::string& picture) {
  QNCommonObject* pet = addFigure(this, QNCommonObject::create(picture, "battleObject"), kPet);
  if (pet) playOnce(*pet, "_attack", actions::call(this, &QNRoleBoardInfo::checkPetActionIsDone));
}

// The empty delay merely fills the place of the following action that playOnce expects.
void QNRoleBoardInfo::checkPetActionIsDone() { playOnce(*getChild<QNCommonObject>(kPet), "_", actions::delay(0)); }

void QNRoleBoardInfo::closeCallBack() {
  roles().clearOtherPlayerInfo();
  // Choosing a unit here made it the current one for everything that asks roles(), so the player's
  // own role has to be put back before the window goes.
  roles().setCurrentInstanceId(hub().getRoleId());
  items().initAllOtherPlayerEquipList();
  close();
}
