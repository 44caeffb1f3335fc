/*
 * Drives the HUD's menus through a real login to a practice server: taps, messages and clock
 * changes go in, and buttons, badges, panels and sent requests are checked. What the world holds
 * or the server answers is set before the step that reads it, since many icons are built on
 * entering. The first half deals with the menus, their groups and the guide, the second with
 * panels. The last tests move the server's clock and check the icons and reminders of daily
 * events.
 */
#include <algorithm>
#include <map>

#include "Hub.h"
#include "QNMessageBox.h"
#include "QNSceneController.h"
#include "engine/draw/Label.h"
#include "hud/MenusTest.h"
#include "hud/Panels.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/buttonSet/QNButtonCompose.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/time/QNLoopCallFunction.h"
#include "module/common/time/QNTime.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNPbDictListController.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "module/viewer/QNCountDownLabel.h"
#include "practice/server/Items.h"
#include "practice/server/handlers/Tasks.h"

using namespace engine;
using namespace Quen::Msg;
using namespace buttonTags;

namespace {

// Its helpers look at the town as it is now, so their results change whenever a menu is built
// anew.
class Menus : public MenusTest {
 protected:
  // The number of main tasks done decides which buttons the town has, so it is set in the world
  // before the login.
  void enterAfter(size_t mainTasks) {
    enter([=](practice::World& world) { world.ofRole<practice::TaskBook>().storyDone = mainTasks; });
  }
  // Null while no group is open, which the tests use as the sign that one has closed.
  static QNButtonCompose* group() { return findFirst<QNButtonCompose>(town()); }
  // A badge is a child of the menu or group that holds the button, found by the button's tag on
  // top of kBadgeTag. A holder that is not there has no texts.
  static std::vector<std::string> badge(const Node* holder, int tag) {
    return textsOf(holder ? holder->getChildByTag(QNLayout::kBadgeTag + tag) : nullptr);
  }
  // The light may be there but hidden, so both are checked. The button itself has to exist.
  static bool shines(int tag) {
    const Node* light = town()->getMenuButton(tag)->getChildByTag(QNLayout::kIconEffectTag);
    return light && light->isVisible();
  }
};

using Texts = std::vector<std::string>;

TEST_F(Menus, FillAsTheStoryGoesOn) {
  enterAfter(0);
  EXPECT_EQ(buttonsOf(panelTags::kBottomBar), Tags({kBag, kMarket}));
  EXPECT_EQ(buttonsOf(panelTags::kRightColumn), Tags({kSocial}));
  EXPECT_FALSE(hudButton(kAltar));

  // The same login with 30 tasks done: the single social button has turned into a column of four
  // and the bar has grown to eight.
  enterAfter(30);
  EXPECT_EQ(buttonsOf(panelTags::kTopMenu), Tags({buttonTags::kRole, kAltar, kGameHelper, kLevelGift, kFirstPay,
                                                  kWorship, kOnlinePackage, kTeamCopy, kGuildBattle, kWorldBoss}));
  EXPECT_EQ(buttonsOf(panelTags::kBottomBar),
            Tags({kBag, kPets, kLineUp, kStrengthen, kFarm, kMagicWeapon, kOccult, kMarket}));
  EXPECT_EQ(buttonsOf(panelTags::kRightColumn), Tags({kContests, kChallenges, kSocial, kMarkets}));
  const auto cornerOf = [this](int tag) { return hudButton(tag)->toWindow({0, 0}); };
  // Buttons stand 97 apart. The bar's eight span 7 * 97 = 679, from 407 to 1086, and the column's
  // four span 3 * 97 = 291, from 116 to 407.
  EXPECT_EQ(cornerOf(kMarket), Vec2(1086, 20));
  EXPECT_EQ(cornerOf(kBag), Vec2(407, 20));
  EXPECT_EQ(cornerOf(kContests), Vec2(1183, 407));
  EXPECT_EQ(cornerOf(kMarkets), Vec2(1183, 116));
  EXPECT_EQ(cornerOf(kGameHelper), Vec2(680, 620)) << "the third of the top menu, in its fifth slot";
}

TEST_F(Menus, AreBuiltAroundMissingPictures) {
  // The damaged pictures are written before the login, because the menus are built from them while
  // entering.
  for (const char* file : {"gameUI/role/roleHead/rolehead.plist", "gameUI/chat/horn.png", "gameUI/role/touchArea.png",
                           "gameUI/common/yuanDi.png", "gameUI/common/blackBottom.png"}) {
    write(file, "damaged");
  }
  enter();
  // Only the head that cannot be built is left out; messages and the bag must still work.
  EXPECT_FALSE(child(panelTags::kRoleHead));
  tell({{ROLE_ATTR_POWER, 1}});
  EXPECT_TRUE(findFirst<QNCommonObject>(child(panelTags::kBattlePower))) << "messages arrive";
  tapHud(kBag);
  EXPECT_TRUE(child(panelTags::kBag));
}

TEST_F(Menus, ShowTheirNumbers) {
  enter();
  // These numbers are the codes of features, not the tags of buttons: 910 lands on the altar, 821
  // on the farm and 811 on the escort.
  QNLayout::setOnMenuIconNum(910, 3);
  QNLayout::setOnMenuIconNum(821, 12);
  QNLayout::setOnMenuIconNum(281, 0);
  QNLayout::setOnMenuIconNum(811, 0);
  EXPECT_EQ(badge(town(), kAltar), Texts{"3"});
  EXPECT_EQ(badge(child(panelTags::kBottomBar), kFarm), Texts{"12"});
  // The escort sits in the contests' group, and a count of 0 must not light the group's button.
  EXPECT_FALSE(shines(kContests));

  QNLayout::setOnMenuIconNum(811, 2);
  // A negative count takes the badge away like 0.
  QNLayout::setOnMenuIconNum(910, -1);  // no call for the guide's light
  EXPECT_TRUE(shines(kContests));
  EXPECT_EQ(badge(town(), kAltar), Texts{});
  tapHud(kContests);
  // The number itself appears only inside the open group; outside there is just the light.
  EXPECT_EQ(badge(group(), kEscort), Texts{"2"});

  // The count has to outlive a new call for the bottom menu.
  town()->manageBottomMenu();
  EXPECT_EQ(badge(child(panelTags::kBottomBar), kFarm), Texts{"12"});
}

TEST_F(Menus, AnIconComesAndGoesWithItsBadge) {
  enter();
  town()->changeFirstPayIcon(true);
  QNLayout::setOnMenuIconNum(187, 1);
  // Held by a pointer, so that a menu built anew could not get the same address and pass for the
  // old one.
  const Ptr<Node> menu = child(panelTags::kTopMenu);
  town()->changeFirstPayIcon(true);
  EXPECT_EQ(child(panelTags::kTopMenu), menu.get()) << "it is there already";
  EXPECT_EQ(badge(town(), kFirstPay), Texts{"1"});

  // After the 3 seconds the icon goes, and its badge has to go with it.
  town()->scheduleForFirstPayIcon(3);
  skip(3.2);
  EXPECT_FALSE(hudButton(kFirstPay));
  EXPECT_EQ(badge(town(), kFirstPay), Texts{});
}

TEST_F(Menus, WhatCameOnAnEventsMapHasItsIconsInTheTown) {
  constexpr int kTown = 10;
  const auto awaitScene = [this](int id) {
    // Between two scenes town() may be null, so that is checked first.
    ASSERT_TRUE(await([id] { return town() && town()->isOnStage() && town()->getSceneId() == id; }));
    skip(1.5);
  };
  const auto tellWorships = [this](uint32_t count) {
    receive(CS_MSG_QRY_WORSHIP, [=](SvrMsgBody& body) { body.mutable_worship()->set_count(count); });
  };
  // The login ends on the boss map, so the messages about gifts and worships arrive where their
  // icons have no place.
  enter([](practice::World& world) { world.start().set_sceneid(QNMainScene::kWorldBossScene); });
  QNSceneController::switchSceneById(kTown);
  awaitScene(kTown);
  for (const int tag : {kLevelGift, kFirstPay, kWorship}) EXPECT_TRUE(hudButton(tag)) << tag;

  tellWorships(0);
  EXPECT_FALSE(hudButton(kWorship));
  QNSceneController::switchSceneById(QNMainScene::kWorldBossScene);
  awaitScene(QNMainScene::kWorldBossScene);
  // The count comes while the town is not there. It has to be kept, so that the icon is back on
  // the return.
  tellWorships(3);
  QNSceneController::switchSceneById(kTown);
  awaitScene(kTown);
  EXPECT_TRUE(hudButton(kWorship)) << "a new day";
}

TEST_F(Menus, FoldWhenIdleButNotUnderAGuide) {
  enter();
  // Menus fold after 15 idle seconds. The tap at 10 starts the count again: 14.5 seconds later
  // they still stand, one more second and they are folded. Had the tap not counted, they would
  // have been gone at 15.
  skip(10);
  tapButton(hudButton(kSocial));
  skip(14.5);
  EXPECT_TRUE(child(panelTags::kBottomBar)->isVisible());
  skip(1);
  EXPECT_FALSE(child(panelTags::kBottomBar)->isVisible());
  EXPECT_FALSE(child(panelTags::kRightColumn)->isVisible());
  EXPECT_FALSE(group());

  tapToggle();
  // A button must not react while its menu is still moving, so this tap opens no group.
  run(0.14);  // there, and still settling
  tap(hudButton(kSocial));
  EXPECT_FALSE(group());
  // 40 seconds are far beyond the limit, but a running guide stops the folding. Once it ends, the
  // usual 15 seconds apply again.
  town()->guideRunning = true;
  skip(40);
  EXPECT_TRUE(child(panelTags::kBottomBar)->isVisible());
  EXPECT_FLOAT_EQ(child(panelTags::kBottomBar)->getScaleX(), 1);
  town()->guideRunning = false;
  skip(15.5);
  EXPECT_FALSE(town()->menusShown);
}

TEST_F(Menus, AGroupOpensActsAndCloses) {
  enter();
  // Without an answer no guild panel opens, so the group's own closing can be watched.
  server.ignore(CS_MSG_SELF_GUILD_QRY);
  tapHud(kSocial);
  ASSERT_TRUE(group());
  // Two buttons of 97 in one row.
  EXPECT_EQ(group()->getContentSize(), Size(194, 97));
  forgetSent();
  tapButton(group()->getButton(kGuild));
  // The request leaves at once, while the group stays for a moment and is gone 0.3 seconds after
  // the tap.
  run(0.1);
  EXPECT_EQ(sent(CS_MSG_SELF_GUILD_QRY).size(), 1u);
  EXPECT_TRUE(group());
  run(0.2);
  EXPECT_FALSE(group());

  tapHud(kSocial);
  // A tap beside the group both closes it and goes on to the map.
  tapButton(Vec2{500, 230});
  EXPECT_FALSE(group());
  EXPECT_TRUE(town()->getPlayer()->isWalking()) << "the tap has reached the map";
}

TEST_F(Menus, AHastyFingerCountsOnceInAGroup) {
  enter();
  tapHud(kChallenges);
  // The place is taken once, because the button may be gone at the second tap. The tower's button
  // also closes its panel, so a tap that counted twice would leave nothing open.
  const Vec2 tower = middleOf(hudButton(kTower));
  for (int taps = 0; taps < 2; ++taps) tapButton(tower);
  skip(0.5);
  EXPECT_TRUE(child(panelTags::kTower));
}

TEST_F(Menus, AReminderIsClosedAlsoOverAGroup) {
  enter();
  tapHud(kContests);
  QNGuideLayer::createGuideByType(111, 0, town(), {});
  skip(0.5);
  ASSERT_TRUE(panel<QNKeepGuideLayer>());
  tapButton(panel<QNKeepGuideLayer>(), QNKeepGuideLayer::kClose);
  skip(0.5);
  EXPECT_FALSE(panel<QNKeepGuideLayer>());
  // The reminder must not stay registered as the open panel, even though a group was open beneath
  // it.
  EXPECT_EQ(town()->getOpenedViewerTag(), 0);
}

TEST_F(Menus, AGroupOfTheTopMenuHasFourToARow) {
  enter();
  // The one without a picture takes no place, while the second tower takes one but stays empty.
  // That makes altar, farm, tower and the empty place in the first row and the auction in the
  // second.
  const uint32_t members[] = {kAltar, kGemUpgrade, kFarm, kTower, kTower, kAuction};  // the second has no picture
  town()->openButtonCompose(members, kGameHelper, MENU_TOP);
  ASSERT_TRUE(group());
  // Four columns and two rows of 97. The upper row lies at y = 97, so the tower as its third
  // stands at (194, 97) and the auction at (0, 0).
  EXPECT_EQ(group()->getContentSize(), Size(388, 194));
  EXPECT_EQ(group()->getChildByTag(kTower)->getPosition(), Vec2(194, 97));
  EXPECT_EQ(group()->getChildByTag(kAuction)->getPosition(), Vec2(0, 0));
  // The middle of the group's upper edge meets the middle of the button's lower edge; 48.5 is half
  // of 97.
  EXPECT_EQ(group()->toWindow({194, 194}), hudButton(kGameHelper)->toWindow({48.5f, 0}));
  // x = 340 is in the fourth column and y = 150 in the upper row. The tap there is swallowed: it
  // neither closes the group nor makes the player walk.
  tapButton(group()->toWindow({340, 150}));  // the empty place
  EXPECT_TRUE(group());
  EXPECT_FALSE(town()->getPlayer()->isWalking());
}

TEST_F(Menus, ANewFeatureIsIntroducedAndThenOpens) {
  enterAfter(0);
  town()->removeChildByTag(panelTags::kWelcome);
  server.ignore(CS_MSG_SELF_GUILD_QRY);
  // Folds the menus, so that the guide has to bring them back before it can point at a button.
  tapToggle();
  skip(0.5);
  // Moves the story on without a new scene, so the buttons are not there until the guide
  // introduces them.
  model->missionModel->finishedMainOrder = 30;
  // Begun in reverse order on purpose: the step is chosen by the list's order, not by which began
  // first.
  model->newGuideModel->setStepIsBegin(990);
  model->newGuideModel->setStepIsBegin(970);
  forgetSent();

  town()->newGuideForGame();
  EXPECT_FALSE(child(QNLayout::kGreyLayerTag)) << "the town is dimmed once";
  EXPECT_EQ(town()->guideStep, 970u) << "of two the first in the list";
  EXPECT_TRUE(town()->menusShown);
  skip(0.5);
  if (child(panelTags::kGuideGirl)) tapButton(Vec2{640, 500});
  // The request shows that the guide has ended by opening the feature, not just by naming it.
  ASSERT_TRUE(await([&] { return !sent(CS_MSG_SELF_GUILD_QRY).empty(); }, 6));
  EXPECT_FALSE(town()->guideRunning);
  EXPECT_FALSE(child(panelTags::kBlackLayer));
  EXPECT_FALSE(panel<QNButtonCompose>()) << "the group that she opened";
  EXPECT_TRUE(hudButton(kMagicWeapon));
  EXPECT_NEAR(town()->getButtonIconPostion(970)->y, 243.1, 0.1);
  // The middle of the upper edge of a button with its corner at (989, 20): 989 + 48.5 and 20 + 97.
  EXPECT_EQ(town()->getButtonIconPostion(2030), Vec2(1037.5f, 117));
  EXPECT_EQ(town()->getButtonIconPostion(240), Vec2(63, 660));
  // The first step is done, so the next call takes the one that was left.
  town()->newGuideForGame();
  EXPECT_EQ(town()->guideStep, 990u);
}

TEST_F(Menus, ANewSceneOpensWhatTheTeacherHadNoTimeToShow) {
  enterAfter(8);
  model->missionModel->finishedMainOrder = 30;
  model->newGuideModel->setStepIsBegin(990);
  town()->newGuideForGame();
  ASSERT_TRUE(child(panelTags::kGuideGirl));
  // The old town is kept alive, so that the new one cannot have its address and the comparison
  // below is sound.
  const Ptr<QNMainScene> before(town());
  QNSceneController::switchSceneById(before->getSceneId());
  ASSERT_TRUE(await([&] { return town() && town() != before.get(); }));
  skip(1.5);
  // The introduction was cut short, yet the new scene shows the button and counts the feature as
  // open.
  EXPECT_TRUE(hudButton(kMarkets));
  EXPECT_EQ(hudButtons().getButtonStatus(kAuction), BUTTON_OPEN);
}

TEST_F(Menus, ATapOnTheShiningButtonLeavesItsPanelOpen) {
  enter();
  constexpr uint32_t kSmeltingStep = 331;  // ends with the bag
  // Puts the guide at the point where its light rests on the bag's button. The tap opens the bag
  // and also ends the step, and as that button toggles, a second call would close it again.
  town()->guideStep = kSmeltingStep;
  town()->moveEndCallBack();
  tapButton(hudButton(kBag));
  ASSERT_TRUE(child(panelTags::kBag));
  run(3);
  EXPECT_TRUE(child(panelTags::kBag));
}

// --- panels

TEST_F(Menus, EachPanelOpensByItsRule) {
  enter();
  // What a second call does follows from the last two fields: 0 left means that it closes the
  // panel, 1 without a node that the first stays, 2 that another is added, and 1 with a node that
  // the new one takes the old one's place.
  const struct {
    int tag, z;
    long afterTwoCalls;
    bool isAnother;
  } cases[] = {
      {panelTags::kBag, 10003, 0, false},      {panelTags::kFarm, 10103, 0, false},
      {panelTags::kMarket, 10103, 1, false},   {panelTags::kGameHelper, 10001, 1, false},
      {panelTags::kRankList, 10003, 2, true},  {panelTags::kGuildBattleList, 10013, 1, true},
      {panelTags::kRecharge, 10104, 1, false},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.tag);
    // The pointer keeps the first panel alive, because the second call may remove it.
    const Ptr<Node> first = hud::open<Node>(*town(), one.tag);
    EXPECT_EQ(first->getZ(), one.z);
    EXPECT_EQ(hud::open<Node>(*town(), one.tag) != nullptr, one.isAnother);
    EXPECT_EQ(std::ranges::count_if(town()->getChildren(), [&](auto& node) { return node->getTag() == one.tag; }),
              one.afterTwoCalls);
  }
  // Panels opened after the game helper do not take its place as the open viewer, and the recharge
  // panel is left alone by closeAllLayerOnMainScene.
  EXPECT_EQ(town()->getOpenedViewerTag(), panelTags::kGameHelper);
  town()->closeAllLayerOnMainScene();
  EXPECT_EQ(town()->getOpenedViewerTag(), 0);
  EXPECT_TRUE(child(panelTags::kRecharge));
}

