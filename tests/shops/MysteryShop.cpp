/*
 * Plays the mystery shop against the practice server and judges it by the screen, the purse, the
 * server's counts and the messages sent. SetUp() arrives with two of eight free refreshes left and
 * opens the shop, so a request for the goods has already gone out when a test begins. A purchase
 * goes through the tip that a tap on the goods opens. The requests differ by isforce: 0 asks for
 * the goods of the day, 1 for new ones.
 */
#include "module/Items/shops/mystery/QNMysticalStore.h"
#include "module/Items/shops/mystery/QNMysticalTips.h"
#include "module/role/vip/QNVipData.h"
#include "practice/server/Feature.h"
#include "support/game/Trading.h"

using namespace Quen::Msg;

class MysteryShop : public WithPurse<> {
 protected:
  static QNMysticalStore* shop() { return panel<QNMysticalStore>(); }
  static QNMysticalTips* tips() { return panel<QNMysticalTips>(); }

  void SetUp() override {
    arrive([](practice::World& world) { world.today().used.set_mysteryfreshencount(6); });  // of 8
    tapHud(buttonTags::kMysteryShop);
    run(0.4);
    ASSERT_TRUE(shop());
  }

  void choose(int index) { tapButton(shop(), QNMysticalStore::kFirstGoods + index); }
  // The wait lets an answer arrive; where the server ignores the purchase, it stays open and the
  // next can follow.
  void buy(int index) {
    choose(index);
    tapButton(tips(), QNMysticalTips::kBuy);
    skip(0.3);
  }
  std::vector<uint32_t> askedFor() {  // 1: new goods, which may cost gold
    std::vector<uint32_t> all;
    for (const CltMsgBody& body : sent(CS_MSG_MYSTERY_ITEM_LIST_QRY))
      all.push_back(body.mysteryitemlistqry().isforce());
    return all;
  }
  // Reads the model, not the screen, and gives 0 once the goods have been dropped.
  uint32_t idOf(uint32_t index) const { return model->packageModel->getMysteryItemId(index); }
  // Indices in rising order, so tests can compare the whole result. The shop must be open.
  static std::vector<int> stamped() {
    std::vector<int> all;
    for (int i = 0; i < QNMysticalStore::kGoods; ++i) {
      if (buttonOf(shop(), QNMysticalStore::kFirstGoods + i)->getChildByTag(QNMysticalStore::kStamp)) all.push_back(i);
    }
    return all;
  }
};

TEST_F(MysteryShop, RefreshesForFreeThenForGold) {
  const uint32_t before = gold();
  EXPECT_EQ(sent(CS_MSG_MYSTERY_ITEM_LIST_QRY).at(0).mysteryitemlistqry().isforce(), 0u);
  for (const char* left : {"1/8", "0/8"}) {
    // Read before the tap, while a free refresh is still left. At 0/8 the label changes to the
    // paid one.
    EXPECT_EQ(textOf(shop(), QNMysticalStore::kRefresh), text("freeUpdate"));
    tapButton(shop(), QNMysticalStore::kRefresh);
    EXPECT_TRUE(shows(shop(), left));
  }
  EXPECT_EQ(gold(), before);
  EXPECT_EQ(textOf(shop(), QNMysticalStore::kRefresh), text("update"));
  tapButton(shop(), QNMysticalStore::kRefresh);
  // The opening and two free refreshes: the paid one isn't sent before the question is answered
  // with yes.
  EXPECT_EQ(sent(CS_MSG_MYSTERY_ITEM_LIST_QRY).size(), 3u);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(gold(), before - 20);
}

TEST_F(MysteryShop, ARefusedRefreshIsStillFree) {
  server.answer(CS_MSG_MYSTERY_ITEM_LIST_QRY,
                [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x9001); });
  // The refusal comes a second after the tap, so the count on the screen has time to go wrong.
  server.delay(1000);
  tapButton(shop(), QNMysticalStore::kRefresh);
  skip(1.1);
  // Puts the server's own handler back, so that the second refresh succeeds.
  server.answer(CS_MSG_MYSTERY_ITEM_LIST_QRY, practice::gameServer().at(CS_MSG_MYSTERY_ITEM_LIST_QRY));
  answer(QNMessageBox::kOk);
  tapButton(shop(), QNMysticalStore::kRefresh);  // before the counts have come
  skip(4);
  server.change([](practice::World& world) {
    // Compares the screen with what the server has counted, not with a fixed number.
    EXPECT_TRUE(shows(shop(), std::to_string(8 - world.today().used.mysteryfreshencount()) + "/8"));
  });
}

TEST_F(MysteryShop, HasANewDaysRefreshes) {
  server.change([](practice::World& world) { world.today().used.set_mysteryfreshencount(0); });
  model->vipData->reqVipData();
  skip(0.1);
  EXPECT_TRUE(shows(shop(), "8/8"));
}

