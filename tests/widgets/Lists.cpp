// What scrolls: rows, sliding texts, pages.

#include "engine/base/Clock.h"
#include "engine/draw/Label.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/lists/QNSlidingLayer.h"
#include "module/common/lists/QNTableView.h"
#include "module/common/lists/QNTurnPage.h"
#include "support/PanelTest.h"

using namespace engine;

namespace {

// 500 titles, each with a button.
class Titles : public Layer, public QNTableViewDataSource, public QNTableViewDelegate {
 public:
  static constexpr int kLabelTag = 1;
  static constexpr int kMenuTag = 2;

  int countCells(TableView*) override { return 500; }
  Size getCellSize(TableView*, int) override { return {300, 50}; }
  QNTableViewCell* createCell(TableView* table, int index) override {
    ++made;
    // The base class makes the cell with its two marks, normal and selected; this adds to it. The
    // tags used here must differ from those of the marks, as all are looked up among the same
    // cell's children.
    QNTableViewCell* cell = QNTableViewDataSource::createCell(table, index);
    Label* label = Label::create("", "Arial", 24);
    label->setPosition(100, 25);
    cell->addChild(label, 20, kLabelTag);
    QNMenu* menu = QNMenu::createWithMenuItem("panelkit/public/luseanniu.png", "", "", {this, &Titles::onButton});
    menu->setPosition(240, 25);
    cell->addChild(menu, 20, kMenuTag);
    return cell;
  }
  void fillCell(QNTableViewCell* cell, int index) override {
    // Cells are reused for other rows, so whatever depends on the index has to be written here and
    // not in createCell.
    cell->getChild<Label>(kLabelTag)->setText(std::to_string(index));
  }
  void onCellChosen(TableView*, int index) override { chosen.push_back(index); }
  void onButton(Node*) { ++buttons; }

  int made = 0;
  int buttons = 0;
  std::vector<int> chosen;
};

class Lists : public PanelTest, public ::testing::WithParamInterface<Size> {
 protected:
  Lists() : PanelTest(GetParam()) {}

  // Of a row: what it says, and whether it is marked.
  static std::string textOf(const TableCell* cell) { return cell->getChild<Label>(Titles::kLabelTag)->getText(); }
  static bool isMarked(const TableCell* cell) {
    const bool selected = cell->getChildByTag(QNTableViewCell::kSelectedTag)->isVisible();
    // The two marks exclude each other: exactly one may be visible, or the row would look both
    // chosen and not.
    EXPECT_NE(selected, cell->getChildByTag(QNTableViewCell::kNormalTag)->isVisible());
    return selected;
  }
};

}  // namespace

TEST_P(Lists, FiveHundredRowsWithAMarkThatStays) {
  Titles* titles = makeInit<Titles>();
  board->addChild(titles);
  TableView* table = TableView::create(titles, Size{300, 200});
  table->setEvents(titles);
  table->setOrder(TableView::Order::TopDown);
  table->setPosition(400, 200);
  titles->addChild(table);
  step();
  const auto at = [&](float x, float y) { return table->toWindow({x, y}); };

  // The view is 200 high and row 0 hangs at the top, from 150 to 200, so y = 125 falls into row 1.
  tap(at(50, 125));  // the second row
  EXPECT_EQ(titles->chosen, (std::vector{1}));
  for (const TableCell* cell : table->getCells()) EXPECT_EQ(isMarked(cell), cell->getIndex() == 1);

  for (int i = 0; i < 40; ++i) drag(at(100, 20), at(100, 180), 0.05);
  // Gives the rows time to come to rest after the last quick drag before they are read.
  run(3);
  const int reached = table->getCells().front()->getIndex();
  EXPECT_GT(reached, 40);
  for (const TableCell* cell : table->getCells()) {
    EXPECT_EQ(textOf(cell), std::to_string(cell->getIndex()));
    // Row 1 is far away by now. A mark here would mean that a reused cell had kept the look of its
    // former row.
    EXPECT_FALSE(isMarked(cell));
  }
  table->scrollToIndex(0);
  // The mark comes back with row 1, although its cell has served other rows since: the choice
  // belongs to the index, not to the cell.
  for (const TableCell* cell : table->getCells()) EXPECT_EQ(isMarked(cell), cell->getIndex() == 1);
  // Four rows of 50 fill the view, five when two are cut at the edges. Six cells at most therefore
  // serve all 500 rows.
  EXPECT_LE(titles->made, 6);

  // Half a row stands out at each end: nothing of it can be tapped there.
  table->setOffset({0, table->getOffset().y + 25});
  titles->chosen.clear();
  // -10 and 210 lie just outside the view, on the parts that stand out. x = 50 aims at the row
  // itself, x = 240 at its button; the tap at y = 100 afterwards shows that a button inside still
  // works.
  for (const float y : {-10.0f, 210.0f}) {
    tap(at(50, y));
    run(0.2);
    tap(at(240, y));
    run(0.2);
  }
  EXPECT_TRUE(titles->chosen.empty());
  EXPECT_EQ(titles->buttons, 0);
  tap(at(240, 100));
  run(0.2);
  EXPECT_EQ(titles->buttons, 1);
}

