/*
 * Runs the world boss event against the practice server: the map with its bosses, walls and boxes,
 * the ranking, the bonus and the countdown. Tests move the event by writing to the server's
 * BossEvent, and the game learns of it through its own queries, so a change is followed by waiting
 * for a phase. QNWorldBoss::get() gives the event on the map, while the town holds the player and
 * the objects. Some tests build a single widget by hand and feed it extreme numbers.
 */
#include "practice/server/handlers/WorldBoss.h"

#include <array>

#include "ContestTest.h"
#include "engine/ui/Widget.h"
#include "module/battle/worldBoss/QNBillBoard.h"
#include "module/battle/worldBoss/QNBufState.h"
#include "module/battle/worldBoss/QNTimerController.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/battle/worldBoss/QNWorldBossManager.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/time/QNTime.h"
#include "module/scene/QNStageObjectPlayer.h"

using namespace Quen::Msg;
using practice::BossEvent;

namespace {

constexpr uint32_t kBoss = 9900000;  // plus 1 to 3, like the boxes; the walls are 11 and 12
constexpr uint32_t kBox = 9900020;

class WorldBoss : public ContestTest {
 protected:
  static QNWorldBoss* event() { return QNWorldBoss::get(); }
  static float playerX() { return town()->getPlayer()->getPosition().x; }

