// The copy list, a copy's dialog, sweeping at once and offline.

#include "support/game/Copies.h"

#include "QNMessageBox.h"
#include "QNSceneController.h"
#include "engine/base/Clock.h"
#include "engine/services/Audio.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/OfflineMop/QNOfflineMopLayer.h"
#include "module/battle/copies/QNCopyMop.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/countdown/QNCountDownLayer.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"

using namespace Quen::Msg;

namespace {

class Copies : public WithCopies<> {
 protected:
  // The list is taken from the copy's number: 11006002 / 1,000,000 gives 11. That doesn't fit
  // 1006001, which stands in list 11, so tests that need it open the list themselves. The ASSERT
  // leaves only this helper, not the test.
  void openCopy(uint32_t copyId, const Preparation& prepare = {}) {
    enterAdvanced(prepare);
    openCopies(copyId / 1000000);
    tapCopy(copyId);
    ASSERT_TRUE(info());
  }
  static bool isMarked(uint32_t copyId) { return copy(copyId)->getChildByTag(QNCopyItem::kMarker); }
  // Six open cells and six different items, one of each, leave no cell free. The bag is cleared
  // first, because anything left in it would change that count.
  static void fillBag(practice::World& world) {
    world.things().bag.clear();
    practice::openCells(world.things().bag, 6);
    for (const uint32_t item : {2002, 2102, 2103, 2104, 3111, 3121}) practice::stock(world, ITEM_TYPE_PROPS, item, 1);
  }
  static void fillRecord(MopOneRecord& record, int count) {
    // All the listed fields get the same number, so a record can be told by it. The list compiles
    // only while these setters share one signature.
    for (const auto field : {&MopOneRecord::set_battleid, &MopOneRecord::set_count, &MopOneRecord::set_exp,
                             &MopOneRecord::set_gold, &MopOneRecord::set_yueli, &MopOneRecord::set_moptype}) {
      (record.*field)(count);
    }
  }
  // Both clocks jump by the same amount and a single step follows, so the game meets the whole gap
  // at once instead of living through it.
  void sleep(int64_t milliseconds) {  // the phone does, and the server goes on
    engine::clock::advance(milliseconds);
    server.pass(milliseconds);
    step();
  }
};

TEST_F(Copies, AWonCopyOpensTheNextAndMovesTheTask) {
  constexpr uint32_t kTask = 101100201;
  enterStory(2, {{kTask, TASK_STATUS_ACCEPTED}});
  server.ignore(CS_MSG_SYNC_TILI);  // stamina would grow meanwhile
  skip(30);
  EXPECT_EQ(tasks().getMissionStatusById(kTask), MISSION_ACCEPTED) << "time does nothing for it";
  tapBoard();
  ASSERT_TRUE(await([] { return list() != nullptr; }, 30));
  EXPECT_TRUE(isMarked(1006001));
  tapCopy(11006002);
  EXPECT_FALSE(info()) << "it is closed";
  tapCopy(1006001);
  EXPECT_FALSE(buttonSaying(info(), "扫荡一次"));
  tapButton(info(), QNCopyInfo::kFight);
  ASSERT_TRUE(await([] { return talk() != nullptr; }));
  EXPECT_TRUE(shows(talk(), "好大的野猪！"));
  ASSERT_TRUE(fightAndLeave());
  EXPECT_EQ(tasks().getMissionStatusById(kTask), MISSION_DONE);
  EXPECT_EQ(ownRole::number(ROLE_TILI), 195u);
  EXPECT_TRUE(await([] { return isWalking(); }, 3)) << "to hand it in";

  openCopies(11);
  EXPECT_TRUE(copy(1006001)->isPassed() && !isMarked(1006001));
  // Winning moves everything one copy on: 1006001 is passed and loses the marker, 11006002 is open
  // and gets it, 11006003 still waits.
  EXPECT_TRUE(copy(11006002)->isOpen() && !copy(11006002)->isPassed() && isMarked(11006002));
  EXPECT_FALSE(copy(11006003)->isOpen());
  EXPECT_FALSE(town()->getChildByTag(QNMainScene::kWalkingTipTag)->isVisible()) << "the walk is over";
}

TEST_F(Copies, TheListPlaysTheTownsMusicWhenTheTownHadNoTimeTo) {
  enterAdvanced();
  const std::string music = engine::audio::getMusicFile();
  ASSERT_NE(music, "");
  startBattle(11006002);
  ASSERT_TRUE(awaitField());
  battle()->endBattle();
  // The wait stops as soon as the town is on stage, before its music has started. The empty name
  // is the premise of the test: without it the last line would prove nothing.
  ASSERT_TRUE(await([] { return town() && town()->isOnStage(); }));
  EXPECT_EQ(engine::audio::getMusicFile(), "");
  openCopies(11);
  EXPECT_EQ(engine::audio::getMusicFile(), music);
}

TEST_F(Copies, ATaskWhoseCopyIsStillClosedMarksTheWayThere) {
  // The marker goes to the next copy to be won: after 11006002 it is on 11006003. After 11006005
  // it stays on 11006005 itself. Each item of the list is compared, so a second marker is noticed
  // too.
  const struct {
    uint32_t furthestWon, marked;
  } cases[] = {{0, 1006001}, {11006002, 11006003}, {11006004, 11006005}, {11006005, 11006005}};
  for (const auto& one : cases) {
    enterStory(9, {{101100601, TASK_STATUS_ACCEPTED}});
    server.act([&one](practice::World& world, practice::Reply& reply) {
      practice::gain(world, reply, ROLE_ATTR_MAX_COPY_ID, one.furthestWon);
    });
    skip(0.2);
    openCopies(11);
    for (const QNCopyItem* item : findAll<QNCopyItem>(list())) {
      EXPECT_EQ(isMarked(item->getCopyId()), item->getCopyId() == one.marked)
          << item->getCopyId() << " after " << one.furthestWon;
    }
    tapButton(list(), QNCopyListScene::kBack);
    skip(0.5);
  }
}

TEST_F(Copies, TheGateAsksWhenTheBagIsFull) {
  enterAdvanced(fillBag);
  model->runToStageObj(kGate);
  ASSERT_TRUE(await([] { return box(); }, 30));
  EXPECT_EQ(notice(), text("bag full"));
  skip(0.4);
  // A full bag is only a warning at the gate: yes leads on to the list.
  tapButton(box()->getChild<QNMenu>(QNMessageBox::kYes)->getQNMenuItem());
  EXPECT_TRUE(list());
}

TEST_F(Copies, TheDialogShowsThreeMonstersWithTheChieftainFirst) {
  openCopy(11006005);
  // The first text of a slot is the name; a count like X4 is a text of its own. Joining the names
  // checks their order in one comparison.
  const auto namesIn = [](int slot) { return textsOf(widgetOf(info(), slot)).front(); };
  EXPECT_EQ(namesIn(3) + namesIn(4) + namesIn(5), "山大王灰狼赤尾狐");
  EXPECT_TRUE(shows(widgetOf(info(), 4), "X4"));
  EXPECT_TRUE(widgetOf(info(), 6)->isVisible());

  tapButton(info(), QNCopyInfo::kClose);
  skip(0.3);
  list()->openCopyInfo(11006004, false);
  EXPECT_EQ(namesIn(3) + namesIn(4), "竹精石怪");
  EXPECT_FALSE(widgetOf(info(), 6)->isVisible());
}

TEST_F(Copies, FiveSweepsAreOneRequestAndShowTheirSum) {
  openCopy(11006002);
  // Nothing is answered between the two taps, so the second falls on a request still under way and
  // must not become another.
  server.stall();
  tapButton(info(), QNCopyInfo::kSweepFive);
  tapButton(info(), QNCopyInfo::kSweepFive);
  server.resume();
  skip(0.5);
  ASSERT_EQ(sent(CS_MSG_START_MOP).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_START_MOP)[0].startmop().count(), 5);
  const QNCopyMop* result = panel<QNCopyMop>();
  // Five sweeps are added up: 1500 is 5 x 300, 3250 is 5 x 650, 25 pieces are 5 x 5, and stamina
  // falls by 5 x 15 from 200 to 125.
  EXPECT_EQ(textOf(result, 20002), "5");
  EXPECT_EQ(textOf(result, 20005), "1500");
  EXPECT_EQ(textOf(result, 20007), "3250");
  EXPECT_EQ(textsOf(widgetOf(result, 4)), (std::vector<std::string>{"精铁", "X25"}));
  EXPECT_FALSE(widgetOf(result, 5)->isVisible());
  EXPECT_EQ(textOf(info(), QNCopyInfo::kStamina), "125/200");

