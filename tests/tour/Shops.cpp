/*
 * Visits the mall, the auction and the mystery shop through their buttons in the town, and opens
 * the depot, the shopkeeper's shop, the fast sale and the underground market directly from code.
 * The windows of the last test stand beside the bag, whose cells are then double-tapped to offer
 * goods. Between windows everything on the main scene is closed, so that a later search by type or
 * caption cannot find something left over.
 */
#include "module/Items/shops/QNUndergroundMarket.h"
#include "module/Items/shops/auction/QNAuctionLayer.h"
#include "module/Items/shops/auction/QNAuctionTips.h"
#include "module/Items/shops/depot/QNDepotController.h"
#include "module/Items/shops/depot/QNFastSaleLayer.h"
#include "module/Items/shops/depot/QNNPCShopController.h"
#include "module/Items/shops/mall/MarketListBoard.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/Items/shops/mystery/QNMysticalStore.h"
#include "module/Items/shops/mystery/QNMysticalTips.h"
#include "module/chat/QNBannerChat.h"
#include "module/viewer/QNMarketDialog.h"
#include "shops/BesideTheBag.h"
#include "tour/Chapter.h"

class ShopsTour : public BesideTheBag<Chapter> {};

TEST_P(ShopsTour, TheMall) {
  arrive();
  tapHud(buttonTags::kMarket);
  run(0.4);
  picture("mall");
  tapButton(findFirst<QNMenuItem>(panel<MarketListItem>()));
  picture("howMany");
  town()->closeAllLayerOnMainScene();

  model->marketDialog->offerCopper(town(), true, false);
  skip(0.4);
  picture("goBuy");
  answer(QNMessageBox::kYes);
  skip(0.4);
  picture("pointedAt");
  // The tabs' tags follow each other from kFirstTab, so 1 and 2 reach the two tabs after the
  // first. No picture is taken; the taps only have to find their buttons.
  for (const int store : {1, 2}) tapButton(panel<QNMarketLayer>(), QNMarketLayer::kFirstTab + store);
}

TEST_P(ShopsTour, TheAuction) {
  arrive();
  tapHud(buttonTags::kAuction);
  run(0.4);
  skip(1);
  picture("auction");
  tapButton(panel<QNAuctionLayer>(), QNAuctionLayer::kFirstBid + 1);
  picture("bid");
  tapButton(panel<QNAuctionTips>(), QNAuctionTips::kCommit);
  tapButton(panel<QNAuctionLayer>(), QNAuctionLayer::kFirstBid + 1);
  picture("raise");
  tapButton(panel<QNAuctionTips>(), QNAuctionTips::kCommit);
  // The box is not answered. It has to come up after the raise and go away again without a tap
  // before the lot can be bid on once more.
  ASSERT_TRUE(await([] { return box(); }));
  skip(0.4);
  picture("passed");
  ASSERT_TRUE(await([] { return !box(); }));
  tapButton(panel<QNAuctionLayer>(), QNAuctionLayer::kFirstBid + 1);
  tapButton(panel<QNAuctionTips>(), QNAuctionTips::kCommit);
  town()->closeAllLayerOnMainScene();
  // The end of the auction is recognised by the banner's words and not by a fixed time, with 180
  // as the limit. The mail is opened only after that.
  ASSERT_TRUE(await([] { return shows(panel<QNBannerChat>(), "拍得"); }, 180));
  skip(6);
  openNewestMail();
  picture("won");
}

TEST_P(ShopsTour, TheMysteryShop) {
  arrive();
  tapHud(buttonTags::kMysteryShop);
  run(0.4);
  tapButton(panel<QNMysticalStore>(), QNMysticalStore::kFirstGoods);
  picture("mysteryEquip");
  tapButton(panel<QNMysticalTips>(), QNMysticalTips::kBuy);
  skip(3);
  picture("mystery");
  tapButton(panel<QNMysticalStore>(), QNMysticalStore::kFirstGoods + 4);
  picture("mysteryItem");
}

TEST_P(ShopsTour, WhatNoButtonOpens) {
  arrive();
  openBesideBag(QNDepotController::create(), panelTags::kDepot);
  doubleTap(bagCellOf(2101));
  picture("depot");
  tapButton(findAll<QNMenuItem>(panel<QNDepotController>()).at(3));  // the third page
  picture("lockedCells");
  town()->closeAllLayerOnMainScene();

  openBesideBag(QNNPCShopController::create(), panelTags::kNpcShop);
  picture("npcShop");
  tapButton(buttonSaying(panel<QNNPCShopController>(), text("shop buy")));
  // The same caption is looked for twice: first in the whole shop, then only inside the child with
  // tag 1 of the goods grid.
  tapButton(buttonSaying(findFirst<QNGridItemsController>(panel<QNNPCShopController>())->getChildByTag(1), text("shop buy")));
  skip(0.4);
  picture("npcBuy");
  doubleTap(bagCellOf(2001));
  picture("npcSale");
  tapCaption(text("sale"));
  skip(0.4);
  picture("npcQuestion");
  town()->closeAllLayerOnMainScene();

  engine::Node* board = engine::NineSlice::create("panelkit/public/dadi.png");
  board->setContentSize({520, 560});
  QNParts::add(board, QNFastSaleLayer::create(), {})->initData();
  // The board, not the sale layer, is what opens beside the bag. The shop's tag can serve again
  // because the shop itself was closed above.
  openBesideBag(board, panelTags::kNpcShop);
  doubleTap(bagCellOf(2001));
  picture("fastSale");
  town()->closeAllLayerOnMainScene();

  QNUndergroundMarket* hub = QNUndergroundMarket::create();
  hub->showOn(town(), panelTags::kNpcShop);
  hub->setGuide(1);
  skip(0.4);
  picture("underground");
}

CHAPTER(ShopsTour);
