
/*
 * Plays the arena panel through its HUD button and its own buttons against a practice server, then
 * compares the texts that show and the messages that were sent. The tests begin with
 * enterAdvanced(), and those that need the panel go on to open(), which also clears the list of
 * sent messages so that later counts concern the test's own taps. The server's behaviour is bent
 * with delay(), ignore() or answer(), while tellArena() hands the client a made-up standing. Time
 * moves by skip(), so its seconds decide which answers have come before a check.
 */
#include "practice/server/handlers/Arena.h"
#include "ContestTest.h"
#include "Hub.h"
#include "module/battle/arena/ChallengeMsg.h"
#include "module/battle/arena/QNNewPvp.h"
#include "module/common/time/QNTime.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"

using namespace Quen::Msg;

namespace {

// arena() looks the panel up at every call, so the helpers go on working after a battle or a
// reopening has put another panel in its place.
class Arena : public ContestTest {
 protected:
  static QNNewPvp* arena() { return panel<QNNewPvp>(); }
  static std::string says(int tag) { return textOf(arena(), tag); }
  // A log line consists of several texts, so they are joined in the order of textsOf() before a
  // test compares the whole sentence.
  static std::string lineOf(const engine::Node* node) {
    std::string line;
    for (const std::string& part : textsOf(node)) line += part;
    return line;
  }

  // A failed ASSERT_TRUE leaves open() but not the test that called it. forgetSent() comes last
  // because it has to drop what was sent while the panel opened.
  void open() {
    tapHud(buttonTags::kArena);
    skip(0.7);
    ASSERT_TRUE(arena());
    forgetSent();
  }
  void tapAndWait(int button) {
    tapButton(arena(), button);
    skip(1.2);
  }

  // All is 0 but what `change` sets.
  void tellArena(const std::function<void(ChallengeInfo&)>& change) {
    // The braces below deduce one element type, so the setters in them must share a signature; the
    // two fields after the loop are set by themselves.
    ChallengeInfo info;
    for (const auto set :
         {&ChallengeInfo::set_money, &ChallengeInfo::set_gold, &ChallengeInfo::set_rank, &ChallengeInfo::set_win,
          &ChallengeInfo::set_challengenum, &ChallengeInfo::set_clawardstatus, &ChallengeInfo::set_cmawardstatus,
          &ChallengeInfo::set_chawardstatus, &ChallengeInfo::set_cfawardstatus, &ChallengeInfo::set_crankawardstatus,
          &ChallengeInfo::set_ranksnapshot, &ChallengeInfo::set_hasbuycount, &ChallengeInfo::set_allwincount,
          &ChallengeInfo::set_cwinawards, &ChallengeInfo::set_allwinawards}) {
      (info.*set)(0);
    }
    info.set_dawardtime(0);
    info.set_pvpboard("");
    // Runs after the zeros, so that what the test sets replaces them.
    change(info);
    receive(CS_MSG_PVP_INFO, [&info](SvrMsgBody& body) { *body.mutable_qrypvpinforsp() = info; });
    skip(1.1);
  }