TEST_F(Menus, EveryButtonLeadsToItsPanel) {
  enter();
  // Where toggles is set, calling the button again closes its panel; otherwise the panel stays.
  const struct {
    int button, panel;
    bool toggles;
  } cases[] = {
      {kBag, panelTags::kBag, true},
      {kPets, panelTags::kPets, true},
      {kLineUp, panelTags::kLineUp, true},
      {kStrengthen, panelTags::kRoleBoard, true},
      {buttonTags::kRole, panelTags::kRoleBoard, true},
      {kFarm, panelTags::kFarm, true},
      {kMagicWeapon, panelTags::kMagicWeapon, true},
      {kOccult, panelTags::kOccult, true},
      {kMarket, panelTags::kMarket, false},
      {kArena, panelTags::kArena, true},
      {kEscort, panelTags::kEscort, true},
      {kTower, panelTags::kTower, true},
      {kFriends, panelTags::kFriends, false},
      {kAuction, panelTags::kAuction, false},
      {kMysteryShop, panelTags::kMysteryShop, false},
      {kAltar, panelTags::kAltar, false},
      {kGameHelper, panelTags::kGameHelper, false},
      {kWorship, panelTags::kWorship, true},
      {kLevelGift, panelTags::kLevelGift, true},
      {kFirstPay, panelTags::kFirstPay, true},
      {kTeamCopy, panelTags::kTeamCopyList, true},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.button);
    tapHud(one.button);
    EXPECT_TRUE(child(one.panel));
    // Called directly and not tapped, since the open panel may lie over the button.
    town()->AllMenuCallBack(one.button);
    skip(0.1);
    EXPECT_EQ(child(one.panel) == nullptr, one.toggles);
    // Several buttons share the role board, so a panel left open would make the next row close it
    // instead of opening it.
    town()->closeAllLayerOnMainScene();
    step();
  }
}

