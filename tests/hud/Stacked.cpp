// Two panels at once: a late answer, a second finger or an invitation brings one over the other.
#include "MenusTest.h"
#include "engine/scene/Director.h"
#include "hud/Panels.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "support/game/Openers.h"

using namespace engine;

namespace {

// Each entry serves as the later panel through the test's parameter and as the first one in its
// loop, so both orders of a pair are tried.
const std::vector<Opener> windows = [] {
  std::vector<Opener> all(std::begin(openers), std::end(openers));
  all.push_back({"worldMap", hud::call<&QNMainScene::enterMap>});
  all.push_back({"strangersPlate", [](QNMainScene& town) { town.openPlayerInfo("云中鹤", 2, 1, 12); }});
  return all;
}();

// The player's plate is let in by its tag, so that open() finds it and closeAll() removes it too.
bool isOverTheTown(const Node& child) { return hud::isWindow(child) || child.getTag() == panelTags::kPlayerInfo; }

class Stacked : public MenusTest, public testing::WithParamInterface<Opener> {
 protected:
  using Items = std::vector<MenuItem*>;

  // Null when it doesn't come: some close each other, or themselves.
  Ptr<Node> open(const Opener& opener) {
    // A copy, because opening changes the town's list; the new panel is the one this copy lacks.
    const std::vector<Ptr<Node>> before = town()->getChildren();
    opener.open(*town());
    // Gives the panel time to arrive. One that takes longer counts as not coming.
    skip(0.45);
    for (const Ptr<Node>& child : town()->getChildren()) {
      if (isOverTheTown(*child) && !std::ranges::count(before, child)) return child;
    }
    return nullptr;
  }

  void closeAll() {
    // Copied because each removal changes the list that would otherwise be walked.
    const std::vector<Ptr<Node>> children = town()->getChildren();
    for (const Ptr<Node>& child : children) {
      if (isOverTheTown(*child)) child->removeFromParent();
    }
  }

  // At which of the points a finger that comes down, and is taken back, presses one of these buttons.
  std::vector<Vec2> pressing(const std::vector<Vec2>& points, const Items& items) {
    const auto countPressed = [&items] { return std::ranges::count_if(items, &MenuItem::isSelected); };
    // Selected items are counted before any touch, and only a rise above that number is a press.
    const auto atRest = countPressed();  // a chosen tab
    std::vector<Vec2> pressed;
    for (const Vec2 point : points) {
      Director::get().touchDown(0, point);
      step(0);
      if (countPressed() > atRest) pressed.push_back(point);
      // Cancelled and not lifted, so that no button acts and the panel stays as it is for the next
      // point.
      Director::get().touchCancel(0);
    }
    step(0);
    return pressed;
  }

  static std::vector<Vec2> middlesOf(const Items& items) {
    std::vector<Vec2> points;
    for (const MenuItem* item : items) points.push_back(middleOf(item));
    return points;
  }
};

TEST_P(Stacked, TheOneInFrontHasTheTouches) {
  enter();
  const Opener& later = GetParam();
  const Ptr<Node> alone = open(later);
  const Items buttons = findAll<MenuItem>(alone.get());
  // Some buttons may not answer even with nothing over them. Only those that do here are expected
  // to answer later.
  const std::vector<Vec2> answering = pressing(middlesOf(buttons), buttons);
  for (const Opener& first : windows) {
    SCOPED_TRACE(first.name);
    closeAll();
    Ptr<Node> lower = open(first);
    Ptr<Node> upper = lower ? open(later) : nullptr;
    // Skips pairs that never stand together: one didn't come, the second closed the first, another
    // panel came instead, or both are the same.
    if (!upper || !lower->isOnStage() || upper->getTag() != alone->getTag() || first.open == later.open) continue;
    const std::vector<Ptr<Node>>& inOrder = town()->getChildren();
    // The node further on in the children's list is in front. After the swap, upper is the front
    // one, whichever was opened first.
    const bool laterIsInFront = std::ranges::find(inOrder, lower) < std::ranges::find(inOrder, upper);
    if (!laterIsInFront) std::swap(lower, upper);

    const Items hidden = findAll<MenuItem>(lower.get());
    std::vector<Vec2> covered = middlesOf(hidden);
    // Where the front panel isn't touched, a button below may rightly answer, so those points are
    // left out.
    std::erase_if(covered, [&](Vec2 point) { return !upper->isTouched({.location = point}); });
    EXPECT_EQ(pressing(covered, hidden), std::vector<Vec2>()) << "hidden buttons answer";
    // The answering points were measured on the later panel and mean nothing for the other one.
    if (laterIsInFront) {
      EXPECT_EQ(pressing(answering, findAll<MenuItem>(upper.get())), answering) << "buttons in front are dead";
    }
  }
}

TEST_F(MenusTest, APackageThatArrivesInTheMallWaitsBehindIt) {
  enter();
  town()->enterMarket(0);
  skip(0.45);
  town()->openPlayerPackage();
  skip(0.45);
  // The package is already there while the mall is open. Closing the mall must leave it, and only
  // its own button ends it.
  ASSERT_TRUE(child(panelTags::kPlayerPackage));
  tapButton(panel<QNMarketLayer>(), QNMarketLayer::kClose);
  skip(0.3);
  EXPECT_FALSE(panel<QNMarketLayer>());
  tapButton(panel<QNCommonAward>(), QNCommonAward::kCloseButton);
  skip(0.3);
  EXPECT_FALSE(child(panelTags::kPlayerPackage));
}

// Names become part of the test names, so each must be unique and made of letters, digits or
// underscores.
INSTANTIATE_TEST_SUITE_P(Over, Stacked, testing::ValuesIn(windows),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
