// From the start of a battle to the way back into the town.

#include <map>

#include "BattleTest.h"
#include "Hub.h"
#include "QNMessageBox.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/model/QNSocketController.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Field.h"
#include "practice/server/Player.h"
#include "practice/server/handlers/Tasks.h"

namespace {

class Flow : public BattleTest {
 protected:
  // What was sent for battles, with rounds that follow each other as one.
  std::vector<int> battleRequests() {
    // Other messages are dropped before the comparison, so rounds with something else between them
    // still count as one run: 202, 284, a chat message, 284 becomes 202, 284.
    std::vector<int> ids;
    for (const int id : sentIds()) {
      const bool repeats = id == CS_MSG_UNIT_BATTLE_START && !ids.empty() && ids.back() == id;
      if (((id >= 201 && id <= 207) || id == CS_MSG_UNIT_BATTLE_START) && !repeats) ids.push_back(id);
    }
    return ids;
  }

  // One wolf in the copy 11006002, one fox in 11006005.
  void tellFightsApart() {
    // The two fights differ in their foes, so a unit's id tells whose line-up has reached the
    // field: 70001 is the wolf, 70004 the fox. The choice goes by the copy named in the request.
    server.answer(CS_MSG_BATTLE_START, [](const CltMsg& request, practice::World& world, practice::Reply& reply) {
      const bool hasFox = request.msgbody().battleid().battleid() == 11006005;
      const practice::Party foes{hasFox ? practice::monsterAt(10005, 4) : practice::monsterAt(10002, 1)};
      practice::beginBattle(world, reply, {.scenes = {foes}, .ended = {}});
    });
  }
};

TEST_F(Flow, ACopyOfThreeScenesIsFoughtToItsAwardsAndAgain) {
  // The 16 tili pay for two fights but not for a third, which the last part of the test needs.
  enterNew([](practice::World& world) {
    world.role().set_maxcopyid(11006004);
    world.role().set_wash(100'000);
    world.role().set_tili(16);
    practice::TaskBook& book = world.ofRole<practice::TaskBook>();
    book.storyDone = 9;
    book.taken.emplace_back().set_taskid(101100601);
    book.taken.back().set_status(TASK_STATUS_ACCEPTED);
  });
  startBattle(11006005);
  // Holds the textures themselves and not just their addresses. If a scene's background were
  // freed, the next one could be created at the same address, and three scenes would be counted as
  // fewer.
  std::map<const engine::Texture*, engine::Ptr<engine::Texture>> backgrounds;
  const auto isOver = [] { return panel<QNBattleResult>() && panel<QNBattleResult>()->isComplete(); };
  bool endsWithTalk = false;
  ASSERT_TRUE(fightUntil([&] {
    engine::Texture* background =
        battle() ? battle()->getChild<engine::Sprite>(Battle::kBackground)->getTexture() : nullptr;
    if (background) backgrounds[background] = background;
    endsWithTalk |= background && shows(battle()->getChildByTag(Battle::kTalk), "刻着和我玉佩一样的花纹");
    return isOver();
  }));
  EXPECT_EQ(backgrounds.size(), 3u);
  EXPECT_TRUE(endsWithTalk);
  // The start, 201, goes out once for the fight; then each scene has one request for its line-up,
  // 202, and one run of rounds, 284.
  EXPECT_EQ(battleRequests(), (std::vector{201, 202, 284, 202, 284, 202, 284}));
  EXPECT_EQ(sent(CS_MSG_BATTLE_START)[0].battleid().battleid(), 11006005);
  for (const char* words : {"+900", "600", "精铁", "X5", "聚灵丹"})
    EXPECT_TRUE(shows(panel<QNBattleResult>(), words)) << words;
  EXPECT_EQ(ownRole::number(ROLE_LEVEL), 3u);
  EXPECT_GE(log.heard("qnRoleUpGrade"), 1u);

  forgetSent();
  tapButton(panel<QNBattleResult>(), QNBattleResult::kAgain);
  ASSERT_TRUE(await([] { return panel<QNLoading>(); }));
  ASSERT_TRUE(fightUntil([&] {
    EXPECT_FALSE(has(Battle::kTalk)) << "its story has been told";
    return isOver();
  }));
  // Fighting again first leaves the won battle with 207, then goes through the same requests as
  // the first time.
  EXPECT_EQ(battleRequests(), (std::vector{207, 201, 202, 284, 202, 284, 202, 284}));

  forgetSent();
  tapButton(panel<QNBattleResult>(), QNBattleResult::kAgain);
  run(0.3);
  EXPECT_TRUE(shows(panel<QNBattleResult>(), text("Mop_TiliNotEnough")));
  EXPECT_TRUE(leaveBattle());
  // The third try is turned down in the panel itself: no 201 went out, and the 207 is the one
  // battle request of this part.
  EXPECT_EQ(battleRequests(), std::vector{207});
  EXPECT_EQ(model->packageModel->getItemNumById(3111), 2u);
}

TEST_F(Flow, EachTypeStartsAndEndsInItsOwnWay) {
  enum Ending { kPanel, kBanner, kNothing };
  struct Case {
    EBattleType type;
    int start;  // 0: none
    bool canLeave;
    Ending won, lost;
    // How many 207 have already gone out while the panel or banner still stands. Where nothing is
    // shown at the end, leaving adds one more.
    size_t earlyExits;
  };
  const Case cases[] = {
      {BATTLE_COPY, 201, true, kPanel, kBanner, 0},
      {BATTLE_DIALOG, 201, true, kBanner, kBanner, 1},
      {BATTLE_PVP, 0, true, kBanner, kBanner, 0},
      {BATTLE_TOWER, 261, true, kPanel, kBanner, 1},
      {BATTLE_WORLD_BOSS, 271, false, kBanner, kNothing, 1},
      {BATTLE_MULTI_COPY, 2904, false, kBanner, kBanner, 1},
  };
  enterAdvanced();
  // The server stays silent on these, so that nothing but the test moves the battle on: it tells
  // the line-up, the last round and the result itself.
  for (const int id : {201, 261, 271, 2904, 284}) server.ignore(id);
  // Both numbers come back in the requests checked below: the floor as it is, 7, and the target 0
  // as boss 1, because bosses are counted from one there.
  instances().setSkyBattleIndex(7);
  instances().setTargetIndex(0);
  for (const Case& one : cases) {
    for (const bool wins : {true, false}) {
      SCOPED_TRACE(testing::Message() << "type " << one.type << (wins ? ", won" : ", lost"));
      server.act([](practice::World& world, practice::Reply& reply) {
        practice::beginBattle(world, reply, {.scenes = {{practice::monsterAt(10002)}}, .ended = {}});
      });
      forgetSent();
      startBattle(11006002, one.type);
      // A type without a start request of its own begins with the one for the line-up, 202.
      EXPECT_EQ(sentIds().front(), one.start ? one.start : 202);
      if (one.type == BATTLE_TOWER) {
        EXPECT_EQ(sent(261).at(0).towerfloor(), 7u);
      }
      if (one.type == BATTLE_WORLD_BOSS) {
        EXPECT_EQ(sent(271).at(0).bossbattlestart().bossindex(), 1u);
      }
      ASSERT_TRUE(await([&] { return roundsAsked() == 1; }));
      EXPECT_EQ(has(Battle::kLeave), one.canLeave);

      // The round has to end the scene before the result comes, as in a real fight.
      PushBattleRound last = roundOf(kRole, 0);
      last.set_sceneend(1);
      push(last);
      pushResult(wins ? 1 : 2);
      skip(0.8);
      const Ending ending = panel<QNBattleResult>() ? kPanel : panel<QNBattleResultWinOrFail>() ? kBanner : kNothing;
      EXPECT_EQ(ending, wins ? one.won : one.lost);
      // The comparison adds 1 where no panel or banner came up: for a lost fight with the world
      // boss that makes 1 + 1 = 2.
      EXPECT_EQ(sent(207).size(), one.earlyExits + (ending == kNothing));
      EXPECT_FALSE(has(Battle::kLeave));
      if (ending != kNothing) {
        ASSERT_TRUE(fightToEnd());
      }
      EXPECT_EQ(leaveBattle(), wins);
      EXPECT_EQ(instances().getBattleType(), BATTLE_COPY);
    }
  }
}

TEST_F(Flow, BigSkillsGoOutInTheReverseOrderOfTheTaps) {
  enterSilentField();
  const std::vector<QNBattleUnit*> heads = findAll<QNBattleUnit>(battle());
  ASSERT_EQ(heads.size(), 4u);
  EXPECT_EQ(battle()->getChildByTag(Battle::kBar)->getPosition().x, 690);
  PushBattleRound furious = roundOf(kRole, 0);
  // Three heads are full at 100. The fourth is one short at 99, so its tap below must order
  // nothing.
  for (size_t i = 0; i < 4; ++i) tellRage(furious, heads[i]->getUnitId(), i < 3 ? 100 : 99);
  ASSERT_TRUE(play(furious));
  // Head 1 is tapped twice but may stand in the order once. What goes out is 2, 1, 0, the latest
  // tap first, and head 0 is the role's own.
  for (const size_t i : {0, 1, 1, 2, 3}) tapButton(heads[i]);
  EXPECT_EQ(roundsAsked(), 2u) << "they wait for the round that was asked for";

  ASSERT_TRUE(play(roundOf(kRole, 0)));
  const CltMsgBody order = sent(CS_MSG_UNIT_BATTLE_START).back();
  const auto& ids = order.unitbattlestartrqst().unitid();
  EXPECT_EQ(std::vector(ids.begin(), ids.end()), (std::vector{heads[2]->getUnitId(), heads[1]->getUnitId(), kRole}));
  for (const QNBattleUnit* head : heads) EXPECT_EQ(head->getState(), QNBattleUnit::State::Charging);
  // A request without an order carries no body at all, which tells it from one with an empty list.
  EXPECT_FALSE(sent(CS_MSG_UNIT_BATTLE_START).front().has_unitbattlestartrqst());
}

TEST_F(Flow, ARefusedOrderDoesntStopTheFight) {
  enterSilentField();
  const std::vector<QNBattleUnit*> heads = findAll<QNBattleUnit>(battle());
  PushBattleRound furious = roundOf(kRole, 0);
  for (const QNBattleUnit* head : heads) tellRage(furious, head->getUnitId(), 100);
  ASSERT_TRUE(play(furious));
  tapButton(heads[0]);
  server.answer(CS_MSG_UNIT_BATTLE_START,
                [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x100A); });
  // Half a second between the order and its refusal leaves room for the tap on the second head, so
  // that this one arrives while the first order is still undecided.
  server.delay(500);
  ASSERT_TRUE(play(roundOf(kRole, 0)));
  tapButton(heads[1]);  // it waits for the next round, whatever becomes of the first order
  skip(4);

  const std::vector<CltMsgBody> asked = sent(CS_MSG_UNIT_BATTLE_START);
  // The four are the one on entering, the one after the furious round, the refused order, and its
  // repetition. The repetition goes out without the refused order and without the new one, which
  // follows in the fifth.
  ASSERT_EQ(asked.size(), 4u) << "once more at once";
  EXPECT_EQ(asked[2].unitbattlestartrqst().unitid(0), kRole);
  EXPECT_FALSE(asked[3].has_unitbattlestartrqst());
  ASSERT_TRUE(play(roundOf(kRole, 0)));
  EXPECT_EQ(sent(CS_MSG_UNIT_BATTLE_START)[4].unitbattlestartrqst().unitid(0), heads[1]->getUnitId());
}

TEST_F(Flow, ARefusedRoundIsAskedForAgainUntilTheTimeOutWhichALateOneTakesAway) {
  enterSilentField();
  server.answer(CS_MSG_UNIT_BATTLE_START,
                [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x100A); });
  ASSERT_TRUE(play(roundOf(kRole, 0)));
  // A refused round isn't asked for again at once: after 4 seconds the count is still 2, after 6
  // it is 3.
  skip(4);
  EXPECT_EQ(roundsAsked(), 2u);
  skip(2);
  EXPECT_EQ(roundsAsked(), 3u);
  // 4 + 2 + 12 = 18 seconds after the last round there is no box yet, at 21 there is one. The
  // repeated requests and their refusals therefore don't begin the wait anew.
  skip(12);
  EXPECT_FALSE(has(Battle::kTimeOutBox));
  skip(3);
  EXPECT_TRUE(has(Battle::kTimeOutBox)) << "also where a button leads out";
  const size_t asked = roundsAsked();
  // With the box up the asking stops, and the count must stand still for as long as two more
  // repetitions would take.
  skip(12);
  EXPECT_EQ(roundsAsked(), asked);
  EXPECT_EQ(findAll<QNMessageBox>(battle()).size(), 1u) << "no refusal covers it";

