/*
 * Plays the escort from choosing a girl to her arrival, and the robbery of other players' girls,
 * on two panels: choice() for picking and road() for the walk. A trip goes on while both are
 * closed, so many checks read model->escortGirlData, which keeps the own girl, her remaining time
 * and the robberies left. The practice server fills the road by itself unless emptyTheRoad() is
 * called first; tellChange() and receive() then send exactly the girls a test needs. Seconds
 * passed to skip() are weighed against the length of a trip: 120 for girl 1 and 240 for girl 3.
 */
#include <set>

#include "ContestTest.h"
#include "QNPbController.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/battle/escort/QNEscortAndRob.h"
#include "module/battle/escort/QNEscortGirl.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/escort/QNShowGirlTime.h"
#include "module/common/panel/Patience.h"
#include "module/common/time/QNTime.h"
#include "module/countdown/QNCountDownLayer.h"
#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace {

class Escort : public ContestTest {
 protected:
  static QNEscortGirl* choice() { return panel<QNEscortGirl>(); }
  static QNEscortAndRob* road() { return panel<QNEscortAndRob>(); }

  void choose(int girl) { tapButton(widgetOf(choice(), QNEscortGirl::getTagByGirlIndex(girl))); }
  // Needs a role whose girl isn't under way: while one is, the same HUD button opens the road and
  // there is no choice to tap.
  void setOut(int girl) {
    tapHud(buttonTags::kEscort);
    choose(girl);
    tapButton(choice(), QNEscortGirl::kEscort);
    answer(QNMessageBox::kYes);
    skip(0.3);
  }
  void goRobbing() {
    tapHud(buttonTags::kEscort);
    tapButton(choice(), QNEscortGirl::kRob);
    skip(0.3);
    ASSERT_TRUE(road());
  }
  // The tag belongs to a node around the button, so the first menu item inside it is what gets
  // tapped.
  void tapAction(int tag) { tapButton(findFirst<QNMenuItem>(road()->getChildByTag(tag))); }

  // The road is empty but for whom the test sends there.
  void emptyTheRoad() {
    // To be called before the road opens, since the answers to these two messages would put other
    // girls on it.
    server.ignore(CS_MSG_ALL_BEAUTY_INFO);
    server.ignore(CS_MSG_BEAUTY_SEND_ENTER);
  }
  // Makes somebody's trip as the server would describe it. The beauty id is 1000 plus the girl's
  // number, so girl 3 is 1003, and the start lies secondsAgo before the server's present time. She
  // can be robbed unless the caller changes that.
  static RoleInfoInBeautySend escortOf(uint64_t owner, uint32_t girl, int64_t secondsAgo = 30) {
    RoleInfoInBeautySend escort;
    escort.set_mroleid(owner);
    escort.set_mbeautyid(1000 + girl);
    escort.set_mstarttime(static_cast<uint32_t>(QNTime::getServerTime() - secondsAgo));
    escort.set_mcanrobed(true);
    return escort;
  }
  // Takes the road off the stage and brings it back, as a battle does. Each change of scene needs
  // its own step() to take effect.
  void coverTheRoad() {
    engine::Director::get().pushScene(engine::Scene::create());
    step();
    engine::Director::get().popScene();
    step();
  }
  void tellChange(EBeauty_Send_Change_Type type, const RoleInfoInBeautySend& escort) {
    receive(CS_MSG_BEAUTY_INFO_CHANGE, [&](SvrMsgBody& body) {
      body.mutable_beautyinfochangenotify()->set_mchangetype(type);
      *body.mutable_beautyinfochangenotify()->mutable_roleinfoinbeautysend() = escort;
    });
    step();
  }
};