  // One fight as the log tells it: byMe says who challenged, rank is the new rank or 0 if it
  // hasn't changed, and time is in seconds of the server's clock.
  struct Fight {
    const char* rival;
    bool byMe, won;
    int rank;
    uint32_t time;
  };
  static void addRecord(ChallengeInfo& info, const Fight& fight) {
    ChallengeOne& line = *info.add_records();
    line.set_nick(fight.rival);
    line.set_bismyself(fight.byMe);
    line.set_biswin(fight.won);
    line.set_rank(fight.rank);
    line.set_time(fight.time);
  }
};

TEST_F(Arena, AWinSwapsTheRanksAndEarnsEachAward) {
  enterAdvanced();
  open();
  ASSERT_EQ(says(QNNewPvp::kRank), "12");
  ASSERT_EQ(says(QNNewPvp::kFirstRivalName + 4), "莫问剑");
  // Nothing has been won yet, so this tap earns a refusal; the same button is among the awards
  // that are granted after the fight.
  tapAndWait(QNNewPvp::kStreakAward);
  EXPECT_EQ(readNotice(), text("PVP_NoGetAward"));

  tapButton(arena(), QNNewPvp::kFirstRival + 4);
  ASSERT_TRUE(awaitField());
  EXPECT_TRUE(shows(battle(), "莫问剑"));
  // The request for the challenge itself leads into the field. A separate CS_MSG_BATTLE_START
  // would ask for a second fight.
  EXPECT_EQ(sent(CS_MSG_PVP_START).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_BATTLE_CHG_SCENE).size(), 1u);
  EXPECT_TRUE(sent(CS_MSG_BATTLE_START).empty());
  ASSERT_TRUE(fightAndLeave());
  skip(1.2);
  // The rival stood at 11 and the player at 12, so the win swaps them, and the fight uses up one
  // of ten challenges.
  EXPECT_EQ(says(QNNewPvp::kRank), "11");
  EXPECT_EQ(says(QNNewPvp::kChallengesLeft), "9");
  EXPECT_EQ(lineOf(arena()->getChildByTag(QNNewPvp::kFirstLogLine + 2)), "刚刚，你挑战了莫问剑，你获胜了，排名升至11");