  tapButton(info(), QNCopyInfo::kSweepOnce);
  EXPECT_EQ(sent(CS_MSG_START_MOP).size(), 1u) << "the result covers it";
  tapButton(result, QNCopyMop::kClose);
  skip(0.3);
  tapButton(info(), QNCopyInfo::kSweepOnce);
  EXPECT_EQ(textOf(panel<QNCopyMop>(), 20002), "1");
  tapButton(panel<QNCopyMop>(), QNCopyMop::kClose);
  skip(0.3);
  receive(CS_MSG_START_MOP, [](SvrMsgBody& body) {
    MopRecords& records = *body.mutable_moprecordinfo();
    records.set_utime(0);
    records.set_ufinishcount(2);
    for (const int count : {1, 2}) fillRecord(*records.add_mopuprecord(), count);
  });
  EXPECT_EQ(textOf(panel<QNCopyMop>(), 20002), "5") << "it was asked for as many";
}

TEST_F(Copies, ThePlayerGetsOutAfterARefusalAndAfterSilence) {
  openCopy(11006002, fillBag);
  tapButton(info(), QNCopyInfo::kSweepOnce);
  ASSERT_TRUE(box());
  skip(3.5);
  // The box was the refusal for the full bag, and after a pause the button works again. This
  // second request gets no answer at all, so it stays open: a refusal of the stamina query must
  // not be taken for its answer.
  server.ignore(CS_MSG_START_MOP);
  tapButton(info(), QNCopyInfo::kSweepOnce);
  EXPECT_EQ(sent(CS_MSG_START_MOP).size(), 2u);
  server.answer(CS_MSG_SYNC_TILI,
                [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(ERROR_SYSTEM_1); });
  model->getPropertyInstance()->SyncTili();
  skip(0.2);
  tapButton(info(), QNCopyInfo::kSweepOnce);
  EXPECT_EQ(sent(CS_MSG_START_MOP).size(), 2u) << "something else was refused";
  tapButton(info(), QNCopyInfo::kClose);
  skip(0.3);
  tapButton(list(), QNCopyListScene::kBack);
  EXPECT_TRUE(town()->isOnStage());
}