TEST_F(Escort, SheWalksIsRobbedAndArrives) {
  enterAdvanced();
  const uint32_t before = copper();
  setOut(1);
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_START).at(0).beautysendstartrqst().mbeautyid(), 1001u);
  EXPECT_FALSE(choice());
  ASSERT_TRUE(road()->findGirlFromArray(kRole));
  // The trip takes 120 seconds. The robbery is told by second 41; at about 118 the end hasn't been
  // asked for, and two seconds later it has been, and the reward is there.
  skip(41);
  EXPECT_NEAR(road()->findGirlFromArray(kRole)->getPosition().x, 397, 15);
  EXPECT_TRUE(readNotice().ends_with("损失20%的奖励。"));
  skip(77);
  EXPECT_TRUE(sent(CS_MSG_BEAUTY_SEND_FINISH).empty());
  skip(2);
  EXPECT_EQ(notice(), text("escorting_end"));
  // The escort costs 1000 copper. The reward of 3200 is what is left of 4000 after the robbery has
  // taken 20%.
  EXPECT_EQ(copper(), before - 1000 + 3200);
  EXPECT_EQ(model->escortGirlData->getEscortsLeft(), 2);
}

TEST_F(Escort, GoldBringsHerHomeAndTheEndIsToldOnce) {
  enterAdvanced();
  setOut(2);
  tapButton(road(), QNEscortAndRob::kClose);
  skip(0.3);
  // Closing the road tells the server that the player has left it, but the trip goes on: a timer
  // runs for her, and the HUD leads back to the road.
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_LEAVE).size(), 1u);
  EXPECT_EQ(QNCountDownLayer::getRunningTimers().at(0).tag, QNCountDownLayer::kGirl);
  tapHud(buttonTags::kEscort);
  ASSERT_TRUE(road()) << "while she is under way";

  tapAction(QNEscortAndRob::kSpeedUp);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(gold(), 19'985u);
  // The end is settled with the server within two seconds, but the notice waits several seconds
  // more.
  skip(2);
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 1u);
  EXPECT_FALSE(box());
  skip(4.5);
  EXPECT_EQ(readNotice(), text("escorting_end"));
  tapAction(QNEscortAndRob::kSpeedUp);
  EXPECT_EQ(notice(), text("no_escort_send"));
}

TEST_F(Escort, WhoWasSpedUpStaysAtHomeThoughHerEndIsRefused) {
  enterAdvanced();
  setOut(2);
  // The speed-up is granted while the end is refused. The client must still count her as home, and
  // it asks for the end a second time within about a minute.
  server.answer(CS_MSG_BEAUTY_SEND_GOLD_SPEED,
                [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.add(); });
  server.answer(CS_MSG_BEAUTY_SEND_FINISH,
                [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x100A); });
  tapAction(QNEscortAndRob::kSpeedUp);
  answer(QNMessageBox::kYes);
  skip(2);
  EXPECT_FALSE(model->escortGirlData->isEscorting());
  skip(61);
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 2u);
}

TEST_F(Escort, TheGirlThatWasAskedForSetsOutWhateverHappensMeanwhile) {
  enterAdvanced();
  server.ignore(CS_MSG_BEAUTY_SEND_START);
  setOut(3);
  // Asking for a girl whose level is too high must not replace the earlier request, which is still
  // unanswered.
  choose(6);
  tapButton(choice(), QNEscortGirl::kEscort);
  EXPECT_EQ(readNotice(), text("noenough_lev"));
  tapButton(choice(), QNEscortGirl::kClose);
  skip(10);
  // This answer names no girl, so number 3 must come from the request. Her 240 seconds begin when
  // it arrives, not ten seconds earlier, and the closed panel means that no road opens.
  receive(CS_MSG_BEAUTY_SEND_START);
  EXPECT_EQ(model->escortGirlData->getOwnGirl(), 3);
  EXPECT_EQ(model->escortGirlData->getOwnSecondsLeft(), 240);
  EXPECT_FALSE(road());

  // One second more than her trip lasts, so the entrance must offer the choice again.
  model->serverTimeDiff += 241;
  town()->enterGirl();
  skip(0.4);
  EXPECT_TRUE(choice()) << "her time is over";
}

