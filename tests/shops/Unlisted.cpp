// The panels that no button opens: the depot, an NPC's shop, the fast sale by itself, the underground market.
#include "engine/scene/Director.h"
#include "module/Items/shops/QNUndergroundMarket.h"
#include "module/Items/shops/auction/QNAuctionLayer.h"
#include "module/Items/shops/depot/QNDepotController.h"
#include "module/Items/shops/depot/QNFastSaleLayer.h"
#include "module/Items/shops/depot/QNNPCShopController.h"
#include "module/Items/shops/depot/QNTableLayer.h"
#include "module/Items/shops/mystery/QNMysticalStore.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNPropsTips.h"
#include "shops/BesideTheBag.h"

using namespace Quen::Msg;
using namespace engine;

// Opens each test in the town with a prepared bag, then drives one panel by touch and compares it
// with the package model and the messages sent.
class Unlisted : public BesideTheBag<> {
 protected:
  static constexpr uint32_t kPill = 2001, kSword = 10331;

  // Pills in the first cell, and a sword with a gem in the second.
  void SetUp() override {
    // The order of the pairs decides the cells, so bag[1] below is the sword. Swap them and the
    // gem would go to the pills.
    arrive([](practice::World& world) {
      fillBag(world, {{kPill, 5}, {kSword, 1}});
      GemDesc& gem = *world.things().bag[1].mutable_item()->mutable_equip()->add_gem();
      gem.set_confid(3011);
      gem.set_propid(3111);
      gem.set_instid(1);
      gem.set_exp(0);
    });
  }

  // Null when the depot holds no such item, so the tests use it both to ask whether a thing is
  // there and to read its cell.
  const GridItemData* inDepot(uint32_t cfgId) const {
    return model->packageModel->getItemDataByIdAndType(cfgId, PACKAGE_DEPOT);
  }
  // Rests the finger for 0.4 seconds before it moves. The quick drag in the depot test turns the
  // page instead, so the pause is what makes this a carry.
  void carry(const Node* from, const Node* to) {
    skip(0.6);
    press(middleOf(from));
    run(0.4);
    moveTo(middleOf(to));
    release();
    run(0.1);
  }
};

TEST_F(Unlisted, TheDepotTakesSortsAndGives) {
  QNDepotController* depot = openBesideBag(QNDepotController::create(), panelTags::kDepot);
  const Node* grid = depot->getChildByTag(QNDepotController::kGrid);
  EXPECT_EQ(sent(CS_MSG_ALL_CELLS_QRY).size(), 1u);
  EXPECT_TRUE(shows(depot, "48/160"));

  // The finger goes 40 units left within 0.15 seconds, which turns from page 0 to page 1.
  const Vec2 finger = middleOf(grid->getChildByTag(8));
  drag(finger, finger - Vec2{40, 0}, 0.15);
  ASSERT_EQ(depot->getPage(), 1);
  carry(bagCellOf(kSword), grid->getChildByTag(3));
  ASSERT_TRUE(inDepot(kSword));
  // Tags count within a page and cellIndex through the whole depot: one page of 20 cells before
  // it, plus 3, gives 23.
  EXPECT_EQ(inDepot(kSword)->cellIndex, 23);
  EXPECT_EQ(depot->getPage(), 1);
  doubleTap(grid->getChildByTag(3));
  EXPECT_FALSE(inDepot(kSword));

  // Dropped away from the front on purpose, so that cell 0 after sorting can't be where it already
  // lay.
  carry(bagCellOf(kSword), grid->getChildByTag(7));
  tapCaption(text("arrange Depot"));
  EXPECT_EQ(inDepot(kSword)->cellIndex, 0);
  tapButton(findAll<QNMenuItem>(depot).at(1));  // the first page's tab
  EXPECT_EQ(depot->getPage(), 0);

  depot->close();
  skip(0.3);
  EXPECT_FALSE(panel<QNDepotController>());
  EXPECT_NEAR(middleOf(town()->getChildByTag(panelTags::kBag)).x, 640, 1);
  openBesideBag(QNDepotController::create(), panelTags::kDepot);
  // Nothing forgets the sent messages in between, so a count of one means that the second opening
  // asks for no cells.
  EXPECT_EQ(sent(CS_MSG_ALL_CELLS_QRY).size(), 1u);
}

TEST_F(Unlisted, TheNpcSells) {
  const Node* shop = openBesideBag(QNNPCShopController::create(), panelTags::kNpcShop);
  const uint32_t before = copper();
  auto* goods = findFirst<QNGridItemsController>(shop);
  tapItem(findFirst<QNCellItem>(goods->getChildByTag(1)));
  EXPECT_TRUE(shows(QNPropsTips::getTipsOnMainScene(), "悟道丹"));
  EXPECT_FALSE(QNPropsTips::getTipsOnMainScene()->getButton(QNPropsTips::kUse));
  tap(Vec2{5, 5});

  tapButton(buttonSaying(goods->getChildByTag(1), text("shop buy")));
  // The number starts at one, so a single plus makes two, and 1600 copper is 800 for each.
  tapButton(panel<QNChooseNum>(), QNChooseNum::kPlus);
  tapButton(panel<QNChooseNum>(), QNChooseNum::kCommit);
  EXPECT_EQ(owned(2002), 2u);
  EXPECT_EQ(copper(), before - 1600);
  // Marks the goods as bought by a direct call, because the purchase above is not what this part
  // is about: the caption changes and the button goes dead.
  goods->updateOneItem(1, true);
  EXPECT_TRUE(shows(goods->getChildByTag(1), text("bought")));
  EXPECT_FALSE(findFirst<QNMenuItem>(goods->getChildByTag(1))->isEnabled());
}

