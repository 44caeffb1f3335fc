// What the instance manager keeps of copies, sweeps and the arena.

#include "BattleTest.h"
#include "module/role/data/QNListener.h"

namespace {

using Instances = BattleTest;

// Fills one award entry completely. The award list and the turned card are both built with it, so
// a test only has to name type, id and count.
void describe(SingleAwardItem& award, int type, uint32_t id, int count) {
  award.set_type(type);
  award.set_itemcfgid(id);
  award.set_count(count);
}

// Builds one arena answer. The plain number fields all get 1, while rank (17) and the high award
// state (3) get values of their own, so a getter that reads the wrong field is noticed. Lines and
// rivals are appended in the order given, so their index in the answer equals their place in the
// argument.
void describeArena(ChallengeInfo& info, const std::vector<std::string>& log, const std::vector<uint64_t>& rivals) {
  // The braces take pointers of a single type, so a setter with another parameter type can't join
  // this list and needs its own line below.
  for (const auto field :
       {&ChallengeInfo::set_money, &ChallengeInfo::set_gold, &ChallengeInfo::set_win, &ChallengeInfo::set_challengenum,
        &ChallengeInfo::set_clawardstatus, &ChallengeInfo::set_cmawardstatus, &ChallengeInfo::set_cfawardstatus,
        &ChallengeInfo::set_crankawardstatus, &ChallengeInfo::set_ranksnapshot, &ChallengeInfo::set_hasbuycount,
        &ChallengeInfo::set_allwincount, &ChallengeInfo::set_cwinawards, &ChallengeInfo::set_allwinawards}) {
    (info.*field)(1);
  }
  info.set_rank(17);
  info.set_chawardstatus(3);
  info.set_dawardtime(0);
  info.set_pvpboard("");
  for (const std::string& name : log) {
    ChallengeOne& line = *info.add_records();
    line.set_nick(name);
    // The test further down reads this 2 back as "0", so the value stored is not the text handed
    // out.
    line.set_bismyself(2);
    line.set_biswin(1);
    line.set_rank(5);
    line.set_time(0);
  }
  for (const uint64_t id : rivals) {
    RankOneInfo& rival = *info.add_targets();
    rival.set_uid(id);
    rival.set_nick("rival" + std::to_string(id));
    rival.set_rank(1);
    rival.set_level(30);
  }
}

// The request for copy 4 is still sent, which makes two, but it does not replace 11006005 as the
// current copy.
TEST_F(Instances, KnowsItsCopyAlsoAfterAnUnknownOne) {
  enterNew();
  server.ignore(CS_MSG_BATTLE_START);
  instances().EnterCopyScene(11006005);
  instances().EnterCopyScene(4);
  EXPECT_EQ(sent(CS_MSG_BATTLE_START).size(), 2u);
  EXPECT_EQ(instances().getCurrentCopyId(), 11006005u);
  EXPECT_EQ(instances().getCopyDescription(), "");
  EXPECT_EQ(instances().getRestInstance(), (std::vector<uint32_t>{1051, 1052, 1053}));
  // The index moves up by one for each finished copy and then stays: the fourth call still gives
  // 3, the number of rest instances listed above.
  for (const uint32_t index : {1, 2, 3, 3}) {
    instances().FinshOneCopy();
    EXPECT_EQ(instances().getBattleIndex(), index);
  }
  EXPECT_EQ(instances().getBattleBackGround(), "");
  EXPECT_EQ(instances().getPercentPosBySceneId(1052), (engine::Vec2{560, 340}));
  EXPECT_EQ(QNInstanceMgr::getMonsterFrameName(1053), "shandawang");
  EXPECT_EQ(QNInstanceMgr::getMonsterIdsByCopyId(11006005),
            (std::map<uint32_t, uint32_t>{{10002, 4}, {10009, 3}, {10015, 1}}));
  EXPECT_EQ(QNInstanceMgr::getComCopyAttr(11006005, COPY_TILI), "8");
  EXPECT_EQ(QNInstanceMgr::getCopyListAttr(11, COPY_LIST_NEXT), "12");
}

// Two answers arrive one after the other. The log lines are merged by place: "x" takes over place
// 0 from "a", and "d" is still found at place 3. The rivals are those of the newer answer, so
// place 1 holds 10.
TEST_F(Instances, KeepsTheArenaWithItsOlderLinesAndTellsItsAwards) {
  enterNew();
  server.ignore(CS_MSG_PVP_INFO);
  receive(CS_MSG_PVP_INFO, [](SvrMsgBody& body) {
    describeArena(*body.mutable_qrypvpinforsp(), {"a", "b", "c", "d"}, {1});
  });
  receive(CS_MSG_PVP_INFO, [](SvrMsgBody& body) { describeArena(*body.mutable_qrypvpinforsp(), {"x"}, {9, 10}); });
  // Asking uses the flag up. The first call says true for both answers together and the second
  // says false, so these two lines can't change places.
  EXPECT_TRUE(instances().isPVPUpdateNeeded());
  EXPECT_FALSE(instances().isPVPUpdateNeeded());
  EXPECT_EQ(instances().getPVPInfoAtrtibute(PVP_INFO_RANK), "17");
  EXPECT_EQ(instances().getPVPInfoAtrtibute(PVP_INFO_HIGH_AWARD_STATE), "3");
  EXPECT_EQ(instances().getPVPMsgAttribute(PVP_MSG_NAME, 0), "x");
  EXPECT_EQ(instances().getPVPMsgAttribute(PVP_MSG_NAME, 3), "d");
  EXPECT_EQ(instances().getPVPMsgAttribute(PVP_MSG_BY_ME, 0), "0");
  EXPECT_EQ(instances().getPVPRivaAttribute(RIVAL_ID, 1), "10");
  // Rival 1 came only with the first answer, so no name is found for it after the second.
  EXPECT_EQ(instances().getRivalAtribute(1, RIVAL_NAME), "");

  // Clears what was sent so far, so that the count at the end of the test covers just the requests
  // that follow the award list.
  forgetSent();
  receive(CS_MSG_PVP_AWARD_LIST, [](SvrMsgBody& body) {
    describe(*body.mutable_pvpcountawards()->add_items(), ITEM_TYPE_COPPER, 0, 100);
    describe(*body.mutable_pvpcountawards()->add_items(), ITEM_TYPE_PROPS, 2101, 3);
    // Each type serves as its own count, so the number in the text tells which entry it came from:
    // ITEM_TYPE_8 ends up as "经验+8".
    for (const int type : {ITEM_TYPE_YUELI, ITEM_TYPE_8, ITEM_TYPE_POTENTIAL, ITEM_TYPE_TILI}) {
      describe(*body.mutable_pvpcountawards()->add_items(), type, 0, type);
    }
  });
  // The pieces come in the order of the entries, with a comma between them and a full stop at the
  // end. Reading them empties the list, which is why the next call returns nothing.
  EXPECT_EQ(instances().getAwardCString(),
            (std::vector<std::string>{"领取成功", "，", "铜钱+100", "，", "精铁+3", "，", "阅历+6", "，", "经验+8",
                                      "，", "潜能+10", "，", "体力+11", "。"}));
  EXPECT_TRUE(instances().getAwardCString().empty());
  EXPECT_EQ(sent(CS_MSG_PVP_INFO).size(), 1u);
}

TEST_F(Instances, ASweepThatTakesItsTimeIsAskedForFollowedAndEnded) {
  enterNew();
  for (const int id : {CS_MSG_NORMAL_MOP, CS_MSG_MOP_SYNC, CS_MSG_MOP_END, CS_MSG_HIGH_MOP}) server.ignore(id);
  forgetSent();
  instances().NormalMop(11006002, 4);
  // The test puts no copy id into this answer, so the 11006002 expected below goes back to the
  // NormalMop() call.
  receive(CS_MSG_NORMAL_MOP);
  EXPECT_EQ(sent(CS_MSG_NORMAL_MOP).at(0).startmop().count(), 4);
  EXPECT_EQ(instances().MoppingCopyId(), 11006002u);
  instances().endMop();
  receive(CS_MSG_MOP_END);
  EXPECT_EQ(instances().MoppingCopyId(), 0u);
  instances().MopHighInstance(101);
  EXPECT_EQ(sent(CS_MSG_HIGH_MOP).at(0).starthighmop().copylistid(), 101);
  // Compares the whole list, so order and number both count. The test makes three calls but four
  // requests go out.
  EXPECT_EQ(sentIds(), (std::vector{1000, 1002, 1004, 1006}));
}

// Two answers overlap: the first brings sweeps 1 and 2, the second 2 and 3. Sweep 2 must not be
// kept twice, so three records remain, and the count of 3 is the one from the later answer.
TEST_F(Instances, AddsEachSweepOnce) {
  enterNew();
  QNListener listener;
  instances().addListener(&listener);
  instances().mopping();
  instances().initCountDown(365);
  for (const int first : {1, 2}) {
    receive(CS_MSG_MOP_RECORDS, [first](SvrMsgBody& body) {
      MopRecords& records = *body.mutable_moprecordinfo();
      records.set_utime(0);
      records.set_ufinishcount(static_cast<uint32_t>(first + 1));
      for (const int number : {first, first + 1}) {
        MopOneRecord& record = *records.add_mopuprecord();
        for (const auto field : {&MopOneRecord::set_battleid, &MopOneRecord::set_count, &MopOneRecord::set_exp,
                                 &MopOneRecord::set_gold, &MopOneRecord::set_yueli, &MopOneRecord::set_moptype}) {
          (record.*field)(number);
        }
      }
    });
  }
  EXPECT_EQ(instances().getMopRecords(MOP_NORMAL).size(), 3u);
  EXPECT_EQ(instances().getMopCount(), 3u);
  // The countdown was started with 365 seconds and reads 360, which is six full minutes.
  EXPECT_EQ(instances().getMopRestSec(), 360);
  EXPECT_TRUE(listener.isUpdate());
  // The listener lives on the stack of this test, so it has to be taken off before the function
  // returns and its address goes stale.
  instances().removeListener(&listener);
}

TEST_F(Instances, NamesAllExperienceThatDrops) {
  enterNew();
  QNBattleResult* result = QNBattleResult::create({{ITEM_TYPE_8, 0, 40}});
  town()->addChild(result);
  // The texts are looked for only once the result is complete, and the assertion ends the test if
  // that does not happen in time.
  ASSERT_TRUE(await([&] { return result->isComplete(); }, 10));
  EXPECT_TRUE(shows(result, "经验") && shows(result, "X40"));
}

TEST_F(Instances, TurnsACard) {
  enterNew();
  server.ignore(CS_MSG_BATTLE_ROLL);
  instances().ReqflipCard();
  EXPECT_EQ(sent(CS_MSG_BATTLE_ROLL).size(), 1u);
  // This answer is put together by hand and given straight to processRsp(), without the receive()
  // helper. The award getters below then read the single item it carries.
  SvrMsg card;
  card.mutable_msghead()->set_msgid(CS_MSG_BATTLE_ROLL);
  describe(*card.mutable_msgbody()->mutable_battlerollrsp()->mutable_items(), ITEM_TYPE_8, 0, 40);
  instances().processRsp(*engine::make<CCSvrMsg>(card));
  EXPECT_TRUE(instances().isAwardGot());
  EXPECT_EQ(instances().getAwardName(), "经验");
  EXPECT_EQ(instances().getAwardCount(), 40);
  EXPECT_EQ(instances().getAwardFramName(), "expIcon.png");
  EXPECT_EQ(QNInstanceMgr::getItemFrameName(1, 0), "xianling.png");
}

}  // namespace
