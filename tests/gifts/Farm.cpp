/*
 * Plays the fruit tree through its panel against the practice server, from planting and treating
 * to picking, upgrading and leaving, along with the HUD's badge and countdown. The fixture puts
 * fruits into the server's world, works the panel by taps, and reads the outcome from texts, marks
 * and sent requests. Fruits fill the slots from the front, and a harvest moves the remaining ones
 * up, so an index names a fruit only until the next harvest. Each dialog needs a moment to open or
 * close before the next tap, which is what tapAndWait is for.
 */
#include "GiftsTest.h"
#include "module/Farm/QNTree.h"
#include "module/Farm/QNTreeData.h"
#include "module/Farm/QNWater.h"
#include "module/common/dialogs/QNAwardList.h"
#include "module/common/dialogs/QNItemInfo.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/countdown/QNCountDownLayer.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;
using namespace Quen::Msg;
using practice::World;

namespace {

class Farm : public GiftsTest {
 protected:
  using Fruits = std::vector<practice::Farm::Fruit>;  // ripe in so many seconds

  // Turns the waiting times into points on the server's clock: {2, 1, 30} is ripe 30 seconds after
  // entering, and 0 means at once. The list is taken by value, so the caller's stays as it was.
  void enterWith(Fruits fruits) {
    enterAdvanced([&](World& world) {
      for (practice::Farm::Fruit& fruit : fruits) fruit.ripeAt += world.now();
      world.ofRole<practice::Farm>().fruits = fruits;
    });
  }
  static QNTree* tree() { return panel<QNTree>(); }
  static Node* slot(int index) { return buttonOf(tree(), QNTree::kFirstSlot + index); }
  // Reads the label as hours, minutes and seconds: "00:01:57" gives 1 * 60 + 57 = 117. The hours
  // are left out, so it fits only times below one hour. A slot without a countdown gives -1.
  static int secondsLeft(int index) {
    const auto* label = slot(index)->getChild<QNCountDownLabel>(QNTree::kCountDown);
    if (!label) return -1;
    const std::string& time = label->getCountDownTimeForString();
    return std::stoi(time.substr(3)) * 60 + std::stoi(time.substr(6));
  }
  // One sign for each slot from the front, x for a locked one: "...xxx" has three open slots.
  static std::string locks() {
    std::string marks;
    for (int i = 0; i < QNTree::kSlots; ++i) marks += slot(i)->getChildByTag(QNTree::kLock) ? 'x' : '.';
    return marks;
  }
  void tapAndWait(const Node* button) {
    tapButton(button);
    skip(0.4);
  }
  // The slot must be empty, since that is what opens the list of seeds. Kinds count from 1 and
  // rows from 0, so kind 4 is in row 3.
  void plant(int index, int kind) {
    tapAndWait(slot(index));
    panel<TableView>()->reload();  // each row is now filled with another kind than before
    tapAndWait(buttonSaying(panel<TableView>()->getCell(kind - 1), "种植"));
  }
  // A fruit must have been chosen before, otherwise the panel only gives a notice and there is no
  // item dialog to tap.
  void treat(int button) {
    tapAndWait(buttonOf(tree(), button));
    tapAndWait(buttonOf(panel<QNItemInfo>(), QNItemInfo::kUseButton));
  }
};

TEST_F(Farm, EachFruitKeepsItsOwnTime) {
  enterAdvanced();
  EXPECT_EQ(badge(buttonTags::kFarm), 3);
  tapHud(buttonTags::kFarm);
  plant(0, 4);  // two minutes
  plant(1, 3);  // 100 seconds
  skip(1);
  const int first = secondsLeft(0), second = secondsLeft(1);
  // Planting and waiting use up about two seconds of the 120. The second fruit was planted later
  // and has lost less of its 100.
  EXPECT_NEAR(first, 117, 2);
  EXPECT_NEAR(second, 98, 2);

  tapAndWait(slot(0));
  treat(QNTree::kDust);
  skip(1);
  // About three seconds pass here for both fruits, and the dust takes another 50 from the chosen
  // one only: 53 against 3.
  EXPECT_NEAR(secondsLeft(0), first - 53, 1);
  EXPECT_NEAR(secondsLeft(1), second - 3, 1);
  EXPECT_EQ(owned(628003), 4u);
  EXPECT_FALSE(buttonOf(tree(), QNTree::kPickAll)->isShown());

  // The first fruit had about 64 seconds left and is ripe now, the second still has nearly 30 to
  // go.
  skip(66);
  EXPECT_EQ(textsOf(slot(0)), (std::vector<std::string>{"蟠桃", "可采摘"}));
  const uint32_t before = copper();
  tapAndWait(buttonOf(tree(), QNTree::kPickAll));
  EXPECT_TRUE(shows(panel<QNAwardList>(), "精铁"));
  EXPECT_EQ(copper(), before + 5000);
  tapAndWait(buttonOf(panel<QNAwardList>(), QNAwardList::kCloseButton));
  skip(1);
  // The second fruit has moved up into the emptied slot and must bring its own remaining time with
  // it.
  EXPECT_TRUE(shows(slot(0), "见闻果"));
  EXPECT_NEAR(secondsLeft(0), second - 71, 1);
  EXPECT_TRUE(textsOf(slot(1)).empty());
  EXPECT_EQ(locks(), "...xxx");

  tapAndWait(buttonOf(tree(), QNTree::kUpgrade));
  answer(QNMessageBox::kYes);
  EXPECT_EQ(locks(), "....xx");
  EXPECT_EQ(gold(), 19900u);
  tapAndWait(buttonOf(tree(), QNTree::kClose));
  // Four slots are open now and one fruit is growing, which leaves three free, as many as at the
  // start.
  EXPECT_EQ(badge(buttonTags::kFarm), 3);
}

TEST_F(Farm, EveryAwardOfAFruitHasItsNameAndCount) {
  // Kinds count from 1 up to the number of rows in the table, so a fruit that is added there is
  // tested too.
  for (uint32_t kind = 1; kind <= practice::table("farm_total.pbd").rows.size(); ++kind) {
    enterWith({{kind, 1, 0}});
    tapHud(buttonTags::kFarm);
    tapAndWait(buttonOf(tree(), QNTree::kPickAll));
    const auto* awards = findFirst<TableView>(panel<QNAwardList>());
    ASSERT_TRUE(awards);
    for (const TableCell* row : awards->getCells()) EXPECT_EQ(textsOf(row).size(), 2u) << "fruit " << kind;
  }
}

TEST_F(Farm, PlantsNothingByScrolling) {
  enterAdvanced();
  tapHud(buttonTags::kFarm);
  tapAndWait(slot(0));
  const Vec2 button = middleOf(buttonSaying(list()->getCell(3), "种植"));
  const float before = list()->getOffset().y;
  drag(button, button + Vec2{0, 110}, 0.5);
  // Shows that the list did scroll. Without this, a drag that had no effect at all would pass as
  // well.
  EXPECT_GT(list()->getOffset().y, before + 80);
  EXPECT_TRUE(sent(CS_MSG_CREATE_NEW_FRUIT).empty());
  EXPECT_TRUE(panel<QNWater>());
}

TEST_F(Farm, TreatsTheFruitThatIsLit) {
  enterWith({{1, 1, 500}, {2, 1, 1}, {3, 1, 500}});
  tapHud(buttonTags::kFarm);
  tapAndWait(slot(2));
  tapAndWait(buttonOf(tree(), QNTree::kDew));
  // These two taps fall while the item dialog is open and must not get through to the tree. A
  // harvest would take the ripe fruit from slot 1 and move the chosen one there from slot 2.
  tapButton(slot(0));
  tapButton(tree(), QNTree::kPickAll);  // would move the fruits up
  EXPECT_TRUE(dynamic_cast<MenuItem*>(slot(2))->isSelected());
  tapAndWait(buttonOf(panel<QNItemInfo>(), QNItemInfo::kUseButton));
  // The dew adds the 2 to the state the fruit was given, and it does so at index 2, where it was
  // meant to go.
  EXPECT_EQ(model->getTreeData()->getAllFruitInfoArray().at(2).state, 1u | 2);
  tapAndWait(slot(0));
  EXPECT_TRUE(dynamic_cast<MenuItem*>(slot(0))->isSelected());
}

TEST_F(Farm, SaysWhyAButtonDoesNothing) {
  enterWith({{1, 1 | 2 | 8, 500}, {2, 1 | 4, 500}});
  tapHud(buttonTags::kFarm);
  const std::tuple<int, int, const char*> cases[] = {
      {-1, QNTree::kWater, "Select_Fruit_Tips"},  {-1, QNTree::kDew, "Select_Fruit_Tips"},
      {0, QNTree::kWater, "hasUseWater"},         {0, QNTree::kDew, "hasUseXianlu"},
      {0, QNTree::kFlameAsh, "hasUseFuxianchen"}, {1, QNTree::kDust, "hasUseLingyanhui"},
  };
  for (const auto& [chosen, button, key] : cases) {
    // A choice lasts from one case to the next, so the cases without one (-1) have to stand first.
    if (chosen >= 0) tapButton(slot(chosen));
    tapButton(tree(), button);
    EXPECT_EQ(takeNotice(), text(key));
  }
  EXPECT_TRUE(sent(CS_MSG_WATER_FERT).empty());
  // Slot 1 is still chosen from the last case. Its state lacks the 2, so the dew is allowed there.
  treat(QNTree::kDew);
  EXPECT_EQ(sent(CS_MSG_WATER_FERT).at(0).beginwaterfertrqst().fruitidx(), 1u) << "the chosen one";
}

TEST_F(Farm, ShowsSixSlotsWhateverTheServerSaysAndAsksBeforeAnEmptyTreeIsLeft) {
  // Eight ripe fruits and level 9 are both more than the panel's six slots can show.
  enterWith(Fruits(8, {1, 1, 0}));
  server.change([](World& world) { world.ofRole<practice::Farm>().level = 9; });
  tapHud(buttonTags::kFarm);
  EXPECT_EQ(locks(), "......");
  tapAndWait(buttonOf(tree(), QNTree::kPickAll));
  tapAndWait(buttonOf(panel<QNAwardList>(), QNAwardList::kCloseButton));
  tapButton(tree(), QNTree::kUpgrade);
  EXPECT_EQ(takeNotice(), text("Farmzuigaoji"));

  // The harvest has emptied the tree, so closing asks first and the panel goes only after the yes.
  tapButton(tree(), QNTree::kClose);
  EXPECT_EQ(notice(), text("treeexit"));
  answer(QNMessageBox::kYes);
  EXPECT_TRUE(await([] { return !tree(); }, 1));
}

TEST_F(Farm, TheHudCountsToTheFirstFruitThatGrows) {
  enterWith({{1, 1, 500}, {2, 1, 30}, {3, 1, 7000}});
  const auto expectCountdown = [this](const char* time) {
    tapHud(panelTags::kCountDownButton);
    skip(1);
    EXPECT_TRUE(shows(panel<QNCountDownLayer>(), time)) << testing::PrintToString(textsOf(panel<QNCountDownLayer>()));
    town()->closeAllLayerOnMainScene();
    skip(0.3);
  };
  // The texts are beginnings: this one fits 20 to 29 seconds, what is left of the 30 of the second
  // fruit. The first in the list has 500.
  expectCountdown("00:00:2");
  skip(30);
  tapHud(buttonTags::kFarm);
  tapAndWait(buttonOf(tree(), QNTree::kPickAll));
  tapAndWait(buttonOf(panel<QNAwardList>(), QNAwardList::kCloseButton));
  tapAndWait(buttonOf(tree(), QNTree::kClose));
  // With the ripe fruit picked, the 500 seconds are next. Some 35 of them are gone, which leaves
  // seven minutes and some seconds.
  expectCountdown("00:07:");
  tapHud(buttonTags::kFarm);
  // Two fruits are left in slots 0 and 1, so 2 is the first free one. Its two minutes are now the
  // shortest time.
  plant(2, 4);  // two minutes
  tapAndWait(buttonOf(tree(), QNTree::kClose));
  expectCountdown("00:01:5");
}

TEST_F(Farm, TheIconFollowsAnAnswerThatComesAfterClosing) {
  enterWith({{1, 1, 500}});
  EXPECT_EQ(badge(buttonTags::kFarm), 2);
  tapHud(buttonTags::kFarm);
  // The delay starts only when the tree is open, so it holds back just the answer to the planting
  // until the panel is closed.
  server.delay(1000);
  plant(1, 4);
  tapButton(tree(), QNTree::kClose);
  skip(2);
  EXPECT_FALSE(tree());
  EXPECT_EQ(badge(buttonTags::kFarm), 1);
}

TEST_F(Farm, TreatsNothingWhileAHarvestIsOnItsWay) {
  enterWith({{1, 1, 0}, {2, 1, 500}, {3, 1, 500}});
  tapHud(buttonTags::kFarm);
  tapAndWait(slot(1));
  // The ripe fruit in slot 0 is on its way out, and the chosen one will move from slot 1 to 0. A
  // dew sent for index 1 could then reach the third fruit.
  server.delay(1000);
  tapButton(tree(), QNTree::kPickAll);
  tapAndWait(buttonOf(tree(), QNTree::kDew));
  EXPECT_FALSE(panel<QNItemInfo>()) << "the fruit is about to move to another slot";
}

TEST_F(Farm, TheGuideLeadsFromTheEmptySlotToTheWayOut) {
  for (const int delay : {0, 1500}) {
    SCOPED_TRACE(delay);
    // Takes back the delay of the round before, so that entering is not slowed down.
    server.delay(0);
    enterWith({});
    guides().setStepIsBegin(822);
    tapHud(buttonTags::kFarm);
    server.delay(delay);
    // The guide's hand is a child of the button it points at, so its parent is what has to be
    // tapped next.
    const auto pointedAt = []() -> Node* {
      for (QNCommonObject* effect : findAll<QNCommonObject>(tree())) {
        if (effect->getPicId() == "talkhand") return effect->getParent();
      }
      return nullptr;
    };
    int steps = 0;
    // Follows the hand until the tree is closed. The limit of 10 ends the loop if the guide goes
    // in circles, and the exact count of 8 is checked afterwards.
    for (; tree() && steps < 10; ++steps) {
      ASSERT_TRUE(await([&] { return pointedAt() != nullptr; }, 3)) << "after " << steps;
      tapAndWait(pointedAt());
    }
    EXPECT_EQ(steps, 8);
    skip(2);
    // The fruit's data outlive the panel, and the wait before lets the last delayed answer come
    // in.
    EXPECT_EQ(model->getTreeData()->getAllFruitInfoArray().at(0).state, 1u | 2 | 4);
  }
}

}  // namespace