  const uint32_t before = copper();
  // What each button has to ask for: the award's type and its count. The order is that of the
  // taps, as the wishes are compared by index.
  const struct {
    int button, type, step;
  } awards[] = {{QNNewPvp::kBox, 1, 1}, {QNNewPvp::kStreakAward, 2, 1}, {QNNewPvp::kAllWinsAward, 3, 2}};
  forgetSent();
  for (const auto& award : awards) tapButton(arena(), award.button);  // one right after another
  // A second tap before the first is answered must add no request: four taps, three wishes. The
  // size is asserted first, so that the loop can't run past the table.
  tapButton(arena(), QNNewPvp::kAllWinsAward);
  const std::vector<CltMsgBody> wishes = sent(CS_MSG_PVP_AWARD_LIST);
  ASSERT_EQ(wishes.size(), std::size(awards));
  for (size_t i = 0; i < wishes.size(); ++i) {
    EXPECT_EQ(wishes[i].cltpvpaardsrqst().awardstype(), awards[i].type);
    EXPECT_EQ(wishes[i].cltpvpaardsrqst().count(), awards[i].step);
  }
  skip(1.2);
  // The answers come close together and share one notice. The full stop before the text shows that
  // this sentence follows another one.
  const std::string told = readNotice();
  EXPECT_NE(told.find("。" + text("PVP_AWARD_RECED")), std::string::npos) << told;
  // The three awards together bring 25,000 copper.
  EXPECT_EQ(copper(), before + 25'000);
  EXPECT_EQ(says(QNNewPvp::kAllWinsProgress), "3/10");
  tapButton(arena(), QNNewPvp::kBox);
  EXPECT_EQ(readNotice(), text("PVP_HasGetAward"));
}

TEST_F(Arena, AfterAFightNobodyIsShownUntilTheNewStandingHasCome) {
  enterAdvanced();
  open();
  const auto fight = [this] {
    tapButton(arena(), QNNewPvp::kFirstRival + 4);
    ASSERT_TRUE(fightAndLeave());
    forgetSent();
  };
  const auto rival = [] { return says(QNNewPvp::kFirstRivalName + 4); };
  // Taps for as long as no name shows, and none of these taps may send a challenge. The limit of
  // 25 ends the loop if the name stays away.
  const auto tapsInVain = [&] {
    for (int taps = 0; rival().empty(); ++taps) {
      ASSERT_LT(taps, 25);
      tapButton(arena(), QNNewPvp::kFirstRival + 4);
    }
    EXPECT_TRUE(sent(CS_MSG_PVP_START).empty());
    skip(0.4);
  };
  const std::string before = rival();
  // Late answers open the gap after the fight in which the old rivals are already gone and the new
  // ones haven't come.
  server.delay(1500);
  fight();
  EXPECT_EQ(rival(), "");
  EXPECT_FALSE(buttonOf(arena(), QNNewPvp::kFirstRival + 4)->getChildByTag(QNNewPvp::kHead));
  tapsInVain();
  // The win has moved the player up, so the last of the five places now holds somebody else.
  EXPECT_NE(rival(), before);

  server.delay(0);
  // Now the new standing stays away for good. The panel has to fall back on the old rivals after a
  // while, or no further challenge would be possible.
  server.ignore(CS_MSG_PVP_INFO);
  const std::string old = rival();
  fight();
  EXPECT_EQ(rival(), "");
  tapsInVain();
  EXPECT_EQ(rival(), old) << "nobody tells who stands there now";
  tapButton(arena(), QNNewPvp::kFirstRival + 4);
  EXPECT_EQ(sent(CS_MSG_PVP_START).size(), 1u);
}

TEST_F(Arena, TheTeacherPointsAtTheBoxAsSoonAsThePanelShows) {
  constexpr int kTeacher = 10004;
  enterAdvanced();
  // Set before open(), so that the panel finds the step already begun when it appears.
  model->newGuideModel->setStepIsBegin(283);  // by the tap on a rival
  open();
  EXPECT_TRUE(arena()->getChildByTag(kTeacher));
}

TEST_F(Arena, OneChallengeAtATimeButSilenceDoesNotLockIt) {
  enterAdvanced();
  open();
  server.ignore(CS_MSG_PVP_START);
  // The first tap sends the challenge and holds back the others. The tap after 14 seconds still
  // sends nothing, but the one a second later does: the lock lifts about 15 seconds after an
  // unanswered request.
  tapButton(arena(), QNNewPvp::kFirstRival);
  tapButton(arena(), QNNewPvp::kFirstRival + 1);
  skip(14);
  tapButton(arena(), QNNewPvp::kFirstRival + 1);
  EXPECT_EQ(sent(CS_MSG_PVP_START).size(), 1u);
  skip(1);
  tapButton(arena(), QNNewPvp::kFirstRival + 1);
  EXPECT_EQ(sent(CS_MSG_PVP_START).size(), 2u);
}

TEST_F(Arena, TheRankAwardComesOnceADayAndChallengesGetDearer) {
  enterAdvanced();
  open();
  // The gold in hand plus the amount written on the panel, which is what the player must own once
  // the award has been taken. The purchases below are counted from there.
  const uint32_t before = gold() + static_cast<uint32_t>(std::stoi(says(QNNewPvp::kGold)));
  tapAndWait(QNNewPvp::kRankAward);
  EXPECT_EQ(gold(), before);
  EXPECT_FALSE(buttonOf(arena(), QNNewPvp::kRankAward)->isShown());

  // Each purchase costs 10 more than the last: 10 + 20 + 30 = 60 gold, and 10 + 3 = 13 challenges.
  // The fourth tap is turned down without a request.
  for (const char* price : {"花费10元宝", "花费20元宝", "花费30元宝"}) {
    tapButton(arena(), QNNewPvp::kBuy);
    EXPECT_NE(notice().find(price), std::string::npos) << notice();
    answer(QNMessageBox::kYes);
    skip(1);
  }
  EXPECT_EQ(gold(), before - 60);
  EXPECT_EQ(says(QNNewPvp::kChallengesLeft), "13");
  tapButton(arena(), QNNewPvp::kBuy);
  EXPECT_EQ(readNotice(), text("buy_pvp_count"));
  EXPECT_EQ(sent(CS_MSG_PVP_COUNT).size(), 3u);

  // With challenges left, the panel asks before it closes; with none left it closes at once, as
  // another test here shows.
  tapButton(arena(), QNNewPvp::kClose);
  answer(QNMessageBox::kYes);
  skip(0.3);
  EXPECT_FALSE(arena());
}

TEST_F(Arena, ABoughtChallengeCountsBeforeTheStandingIsTold) {
  enterAdvanced();
  open();
  // Refused from here on, after open() has brought the first standing. The count of 11 and the
  // price of 20 must therefore follow from the purchase alone.
  server.answer(CS_MSG_PVP_INFO, [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x100A); });
  tapButton(arena(), QNNewPvp::kBuy);
  answer(QNMessageBox::kYes);
  skip(1.2);
  EXPECT_EQ(says(QNNewPvp::kChallengesLeft), "11");
  // Takes away any notice of the refusal, which notice() would otherwise read instead of the
  // question about the price.
  readNotice();
  tapButton(arena(), QNNewPvp::kBuy);
  EXPECT_NE(notice().find("花费20元宝"), std::string::npos) << notice();
}

