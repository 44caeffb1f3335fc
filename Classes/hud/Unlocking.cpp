/*
 * Leads a player through two guided moments on the HUD: a new role's welcome, which ends in a run
 * to the first stage object, and the guide to a newly begun feature. The latter is a chain of
 * callbacks: newGuideForGame picks a step and shows the girl, newGuideCallBack sends an arrow to
 * the feature's button, moveEndCallBack lights that button, and guideEffectEndCallBack opens the
 * feature. Where a picture, button or light is lacking, that link is skipped and the chain goes
 * on. guideStep carries the step from link to link until the last one sets it back to 0.
 */
#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMenuController.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "hud/HudMenus.h"
#include "hud/Prompts.h"
#include "module/buttonSet/QNButtonCompose.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/panel/QNLayout.h"
#include "module/friend/QNNewFriend.h"
#include "module/mission/QNMissionModel.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/scene/QNSceneModel.h"

using namespace engine;
using namespace panelTags;

namespace {

using Hud = QNMenuController;
using hud::call;

// One below kGuideZ, so that the dark layer covers the HUD but stays beneath the guide itself.
constexpr int kBlackLayerZ = 19999;
constexpr int kGuideZ = 20000;
constexpr uint8_t kBlackOpacity = 200;
constexpr uint32_t kFirstNpc = 1043000;  // the stage object
constexpr uint32_t kSweepChapter = 11;
constexpr int kGuideLight = -1;  // in place of a count

void showSweepChapter(Hud& hud) {
  guides().setLastInstanceId(roles().getMaxCopyId());
  hud.enterCopyList(kSweepChapter);
}

void inviteFriend(Hud& hud) {
  QNModel::writeToLogFile("################################## friendCount:%u",
                          friends().getFriendNum(QNFriendModel::kFriends));
  hud.openFriend(QNFriendModel::kLists);
  // Looked up by its tag because openFriend returns nothing. If the panel didn't come up, only the
  // suggested name is lost.
  auto* panel = hud.getChild<QNNewFriend>(panelTags::kFriends);
  if (!QNModel::breakIf(!panel)) panel->suggestName(hub().sceneModel->getOtherPlayerName());
}

// What a new feature's guide ends with.
struct Unlock {
  uint32_t step;
  // A plain function pointer, which keeps the table constexpr. call<> brings a member function,
  // along with an argument such as 1u, into this shape.
  void (*open)(Hud& hud);
};

// In the order in which they are tried.
constexpr Unlock unlocks[] = {
    {featureSteps::kImprove, call<&Hud::roleBoard>},
    {featureSteps::kEquipUpgrade, call<&Hud::enterGemInsert>},
    {featureSteps::kGemInsert, call<&Hud::enterGemInsert>},
    {featureSteps::kSkills, call<&Hud::roleBoard>},
    {featureSteps::kGemUpgrade, call<&Hud::enterGemIdentify>},
    {featureSteps::kRecruit, call<&Hud::enterPetList, 1u>},
    {featureSteps::kLineUp, call<&Hud::openLineup>},
    {featureSteps::kWash, call<&Hud::roleBoard>},
    {featureSteps::kTrain, call<&Hud::roleBoard>},
    {featureSteps::kSkillUpgrade, call<&Hud::openRoleBoard>},
    {featureSteps::kPetUpgrade, call<&Hud::enterPetList, 0u>},
    {featureSteps::kGuild, call<&Hud::enterBangPai>},
    {featureSteps::kFriends, inviteFriend},
    {featureSteps::kFarm, call<&Hud::openFarm>},
    {featureSteps::kMysteryShop, call<&Hud::enterMythShop>},
    {featureSteps::kAuction, call<&Hud::enterAuction>},
    {featureSteps::kAltar, call<&Hud::enterRandomAward>},
    {featureSteps::kTower, call<&Hud::enterSkyBattle>},
    {featureSteps::kArena, call<&Hud::enterPVP>},
    {featureSteps::kWorship, call<&Hud::enterZhaoCaiFu>},
    {featureSteps::kEscort, call<&Hud::enterGirl>},
    {featureSteps::kGameHelper, call<&Hud::enterGameHelper>},
    {featureSteps::kEliteCopies, call<&Hud::enterHighInstance>},
    {featureSteps::kSweep, showSweepChapter},
    {featureSteps::kSmelt, call<&Hud::enterBag>},
    {featureSteps::kGemCompose, call<&Hud::enterGemCompose>},
    {featureSteps::kMagicWeapon, call<&Hud::enterMagicWeapon>},
    {featureSteps::kOccult, call<&Hud::enterBag>},
    {featureSteps::kGiftPackage, call<&Hud::enterBag>},
};

// In its menu: the feature's own button, or that of its group.
Node* findButton(const HudMenus& menus, uint32_t step) {
  // Both variables are filled by the lookups below: the step gives the menu type, and the type
  // gives the icon's tag. A tag still 0, or a step without a place in a menu, ends in null.
  uint32_t type = MENU_EMPTY;
  uint32_t tag = 0;
  QNMenuManager::getMenuIndexByGuidesStep(step, type);
  QNMenuManager::getMenuIconName(type, tag);
  return tag && QNMenuManager::getMenuPosType(step) != MENU_NOWHERE ? menus.findButton(static_cast<int>(tag)) : nullptr;
}

// The group is sought as a child of its button, which must not be null. Without that child there
// is no member to find, and the result is null.
Node* findMember(const Node* groupButton, uint32_t step) {
  const auto* group = groupButton->getChild<QNButtonCompose>(kButtonGroup);
  return group ? group->getButton(static_cast<int>(QNMenuManager::getMenuTagByStep(step))) : nullptr;
}

// Acts only while the menus are hidden and the step belongs to the bottom bar or the right column;
// for other places they stay as they are.
void unfoldFor(Hud& hud, uint32_t step) {
  const QN_MENU_POS position = QNMenuManager::getMenuPosType(step);
  if (!hud.menusShown && (position == MENU_BOTTOM || position == MENU_RIGHT)) hud.MoreMenu();
}

// The dark background is made apart from the layer, so findFirstNpc and newGuideCallBack each
// destroy it by kBlackLayer. Removing the layer alone would leave the HUD dark.
void putOverTheScene(Hud& hud, Node* layer, int tag) {
  QNLayout::createBackGround(&hud, kBlackLayer, kBlackLayerZ, kBlackOpacity);
  layer->setAnchor({0, 0});
  layer->setPosition(QNLayout::getWindowPosByRelativeDistance(QNFROM_LEFT, QNFROM_BOTTOM, {0, 0}, &hud, true, true));
  hud.addChild(layer, kGuideZ, tag);
}

}  // namespace

