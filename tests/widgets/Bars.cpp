// What moves by itself: bars, rolling numbers, flying icons, the waiting sign.

#include "engine/draw/Label.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNWaiting.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/widgets/QNObjectAutoPath.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/common/widgets/QNScoreDynamicAdd.h"
#include "module/viewer/QNMaskSprite.h"
#include "support/PanelTest.h"

using namespace engine;

namespace {

constexpr const char* kFill = "panelkit/public/luseanniu.png";
constexpr const char* kBack = "panelkit/public/gonggonganniu.png";

// The fills of a bar of pictures, from the back.
std::vector<ProgressBar*> fillsOf(const QNProgressBar* bar) {
  std::vector<ProgressBar*> fills;
  // The fills sit under the bar's first child in drawing order: index 0 lies behind, index 1 in
  // front. A child that is no ProgressBar would come out as null.
  for (const Ptr<Node>& child : bar->getChildren()[0]->getChildren()) {
    fills.push_back(dynamic_cast<ProgressBar*>(child.get()));
  }
  return fills;
}

struct Listener : Node {
  void hear() { ++calls; }
  int calls = 0;
};

}  // namespace

using Bars = PanelTest;

TEST_F(Bars, PicturesFillWithinAFifthOfASecond) {
  QNProgressBar* bar = QNProgressBar::create();
  EXPECT_FALSE(bar->initLayer("no such.png", kBack));
  ASSERT_TRUE(bar->initLayer(kFill, kFill, kBack));
  board->addChild(bar);
  const std::vector<ProgressBar*> fills = fillsOf(bar);
  run(0.25);
  EXPECT_EQ(fills[1]->getPercent(), 60);
  EXPECT_EQ(fills[0]->getPercent(), 90);  // behind
  // 150 is cut to 100. Half of the fifth of a second covers half the way from 60: 60 + 40 / 2 =
  // 80.
  bar->setCurrentProgress(150, true);
  run(0.1);
  EXPECT_NEAR(fills[1]->getPercent(), 80, 1);
  EXPECT_EQ(fills[1]->getMiddle().x, 1);
  run(0.15);
  EXPECT_EQ(fills[1]->getPercent(), 100);
  bar->setCurrentProgress(-5);
  run(0.25);
  EXPECT_EQ(fills[1]->getPercent(), 0);
  EXPECT_EQ(bar->getCurrentProgress(), 0);
  bar->setOpacity(70);
  EXPECT_EQ(fills[1]->getOpacity(), 70);
}

TEST_F(Bars, MovesTheBarOfALayout) {
  EXPECT_FALSE(QNProgressBar::createUILoadingBar(nullptr));
  LoadingBarWidget* widget = LoadingBarWidget::create();
  widget->setPercent(20);
  QNProgressBar* bar = QNProgressBar::createUILoadingBar(widget);
  board->addChild(widget);
  board->addChild(bar);
  bar->setCurrentProgress(70);
  // From 20 to 70 in 0.2 s: after half the time 20 + 50 / 2 = 45.
  run(0.1);
  EXPECT_EQ(widget->getPercent(), 45);
  run(0.1);
  EXPECT_EQ(widget->getPercent(), 70);
  widget->removeFromParent();
  step();  // it is gone
  // The bar outlives the widget it moves. Nothing is left to compare, so the test passes by
  // getting through this run without touching the dead widget.
  bar->setCurrentProgress(10);
  run(0.3);
}