TEST_F(Arena, SellsNoChallengeWhosePriceIsNotKnown) {
  // Comes before enterAdvanced(), so that no standing arrives at all and the panel can't know how
  // many challenges were bought.
  server.ignore(CS_MSG_PVP_INFO);
  enterAdvanced();
  open();
  skip(4);
  forgetSent();
  for (int taps = 0; taps < 2; ++taps) tapButton(arena(), QNNewPvp::kBuy);
  EXPECT_FALSE(box());
  EXPECT_EQ(sent(CS_MSG_PVP_INFO).size(), 1u) << "it is asked for instead";
  // One purchase so far makes the next one the second, at 20 gold.
  tellArena([](ChallengeInfo& info) { info.set_hasbuycount(1); });
  tapButton(arena(), QNNewPvp::kBuy);
  EXPECT_NE(notice().find("花费20元宝"), std::string::npos) << notice();
}

TEST_F(Arena, ARankThatHasMovedIsToldAfterHalfAnHour) {
  enterAdvanced();
  server.ignore(CS_MSG_PVP_INFO);
  // Tells the given fights, in this order, and returns the reminder that they bring up, or null.
  // The panel needn't be open for it.
  const auto tellFights = [this](const std::vector<Fight>& fights) {
    tellArena([&fights](ChallengeInfo& info) {
      for (const Fight& fight : fights) addRecord(info, fight);
    });
    return panel<QNKeepGuideLayer>();
  };
  const Fight before{"甲", false, false, 12, 100}, now{"乙", true, true, 11, 200};
  EXPECT_FALSE(tellFights({before, now}));
  // Even with the flag set by hand, neither list brings the reminder: one holds a single fight
  // with no earlier rank beside it, the other has the older fight last.
  for (const std::vector<Fight>& fights : {std::vector{now}, {now, before}}) {
    guides().setPublicBoolParam(true, QNNewGuideModel::kArenaRank);
    EXPECT_FALSE(tellFights(fights));
  }
  forgetSent();
  // 1830 seconds are half an hour and 30 seconds. By then the client has asked for the standing by
  // itself, and the same two fights that were passed over above bring the reminder.
  skip(1830);
  EXPECT_FALSE(sent(CS_MSG_PVP_INFO).empty());
  const QNKeepGuideLayer* reminder = tellFights({before, now});
  ASSERT_TRUE(reminder);
  EXPECT_EQ(reminder->getKeepId(), 105u);
  tapButton(reminder, QNKeepGuideLayer::kGo);
  EXPECT_TRUE(arena());
}