TEST_F(Unlisted, TheNpcBuysWhatWasChosenAndWarnsOfGems) {
  openBesideBag(QNNPCShopController::create(), panelTags::kNpcShop);
  const uint32_t before = copper();
  doubleTap(bagCellOf(kPill));
  tapCaption(text("shop buy"));  // forgets the choice
  tapCaption(text("fast sale"));
  tapCaption(text("sale"));
  expectNotice("no item");

  doubleTap(bagCellOf(kPill));
  doubleTap(bagCellOf(kSword));
  tapCaption(text("sale"));
  EXPECT_TRUE(shows(box(), "300"));
  // The first yes only leads to a second question, as the sword carries a gem. Nothing may be sent
  // until that one is answered too.
  answer(QNMessageBox::kYes);
  EXPECT_TRUE(sent(CS_MSG_SELL_PACKAGE_ITEMS).empty());
  answer(QNMessageBox::kYes);
  // One entry stands for a whole cell: five pills and a sword make two entries, not six.
  EXPECT_EQ(sent(CS_MSG_SELL_PACKAGE_ITEMS).at(0).sellpackageitems().info_size(), 2);
  EXPECT_EQ(copper(), before + 300);
  EXPECT_EQ(model->packageModel->getFastSaleDataNum(), 0u);
}

TEST_F(Unlisted, TheFastSaleStandsByItself) {
  // A bare node stands in for a panel and borrows the tag of another one. It shows that the sale
  // works without the NPC's shop around it.
  Node* board = Node::create();
  board->setContentSize({600, 700});
  QNFastSaleLayer* sale = QNParts::add(board, QNFastSaleLayer::create(), {});
  sale->initData();
  openBesideBag(board, panelTags::kGemUpgrade);
  carry(bagCellOf(kPill), findFirst<QNGridItemsController>(sale)->getChildByTag(0));
  tapCaption(text("sale"));
  // The whole stack of five goes at once, and no box has to be answered first.
  EXPECT_EQ(owned(kPill), 0u);
  tapCaption(text("cancel"));
  EXPECT_FALSE(panel<QNFastSaleLayer>());
}

TEST_F(Unlisted, TheHubLeadsToBothMarkets) {
  for (const int door : {QNUndergroundMarket::kMysteryShop, QNUndergroundMarket::kAuction}) {
    QNUndergroundMarket* hub = QNUndergroundMarket::create();
    hub->showOn(town(), panelTags::kNpcShop);
    skip(0.4);
    tapButton(hub->getChild<QNMenu>(door)->getQNMenuItem());
    EXPECT_FALSE(panel<QNUndergroundMarket>());
    // Both panels are checked at either door, so a door that opened the wrong one, or both, would
    // be noticed.
    EXPECT_EQ(panel<QNMysticalStore>() != nullptr, door == QNUndergroundMarket::kMysteryShop);
    EXPECT_EQ(panel<QNAuctionLayer>() != nullptr, door == QNUndergroundMarket::kAuction);
    // Without this the first market would still be found during the second pass.
    town()->closeAllLayerOnMainScene();
  }
}

TEST_F(Unlisted, TheHubStandsAsASceneOfItsOwn) {
  Director::get().pushScene(QNUndergroundMarket::scene());
  skip(0.2);
  const QNUndergroundMarket* hub = panel<QNUndergroundMarket>();
  ASSERT_TRUE(hub);
  // Here no town lies beneath, so the hub hangs directly on the stage.
  EXPECT_EQ(hub->getParent(), stage());
  tapButton(hub, QNUndergroundMarket::kClose);
  skip(0.4);
  EXPECT_FALSE(panel<QNUndergroundMarket>());
}

TEST_F(Unlisted, TabsStandInAColumnAndCallForAnotherOnly) {
  int calls = 0;
  QNTableLayer* tabs = QNParts::add(town(), QNTableLayer::create(), {.at = {400, 200}, .z = 10003});
  // Icons are handed over before initData() builds the tabs. The zero belongs to the empty name in
  // the middle.
  tabs->setIconIDs({10131, 0, 20132});
  ASSERT_TRUE(tabs->initData(
      {"甲", "", "丙"}, {"UI/common/cellNor.jpg", "UI/common/cellSel.jpg", 10, /*vertical=*/true, /*showIcons=*/true},
      [&calls] { ++calls; }));
  // The empty name keeps its room: three tabs of 80 and two gaps of 10 make 260, and the top one
  // starts at 260 - 80 = 180.
  EXPECT_EQ(tabs->getContentSize().height, 260);
  EXPECT_EQ(buttonSaying(tabs, "甲")->getPosition().y, 180);
  tapCaption("甲");
  tapCaption("丙");
  tapCaption("丙");
  // The first tab is chosen from the start, so tapping it calls nobody; nor does the second tap on
  // the third. The index counts the empty place, hence 2.
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(tabs->getChooseIndex(), 2);

  QNTableLayer* plain = QNTableLayer::create();
  plain->setFont("Arial", 19);
  ASSERT_TRUE(plain->initData({"丁"}, {"UI/common/cellNor.jpg", "UI/common/cellSel.jpg"}, {}));
  EXPECT_EQ(findFirst<Label>(plain)->getFontSize(), 19);
}
