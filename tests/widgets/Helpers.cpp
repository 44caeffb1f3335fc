// The helpers that make and place nodes for panels that are built in code.
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/panel/UIAssist.h"
#include "support/PanelTest.h"

using namespace engine;

namespace {

class Helpers : public PanelTest {
 protected:
  Helpers() : PanelTest({1280, 720}) {}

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
  QNLayout::setWithRectAndItems({10, 100, 200, 300}, {first, second});
  EXPECT_EQ(first->getPosition(), (Vec2{59, 360}));
  EXPECT_EQ(second->getPosition(), (Vec2{80, 299}));
}

TEST_F(Helpers, WhatIsCentredReplacesOnlyWhatHadItsTag) {
  Node* frame = addBlock({100, 60});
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
  QNLayoutConfig::removeNodeChildByTag(5, panel);
  EXPECT_FALSE(QNLayoutConfig::getChildFormNode(5, panel));
  EXPECT_TRUE(panel->getChildByTag(5));
}

TEST_F(Helpers, AButtonOfOnePictureIsGreyWhilePressedAndNoneWithoutIt) {
  const Ptr<UIAssist> assist = UIAssist::create();
  auto* item = dynamic_cast<MenuItemSprite*>(assist->createMenuItemByName("panelkit/public/guanbi.png", "", "", {}));
  ASSERT_TRUE(item);
  EXPECT_EQ(item->getSelectedImage()->getColor(), (Color3{166, 166, 166}));
  EXPECT_EQ(item->getDisabledImage()->getColor(), (Color3{0, 0, 0}));
  EXPECT_FALSE(assist->createMenuItemByName("nowhere.png", "", "", {}));

  frames::load("gameUI/mainUI.plist");
  EXPECT_EQ(createMItemsArray({"keyBtn.png", "nowhere.png", "setupBtn.png"}).size(), 2u);
}

}  // namespace
