// Countdowns, amounts of money, the experience bar, and the boxes that hold such things.

#include "DialogsTest.h"
#include "engine/draw/Label.h"
#include "module/common/time/QNTime.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/common/widgets/QNScoreDynamicAdd.h"
#include "module/countdown/QNCountDownLayer.h"
#include "module/viewer/QNCountDownLabel.h"
#include "module/viewer/QNGoldAndCopperLayer.h"

using namespace engine;

namespace {

// Checks widgets whose content follows something else: the clock, the role's money, the size of
// their children, or experience gained. For countdowns the tests move the clock by hand with
// setTime and read the label's text, so hours pass without waiting. For money and experience they
// send role data through setRole and look at what the widget made of it. Order matters in both:
// the starting time or role must be set before the widget is created, because that is where it
// begins.
class Numbers : public DialogsTest {
 protected:
  static constexpr int64_t kMidnight = 1'700'179'200;  // 2023-11-17, Greenwich

  // In seconds of that day, as the server counts them.
  void setTime(int64_t second) {
    // Takes off the difference between the two clocks, so that the server's time comes out at the
    // wanted second, then turns seconds into milliseconds. The step after it gives labels a chance
    // to notice.
    clock::set((kMidnight + second - QNTime::getDiffTime()) * 1000);
    step(0);
  }
  // Hours may pass 24 to reach the next day: at(24, 30) is 88200, half past midnight.
  static constexpr int64_t at(int hour, int minute = 0, int second = 0) { return hour * 3600 + minute * 60 + second; }

  const Ptr<Counter> counter = make<Counter>();
};

}  // namespace

