/*
 * Builds paged containers of ten numbered items and drives them with simulated touches, once for
 * each window size in kWindows. A test gets its container from show(), which puts it on the board
 * and steps once, and then aims with at(), which turns the container's own coordinates into window
 * ones. Items report to the shared listener, whose string grows by one digit per activation, so
 * "034" gives both the items and their order. The last test stands apart and checks how a toggle
 * passes its looks on to its items.
 */
#include "engine/draw/Label.h"
#include "engine/scene/Director.h"
#include "module/common/lists/GridsContainer.h"
#include "support/PanelTest.h"

using namespace engine;

namespace {

// Ten numbers in pages of 2 × 2, each 100 × 100.
class Grids : public PanelTest, public ::testing::WithParamInterface<Size> {
 protected:
  Grids() : PanelTest(GetParam()) {}

  template <class Container>
  Container* show() {
    std::vector<MenuItem*> items;
    for (int i = 0; i < 10; ++i) {
      Node* picture = ColorLayer::create({200, 100, 50, 255}, {100, 100});
      // The number is put on the picture, not on the item, so the listener reads it back through
      // getLabel().
      picture->setTag(i);
      items.push_back(Quen::GridLabel::itemWithLabel(picture, {heard.get(), &Heard::hear}));
    }
    Container* grids = Container::create(items);
    grids->setContentSize({200, 200});
    grids->setRowColumns(2, 2);
    grids->setPosition(500, 300);
    board->addChild(grids);
    step();
    return grids;
  }
  Vec2 at(const Node* grids, float x, float y) const { return grids->toWindow({x, y}); }

  struct Heard : Node {
    void hear(Node* item) { taps += std::to_string(dynamic_cast<Quen::GridLabel*>(item)->getLabel()->getTag()); }
    std::string taps;
  };
  Ptr<Heard> heard = make<Heard>();
};

}  // namespace

TEST_P(Grids, TapsActivateAndSwipesTurnPages) {
  auto* grids = show<Quen::GridsContainer>();
  // y grows upwards and items fill a page row by row from the top: (50, 150) is item 0 and (150,
  // 50) is item 3.
  tap(at(grids, 50, 150));
  tap(at(grids, 150, 50));
  tap(at(grids, 250, 150));  // the second page, which one doesn't see
  EXPECT_EQ(heard->taps, "03");

  drag(at(grids, 180, 100), at(grids, 60, 100));
  run(0.3);
  EXPECT_EQ(grids->getPage(), 1);
  tap(at(grids, 50, 150));
  EXPECT_EQ(heard->taps, "034");
  // Ten items make pages of 4, 4 and 2. Three more swipes from page 1 would lead past the end, so
  // the container stops at page 2, whose second place holds item 9.
  for (int i = 0; i < 3; ++i) drag(at(grids, 180, 100), at(grids, 60, 100));
  run(0.3);
  EXPECT_EQ(grids->getPage(), 2);
  tap(at(grids, 150, 150));
  EXPECT_EQ(heard->taps, "0349");

  grids->removeGrid(grids->getGridByTag(9));
  // Page 2 is gone, so the container falls back to page 1. One item before 5 was taken out, which
  // moves 5 up to the first place there.
  grids->removeGrid(1, 1);  // now eight: two pages
  run(0.3);
  EXPECT_EQ(grids->getPage(), 1);
  tap(at(grids, 50, 150));
  EXPECT_EQ(heard->taps, "03495");
  grids->removeAllGrids();
  run(0.3);
  tap(at(grids, 50, 150));
  // An empty container reports -1 here, not 0.
  EXPECT_EQ(grids->getSectionCount(), -1);
}

