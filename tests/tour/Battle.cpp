/*
 * Plays whole battles through the game's own screens and stops them at chosen moments for
 * pictures. A test enters as a new or an advanced role, starts a copy by its id, waits for the
 * field, then lets fightUntil run the battle until a tagged node turns up. The tags are the link
 * to the battle code: some hang on the battle itself, others on its units. A battle must be fought
 * to its end and left before the test enters again.
 */
#include "module/battle/field/QNBattleObject.h"
#include "module/battle/worldBoss/QNBufState.h"
#include "module/role/power/QNBattlePowerFloatDisplay.h"
#include "support/game/Fighting.h"
#include "tour/Chapter.h"

class BattleTour : public Fighting<Chapter> {
 protected:
  // False while there is no battle, so a condition can be polled before the field exists.
  static bool has(int tag) { return battle() && battle()->getChildByTag(tag); }
  // Looks on each unit rather than on the battle, since floats and buffs hang there.
  static bool isAnyoneShowing(int tag) {
    return std::ranges::any_of(findAll<QNBattleObject>(battle()),
                               [tag](auto* unit) { return unit->getChildByTag(tag); });
  }
};

TEST_P(BattleTour, ANewRoleWinsItsFirstCopy) {
  enterNew();
  startBattle(QNInstanceMgr::kGuidedCopy);
  ASSERT_TRUE(awaitField());
  picture("entering");
  ASSERT_TRUE(fightUntil([] { return isAnyoneShowing(QNBattleObject::kFirstFloatTag); }));
  run(0.15);
  picture("blow");
  ASSERT_TRUE(fightToEnd());
  picture("levelUp");
  EXPECT_TRUE(leaveBattle());
}

TEST_P(BattleTour, AFormationFightsThroughAnEliteCopy) {
  enterAdvanced();
  startBattle(101006002);
  ASSERT_TRUE(awaitField());
  ASSERT_TRUE(await([] { return findAll<QNBattleUnit>(battle())[0]->getState() == QNBattleUnit::State::Ready; }, 60));
  run(0.8);
  picture("field");
  ASSERT_TRUE(fightUntil([] { return has(Battle::kArrow); }));
  picture("arrow");
  ASSERT_TRUE(fightUntil([] { return has(Battle::kBlink); }));
  run(0.3);
  // Passes when the blink has been removed or is merely hidden, as its node may outlast a flash.
  ASSERT_TRUE(await([] { return !has(Battle::kBlink) || !battle()->getChildByTag(Battle::kBlink)->isVisible(); }, 1));
  picture("bigSkill");  // not in one of its white flashes
  // The third buff tag, counted from kFirstBuffTag.
  ASSERT_TRUE(fightUntil([] { return isAnyoneShowing(QNBattleObject::kFirstBuffTag + 2); }));
  run(0.4);
  picture("burning");
  ASSERT_TRUE(fightToEnd());
  picture("result");
  EXPECT_TRUE(leaveBattle());
}

TEST_P(BattleTour, BannersTellOfVictoryAndDefeat) {
  enterAdvanced();
  startBattle(12006001, BATTLE_DIALOG);
  ASSERT_TRUE(fightToEnd());
  picture("victory");
  EXPECT_TRUE(leaveBattle());

  enterNew([](practice::World& world) { world.role().set_maxcopyid(12006002); });
  startBattle(101006003);
  ASSERT_TRUE(awaitField());
  run(1.9);
  picture("outmatched");
  ASSERT_TRUE(fightToEnd());
  picture("defeat");
  // False here means a lost battle; after a victory the same call gives true.
  EXPECT_FALSE(leaveBattle());
}

TEST_P(BattleTour, ShowsWhatOtherScreensBorrow) {
  enterAdvanced();
  float x = 120;
  for (engine::Node* node : std::initializer_list<engine::Node*>{
           QNBufState::create(QNBufState::kForCopper, {}), QNBufState::create(QNBufState::kForGold, {}),
           QNBufTips::create("攻击力提高 10%"), QNBattlePowerFloatDisplay::create(12800, 13150)}) {
    ASSERT_TRUE(node);
    node->setPosition(x += 150, 300);
    // The step comes before the use, so the four nodes stand at x 270, 420, 570 and 720.
    town()->addChild(node, QNLayout::kTopZ);
  }
  run(0.5);
  picture("widgets");
  // The power display has to remove itself; nothing here closes it.
  EXPECT_TRUE(await([] { return !panel<QNBattlePowerFloatDisplay>(); }, 3));
}

CHAPTER(BattleTour);