// --- a new role

void QNMenuController::welcomeNewRole() {
  if (getChildByTag(kWelcome)) return;
  QNMessageBox* box = QNMessageBox::create({this, &Hud::findFirstNpc});
  if (!box) return findFirstNpc();  // without its pictures the way on must not be missing too
  putOverTheScene(*this, box, kWelcome);
}

void QNMenuController::findFirstNpc() {
  QNLayout::destroyBackGround(this, kBlackLayer);
  // The server is told which role sets out, and the run begins at once without waiting for an
  // answer.
  Quen::Msg::CltMsg request;
  request.mutable_msgbody()->mutable_rolelogin()->set_roleid(hub().getRoleId());
  Quen::sendMsg(request, Quen::Msg::CS_MSG_FIND_FIRST_NPC);
  hub().runToStageObj(kFirstNpc);
}

// --- a new feature

void QNMenuController::newGuideForGame() {
  if (getChildByTag(kGuideGirl) || getChildByTag(kGuideArrow)) return;  // one at a time; the next one waits
  // The table's order decides between features begun together: with kSkills and kArena both begun,
  // kSkills is taken and kArena is left for a later call.
  const auto begun = std::ranges::find_if(unlocks, [&](const Unlock& one) { return guides().getIsBegin(one.step); });
  if (begun == std::end(unlocks)) return;
  // While this is set, isIdle counts the player as busy, so a deferred login award doesn't come up
  // over the guide.
  guideRunning = true;
  // Kept in a member because the rest of the guide runs in callbacks that are handed no step.
  guideStep = begun->step;
  guides().setOneStepNextBegin(guideStep);
  guides().setNewGuideDone(guideStep, false);
  unfoldFor(*this, guideStep);
  QNNewGuideLayer* girl = QNNewGuideLayer::create();
  // Without her picture there is nothing to tap, so the guide goes straight on to what her end
  // would have called.
  if (!girl->createGirlGuide(guideStep, {this, &Hud::newGuideCallBack})) return newGuideCallBack();
  putOverTheScene(*this, girl, kGuideGirl);
}