TEST_F(Menus, OpenersThatNoButtonCallsLeadWhereTheySay) {
  constexpr uint32_t kLevelPackage = 2202;
  // The package must be in the bag before the login, or openPlayerPackage would have nothing to
  // show.
  enter([](practice::World& world) { practice::stock(world, ITEM_TYPE_PROPS, kLevelPackage, 1); });
  town()->getObjectByID(1000003)->uniqueId = 1043001;  // the NPC whom `openNpcDialog` asks for
  const struct {
    void (QNMenuController::*open)();
    int tag;
  } cases[] = {
      {&QNMenuController::enterEquipController, panelTags::kRoleBoard},
      {&QNMenuController::enterEquipsImprove, panelTags::kRoleBoard},
      {&QNMenuController::openWash, panelTags::kRoleBoard},
      {&QNMenuController::openCallPet, panelTags::kPets},
      {&QNMenuController::openNpcDialog, panelTags::kNpcDialog},
      {&QNMenuController::openPlayerPackage, panelTags::kPlayerPackage},
  };
  for (const auto& [open, tag] : cases) {
    (town()->*open)();
    EXPECT_TRUE(child(tag)) << tag;
    town()->closeAllLayerOnMainScene();
  }

  for (const bool opens : {true, false}) {
    // The second node is only a signal: a panel with this tag is there already, so that one is
    // removed and the new node is not added.
    town()->ChildNodeLayerMgr(Node::create(), panelTags::kPets);
    EXPECT_EQ(child(panelTags::kPets) != nullptr, opens);
  }
}

