/*
 * Tests the scrolling table by what is on stage after an offset, a touch or a reload. The panel is
 * source and listener at once: the table asks it for cells and tells it of touches, which it
 * records, and two hooks let a test act in the middle of such a call. Window y points up and the
 * table stands at (100, 100), so the view ends at y = 300. A vertical offset runs from 0, the
 * bottom of the content, down to view less content: 200 - 20 × 50 = -800 shows the top.
 */
#include <functional>

#include "UiFixture.h"
#include "engine/ui/TableView.h"

using namespace engine;

namespace {

// A panel with a list: rows of 50 points, 300 × 200 of them to be seen at (100, 100).
class Panel : public Layer, public TableSource, public TableEvents {
 public:
  int countCells(TableView*) override { return count; }
  Size getCellSize(TableView*, int) override { return {50, 50}; }
  TableCell* makeCell(TableView* table, int index) override {
    // Runs before a cell is taken, so a hook that reloads does so while the table is still waiting
    // for this one.
    if (onMake) onMake(index);
    TableCell* cell = table->takeReusableCell();
    if (!cell) {
      cell = TableCell::create();
      ++made;
    }
    return cell;
  }
  void onCellTouched(TableView*, TableCell* cell) override {
    touched.push_back(cell->getIndex());
    if (onTouch) onTouch();
  }
  void onCellHighlighted(TableView*, TableCell* cell) override { events += "+" + std::to_string(cell->getIndex()); }
  void onCellUnhighlighted(TableView*, TableCell* cell) override { events += "-" + std::to_string(cell->getIndex()); }

  int count = 20;
  int made = 0;
  std::vector<int> touched;
  std::string events;
  std::function<void()> onTouch;
  std::function<void(int)> onMake;
};

class TableTest : public UiTest {
 protected:
  TableView* makeTable(int count, TableView::Direction direction = TableView::Direction::Vertical) {
    panel = make<Panel>();
    panel->count = count;
    scene->addChild(panel);
    table = TableView::create(panel, Size{300, 200}, direction);
    table->setEvents(panel);
    table->setPosition(100, 100);
    panel->addChild(table);
    return table;
  }

  // The indexes on stage; each cell must be in the container, and nothing else.
  std::vector<int> shown() const {
    std::vector<int> indexes;
    for (const TableCell* cell : table->getCells()) {
      EXPECT_EQ(cell->getParent(), table->getContainer());
      indexes.push_back(cell->getIndex());
    }
    EXPECT_EQ(table->getContainer()->getChildren().size(), indexes.size());
    return indexes;
  }
  // Measured from the lower edge of the view, which is at y = 100: 150 is the topmost of its four
  // rows.
  float bottomOf(int index) const { return table->getCell(index)->toWindow({}).y - 100; }

  Panel* panel = nullptr;
  TableView* table = nullptr;
};

using Indexes = std::vector<int>;

}  // namespace

TEST_F(TableTest, OpensAtTheTopEdgeWithExactlyTheVisibleCells) {
  makeTable(20);
  // By default index 0 is at the bottom, so the top shows the last four; row 19 stands at 19 × 50
  // - 800 = 150.
  EXPECT_EQ(shown(), (Indexes{16, 17, 18, 19}));
  EXPECT_EQ(bottomOf(19), 150);
  table->setOrder(TableView::Order::TopDown);
  EXPECT_EQ(shown(), (Indexes{0, 1, 2, 3}));
  EXPECT_EQ(bottomOf(0), 150);
  table->setOffset({0, -790});  // ten points down: one more row shows
  EXPECT_EQ(shown(), (Indexes{0, 1, 2, 3, 4}));
  table->setOffset({0, 0});
  EXPECT_EQ(shown(), (Indexes{16, 17, 18, 19}));
  EXPECT_EQ(bottomOf(19), 0);
  EXPECT_EQ(panel->made, 5);  // the rest were used again
}