  // From here on there is no refusal but silence. The client then waits without repeating its
  // request, so the count grows by just the one that followed the late round, and the box comes
  // between 19 and 21 seconds.
  server.ignore(CS_MSG_UNIT_BATTLE_START);
  ASSERT_TRUE(play(roundOf(kRole, 0)));
  EXPECT_FALSE(has(Battle::kTimeOutBox));
  skip(19);
  EXPECT_EQ(roundsAsked(), asked + 1) << "silence may still be followed by the round";
  EXPECT_FALSE(has(Battle::kTimeOutBox));
  skip(2);
  EXPECT_TRUE(has(Battle::kTimeOutBox));
  pushResult(1);
  step();
  EXPECT_FALSE(has(Battle::kTimeOutBox)) << "nor does it hide how the fight has ended";
  skip(1);
  EXPECT_TRUE(panel<QNBattleResultWinOrFail>());
}

// The head is the second one, a pet's. First its light has to follow the rage up and down, then
// the pet dies while an order for it is waiting.
TEST_F(Flow, AHeadGoesOutWithItsRageAndWithItsUnit) {
  enterSilentField();
  QNBattleUnit* head = findAll<QNBattleUnit>(battle())[1];
  const uint64_t pet = head->getUnitId();
  const auto isLit = [head] {
    return head->getChild<QNMenu>(QNBattleUnit::kButton)->getQNMenuItem()->getChildByTag(QNBattleUnit::kLit) != nullptr;
  };
  // The light must go out at 99 and come back at 100. The last value leaves the head ready for the
  // tap further down.
  for (const uint32_t rage : {100, 99, 100}) {
    PushBattleRound round = roundOf(kRole, 0);
    tellRage(round, pet, rage);
    ASSERT_TRUE(play(round));
    skip(2);
    EXPECT_EQ(isLit(), rage == 100);
    EXPECT_EQ(head->getState() == QNBattleUnit::State::Ready, rage == 100);
  }

  PushBattleRound deadly = roundOf(kWolf, 91001);
  hit(deadly, pet, -9999, kDead);
  // Pushed and not played, because play would wait until the pet has fallen. After a single step
  // the blow hasn't landed yet, so the tap is still accepted and the order is queued.
  push(deadly);
  step();
  tapButton(head);
  EXPECT_FALSE(unit(pet)->isDead());
  EXPECT_EQ(head->getState(), QNBattleUnit::State::Queued);
  // One request on entering, three for the rounds of rage and one after the deadly round make 5.
  ASSERT_TRUE(await([&] { return roundsAsked() == 5; }, 6));
  PushBattleRound next = roundOf(kRole, 0);
  tellRage(next, pet, 100);  // the server may go on counting it
  ASSERT_TRUE(play(next));
  skip(2);
  EXPECT_FALSE(isLit());
  tapButton(head);
  ASSERT_TRUE(play(roundOf(kRole, 0)));
  // The queued order must have been dropped with the pet, and the tap on the dead pet's head must
  // have added none, so not one request carries an order.
  for (const CltMsgBody& request : sent(CS_MSG_UNIT_BATTLE_START)) EXPECT_FALSE(request.has_unitbattlestartrqst());
}

