#pragma once

#include "engine/scene/Director.h"
#include "module/battle/field/QNBattleSceneController.h"
#include "module/battle/field/QNBattleUnitInfo.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/result/QNBattleResult.h"
#include "support/game/PlayTest.h"

// Lets a test or a chapter of the tour play battles, in long frames:
//
//   class ArenaTest : public Fighting<PlayTest> {};
//   tapButton(panel<QNNewPvp>(), 12100);
//   EXPECT_TRUE(fightAndLeave());  // won; the town is back
template <class Base>
class Fighting : public Base {
 protected:
  using Base::Base;
  using Battle = QNBattleSceneController;

  static Battle* battle() { return find<Battle>(); }

  void startBattle(uint32_t copyId, EBattleType type = BATTLE_COPY) {
    this->model->getQNInstanceMgr()->fight(type, copyId);
  }

  // Until both sides stand on the field.
  bool awaitField() {
    return this->await(
        [] { return battle() && battle()->getChildByTag(Battle::kBar) && !engine::Director::get().isFading(); });
  }

  // Until something is so. Meanwhile it uses every big skill, passes the story and takes the arrows.
  bool fightUntil(const std::function<bool()>& condition) {
    for (int frames = 0; frames < 4000 && !condition(); ++frames) {
      if (!battle()) this->await([] { return battle() != nullptr; }, 0.2);
      this->step(0.2);
      if (battle() && !condition()) actInBattle();
    }
    return condition();
  }

  // Its banner or its whole result panel shows, or it has left by itself.
  static bool isBattleOver() {
    const QNBattleResult* result = find<QNBattleResult>();
    return !battle() || find<QNBattleResultWinOrFail>() || (result && result->isComplete());
  }

  // From the tap that starts a battle.
  bool fightToEnd() { return awaitField() && fightUntil(isBattleOver); }

  // Taps banner or panel away; true when they told of a win.
  bool leaveBattle() {
    using Banner = QNBattleResultWinOrFail;
    const Banner* banner = find<Banner>();
    const QNBattleResult* result = find<QNBattleResult>();
    const bool won = result || (banner && banner->isWon());
    if (banner) this->tapButton(banner, won ? Banner::kWinButton : Banner::kFailButton);
    if (result) this->tapButton(result, QNBattleResult::kClose);
    EXPECT_TRUE(this->await([] { return PlayTest::town() && PlayTest::town()->isOnStage(); }, 2)) << "the battle stays";
    this->step();  // what has waited for the town
    return won;
  }

  bool fightAndLeave() {
    EXPECT_TRUE(fightToEnd()) << "the battle doesn't end";
    return leaveBattle();
  }

 private:
  template <class T>
  static T* find() {
    return findFirst<T>(engine::Director::get().getRunningScene());
  }

  void actInBattle() {
    if (battle()->getChildByTag(Battle::kTalk)) return this->tap(engine::Vec2{640, 300});
    if (const engine::Node* arrow = battle()->getChildByTag(Battle::kArrow)) return this->tap(arrow);
    for (const QNBattleUnit* head : findAll<QNBattleUnit>(battle())) {
      if (head->getState() == QNBattleUnit::State::Ready) return this->tap(head);
    }
  }
};
