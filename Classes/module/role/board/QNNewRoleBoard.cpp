/*
 * Shows one unit, the role or one of its pets, and makes it the current one in roles() and
 * items(), from which the grid and the pages read. A button stands for a place in the list of
 * getUnits, while unitId_ keeps the id, so the choice survives when the list changes. Taps and
 * notifications end in redraw, which finds the unit again, makes it current and draws everything
 * from that. The board works for another player as well, with other sources for units and
 * equipment and without tabs. cleanup makes the own role current again.
 */
#include "module/role/board/QNNewRoleBoard.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "engine/base/Notifications.h"
#include "engine/base/Utf8.h"
#include "hud/Panels.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/widgets/QNPercent.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/friend/QNFriendModel.h"
#include "module/role/board/QNBoardSide.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/pets/QNXianyuanTableCell.h"

using namespace engine;

namespace {

enum Parts {
  kExperienceHolder = 4,
  kTabs = 6,
  kLayout = 1000,
  kCell = 1001,
  kPronoun = 20103,
  kStar = 30000,
  kExperienceBar = 30002,
  kExperienceText = 30003,
  kLevelText = 30005,
  kJobText = 30006,
  kBadge = 30007,
};

constexpr int kPriority = 80;
constexpr int kPetButtons = 4;
constexpr size_t kShortName = 6;       // bytes: what fits under a button
constexpr int kFirstGainMark = 20300;  // two for each value
constexpr uint32_t kStrengthenGuide = 302;
constexpr uint32_t kCultivationGuide = 261;

using Panel = QNNewRoleAndEquipController;
// In the order of the tab buttons from kAttributesTab on: markTabOf and changeLayerCallback take
// the place in this list as the distance from that tag.
constexpr std::array kPageOfTab = {Panel::kAttributes, Panel::kEquipment, Panel::kStrengthen, Panel::kCultivation};

}  // namespace

// --- building

bool QNNewRoleBoard::init(uint64_t roleId) {
  // Comes first, because addParts and getUnits already ask whose board this is.
  otherRoleId_ = roleId;
  if (!load("panelkit/JueseJemian.json", Fit::Parent, kLayout) || QNModel::breakIf(!addParts())) return false;
  setButtons({{kClose, &QNNewRoleBoard::menuCallback},
              {kRoleButton, kRoleButton + kPetButtons, &QNNewRoleBoard::updateLayerInfoByBtnTag},
              {kAttributesTab, kCultivationTab, &QNNewRoleBoard::changeLayerCallback}});
  if (!setModal(kPriority, kClose)) return false;
  setUnvisibleImprove();
  setLayerBtnEnable(true);
  // Draws the role at once: the list has at least one unit, so this tag finds one. The grid and
  // the labels have to exist by now.
  updateLayerInfoByBtnTag(kRoleButton);
  if (showsOtherPlayer()) {
    setOtherRoleUI();
  } else {
    setUpGradeNewGuide();
    pointAtTabs();
  }
  // These changes redraw the board alone; news of a unit goes through upDateOtherPetInfo, which
  // also tells the page.
  for (const char* name : {QNDragBetweenGrideController::kItemsChanged, news::kAttributes, news::kExp}) {
    notifications::observe(name, {this, &QNNewRoleBoard::redraw});
  }
  notifications::observe(news::kUnitInfo, {this, &QNNewRoleBoard::upDateOtherPetInfo});
  return true;
}

bool QNNewRoleBoard::addParts() {
  cell_ = QNParts::add(getLayout(), QNXianyuanTableCell::create(), {{98, 244}, QNParts::kCorner, 1, kCell});
  badge_ = QNParts::stretched(cell_, "gameUI/newrole/roleLevelBg.png", {132, 32},
                              {{66, 70}, QNParts::kCorner, 1000, kBadge});
  experience_ = QNProgressBar::create();
  // The labels below are placed by the size of the badge and the bar, so both must be there first.
  // Without them the board does not open.
  if (!badge_ || !experience_->initLayer("gameUI/newrole/expProHighlight.png", "gameUI/newrole/expProBg.png")) {
    return false;
  }
  // For a badge of 132 by 32 the middle is (66, 16), which puts the job at x 33 and the level at x
  // 99.
  const Vec2 middle = QNParts::middleOf(badge_);
  QNParts::label(badge_, "", {.size = 20, .color = {0, 255, 85}},
                 {{middle.x / 2, middle.y}, QNParts::kMiddle, 0, kJobText});
  QNParts::label(badge_, "", {.size = 18}, {{middle.x * 1.5f, middle.y}, QNParts::kMiddle, 10000, kLevelText});
  QNParts::label(experience_, "", {.size = 20, .color = colors::kYellow},
                 {QNParts::middleOf(experience_), QNParts::kMiddle, 3, kExperienceText});

  grid_ = QNGridItemsController::create();
  grid_->initData({364, 625}, 3, 2, 110, 110, 25, 15, 0, showsOtherPlayer() ? PACKAGE_OTHER_PLAYER : PACKAGE_WORN);
  grid_->onSlotChosen = [this](int slot) { return onSlotChosen(slot); };
  addChild(grid_, 3, kGrid);
  // The last part decides the result: without its holder in the layout the bar has no place, and
  // the board does not open.
  return QNParts::put(getWidget(kExperienceHolder), experience_, {{50, 13}, QNParts::kCorner, 2, kExperienceBar});
}