TEST_F(Flow, TheFirstCopyTeachesTheBigSkillEachTimeTheRageIsFull) {
  for (const EBattleType type : {BATTLE_COPY, BATTLE_DIALOG}) {
    SCOPED_TRACE(type);
    enterNew();
    startBattle(QNInstanceMgr::kGuidedCopy, type);
    for (int time = 0; time < 2; ++time) {
      ASSERT_TRUE(fightUntil([] { return has(Battle::kGuide); })) << time;
      // Counting from zero here makes the next two checks plain: 0 while the guide stands, and 1
      // as soon as the head is tapped.
      forgetSent();
      skip(3);
      EXPECT_EQ(roundsAsked(), 0u) << "the battle waits for the tap";
      tapButton(panel<QNBattleUnit>());
      // The tap itself sends the request that was held back, with the order already in it, so no
      // time has to pass in between.
      ASSERT_EQ(roundsAsked(), 1u);
      EXPECT_EQ(sent(CS_MSG_UNIT_BATTLE_START)[0].unitbattlestartrqst().unitid(0), model->getRoleId());
      EXPECT_FALSE(has(Battle::kGuide));
    }
    EXPECT_TRUE(fightAndLeave());
  }
}

// A lost fight ends without the words. A won one has them both for a newcomer and for a role that
// has won this copy before.
TEST_F(Flow, TheFirstCopyEndsWithItsWordsWheneverItIsWon) {
  const struct {
    uint32_t furthestWon;
    int winner;
    bool ends;
  } cases[] = {{0, 2, false}, {0, 1, true}, {11006002, 1, true}};
  for (const auto& one : cases) {
    SCOPED_TRACE(testing::Message() << "won by " << one.winner << " after " << one.furthestWon);
    enterNew([&](practice::World& world) { world.role().set_maxcopyid(one.furthestWon); });
    server.ignore(CS_MSG_UNIT_BATTLE_START);
    startBattle(QNInstanceMgr::kGuidedCopy);
    ASSERT_TRUE(await([&] { return roundsAsked() == 1; }));
    // The test ends the fight itself in one round, so that the winner can be chosen.
    PushBattleRound last = roundOf(kRole, 0);
    last.set_sceneend(1);
    push(last);
    pushResult(one.winner);
    skip(0.8);
    EXPECT_EQ(shows(battle()->getChildByTag(Battle::kTalk), "原来我也会法术"), one.ends);
  }
}

