/*
 * Plays the tower in its two views, the window QNSkyBattleField over the town and QNSkyBattle in a
 * scene of its own, against the practice server. A test prepares the server's world and logs in,
 * opens a view, taps, and lets time pass so that answers can arrive. It then compares what the
 * view says, what was sent and what the role holds.
 */
#include "ContestTest.h"
#include "engine/services/Settings.h"
#include "module/battle/tower/QNSkyBattle.h"
#include "module/battle/tower/QNSkyBattleField.h"
#include "module/role/vip/QNVipData.h"
#include "practice/server/Player.h"

using namespace Quen::Msg;

namespace {

class Tower : public ContestTest {
 protected:
  static QNSkyBattleField* tower() { return panel<QNSkyBattleField>(); }
  static std::string says(int tag) { return textOf(tower(), tag); }
  static uint32_t floor() { return ownRole::number(ROLE_CUR_TOWER_FLOOR); }

  void enterAt(uint32_t current, uint32_t highest) {
    enterAdvanced([=](practice::World& world) {
      world.role().set_curtowerfloor(current);
      world.role().set_maxtowerfloor(highest);
    });
  }
  // Takes the floor to reach, while gain() takes a difference: from floor 1, climbTo(2) passes 1.
  // The cast comes before the subtraction, so a lower target gives a negative number instead of
  // wrapping round.
  void climbTo(uint32_t floor) {
    server.act([=](practice::World& world, practice::Reply& reply) {
      practice::gain(world, reply, ROLE_ATTR_CUR_TOWER_FLOOR, int64_t{floor} - world.role().curtowerfloor());
    });
    step();
  }
  void openScene() {
    engine::Scene* scene = engine::Scene::create();
    scene->addChild(QNSkyBattle::create());
    engine::Director::get().pushScene(scene);
    run(0.1);
  }
};

TEST_F(Tower, AWinLeadsToTheNextFloor) {
  enterAdvanced();
  tapHud(buttonTags::kTower);
  EXPECT_EQ(says(QNSkyBattleField::kFloorName), "第18层 · 狼嚎");
  tapButton(tower(), QNSkyBattleField::kFight);
  EXPECT_EQ(sent(CS_MSG_TOWER_BATTLE_START).at(0).towerfloor(), 18u);
  EXPECT_EQ(engine::settings::getText("offlineguide"), "2023/11/17");
  ASSERT_TRUE(fightToEnd());
  ASSERT_TRUE(panel<QNBattleResult>());
  EXPECT_FALSE(widgetOf(panel<QNBattleResult>(), QNBattleResult::kAgain)->isShown());
  ASSERT_TRUE(leaveBattle());
  EXPECT_EQ(says(QNSkyBattleField::kFloorName), "第19层 · 幽篁");
  EXPECT_EQ(ownRole::number(ROLE_MAX_TOWER_FLOOR), 18u);
}

TEST_F(Tower, AwardsGoFromCopperToGoldUntilTheLimit) {
  enterAdvanced();
  tapHud(buttonTags::kTower);
  const uint32_t before = copper();
  for (const char* price : {"铜钱3400", "铜钱6800"}) {
    EXPECT_EQ(says(QNSkyBattleField::kAwardPrice), price);
    tapButton(tower(), QNSkyBattleField::kAward);
    step();
  }
  // The two copper awards add up: 3400 + 6800 = 10,200. The third costs 11 gold, and each of the
  // three brings 440 potential.
  EXPECT_EQ(copper(), before - 10'200);
  EXPECT_EQ(says(QNSkyBattleField::kAwardPrice), "元宝11");
  tapButton(tower(), QNSkyBattleField::kAward);
  EXPECT_EQ(sent(CS_MSG_TOWER_AWARD).size(), 2u) << "it asks first";
  answer(QNMessageBox::kYes);
  EXPECT_EQ(gold(), 19'989u);
  EXPECT_EQ(ownRole::number(ROLE_POTENTIAL), 50'000u + 3 * 440);
  EXPECT_EQ(says(QNSkyBattleField::kAwardsLeft), "0");

  tapButton(tower(), QNSkyBattleField::kAward);
  EXPECT_TRUE(notice().starts_with(text("vip_fail_tip1")));
  EXPECT_EQ(sent(CS_MSG_TOWER_AWARD).size(), 3u);
}

TEST_F(Tower, AtItsLimitsItNamesTheVipLevelThatAllowsMore) {
  enterAdvanced([](practice::World& world) {
    // Level 6 has used up both its counts here. The next higher limits lie at different levels, 9
    // for resets and 8 for awards, so mixing them up would show.
    world.role().set_viplevel(6);
    world.today().used.set_towerresetcount(3);
    world.today().used.set_curtowerawardcount(4);
  });
  tapHud(buttonTags::kTower);
  tapButton(tower(), QNSkyBattleField::kReset);
  EXPECT_EQ(notice(), "你现在是贵宾6级，达到9级后可以继续。");
  answer(QNMessageBox::kYes);
  tapButton(tower(), QNSkyBattleField::kAward);
  EXPECT_EQ(notice(), "你现在是贵宾6级，达到8级后可以继续。");
}

TEST_F(Tower, ADoubleTapOnTheLastCopperAwardDoesNotSpendGoldUnasked) {
  enterAdvanced();
  tapHud(buttonTags::kTower);
  tapButton(tower(), QNSkyBattleField::kAward);
  step();
  // With the answer held back, the window can't yet know that the next award costs gold. One of
  // the two taps is sent, which makes 2 with the award before; another would be paid in gold
  // without a question.
  server.ignore(CS_MSG_TOWER_AWARD);
  for (int tap = 0; tap < 2; ++tap) tapButton(tower(), QNSkyBattleField::kAward);
  EXPECT_EQ(sent(CS_MSG_TOWER_AWARD).size(), 2u);
  receive(CS_MSG_TOWER_AWARD);
  step();
  tapButton(tower(), QNSkyBattleField::kAward);
  EXPECT_TRUE(box()) << "the one for gold is asked for";
}

TEST_F(Tower, AnAwardThatIsAnsweredAfterClosingCountsOnce) {
  enterAdvanced();
  tapHud(buttonTags::kTower);
  server.delay(1000);
  tapButton(tower(), QNSkyBattleField::kAward);
  tapButton(tower(), QNSkyBattleField::kClose);
  // The answer comes after one second, when the window is already gone. Of 3 awards 2 must be
  // left; counting the same one twice would show 1.
  skip(1.5);
  model->vipData->qryCDBuy();
  skip(1.5);
  tapHud(buttonTags::kTower);
  step();
  EXPECT_EQ(says(QNSkyBattleField::kAwardsLeft), "2");
}

TEST_F(Tower, AFightWaitsForTheReset) {
  enterAt(18, 17);
  tapHud(buttonTags::kTower);
  server.delay(1000);
  tapButton(tower(), QNSkyBattleField::kReset);
  answer(QNMessageBox::kYes);
  // The reset is still on its way, so the floor is about to change and no fight may start. Once
  // the answer is in, the start names floor 1, not 18.
  tapButton(tower(), QNSkyBattleField::kFight);
  EXPECT_TRUE(sent(CS_MSG_TOWER_BATTLE_START).empty());
  skip(1);
  EXPECT_EQ(log.count("CS_MSG_TOWER_RESET ok"), 1u);
  tapButton(tower(), QNSkyBattleField::kFight);
  EXPECT_EQ(sent(CS_MSG_TOWER_BATTLE_START).at(0).towerfloor(), 1u);
}

TEST_F(Tower, WithoutCopperItLeadsToTheMall) {
  enterAdvanced([](practice::World& world) { world.role().set_copper(3399); });
  tapHud(buttonTags::kTower);
  tapButton(tower(), QNSkyBattleField::kAward);
  EXPECT_TRUE(shows(box(), text("lessCoin")));
  EXPECT_TRUE(sent(CS_MSG_TOWER_AWARD).empty());
}

TEST_F(Tower, FromTheTopOnlyAResetLeadsOnAndTheDayAllowsTwo) {
  enterAt(101, 100);
  tapHud(buttonTags::kTower);
  EXPECT_EQ(says(QNSkyBattleField::kFloorName), "第100层 · 蛟龙");
  EXPECT_FALSE(buttonOf(tower(), QNSkyBattleField::kFight)->isEnabled());
  // The request goes out only with the answer to the box, so before it the count equals the resets
  // already done: 0, then 1. climbTo(2) leaves the foot, where a reset does nothing.
  for (size_t resets = 0; resets < 2; ++resets) {
    tapButton(tower(), QNSkyBattleField::kReset);
    EXPECT_EQ(sent(CS_MSG_TOWER_RESET).size(), resets);
    answer(QNMessageBox::kYes);
    EXPECT_EQ(says(QNSkyBattleField::kFloorName), "第1层 · 山猪群");
    EXPECT_TRUE(buttonOf(tower(), QNSkyBattleField::kFight)->isEnabled());
    tapButton(tower(), QNSkyBattleField::kReset);
    EXPECT_FALSE(box()) << "at the foot there is nothing to reset";
    climbTo(2);
  }
  EXPECT_EQ(gold(), 19'900u);
  // The role stands on floor 2 again, so it is the day's limit that stops this one and not the
  // foot.
  tapButton(tower(), QNSkyBattleField::kReset);
  EXPECT_TRUE(notice().starts_with(text("vip_fail_tip1")));
  EXPECT_EQ(sent(CS_MSG_TOWER_RESET).size(), 2u);
}

TEST_F(Tower, CanBeResetFromAnywhereButItsFoot) {
  // A current floor of 0 can't be judged alone: with nothing won there is no reset, with 100 won
  // there is. Both views are checked, since each has its own button.
  const struct {
    uint32_t current, highest;
    bool canReset;
  } cases[] = {{0, 0, false}, {1, 0, false}, {1, 100, false}, {2, 1, true}, {0, 100, true}};  // the last: at the top
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << each.current << " of " << each.highest);
    enterAt(each.current, each.highest);
    tapHud(buttonTags::kTower);
    EXPECT_EQ(buttonOf(tower(), QNSkyBattleField::kReset)->isEnabled(), each.canReset);
    openScene();
    EXPECT_EQ(buttonOf(panel<QNSkyBattle>(), QNSkyBattle::kReset)->isEnabled(), each.canReset);
  }
}

TEST_F(Tower, ShowsTheFloorAlsoWhenTheRoleIsToldLate) {
  enterAt(0, 0);
  tapHud(buttonTags::kTower);
  EXPECT_FALSE(buttonOf(tower(), QNSkyBattleField::kAward)->isEnabled()) << "nobody knows what it costs";
  RoleQryRsp role;
  // Only this copy of the role is changed. The server's world keeps floor 0, so what the window
  // shows afterwards comes from the message received below.
  server.change([&role](practice::World& world) { role = world.role(); });
  role.set_curtowerfloor(18);
  role.set_maxtowerfloor(17);
  receive(CS_MSG_QRY_ROLE, [&role](SvrMsgBody& body) { *body.mutable_roleqry() = role; });
  EXPECT_EQ(says(QNSkyBattleField::kFloorName), "第18层 · 狼嚎");
  EXPECT_TRUE(buttonOf(tower(), QNSkyBattleField::kReset)->isEnabled());
  EXPECT_TRUE(buttonOf(tower(), QNSkyBattleField::kAward)->isEnabled());
}

TEST_F(Tower, AsksTwoThumbsOneQuestion) {
  enterAdvanced([](practice::World& world) { world.today().used.set_curtowerawardcount(2); });  // then it costs gold
  tapHud(buttonTags::kTower);
  // Both fingers are down before either lifts, so both buttons are pressed when the first question
  // opens. The second release must not open another.
  press(middleOf(buttonOf(tower(), QNSkyBattleField::kReset)), 0);
  press(middleOf(buttonOf(tower(), QNSkyBattleField::kAward)), 1);
  for (const int finger : {0, 1}) {
    release(finger);
    run(0.2);
  }
  EXPECT_EQ(findAll<QNMessageBox>(tower()).size(), 1u);
}

TEST_F(Tower, InItsSceneTheFigureRunsOverWonFloorsAndFightsAtTheNext) {
  enterAt(4, 6);
  openScene();
  EXPECT_EQ(textOf(panel<QNSkyBattle>(), QNSkyBattle::kFirstClimber), "独孤寒");
  tapButton(engine::Vec2{640, 360});
  skip(3);
  // The role runs ahead of the picture: floor 6 is reached after three seconds, while the first
  // number on show is still 1 and needs more time to become 6.
  EXPECT_EQ(floor(), 6u);
  EXPECT_EQ(textOf(panel<QNSkyBattle>(), QNSkyBattle::kFirstFloorNumber), "1");
  skip(4);
  EXPECT_EQ(textOf(panel<QNSkyBattle>(), QNSkyBattle::kFirstFloorNumber), "6");

  tapButton(engine::Vec2{640, 360});
  ASSERT_TRUE(awaitField());
  // One record for each floor won before, 4, 5 and 6; only floor 7 is really fought.
  EXPECT_EQ(sent(CS_MSG_TOWER_BATTLE_RECORD).size(), 3u);
  EXPECT_EQ(sent(CS_MSG_TOWER_BATTLE_START).at(0).towerfloor(), 7u);
}

TEST_F(Tower, AResetInItsSceneLeadsBackToTheFoot) {
  enterAt(8, 7);
  openScene();
  tapButton(panel<QNSkyBattle>(), QNSkyBattle::kReset);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(textOf(panel<QNSkyBattle>(), QNSkyBattle::kFirstFloorNumber), "1");
  EXPECT_EQ(gold(), 19'950u);
}

TEST_F(Tower, ItsSceneEndsAtTheSeventiethFloor) {
  // Current 0 with 70 won is the end of this scene, which says so at once, without a tap.
  enterAt(0, 70);
  openScene();
  EXPECT_EQ(notice(), text("skybattle_max"));
}

}  // namespace