TEST_F(Menus, TheGroupOfAllFeaturesHoldsThoseThatTheStoryHasOpened) {
  enter();
  child(panelTags::kTopMenu)->addChild(MenuItem::create({}), 0, kAllFeatures);  // no menu of this edition has it
  for (const bool isStoryDone : {true, false}) {
    // With the story set back the farm is no longer open. Having no group at all counts the same
    // as a group without the farm.
    if (!isStoryDone) tasks().finishedMainOrder = 0;
    town()->removeChildByTag(panelTags::kButtonGroup);
    town()->AllMenuCallBack(kAllFeatures);
    const auto* group = panel<QNButtonCompose>();
    EXPECT_EQ(group && group->getButton(kFarm), isStoryDone);
  }
}

TEST_F(Menus, TheGuildBattlesIconFollowsItsStatus) {
  enter();
  // Open, locked and open again, so that openGuildPK has to take the icon away as well as bring it
  // back.
  for (const uint32_t status : {BUTTON_OPEN, BUTTON_LOCKED, BUTTON_OPEN}) {
    hudButtons().setButtonStatus(kGuildBattle, status);
    town()->openGuildPK();
    EXPECT_EQ(hudButton(kGuildBattle) != nullptr, status == BUTTON_OPEN);
  }
  town()->AllMenuCallBack(kGuildBattle);
  EXPECT_EQ(notice(), text("guildPKLimit")) << "only for a guild's chiefs";
}