TEST_F(Flow, ALostConnectionIsToldWhileARoundIsAwaited) {
  enterSilentField();
  skip(5);
  EXPECT_FALSE(box());
  // The socket notices this in real time and not in the test's own, so the loop below yields to
  // the other threads until it has. The step afterwards gives the client one frame to tell the
  // player.
  server.hangUp();
  while (model->socketController->isConnected()) std::this_thread::yield();
  step();
  EXPECT_EQ(notice(), text("disconnected"));
}

// The arrow shows that the scene is over while the result is still missing. It may go when a
// result comes, but not for a message whose body was left out.
TEST_F(Flow, AResultThatComesLateTakesTheArrowAway) {
  enterSilentField();
  PushBattleRound last = roundOf(kRole, 0);
  last.set_sceneend(1);
  push(last);
  ASSERT_TRUE(await([] { return has(Battle::kArrow); }, 1));
  receive(CS_MSG_BATTLE_RESULT);
  EXPECT_TRUE(has(Battle::kArrow)) << "one without its body is none";
  pushResult(1);
  EXPECT_FALSE(has(Battle::kArrow));
  EXPECT_TRUE(leaveBattle());
}

TEST_F(Flow, ALineUpThatTheTownReceivesIsNotLostButAnOldOneIs) {
  enterAdvanced();
  // With this request ignored, the line-ups pushed by the test are the only ones that can reach
  // the field.
  server.ignore(CS_MSG_BATTLE_CHG_SCENE);
  const auto tell = [](uint32_t monster) {
    return [monster](SvrMsgBody& body) {
      *body.mutable_battlesyns() = practice::Field({}, {practice::monsterAt(monster)}).getLineUp();
    };
  };
  // This one comes before the battle has been started and belongs to no fight, so the field has to
  // stay empty after 1.5 seconds.
  receive(CS_MSG_BATTLE_SYNS, tell(10001));
  startBattle(11006002, BATTLE_DIALOG);
  skip(1.5);
  EXPECT_TRUE(findAll<QNBattleObject>(battle()).empty());
  battle()->endBattle();
  step();

  // The same message a moment later is wanted: the battle has been started, but the town still
  // receives it and has to pass it on.
  startBattle(11006002, BATTLE_DIALOG);
  receive(CS_MSG_BATTLE_SYNS, tell(10002));  // the town has one more frame
  ASSERT_TRUE(awaitField());
  EXPECT_TRUE(shows(battle(), "灰狼"));
}

