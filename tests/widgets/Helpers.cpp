// The helpers that make and place nodes for panels that are built in code.
#include <chrono>
#include <thread>

#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNWaiting.h"
#include "module/common/lists/GridsContainer.h"
#include "module/common/lists/QNSlidingLayer.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/panel/UIAssist.h"
#include "module/viewer/QNCountDownLabel.h"
#include "support/PanelTest.h"
#include "support/game/Looking.h"

using namespace engine;

namespace {

class Helpers : public PanelTest {
 protected:
  Helpers() : PanelTest({1280, 720}) {}

  // The board owns the block; callers get a plain pointer. By default the anchor is the lower left
  // corner, so positions in the tests are those of that corner.
  Node* addBlock(Size size, Vec2 anchor = {0, 0}) {
    Node* block = Node::create();
    block->setContentSize(size);
    block->setAnchor(anchor);
    board->addChild(block);
    return block;
  }
};

TEST_F(Helpers, NodesAreStackedFromTheTopWithAPointBetween) {
  Node* first = addBlock({101, 40});
  Node* second = addBlock({60, 20});
  // The top edge is 100 + 300 = 400. The first node stands at 400 - 40 = 360, the second at 360 -
  // 1 - 20 = 299. Across, (200 - 101) / 2 = 49.5 is cut to a whole point: 10 + 49 = 59.
  QNLayout::setWithRectAndItems({10, 100, 200, 300}, {first, second});
  EXPECT_EQ(first->getPosition(), (Vec2{59, 360}));
  EXPECT_EQ(second->getPosition(), (Vec2{80, 299}));
}

TEST_F(Helpers, WhatIsCentredReplacesOnlyWhatHadItsTag) {
  Node* frame = addBlock({100, 60});
  // Two nodes without a tag stay side by side, while the second 7 pushes out the first: three
  // children. A null node with a tag just clears that tag's place.
  for (const int tag : {kNoTag, kNoTag, 7, 7}) QNParts::centre(frame, Node::create(), tag);
  EXPECT_EQ(frame->getChildren().size(), 3u);
  EXPECT_EQ(frame->getChildByTag(7)->getPosition(), (Vec2{50, 30}));
  QNParts::centre(frame, nullptr, 7);
  EXPECT_EQ(frame->getChildren().size(), 2u);
}

TEST_F(Helpers, APlaceOfALayoutTableHoldsOneThingAfterAnother) {
  Node* panel = addBlock({100, 100});
  QNLayoutConfig::addNode(5, panel);
  Node* thing = Node::create();
  QNLayoutConfig::addToNodeByTag(5, panel, thing);
  EXPECT_EQ(QNLayoutConfig::getChildFormNode(5, panel), thing);
  // This empties the place but leaves the place itself, the node tagged 5, in the panel for the
  // next thing.
  QNLayoutConfig::removeNodeChildByTag(5, panel);
  EXPECT_FALSE(QNLayoutConfig::getChildFormNode(5, panel));
  EXPECT_TRUE(panel->getChildByTag(5));
}

TEST_F(Helpers, AButtonOfOnePictureIsGreyWhilePressedAndNoneWithoutIt) {
  const Ptr<UIAssist> assist = UIAssist::create();
  auto* item = dynamic_cast<MenuItemSprite*>(assist->createMenuItemByName("panelkit/public/guanbi.png", "", "", {}));
  ASSERT_TRUE(item);
  // The pressed and the disabled look differ from the normal one by their tint: grey for pressed,
  // black for disabled.
  EXPECT_EQ(item->getSelectedImage()->getColor(), (Color3{166, 166, 166}));
  EXPECT_EQ(item->getDisabledImage()->getColor(), (Color3{0, 0, 0}));
  EXPECT_FALSE(assist->createMenuItemByName("nowhere.png", "", "", {}));

  frames::load("gameUI/mainUI.plist");
  // Frames must be loaded before they can be named. A name without a frame is left out rather than
  // kept as null, so three names give two items.
  EXPECT_EQ(createMItemsArray({"keyBtn.png", "nowhere.png", "setupBtn.png"}).size(), 2u);
}

TEST_F(Helpers, CaptionsStandOnEveryPictureOfAnItemOrAreTheItem) {
  const Ptr<UIAssist> assist = UIAssist::create();
  // Makes a new plate at each call, because a node can have one parent only and each look of the
  // item needs its own.
  const auto plate = [&] { return assist->createBackground(""); };
  auto* item = dynamic_cast<MenuItemSprite*>(assist->createItemWithTextAndNode("甲", plate(), plate(), nullptr, {}));
  ASSERT_TRUE(item);
  EXPECT_EQ(item->getContentSize(), (Size{720, 432}));
  const Label* caption = findFirst<Label>(item->getSelectedImage());
  ASSERT_TRUE(caption);
  EXPECT_EQ(caption->getText(), "甲");
  // The caption sits in the middle of the 720 × 432 plate, and on the pressed look as well, so it
  // doesn't vanish under a finger.
  EXPECT_EQ(caption->getPosition(), (Vec2{360, 216}));

  std::vector<Ptr<Node>> labels;
  const Label* listed = assist->addLableWithArray("丙", 20, "Arial", labels, colors::kRed);
  ASSERT_EQ(labels.size(), 1u);
  EXPECT_EQ(labels[0].get(), listed);
  EXPECT_EQ(listed->getAnchor(), Vec2());

  int taps = 0;
  MenuItem* words = assist->createItemByItemName("乙", [&taps](Node*) { ++taps; });
  QNMenu* menu = QNParts::add(board, QNMenu::createWithItem(words), {.at = {300, 300}});
  step();
  // The switch reaches the direct children of the node it is given. The menu hangs on the board,
  // so naming the scene changes nothing.
  QNLayout::setChildQNMenuEnable(mainScene, false);  // the menu is no child of that
  EXPECT_TRUE(menu->isEnabled());
  QNLayout::setChildQNMenuEnable(board, false);
  tap(words);
  EXPECT_EQ(taps, 0);
  QNLayout::setChildQNMenuEnable(board, true);
  tap(words);
  EXPECT_EQ(taps, 1);
}

TEST_F(Helpers, AMenuStacksItsItemsAroundItsOriginAndTintsThemAll) {
  std::vector<MenuItem*> items;
  for (const float height : {40.0f, 20.0f}) {
    items.push_back(Quen::GridLabel::itemWithLabel(ColorLayer::create({255, 255, 255, 255}, {100, height})));
  }
  items[1]->setScale(3);
  QNMenu* menu = QNMenu::create(items);
  // With its scale the second item is 20 × 3 = 60 high. 40 + 60 and a gap of 5 make 105, so the
  // stack starts at 52.5: the centres are 52.5 - 20 = 32.5 and 52.5 - 40 - 5 - 30 = -22.5.
  menu->alignItemsVertically();
  EXPECT_EQ(items[0]->getPosition(), (Vec2{0, 32.5f}));
  EXPECT_EQ(items[1]->getPosition(), (Vec2{0, -22.5f}));

  menu->setColor(colors::kRed);
  menu->setOpacity(90);
  for (const MenuItem* item : items) {
    EXPECT_EQ(item->getColor(), colors::kRed);
    EXPECT_EQ(item->getOpacity(), 90);
  }
}

TEST_F(Helpers, AnAnimationBeginsWithFrameZeroAndPassesOverGaps) {
  const Ptr<UIAssist> assist = UIAssist::create();
  EXPECT_FALSE(assist->createSpriteByFrameName("spark_0.png"));
  assist->loadFrameCache({"gameUI/mainUI.plist"});
  SpriteFrame* first = frames::find("keyBtn.png");
  SpriteFrame* second = frames::find("setupBtn.png");
  ASSERT_TRUE(first && second);
  frames::add("spark_2.png", second);
  frames::add("spark_3.png", first);
  // Frames 2 and 3 exist, but without frame 0 there is no animation at all.
  EXPECT_FALSE(assist->createAnimation("spark", 3, 0.5f));

  frames::add("spark_0.png", first);
  const std::optional<Animation> animation = assist->createAnimation("spark", 3, 0.5f);
  ASSERT_TRUE(animation);
  // A count of 3 covers the numbers 0 to 2. Number 1 is missing and passed over, and 3 lies beyond
  // the count, which leaves two frames of 0.5 s, one second in all.
  EXPECT_EQ(animation->frames, (std::vector<Ptr<SpriteFrame>>{first, second}));
  EXPECT_EQ(animation->duration(), 1);
  EXPECT_TRUE(assist->createSpriteByFrameName("spark_0.png"));
}

TEST_F(Helpers, PicturesAreReadInTheBackgroundOnce) {
  const Ptr<UIAssist> assist = UIAssist::create();
  const std::string file = "panelkit/public/zhongdi4.png";
  std::vector<Texture*> loaded;
  for (const std::string& name : {file, file, std::string("nowhere.png")}) {
    // The list has no lock, so the callbacks must come on this thread, from within step(). That is
    // why it is still empty right after the loop.
    assist->addCCTextrueAsyByFile(name, [&loaded](Texture* texture) { loaded.push_back(texture); });
  }
  EXPECT_TRUE(loaded.empty());
  // Reading takes real time, which the simulated clock can't hurry. The loop therefore steps by
  // zero and watches the steady clock, giving up after ten seconds so that a lost callback fails
  // the test instead of hanging it.
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (loaded.size() < 3 && std::chrono::steady_clock::now() < end) {
    std::this_thread::yield();
    step(0);
  }
  Texture* texture = textures::find(file);
  ASSERT_TRUE(texture);
  // Both requests for the same file get the same texture, and the missing file still calls back,
  // with null. A caller has to expect that.
  EXPECT_EQ(loaded, (std::vector<Texture*>{texture, texture, nullptr}));
}

TEST_F(Helpers, WidgetsThatSomebodyEmptiesReadNothingThatIsGone) {
  Quen::GridLabel* item = Quen::GridLabel::itemWithLabel(Label::create("gift", "Arial", 20));
  Quen::GridsContainer* pages = Quen::GridsContainer::create();
  QNSlidingLayer* texts = QNSlidingLayer::create();
  texts->setDisplayRec({0, 0, 100, 100});
  texts->addChildToSlideLayer(ColorLayer::create({255, 0, 0, 255}, {100, 300}));
  texts->updateAlgin();
  QNCountDownLabel* left = QNCountDownLabel::create(1, QNCountDownLabel::COUNTDOWN_HOURS);
  QNTipsAutoSize* box = QNTipsAutoSize::create(Sprite::create("panelkit/public/xiaodi.png"));
  for (Node* each : std::initializer_list<Node*>{item, pages, texts, left, box, QNWaiting::create()}) {
    board->addChild(each);
    // Each widget loses the inner nodes it was built with. The step after the loop lets them die,
    // and the calls below then make the widgets use those parts again. Most of these calls have no
    // check: coming through them is the test.
    each->removeAllChildren();
  }
  step();  // their children are gone
  item->setString("more gifts");
  EXPECT_GT(item->getContentSize().width, 0);
  pages->addGrid(Quen::GridLabel::itemWithLabel(Label::create("gift", "Arial", 20)));
  pages->turnToPage(0);
  texts->updateAlgin();
  box->updateContentSize();
  run(1.1);
  EXPECT_FALSE(left->getCountDownTimeForString().empty());
}

}  // namespace