TEST_F(Menus, TheRechargeButtonKeepsOffTheTopMenuInAWideWindow) {
  setWindowSize({1600, 720});
  enter();
  const Node* recharge = hudButton(kRecharge);
  // The recharge button's right edge must not pass the left edge of the role button.
  EXPECT_LE(recharge->toWindow({recharge->getContentSize().width, 0}).x,
            hudButton(buttonTags::kRole)->toWindow({0, 0}).x);
}

TEST_F(Menus, TheRunningTimersRollUpForAPanel) {
  enter();
  // The countdown panel needs a running timer, and the sweep provides one.
  sweeps().reqStartOfflineMop(11006002);
  ASSERT_TRUE(await([] { return sweeps().isSweeping(); }));
  town()->closeAllLayerOnMainScene();
  town()->enterCountDown();
  skip(0.3);
  ASSERT_TRUE(child(panelTags::kCountDown));
  town()->enterMarket(0);
  EXPECT_FALSE(child(panelTags::kCountDown));
}

TEST_F(Menus, TheBagGivesWayToOtherPanels) {
  enter();
  // Empty nodes stand in for the panels, so only their tags decide. The arena speaks for the
  // ordinary panels that drive the bag away; the other four may lie beside it.
  for (const auto& [other, bagStays] : {std::pair{panelTags::kRoleBoard, true}, std::pair{panelTags::kRecharge, true},
                                        std::pair{panelTags::kButtonGroup, true}, std::pair{panelTags::kRoomBox, true},
                                        std::pair{panelTags::kArena, false}}) {
    town()->addChild(Node::create(), 0, panelTags::kBag);
    town()->addChild(Node::create(), 0, other);
    // The bag goes a moment after the other panel has come, not within addChild.
    skip(0.3);
    EXPECT_EQ(child(panelTags::kBag) != nullptr, bagStays) << other;
    town()->closeAllLayerOnMainScene();
  }
}