  // Waits for the event, for a phase other than 0 and for the end of the fade. A failed ASSERT in
  // here leaves only visit(), not the test that called it.
  void visit() {
    tapHud(buttonTags::kWorldBoss);
    ASSERT_TRUE(await([] { return event() && event()->getPhase() != 0 && !engine::Director::get().isFading(); }));
  }
  void change(const std::function<void(BossEvent&)>& how) {
    server.change([&](practice::World& world) { how(world.of<BossEvent>()); });
  }
  bool awaitPhase(int phase) {
    // At most 60 rounds of half a second, so thirty seconds; the comparison after the loop tells
    // arrival from running out of time.
    for (int i = 0; i < 60 && event()->getPhase() != phase; ++i) skip(0.5);
    return event()->getPhase() == phase;
  }
  static std::vector<uint32_t> shownObjects() {
    std::vector<uint32_t> shown;
    // Ids come back without kBoss: 1 to 3 are bosses, 11 and 12 walls, 21 to 23 boxes.
    for (uint32_t id = kBoss; id <= kBox + 3; ++id) {
      if (town()->getObjectByID(id)) shown.push_back(id - kBoss);
    }
    return shown;
  }
  void walkTo(float x) {
    // The point goes straight to the town and may lie beyond the screen, like 1900. A walk that a
    // wall cuts short also ends the wait, so callers must check where the player stands.
    town()->processTouchBegan({x, 100});
    await([] { return !town()->getPlayer()->isWalking(); });
  }
  void buyBonus(int tag) { tapButton(event()->getChildByTag(tag), QNBufState::kButton); }
};

TEST_F(WorldBoss, ThreeBossesFallAndTheEndTakesThePlayerHome) {
  enterAdvanced();
  visit();
  EXPECT_EQ(sent(CS_MSG_BOSS_ADD_ATTACK).at(0).bossaddattackrqst().reqtype(), 0u);
  for (uint32_t boss = 1; boss <= 3; ++boss) {
    SCOPED_TRACE(boss);
    // Phases go in pairs: boss 1 is fought in 3 and down in 4, boss 3 in 7 and 8. The sent
    // messages are cleared so that at(0) below is this round's start.
    forgetSent();
    event()->attack(*town()->getObjectByID(kBoss + boss));
    EXPECT_TRUE(sent(CS_MSG_BOSS_BATTLE_START).empty()) << "not in the pause";
    ASSERT_TRUE(awaitPhase(1 + 2 * static_cast<int>(boss)));
    const engine::Node* head = findFirst<QNMenuItem>(event()->getChildByTag(QNWorldBoss::kBossInfo));
    tapButton(boss == 1 ? town()->getObjectByID(kBoss + boss) : head);  // the others stand beyond the screen
    ASSERT_TRUE(awaitField());
    EXPECT_EQ(sent(CS_MSG_BOSS_BATTLE_START).at(0).bossbattlestart().bossindex(), boss);
    fightAndLeave();
    change([](BossEvent& now) { now.life = 1; });
    ASSERT_TRUE(awaitPhase(2 + 2 * static_cast<int>(boss)));
    EXPECT_FALSE(town()->getObjectByID(kBoss + boss));
    EXPECT_TRUE(town()->getObjectByID(kBox + boss));
  }
  EXPECT_TRUE(shows(event(), text("timerEnd")));
  forgetSent();
  ASSERT_TRUE(await([] { return town() && town()->getSceneId() == 10; }));
  skip(5);
  EXPECT_TRUE(sent(CS_MSG_BOSS_HARM_RANK_LIST).empty());
  EXPECT_TRUE(hudButton(buttonTags::kWorldBoss)) << "the next run waits";
}

TEST_F(WorldBoss, WhoComesLateFindsTheWayOpenAndABoxThatPaysOnce) {
  enterAdvanced();
  change([](BossEvent& now) { now.phase = WORLD_BOSS_STATE_FIGHT2; });
  visit();
  // The bosses still to come, 2 and 3, the second wall and the first boss's box, though the player
  // never saw that boss fall.
  EXPECT_EQ(shownObjects(), (std::vector<uint32_t>{2, 3, 12, 21}));
  EXPECT_TRUE(shows(event()->getChildByTag(QNWorldBoss::kBossInfo), "冰魔将"));
  EXPECT_FALSE(event()->getChildByTag(QNWorldBoss::kCountdown));

  const uint32_t before = copper();
  town()->runToStageObj(kBox + 1);
  ASSERT_TRUE(await([] { return panel<QNCommonAward>() != nullptr; }));
  tapButton(panel<QNCommonAward>(), QNCommonAward::kConfirmButton);
  // The opened box is still there but getObjectByID() no longer gives it, hence the lookup that
  // ignores visibility. Opening it again must send nothing: one request, 20,000 copper once.
  event()->openBox(*town()->getObjectByIDIgnoreVisible(kBox + 1));
  EXPECT_EQ(sent(CS_MSG_BOSS_REWARD_BOX_GET).size(), 1u);
  EXPECT_EQ(copper(), before + 20'000);
  EXPECT_FALSE(town()->getObjectByID(kBox + 1));

  walkTo(1100);
  EXPECT_NEAR(playerX(), 1100, 40);
  walkTo(1900);
  EXPECT_LT(playerX(), 1660) << "the second wall stands";

  tapButton(event(), QNWorldBoss::kLeave);
  ASSERT_TRUE(await([] { return town() && town()->getSceneId() == 10; }));
  forgetSent();
  skip(5);
  EXPECT_TRUE(sent(CS_MSG_BOSS_HARM_RANK_LIST).empty());
}

TEST_F(WorldBoss, AFightCountsInTheRankingAndTheEndPaysCopper) {
  enterAdvanced();
  change([](BossEvent& now) { now.phase = WORLD_BOSS_STATE_FIGHT3; });
  visit();
  event()->attack(*town()->getObjectByID(kBoss + 3));
  fightAndLeave();
  run(0.1);
  EXPECT_TRUE(shows(panel<QNBillBoard>(), "顾清影"));
  change([](BossEvent& now) { now.life = 1; });
  ASSERT_TRUE(awaitPhase(WORLD_BOSS_STATE_OVER));
  EXPECT_TRUE(shows(town()->getMainsceneLayer(), "铜钱 +"));
}

TEST_F(WorldBoss, WhoMissesTheEndLeavesByTheButton) {
  enterAdvanced();
  change([](BossEvent& now) { now.phase = WORLD_BOSS_STATE_FIGHT3; });
  visit();
  event()->attack(*town()->getObjectByID(kBoss + 3));
  ASSERT_TRUE(awaitField());
  // The server calls the event closed while the player is still fighting, so the end of the event
  // is never seen. The button has to lead home, here and in the second round, after a login on the
  // map.
  server.answer(CS_MSG_BOSS_STATE_QRY, [](auto&, auto&, practice::Reply& reply) {
    reply.add().mutable_bossstateqry()->set_bossstate(WORLD_BOSS_STATE_CLOSED);
  });
  fightAndLeave();
  for (const char* when : {"during a fight", "before the login"}) {
    SCOPED_TRACE(when);
    skip(5);
    EXPECT_FALSE(box());
    ASSERT_TRUE(event());
    tapButton(event(), QNWorldBoss::kLeave);
    ASSERT_TRUE(await([] { return town() && town()->getSceneId() == 10; }));
    server.change([](practice::World& world) { world.start().set_sceneid(QNMainScene::kWorldBossScene); });
    enterAgain();
  }
}

TEST_F(WorldBoss, ABoughtBonusShowsAlsoAfterALoginOnTheMap) {
  enterAdvanced([](practice::World& world) {
    world.start().set_sceneid(QNMainScene::kWorldBossScene);
    // The full bonus is there before the login, so the one request sent on arrival must be enough
    // to show the icon and hide the gold button.
    world.of<BossEvent>().shares[world.roles.playing].bonus = QNWorldBossManager::kFullBonus;
  });
  EXPECT_TRUE(event()->getChildByTag(QNWorldBoss::kBonusIcon)->isVisible());
  EXPECT_FALSE(event()->getChildByTag(QNWorldBoss::kGoldBonus)->isVisible());
  EXPECT_EQ(sent(CS_MSG_BOSS_ADD_ATTACK).size(), 1u);
}

TEST_F(WorldBoss, TheBonusRisesToAHundred) {
  enterAdvanced();
  visit();
  EXPECT_FALSE(event()->getChildByTag(QNWorldBoss::kBonusIcon)->isVisible());
  buyBonus(QNWorldBoss::kGoldBonus);
  EXPECT_TRUE(shows(event(), text("buyBufSuccess")));
  tapButton(findFirst<QNMenuItem>(event()->getChildByTag(QNWorldBoss::kBonusIcon)));
  EXPECT_TRUE(shows(event(), "20%"));
  tapButton(engine::Vec2{300, 200});
  EXPECT_FALSE(findFirst<QNBufTips>(event()));
  EXPECT_TRUE(town()->getPlayer()->isWalking()) << "the tap goes on to the map";

  // From here a copper purchase, type 1, is answered with the 20 percent already held, and the
  // game must call that a failure. Gold gets 100, after which there is nothing left to buy.
  server.answer(CS_MSG_BOSS_ADD_ATTACK, [](const CltMsg& request, practice::World&, practice::Reply& reply) {
    reply.add().mutable_bossaddattackrsp()->set_attackpercent(
        request.msgbody().bossaddattackrqst().reqtype() == 1 ? 20 : 100);
  });
  buyBonus(QNWorldBoss::kCopperBonus);
  EXPECT_TRUE(shows(event(), text("buyBufFail")));
  buyBonus(QNWorldBoss::kGoldBonus);
  EXPECT_FALSE(event()->getChildByTag(QNWorldBoss::kCopperBonus)->isVisible());
}

TEST_F(WorldBoss, WhatTheGameRepeatsByItselfIsRefusedWithoutABox) {
  enterAdvanced();
  visit();
  for (const int id : {CS_MSG_BOSS_HARM_RANK_LIST, CS_MSG_BOSS_STATE_QRY, CS_MSG_SYNC_TILI, CS_MSG_BOSS_ADD_ATTACK}) {
    server.answer(id, [](auto&, auto&, practice::Reply& reply) { reply.refuse(0x2023); });
  }
  forgetSent();
  // 65 seconds are enough for the stamina query to go out, which is checked below; without it the
  // silence would prove less. The bonus request is refused silently here and with a box after a
  // tap: what counts is whether the player asked for it.
  for (int seconds = 0; seconds < 65; ++seconds) {
    skip(1);
    ASSERT_FALSE(box()) << notice() << " after " << seconds;
  }
  EXPECT_FALSE(sent(CS_MSG_SYNC_TILI).empty());
  buyBonus(QNWorldBoss::kGoldBonus);
  EXPECT_EQ(notice(), "魔王现在不在这里。") << "the player has tapped for that";
}

TEST_F(WorldBoss, WithoutAnEventTheMapStaysShut) {
  enterAdvanced();
  for (const EWorldBossState state : {WORLD_BOSS_STATE_CLOSED, WORLD_BOSS_STATE_OVER}) {
    receive(CS_MSG_BOSS_STATE_QRY, [state](SvrMsgBody& body) { body.mutable_bossstateqry()->set_bossstate(state); });
    town()->enterWolrdBoss();
    EXPECT_EQ(model->getNextSceneId(), 10);
  }
}

TEST_F(WorldBoss, CardAndBoardSurviveZeros) {
  enterAdvanced();
  QNBossInfo* card = QNBossInfo::create(200, 50, BOSS_OF_TEAM_COPY);
  EXPECT_FLOAT_EQ(findFirst<engine::LoadingBarWidget>(card)->getPercent(), 25);
  // 50 of 200 fill a quarter of the bar; with 7 and 0 it must be empty.
  card->changeBossLifeBar(7, 0);
  EXPECT_FLOAT_EQ(findFirst<engine::LoadingBarWidget>(card)->getPercent(), 0);

  // A row without a name and a row without damage both stay blank, like the fourth, which isn't
  // given at all. With a life of 200, 50 damage is 25 percent; with a life of 0 the share is 0.
  const MutiBillBoardInfo rows[] = {{"甲", 50}, {"", 9}, {"乙", 0}};
  for (const auto& [life, share] : {std::pair(200u, "(25.00%)"), std::pair(0u, "(0.00%)")}) {
    QNBillBoard* board = QNBillBoard::create(life, BOSS_OF_TEAM_COPY);
    board->updateMutiCopyBillBoard(rows, 50);
    EXPECT_EQ(textsOf(board), (std::vector<std::string>{std::string("我对Boss：50") + share + "伤害", "1:", "甲",
                                                        "伤害", "50", share, "2:", "3:", "4:"}));
  }
}

TEST_F(WorldBoss, LongNumbersKeepTheirPlacesOnTheBoard) {
  enterAdvanced();
  // Boxes are measured inside the board, where the screen's right edge lies at 295. The largest
  // damage below, 4,000,000,000, fits uint32_t but no signed 32-bit number.
  constexpr float kEdge = 1280 - 985;  // of the screen
  for (const QN_BOSS_KIND kind : {BOSS_OF_WORLD, BOSS_OF_TEAM_COPY}) {
    SCOPED_TRACE(kind);
    QNBillBoard* board = QNBillBoard::create(4'000'000'000, kind);
    board->updateBossName("九幽玄冥大魔君");
    const auto boxOf = [board](int tag) {
      return board->getChildByTag(QNBillBoard::kFirstRow)->getChildByTag(tag)->getBoundingBox();
    };
    const auto show = [board](const char* name, uint32_t damage) {
      board->updateMutiCopyBillBoard(std::array{MutiBillBoardInfo{name, damage}}, damage);
    };
    show("甲", 654'321);
    // Taken with a short name and a small number, and compared again at the end: making room for
    // long ones must not last.
    const engine::Rect word = boxOf(QNBillBoard::kWord);
    for (const uint32_t damage : {1'234'567u, 4'000'000'000u}) {
      show("慕容紫英真人", damage);
      EXPECT_LE(boxOf(QNBillBoard::kName).maxX(), boxOf(QNBillBoard::kWord).minX()) << damage;
      EXPECT_LE(boxOf(QNBillBoard::kWord).maxX(), boxOf(QNBillBoard::kDamage).minX()) << damage;
      EXPECT_LE(boxOf(QNBillBoard::kShare).maxX(), kEdge) << damage;
      EXPECT_LE(board->getChildByTag(QNBillBoard::kOwnDamage)->getBoundingBox().maxX(), kEdge) << damage;
    }
    show("甲", 654'321);
    EXPECT_EQ(boxOf(QNBillBoard::kWord), word);
  }
}

TEST_F(WorldBoss, TheCountdownEndsTwoSecondsEarly) {
  enterAdvanced();
  int ends = 0;
  // 64 seconds show as 01 : 02, two fewer. Moving the server's time by 61 leaves one second, which
  // must still run out before the callback comes, and it comes once.
  QNTimerController* timer = QNTimerController::create(QNTimerController::kPlain, QNTime::getServerTime() + 64);
  timer->timeEndCallback([&ends] { ++ends; });
  town()->addChild(timer);
  EXPECT_EQ(textsOf(timer), std::vector<std::string>{"01 : 02"});
  model->serverTimeDiff += 61;
  step(0);
  EXPECT_EQ(ends, 0);
  run(1.1);
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(panel<QNTimerController>());
}

TEST_F(WorldBoss, ADoubleTapThatClosesAWindowBuysNoBonus) {
  setWindowSize({1280, 960});
  enterAdvanced();
  visit();
  tapHud(panelTags::kChatButton);
  ASSERT_TRUE(panel<QNNewChatLayer>());
  forgetSent();
  // The point is taken while the chat covers the button. The tap 0.25 seconds after the first
  // finds the chat gone and must still not buy. Half a second later two quick taps buy twice, so a
  // double tap as such isn't held back.
  const engine::Vec2 bonus = middleOf(buttonOf(event()->getChildByTag(QNWorldBoss::kGoldBonus), QNBufState::kButton));
  tapButton(bonus);  // the chat's way out lies in front of it
  run(0.25);
  ASSERT_FALSE(panel<QNNewChatLayer>());
  tap(bonus);
  EXPECT_TRUE(sent(CS_MSG_BOSS_ADD_ATTACK).empty());
  skip(0.5);
  tapButton(bonus);
  tapButton(bonus);
  EXPECT_EQ(sent(CS_MSG_BOSS_ADD_ATTACK).size(), 2u);
}

}  // namespace
