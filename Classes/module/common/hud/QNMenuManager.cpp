/*
 * Holds the slots of three menus and the status and number of buttons, and finds them for the
 * guide's steps through constant tables. setOpenMenuArray() and correctOpenMenus() go through
 * `features`, ask checkIfNeedOpenFunc() whether the story has reached each one, and write types
 * into slots and statuses into buttonStatus_. QNMainScene is then told only of the menus that
 * changed. The static look-ups read the same tables, so slot, tag and position stay in agreement.
 * The constructor decides which tags can have a status or a number; the setters ignore all others.
 */
#include "module/common/hud/QNMenuManager.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "Hub.h"
#include "PanelTags.h"
#include "QNMainScene.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/panel/QNLayout.h"
#include "module/mission/QNMissionModel.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/pets/PetsMgr.h"

using namespace buttonTags;

namespace {

// An entry is found by using the type as index: types[MENU_MALL] is entry 11, with slot 7. The
// rows without a tag keep the later ones at their numbers.
struct Type {
  uint32_t tag;  // of its button; 0: none
  const char* icon;
  // An index into whichever menu holds the icon, so it may repeat: MENU_ALTAR has 2 in the top
  // menu, MENU_FORMATION 2 in the bottom one. It must stay below that menu's size, as the writes
  // don't check it.
  uint32_t slot;
};

// By QN_MENU_TYPE.
constexpr Type types[] = {
    {kRole, "roleBtn.png", 0},
    {kBag, "packageBtn.png", 0},
    {kPets, "petListBtn.png", 1},
    {kLineUp, "petPositionBtn.png", 2},
    {kStrengthen, "qianghuaBtn.png", 3},
    {kGemUpgrade, "gemBtn.png", 0},
    {kGuild, "xianmengBtn.png", 0},
    {kFriends, "friendBtn.png", 0},
    {kAltar, "qishentanBtn.png", 2},
    {kFarm, "shenshuBtn.png", 4},
    {kAchievements, "achievement_r.png", 0},
    {kMarket, "shangChengBtn.png", 7},
    {0, "", 0},
    {0, "", 0},
    {0, "", 0},
    {0, "", 0},
    {kArena, "jjBtn.png", 0},
    {kTower, "qiancengtaBtn.png", 0},
    {kEscort, "GirlBtn.png", 0},
    {kGameHelper, "everyDayBtn.png", 4},
    {kOpenServer, "kaifu.png", 0},
    {kOnlinePackage, "OnlineAward.png", 0},
    {kFirstCharge, "fristmoney.png", 0},
    {kWorldBoss, "worldBossBtn.png", 11},
    {kWorship, "zhaoCaiBtn.png", 7},
    {kTeamCopy, "multipeopleBtn.png", 9},
    {kIngotRealm, "yuanbaomijing.png", 0},
    {kGuildBattle, "GVG.png", 10},
    {kContests, "jjBtn.png", 0},
    {kChallenges, "tiaozhanBtn.png", 1},
    {kSocial, "shejiaoBtn.png", 2},
    {kMarkets, "heishiBtn.png", 3},
    {kMagicWeapon, "magicWeaponBtn.png", 5},
    {kOccult, "mishuBtn.png", 6},
    {kLevelGift, "levelGiftBtn.png", 5},
    {kFirstPay, "firstPayBtn.png", 6},
};
// Catches a row too many or too few, but not two rows in the wrong order. It also makes `type <
// MENU_EMPTY` a sufficient bounds check for this table.
static_assert(std::size(types) == MENU_EMPTY);

// Ties a step of the guide to the slot and the button it opens. Several steps may share a type, as
// three do with MENU_STRENGTHEN: the first one reached fills the slot, and the others write the
// same value again. With MENU_NOWHERE the type is known, but no slot is filled.
struct Feature {
  uint32_t step;
  uint32_t type;  // MENU_EMPTY: it has no button
  QN_MENU_POS position;
  uint32_t composeTag = 0;  // its button inside the group that `type` opens
};

// In the order in which they are opened.
constexpr Feature features[] = {
    {featureSteps::kImprove, MENU_STRENGTHEN, MENU_BOTTOM},
    {featureSteps::kEquipUpgrade, MENU_STRENGTHEN, MENU_BOTTOM},
    {featureSteps::kGemInsert, MENU_STRENGTHEN, MENU_BOTTOM},
    {featureSteps::kSkills, MENU_ROLE, MENU_NOWHERE},
    {featureSteps::kGemUpgrade, MENU_EMPTY, MENU_TOP},
    {featureSteps::kRecruit, MENU_PETS, MENU_BOTTOM},
    {featureSteps::kLineUp, MENU_FORMATION, MENU_BOTTOM},
    {featureSteps::kWash, MENU_ROLE, MENU_NOWHERE},
    {featureSteps::kTrain, MENU_ROLE, MENU_NOWHERE},
    {featureSteps::kSkillUpgrade, MENU_ROLE, MENU_TOP},
    {featureSteps::kPetUpgrade, MENU_PETS, MENU_BOTTOM},
    {featureSteps::kGuild, MENU_SOCIAL, MENU_RIGHT, kGuild},
    {featureSteps::kFriends, MENU_SOCIAL, MENU_RIGHT, kFriends},
    {featureSteps::kFarm, MENU_TREE, MENU_BOTTOM},
    {featureSteps::kMysteryShop, MENU_MARKETS, MENU_RIGHT, kMysteryShop},
    {featureSteps::kAuction, MENU_MARKETS, MENU_RIGHT, kAuction},
    {featureSteps::kAltar, MENU_ALTAR, MENU_TOP},
    {featureSteps::kTower, MENU_CHALLENGES, MENU_RIGHT, kTower},
    {featureSteps::kArena, MENU_CONTESTS, MENU_RIGHT, kArena},
    {featureSteps::kWorship, MENU_FORTUNE, MENU_TOP},
    {featureSteps::kEscort, MENU_CONTESTS, MENU_RIGHT, kEscort},
    {featureSteps::kGameHelper, MENU_DAILY, MENU_TOP},
    {featureSteps::kEliteCopies, MENU_CHALLENGES, MENU_RIGHT, kEliteCopies},
    {featureSteps::kSweep, MENU_EMPTY, MENU_TOP},
    {featureSteps::kSmelt, MENU_BAG, MENU_BOTTOM},
    {featureSteps::kGemCompose, MENU_BAG, MENU_BOTTOM},
    {featureSteps::kMagicWeapon, MENU_MAGIC_WEAPON, MENU_BOTTOM},
    {featureSteps::kOccult, MENU_OCCULT, MENU_BOTTOM},
};

// Never opened by the story: here only so that numbers and pointers find their buttons.
constexpr Feature otherFeatures[] = {
    {featureSteps::kGiftPackage, MENU_BAG, MENU_BOTTOM},
    {featureSteps::kTeamCopy, MENU_TEAM_COPY, MENU_TOP},
    {featureSteps::kLevelGift, MENU_LEVEL_GIFT, MENU_TOP},
    {featureSteps::kFirstPay, MENU_FIRST_PAY, MENU_TOP},
};

// The result points into a constant table and stays valid. It is null for an unknown step, and
// each caller then has its own default.
const Feature* findFeature(uint32_t step) {
  for (const Feature& feature : features) {
    if (feature.step == step) return &feature;
  }
  for (const Feature& feature : otherFeatures) {
    if (feature.step == step) return &feature;
  }
  return nullptr;
}

// A button inside a group; the group's button counts its number once the task of `countedStep` is done.
struct Member {
  uint32_t groupTag;
  uint32_t tag;
  uint32_t countedStep = 0;
};
// getComposeMenu() lists a group's buttons in this order. Those without a countedStep can pop out,
// but add nothing to the group's number.
constexpr Member members[] = {
    {kContests, kArena, featureSteps::kArena},
    {kContests, kEscort, featureSteps::kEscort},
    {kChallenges, kEliteCopies},
    {kChallenges, kTower, featureSteps::kTower},
    {kSocial, kGuild},
    {kSocial, kFriends},
    {kMarkets, kAuction},
    {kMarkets, kMysteryShop, featureSteps::kMysteryShop},
};

// The online gift's own slot is the role's button's. In this one no icon ever stands below its countdown.
constexpr uint32_t kOnlineGiftSlot = 8;

// A range test: any tag given a value between kContests and kMarkets counts as a group too.
constexpr bool isGroup(uint32_t tag) { return tag >= kContests && tag <= kMarkets; }

// There is no pet yet, and the server hasn't told where the role stands.
bool isFormationEmpty() {
  // Without a line-up manager this is false, so the formation isn't held back.
  return hub().getLineupMgr() && !lineUp().checkIfLineOpened() && pets().getAllPetConfig().empty();
}

}  // namespace