TEST_F(Menus, TheNoticeOfASweepShowsOnce) {
  enter();
  town()->messageForOffline();
  // The first notice is still open, so the second call adds none.
  town()->messageForOffline();
  EXPECT_EQ(findAll<QNMessageBox>(town()).size(), 1u);
  answer(QNMessageBox::kNo);
  EXPECT_FALSE(child(panelTags::kSweepNotice));
}

// --- the time of day

class Events : public MenusTest {
 protected:
  // In place of the pack's table, before it is first read.
  void writeTimes(const std::map<std::string, std::map<std::string, int>>& rows) {
    // A row of the table is an element with cells of its own, while the version is a plain text
    // beside the rows. Numbers are stored as texts too.
    QNPbDict table;
    const auto addText = [](QNPbDict& to, const std::string& key, int value) {
      QNPbElement& cell = *to.add_elements();
      cell.set_key(key);
      cell.set_text(std::to_string(value));
    };
    addText(table, "version", 1);
    for (const auto& [key, cells] : rows) {
      QNPbElement& row = *table.add_elements();
      row.set_key(key);
      for (const auto& [column, value] : cells) addText(*row.mutable_value(), column, value);
    }
    write("xml/funcOpen_time.pbd", table.SerializeAsString());
  }
  // The phone's clock stays near noon. All daily calls get their turn.
  void setServerTime(int day, int hour, int minute) {
    // The server's time already contains the difference, so only the distance to the wanted moment
    // is added. The tests' clock starts at noon, hence the 12: 13:00 of day 0 lies 3600 seconds
    // after it, plus one to be just past the minute. Hour 24 is midnight of the next day.
    model->serverTimeDiff += kStart / 1000 + ((day * 24 + hour - 12) * 60 + minute) * 60 + 1 - QNTime::getServerTime();
    for (int i = 0; i <= 101; ++i) QNLoopCallFunction::RunLoop();
  }
};