TEST_F(Arena, WithoutChallengesRivalsOrStepsNothingIsSent) {
  enterAdvanced();
  open();
  tellArena([](ChallengeInfo& info) {
    RankOneInfo& rival = *info.add_targets();
    rival.set_uid(5);
    rival.set_nick("甲");
    rival.set_rank(1);
    rival.set_level(9);
    rival.set_job(1);
    rival.set_sex(1);
    // Twelve wins exceed the ten that the panel asks for, yet with cwinawards at 4 the tap on the
    // streak award must send nothing.
    info.set_win(12);
    info.set_cwinawards(4);
    info.set_pvpboard("no mark");
  });
  EXPECT_FALSE(shows(arena(), "no mark"));
  // The texts are joined so that one comparison covers both: if either place shows anything, the
  // result isn't empty.
  EXPECT_EQ(says(QNNewPvp::kFirstRivalRank - 1) + says(QNNewPvp::kFirstRivalName + 1), "");
  EXPECT_FALSE(buttonOf(arena(), QNNewPvp::kFirstRival + 1)->getChildByTag(QNNewPvp::kHead));
  tapButton(arena(), QNNewPvp::kFirstRival + 1);
  EXPECT_FALSE(box());
  tapButton(arena(), QNNewPvp::kFirstRival);
  EXPECT_EQ(readNotice(), text("no_challenge_time"));
  EXPECT_EQ(says(QNNewPvp::kStreakProgress), "12/10");
  tapButton(arena(), QNNewPvp::kStreakAward);
  EXPECT_EQ(readNotice(), text("PVP_NoGetAward"));
  EXPECT_EQ(sent(CS_MSG_PVP_START).size() + sent(CS_MSG_PVP_AWARD_LIST).size(), 0u);
  tapButton(arena(), QNNewPvp::kClose);
  skip(0.3);
  EXPECT_FALSE(arena()) << "without a question";
}

TEST_F(Arena, AnAgreedChallengeIsFoughtOnlyFromThePanelThatAskedForIt) {
  enterAdvanced();
  // This answer comes while no arena panel is open. It must not be kept and turn into a fight once
  // the panel opens, even after another battle has come and gone.
  receive(CS_MSG_PVP_START);
  startBattle(11006002);
  ASSERT_TRUE(awaitField());
  battle()->endBattle();
  ASSERT_TRUE(await([] { return town() && town()->isOnStage(); }));
  open();
  skip(1.2);
  EXPECT_FALSE(battle());

  // The second enterPVP() follows before the first answer has led to a battle, and the fight isn't
  // carried over. The next answer has no reopening after it and is fought.
  town()->enterPVP();
  receive(CS_MSG_PVP_START);
  town()->enterPVP();
  EXPECT_FALSE(await([] { return battle() != nullptr; }, 2));
  receive(CS_MSG_PVP_START);
  EXPECT_TRUE(await([] { return battle() != nullptr; }, 2));
}

TEST_F(Arena, WhatHasBeenBoughtOrTakenRestsUntilTheNewestStandingShowsAndNothingElse) {
  enterAdvanced();
  open();
  server.delay(1500);
  tapButton(arena(), QNNewPvp::kBuy);
  answer(QNMessageBox::kYes);
  // The standing is asked for again once the purchase has been granted; with the delay it is still
  // on its way when the loop begins.
  ASSERT_TRUE(await([this] { return !sent(CS_MSG_PVP_INFO).empty(); }));
  for (int taps = 0; says(QNNewPvp::kChallengesLeft) == "10"; ++taps) {
    ASSERT_LT(taps, 30);
    // Even rounds tap the rank award, odd ones the purchase. The first award tap sends its request
    // and the others nothing, and no purchase question opens while the old count of 10 shows. The
    // waits add up to 3.6 seconds at most.
    tap(buttonOf(arena(), taps % 2 ? QNNewPvp::kBuy : QNNewPvp::kRankAward));
    skip(0.12);
    EXPECT_FALSE(box());
  }
  EXPECT_EQ(sent(CS_MSG_PVP_RANK_AWARD).size(), 1u);
  EXPECT_EQ(says(QNNewPvp::kChallengesLeft), "11");
  // A challenge isn't held back by a purchase or an award.
  tapButton(arena(), QNNewPvp::kFirstRival);
  EXPECT_EQ(sent(CS_MSG_PVP_START).size(), 1u);
}

