/*
 * Looks at the town's HUD as a new role and as an advanced one, with its icons grouped, folded
 * away and joined by a countdown. It is the one chapter here that adds a third window size.
 */
#include "support/game/Hud.h"

#include "module/OfflineMop/QNOfflineMopData.h"
#include "tour/Chapter.h"

class HudTour : public WithHud<Chapter> {};

TEST_P(HudTour, ANewRole) {
  enterNew();
  // The welcome and the dark layer behind it would cover the HUD, so both are taken away by their
  // tags.
  town()->removeChildByTag(panelTags::kWelcome);
  town()->removeChildByTag(panelTags::kBlackLayer);
  picture("new");
}

TEST_P(HudTour, TheAdvancedRole) {
  enterAdvanced();
  skip(2);
  // Done before the loop, which expects the first-pay icon among the others.
  town()->changeFirstPayIcon(true);
  for (const int icon :
       {buttonTags::kRole, buttonTags::kAltar, buttonTags::kGameHelper, buttonTags::kLevelGift, buttonTags::kFirstPay,
        buttonTags::kWorship, buttonTags::kTeamCopy, buttonTags::kGuildBattle, buttonTags::kWorldBoss}) {
    EXPECT_TRUE(hudButton(icon)) << icon;
  }
  picture("advanced");
  tapHud(buttonTags::kContests);
  picture("group");
  tapButton(findFirst<engine::MenuToggle>(town()->getChildByTag(panelTags::kMenuToggle)));
  skip(0.5);
  picture("folded");
  // Asked of the model directly, without the copies' screens; the countdown button tapped below
  // depends on it.
  model->getOfflineMopData()->reqStartOfflineMop(11006002);
  skip(0.5);
  town()->closeAllLayerOnMainScene();
  skip(0.1);
  tapHud(panelTags::kCountDownButton);
  skip(1);
  EXPECT_TRUE(town()->getChildByTag(panelTags::kCountDown));
  picture("countdown");
}

// Spelled out instead of CHAPTER for the sake of 1920 x 1080. shapeOf calls that one "large", as
// its ratio is about 1.78 and its width above 1280, so the three test names differ.
INSTANTIATE_TEST_SUITE_P(On, HudTour,
                         testing::Values(engine::Size{1280, 720}, engine::Size{1280, 960}, engine::Size{1920, 1080}),
                         [](const auto& window) { return shapeOf(window.param); });