// The sizes must exceed the highest slot used in each menu: 11 at the top (MENU_WORLD_BOSS), 7 at
// the bottom (MENU_MALL) and 3 on the right (MENU_MARKETS).
QNMenuManager::QNMenuManager() : topMenu_(12, MENU_EMPTY), bottomMenu_(8, MENU_EMPTY), rightMenu_(5, MENU_EMPTY) {
  for (const uint32_t type : {MENU_BAG, MENU_MALL}) bottomMenu_[types[type].slot] = type;
  rightMenu_[types[MENU_SOCIAL].slot] = MENU_SOCIAL;
  // A tag must be listed here to be lockable. For one that isn't, such as kGameHelper,
  // getButtonStatus() gives BUTTON_WITHOUT_STATUS.
  for (const uint32_t tag : {kFriends, kEliteCopies, kTower, kAuction, kWorldBoss, kWorship, kMysteryShop, kEscort,
                             kArena, kGuild, kTeamCopy, kIngotRealm, kGuildBattle, kFirstPay}) {
    buttonStatus_[tag] = BUTTON_LOCKED;
  }
  // Likewise for numbers: one set for kGuild, which isn't listed, is dropped and reads as 0.
  for (const uint32_t tag : {kFriends, kTower, kAuction, kWorship, kAltar, kMysteryShop, kEscort, kArena, kGameHelper,
                             kFarm, kTeamCopy, kMagicWeapon, kLevelGift, kFirstPay}) {
    menuIconNum_[tag] = 0;
  }
}