TEST_F(Escort, ARefusedStartTellsOfTheOneWhoIsUnderWay) {
  enterAdvanced();
  QNEscortGirlData& escorts = *model->escortGirlData;
  // A whole trip of girl 1 comes first, 125 seconds for her 120, so that she can't be mistaken for
  // the one who is under way later.
  escorts.escortGirlReq(1001);
  skip(125);
  EXPECT_FALSE(escorts.isEscorting());
  const practice::Handler usual = practice::gameServer().at(CS_MSG_BEAUTY_SEND_START);
  // The usual handler sends girl 2 out in the server's world, but its reply goes into a local
  // object that is dropped. The client hears nothing and doesn't count her as under way.
  server.answer(CS_MSG_BEAUTY_SEND_START, [&usual](const CltMsg& request, practice::World& world, practice::Reply&) {
    practice::Reply lost;
    usual(request, world, lost);
  });
  escorts.escortGirlReq(1002);
  skip(20);
  EXPECT_FALSE(escorts.isEscorting());
  server.answer(CS_MSG_BEAUTY_SEND_START, usual);
  // The server refuses girl 3 because girl 2 is walking, and from this the client learns of girl
  // 2.
  escorts.escortGirlReq(1003);
  skip(0.5);
  EXPECT_TRUE(escorts.isEscorting());
  EXPECT_EQ(escorts.getOwnGirl(), 2);
  // She has been walking since the lost reply, so 20 + 0.5 + 165 = 185.5 seconds have passed, and
  // her trip must be over.
  skip(165);
  EXPECT_FALSE(escorts.isEscorting());
}

TEST_F(Escort, HerEndIsToldOnceWhateverIsOpen) {
  enterAdvanced();
  setOut(1);
  tapButton(road(), QNEscortAndRob::kClose);
  // Another scene covers the town, so the end must be reported without a panel or the town on the
  // stage. It is due at 120 seconds, between the checks at about 117 and 120.
  engine::Director::get().pushScene(engine::Scene::create());
  skip(117);
  EXPECT_TRUE(sent(CS_MSG_BEAUTY_SEND_FINISH).empty());
  skip(3);
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 1u);
  engine::Director::get().popScene();
  // Back in the town, nothing may report the same end again.
  skip(15);
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 1u);
  tapHud(buttonTags::kEscort);
  EXPECT_TRUE(readNotice().ends_with("打劫了，损失20%的奖励。")) << "nobody has read it yet";
  tapButton(choice(), QNEscortGirl::kClose);
  skip(0.3);
  setOut(2);
  EXPECT_TRUE(road()) << "she can set out again";
  EXPECT_FALSE(box()) << "it was the last girl who was robbed";
}

TEST_F(Escort, HerEndIsAskedForUntilTheServersClockAgrees) {
  enterAdvanced();
  const uint32_t before = copper();
  setOut(1);
  tapButton(road(), QNEscortAndRob::kClose);
  // The client's clock runs 8 seconds ahead, so it first asks when the server has counted about
  // 112 of the 120 seconds. It asks again 5 and then 10 seconds later, at about 117 and 127, and
  // the third request is granted. Only then does the reward come.
  model->serverTimeDiff += 8;
  skip(115);
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 1u);
  EXPECT_EQ(copper(), before - 1000);
  skip(25);
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 3u);
  EXPECT_EQ(copper(), before - 1000 + 3200);
}

TEST_F(Escort, ARefusedEndIsAskedForEverMoreSeldomAndEachMinuteAtLeast) {
  enterAdvanced();
  setOut(4);
  tapButton(road(), QNEscortAndRob::kClose);
  model->serverTimeDiff += 300;
  // The requests go out at about 0, 5, 15, 35 and 75 seconds, as each pause is twice the last.
  for (int seconds = 0; seconds < 80; ++seconds) {
    skip(1);
    EXPECT_FALSE(box()) << notice() << " She is under way, and nobody has tapped";
  }
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 5u) << "after 5, 10, 20 and 40 seconds";

  server.answer(CS_MSG_BEAUTY_SEND_FINISH, [](auto&, auto&, practice::Reply& reply) { reply.refuse(0x1B003); });
  forgetSent();
  // Doubling once more would make 80 seconds, but a pause lasts a minute at most, so 121 seconds
  // hold two more requests. The other error code must stay just as silent.
  EXPECT_FALSE(await([] { return box() != nullptr; }, 121)) << "another server may say it so";
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 2u);
}

