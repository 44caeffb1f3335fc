// The boxes that the HUD itself puts up, and where their answers lead.
#include "Hub.h"
#include "MenusTest.h"
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "engine/services/Settings.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/copies/QNCopyInfo.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/login/QNLoginController.h"
#include "module/model/QNSocketController.h"

using namespace Quen::Msg;

namespace {

using Boxes = MenusTest;

TEST_F(Boxes, ACardPaymentIsToldWithItsGoldOnlyWhenItWentThrough) {
  enter();
  const auto tellOf = [this](bool wentThrough) {
    // Two boxes would be confused, so the earlier one has to be gone first. A failed ASSERT leaves
    // only this lambda, not the test.
    ASSERT_TRUE(await([] { return !box(); }));
    receive(CS_MSG_TAIWAN_MYCARD_CHARGE, [&](SvrMsgBody& body) {
      body.mutable_taiwanmycardchargenotify()->set_issuccess(wentThrough);
      // The gold is sent with the failure as well, which shows that the text depends on issuccess
      // and not on the amount.
      body.mutable_taiwanmycardchargenotify()->set_uigoldnum(300);
    });
  };
  tellOf(true);
  EXPECT_EQ(notice(), text("payMycardSuccess") + "300" + text("PVP_Award_GOLD") + "!!");
  tellOf(false);
  EXPECT_EQ(notice(), text("payMycardFailed"));
}

TEST_F(Boxes, ASweepKeepsTheArenaShutUntilThePlayerAgreesToEndIt) {
  enter();
  sweeps().reqStartOfflineMop(11006002);
  ASSERT_TRUE(await([] { return sweeps().isSweeping(); }));
  // Starting a sweep opens its own window, which is closed here so that the arena is asked for
  // from a bare town.
  town()->closeAllLayerOnMainScene();

  town()->enterPVP();
  EXPECT_EQ(notice(), text("mopTips"));
  answer(QNMessageBox::kNo);
  EXPECT_TRUE(sweeps().isSweeping());
  EXPECT_FALSE(child(panelTags::kArena));

  town()->enterPVP();
  answer(QNMessageBox::kYes);
  // The sweep ends only after a while, hence the waiting; after a No it must still be running at
  // once.
  EXPECT_TRUE(await([] { return !sweeps().isSweeping(); }));
}

TEST_F(Boxes, NewEquipmentLeadsToStrengtheningOnlyWhenThePlayerAgrees) {
  enter();
  town()->reqImproveEquips();
  answer(QNMessageBox::kNo);
  // Tag 0 means that no panel is open.
  EXPECT_EQ(town()->getOpenedViewerTag(), 0);
  town()->reqImproveEquips();
  answer(QNMessageBox::kYes);
  EXPECT_EQ(town()->getOpenedViewerTag(), panelTags::kRoleBoard);
}

TEST_F(Boxes, ALostConnectionIsToldOnceAndEndsTheGame) {
  enter();
  town()->checkIfNetIsOffLine(town());
  // The second call finds the box of the first and must not add another.
  town()->checkIfNetIsOffLine(town());
  EXPECT_EQ(findAll<QNMessageBox>(town()).size(), 1u);
  run(0.4);
  // Time alone does not end the game; only the button of the box does.
  EXPECT_FALSE(engine::Director::get().hasEnded());
  tapButton(box()->getOkQNItem()->getQNMenuItem());
  EXPECT_TRUE(engine::Director::get().hasEnded());
}

TEST_F(Boxes, TheSweepIsSuggestedToAStrongAndTiredRoleThatFoughtInTheTowerToday) {
  // Sets the three conditions, asks for the suggestion and tells whether the reminder came. The
  // stored day is cleared again, so that it does not reach the next call.
  const auto isSuggested = [this](uint32_t stamina, uint32_t power, const std::string& towerDay) {
    tell({{ROLE_ATTR_TILI, stamina}, {ROLE_ATTR_POWER, power}});
    engine::settings::setText("offlineguide", towerDay);
    town()->openOfflineMopKeepGuide();
    engine::settings::setText("offlineguide", "");
    return child(panelTags::kReminder) != nullptr;
  };
  // Has to be the day at which the tests' clock stands.
  const std::string today = "2023/11/17";
  enter();
  // One point of stamina is enough to prevent the suggestion, and so is a tower visit of the day
  // before.
  EXPECT_FALSE(isSuggested(1, 20000, today));
  EXPECT_FALSE(isSuggested(0, 20000, "2023/11/16"));
  ASSERT_TRUE(isSuggested(0, 20000, today)) << "the pets' power counts too";
  town()->offlineGuideCallBack();
  EXPECT_TRUE(await([] { return panel<QNCopyInfo>(); }, 2));

  // The same role without pets: 20000 alone stays below the limit, so the suggestion above needed
  // the pets' share.
  enter([](practice::World& world) { world.things().pets.clear(); });
  EXPECT_FALSE(isSuggested(0, 20000, today));
}

TEST_F(Boxes, LoggingOutLeadsToTheLoginAndRestsItsButton) {
  enter();
  // The button belongs to no menu, so the pointer keeps it alive until it is looked at after the
  // logout.
  const engine::Ptr<engine::MenuItem> button = engine::MenuItem::create({});
  town()->logOutCallback(button.get());
  EXPECT_FALSE(button->isEnabled());
  EXPECT_FALSE(hub().socketController->isConnected());
  EXPECT_TRUE(await([] { return panel<QNLoginController>(); }, 3));
}

TEST_F(Boxes, TheLoginCanBeReachedWithoutTheLoadingScreen) {
  enter();
  // Nothing is awaited here: a single step has to be enough, unlike the way through
  // logOutCallback.
  town()->runToLogin();
  step();
  EXPECT_TRUE(panel<QNLoginController>());
}

TEST_F(Boxes, TheGuideAsksForBoxesThatThisEditionDoesNotHave) {
  enter();
  // Several values are tried for one box, yet each type below must be logged exactly once. That
  // covers both the values that must ask for it and those that must not.
  for (const uint32_t gem : {3011u, 3031u, 0u}) town()->checkIfNeedCreateTips(gem);  // a socket is red, none blue
  town()->changeMaxInstanceId();
  for (const uint32_t power : {100u, 30000u}) {
    tell({{ROLE_ATTR_TILI, 0}, {ROLE_ATTR_POWER, power}, {ROLE_ATTR_CUR_TOWER_FLOOR, 1}});
    town()->skyBattleNewGuide();
  }
  town()->farmMessageBox();
  town()->lookUpAchieve(1);
  town()->guideBuyTili();
  for (const char* type : {"13", "16", "21", "12", "22"}) {
    // The colon closes the number, so that a longer one with the same beginning does not count.
    EXPECT_EQ(log.count(std::string("guide box ") + type + ":"), 1u) << type;
  }
  EXPECT_FALSE(box());
}

TEST_F(Boxes, TheWayToTheChoiceOfRolesKeepsTheConnection) {
  enter();
  town()->logOutToRoleSelect();
  EXPECT_TRUE(await([this] { return log.count("run to roleSelect") == 1; }, 3));
  EXPECT_TRUE(panel<QNLoading>());
  // Unlike a logout, this way must leave the socket open, because the choice of roles goes on with
  // the same connection.
  EXPECT_TRUE(hub().socketController->isConnected());
}

}  // namespace
