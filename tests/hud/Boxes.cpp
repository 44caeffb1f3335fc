// The boxes that the HUD itself puts up, and where their answers lead.
#include "Hub.h"
#include "MenusTest.h"
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "module/OfflineMop/QNOfflineMopData.h"

using namespace Quen::Msg;

namespace {

using Boxes = MenusTest;

TEST_F(Boxes, ACardPaymentIsToldWithItsGoldOnlyWhenItWentThrough) {
  enter();
  const auto tellOf = [this](bool wentThrough) {
    ASSERT_TRUE(await([] { return !box(); }));
    receive(CS_MSG_TAIWAN_MYCARD_CHARGE, [&](SvrMsgBody& body) {
      body.mutable_taiwanmycardchargenotify()->set_issuccess(wentThrough);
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
  town()->closeAllLayerOnMainScene();

  town()->enterPVP();
  EXPECT_EQ(notice(), text("mopTips"));
  answer(QNMessageBox::kNo);
  EXPECT_TRUE(sweeps().isSweeping());
  EXPECT_FALSE(child(panelTags::kArena));

  town()->enterPVP();
  answer(QNMessageBox::kYes);
  EXPECT_TRUE(await([] { return !sweeps().isSweeping(); }));
}

TEST_F(Boxes, NewEquipmentLeadsToStrengtheningOnlyWhenThePlayerAgrees) {
  enter();
  town()->reqImproveEquips();
  answer(QNMessageBox::kNo);
  EXPECT_EQ(town()->getOpenedViewerTag(), 0);
  town()->reqImproveEquips();
  answer(QNMessageBox::kYes);
  EXPECT_EQ(town()->getOpenedViewerTag(), panelTags::kRoleBoard);
}

TEST_F(Boxes, ALostConnectionIsToldOnceAndEndsTheGame) {
  enter();
  town()->checkIfNetIsOffLine(town());
  town()->checkIfNetIsOffLine(town());
  EXPECT_EQ(findAll<QNMessageBox>(town()).size(), 1u);
  run(0.4);
  EXPECT_FALSE(engine::Director::get().hasEnded());
  tapButton(box()->getOkQNItem()->getQNMenuItem());
  EXPECT_TRUE(engine::Director::get().hasEnded());
}

}  // namespace