TEST_F(Escort, ARefusedRewardIsExplainedOnceAMinute) {
  enterAdvanced();
  setOut(4);
  tapButton(road(), QNEscortAndRob::kClose);
  server.answer(CS_MSG_BEAUTY_SEND_FINISH, [](auto&, auto&, practice::Reply& reply) { reply.refuse(0x6001); });
  model->serverTimeDiff += 300;
  std::vector<std::string> told;
  // Three notices in 130 seconds fit one a minute, at about 0, 60 and 120. Each is read at once,
  // or an open box would be counted again every second.
  for (int seconds = 0; seconds < 130; ++seconds) {
    skip(1);
    if (box()) told.push_back(readNotice());
  }
  EXPECT_EQ(told, std::vector<std::string>(3, "背包已满。"));
}

TEST_F(Escort, ARobberyIsFoughtAndToldOnTheRoad) {
  enterAdvanced();
  goRobbing();
  constexpr uint64_t kWeakling = 820002;
  road()->findGirlFromArray(kWeakling)->onTap();  // others may stand in front of her
  skip(0.4);
  tapCaption(text("yes"));
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_ROB).at(0).beautysendrobrqst().mtargetroleid(), kWeakling);
  ASSERT_TRUE(awaitField());
  EXPECT_TRUE(shows(battle(), "小莲"));
  // Both messages arrive during the fight and must wait. After it comes the result of the own
  // robbery, and one step later a single notice with both names.
  for (const char* robber : {"甲", "乙"}) {
    server.push(CS_MSG_2611, [robber](SvrMsgBody& body) { body.mutable_robedbyothernotify()->set_othername(robber); });
  }
  ASSERT_TRUE(fightAndLeave());
  EXPECT_EQ(readNotice(), text("rob_finish_win"));
  step();
  const std::string news = readNotice();
  for (const char* robber : {"甲", "乙"}) EXPECT_NE(news.find(robber), std::string::npos) << news;
  EXPECT_EQ(model->escortGirlData->getRobberiesLeft(), 2);
}

// Unless another fight has begun since: the server has forgotten the robbery then.
TEST_F(Escort, ARobberyThatIsAgreedToAfterClosingIsFoughtOnTheNextVisit) {
  // The first round has no other fight in between and must end in the robbery. The other two begin
  // a battle after 0.5 and after 16 seconds in the copies, and there the robbery must be dropped.
  for (const auto& [owner, secondsInCopies] : {std::pair{820002u, 0.0f}, {820003u, 0.5f}, {820003u, 16.0f}}) {
    SCOPED_TRACE(secondsInCopies);
    const bool hasFought = secondsInCopies > 0;
    enterAdvanced();
    goRobbing();
    ASSERT_TRUE(road()->findGirlFromArray(owner));
    road()->findGirlFromArray(owner)->onTap();
    skip(0.4);
    // Holds the answer back until the road has been closed, so that no panel is there to start the
    // fight.
    server.delay(1000);
    tapCaption(text("yes"));
    tapButton(road(), QNEscortAndRob::kClose);
    if (hasFought) {
      town()->enterCopyList(11);  // over the town, for which the answer waits
      skip(secondsInCopies);
      startBattle(11006002, BATTLE_DIALOG);
      skip(0.5);
      battle()->endBattle();
    }
    skip(3);
    EXPECT_EQ(model->escortGirlData->getRobberiesLeft(), 2);
    // Uses up the two robberies that are left. The one already agreed to was counted before, so
    // the entrance must still lead into it instead of saying that none are left.
    for (int i = 0; i < 2 && !hasFought; ++i) model->escortGirlData->countRobbery();  // it was the day's last
    server.delay(0);
    tapHud(buttonTags::kEscort);
    tapButton(choice(), QNEscortGirl::kRob);
    EXPECT_EQ(await([] { return battle() != nullptr; }, 2), !hasFought);
    if (hasFought) continue;
    EXPECT_TRUE(fightAndLeave());
    skip(1);
    EXPECT_FALSE(battle()) << "it was one robbery";
    // Sent without any panel, to show that the answer starts the fight even if the road didn't ask
    // for it.
    CltMsg request;
    request.mutable_msgbody()->mutable_beautysendrobrqst()->set_mtargetroleid(820003);
    Quen::sendMsg(request, CS_MSG_BEAUTY_SEND_ROB);
    EXPECT_TRUE(fightToEnd()) << "whoever has asked for it";
    leaveBattle();
  }
}