TEST_F(Events, IconsComeAndGoAtTheirMinutesEveryDay) {
  // Row 1 is the world boss and row 4 the team copies. With ready_yn set, the icon comes at the
  // ready time, 18:55, and not only at the start, 19:00.
  writeTimes({{"1",
               {{"func_num", 2},
                {"ready_yn", 0},
                {"startHour_round1", 13},
                {"startMin_round1", 0},
                {"endHour_round1", 13},
                {"endMin_round1", 30},
                {"startHour_round2", 19},
                {"startMin_round2", 0},
                {"endHour_round2", 19},
                {"endMin_round2", 30}}},
              {"4",
               {{"func_num", 2},
                {"ready_yn", 1},
                {"readyHour_round1", 18},
                {"readyMin_round1", 55},
                {"startHour_round1", 19},
                {"startMin_round1", 0},
                {"endHour_round1", 19},
                {"endMin_round1", 10},
                {"readyHour_round2", 23},
                {"readyMin_round2", 0},
                {"startHour_round2", 23},
                {"startMin_round2", 0},
                {"endHour_round2", 24},
                {"endMin_round2", 0}}}});
  enter();
  // The first minute of a round belongs to it and the end minute does not: the boss is there at
  // 13:29 and gone at 13:30.
  const struct {
    int hour, minute;
    bool boss, team;
  } day[] = {{12, 59, false, false}, {13, 0, true, false},  {13, 29, true, false}, {13, 30, false, false},
             {18, 54, false, false}, {18, 55, false, true}, {19, 0, true, true},   {19, 10, true, false},
             {19, 30, false, false}, {23, 0, false, true},  {24, 0, false, false}};
  // The second day shows that the daily calls come again and that nothing is left over from the
  // first.
  for (const int today : {0, 1}) {
    for (const auto& moment : day) {
      SCOPED_TRACE(testing::Message() << "day " << today << ", " << moment.hour << ":" << moment.minute);
      setServerTime(today, moment.hour, moment.minute);
      EXPECT_EQ(hudButton(kWorldBoss) != nullptr, moment.boss);
      EXPECT_EQ(hudButton(kTeamCopy) != nullptr, moment.team);
    }
  }
  setServerTime(2, 19, 5);
  EXPECT_TRUE(hudButton(kWorldBoss) && hudButton(kTeamCopy));
  // The clock jumps over 19:10 and 19:30, so the minutes that would remove the icons never come.
  // They must go all the same.
  setServerTime(3, 0, 10);
  EXPECT_FALSE(hudButton(kWorldBoss) || hudButton(kTeamCopy)) << "after a night in the pocket";
}

TEST_F(Events, TheWorldBossIsFoundThoughTheServerBeginsHimLate) {
  writeTimes({{"1", {{"func_num", 1}, {"startHour_round1", 13}, {"endHour_round1", 14}}}});
  const auto setPhase = [this](EWorldBossState phase) {
    server.answer(CS_MSG_BOSS_STATE_QRY, [phase](const CltMsg&, practice::World&, practice::Reply& reply) {
      reply.add().mutable_bossstateqry()->set_bossstate(phase);
    });
  };
  // The table says 13:00, but the server still reports the boss as over, so there is no icon at
  // first. A minute later the state is asked for again, and the icon appears.
  setPhase(WORLD_BOSS_STATE_OVER);
  enter();
  setServerTime(0, 13, 0);
  // Gives the server's answer its turn.
  step();
  EXPECT_FALSE(hudButton(kWorldBoss));
  setPhase(WORLD_BOSS_STATE_FIGHT1);
  setServerTime(0, 13, 1);
  step();
  EXPECT_TRUE(hudButton(kWorldBoss));
}