TEST_F(Numbers, CountsDownToItsEnd) {
  // Type 2 counts hours from its creation: 1.5 is 5400 seconds, so one second later 01:29:59 is
  // left. Type 1 runs to an hour of the day and is done a second early: from 10:20:30 to 12 it
  // shows 01:39:29, not 01:39:30. Type 3 ends at an absolute second and shows days, rounded up,
  // above 86400 seconds: 99999 left is two days, exactly 86400 is 24:00:00. An unknown type is
  // over at once.
  const struct {
    int type;
    double time;
    int64_t start, now;
    const char* text;
  } cases[] = {
      {2, 1.5, at(12), at(12), ""},  // with the next second
      {2, 1.5, at(12), at(12, 0, 1), "01:29:59"},
      {2, 1.5, at(12), at(13, 29, 59), "00:00:01"},
      {2, 1.5, at(12), at(13, 30), "00:00:00"},
      {2, 29 / 3600.0, at(12), at(12, 0, 1), "00:00:28"},
      {2, 2, at(23), at(24, 30), "00:30:00"},  // over midnight
      {2, 101, at(12), at(12, 0, 1), "100:59:59"},
      {1, 12, at(10), at(10, 20, 30), "01:39:29"},
      {1, 20.5, at(21), at(24, 0, 0), "20:29:59"},
      {1, 20.5, at(20), at(20, 29, 59), "00:00:00"},
      {3, kMidnight + 100'000.0, 0, 1, "剩余2天"},
      {3, kMidnight + 100'000.0, 0, 100'000 - 86'400, "24:00:00"},
      {3, kMidnight - 5.0, 0, 1, "00:00:00"},
      {9, 5, 0, 1, "00:00:00"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(std::to_string(each.type) + " " + std::to_string(each.time) + " " + each.text);
    counter->calls = 0;
    setTime(each.start);
    QNCountDownLabel* label = QNCountDownLabel::create(each.time, each.type);
    label->timeEndCallback({counter.get(), &Counter::call});
    board->addChild(label);
    setTime(each.now);
    EXPECT_EQ(label->getCountDownTimeForString(), each.text);
    EXPECT_EQ(label->getOnlineTime(), each.now - each.start);
    // Some 139 hours on, past the end of even the 101 hour case. The second step shows that the
    // end is reported once, not at every step after it.
    setTime(each.now + 500'000);
    setTime(each.now + 500'001);
    EXPECT_EQ(counter->calls, 1);
    label->removeFromParent();
  }
}

TEST_F(Numbers, ACountdownStartsAgainAndMayEndItsPanel) {
  setTime(0);
  QNCountDownLabel* label = QNCountDownLabel::create(static_cast<double>(kMidnight + 5), 3);
  const Weak<Node> panel = Node::create();
  panel.get()->addChild(label);
  board->addChild(panel.get());
  setTime(5);
  EXPECT_EQ(label->getCountDownTimeForString(), "00:00:00");
  label->setTime(static_cast<double>(kMidnight + 20));
  // The callback removes the panel that holds the label while the label is still reporting its
  // end. It captures a weak pointer because a strong one would close a ring, panel to label to
  // callback to panel, and the panel would never go.
  label->timeEndCallback(Callback<>(panel.get(), [panel] { panel.get()->removeFromParent(); }));
  setTime(10);
  EXPECT_EQ(label->getCountDownTimeForString(), "00:00:10");
  setTime(20);
  EXPECT_FALSE(panel);
}

TEST_F(Numbers, TheDropDownSaysWhatIsReady) {
  EXPECT_EQ(QNCountDownLayer::create()->getContentSize(), (Size{236, 62}));
  setTime(at(23, 59));
  const Weak<QNCountDownLayer> layer = QNCountDownLayer::create(
      {{2000, "GirlBtn.png", 2}, {2001, "lixianguajiBtn.png", 0.5}, {2002, "shenshuBtn.png", 0.025}});
  board->addChild(layer.get());
  EXPECT_EQ(layer.get()->getContentSize(), (Size{398, 124}));
  const Node* background = layer.get()->getChildByTag(QNCountDownLayer::kBackground);
  EXPECT_EQ(background->getChildByTag(2002)->getPosition(), (Vec2{74, 62}));
  const auto textOf = [&](int tag) {
    // Each timer's tag leads to two labels: 2001 has its countdown at 2101 and its finished text
    // at 501. Just one of them may be seen at a time.
    const auto* left = background->getChild<QNCountDownLabel>(tag + 100);
    const auto* done = background->getChild<Label>(500 + tag - 2000);
    EXPECT_NE(left->isVisible(), done != nullptr);
    return done ? done->getText() : left->getCountDownTimeForString();
  };
  // 90 seconds after the start: the 0.025 hours of 2002 are just used up, and 2000 has 7200 - 90 =
  // 7110 seconds left.
  setTime(at(24, 0, 30));
  EXPECT_EQ(textOf(2000), "01:58:30");
  EXPECT_EQ(textOf(2002), model->getString("cangain"));
  setTime(at(25));
  EXPECT_EQ(textOf(2001), model->getString("Done"));
  tapButton(background->getChild<QNMenu>(2001)->getQNMenuItem());
  EXPECT_FALSE(layer);
}

TEST_F(Numbers, MoneyFollowsTheRole) {
  // From 10000 on, COUNT_WHOLE cuts off the rest (19999 gives 1万), while COUNT_POINT keeps one
  // rounded decimal and drops a zero: 1234567 further down gives 123.5万. COUNT_FULL does not
  // shorten.
  const struct {
    QN_COUT_TYPE type;
    uint64_t amount;
    const char* text;
  } cases[] = {
      {COUNT_FULL, 12345, "12345"},  {COUNT_WHOLE, 9999, "9999"}, {COUNT_WHOLE, 19999, "1万"},
      {COUNT_POINT, 9999, "9999"},   {COUNT_POINT, 10000, "1万"}, {COUNT_POINT, 15000, "1.5万"},
      {COUNT_POINT, 12345, "1.2万"},
  };
  for (const auto& each : cases) EXPECT_EQ(QNGoldAndCopperLayer::getWithFormat(each.amount, each.type), each.text);

  QNGoldAndCopperLayer* gold = QNGoldAndCopperLayer::create(PROPERTY_GOLD, true, COUNT_POINT, true);
  board->addChild(gold);
  const auto shown = [&] { return gold->getChild<Label>(2)->getText(); };
  EXPECT_EQ(shown(), "100");
  const float before = gold->getContentSize().width;
  // Nothing is called on gold here; the layer has to learn of the new amount by itself.
  setRole(1'234'567, 0);
  EXPECT_EQ(shown(), "123.5万");
  EXPECT_GT(gold->getContentSize().width, before);
  gold->setRoom(40);
  const auto width = [&] { return gold->getChild<Label>(2)->getBoundingBox().size.width; };
  EXPECT_FLOAT_EQ(width(), 40);
  setRole(0, 0);
  EXPECT_EQ(shown(), "0");
  // Equal widths mean a scale of 1: text squeezed into the room of 40 must get its full size back
  // once it is short enough.
  EXPECT_EQ(width(), gold->getChild<Label>(2)->getContentSize().width);
  gold->setFontName("Other");
  for (const int part : {1, 2}) EXPECT_EQ(gold->getChild<Label>(part)->getFont(), "Other");

  // The layer lives on without its labels. Both a change of the role's money and setShadow must
  // cope with that.
  gold->removeAllChildren();
  step();
  setRole(5, 0);  // must not read what is gone
  gold->setShadow(true);
}

TEST_F(Numbers, BoxesGrowWithWhatTheyHold) {
  const auto makeNode = [](Size size) {
    Node* node = Node::create();
    node->setContentSize(size);
    return node;
  };
  QNTipsAutoSizeHorizontal* row = QNTipsAutoSizeHorizontal::create();
  // The gap goes before each child and not after the last: 2 + 30 + 2 + 40 = 74. Children hang
  // from the top edge, so the one 10 high sits at y = 10 in a row 20 high.
  row->setPaddingMid(2);
  row->addChildNode(makeNode({30, 10}));
  row->addChildNode(makeNode({40, 20}));
  row->updateContentSize();
  EXPECT_EQ(row->getContentSize(), (Size{74, 20}));
  EXPECT_EQ(row->getChildByTag(0)->getPosition(), (Vec2{2, 10}));
  EXPECT_EQ(row->getChildByTag(1)->getPosition(), (Vec2{34, 0}));

  Sprite* background = Sprite::create("panelkit/public/xiaodi.png");  // 200 × 140
  QNTipsAutoSize* column = QNTipsAutoSize::create(background);
  column->addChildNode(makeNode({50, 100}));
  column->updateContentSize();
  EXPECT_EQ(column->getContentSize(), (Size{200, 140}));
  EXPECT_EQ(column->getChildByTag(0)->getPosition(), (Vec2{0, 40}));
  // 100 + 110 = 210 is more than the picture's 140, so it is stretched by 210 / 140 = 1.5. Below
  // that the picture's own height is the least the box can have, as the empty column shows.
  column->addChildNode(makeNode({50, 110}));
  column->updateContentSize();
  EXPECT_EQ(column->getContentSize(), (Size{200, 210}));
  EXPECT_FLOAT_EQ(background->getScaleY(), 1.5f);
  column->removeAll();
  column->updateContentSize();
  EXPECT_EQ(column->getContentSize(), (Size{200, 140}));
  EXPECT_FLOAT_EQ(background->getScaleY(), 1);
}

TEST_F(Numbers, TheExperienceBarGoesThroughTheLevels) {
  // getExpToUpgrade takes a distance from the role's present level, hence the - 3. This holds only
  // while the role is at level 3, so it must not be used after the last setRole.
  const auto needed = [&](uint32_t level) {
    return model->getPropertyInstance()->getExpToUpgrade(kRole, static_cast<int>(level) - 3);
  };
  ASSERT_GT(needed(1), 0u);
  setRole(0, 0, 3, needed(3) / 2);
  const uint32_t half = needed(1) / 2;
  // The second row starts halfway through level 1, fills it, passes level 2 and ends halfway
  // through 3: two level ups and 50 percent. Where the gain reaches a limit but the role did not
  // rise, the bar stays full and no level up is announced. Without a role it stays empty.
  const struct {
    QNScoreDynamicAdd::Before before;
    uint32_t gain;
    int percent;
    unsigned levelUps;
  } cases[] = {
      {{kRole, 3, 0}, needed(3) / 2, 50, 0},
      {{kRole, 1, half}, needed(1) - half + needed(2) + needed(3) / 2, 50, 2},
      {{kRole, 2, 0}, needed(2), 100, 0},      // exactly the level
      {{kRole, 3, 0}, 2 * needed(3), 100, 0},  // the server gave no new level
      {{kRole, 999, 0}, 25, 100, 0},           // no level above this one
      {{0, 1, 0}, 25, 0, 0},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.gain);
    QNProgressBar* bar = QNProgressBar::create();
    ASSERT_TRUE(bar->initLayer("panelkit/public/shuzidi.png", "panelkit/public/shuzidi.png"));
    Label* label = Label::create("", "Arial", 20);
    board->addChild(bar);
    // heard counts over the whole test, so only the difference belongs to this case.
    const unsigned before = heard("qnRoleUpGrade");
    const Weak<QNScoreDynamicAdd> score = QNScoreDynamicAdd::create(each.gain, label, each.before, bar, nullptr);
    score.get()->setScoreAddEndCallBack({counter.get(), &Counter::call});
    counter->calls = 0;
    bar->addChild(score.get());
    bar->addChild(label);
    run(0.5);
    EXPECT_EQ(label->getText(), "");
    run(10);
    EXPECT_FALSE(score);
    EXPECT_EQ(counter->calls, 1);
    EXPECT_EQ(label->getText(), std::to_string(each.gain));
    EXPECT_NEAR(bar->getCurrentProgress(), each.percent, 1);
    EXPECT_EQ(heard("qnRoleUpGrade") - before, each.levelUps);
    bar->removeFromParent();
  }

  // One more than an int can hold, and two thousand million levels above the one before. create
  // must still return, also without a label, and leave the bar empty.
  setRole(0, 0, 1U << 31);  // while it fought
  QNProgressBar* bar = QNProgressBar::create();
  ASSERT_TRUE(bar->initLayer("panelkit/public/shuzidi.png", "panelkit/public/shuzidi.png"));
  EXPECT_TRUE(QNScoreDynamicAdd::create(25, nullptr, {kRole, 3, 0}, bar, nullptr));
  EXPECT_EQ(bar->getCurrentProgress(), 0);
}