TEST_F(TableTest, ShortContentHangsFromTheTopAndGrownContentOpensThere) {
  makeTable(0);
  EXPECT_TRUE(shown().empty());
  panel->count = 2;
  table->reload();
  EXPECT_EQ(bottomOf(0), 100);
  EXPECT_EQ(bottomOf(1), 150);
  panel->count = 10;
  table->reload();
  // 200 - 500 = -300 is the top; merely forcing the old offset of 100 back into the range would
  // have ended at 0, the bottom.
  EXPECT_EQ(table->getOffset().y, -300);
}

TEST_F(TableTest, ReloadKeepsTheOffsetAsFarAsItStillFits) {
  makeTable(20);
  table->setOffset({0, -400});
  table->reload();
  EXPECT_EQ(table->getOffset().y, -400);
  panel->count = 10;
  table->reload();
  EXPECT_EQ(table->getOffset().y, -300);
}

TEST_F(TableTest, HorizontalStartsAtTheLeft) {
  makeTable(20, TableView::Direction::Horizontal);
  EXPECT_EQ(shown(), (Indexes{0, 1, 2, 3, 4, 5}));
  EXPECT_EQ(table->getMinOffset().x, -700);
  table->scrollToIndex(7);
  // Cell 7 ends at 400 and the view is 300 wide: the list moves just far enough to show it whole,
  // 300 - 400 = -100.
  EXPECT_EQ(table->getOffset().x, -100);
  drag({300, 200}, {200, 200});
  EXPECT_LE(table->getOffset().x, -200);
}

TEST_F(TableTest, TapsOnlyWhatIsSeenAndNotDragged) {
  makeTable(20);
  tap({150, 290});
  EXPECT_EQ(panel->touched, (Indexes{19}));
  EXPECT_EQ(panel->events, "+19-19");
  tap({150, 310});  // above the view
  tap({150, 90});   // below it, where row 15 would stand
  press({150, 290});
  moveTo({150, 250});
  // 22 / 1.11 is about 19.8 of the finger's 40 points; by this formula the pull stays under the
  // view's height of 200 however far the finger goes.
  EXPECT_EQ(table->getOffset().y, -800 - 40 * 0.55f / (40 * 0.55f / 200 + 1));  // pulled past the end, and harder
  moveTo({150, 290});
  release();
  // The finger is back on row 19 when it lifts, but after a drag that no longer counts as a tap;
  // the mark was taken off as well.
  EXPECT_EQ(panel->touched.size(), 1u);
  EXPECT_EQ(panel->events, "+19-19+19-19");
  panel->setVisible(false);
  tap({150, 290});
  EXPECT_EQ(panel->touched.size(), 1u);
}

TEST_F(TableTest, ClaimsWithoutSwallowing) {
  struct Below : Layer {
    bool onTouchBegan(const Touch&) override { return ++touches > 0; }
    int touches = 0;
  };
  Below* below = make<Below>();
  below->setTouchEnabled(true);
  scene->addChild(below, -1);
  makeTable(20);
  tap({150, 290});
  EXPECT_EQ(below->touches, 1);
  EXPECT_EQ(panel->touched.size(), 1u);
}