// --- the menus

const QNMenuManager::Slots& QNMenuManager::getMenu(QN_MENU_POS position) const {
  // Static, so that the reference returned for MENU_NOWHERE stays valid. It must never be written
  // to, though slotsOf() would allow it; hence the tests for MENU_NOWHERE before slotsOf().
  static const Slots none;
  switch (position) {
    case MENU_TOP:
      return topMenu_;
    case MENU_BOTTOM:
      return bottomMenu_;
    case MENU_RIGHT:
      return rightMenu_;
    default:
      return none;
  }
}

uint32_t QNMenuManager::getMenuCount(QN_MENU_POS position) const {
  const Slots& slots = getMenu(position);
  return static_cast<uint32_t>(slots.size() - std::ranges::count(slots, MENU_EMPTY));
}

void QNMenuManager::setOpenMenuArray(uint32_t order) { setStoryMenus(order, false); }

void QNMenuManager::correctOpenMenus(uint32_t order) { setStoryMenus(order, true); }

// The bag, the social group and the friends in it stay: they are there from the beginning.
void QNMenuManager::closeStoryMenus() {
  for (const Feature& feature : features) {
    if (feature.composeTag && feature.composeTag != kFriends) setButtonStatus(feature.composeTag, BUTTON_LOCKED);
    if (feature.position == MENU_NOWHERE || feature.type == MENU_BAG || feature.type == MENU_SOCIAL) continue;
    // Replaces by type, not by slot, so icons that the story doesn't open keep their places. For
    // MENU_EMPTY this changes nothing.
    std::ranges::replace(slotsOf(feature.position), feature.type, uint32_t{MENU_EMPTY});
  }
}

void QNMenuManager::setStoryMenus(uint32_t order, bool closeRest) {
  // Copied before anything is closed: a menu that is closed and refilled with the same types
  // compares equal, and the scene isn't asked to manage it again.
  const Slots top = topMenu_, bottom = bottomMenu_, right = rightMenu_;
  if (closeRest) closeStoryMenus();
  for (const Feature& feature : features) {
    if (!checkIfNeedOpenFunc(order, feature.step)) continue;
    // Holds back only the formation's own entry; the one for pets, below, sets the formation's
    // slot without this test.
    if (feature.type == MENU_FORMATION && isFormationEmpty()) continue;
    if (feature.position != MENU_NOWHERE && feature.type != MENU_EMPTY) {
      Slots& slots = slotsOf(feature.position);
      slots[types[feature.type].slot] = feature.type;
      if (feature.type == MENU_PETS) slots[types[MENU_FORMATION].slot] = MENU_FORMATION;
    }
    if (feature.composeTag) setButtonStatus(feature.composeTag, BUTTON_OPEN);
  }
  QNMainScene* scene = QNMainScene::get();
  // Without a scene the slots and statuses are still up to date; only the display is skipped.
  if (!scene) return;
  if (top != topMenu_) scene->manageTopMenu();
  if (bottom != bottomMenu_) scene->manageBottomMenu();
  if (right != rightMenu_) scene->manageRightMenu();
}

void QNMenuManager::setTopMenuArray(uint32_t type, bool show) {
  if (type >= MENU_EMPTY) return;
  uint32_t& slot = topMenu_[type == MENU_ONLINE_AWARD ? kOnlineGiftSlot : types[type].slot];
  // An icon never pushes out another. MENU_OPEN_SERVER and MENU_FIRST_MONEY both have slot 0, so
  // whichever is shown second is ignored, and hiding it later leaves the first in place.
  if (show && slot == MENU_EMPTY) slot = type;
  if (show || slot != type) return;
  slot = MENU_EMPTY;
  QNLayout::delMenuNumForMenuIcon(QNMainScene::get(), static_cast<int>(types[type].tag));
}