void QNNewRoleBoard::setOtherRoleUI() {
  setShown(kTabs, false);
  const auto addButton = [this](const char* caption, int tag, float y) {
    QNParts::button(this, {.picture = "panelkit/public/gonggonganniu.png", .caption = say(caption), .fontSize = 26},
                    {this, &QNNewRoleBoard::otherMenuCallBack}, {{400, y}, QNParts::kCorner, 100, tag});
  };
  addButton("faqisiliao", kChat, 70);
  addButton("addFriend", kAddFriend, 160);
  setText(kPronoun, say(roles().getU32RoleAtributeById(otherRoleId_, ROLE_JOB) > JOB_GROUP ? "he" : "she"));
}

// The own role becomes current again when the board is removed, not when a scene only covers the town.
void QNNewRoleBoard::cleanup() {
  QNPanel::cleanup();
  // Done before the resets below, so that no notification they cause can make this board redraw
  // and choose its unit again.
  notifications::ignoreAll(this);
  const QNModel* model = QNGlobal::model();
  // When the model or one of these parts is gone already, there is nothing to set back.
  if (!model || !model->packageModel || !model->getPropertyInstance()) return;
  if (showsOtherPlayer()) {
    roles().clearOtherPlayerInfo();
    items().initAllOtherPlayerEquipList();
  }
  // Roles and items each keep a current unit of their own; both must name the same one before the
  // equipment is read again.
  roles().setCurrentInstanceId(model->getRoleId());
  items().setCurrentMasterId(model->getRoleId());
  items().resetCurrentArryData();
}

QNNewRoleAndEquipController* QNNewRoleBoard::getPanel() const {
  // Null while the board has no parent, as during its own init, which runs before the panel adds
  // it.
  return dynamic_cast<QNNewRoleAndEquipController*>(getParent());
}

// --- the units

std::vector<QNNewRoleBoard::Unit> QNNewRoleBoard::getUnits() const {
  // The role comes first, with a petCfgId of 0, and the pets follow. The callers rely on this
  // order and on the list not being empty.
  std::vector<Unit> units;
  if (showsOtherPlayer()) {
    for (const QNOtherPlayerBasicInfo& other : roles().m_pOtherPlayers) {
      // A unit without a name of its own is called by its pet's name.
      units.push_back({other.id, other.cfgId, other.name.empty() ? PetsMgr::getPetName(other.cfgId) : other.name});
    }
    // Until the other player's data is there, a nameless role stands in, so that front() and place
    // 0 remain valid.
    if (units.empty()) units.push_back({otherRoleId_, 0, ""});
    return units;
  }
  units.push_back({hub().getRoleId(), 0, ownRole::name()});
  for (const Quen::QNPetsConfig& pet : pets().getAllPetConfig()) {
    units.push_back({pet.id, pet.cfgId, PetsMgr::getPetName(pet.cfgId)});
  }
  return units;
}

// The place of the chosen unit; that of the role when the pet has left meanwhile.
size_t QNNewRoleBoard::findShown(const std::vector<Unit>& units) const {
  const auto shown = std::ranges::find(units, unitId_, &Unit::id);
  return shown == units.end() ? 0 : static_cast<size_t>(shown - units.begin());
}

std::optional<Quen::QNPets> QNNewRoleBoard::getShownPet() const {
  const std::vector<Unit> units = getUnits();
  const uint32_t cfgId = units[findShown(units)].petCfgId;
  // A petCfgId of 0 means the role, for which redraw calls setRoleInfo instead.
  return cfgId == 0 ? std::nullopt : PetsMgr::getPetDataByCfgId(cfgId);
}