void QNMenuController::newGuideCallBack() {
  QNGuideLayer::endPause();
  removeChildByTag(kGuideGirl);
  QNLayout::destroyBackGround(this, kBlackLayer);
  menus_->keepShown();
  hudButtons().setOpenMenuArray(tasks().finishedMainOrder);
  // The sweep's guide takes neither arrow nor light; it ends here by showing its chapter.
  if (guideStep == featureSteps::kSweep) return guideEffectEndCallBack();

  const Node* button = findButton(*menus_, guideStep);
  // The group is opened before the arrow flies, since showMenuIconEffect later looks inside it for
  // the member's own button.
  if (button && QNMenuManager::getMenuIsCompose(guideStep)) {
    hudButtons().openComposeMenu(static_cast<uint32_t>(button->getTag()));
  }
  const std::optional<Vec2> target = getButtonIconPostion(guideStep);
  // No target means that the button is missing: the chain goes on without an arrow, finds nothing
  // to light and opens the feature.
  if (!target) return moveEndCallBack();
  QNNewGuideLayer* arrow = QNNewGuideLayer::create();
  arrow->createOpenFunctionEffect(*target, {this, &Hud::moveEndCallBack});
  const Size design = QNLayout::getDefalutSize();
  arrow->setScale(getContentSize().width / design.width, getContentSize().height / design.height);
  addChild(arrow, kGuideZ, kGuideArrow);
}

void QNMenuController::moveEndCallBack() {
  removeChildByTag(kGuideArrow);
  showMenuIconEffect(guideStep, kGuideLight);
}

// Where there is no button to light, the feature opens at once.
void QNMenuController::showMenuIconEffect(uint32_t step, int count) {
  Node* button = findButton(*menus_, step);
  // With a real count this only renews the number on the button; nothing is lit and no panel
  // opens.
  if (count != kGuideLight) {
    if (button) menus_->showNumber(button);
    return;
  }
  // findButton gave the button of the group, but the light belongs on the member. If the group
  // isn't there, button becomes null and the feature opens at once.
  if (button && QNMenuManager::getMenuIsCompose(step)) button = findMember(button, step);
  // The shining button invites a tap. Opening its panel once more would close it.
  const auto lightEnded = [this, before = getOpenedViewerTag()] {
    // before holds the panel that was open when the light began. With none open now, or still the
    // same one, the player hasn't opened anything new and the feature is opened for him. Another
    // tag means that he has already gone to a panel, which is left alone.
    const int open = getOpenedViewerTag();
    if (open == 0 || open == before) guideEffectEndCallBack();
  };
  QNLayout::AddMenuEffectForMenuIcon(button, kGuideLight, {this, lightEnded});
  // Read back from the button to learn whether a light was really made. isIdle also takes it as a
  // sign that a guide is under way.
  guideLight = button ? button->getChildByTag(QNLayout::kIconEffectTag) : nullptr;
  if (!guideLight) guideEffectEndCallBack();
}

void QNMenuController::guideEffectEndCallBack() {
  menus_->closeGroups();
  // The step is cleared before the panel opens, so a second call no longer finds it and doesn't
  // open the panel again.
  const auto unlock = std::ranges::find(unlocks, std::exchange(guideStep, 0), &Unlock::step);
  if (unlock != std::end(unlocks)) unlock->open(*this);
  removeChildByTag(kGuideGirl);
}

// Under a button of the top menu, over one of the bottom bar, in the group beside one of the right column, or else on
// the role's head.
std::optional<Vec2> QNMenuController::getButtonIconPostion(uint32_t step) const {
  const QN_MENU_POS position = QNMenuManager::getMenuPosType(step);
  const Size window = getContentSize();
  // For a step without a menu place: 63 to the right of the window's top left corner and 60 below
  // it, times the rate. With a rate of 1 and a height of 640 that is (63, 580).
  Vec2 point = Vec2{0, window.height} + Vec2{63, -60} * QNLayout::getRate();
  if (position != MENU_NOWHERE) {
    const Node* button = findButton(*menus_, step);
    if (!button) return std::nullopt;
    point = button->toWindow(position == MENU_TOP      ? Vec2{51, 0}
                             : position == MENU_BOTTOM ? Vec2{HudMenus::kCell / 2, HudMenus::kCell}
                                                       : Vec2{-145.5f, 30.1f});
  }
  const Size design = QNLayout::getDefalutSize();
  // Window units become design units, because the arrow's layer is scaled by the inverse ratio. In
  // a window twice as wide as the design, x = 600 becomes 300, and the layer's scale of 2 makes
  // 600 of it again.
  return Vec2{point.x * design.width / window.width, point.y * design.height / window.height};
}
