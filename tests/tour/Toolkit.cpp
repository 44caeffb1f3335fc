// The widgets that no screen of this edition uses.

#include "engine/draw/Label.h"
#include "module/common/buttons/QNTabView.h"
#include "module/common/dialogs/CommonTips.h"
#include "module/common/dialogs/QNCommonList.h"
#include "module/common/lists/CustomTableView.h"
#include "module/common/lists/GridsContainer.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/UIAssist.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNObjectAutoPath.h"
#include "module/newrole/QNRoleCreate.h"
#include "module/newrole/QNTransScence.h"
#include "module/role/vip/QNKitVip.h"
#include "tour/Chapter.h"

using namespace engine;

namespace {

constexpr const char* kButton = "panelkit/public/luseanniu.png";

// Puts an opaque wall over the town and a scaled board on the wall, on which the tests place
// widgets at fixed points. The wall belongs to the town and the board to the wall, so the fixture
// holds the board by a plain pointer.
class ToolkitTour : public Chapter {
 protected:
  ToolkitTour() {
    enterAdvanced();
    ColorLayer* wall = ColorLayer::create({58, 44, 34, 255});
    wall->setTouchEnabled(true);
    town()->addChild(wall, QNLayout::kTopZ);
    board = Layer::create();
    QNLayout::newSceneAutoScale(board);
    wall->addChild(board);
  }

  // Hands back the node with its own type, so that creating, placing and keeping a widget fit in
  // one expression.
  template <class T>
  T* place(T* node, Vec2 position) {
    node->setPosition(position);
    board->addChild(node);
    return node;
  }
  static Label* label(const std::string& text) { return Label::create(text, QNLabelTTF::kPlainFont, 30); }
  static Node* plate(const std::string& text, Size size) {
    return CombineNodes::create(ColorLayer::create({110, 80, 50, 255}, size), label(text));
  }
  MenuItem* button(const std::string& text, Callback<Node*> onTap = {}) const {
    MenuItem* item =
        assist->createItemWithTextAndNode(text, Sprite::create(kButton), nullptr, nullptr, std::move(onTap));
    // With the anchor in the corner, a position given to a button means its lower left and not its
    // middle.
    item->setAnchor({0, 0});
    return item;
  }