TEST_F(Bars, NumbersRollUpPlaceByPlace) {
  // Joins what the label showed after each tenth of a second. The weak pointer turns empty once
  // the number is gone, which ends the loop; a number that never ends stops after 100 rounds and
  // fails on the missing callback instead of hanging.
  const auto roll = [&](uint32_t target) {
    Label* label = Label::create("", "Arial", 24);
    board->addChild(label);
    const Weak<QNScoreDynamicAdd> score = QNScoreDynamicAdd::create(target, label);
    const Ptr<Listener> listener = make<Listener>();
    score.get()->setScoreAddEndCallBack({listener.get(), &Listener::hear});
    board->addChild(score.get());
    std::string shown;
    for (int i = 0; i < 100 && score; ++i) {
      run(0.1);
      shown += label->getText();
    }
    EXPECT_EQ(listener->calls, 1);
    return shown;
  };
  // The units come first, one at a time up to 5, then the tens: 15, 25.
  EXPECT_EQ(roll(25), "+1+2+3+4+5+15+25");
  EXPECT_EQ(roll(0), "+0");
  // The largest 32-bit value, which a signed int could not hold. Stepping like 25 does, it takes
  // as many rounds as its digits add up to, 57, and so fits into the hundred.
  EXPECT_TRUE(roll(4'294'967'295).ends_with("+4294967295"));

  QNGradualFont* title = QNGradualFont::createTitle("");
  board->addChild(title);
  // Adds 5 to 1000 in steps of 2; the last step is cut to 1 so that it lands on 1005.
  const Weak<QNScoreDynamicAdd> score = QNScoreDynamicAdd::create(5, 1000, title);
  board->addChild(score.get());
  std::string shown;
  while (score) {
    run(0.1);
    shown += title->getString();
  }
  EXPECT_EQ(shown, "↑1002↑1004↑1005");

  // Its label goes first, and so may the number by its own callback.
  Weak<Node> panel = Node::create();
  Label* label = Label::create("", "Arial", 24);
  panel.get()->addChild(label);
  QNScoreDynamicAdd* last = QNScoreDynamicAdd::create(3, label);
  // The panel owns the number and the number keeps this callback, so a strong pointer here would
  // close a circle and keep the panel alive.
  last->setScoreAddEndCallBack(Callback<>(panel.get(), [panel] { panel.get()->removeFromParent(); }));
  panel.get()->addChild(last);
  board->addChild(panel.get());
  label->removeFromParent();
  run(1);
  EXPECT_FALSE(panel);
}

TEST_F(Bars, NewThingsFlyOneAfterAnother) {
  QNObjectAutoPath* path = QNObjectAutoPath::createLinePath(1.5f, {900, 100});
  board->addChild(path);
  path->addAutoPathObject(Sprite::create(kFill), 1, 7);
  path->addAutoPathObject(Sprite::create(kFill), 1, 7);  // the same thing
  path->addAutoPathObject(Sprite::create(kFill), 2, 7);
  path->addAutoPathObject(nullptr, 3, 7);
  // Things wait before they appear. Of the four calls two count: the second repeats the pair 1, 7
  // and the last has no picture.
  EXPECT_EQ(path->getChildren().size(), 0u);
  run(0.12);
  EXPECT_EQ(path->getChildren().size(), 1u);
  run(0.1);
  ASSERT_EQ(path->getChildren().size(), 2u);
  EXPECT_GT(path->getChildren()[0]->getPosition().x, path->getChildren()[1]->getPosition().x);
  // 1.67 s have passed. The first was out by 0.12 s and flies for 1.5 s, so it has landed; the
  // second left later and is still on its way. The count stays at 2 until that one lands too, then
  // drops to 0.
  run(1.45);
  EXPECT_EQ(path->getChildren().size(), 1u);
  EXPECT_EQ(path->countObjects(), 2);
  run(0.1);
  EXPECT_EQ(path->countObjects(), 0);
  path->addAutoPathObject(Sprite::create(kFill), 1, 7);
  run(0.15);
  EXPECT_EQ(path->getChildren().size(), 1u);
}

TEST_F(Bars, MaskedPicturesHaveSensibleSizes) {
  // Each side is held between 32 and 2048 on its own, so 3000 × 100 becomes 2048 × 100 and loses
  // its proportions.
  const auto sizeFor = [](Size size) {
    Sprite* mask = Sprite::create();
    mask->setContentSize(size);
    return QNMaskSprite::create(Sprite::create(kFill), mask)->getContentSize();
  };
  EXPECT_EQ(sizeFor({10, 10}), (Size{32, 32}));
  EXPECT_EQ(sizeFor({3000, 100}), (Size{2048, 100}));
  EXPECT_FALSE(QNMaskSprite::create(nullptr, Sprite::create(kFill)));
  EXPECT_FALSE(QNMaskSprite::create(Sprite::create(kFill), nullptr));
}

TEST_F(Bars, WaitingKeepsEveryTouch) {
  const Ptr<Listener> listener = make<Listener>();
  QNMenu* menu = QNMenu::createWithMenuItem(kBack, "", "", Callback<Node*>(listener.get(), &Listener::hear));
  menu->setPosition(200, 200);
  board->addChild(menu);
  QNWaiting* waiting = QNWaiting::create();
  ASSERT_TRUE(waiting);
  board->addChild(waiting);
  step();
  const Vec2 button = middleOf(menu->getQNMenuItem());
  // The tap hits the button's middle, so the silence is due to the sign; the same tap after its
  // removal shows that the button works.
  tap(button);
  EXPECT_EQ(listener->calls, 0);
  waiting->removeFromParent();
  run(0.2);
  tap(button);
  run(0.2);
  EXPECT_EQ(listener->calls, 1);
}