TEST_F(Escort, WhoIsProtectedGoneOrOnesOwnIsNotRobbed) {
  enterAdvanced();
  emptyTheRoad();
  goRobbing();
  // In each case the girl changes while the question about her is open: she becomes protected,
  // arrives, or is the player's own. What counts is her state when yes is tapped, and no request
  // may go out.
  const struct {
    uint64_t owner;
    EBeauty_Send_Change_Type meanwhile;
    const char* refusal;
  } cases[] = {{5, BEAUTY_SEND_CHANGE_NOT_ROBBABLE, "no_can_rob"},
               {6, BEAUTY_SEND_CHANGE_ENDED, "no_can_rob"},
               {kRole, BEAUTY_SEND_CHANGE_BEGUN, "no_rob_self"}};
  for (const auto& each : cases) {
    tellChange(BEAUTY_SEND_CHANGE_BEGUN, escortOf(each.owner, 3));
    tapButton(road()->findGirlFromArray(each.owner));
    tellChange(each.meanwhile, escortOf(each.owner, 3));
    // Leaves a girl who has arrived time to fade from the road while the question still refers to
    // her.
    skip(7);
    answer(QNMessageBox::kYes);
    EXPECT_EQ(readNotice(), text(each.refusal));
  }
  EXPECT_TRUE(sent(CS_MSG_BEAUTY_SEND_ROB).empty());
}

TEST_F(Escort, AGoldRobberyAsksForTheVictimsPriceOrThatOfTheOwnGirl) {
  enterAdvanced();
  emptyTheRoad();
  server.ignore(CS_MSG_BEAUTY_SEND_GOLD_ROB);
  goRobbing();
  tapAction(QNEscortAndRob::kGoldRob);
  EXPECT_EQ(readNotice(), text("no_rob_target"));

  // Twenty girls that can't be robbed in the usual way still count as targets for gold, so the
  // question opens here. Once owner 5 comes, who can be robbed, the requests below must name that
  // one.
  for (uint64_t owner = 10; owner < 30; ++owner) {
    RoleInfoInBeautySend robbed = escortOf(owner, 6);
    robbed.set_mcanrobed(false);
    tellChange(BEAUTY_SEND_CHANGE_BEGUN, robbed);
  }
  tapAction(QNEscortAndRob::kGoldRob);
  answer(QNMessageBox::kClose);  // gold may get at them, too

  tellChange(BEAUTY_SEND_CHANGE_BEGUN, escortOf(5, 5));
  // The first round asks for the price of the victim's girl, number 5. Its last line sends the own
  // girl 1 out, and the second round asks for her lower price although the victim is the same.
  for (const char* price : {"30元宝", "10元宝"}) {
    forgetSent();
    tapAction(QNEscortAndRob::kGoldRob);
    EXPECT_TRUE(shows(box(), price));
    EXPECT_TRUE(sent(CS_MSG_BEAUTY_SEND_GOLD_ROB).empty());
    answer(QNMessageBox::kYes);
    EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_GOLD_ROB).at(0).beautysendgoldrobrqst().mtargetroleid(), 5u);
    // The unanswered request has to lapse before the next round can ask again.
    skip(patience::kLongSeconds);  // it is never answered
    tellChange(BEAUTY_SEND_CHANGE_BEGUN, escortOf(kRole, 1));
  }
}