TEST_P(Lists, SlidingTextsReachBothEnds) {
  for (const bool opensAtTop : {false, true}) {
    QNSlidingLayer* area = QNSlidingLayer::create();
    area->setDisplayRec({0, 0, 400, 200});
    area->setOpensAtTop(opensAtTop);
    area->setPosition(400, 200);
    board->addChild(area);
    area->updateAlgin();
    step();
    const Node* thumb = area->getChildByTag(QNSlidingLayer::kThumbTag);
    EXPECT_FALSE(thumb && thumb->isVisible());  // nothing to scroll

    Node* texts[] = {ColorLayer::create({255, 0, 0, 255}, {400, 150}),
                     ColorLayer::create({0, 255, 0, 255}, {400, 350})};
    // The first text is lower than the view, the two together are 150 + 350 = 500 against 200. So
    // the area first has nothing to scroll and then 300 points. updateAlgin() has to follow each
    // change of the texts.
    area->addChildToSlideLayer(texts[0]);
    area->updateAlgin();
    // Measured in the area's own coordinates through the window, so the result doesn't depend on
    // the window's size. 200 is the upper edge of the view, 0 the lower.
    const auto top = [&] { return area->toNode(texts[0]->toWindow({0, 150})).y; };
    EXPECT_FLOAT_EQ(top(), 200);  // hangs from the top
    EXPECT_FALSE(area->getChildNodeByIndex(1));
    area->addChildToSlideLayer(texts[1]);
    EXPECT_EQ(area->getChildNodeByIndex(1), texts[1]);
    area->updateAlgin();
    const auto bottom = [&] { return area->toNode(texts[1]->toWindow({0, 0})).y; };
    EXPECT_NEAR(opensAtTop ? top() : bottom(), opensAtTop ? 200 : 0, 0.01);

    const auto at = [&](float y) { return area->toWindow({100, y}); };
    press(at(50));
    const float before = bottom();
    moveTo(at(80));
    // The texts follow the finger one to one, even past their end: when opened at the bottom they
    // go from 0 to 30, when opened at the top from -300 to -270.
    EXPECT_NEAR(bottom(), before + 30, 0.1);  // under the finger, at every size of the window
    release();
    // Five drags of 180 are more than the 300 points there are. The texts must settle at their end
    // during the run, with the thumb touching the same edge.
    for (int i = 0; i < 5; ++i) drag(at(190), at(10));
    run(3);
    EXPECT_NEAR(top(), 200, 0.01);
    thumb = area->getChildByTag(QNSlidingLayer::kThumbTag);
    EXPECT_NEAR(thumb->getPosition().y + thumb->getContentSize().height, 200, 0.01);
    for (int i = 0; i < 5; ++i) drag(at(10), at(190));
    run(3);
    EXPECT_NEAR(bottom(), 0, 0.01);
    EXPECT_NEAR(thumb->getPosition().y, 0, 0.01);

    const float resting = area->getSlidePosition();
    // The finger comes down above the view and then moves into it. Where it began decides, so
    // nothing slides.
    drag(at(210), at(100));  // from outside
    EXPECT_EQ(area->getSlidePosition(), resting);
    area->removeFromParent();
  }
}

INSTANTIATE_TEST_SUITE_P(Windows, Lists, kWindows, nameOfWindow);

namespace {

// A panel that hands its touches on.
struct Pages : Layer {
  void turn() { turned += std::to_string(detector->getDirection()); }
  // The detector's answer is passed on: a touch it refuses, such as one from outside its
  // rectangle, gets no end here and is not counted as a tap.
  bool onTouchBegan(const Touch& touch) override { return detector->onTouchBegan(touch); }
  void onTouchMoved(const Touch& touch) override { detector->onTouchMoved(touch); }
  void onTouchEnded(const Touch& touch) override {
    // The direction is read before the detector hears of the end. A touch that has none by then
    // counts as a tap.
    if (detector->getDirection() == QNTurnPage::None) ++taps;
    detector->onTouchEnded(touch);
  }
  // Owned as a child of the panel. It must be set before touches are enabled, since the handlers
  // use it unchecked.
  QNTurnPage* detector = nullptr;
  std::string turned;
  int taps = 0;
};

}  // namespace

TEST_F(PanelTest, ASlidingTextForgetsTheFingerWhenItLeavesTheStage) {
  const Ptr<QNSlidingLayer> area = QNSlidingLayer::create();
  area->setDisplayRec({0, 0, 400, 200});
  area->addChildToSlideLayer(ColorLayer::create({255, 0, 0, 255}, {400, 900}));
  area->updateAlgin();
  board->addChild(area.get());
  press({200, 190});
  area->removeFromParent();
  release();
  board->addChild(area.get());
  press({200, 50});
  moveTo({200, 40});
  // Counted from the new press, 40 - 50 = -10. Had the area kept the old finger at 190, it would
  // be -150.
  EXPECT_FLOAT_EQ(area->getSlidePosition(), -10);
  release();
}

TEST_F(PanelTest, QuickSwipesTurnPages) {
  Pages* pages = make<Pages>();
  pages->detector = QNTurnPage::create({100, 100, 400, 300}, {pages, &Pages::turn}, 30, 30);
  pages->addChild(pages->detector);
  pages->setTouchEnabled(true);
  board->addChild(pages);
  // A rectangle without width gives no detector.
  EXPECT_FALSE(QNTurnPage::create({0, 0, 0, 10}, {}, 30, 30));

  drag({300, 200}, {200, 200}, 0.1);
  drag({200, 200}, {300, 200}, 0.1);
  // Direction 1 is the swipe to the left, 2 the one to the right.
  EXPECT_EQ(pages->turned, "12");
  drag({300, 200}, {300, 300}, 0.1);  // up: no page, but no tap either
  EXPECT_EQ(pages->taps, 0);
  // The way is exactly 30, the limit given to create(), and that is not yet a swipe. This touch
  // and the slow one after it make the two taps counted below; the one from outside adds none.
  drag({300, 200}, {330, 200}, 0.1);  // not far enough
  drag({200, 200}, {300, 200}, 1);    // too slow
  drag({50, 200}, {150, 200}, 0.1);   // from outside
  EXPECT_EQ(pages->turned, "12");
  EXPECT_EQ(pages->taps, 2);
}