void QNNewRoleBoard::updateLayerInfoByBtnTag(int tag) {
  const std::vector<Unit> units = getUnits();
  // The role's button gives 0, the first pet's 1. A tag below the role's button wraps around to a
  // huge number and is turned away with the places that have no unit.
  const auto index = static_cast<size_t>(tag - kRoleButton);
  if (index >= units.size()) return;
  unitId_ = units[index].id;
  // The pet's data is asked for at each choice. redraw shows what is known now, and the answer
  // draws it once more through upDateOtherPetInfo.
  if (showsOtherPlayer() && index > 0) roles().reqOtherPlayerPet(otherRoleId_, unitId_);
  if (!showsOtherPlayer() && !roles().getQNRoleById(unitId_)) roles().ReqSync(unitId_);  // refused before
  redraw();
  updateOtherLayer();
}

// The answer may be of a pet that is no longer chosen; what is drawn is the chosen one in any case.
void QNNewRoleBoard::upDateOtherPetInfo() {
  redraw();
  updateOtherLayer();
}

void QNNewRoleBoard::updateOtherLayer() {
  // Does nothing while the board has no panel yet or no page is shown.
  if (QNBoardSide* side = getPanel() ? getPanel()->getSide() : nullptr) side->onUnitChanged();
}

// --- drawing

void QNNewRoleBoard::redraw() {
  const std::vector<Unit> units = getUnits();
  const size_t shown = findShown(units);
  // The exchange stores the unit that is really shown and compares it with the one before. If the
  // chosen pet has left, findShown gives place 0, unitId_ changes to the role's id and hasLeft
  // becomes true.
  const bool hasLeft = std::exchange(unitId_, units[shown].id) != units[shown].id;
  // The unit is made current before the grid and the values are drawn; otherwise they could show
  // those of another unit.
  roles().setCurrentInstanceId(unitId_);
  items().setCurrentMasterId(unitId_);
  if (showsOtherPlayer()) {
    // Another player's equipment is picked by the place in the list, not by the id.
    items().getOtherPlayerEquipByIndex(static_cast<uint32_t>(shown));
  } else {
    items().resetCurrentArryData();
  }
  grid_->redraw();
  initBtnItem(units);
  setMenuHighlight(kRoleButton + static_cast<int>(shown));
  const std::optional<Quen::QNPets> pet = getShownPet();
  pet ? updatePetInfo(units[shown], *pet) : setRoleInfo(units[shown]);
  setProperty();
  showExperience();
  // The page is told only when the unit has changed. onUnitChanged sends the strengthening page to
  // its first worn piece, so calling it at each redraw would take the player away from the chosen
  // one.
  if (hasLeft) updateOtherLayer();
}

void QNNewRoleBoard::initBtnItem(const std::vector<Unit>& units) {
  for (int pet = 0; pet < kPetButtons; ++pet) {
    // Place 0 is the role, so the first pet button shows unit 1.
    const auto index = static_cast<size_t>(pet) + 1;
    setShown(kRoleButton + 1 + pet, index < units.size());
    const std::string name = index < units.size() ? units[index].name : "";
    // Six bytes hold two characters of three bytes each in UTF-8. A button without a unit gets an
    // empty name.
    setText(kFirstPetName + pet, std::string(utf8::firstBytes(name, kShortName)));
  }
}

void QNNewRoleBoard::setMenuHighlight(int chosenTag) {
  for (int tag = kRoleButton; tag <= kRoleButton + kPetButtons; ++tag) {
    QNMenuItem* button = getButton(tag);
    if (!button) continue;
    getMenu(tag)->setTouchEffectEnable(false);
    setButtonChosen(tag, tag == chosenTag);
    // The old star goes first, since this runs at each redraw and the stars would pile up.
    button->removeChildByTag(kStar);
    QNParts::picture(button, tag == chosenTag ? "gameUI/newrole/selStar.png" : "gameUI/newrole/norStar.png",
                     {QNParts::middleOf(button) + Vec2{0, 12}, QNParts::kMiddle, 1, kStar});
  }
}

void QNNewRoleBoard::setRoleInfo(const Unit& role) {
  const auto number = [&role](EROLEATTRIBUTE attribute) { return roles().getU32RoleAtributeById(role.id, attribute); };
  cell_->updateCell(role.name, QNRolePropertyMgr::getRoleBanShenFrameName(number(ROLE_JOB), number(ROLE_SEX)),
                    QNRolePropertyMgr::getSkillAtrribute(roles().getUniqueId(role.id), SKILL_NAME), false);
}

void QNNewRoleBoard::updatePetInfo(const Unit& unit, const Quen::QNPets& pet) {
  cell_->updateCell(unit.name, pet.icon, pet.getJuezhaoName(), false);
}

