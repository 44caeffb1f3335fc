/*
 * Visits the contests: the arena, the tower, the world boss and the escort. Most are entered by a
 * HUD button and then worked through their own panels, with skip passing the time that animations,
 * walks and server events need. Where waiting alone won't bring about a state, the test changes
 * the practice server's world or puts the node on the stage itself.
 */
#include "QNMessageBox.h"
#include "module/battle/arena/QNNewPvp.h"
#include "module/battle/escort/QNEscortAndRob.h"
#include "module/battle/escort/QNEscortGirl.h"
#include "module/battle/escort/QNShowGirlTime.h"
#include "module/battle/tower/QNSkyBattle.h"
#include "module/battle/tower/QNSkyBattleField.h"
#include "module/battle/worldBoss/QNBufState.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/battle/worldBoss/QNWorldBossTick.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/panel/QNParts.h"
#include "module/viewer/QNCountDownLabel.h"
#include "practice/server/handlers/WorldBoss.h"
#include "support/game/Fighting.h"
#include "support/game/Hud.h"
#include "tour/Chapter.h"

namespace {

class ContestsTour : public Fighting<WithHud<Chapter>> {};

TEST_P(ContestsTour, WinsInTheArena) {
  enterAdvanced();
  tapHud(buttonTags::kArena);
  skip(1);
  picture("arena");
  // The fifth rival, as the tags count up from kFirstRival.
  tapButton(panel<QNNewPvp>(), QNNewPvp::kFirstRival + 4);
  EXPECT_TRUE(fightAndLeave());
  skip(1.2);
  tapButton(panel<QNNewPvp>(), QNNewPvp::kRankAward);
  tapButton(panel<QNNewPvp>(), QNNewPvp::kBox);
  skip(1.5);
  picture("arenaAward");
  skip(4.3);
  picture("arenaWon");
}

TEST_P(ContestsTour, ClimbsTheTower) {
  enterAdvanced();
  tapHud(buttonTags::kTower);
  picture("tower");
  tapButton(panel<QNSkyBattleField>(), QNSkyBattleField::kReset);
  answer(QNMessageBox::kYes);
  tapButton(panel<QNSkyBattleField>(), QNSkyBattleField::kClose);
  skip(0.4);

  engine::Scene* scene = engine::Scene::create();
  scene->addChild(QNSkyBattle::create());
  // The tower scene is pushed over the town, not put in its place, so closing it has to bring the
  // town back on stage.
  engine::Director::get().pushScene(scene);
  tapButton(engine::Vec2{640, 360});
  skip(2.5);
  picture("towerScene");
  tapButton(panel<QNSkyBattle>(), QNSkyBattle::kClose);
  EXPECT_TRUE(town()->isOnStage());
}

TEST_P(ContestsTour, FightsTheWorldBoss) {
  // Wraps a change to the boss event, so that a step names only what it alters in the server's
  // world.
  const auto change = [this](const std::function<void(practice::BossEvent&)>& how) {
    server.change([&](practice::World& world) { how(world.of<practice::BossEvent>()); });
  };
  enterAdvanced();
  tapHud(buttonTags::kWorldBoss);
  ASSERT_TRUE(await([] { return QNWorldBoss::get() != nullptr; }));
  skip(3);
  picture("bossComing");
  tapButton(QNWorldBoss::get()->getChildByTag(QNWorldBoss::kGoldBonus), QNBufState::kButton);
  skip(25);
  // Walking to this object leads into the fight; no button is tapped for it.
  town()->runToStageObj(9900001);
  ASSERT_TRUE(awaitField());
  skip(2);
  picture("bossFight");
  // The result isn't checked, unlike in the arena: the boss still has to be brought down further
  // on.
  fightAndLeave();
  tapButton(findFirst<QNMenuItem>(QNWorldBoss::get()->getChildByTag(QNWorldBoss::kBonusIcon)));
  skip(1);
  picture("bossRanking");
  // With one life left the boss falls during the wait that follows, without another fight by this
  // role.
  change([](practice::BossEvent& event) { event.life = 1; });
  skip(5.6);
  picture("bossBeaten");
  town()->runToStageObj(9900021);
  // The box opens only once the player has walked up to it, hence the wait for its panel.
  ASSERT_TRUE(await([] { return panel<QNCommonAward>() != nullptr; }));
  picture("bossBox");
}

TEST_P(ContestsTour, EscortsAGirl) {
  enterAdvanced();
  tapHud(buttonTags::kEscort);
  // The tag comes from the girl's index, so the tap doesn't depend on where her widget lies.
  tapButton(widgetOf(panel<QNEscortGirl>(), QNEscortGirl::getTagByGirlIndex(5)));
  picture("girls");
  tapButton(panel<QNEscortGirl>(), QNEscortGirl::kEscort);
  answer(QNMessageBox::kYes);
  skip(20);
  picture("road");
  tapButton(findFirst<QNGirlInfo>(stage()));
  skip(0.5);
  picture("robbing");
  // Declines the robbery, so no battle starts and the escort panel can be closed next.
  answer(QNMessageBox::kNo);
  tapButton(panel<QNEscortAndRob>(), QNEscortAndRob::kClose);

  // The two lines that no screen has.
  QNParts::put(town(), QNShowGirlTime::create(), {.at = {480, 180}, .z = QNLayout::kTopZ});
  // Placed 40 below the line above, so that one picture holds both.
  QNParts::put(town(), QNWorldBossTick::create(0.5, QNCountDownLabel::COUNTDOWN_HOURS, {}),
               {.at = {480, 140}, .z = QNLayout::kTopZ});
  skip(2);
  picture("lines");
}

CHAPTER(ContestsTour);

}  // namespace