// The server's own word brings the box at once and, when repeated, no second one. In silence the
// box comes by itself after about 30 seconds: not yet at 29.5, but at 30.5.
TEST_F(Flow, SilenceAndTheServersTimeOutEndInABox) {
  enterSilentField();
  receive(CS_MSG_UNIT_BATTLE_TIMEOUT);
  receive(CS_MSG_UNIT_BATTLE_TIMEOUT);
  EXPECT_EQ(findAll<QNMessageBox>(battle()).size(), 1u);
  const auto leaveByBox = [this] {
    EXPECT_EQ(notice(), text("battleTimeOut"));
    // The box needs this moment before it takes a tap.
    skip(0.4);
    tapButton(box()->getOkQNItem()->getQNMenuItem());
    EXPECT_TRUE(town()->isOnStage());
  };
  leaveByBox();

  server.ignore(CS_MSG_BATTLE_CHG_SCENE);
  startBattle(11006002, BATTLE_DIALOG);
  skip(29.5);
  EXPECT_FALSE(box());
  skip(1);
  leaveByBox();

  // A copy waits behind the loading panel and not on the field, so its box has to be looked for
  // there.
  startBattle(11006002);
  skip(29.5);
  EXPECT_FALSE(box());
  skip(1);
  EXPECT_TRUE(panel<QNLoading>()->getChildByTag(QNModel::kOffLineBoxTag));
}