// A button on each row, asked after the list or before it.
TEST_F(TableTest, ADragByAButtonScrollsAndIsNoTap) {
  struct Button : Layer {
    bool onTouchBegan(const Touch& touch) override { return isTouched(touch); }
    void onTouchEnded(const Touch&) override { trace += '!'; }
    void onTouchCancelled(const Touch&) override { trace += 'x'; }
    std::string trace;
  };
  for (const int priority : {5, -5}) {
    SCOPED_TRACE(priority);
    makeTable(100);
    Button* button = make<Button>();
    button->setContentSize({300, 50});
    button->setTouchPriority(priority);
    button->setTouchEnabled(true);
    // With 100 rows the top is at -4800, so row 97 stands at window y 4850 - 4800 + 100 = 150, and
    // 175 is its middle.
    table->getCell(97)->addChild(button);
    tap({150, 175});
    EXPECT_EQ(std::exchange(button->trace, ""), "!");

    press({150, 175});
    moveTo({150, 187});
    EXPECT_EQ(table->getOffset().y, -4800) << "a finger is never quite still";
    moveTo({150, 195});
    // Once the drag is recognised the whole way from the press counts: 20 points, not just the 8
    // since the last move.
    EXPECT_EQ(table->getOffset().y, -4780);
    moveTo({150, 175});
    release();
    EXPECT_EQ(std::exchange(button->trace, ""), "x");

    table->setOffset({0, -4700}, true);
    run(0.05);
    ASSERT_TRUE(table->canBeSeenAt(middleOf(button)));
    tap(middleOf(button));  // which only stops the list
    EXPECT_EQ(button->trace, "");
    panel->removeFromParent();
  }
}

TEST_F(TableTest, FollowsTheFingerGlidesOnAndBouncesBack) {
  makeTable(100);
  drag({150, 150}, {150, 250}, 0.1);
  const float released = table->getOffset().y;
  EXPECT_NEAR(released, -4800 + 100, 40);  // the last frame already glides
  run(0.2);
  EXPECT_GT(table->getOffset().y, released + 50);
  press({150, 150});  // a finger stops it, and taps nothing
  const float stopped = table->getOffset().y;
  release();
  run(0.5);
  EXPECT_EQ(table->getOffset().y, stopped);
  EXPECT_TRUE(panel->touched.empty());

  table->setOffset({0, -4800});
  drag({150, 280}, {150, 120});
  EXPECT_LT(table->getOffset().y, -4820);
  run(1);
  EXPECT_EQ(table->getOffset().y, -4800);

  table->setBounces(false);
  drag({150, 280}, {150, 120});
  EXPECT_EQ(table->getOffset().y, -4800);
  table->setOffset({0, -1000}, true);
  run(1);
  EXPECT_EQ(table->getOffset().y, -1000);
}

TEST_F(TableTest, TheMarkStaysWithItsIndex) {
  makeTable(20);
  table->highlight(18);
  EXPECT_TRUE(table->getCell(18)->isHighlighted());
  table->setOffset({0, 0});
  // Rows 0 to 3 stand here now, possibly in the very cell that was marked, so the mark must not
  // travel with the cell.
  for (const TableCell* cell : table->getCells()) EXPECT_FALSE(cell->isHighlighted());
  table->setOffset({0, -800});
  for (const TableCell* cell : table->getCells()) EXPECT_EQ(cell->isHighlighted(), cell->getIndex() == 18);
}

TEST_F(TableTest, TheSourceMayChangeEverythingWhileItIsAsked) {
  makeTable(20);
  panel->onTouch = [&] {
    panel->count = 3;
    table->reload();
  };
  tap({150, 290});
  EXPECT_EQ(shown(), (Indexes{0, 1, 2}));

  panel->count = 20;
  panel->onMake = [&](int index) {
    if (index != 18) return;
    panel->count = 5;
    panel->onMake = nullptr;
    table->reload();
  };
  table->reload();
  // The inner reload wins over the one that was asking: five rows make 250 points, so the offset
  // goes to 200 - 250 = -50 and row 0 is just below the view.
  EXPECT_EQ(shown(), (Indexes{1, 2, 3, 4}));

  panel->onTouch = [&] { panel->removeFromParent(); };
  tap({150, 290});
  EXPECT_FALSE(scene->getChildren().size());
}

TEST_F(TableTest, OutlivesItsSource) {
  makeTable(20);
  const Ptr<TableView> kept(table);
  table->removeFromParent(false);
  panel->removeFromParent();
  scene->addChild(table);
  step();  // the panel is gone
  // Neither this tap nor the new offset may reach for the old source or listener; that they return
  // is the check.
  tap({150, 290});
  table->setOffset({0, 0});
  table->reload();
  EXPECT_TRUE(shown().empty());
}