  Ptr<UIAssist> assist = UIAssist::create();
  Layer* board = nullptr;
};

TEST_P(ToolkitTour, Widgets) {
  // Tabs with pages.
  Quen::QNTabView* view = nullptr;
  // The buttons are needed to create the tab view, so they exist before it does. They therefore
  // hold a reference to the pointer and look at it only when tapped; the page number is copied, as
  // the parameter is gone by then.
  const auto turnTo = [&view](size_t page) {
    return [&view, page](Node*) {
      if (view) view->showView(page);
    };
  };
  auto* tabs = Quen::QNRadioMenu::createWithArray({button("甲", turnTo(0)), button("乙", turnTo(1))});
  tabs->orderMenuItemByDefault({0, 0});
  Node* pages[] = {plate("第一页", {300, 140}), plate("第二页", {300, 140})};
  for (Node* page : pages) page->setAnchor({0, 0});
  view = place(Quen::QNTabView::create(tabs, {pages[0], pages[1]}), {60, 620});
  // A new tab view shows none of its pages until showTabView() is called.
  EXPECT_FALSE(shows(board, "第一页"));
  view->showTabView();
  tapCaption("乙");
  EXPECT_TRUE(shows(board, "第二页"));
  EXPECT_FALSE(shows(board, "第一页"));

  // A grid with a picture, a toggle and a text.
  int taps = 0;
  const Callback<Node*> count = [&taps](Node*) { ++taps; };
  auto* toggle = Quen::GridToggle::create({button("开"), button("关")}, count);
  auto* grids = place(Quen::GridsContainer::create({Quen::GridSprite::gridWithFile(kButton, "", "", count), toggle,
                                                    Quen::GridLabel::itemWithLabel(label("一行文字"), count)}),
                      {60, 260});
  grids->setRowColumns(3, 1);
  grids->setContentSize({300, 180});
  grids->updateDefaultSize();
  // Each grid is tapped once, which makes three calls of the shared counter. The tap on the toggle
  // also moves it from its first item to its second.
  for (int index = 0; index < 3; ++index) tapButton(grids->getGridByTag(index));
  EXPECT_EQ(taps, 3);
  EXPECT_EQ(textsOf(toggle), std::vector<std::string>{"关"});
  // The toggle stood on its second item, which is no longer there; it has to fall back to the one
  // that is left.
  toggle->setSubItems({toggle->getSubItems()[0].get()});
  EXPECT_EQ(textsOf(toggle), std::vector<std::string>{"开"});

  // A list of nodes: after scrolling, used rows show their own.
  const Ptr<TVDataSource> rows = make<TVDataSource>();
  std::vector<Node*> nodes;
  for (int i = 0; i < 9; ++i) nodes.push_back(plate("第" + std::to_string(i) + "行", {240, 76}));
  rows->setNodeForCell(nodes);
  rows->setCellSize({240, 80});
  // Nine rows of 80 make 720, three times the height of the list, so only about three rows are in
  // view at once.
  rows->setcellCount(9);
  CustomTableView* list = place(CustomTableView::create(rows.get(), {240, 240}), {440, 430});
  list->scrollToIndex(0);
  EXPECT_EQ(textsOf(list->getCell(1)), std::vector<std::string>{"第1行"});

  QNLabelTTF::addStroke(place(label("描边的字"), {560, 340}));
  QNLabelTTF::addShadow(place(label("红影的字"), {560, 280}), {220, 30, 30}, {2, -2});
  EXPECT_TRUE(shows(place(QNKitVip::create(), {560, 210}), "5"));

  auto* path = place(QNObjectAutoPath::createWithData(1, {{700, 100}, {320, 100}, {400, 60}}), {0, 0});
  // The coin is owned here as well, so its position can be read whatever the path does with it.
  const Ptr<Sprite> coin = Sprite::create("UI/common/gold.png");
  path->addAutoPathObject(coin.get(), 1, 1);
  run(0.8);
  EXPECT_LT(coin->getPosition().y, 130);  // on the straight way it would be at 220

  int chosen = -1;
  const auto pick = [&] {
    return place(QNCommonList::create({5111, 5121, 5141}, 4, [&chosen](int row) { chosen = row; }), {860, 90});
  };
  // The weak pointer becomes empty when the list is destroyed, which is how the test sees that a
  // choice closes it.
  Weak<QNCommonList> picks = pick();
  picture("widgets");
  // The point is given in the list's own coordinates. It hits the second of the three items, and
  // rows count from 0, so 1 is reported.
  tapButton(picks.get()->toWindow({150, 320}));
  EXPECT_EQ(chosen, 1);
  EXPECT_FALSE(picks);

  // What closes at a touch lets it do nothing else.
  picks = pick();
  const Weak<CommonTips> tip = place(CommonTips::create(), {0, 0});
  // With both the list and the tip open, the first tap closes just the tip and the second just the
  // list. Both aim at the toggle, yet the count stays at 3, and no row is chosen either.
  tapButton(toggle);
  EXPECT_TRUE(picks && !tip);
  tapButton(toggle);
  EXPECT_FALSE(picks);
  EXPECT_EQ(taps, 3);
  EXPECT_EQ(chosen, 1);
}

TEST_P(ToolkitTour, Opening) {
  QNTransScence* opening = QNTransScence::create();
  town()->addChild(opening, QNLayout::kTopZ);
  skip(6);
  // About half of the full 255: the picture is caught in the middle of its fading.
  EXPECT_NEAR(opening->getChildByTag(QNTransScence::kPictureTag + 3)->getOpacity(), 127, 8);
  picture("opening");
  skip(5.5);
  // By now 11.5 have passed and the role screen must not be there yet; at 12.5 it must. The
  // opening has to end between the two.
  EXPECT_FALSE(panel<QNRoleCreate>());
  skip(1);
  EXPECT_TRUE(panel<QNRoleCreate>());
}

CHAPTER(ToolkitTour);

}  // namespace