TEST_F(Flow, ALineUpThatComesAfterTheTimeOutTakesItsBoxAway) {
  enterAdvanced();
  // Two seconds past the 30 after which the client gives up waiting, so the box comes first and
  // the line-up finds it standing.
  server.delay(32'000);
  for (const EBattleType type : {BATTLE_COPY, BATTLE_DIALOG}) {
    SCOPED_TRACE(type);
    startBattle(11006002, type);
    ASSERT_TRUE(await([] { return box() != nullptr; }, 31));
    ASSERT_TRUE(await([] { return has(Battle::kBar); }, 5));
    EXPECT_FALSE(box());
    battle()->endBattle();
    ASSERT_TRUE(await([] { return town() && town()->isOnStage(); }));
  }
}

// The fight has been paid for. Only the last refusal is told.
TEST_F(Flow, ARefusedLineUpIsAskedForAgainThreeTimesAFight) {
  // The handler holds refusals by reference, so the test can set anew how many are still to come.
  // Once they are used up, requests are answered by the practice server's own handler.
  enterAdvanced();
  int refusals = 0;
  server.answer(CS_MSG_BATTLE_CHG_SCENE,
                [&refusals](const CltMsg& request, practice::World& world, practice::Reply& reply) {
                  if (refusals-- > 0) return reply.refuse(0x100A);
                  practice::gameServer().at(CS_MSG_BATTLE_CHG_SCENE)(request, world, reply);
                });
  const auto asked = [this] { return sent(CS_MSG_BATTLE_CHG_SCENE).size(); };
  for (const EBattleType type : {BATTLE_COPY, BATTLE_DIALOG}) {
    SCOPED_TRACE(type);
    forgetSent();
    refusals = 2;
    // Three answers of 9 seconds and the pauses between them come close to the 30 seconds of the
    // time-out or pass them. Without a new wait after each refusal a box could come up.
    server.delay(9000);  // each refusal begins the wait anew
    startBattle(11006005, type);
    ASSERT_TRUE(await([] { return has(Battle::kBar) || box(); }, 40));
    EXPECT_FALSE(box());
    server.delay(0);
    // One request and two repetitions, the third of which the server grants.
    EXPECT_EQ(asked(), 3u);

    // Three repetitions are allowed in a fight, and the first scene has used two. In the second
    // scene the request and its one repetition are both refused, which makes 3 + 2 = 5 requests,
    // and then the player is told.
    refusals = 2;  // one more than is left for the copy's next scene
    ASSERT_TRUE(fightUntil([&] { return asked() == 4; }));
    ASSERT_TRUE(await([] { return box() != nullptr; }));
    EXPECT_EQ(notice(), model->getTextByErrorCode(0x100A));
    EXPECT_EQ(asked(), 5u);
    ASSERT_TRUE(await([] { return town() && town()->isOnStage(); }));
  }
}

TEST_F(Flow, ARefusalForAFightThatWasLeftMeansNothingToTheNext) {
  enterAdvanced();
  server.answer(CS_MSG_BATTLE_CHG_SCENE,
                [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x100A); });
  // The fight is left after 0.3 seconds and the refusal comes after 0.5, when nobody waits for it
  // any more. It may neither bring a box nor have the line-up asked for again.
  server.delay(500);
  startBattle(11006002, BATTLE_DIALOG);
  skip(0.3);
  battle()->endBattle();
  skip(1);
  EXPECT_FALSE(box());
  skip(4);
  EXPECT_EQ(sent(CS_MSG_BATTLE_CHG_SCENE).size(), 1u);

  server.ignore(CS_MSG_BATTLE_CHG_SCENE);
  startBattle(11006002, BATTLE_DIALOG);
  // Long enough for a repetition that the old refusal might have set off. The total of 2 is one
  // request for each fight.
  skip(5);
  EXPECT_EQ(sent(CS_MSG_BATTLE_CHG_SCENE).size(), 2u);
}

TEST_F(Flow, WhatStillComesForAFightThatWasLeftIsNotPlayedInTheNext) {
  enterAdvanced();
  tellFightsApart();
  for (const int late : {CS_MSG_BATTLE_SYNS, CS_MSG_BATTLE_ROUND}) {
    for (const EBattleType type : {BATTLE_COPY, BATTLE_DIALOG}) {
      SCOPED_TRACE(testing::Message() << "message " << late << ", type " << type);
      forgetSent();
      // Answers take 5 seconds, so those for the fight that is left are still on their way when
      // the next one begins. Being a second or more older, they come before its own.
      server.delay(5000);
      startBattle(11006002, BATTLE_DIALOG);
      // For a late line-up it is enough that the battle stands. For a late round the first one
      // must have been asked for, or there would be none on its way.
      ASSERT_TRUE(await([&] { return battle() && (late == CS_MSG_BATTLE_SYNS || roundsAsked() == 1); }));
      battle()->endBattle();
      skip(1);
      startBattle(11006005, type);
      ASSERT_TRUE(await([] { return battle() && unit(kFox); }));
      EXPECT_FALSE(unit(kWolf));
      skip(1.5);
      // A round left over from the old fight could end the scene here before the new fight has
      // begun, and the arrow would show it.
      EXPECT_FALSE(has(Battle::kArrow));
      server.delay(0);
      EXPECT_TRUE(fightAndLeave());
    }
  }
}