TEST_F(Escort, AGoldRobberyCostsTheVictimsPriceOnceTheOwnGirlIsHome) {
  const auto tellOwn = [this](EBeauty_Send_Change_Type change) { tellChange(change, escortOf(model->getRoleId(), 1)); };
  // Three ways in which the client may learn that its own girl is home: a change that says so, a
  // list without her after the road was covered, or the mere passing of 125 seconds for a trip of
  // 120.
  const std::pair<const char*, std::function<void()>> waysHome[] = {
      {"the server says so",
       [&] {
         tellOwn(BEAUTY_SEND_CHANGE_BEGUN);
         tellOwn(BEAUTY_SEND_CHANGE_ENDED);
       }},
      {"during a battle",
       [&] {
         tellOwn(BEAUTY_SEND_CHANGE_BEGUN);
         coverTheRoad();
         receive(CS_MSG_ALL_BEAUTY_INFO, [](SvrMsgBody& body) {
           *body.mutable_allbeautyinforsp()->add_roleinfoinbeautysend() = escortOf(6, 5);
         });
         step();
       }},
      {"she had too little to go to be shown", [&] { skip(125); }},
  };
  for (const auto& [way, goHome] : waysHome) {
    SCOPED_TRACE(way);
    enterAdvanced();
    emptyTheRoad();
    setOut(1);
    tellChange(BEAUTY_SEND_CHANGE_BEGUN, escortOf(6, 5));
    tapAction(QNEscortAndRob::kGoldRob);
    EXPECT_TRUE(shows(box(), "10元宝"));
    goHome();
    // The question was put at 10 gold, but with the own girl home the price is 30. Agreeing to the
    // old question must send nothing; the next tap puts it anew.
    answer(QNMessageBox::kYes);
    EXPECT_TRUE(sent(CS_MSG_BEAUTY_SEND_GOLD_ROB).empty()) << "that was another price";
    tapAction(QNEscortAndRob::kGoldRob);
    EXPECT_TRUE(shows(box(), "30元宝"));
  }

  answer(QNMessageBox::kClose);
  server.ignore(CS_MSG_BEAUTY_SEND_GOLD_SPEED);
  // While the speed-up is unanswered, nobody can tell whether she is home, and so neither whether
  // 10 or 30 applies.
  tellOwn(BEAUTY_SEND_CHANGE_BEGUN);
  tapAction(QNEscortAndRob::kSpeedUp);
  answer(QNMessageBox::kYes);
  tapAction(QNEscortAndRob::kGoldRob);
  EXPECT_FALSE(box()) << "nobody knows yet what it costs";
}

TEST_F(Escort, ThreeRobberiesEndTheDay) {
  enterAdvanced();
  goRobbing();
  for (int i = 0; i < 3; ++i) {
    const uint32_t before = copper();
    tapAction(QNEscortAndRob::kGoldRob);
    answer(QNMessageBox::kYes);
    EXPECT_EQ(readNotice(), text("rob_finish_win"));
    EXPECT_GT(copper(), before);
  }
  tapAction(QNEscortAndRob::kGoldRob);
  EXPECT_EQ(readNotice(), text("no_rob_times"));
  // Removes the road directly so that the entrance can be tried as well: it must refuse like the
  // button on the road.
  road()->remove();
  tapHud(buttonTags::kEscort);
  tapButton(choice(), QNEscortGirl::kRob);
  EXPECT_EQ(notice(), text("no_rob_times"));
}

TEST_F(Escort, OfAHundredGirlsEightyAndTheOwnShowEachOnce) {
  enterAdvanced();
  emptyTheRoad();
  goRobbing();
  // The same list comes twice, and the second must not add anybody again.
  for (int twice = 0; twice < 2; ++twice) {
    receive(CS_MSG_ALL_BEAUTY_INFO, [](SvrMsgBody& body) {
      auto& all = *body.mutable_allbeautyinforsp()->mutable_roleinfoinbeautysend();
      *all.Add() = escortOf(500, 1, 106);  // nearly there
      *all.Add() = escortOf(501, 77);
      // Counts down, so owner 100 comes first and 96 fifth. The own girl is last, when the road is
      // already full, and must still find a place.
      for (uint64_t owner = 100; owner > 0; --owner) *all.Add() = escortOf(owner, 2);
      *all.Add() = escortOf(kRole, 1);
    });
    step();
  }
  EXPECT_TRUE(road()->findGirlFromArray(kRole));
  std::set<uint64_t> owners;
  for (const QNGirlInfo* girl : findAll<QNGirlInfo>(road())) EXPECT_TRUE(owners.insert(girl->info.mroleid()).second);
  EXPECT_EQ(owners.size(), 81u);
  EXPECT_TRUE(owners.contains(100));
  // Owners 100 to 97 fill four lanes, so 96 starts again at the first. This would not hold if 500
  // or 501, listed before them, had taken a lane.
  EXPECT_LT(road()->findGirlFromArray(96)->getPosition().y, 175) << "the fifth takes the first lane again";
}