TEST_P(Grids, RadioKeepsOneChosen) {
  auto* grids = show<Quen::RadioContainer>();
  // The first item is chosen and reported before any tap. Tapping the chosen item again reports
  // nothing, hence "01" after two taps.
  EXPECT_EQ(heard->taps, "0");
  tap(at(grids, 150, 150));
  tap(at(grids, 150, 150));
  EXPECT_EQ(heard->taps, "01");
  EXPECT_EQ(grids->getHightLightIndex(), 1);
  run(0.2);
  EXPECT_FLOAT_EQ(grids->getGridByTag(1)->getScale(), 1.2f);
  // The swipe starts on item 1 and ends over item 0, yet it must not move the choice.
  drag(at(grids, 180, 150), at(grids, 60, 150));
  EXPECT_TRUE(grids->getGridByTag(1)->isSelected());
  EXPECT_FALSE(grids->getGridByTag(0)->isSelected());
}

TEST_P(Grids, GoOnAfterLeavingTheStageUnderAFinger) {
  const Ptr<Quen::GridsContainer> grids = show<Quen::GridsContainer>();
  press(at(grids.get(), 50, 150));
  grids->removeFromParent(false);
  // The container is off the stage when the finger lifts and hears nothing of it, so it has to
  // drop the pressed item by itself. The Ptr keeps it alive meanwhile.
  release();
  board->addChild(grids.get());
  EXPECT_FALSE(grids->getFirstGrid()->isSelected());
  tap(at(grids.get(), 150, 150));
  EXPECT_EQ(heard->taps, "1");
}

TEST_P(Grids, ACancelledTouchActivatesNothing) {
  auto* grids = show<Quen::GridsContainer>();
  press(at(grids, 50, 150));
  Director::get().touchCancel(0);
  step();
  EXPECT_FALSE(grids->getFirstGrid()->isSelected());
  tap(at(grids, 150, 150));
  EXPECT_EQ(heard->taps, "1");
}

TEST_P(Grids, KnowTheirNeighboursAndPlaces) {
  auto* grids = show<Quen::GridsContainer>();
  grids->setSectionInterval(30);
  // Index 7 is the last place of page 1: x = 200 + 30 + 100 = 330, y = 0 in the lower row. Index
  // 10 is past the end and gives the zero point.
  EXPECT_EQ(grids->getGridPositionByIndex(7), (Vec2{330, 0}));
  EXPECT_EQ(grids->getGridPositionByIndex(10), Vec2());
  EXPECT_EQ(grids->getNextGrid(grids->getFirstGrid()), grids->getGridByTag(1));
  EXPECT_EQ(grids->getPreviousGrid(grids->getLastGrid()), grids->getGridByTag(8));
  EXPECT_FALSE(grids->getPreviousGrid(grids->getFirstGrid()) || grids->getNextGrid(grids->getLastGrid()) ||
               grids->getNextGrid(nullptr));
  EXPECT_EQ(Quen::GridsContainer::create()->getPosition(), (Vec2{640, 360}));
}

INSTANTIATE_TEST_SUITE_P(Windows, Grids, kWindows, nameOfWindow);

TEST_F(PanelTest, AGridToggleHandsItsLooksToAllItsItems) {
  Label* hidden = Label::create("off", "Arial", 24);
  Quen::GridLabel* on = Quen::GridLabel::itemWithLabel(Label::create("on", "Arial", 24));
  Quen::GridLabel* off = Quen::GridLabel::itemWithLabel(hidden);
  off->setString("switched off");
  Quen::GridToggle* toggle = Quen::GridToggle::create({on, off});

  const Color3 green{0, 200, 0};
  toggle->setEnabled(false);
  toggle->setColor(green);
  toggle->setOpacity(80);
  // A disabled toggle doesn't switch, so "on" stays selected. The green is remembered under the
  // grey and comes out once the toggle is enabled; the opacity shows at once, even on the item
  // that is not selected.
  toggle->activate();
  EXPECT_EQ(toggle->selectedItem(), on);
  EXPECT_EQ(hidden->getColor(), (Color3{126, 126, 126})) << "grey while it is disabled";
  EXPECT_EQ(hidden->getOpacity(), 80);

  toggle->setEnabled(true);
  toggle->activate();
  EXPECT_EQ(hidden->getColor(), green);
  EXPECT_EQ(toggle->getContentSize(), hidden->getContentSize());
}
