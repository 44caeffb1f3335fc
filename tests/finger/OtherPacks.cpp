// Other layouts and pictures than the practice pack's may lack something, or have it otherwise. From wherever that
// leads, the finger finds back to the town.

#include <fstream>
#include <sstream>

#include "finger/Finger.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/Items/shops/depot/QNDepotController.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/chat/mail/QNMailSystem.h"
#include "module/common/panel/QNParts.h"
#include "module/mission/QNNPCMissionController.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "module/team/copy/QNMutiCopy.h"

using namespace Quen::Msg;

namespace {

constexpr uint32_t kPill = 2001;

// The seed is fixed, so the way back takes the same rolls in each run. A test may stop wherever
// its pack has led it, since the search for the town is part of the teardown.
class OtherPacks : public Finger {
 protected:
  OtherPacks() : Finger(1) {}
  void TearDown() override {
    // If the search fails, the texts on the stage tell where the finger got stuck.
    EXPECT_TRUE(findBackToTown()) << testing::PrintToString(textsOf(stage()));
    Finger::TearDown();
  }

  // A file of the pack, with another text in the place of one.
  void change(const std::string& name, const std::string& from, const std::string& to) const {
    std::ostringstream file;
    file << std::ifstream(std::string(QUEN_PACK) + "/" + name).rdbuf();
    std::string content = file.str();
    // Only the first occurrence is replaced. A text that is no longer in the file fails the test,
    // which would otherwise run with an unchanged pack and prove nothing. The assertion leaves
    // only this helper, so the test itself still goes on.
    const size_t place = content.find(from);
    ASSERT_NE(place, std::string::npos) << name;
    write(name, content.replace(place, from.size(), to));
  }
  bool awaitMap(bool ofTown) {
    // There may be no town between two maps, so that is asked before anything else.
    return await([=] { return town() && town()->isOnStage() && town()->checkIfNormalScene() == ofTown; });
  }
};

TEST_F(OtherPacks, AnItemWithoutItsPictureIsCarriedUnseen) {
  change("items.plist", "pill_2.png", "elsewhere.png");
  enterAdvanced([](practice::World& world) {
    fillBag(world, {{kPill, 5}});
    // Bag and depot begin alike, with the pills in cell 0.
    world.things().depot = world.things().bag;
  });
  items().allCellsQry(PACKAGE_DEPOT);
  skip(0.1);
  QNDepotController* depot = QNDepotController::create();
  QNParts::put(town(), depot, {.z = QNPanel::kPanelZ, .tag = panelTags::kDepot});
  skip(0.5);
  const engine::Node* grid = depot->getChildByTag(QNDepotController::kGrid);
  press(middleOf(grid->getChildByTag(0)));
  // Held this long, the cell gives up its item to be dragged. The ghost must be there even though
  // it has no picture to show.
  run(0.4);
  EXPECT_TRUE(town()->getChildByTag(QNGridItemsController::kGhostTag));
  moveTo(middleOf(grid->getChildByTag(3)));
  release();
  run(0.1);
  // The pills have moved from cell 0 to cell 3, so the drag worked without the picture.
  EXPECT_EQ(items().getItemIndexById(kPill, PACKAGE_DEPOT), 3);
}

TEST_F(OtherPacks, NobodyWalksIntoATeamCopy) {
  enterAdvanced();
  model->runToStageObj(20100001);  // as for a task
  // The walk is refused at once with a notice, and no target is left that the player could still
  // head for.
  EXPECT_EQ(notice(), text("mapNotOpen"));
  EXPECT_EQ(model->getTargetStageObj(), 0u);
  EXPECT_EQ(model->getNextSceneId(), 10);
}

TEST_F(OtherPacks, APanelWithoutASizeStandsInTheMiddle) {
  change("panelkit/youjian.json", "\"size\": [1280, 720],", "");
  enterAdvanced();
  tapHud(buttonTags::kMail);
  ASSERT_TRUE(panel<QNMailSystem>());
  // The middle of a screen of 1280 by 720 is at 640, 360; the panel may be off by 30 each way.
  EXPECT_NEAR(middleOf(panel<QNMailSystem>()).x, 640, 30);
  EXPECT_NEAR(middleOf(panel<QNMailSystem>()).y, 360, 30);
}

TEST_F(OtherPacks, AnNpcsWindowThatFillsTheScreenClosesWithATap) {
  // The window now covers the whole screen, which leaves no place beside it to tap.
  change("panelkit/NPCduihua.json", "[770, 310]", "[1280, 720]");
  enterAdvanced();
  model->runToStageObj(1000002);
  ASSERT_TRUE(await([] { return panel<QNNPCMissionController>() != nullptr; }));
  skip(0.5);
  tap(engine::Vec2{640, 700});
  skip(0.5);
  EXPECT_FALSE(panel<QNNPCMissionController>());
  // The tap that closes the window must not also reach the map and send the player there.
  EXPECT_FALSE(town()->getPlayer()->isWalking());
}

TEST_F(OtherPacks, WithoutItsDisplayABossesMapLeadsHome) {
  // This is not valid JSON, so the display cannot be read at all.
  write("panelkit/huodongditu.json", "{");
  enterAdvanced();
  model->runToStageObj(10000001);  // a walk that must not begin anew
  // The other map has to be awaited first: the player is still in the town here, and waiting for
  // the town alone would succeed at once.
  ASSERT_TRUE(awaitMap(false));
  EXPECT_FALSE(panel<QNWorldBoss>());
  EXPECT_TRUE(awaitMap(true));
  EXPECT_EQ(model->getTargetStageObj(), 0u);

  for (const bool isAnswered : {true, false}) {
    // In the second round the request to leave gets no answer, and the game has to come home all
    // the same.
    if (!isAnswered) server.ignore(CS_MSG_LEAVE_MULTI_COPY);
    // Without this, the request of the first round would satisfy the check in the second.
    forgetSent();
    receive(CS_MSG_NOTICE_CHANGE_SCENE, [](SvrMsgBody& body) {
      body.mutable_noticechangescene()->set_roomtype(ROOM_TYPE_MULTI_COPY);
      body.mutable_noticechangescene()->set_copyid(1);
    });
    ASSERT_TRUE(awaitMap(false));
    EXPECT_FALSE(panel<QNMutiCopy>());
    EXPECT_TRUE(awaitMap(true));
    EXPECT_FALSE(sent(CS_MSG_LEAVE_MULTI_COPY).empty());
  }
  // Leaves time for a late change of scene to show itself.
  skip(5);
  EXPECT_TRUE(town() && town()->checkIfNormalScene()) << "it stays there";
}

}  // namespace