// The first call gets true and clears the flag for everyone; getIsFirstLogin() looks without
// clearing it.
bool QNMenuManager::checkIfIsFirstLogin() { return std::exchange(isFirstLogin_, false); }

// --- features

bool QNMenuManager::checkIfNeedOpenFunc(uint32_t order, uint32_t step) {
  // Order 0 opens nothing, and neither does a step without guide data or without a task. Otherwise
  // the task's own order is enough: with 30 in the table, 29 is still closed and 30 is open.
  const QNNewGuideData* guide = order ? guides().getStepData(step) : nullptr;
  const QNTextReader* task = guide ? tasks().getMissionDictById(guide->taskId) : nullptr;
  return task && order >= task->getUInt("order");
}

QN_MENU_POS QNMenuManager::getMenuPosType(uint32_t step) {
  const Feature* feature = findFeature(step);
  return feature ? feature->position : MENU_TOP;
}

uint32_t QNMenuManager::getMenuIndexByGuidesStep(uint32_t step, uint32_t& type) {
  const Feature* feature = findFeature(step);
  // `type` is also an input: for an unknown step or one without a button it keeps the caller's
  // value, whose slot is returned. kTower sets MENU_CHALLENGES and gives 1; kSweep with MENU_MALL
  // passed in gives 7.
  if (feature && feature->type != MENU_EMPTY) type = feature->type;
  return getMenuIndexByMenuType(type);
}

uint32_t QNMenuManager::getMenuTagByStep(uint32_t step) {
  const Feature* feature = findFeature(step);
  return feature ? feature->composeTag : 0;
}

// --- types

uint32_t QNMenuManager::getMenuIndexByMenuType(uint32_t type) { return type < MENU_EMPTY ? types[type].slot : 0; }

std::string QNMenuManager::getMenuIconName(uint32_t type, uint32_t& tag) {
  if (type >= MENU_EMPTY) return {};
  // `tag` is left as it was for types without a button, so the caller should set it beforehand.
  if (types[type].tag) tag = types[type].tag;
  return types[type].icon;
}

// --- buttons

uint32_t QNMenuManager::getButtonStatus(uint32_t tag) const {
  const auto found = buttonStatus_.find(tag);
  if (found == buttonStatus_.end()) return BUTTON_WITHOUT_STATUS;
  return found->second;
}

void QNMenuManager::setButtonStatus(uint32_t tag, uint32_t status) {
  const auto found = buttonStatus_.find(tag);
  if (found != buttonStatus_.end()) found->second = status;
}

int32_t QNMenuManager::getOnMenuIconNum(uint32_t tag) const {
  if (!isGroup(tag)) {
    const auto found = menuIconNum_.find(tag);
    return found == menuIconNum_.end() ? 0 : found->second;
  }
  const uint32_t mainTask = tasks().getCurrentMainMissionID();
  // Summed in 64 bits and capped at the end, since two large numbers could overflow 32. With 2 on
  // kArena and 3 on kEscort, kContests shows 5, or 2 while only the arena's step is open.
  int64_t sum = 0;
  for (const Member& member : members) {
    if (member.groupTag != tag || !member.countedStep) continue;
    if (guides().isTaskOpen(member.countedStep, mainTask)) sum += getOnMenuIconNum(member.tag);
  }
  return static_cast<int32_t>(std::min<int64_t>(sum, INT32_MAX));
}

void QNMenuManager::setOnMenuIconNum(uint32_t tag, int32_t number) {
  const auto found = menuIconNum_.find(tag);
  if (found != menuIconNum_.end()) found->second = number;
}

std::vector<uint32_t> QNMenuManager::getComposeMenu(uint32_t groupTag) const {
  std::vector<uint32_t> open;
  for (const Member& member : members) {
    // Locked members are left out, so the list may be empty; openComposeMenu() passes it on even
    // then.
    if (member.groupTag == groupTag && getButtonStatus(member.tag) == BUTTON_OPEN) open.push_back(member.tag);
  }
  return open;
}

void QNMenuManager::openComposeMenu(uint32_t groupTag) const {
  QNMainScene* scene = QNMainScene::get();
  if (!scene || !isGroup(groupTag)) return;
  scene->openButtonCompose(getComposeMenu(groupTag), static_cast<int>(groupTag), MENU_RIGHT);
}