TEST_F(Copies, ShortStaminaIsBoughtUpToTheLimitOfTheVipLevel) {
  openCopy(11006002, [](practice::World& world) {
    // 24 stamina are too few for five sweeps at 15, which take 75. The purchase adds 50 and makes
    // 74, and no sweep follows by itself. With 8 purchases used before, this one is the last of
    // the day, so the next tap meets the limit.
    world.role().set_tili(24);
    world.today().used.set_tilicount(8);
  });
  tapButton(info(), QNCopyInfo::kSweepFive);
  EXPECT_EQ(notice(), text("ap_noEnough_pay"));
  answer(QNMessageBox::kYes);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(textOf(info(), QNCopyInfo::kStamina), "74/200");
  EXPECT_TRUE(sent(CS_MSG_START_MOP).empty());

  tapButton(info(), QNCopyInfo::kBuyStamina);
  EXPECT_TRUE(notice().starts_with(text("vip_fail_tip1")));
  skip(0.4);
  tapCaption(text("buy_vip"));
  skip(0.2);
  EXPECT_TRUE(town()->isOnStage());
  EXPECT_TRUE(onTown(panelTags::kRecharge));
  EXPECT_EQ(sent(CS_MSG_BUY_TILI).size(), 1u);
}

TEST_F(Copies, StaminaThatHasGrownMeanwhileIsThereInTheCopyList) {
  // Grants one point for each full minute since this handler was made; taking off what the role
  // has turns the total into the difference gain() wants. After 61 seconds that is 1, after the
  // hour asleep 61. One query covers the whole hour, which makes 2 in all.
  server.answer(CS_MSG_SYNC_TILI, [start = engine::clock::seconds()](const CltMsg&, practice::World& world,
                                                                     practice::Reply& reply) {
    practice::gain(world, reply, ROLE_ATTR_TILI, (engine::clock::seconds() - start) / 60 - world.role().tili());
  });
  openCopy(11006002, [](practice::World& world) { world.role().set_tili(0); });
  EXPECT_EQ(textOf(info(), QNCopyInfo::kStamina), "0/200");
  skip(61);
  EXPECT_EQ(textOf(info(), QNCopyInfo::kStamina), "1/200");
  sleep(3'600'000);
  skip(2);
  EXPECT_EQ(textOf(info(), QNCopyInfo::kStamina), "61/200");
  EXPECT_EQ(sent(CS_MSG_SYNC_TILI).size(), 2u);
}