void QNNewRoleBoard::setProperty() {
  const uint32_t job = roles().getU32RoleAtributeById(unitId_, ROLE_JOB);
  badge_->setVisible(roles().getQNRoleById(unitId_) != nullptr);  // another player's pet: once the server has told
  badge_->getChild<Label>(kJobText)->setText(QNRolePropertyMgr::getNameByJob(static_cast<EROLEJOB>(job)));
  badge_->getChild<Label>(kLevelText)->setText("LV" + roles().getRoleAtributeById(unitId_, ROLE_LEVEL));
  int tag = kFirstValue;
  // The job decides which attack is shown. The order is that of updateImproveValue, so that each
  // gain stands beside its own value.
  for (const EROLEATTRIBUTE attribute : {cultivation::attackOf(job), ROLE_PDEF, ROLE_MDEF, ROLE_HP_MAX}) {
    setText(tag++, roles().getRoleAtributeById(unitId_, attribute));
  }
}

void QNNewRoleBoard::showExperience() {
  const int64_t gained = roles().getU32RoleAtributeById(unitId_, ROLE_EXP);
  const auto needed = static_cast<int64_t>(roles().getExpToUpgrade(unitId_, 0));
  // A need of 0 gives a full bar and avoids dividing by zero.
  experience_->setCurrentProgress(needed == 0 ? 100 : QNPercent::ofBar(gained, needed));
  experience_->getChild<Label>(kExperienceText)->setText(std::to_string(gained) + "/" + std::to_string(needed));
}

void QNNewRoleBoard::updateImproveValue(const cultivation::Values& gains) {
  showGains(true);
  int tag = kFirstGain;
  for (const int64_t gain : {gains.attack, gains.pdef, gains.mdef, gains.hp}) {
    // A negative number brings its own minus, so only the plus is added: 5 becomes "+5" and -5
    // stays "-5". A gain of 0 is drawn as "+0" in the colour of a rise.
    setText(tag, (gain < 0 ? "" : "+") + std::to_string(gain));
    setTextColor(tag++, gain < 0 ? colors::kBrightRed : colors::kCyan);
  }
}

void QNNewRoleBoard::showGains(bool shown) {
  for (int n = 0; n < 4; ++n) {
    // Value 1 has its gain at kFirstGain + 1 and its marks at 20302 and 20303.
    for (const int tag : {kFirstGain + n, kFirstGainMark + 2 * n, kFirstGainMark + 2 * n + 1}) setShown(tag, shown);
  }
}

void QNNewRoleBoard::setEquipSelect(int slot) {
  selectedSlot_ = slot;
  grid_->setCellSelect(slot);
}

// --- buttons

void QNNewRoleBoard::setLayerBtnEnable(bool on) {
  setButtonEnabled(kAttributesTab, on);
  setButtonEnabled(kEquipmentTab, on);
  setButtonEnabled(kStrengthenTab, itemUse::isFeatureOpen(kStrengthenGuide));
  setButtonEnabled(kCultivationTab, itemUse::isFeatureOpen(kCultivationGuide));
}

void QNNewRoleBoard::markTabOf(int page) {
  // kNoPage equals none of the pages, so it clears the mark from all tabs.
  for (int tab = kAttributesTab; const int own : kPageOfTab) setButtonChosen(tab++, own == page);
}

void QNNewRoleBoard::menuCallback() { getPanel()->closeContrlloer(); }

void QNNewRoleBoard::changeLayerCallback(int tag) {
  QNModel::writeToLogFile("rolebord-------------------------------------------------menu");
  // Switched off before the change: the panel switches them on again when the slide ends, or at
  // once if the page stays the same.
  setLayerBtnEnable(false);
  getPanel()->changeLayer(kPageOfTab[static_cast<size_t>(tag - kAttributesTab)]);
  guideOnToPage(tag);
}

void QNNewRoleBoard::otherMenuCallBack(Node* item) {
  // The name is copied before the panel closes, because cleanup clears the other player's data.
  const std::string name = getUnits().front().name;
  menuCallback();
  if (item->getTag() == kAddFriend) return friends().addFriend(name);
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  // The chat has to be entered first; only then is it looked up by its tag.
  scene->enterChatLayer();
  hud::bringToFront(panelTags::kChat);
  auto* chat = scene->getChild<QNNewChatLayer>(panelTags::kChat);
  // Nobody whispers to himself: for the own name the chat just opens.
  if (chat && name != ownRole::name()) chat->whisperTo(name);
}