TEST_F(Flow, ARefusedLineUpIsAskedForAgainThoughThatOfTheFightBeforeHasCome) {
  enterAdvanced();
  tellFightsApart();
  for (const EBattleType type : {BATTLE_COPY, BATTLE_DIALOG}) {
    SCOPED_TRACE(type);
    forgetSent();
    // With 3 seconds of delay the old fight's line-up comes first and the refusal of the new
    // fight's request after it. The client must not take the old line-up for its own and then
    // overlook the refusal.
    server.delay(3000);
    startBattle(11006002, BATTLE_DIALOG);
    skip(0.5);
    battle()->endBattle();
    skip(0.5);
    server.answer(CS_MSG_BATTLE_CHG_SCENE,
                  [isRefused = false](const CltMsg& request, practice::World& world, practice::Reply& reply) mutable {
                    // The exchange returns the old value, so the first call refuses and the later
                    // ones answer. In the second pass of the loop the old fight still meets the
                    // handler of the first pass, whose flag is already set, and gets its line-up.
                    if (!std::exchange(isRefused, true)) return reply.refuse(0x100A);
                    practice::gameServer().at(CS_MSG_BATTLE_CHG_SCENE)(request, world, reply);
                  });
    startBattle(11006005, type);
    // The old fight's request, the refused one and its repetition.
    ASSERT_TRUE(await([this] { return sent(CS_MSG_BATTLE_CHG_SCENE).size() == 3; }));
    server.delay(0);
    ASSERT_TRUE(await([] { return battle() && unit(kFox); }));
    EXPECT_FALSE(unit(kWolf));
    EXPECT_TRUE(fightAndLeave());
  }
}

TEST_F(Flow, ARefusalLeadsBackToTheTownOnceItHasBeenRead) {
  const struct {
    EBattleType type;
    int refused;
  } cases[] = {
      {BATTLE_COPY, CS_MSG_BATTLE_START},
      {BATTLE_COPY, CS_MSG_BATTLE_CHG_SCENE},
      {BATTLE_DIALOG, CS_MSG_BATTLE_START},
      {BATTLE_PVP, CS_MSG_BATTLE_CHG_SCENE},
      {BATTLE_TOWER, CS_MSG_TOWER_BATTLE_START},
      {BATTLE_WORLD_BOSS, CS_MSG_BOSS_BATTLE_START},
      {BATTLE_MULTI_COPY, CS_MSG_START_MULTI_BATTLE},
  };
  enterAdvanced();
  server.delay(300);
  for (const auto& one : cases) {
    SCOPED_TRACE(testing::Message() << "type " << one.type << ", request " << one.refused);
    // Silencing the five also replaces the refusal left by the case before; then the one under
    // test is set to refuse.
    for (const int id : {201, 202, 261, 271, 2904}) server.ignore(id);
    server.answer(one.refused, [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x100A); });
    forgetSent();
    startBattle(11006002, one.type);
    // A refused line-up is first asked for again three times and gets 15 seconds, while a refused
    // start is told right away.
    ASSERT_TRUE(await([] { return box() != nullptr; }, one.refused == CS_MSG_BATTLE_CHG_SCENE ? 15 : 2));
    EXPECT_EQ(notice(), model->getTextByErrorCode(0x100A));
    // The battle has to stay behind the box long enough for the words to be read, and then goes
    // without a tap. The exit is sent just once, and no further box may follow in the town.
    skip(2.5);
    EXPECT_TRUE(box() && !town()->isOnStage());
    EXPECT_TRUE(await([] { return town() && town()->isOnStage(); }, 2));
    EXPECT_EQ(sent(CS_MSG_BATTLE_EXIT).size(), 1u);
    skip(8);
    EXPECT_FALSE(box());
  }
}

TEST_F(Flow, ARivalWhomTheListHasDroppedStandsOnTheFieldAllTheSame) {
  // A monster is turned into another player's role, with job, sex and name given in the line-up
  // itself. The field has to take the name and the figure from there.
  practice::Party foes{practice::monsterAt(10002)};
  ActUnit& rival = foes[0].unit;
  rival.set_type(UNIT_TYPE_ROLE);
  rival.set_job(2);
  rival.set_sex(SEX_TYPE_FEMALE);
  rival.set_level(1);
  rival.set_sname("青鸾");
  enterSilentField(foes);
  const QNBattleObject* figure = unit(rival.uid());
  ASSERT_TRUE(figure);
  EXPECT_EQ(figure->getName(), "青鸾");
  EXPECT_EQ(figure->getTexture(), engine::frames::find("nvQiTianBattle_01.png")->getTexture());
}