TEST_F(Escort, WhoGotHomeWhileABattleCoveredTheRoadLeavesItWhenTheServerSaysSo) {
  enterAdvanced();
  emptyTheRoad();
  goRobbing();
  const RoleInfoInBeautySend stays = escortOf(6, 2);
  tellChange(BEAUTY_SEND_CHANGE_BEGUN, stays);
  for (const uint64_t owner : {5, 7}) tellChange(BEAUTY_SEND_CHANGE_BEGUN, escortOf(owner, 2));
  coverTheRoad();
  EXPECT_EQ(findAll<QNGirlInfo>(road()).size(), 3u) << "the server hasn't answered yet";
  // The first list after the road was covered is taken as complete. Owner 5 is missing and leaves,
  // 6 stays, and 7 is shown with the new girl in place of the old one.
  receive(CS_MSG_ALL_BEAUTY_INFO, [&stays](SvrMsgBody& body) {
    auto& all = *body.mutable_allbeautyinforsp()->mutable_roleinfoinbeautysend();
    *all.Add() = stays;
    *all.Add() = escortOf(7, 1, 0);  // his next one
  });
  step();
  EXPECT_EQ(findAll<QNGirlInfo>(road()).size(), 2u);
  EXPECT_TRUE(road()->findGirlFromArray(6));
  ASSERT_TRUE(road()->findGirlFromArray(7));
  EXPECT_EQ(road()->findGirlFromArray(7)->getGirl(), 1);
  // The road hasn't been covered again since the last list, so this empty one removes nobody.
  // After the next cover, the same message clears the road.
  receive(CS_MSG_ALL_BEAUTY_INFO);
  step();
  EXPECT_EQ(findAll<QNGirlInfo>(road()).size(), 2u) << "any other list only adds";
  coverTheRoad();
  receive(CS_MSG_ALL_BEAUTY_INFO);
  step();
  EXPECT_TRUE(findAll<QNGirlInfo>(road()).empty()) << "an empty list may have no body";
}

TEST_F(Escort, AnOwnersNextGirlShowsWhileTheLastStillFadesAndGoesWhenSheArrives) {
  enterAdvanced();
  emptyTheRoad();
  goRobbing();
  tellChange(BEAUTY_SEND_CHANGE_BEGUN, escortOf(5, 3));
  tellChange(BEAUTY_SEND_CHANGE_ENDED, escortOf(5, 3));
  // Girl 1 has walked 90 of her 120 seconds. She joins the road while the owner's last girl is
  // still fading, hence two nodes for one owner.
  tellChange(BEAUTY_SEND_CHANGE_BEGUN, escortOf(5, 1, 90));
  EXPECT_EQ(findAll<QNGirlInfo>(road()).size(), 2u);
  skip(7);
  ASSERT_TRUE(road()->findGirlFromArray(5));
  EXPECT_EQ(road()->findGirlFromArray(5)->getGirl(), 1);
  // With 7 + 25 = 32 seconds gone she has passed her last 30 and must leave without word from the
  // server. A gold robbery then finds no target.
  skip(25);
  EXPECT_TRUE(findAll<QNGirlInfo>(road()).empty());
  tapAction(QNEscortAndRob::kGoldRob);
  EXPECT_EQ(notice(), text("no_rob_target"));
}

TEST_F(Escort, TheLineWithHerTimeShowsWhileSheWalksAndEndsIt) {
  enterAdvanced();
  QNShowGirlTime* line = QNShowGirlTime::create();
  town()->addChild(line);
  skip(2);
  EXPECT_FALSE(line->isVisible());
  // Asked for through the data, so no road opens. Two seconds later the line shows 120 - 2 = 118
  // seconds, and 119 more take it past the end, which must be reported once before the line hides.
  model->escortGirlData->escortGirlReq(1001);
  skip(2);
  EXPECT_TRUE(shows(line, "00:01:58"));
  EXPECT_TRUE(sent(CS_MSG_BEAUTY_SEND_FINISH).empty());
  skip(119);
  EXPECT_EQ(sent(CS_MSG_BEAUTY_SEND_FINISH).size(), 1u);
  EXPECT_FALSE(line->isVisible());
}

}  // namespace