TEST_F(Arena, ShowsItsNewestFightsInTheServersOrder) {
  enterAdvanced();
  open();
  tellArena([](ChallengeInfo& info) {
    uint32_t time = 0;
    for (const char* rival : {"甲", "乙", "丙", "丁", "戊"}) addRecord(info, {rival, true, true, 0, ++time});
  });
  const auto expectRivals = [](std::initializer_list<const char*> rivals) {
    int tag = QNNewPvp::kFirstLogLine;
    for (const char* rival : rivals) EXPECT_TRUE(shows(arena()->getChildByTag(tag++), rival)) << rival;
  };
  // Of the times 1 to 5, the three latest stay, with the newest at the bottom.
  expectRivals({"丙", "丁", "戊"});
  tellArena([](ChallengeInfo& info) {  // the server has forgotten the older ones
    // Starts at 3 so that the two fights get times 4 and 5 again and are recognised as those
    // already shown. The one the server no longer names keeps a line after them.
    uint32_t time = 3;
    for (const char* rival : {"丁", "戊"}) addRecord(info, {rival, true, true, 0, ++time});
  });
  expectRivals({"丁", "戊", "丙"});
  tellArena([](ChallengeInfo& info) { addRecord(info, {"戊", true, true, 0, 5}); });
  EXPECT_EQ(findAll<ChallengeMsg>(arena()).size(), 2u) << "none stands there twice";
}

TEST_F(Arena, ARefusedChallengeBringsTheRivalsOfNow) {
  enterAdvanced();
  open();
  server.answer(CS_MSG_PVP_START, [](const CltMsg&, practice::World& world, practice::Reply& reply) {
    // The ladder changes before the refusal goes out, so the standing that is asked for next has
    // another rival in the third place.
    std::vector<uint64_t>& ladder = practice::arenaLadder(world);
    std::swap(ladder[0], ladder[8]);
    reply.refuse(ERROR_BATTLE_2001);
  });
  server.delay(500);
  const std::string rival = says(QNNewPvp::kFirstRivalName + 2);
  for (int taps = 0; taps < 2; ++taps) tapButton(arena(), QNNewPvp::kFirstRival + 2);
  ASSERT_TRUE(await([this] { return !sent(CS_MSG_PVP_INFO).empty(); }));
  EXPECT_EQ(readNotice(), model->getTextByErrorCode(ERROR_BATTLE_2001));
  // The new standing is still under way here, and a challenge would go to somebody who may no
  // longer stand there.
  tapButton(arena(), QNNewPvp::kFirstRival + 2);
  EXPECT_EQ(sent(CS_MSG_PVP_START).size(), 1u) << "what shows is out of date";
  skip(2);
  EXPECT_NE(says(QNNewPvp::kFirstRivalName + 2), rival);
  tapButton(arena(), QNNewPvp::kFirstRival + 2);
  EXPECT_EQ(sent(CS_MSG_PVP_START).size(), 2u);
}

TEST_F(Arena, LinesOfTheLog) {
  enterAdvanced();
  // Two minutes still count as just now, three are told in minutes. Larger units are rounded down:
  // 61 minutes make 1 hour, and 2900 minutes, a little over 48 hours, make 2 days. Rank 0 reads as
  // unchanged.
  const struct {
    int minutes;
    bool byMe, won;
    int rank;
    const char* line;
  } cases[] = {
      {2, true, false, 0, "刚刚，你挑战了甲，你落败了，排名不变"},
      {3, false, false, 7, "3分钟前甲挑战了你，你落败了，排名降至7"},
      {61, false, true, 0, "1小时前甲挑战了你，你获胜了，排名不变"},
      {2900, true, true, 2, "2天前，你挑战了甲，你获胜了，排名升至2"},
  };
  for (const auto& each : cases) {
    ChallengeOne one;
    one.set_nick("甲");
    one.set_bismyself(each.byMe);
    one.set_biswin(each.won);
    one.set_rank(each.rank);
    one.set_time(static_cast<uint32_t>(QNTime::getServerTime() - each.minutes * 60));
    EXPECT_EQ(lineOf(ChallengeMsg::create(PVPChallengeOne(one))), each.line);
  }
}

}  // namespace