TEST_F(Events, TheClockOnTheBossMapRunsToTheEndOfItsRound) {
  writeTimes({{"1",
               {{"func_num", 2},
                {"startHour_round1", 13},
                {"endHour_round1", 14},
                {"startHour_round2", 19},
                {"endHour_round2", 20}}}});
  // At 19:30:01 the round has 29:59 left until 20:00. At 12:30:01 the clock runs to the end of the
  // next round, 14:00, which is 01:29:59. The last digit is left open for the time that entering
  // takes.
  for (const auto& [hour, expected] : {std::pair{19, "00:29:5"}, {12, "01:29:5"}}) {  // at noon none is open
    enter();
    setServerTime(0, hour, 30);
    hud::visitScene(QNMainScene::kWorldBossScene);
    std::string left;
    await([&left] {
      // The boss map may need some time to come up, so the text is read again until there is one.
      if (QNWorldBoss::get()) left = findFirst<QNCountDownLabel>(QNWorldBoss::get())->getCountDownTimeForString();
      return !left.empty();
    });
    EXPECT_TRUE(left.starts_with(expected)) << left;
  }
}

TEST_F(Events, ALoginMeanwhileRemindsOnlyWhoMayTakePart) {
  writeTimes({{"4",
               {{"func_num", 1},
                {"ready_yn", 0},
                {"startHour_round1", 12},
                {"startMin_round1", 0},
                {"endHour_round1", 12},
                {"endMin_round1", 50}}}});
  // Ten minutes past noon, within the round from 12:00 to 12:50. It is set before the login,
  // because the reminder is decided there.
  model->serverTimeDiff = 600;
  // A new role sees the icon but gets no reminder; the advanced one gets both.
  enterNew();
  EXPECT_TRUE(hudButton(kTeamCopy));
  EXPECT_FALSE(panel<QNKeepGuideLayer>());
  enterAdvanced();
  ASSERT_TRUE(panel<QNKeepGuideLayer>());
  EXPECT_EQ(panel<QNKeepGuideLayer>()->getKeepId(), 116u);
}

TEST_F(Events, RemindBeforeTheyBeginAndWhenTheyDo) {
  // One round that is announced at ten past the hour and begins at twenty past.
  const auto windowAt = [](int hour, int endHour, int endMinute) {
    return std::map<std::string, int>{{"func_num", 1},
                                      {"ready_yn", 1},
                                      {"readyHour_round1", hour},
                                      {"readyMin_round1", 10},
                                      {"startHour_round1", hour},
                                      {"startMin_round1", 20},
                                      {"endHour_round1", endHour},
                                      {"endMin_round1", endMinute}};
  };
  std::map<std::string, int> teamCopies = windowAt(14, 15, 0);
  // merge adds only keys that are not there yet, so the first round stays as it is. The number of
  // rounds exists already and is therefore set by hand below.
  teamCopies.merge(std::map<std::string, int>{{"readyHour_round2", 16},
                                              {"readyMin_round2", 55},
                                              {"startHour_round2", 17},
                                              {"startMin_round2", 0},
                                              {"endHour_round2", 18},
                                              {"endMin_round2", 0}});
  teamCopies["func_num"] = 2;
  writeTimes({{"1", windowAt(13, 13, 40)}, {"4", teamCopies}});
  enter();
  // A reminder of 0 means none. Both events remind at the ready time and at the start, but the
  // second round of the team copies passes without one.
  const struct {
    int hour, minute;
    uint32_t reminder;
  } day[] = {{13, 10, 117}, {13, 20, 118}, {13, 40, 0}, {14, 10, 115},
             {14, 20, 116}, {15, 0, 0},    {16, 55, 0}, {17, 0, 0}};
  for (const auto& moment : day) {
    SCOPED_TRACE(testing::Message() << moment.hour << ":" << moment.minute);
    setServerTime(0, moment.hour, moment.minute);
    const auto* reminder = town()->getChild<QNKeepGuideLayer>(panelTags::kReminder);
    EXPECT_EQ(reminder ? reminder->getKeepId() : 0, moment.reminder);
    // Removed each time, or the next moment would find the old reminder.
    town()->removeChildByTag(panelTags::kReminder);
  }
}

TEST_F(Events, NoDailyCallIsLeftOverAfterManyScenes) {
  enter();
  // The town leaves the stage and comes back twelve times. Calls that were registered on each
  // return without being taken back would pile up.
  for (int i = 0; i < 12; ++i) {
    Director::get().pushScene(Scene::create());
    step();
    Director::get().popScene();
    step();
  }
  skip(3);
  EXPECT_EQ(log.count("over count"), 0u);
  forgetSent();
  // Midnight runs the daily calls. A single request proves that just one of them is still
  // registered for it.
  setServerTime(1, 0, 0);
  EXPECT_EQ(sent(CS_MSG_ROLE_USE_COUNT_INFO).size(), 1u) << "the new day's limits are asked for once";
}

}  // namespace