TEST_F(Copies, AnEliteCopyClosesWhenItIsWonUntilTheReset) {
  enterAdvanced([](practice::World& world) { world.role().set_wash(150'000); });
  tapHud(buttonTags::kEliteCopies);
  EXPECT_EQ(sent(CS_MSG_CAN_MOP_BAT_LIST).at(0).highcopylist().copylistid(), 101);
  EXPECT_EQ(findAll<QNCopyItem>(list()).size(), 3u);
  EXPECT_FALSE(copy(101006003)->isOpen());
  tapCopy(101006001);
  tapButton(info(), QNCopyInfo::kFight);
  ASSERT_TRUE(fightToEnd());
  EXPECT_FALSE(widgetOf(panel<QNBattleResult>(), QNBattleResult::kAgain)->isVisible());
  ASSERT_TRUE(leaveBattle());
  // Winning the elite copy 101006001 doesn't move the story's furthest copy, which stays 12006001.
  EXPECT_EQ(QNInstanceMgr::getMaxCopyId(), 12006001u);

  town()->enterHighInstance();  // a reminder of the new gems lies over the HUD
  run(0.1);
  ASSERT_TRUE(list());
  EXPECT_FALSE(copy(101006001)->isOpen());
  tapButton(list(), QNCopyListScene::kReset);
  EXPECT_EQ(sent(CS_MSG_HIGH_COPY_RESET).size(), 1u);
  town()->enterHighInstance();  // the town takes the answer, in its last frame
  run(0.1);
  EXPECT_TRUE(copy(101006001)->isOpen());
}

TEST_F(Copies, TheDaysCountsReachTheListToo) {
  enterAdvanced();
  town()->enterHighInstance();
  run(0.1);
  ASSERT_TRUE(widgetOf(list(), QNCopyListScene::kReset)->isVisible());
  receive(CS_MSG_ROLE_USE_COUNT_INFO, [](SvrMsgBody& body) {
    *body.mutable_roleusecountinfo() = practice::Day().used;
    body.mutable_roleusecountinfo()->set_highcopyresetcount(99);
  });
  EXPECT_FALSE(widgetOf(list(), QNCopyListScene::kReset)->isVisible());
}

TEST_F(Copies, OneMoreEliteCopyIsTold) {
  enterAdvanced();
  // Tells the game that copies 1 to n of list 101 are open and returns the reminder, if one is in
  // view. Three bring no reminder; the fourth is news.
  const auto tell = [this](int copies) {
    receive(CS_MSG_CAN_MOP_BAT_LIST, [copies](SvrMsgBody& body) {
      body.mutable_canmopbatlist()->set_copylistid(101);
      for (int i = 1; i <= copies; ++i) body.mutable_canmopbatlist()->add_battleid(101006000 + i);
    });
    return panel<QNKeepGuideLayer>();
  };
  EXPECT_FALSE(tell(3));
  town()->enterHighInstance();
  run(0.1);
  // The result is ignored here, because the list covers the town where the reminder is. It is
  // looked up as a panel only after going back.
  tell(4);
  EXPECT_TRUE(onTown(panelTags::kReminder)) << "also over the list of copies";
  tapButton(list(), QNCopyListScene::kBack);
  skip(0.5);
  const QNKeepGuideLayer* reminder = panel<QNKeepGuideLayer>();
  ASSERT_TRUE(reminder);
  EXPECT_EQ(reminder->getKeepId(), 107u);
  skip(0.4);
  tapButton(reminder, QNKeepGuideLayer::kGo);
  EXPECT_TRUE(list());
}

TEST_F(Copies, TheGuidesHandWaitsUntilTheEliteCopyIsKnownToBeOpen) {
  constexpr int kHand = 50001;
  enterAdvanced();
  guides().setStepIsBegin(251);
  // The list is there before the server has said which elite copies are open. The hand may point
  // at one only after that answer, so it is looked for before and after resume().
  server.stall();
  town()->enterHighInstance();
  skip(1.5);
  EXPECT_FALSE(copy(101006001)->getChildByTag(kHand));
  server.resume();
  skip(1);  // the teacher slides in
  EXPECT_TRUE(copy(101006001)->getChildByTag(kHand));
  tapCopy(101006001);
  EXPECT_TRUE(info());
}

// Sweeps that go on while the player does something else. One takes 180 seconds and a run started
// by begin() has three, so tests skip 185 for the first result and need 540 for the whole run.
class Offline : public Copies {
 protected:
  void begin(const Preparation& prepare = {}) {
    openCopy(11006002, prepare);
    tapButton(info(), QNCopyInfo::kSweepOffline);
    ASSERT_TRUE(await([] { return window(); }, 1));
    skip(0.4);
  }
  void openWindow() {
    tapHud(panelTags::kCountDownButton);
    tapButton(findFirst<QNMenuItem>(panel<QNCountDownLayer>()));
    skip(0.4);
    ASSERT_TRUE(window());
  }
  void closeWindow() {
    tapButton(window(), QNOfflineMopLayer::kClose);
    skip(0.3);
  }
  static QNOfflineMopLayer* window() { return panel<QNOfflineMopLayer>(); }
  static size_t rows() { return findAll<QNOfflineMopCell>(window()).size(); }
  // Counts only the queries of the running game; those sent for a login are marked with isloginqry
  // and left out.
  size_t polls() {
    return static_cast<size_t>(std::ranges::count(sent(CS_MSG_OFFLINE_MOP_INFO), 0u, [](const CltMsgBody& body) {
      return body.offlinemopinforqst().isloginqry();
    }));
  }
  QNOfflineMopData& sweeps() const { return *model->getOfflineMopData(); }
};

TEST_F(Offline, PollsOnceASweepShowsEachOnceAndEndsWithItsWindow) {
  begin([](practice::World& world) { world.role().set_tili(0); });
  EXPECT_EQ(sent(CS_MSG_START_OFFLINE_MOP).at(0).startofflinemoprqst().battleid(), 11006002);
  skip(185);
  EXPECT_EQ(polls(), 1u);
  EXPECT_EQ(textOf(window(), QNOfflineMopLayer::kProgress), "1/3");
  closeWindow();
  EXPECT_TRUE(sweeps().isSweeping());
  openWindow();
  EXPECT_EQ(rows(), 1u);

  enterAgain();
  skip(180);
  openWindow();
  EXPECT_EQ(rows(), 2u);
  skip(800);
  // The 800 seconds would have room for four more intervals, but with the third result the polling
  // has to end.
  EXPECT_LE(polls(), 4u);
  EXPECT_EQ(sweeps().getRecords().size(), 3u);
  EXPECT_EQ(textOf(window(), QNOfflineMopLayer::kFinished), text("mopFinish"));
  // Three sweeps at 650 copper each are 1950 on top of three million.
  EXPECT_EQ(ownRole::number(ROLE_COPPER), 3'001'950u);
  tapButton(window(), QNOfflineMopLayer::kEnd);
  EXPECT_TRUE(sent(CS_MSG_STOP_OFFLINE_MOP).empty()) << "there is nothing left to stop";
  EXPECT_FALSE(sweeps().getHasMopResult());
  EXPECT_FALSE(town()->refuseDuringSweep());
}

TEST_F(Offline, ANewSweepMovesTheListOnlyAtItsEnd) {
  begin();
  engine::TableView& list = *findFirst<engine::TableView>(window());
  const auto sweep = [this](int first, int last) {
    receive(CS_MSG_OFFLINE_MOP_INFO, [&](SvrMsgBody& body) {
      for (int count = first; count <= last; ++count) {
        fillRecord(*body.mutable_offlinemopinforsp()->add_mopresult(), count);
      }
    });
  };
  sweep(1, 6);
  EXPECT_EQ(list.getOffset(), list.getMinOffset()) << "it opens at its top";
  const engine::Vec2 read{0, 200};
  // At 200 from the top the reader is in the middle, and a new row must leave the list where it
  // is. Only when it stands at its end does it move along.
  list.setOffset(list.getMinOffset() + read);
  sweep(7, 7);
  EXPECT_EQ(list.getOffset(), list.getMinOffset() + read);
  list.setOffset(list.getMaxOffset());
  sweep(8, 8);
  EXPECT_EQ(list.getOffset(), list.getMaxOffset());
  // The stop empties the list for a new run. Two rows fit without scrolling, so the end is in
  // view, and the third row must take the list to its new end.
  receive(CS_MSG_STOP_OFFLINE_MOP, [](SvrMsgBody& body) { body.mutable_stopofflinemoprsp()->set_stopresult(0); });
  sweep(1, 2);  // both are seen whole
  sweep(3, 3);
  EXPECT_EQ(list.getOffset(), list.getMaxOffset());
}

TEST_F(Offline, JustOneIntervalLeftIsWaitedFor) {
  begin();
  server.answer(CS_MSG_OFFLINE_MOP_INFO, [](const CltMsg&, practice::World&, practice::Reply& reply) {
    // Exactly one interval is left. It must neither count as finished nor be asked for at once: no
    // poll after 170 seconds, one after 185. The login query sent by hand below isn't counted by
    // polls().
    reply.add().mutable_offlinemopinforsp()->set_moplefttime(180);
  });
  sweeps().reqLoginOfflineMopResult();
  skip(170);
  EXPECT_EQ(polls(), 0u);
  skip(15);
  EXPECT_EQ(polls(), 1u);
}

TEST_F(Offline, CopiesAskBeforeTheyStopIt) {
  begin();
  tapButton(window(), QNOfflineMopLayer::kAgain);
  skip(0.4);
  EXPECT_EQ(sent(CS_MSG_START_OFFLINE_MOP).back().startofflinemoprqst().battleid(), 11006002);
  ASSERT_TRUE(window()) << "it stays";
  closeWindow();
  openCopies(11);
  // Starting the same sweep again needed no question, opening a copy does: only yes sends the stop
  // and puts the results away.
  tapCopy(1006001);
  EXPECT_EQ(notice(), text("mopTips"));
  EXPECT_FALSE(info());
  tapButton(box()->getChild<QNMenu>(QNMessageBox::kYes)->getQNMenuItem());
  run(0.1);
  EXPECT_EQ(sent(CS_MSG_STOP_OFFLINE_MOP).size(), 1u);
  EXPECT_TRUE(town()->isOnStage());
  EXPECT_FALSE(sweeps().getHasMopResult());
}

TEST_F(Offline, ItsEndButtonStopsTheRun) {
  begin();
  skip(185);
  tapButton(window(), QNOfflineMopLayer::kEnd);
  skip(0.3);
  EXPECT_EQ(sent(CS_MSG_STOP_OFFLINE_MOP).size(), 1u);
  EXPECT_FALSE(window());
  EXPECT_FALSE(sweeps().getHasMopResult());
  ASSERT_TRUE(panel<QNKeepGuideLayer>());
  EXPECT_EQ(panel<QNKeepGuideLayer>()->getKeepId(), 102u) << "what it brought can be smelted";
  // Longer than the two intervals that were left, so a poll that outlived the stop would show up
  // in the count.
  skip(400);
  EXPECT_EQ(polls(), 1u);
}

TEST_F(Offline, ItsEndButtonAlsoStopsWhatTheServerHasEndedEarly) {
  begin();
  // The server says no time is left, though not one result has come. The player is free again, but
  // the end button still sends the stop, unlike after a run with all three results.
  receive(CS_MSG_OFFLINE_MOP_INFO, [](SvrMsgBody& body) { body.mutable_offlinemopinforsp()->set_moplefttime(0); });
  EXPECT_FALSE(town()->refuseDuringSweep());
  tapButton(window(), QNOfflineMopLayer::kEnd);
  skip(0.3);
  EXPECT_EQ(sent(CS_MSG_STOP_OFFLINE_MOP).size(), 1u);
  EXPECT_FALSE(sweeps().getHasMopResult());
}

TEST_F(Offline, GoesOnInAnotherTownAndClosesNothingOnceItIsOver) {
  begin();
  ASSERT_TRUE(QNSceneController::switchSceneById(12));
  ASSERT_TRUE(await([] { return town() && town()->isOnStage() && town()->getSceneId() == 12; }));
  // The results are kept in the model, so they outlive the town the run began in. 185 and 360
  // seconds make 545, just past the third sweep at 540.
  skip(185);
  EXPECT_EQ(polls(), 1u);
  EXPECT_EQ(sweeps().getRecords().size(), 1u);
  EXPECT_TRUE(town()->refuseDuringSweep());
  skip(360);
  EXPECT_EQ(sweeps().getRecords().size(), 3u);
  EXPECT_FALSE(town()->refuseDuringSweep());
  EXPECT_TRUE(sweeps().getHasMopResult()) << "the player hasn't seen it";
}

TEST_F(Offline, DoesNotBeginWhileAGirlIsEscorted) {
  enterAdvanced();
  // The escort must be under way before the sweep is tapped; the refusal then comes from the game
  // itself, with nothing sent.
  model->escortGirlData->escortGirlReq(QNEscortGirlData::getGirlIDByTableIndex(1));
  ASSERT_TRUE(await([this] { return model->escortGirlData->isEscorting(); }, 1));
  openCopies(11);
  tapCopy(11006002);
  tapButton(info(), QNCopyInfo::kSweepOffline);
  EXPECT_EQ(notice(), text("escorting_girl"));
  EXPECT_TRUE(sent(CS_MSG_START_OFFLINE_MOP).empty());
}

TEST_F(Offline, WhoIsAboutToLeaveIsLedToTheFurthestCopy) {
  enterAdvanced();
  town()->openSetup();
  skip(0.4);
  tapButton(panel<QNSetup>(), QNSetup::kAccountButton);
  skip(0.4);
  tapCaption(text("no"));
  skip(0.4);
  ASSERT_TRUE(info());
  EXPECT_TRUE(copy(12006002)) << "its chapter lies behind the dialog";
  tapButton(info(), QNCopyInfo::kSweepOffline);
  // The sweep offered is for 12006001, not for 12006002, which stands in the same list.
  EXPECT_EQ(sent(CS_MSG_START_OFFLINE_MOP).at(0).startofflinemoprqst().battleid(), 12006001);
}

TEST_F(Offline, StopsAtAFullBag) {
  begin(fillBag);
  // The first result is due at 180 seconds; 178 and up to 5 more take in that moment. A full bag
  // doesn't prevent the start, it ends the run there.
  skip(178);
  ASSERT_TRUE(await([] { return box(); }, 5));
  EXPECT_EQ(notice(), text("offlineMop_bagfull"));
  EXPECT_FALSE(sweeps().isSweeping());
}

TEST_F(Offline, AFullBagIsToldInTheTownAndLeadsToWhatItBrought) {
  begin();
  skip(185);
  closeWindow();
  town()->messageForOffline();
  // The bag fills up on the server after the first sweep, so the second interval ends the run. The
  // window then has one row, from before.
  server.change(fillBag);
  skip(180);
  EXPECT_EQ(notice(), text("offlineMop_bagfull"));
  answer(QNMessageBox::kOk);
  ASSERT_TRUE(window());
  EXPECT_EQ(rows(), 1u);
  EXPECT_FALSE(box()) << "it asked whether to stop what has stopped";
  closeWindow();

  town()->enterBag();
  receive(CS_MSG_OFFLINE_MOP_INFO, [](SvrMsgBody& body) { body.mutable_offlinemopinforsp()->set_isbagfull(1); });
  answer(QNMessageBox::kOk);
  EXPECT_FALSE(window()) << "the player is busy";
}

TEST_F(Offline, TheDaysFirstLoginLeadsToWhatTheNightBrought) {
  begin();
  skip(185);
  server.change([](practice::World& world) {
    fillBag(world);
    // Moving the time zone by a day makes this the first login of a new day, while the run ages by
    // just three minutes. Unlike sleep(), the two clock calls below take no step, so the old
    // session doesn't get to ask.
    world.timeZone += practice::kDay;
  });
  engine::clock::advance(180'000);
  server.pass(180'000);
  enterAgain();
  ASSERT_TRUE(panel<QNLoginAward>());
  EXPECT_EQ(notice(), text("offlineMop_bagfull"));
  answer(QNMessageBox::kOk);
  skip(0.4);
  ASSERT_TRUE(window());
  EXPECT_EQ(rows(), 1u);
  closeWindow();
  EXPECT_FALSE(window());
  EXPECT_TRUE(panel<QNLoginAward>());
}

TEST_F(Offline, ARefusedStartIsSilentAndTheRunBeforeItGoesOn) {
  begin();
  skip(185);
  server.answer(CS_MSG_START_OFFLINE_MOP, [](const CltMsg&, practice::World&, practice::Reply& reply) {
    // A battleid of -1 is the refusal. begin() has sent the first start, so the taps make 2 and 3.
    // After each one the earlier run must be on again, and the later 180 seconds still bring its
    // second result.
    reply.add().mutable_startofflinemoprsp()->set_battleid(-1);
  });
  for (const size_t requests : {2, 3}) {
    tapButton(window(), QNOfflineMopLayer::kAgain);
    ASSERT_EQ(sent(CS_MSG_START_OFFLINE_MOP).size(), requests);
    EXPECT_EQ(sent(CS_MSG_START_OFFLINE_MOP).back().startofflinemoprqst().battleid(), 11006002);
    EXPECT_FALSE(box());
    EXPECT_TRUE(await([this] { return sweeps().isSweeping(); }, 1));
    skip(4);
  }
  skip(180);
  EXPECT_EQ(rows(), 2u);
  // With no results at hand a refused start has nothing to go back to, so no query about a run may
  // follow.
  sweeps().setHasMopResult(false);
  forgetSent();
  receive(CS_MSG_START_OFFLINE_MOP, [](SvrMsgBody& body) { body.mutable_startofflinemoprsp()->set_battleid(-1); });
  EXPECT_TRUE(sent(CS_MSG_OFFLINE_MOP_INFO).empty()) << "there was none before it";
}

TEST_F(Offline, WhatEndedWhileThePhoneSleptIsSeenBeforeItIsPutAway) {
  begin();
  server.delay(1000);
  for (const int button : {QNOfflineMopLayer::kAgain, QNOfflineMopLayer::kEnd}) {
    // Ten minutes are more than the 540 seconds of a run, and answers are a second late, so the
    // tap comes before the game knows the results. That tap may only leave them on show; the
    // second one does what the button says. Round one thus adds a start, and round two expects 2.
    sleep(600'000);
    skip(0.5);
    tapButton(window(), button);
    skip(3);
    ASSERT_TRUE(window());
    EXPECT_EQ(rows(), 3u);
    EXPECT_EQ(sent(CS_MSG_START_OFFLINE_MOP).size(), button == QNOfflineMopLayer::kAgain ? 1u : 2u);
    EXPECT_TRUE(sent(CS_MSG_STOP_OFFLINE_MOP).empty());
    tapButton(window(), button);
    skip(3);
  }
  EXPECT_FALSE(window());
  EXPECT_FALSE(sweeps().getHasMopResult());
}

}  // namespace