TEST_F(MysteryShop, TakesThePriceOfItsTipOnce) {
  choose(3);
  const auto price = static_cast<uint32_t>(std::stoul(textOf(tips(), QNMysticalTips::kPrice)));
  const uint32_t before = copper();
  tapButton(tips(), QNMysticalTips::kBuy);
  skip(0.3);
  EXPECT_GT(price, 0u);
  EXPECT_EQ(copper(), before - price);

  tapButton(shop(), QNMysticalStore::kClose);
  skip(0.3);
  EXPECT_EQ(sent(CS_MSG_EXIT_MYSTERY_SHOP).size(), 1u);
  tapHud(buttonTags::kMysteryShop);
  run(0.4);
  // The shop was left and opened again, so the stamp can't come from the old panel.
  EXPECT_EQ(stamped(), std::vector{3});
  choose(3);
  EXPECT_EQ(textOf(tips(), QNMysticalTips::kBuy), text("bought"));
  EXPECT_FALSE(buttonOf(tips(), QNMysticalTips::kBuy)->isEnabled());
}

TEST_F(MysteryShop, StampsTheGoodsThatWereBought) {
  server.ignore(CS_MSG_BUY_MYSTERY_ITEMS);
  buy(0);  // refused
  buy(2);
  buy(5);  // still on its way
  choose(3);
  // Three purchases wait and the tip shows a fourth item. The stamp has to follow the shopid of
  // the answer, not the last request or the open tip.
  receive(CS_MSG_BUY_MYSTERY_ITEMS, [this](SvrMsgBody& body) {
    body.mutable_buymysteryitems()->set_shopid(2);
    body.mutable_buymysteryitems()->set_itemtype(ITEM_TYPE_PROPS);
    body.mutable_buymysteryitems()->set_itemconfid(idOf(2));
  });
  EXPECT_EQ(stamped(), std::vector{2});
}

TEST_F(MysteryShop, ItsTipCoversTheGoodsBelow) {
  choose(0);
  const QNMysticalTips* first = tips();
  choose(4);
  // The tap for goods 4 lands on the tip that lies over them, so nothing new opens. Goods 3 lie
  // free and change its content.
  EXPECT_EQ(tips(), first);
  choose(3);
  EXPECT_EQ(textOf(tips(), QNMysticalTips::kName),
            model->packageModel->getItemNameById(model->packageModel->getMysteryItemData(3)->kind, idOf(3)));
}

TEST_F(MysteryShop, HasNewGoodsAtItsHourForNothing) {
  buy(1);
  choose(0);
  const uint32_t before = gold();
  // An hour and five seconds in steps of five, so the shop sees its hour pass while it is open.
  for (int second = 0; second < 3605; second += 5) step(5);
  run(0.1);
  EXPECT_EQ(sent(CS_MSG_MYSTERY_ITEM_LIST_QRY).at(1).mysteryitemlistqry().isforce(), 1u);
  EXPECT_FALSE(tips()) << "it would buy other goods than it shows";
  EXPECT_TRUE(stamped().empty());
  EXPECT_EQ(gold(), before);
  // Still 6: the hourly change is forced like a refresh, but uses up neither a free one nor gold.
  server.change([](practice::World& world) { EXPECT_EQ(world.today().used.mysteryfreshencount(), 6); });
}

TEST_F(MysteryShop, AsksOnlyForTheGoodsOfTheDayWhenItsHourHasLongPassed) {
  model->serverTimeDiff += 2 * 3600;  // the clock jumps
  run(1.1);
  // Two hours at one leap is no hour just passed, so the second request isn't forced.
  EXPECT_EQ(askedFor(), (std::vector<uint32_t>{0, 0}));

  server.ignore(CS_MSG_MYSTERY_ITEM_LIST_QRY);
  // The other scene covers the shop while the clock jumps a day, so it learns of it only on its
  // return.
  engine::Director::get().pushScene(engine::Scene::create());
  step();
  model->serverTimeDiff += 24 * 3600;
  engine::Director::get().popScene();
  run(1.1);
  // One more request, though it stays unanswered for over a second: the shop doesn't ask again at
  // each tick.
  EXPECT_EQ(askedFor(), (std::vector<uint32_t>{0, 0, 0}));
}

TEST_F(MysteryShop, IsLeftAlsoWhenItGivesWayToAnotherPanel) {
  town()->closeAllLayerOnMainScene();
  skip(0.3);
  EXPECT_EQ(sent(CS_MSG_EXIT_MYSTERY_SHOP).size(), 1u);
  EXPECT_EQ(idOf(0), 0u) << "the next visit would begin with these goods";
}
