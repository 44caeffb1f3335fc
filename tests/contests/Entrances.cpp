// What the four contests have in common: the guide's pointers, and that none opens during a sweep.

#include "ContestTest.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/arena/QNNewPvp.h"
#include "module/battle/escort/QNEscortGirl.h"
#include "module/battle/tower/QNSkyBattleField.h"
#include "module/newGuide/QNNewGuideModel.h"

namespace {

using Entrances = ContestTest;

TEST_F(Entrances, AllFourRefuseUntilAnOfflineSweepIsStopped) {
  enterAdvanced();
  model->getOfflineMopData()->reqStartOfflineMop(11006002);
  run(0.1);
  ASSERT_TRUE(model->getOfflineMopData()->isSweeping());
  // Clears the town, so that the HUD can be tapped and the check for an opened panel starts from
  // none.
  town()->closeAllLayerOnMainScene();
  for (const int button : {buttonTags::kArena, buttonTags::kTower, buttonTags::kWorldBoss, buttonTags::kEscort}) {
    SCOPED_TRACE(button);
    tapHud(button);
    EXPECT_TRUE(town()->getChildByTag(panelTags::kSweepNotice));
    // Removed in each round, or the notice of one button would pass for that of the next.
    town()->removeChildByTag(panelTags::kSweepNotice);
    EXPECT_EQ(town()->getOpenedViewerTag(), 0);
    EXPECT_EQ(model->getNextSceneId(), 10);
  }
  // Agreeing to the question stops the sweep, after which the arena opens.
  tapHud(buttonTags::kArena);
  answer(QNMessageBox::kYes);
  town()->enterPVP();  // a reminder lies over the HUD
  EXPECT_TRUE(panel<QNNewPvp>());
}

TEST_F(Entrances, TheGuidePointsAtTheFirstThingToDo) {
  const struct {
    int hudButton, panelTag;
    uint32_t step;
    int pointerTag, button;
  } cases[] = {
      {buttonTags::kArena, panelTags::kArena, 282, 10002, QNNewPvp::kFirstRival + 4},
      {buttonTags::kEscort, panelTags::kEscort, 812, 36000, QNEscortGirl::kEscort},
      {buttonTags::kTower, panelTags::kTower, 231, 21002, QNSkyBattleField::kFight},
  };
  enterAdvanced();
  // An unanswered challenge starts no battle, so the town stays for the two cases after the arena.
  server.ignore(Quen::Msg::CS_MSG_PVP_START);
  for (const auto& each : cases) {
    SCOPED_TRACE(each.step);
    town()->closeAllLayerOnMainScene();
    // The step has to be begun before the panel opens, which then puts up the pointer.
    model->newGuideModel->setStepIsBegin(each.step);
    tapHud(each.hudButton);
    skip(1);
    const engine::Node* opened = town()->getChildByTag(each.panelTag);
    EXPECT_TRUE(opened->getChildByTag(each.pointerTag));
    // Doing what the pointer asks takes it away at once, without waiting for an answer.
    tapButton(opened, each.button);
    EXPECT_FALSE(opened->getChildByTag(each.pointerTag));
  }
}

}  // namespace
