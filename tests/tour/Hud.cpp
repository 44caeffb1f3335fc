#include "support/game/Hud.h"

#include "tour/Chapter.h"

class HudTour : public WithHud<Chapter> {};

TEST_P(HudTour, ANewRole) {
  enterNew();
  town()->removeChildByTag(panelTags::kWelcome);
  town()->removeChildByTag(panelTags::kBlackLayer);
  picture("new");
}

TEST_P(HudTour, TheAdvancedRole) {
  enterAdvanced();
  town()->closeAllLayerOnMainScene();  // the day's award
  skip(0.1);
  picture("advanced");
  tapHud(buttonTags::kContests);
  picture("group");
  tapButton(findFirst<engine::MenuToggle>(town()->getChildByTag(panelTags::kMenuToggle)));
  skip(0.5);
  picture("folded");
}

INSTANTIATE_TEST_SUITE_P(On, HudTour,
                         testing::Values(engine::Size{1280, 720}, engine::Size{1280, 960}, engine::Size{1920, 1080}),
                         [](const auto& window) { return shapeOf(window.param); });
