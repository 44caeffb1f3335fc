// Panels that open when the server answers, on a slow line.
#include "Hub.h"
#include "MenusTest.h"
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "hud/Panels.h"
#include "module/BangPai/GuildRequests.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/friend/QNFriendModel.h"
#include "module/friend/QNNewFriend.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/scene/QNSceneModel.h"
#include "module/scene/QNStageObjectNpc.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "practice/server/handlers/Gifts.h"
#include "practice/server/handlers/Guilds.h"

using namespace Quen::Msg;

namespace {

// One way of asking the server for a panel. The function is a plain pointer, so the lambdas in the
// table capture nothing and the table can be constexpr.
struct Asked {
  const char* name;
  int panel;
  void (*ask)();
};

// GoogleTest finds this by its name and prints the row's name instead of its raw bytes when a test
// fails.
void PrintTo(const Asked& asked, std::ostream* out) { *out << asked.name; }

constexpr Asked all[] = {
    {"Friends", panelTags::kFriends, [] { QNMainScene::get()->enterFriends(); }},
    {"Guild", panelTags::kGuild, [] { QNMainScene::get()->enterBangPai(); }},
    {"Members", panelTags::kGuildMembers, [] { guildRequests::members("听雨楼"); }},
    {"TeamCopies", panelTags::kTeamCopyList, [] { QNMainScene::get()->reqMutiCopyInfo(); }},
    {"Sweep", panelTags::kOfflineMop, [] { sweeps().reqStartOfflineMop(11006002); }},
    {"OtherPlayer", panelTags::kRoleBoard, [] { roles().reqOtherPlayerInfo("云中鹤"); }},
};

// Each test asks at time 0 and gets its answer after a second; what happens in between decides
// whether the panel may still open.
class LatePanel : public MenusTest, public testing::WithParamInterface<Asked> {
 protected:
  void SetUp() override {
    enter([](practice::World& world) {
      // Without a guild of their own the player would have no guild panel to ask for.
      practice::findGuild(world, "听雨楼")->members.push_back({world.roles.playing, GUILD_POSITION_MEMBER});
    });
    // Set only after entering, so that the login itself is not slowed down. The delay is in
    // milliseconds, while skip takes seconds.
    server.delay(1000);
  }
  static engine::Node* asked() { return child(GetParam().panel); }
};

TEST_P(LatePanel, OpensOnceHoweverOftenItWasAskedFor) {
  // The requests leave at 0 and 0.3 seconds, so their answers come at 1.0 and 1.3.
  for (int taps = 0; taps < 2; ++taps) {
    GetParam().ask();
    skip(0.3);
  }
  // 0.6 seconds have passed and no answer is there yet. After the next 0.8 both are, and the
  // second must not close what the first has opened.
  EXPECT_FALSE(asked());
  skip(0.8);
  EXPECT_TRUE(asked());
  skip(1);
  EXPECT_TRUE(asked());
}

TEST_P(LatePanel, LeavesThePlayerAloneWhoHasOpenedSomethingElse) {
  GetParam().ask();
  // The market is the player's own choice, so the answer that comes later must not cover it.
  tapHud(buttonTags::kMarket);
  skip(1.5);
  EXPECT_TRUE(child(panelTags::kMarket));
  EXPECT_FALSE(asked());
}

TEST_P(LatePanel, ComesAlsoWhenAWindowHasOpenedByItself) {
  GetParam().ask();
  // This window is not the player's choice, so the request stays valid and both end up open.
  town()->openPlayerPackage();  // as for one that has just been got
  skip(1.5);
  EXPECT_TRUE(child(panelTags::kPlayerPackage));
  EXPECT_TRUE(asked());
}

TEST_P(LatePanel, StaysAwayAfterAVisitElsewhere) {
  GetParam().ask();
  // The answer arrives while the other scene is on top. It must neither open the panel there nor
  // be made up for after the return.
  town()->enterCopyList(11);
  skip(1.5);
  engine::Director::get().popScene();
  skip(1);
  EXPECT_TRUE(town()->isOnStage());
  EXPECT_FALSE(asked());
}

// The suffix is the row's name, since GoogleTest takes only letters, digits and underscores there.
INSTANTIATE_TEST_SUITE_P(Asked, LatePanel, testing::ValuesIn(all),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(MenusTest, ASweepShowsItsWindowAlsoBesideTheLoginAward) {
  enter([](practice::World& world) { world.ofRole<practice::GiftBook>().loginDays = 5; });
  town()->enterCopyList(11);
  skip(0.5);
  // The copy list was entered at full speed; only the sweep's answer is late, so that it meets the
  // award that opens by itself in the town.
  server.delay(1000);
  engine::Director::get().popScene();
  sweeps().reqStartOfflineMop(11006002);
  skip(1.5);
  EXPECT_TRUE(child(panelTags::kLoginAward));
  EXPECT_TRUE(child(panelTags::kOfflineMop));
}

TEST_F(MenusTest, WhatOpensByItselfAndThePanelThatWasAskedForCanBothBeClosed) {
  enter();
  server.delay(1000);
  town()->enterFriends();
  town()->openPlayerPackage();
  skip(1.5);
  // The package is closed first and then the friends' panel, so neither may block the other's
  // button.
  tapButton(panel<QNCommonAward>(), QNCommonAward::kCloseButton);
  skip(0.3);
  EXPECT_FALSE(child(panelTags::kPlayerPackage));
  ASSERT_TRUE(child(panelTags::kFriends));
  tapButton(panel<QNNewFriend>(), QNNewFriend::kClose);
  skip(0.3);
  EXPECT_FALSE(child(panelTags::kFriends));
}

TEST_F(MenusTest, OnlyWhomThePlayerWantedToTalkToKeepsAPanelAway) {
  constexpr uint32_t kNpc = 1000003;
  for (const bool isWanted : {true, false}) {  // else a task leads on to them
    // The first round leaves a delay of 8 seconds behind, which would hold up the second login.
    server.delay(0);
    enter();
    // Longer than the walk, for which at most 7 seconds are allowed, so the dialog is open before
    // the friends' answer comes.
    server.delay(8000);
    town()->enterFriends();
    if (isWanted) {
      // A tap on the figure is the player's own wish, while runToStageObj leads to the same dialog
      // without one.
      town()->processTouchBegan(town()->getMainsceneLayer()->toNode(middleOf(town()->getObjectByID(kNpc))));
    } else {
      town()->runToStageObj(kNpc);
    }
    ASSERT_TRUE(await([] { return child(panelTags::kNpcDialog) != nullptr; }, 7));
    // By now the answer has come in both rounds, so a panel that is not there was kept away.
    skip(8);
    EXPECT_EQ(child(panelTags::kFriends) != nullptr, !isWanted);
  }
}

// After joining a guild or adding a friend, the answer asks for the panel's content.
TEST_F(MenusTest, APanelThatAnAnswerAsksForCoversNobodyWhomThePlayerHasChosenSince) {
  constexpr uint32_t kNpc = 1000003;  // a second away
  for (const int panel : {panelTags::kGuild, panelTags::kFriends}) {
    SCOPED_TRACE(panel);
    enter();
    receive(CS_MSG_FRIEND_NOTIFY, [](SvrMsgBody& body) {
      body.mutable_friendnotify()->set_friendname("小莲");
      body.mutable_friendnotify()->set_rinfo(1);
    });
    skip(0.5);
    // The 600 milliseconds are for the answer to the consent or the joining. The 2000 set below
    // are for the content that this answer then asks for, so the content comes after the dialog
    // has opened.
    server.delay(600);
    // For the guild's round the friend's box is only in the way and is closed.
    answer(panel == panelTags::kFriends ? QNMessageBox::kOk : QNMessageBox::kClose);
    if (panel == panelTags::kGuild) guildRequests::join("听雨楼");
    step();
    server.delay(2000);
    town()->processTouchBegan(town()->getMainsceneLayer()->toNode(middleOf(town()->getObjectByID(kNpc))));
    ASSERT_TRUE(await([] { return child(panelTags::kNpcDialog) != nullptr; }, 7));
    server.delay(0);
    skip(3);
    EXPECT_FALSE(child(panel));
  }
}

TEST_F(MenusTest, APanelThatWasAskedForOnTheWayToSomebodyComes) {
  enter();
  ASSERT_TRUE(await([&] { return model->sceneModel->count() > 0; }));
  const auto* other = town()->getPlayerPlayerObjByid(model->sceneModel->getPlayIDFromPlayArry(0));
  // Here the tap comes first and the request second. The panel is the later wish, so it opens over
  // the player's window even after 20 seconds.
  server.delay(20'000);
  town()->processTouchBegan(town()->getMainsceneLayer()->toNode(middleOf(other)));
  town()->enterFriends();
  ASSERT_TRUE(await([] { return child(panelTags::kPlayerInfo) != nullptr; }, 7));
  skip(20);
  EXPECT_TRUE(child(panelTags::kFriends));
}

// The finger goes down before the answer and up after it.
TEST_F(MenusTest, APressClosesNoPanelThatCameMeanwhile) {
  // Each button leads to the same panel as its request, and a second tap on it would close that
  // panel.
  const struct {
    int button, panel;
    void (*ask)();
  } cases[] = {{buttonTags::kTeamCopy, panelTags::kTeamCopyList, [] { QNMainScene::get()->reqMutiCopyInfo(); }},
               {buttonTags::kRole, panelTags::kRoleBoard, [] { roles().reqOtherPlayerInfo("云中鹤"); }}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.button);
    server.delay(0);
    enter();
    server.delay(1000);
    one.ask();
    // The finger goes down at once and the answer comes after a second, so the release finds a
    // panel that was not there at the press.
    press(middleOf(hudButton(one.button)));
    EXPECT_FALSE(child(one.panel));
    skip(1.5);
    EXPECT_TRUE(child(one.panel));
    release();
    skip(0.5);
    EXPECT_TRUE(child(one.panel));
  }
}

TEST_F(MenusTest, APanelThatWasRefusedOrNeverCameIsForgotten) {
  enter();
  for (const bool isRefused : {true, false}) {
    // Without the refusal the handler adds nothing to the reply, so the request stays unanswered.
    server.answer(CS_MSG_FRIEND_LIST, [isRefused](auto&, practice::World&, practice::Reply& reply) {
      if (isRefused) reply.refuse(0x12010);
    });
    town()->enterFriends();
    // A refusal is there almost at once; without an answer 31 seconds have to pass until the
    // request is given up. The list that then arrives unasked must open nothing.
    skip(isRefused ? 0.1 : 31);
    receive(CS_MSG_FRIEND_LIST, [](SvrMsgBody& body) { body.mutable_frienditem(); });
    EXPECT_FALSE(child(panelTags::kFriends)) << isRefused;
  }
}

}  // namespace