TEST_F(Flow, ARoleAboveTheTablesLevelsStandsOnTheField) {
  // Far beyond what the tables of levels hold; the battle must not depend on finding an entry for
  // it.
  enterAdvanced([](practice::World& world) { world.role().set_level(999); });
  startBattle(1006001);
  ASSERT_TRUE(awaitField());
  EXPECT_TRUE(unit(kRole));
}

TEST_F(Flow, ASlowPhoneKeepsItsConnection) {
  enterAdvanced();
  startBattle(11006002);
  // Each step is a frame of a whole second. Such gaps between frames must not be taken for a lost
  // connection or a time-out.
  for (int frames = 0; frames < 12; ++frames) {
    step(1);
    ASSERT_FALSE(box()) << notice();
  }
  EXPECT_TRUE(awaitField());
}

TEST_F(Flow, AnOldListOfTheRolesUndoesNothingNewer) {
  enterAdvanced();
  const auto tell = [this] {
    // The list is a copy of the role from before the gain, and both go out in one reply. A client
    // that applied the list later, on its return to the town, would lose the 5 gold again.
    server.act([](practice::World& world, practice::Reply& reply) {
      *reply.add(CS_MSG_ROLE_ALL_INFO).mutable_roleallinforsp()->add_roleallinfolist() = world.role();
      practice::gain(world, reply, ROLE_ATTR_GOLD, 5);
    });
    run(0.1);
    engine::Director::get().popToRootScene();
    run(0.1);
    ASSERT_TRUE(town()->isOnStage());
  };
  const uint32_t before = ownRole::number(ROLE_GOLD);
  startBattle(11006002, BATTLE_DIALOG);
  ASSERT_TRUE(awaitField());
  tell();
  EXPECT_EQ(ownRole::number(ROLE_GOLD), before + 5);
  // The same once more from the copy list instead of the battle; the two gains add up to 10.
  town()->enterCopyList(11);
  run(0.1);
  tell();
  EXPECT_EQ(ownRole::number(ROLE_GOLD), before + 10);
}

TEST_F(Flow, LeavingInMidRoundFindsTheTownWithWhatCameMeanwhile) {
  enterAdvanced();
  const uint64_t before = model->packageModel->getItemNumById(2101);
  startBattle(101006002);
  ASSERT_TRUE(awaitField());
  run(1.2);
  // Given while the battle stands in front of the town. The props must still be counted when the
  // town is back.
  server.act([](practice::World& world, practice::Reply& reply) {
    give(world, reply, {{practice::Award::kProps, 2101, 3}});
  });
  tapButton(battle()->getChildByTag(Battle::kLeave));
  skip(0.4);
  tapButton(box()->getChild<QNMenu>(QNMessageBox::kYes)->getQNMenuItem());
  run(0.2);
  ASSERT_TRUE(town()->isOnStage());
  EXPECT_EQ(sent(CS_MSG_BATTLE_EXIT).size(), 1u);
  EXPECT_EQ(model->packageModel->getItemNumById(2101), before + 3);
  // Another fight to the end shows that nothing of the interrupted round is left behind.
  startBattle(12006001);
  EXPECT_TRUE(fightAndLeave());
}

// A kind of pet needs more or less experience than the role: this one nine tenths.
TEST_F(Flow, APetRisesWhereItsBarIsFull) {
  uint64_t pet = 0;
  enterAdvanced([&pet](practice::World& world) {
    RoleQryRsp& unit = world.things().pets[0].unit;
    pet = unit.roleid();
    // The level goes down first, because the experience needed is read for the lowered level. If
    // the role needed 1000, the pet would need 900 and gets 899, one short, so a won fight lifts
    // it back to the level of the role.
    unit.set_level(unit.level() - 1);
    unit.set_exp(practice::experienceFor(unit.level()) * 9 / 10 - 1);
  });
  startBattle(12006001);
  EXPECT_TRUE(fightAndLeave());
  EXPECT_EQ(roles().getU32RoleAtributeById(pet, ROLE_LEVEL), ownRole::number(ROLE_LEVEL));
}

TEST_F(Flow, WithoutItsPanelTheBattleIsLeft) {
  // The layout is broken before the client reads it, so the panel for the result can't be built.
  // The battle then has to lead to the town by itself, with one exit sent, instead of waiting for
  // a button that isn't there.
  write("panelkit/shenglijiesuan.json", "{");
  enterAdvanced();
  startBattle(12006001);
  ASSERT_TRUE(fightToEnd());
  EXPECT_TRUE(town()->isOnStage());
  EXPECT_EQ(sent(CS_MSG_BATTLE_EXIT).size(), 1u);
}

}  // namespace
