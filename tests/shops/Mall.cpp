// The mall, and the dialog that leads there.
#include "engine/base/Clock.h"
#include "engine/ui/TableView.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/shops/mall/MarketListBoard.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNItemTips.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/viewer/QNMarketDialog.h"
#include "support/game/Trading.h"

using namespace Quen::Msg;
using engine::TableView;

// The helpers look up panel, list and row at each call, since a tab, a new day or a purchase may
// build them anew. They need an open mall with its list, which open() makes sure of.
class Mall : public WithPurse<> {
 protected:
  static QNMarketLayer* mall() { return panel<QNMarketLayer>(); }
  static TableView* list() { return findFirst<TableView>(mall()); }
  static MarketListItem* row(int index) { return findFirst<MarketListItem>(list()->getCell(index)); }
  static engine::Node* buyButton(int index) { return findFirst<QNMenuItem>(row(index)); }

  // The preparation changes the practice world before the player is in town. The list comes by a
  // message of its own, so this also succeeds when the offers are missing, as
  // HasIdleButtonsWithoutOffers needs.
  void open(const Preparation& prepare = {}) {
    arrive(prepare);
    tapHud(buttonTags::kMarket);
    run(0.4);
    ASSERT_TRUE(list());
  }

  // In the quantity dialog.
  void buy(int count) {
    const QNChooseNum* dialog = panel<QNChooseNum>();
    ASSERT_TRUE(dialog);
    // The dialog begins at one, so three pieces take two taps.
    for (int i = 1; i < count; ++i) tapButton(dialog, QNChooseNum::kPlus);
    tapButton(dialog, QNChooseNum::kCommit);
  }
};

TEST_F(Mall, SellsThreeForGold) {
  open();
  const uint32_t before = gold();
  const uint64_t pills = owned(2002);
  ASSERT_TRUE(shows(row(2), "悟道丹"));
  tapButton(buyButton(2));
  buy(3);
  expectNotice("buyItemSuccess");
  // Three pills at 20 each.
  EXPECT_EQ(gold(), before - 60);
  EXPECT_EQ(owned(2002), pills + 3);
  EXPECT_TRUE(shows(mall()->getChildByTag(QNMarketLayer::kGold), std::to_string(before - 60)));

  tapButton(mall(), QNMarketLayer::kClose);
  // The leaving belongs to the order checked below, so the mall has to be gone first.
  ASSERT_TRUE(await([] { return !mall(); }));
  std::vector<int> ids = sentIds();
  // Keeps the ids from 2700 to 2799 and drops what the town sends meanwhile. What is left must be
  // these four in this order, each once.
  std::erase_if(ids, [](int id) { return id / 100 != 27; });
  EXPECT_EQ(ids, (std::vector{2701, 2705, 2702, 2706}));
}

TEST_F(Mall, SendsNothingWithoutGoldOrRoom) {
  open([](practice::World& world) { crowdBag(world, 5); });
  tapButton(buyButton(0));
  buy(1);
  expectNotice("bag full");

  // Not enough for three of the first row, so the dialog asks about recharging before anything is
  // sent.
  setGold(29);
  tapButton(buyButton(0));
  buy(3);
  EXPECT_TRUE(shows(box(), text("isCharge")));
  answer(QNMessageBox::kYes);
  EXPECT_TRUE(town()->getChildByTag(panelTags::kRecharge));
  EXPECT_FALSE(mall()) << "it would take the recharge panel's touches";
  // Covers both attempts: the full bag and the lack of gold are noticed without asking the server.
  EXPECT_TRUE(sent(CS_MSG_MALL_BUY_ITEM).empty());
}

TEST_F(Mall, GivesWayToTheRechargePanel) {
  open();
  tapButton(mall(), QNMarketLayer::kRecharge);
  EXPECT_TRUE(town()->getChildByTag(panelTags::kRecharge));
  EXPECT_FALSE(mall());
  // Giving way counts as leaving, and is told just once.
  EXPECT_EQ(sent(CS_MSG_MALL_EXIT).size(), 1u);
}

TEST_F(Mall, KeepsEachListForItsOwnTab) {
  // Store types count from zero like the tabs, so type 2 belongs to the third tab.
  const auto receiveThirdList = [this](uint32_t item) {
    receive(CS_MSG_MALL_STORE_ITEM, [item](SvrMsgBody& body) {
      body.mutable_mallstoreitemrsp()->set_storetype(2);
      MallItemInfo& goods = *body.mutable_mallstoreitemrsp()->add_malliteminfo();
      goods.set_itemtype(ITEM_TYPE_PROPS);
      goods.set_itemconfid(item);
      goods.set_itembaseprice(10);
      goods.set_itemisnew(0);
    });
    step();
  };
  open();
  // From here on lists come only from receiveThirdList(), at the moment the test chooses.
  server.ignore(CS_MSG_MALL_STORE_ITEM);
  tapButton(mall(), QNMarketLayer::kFirstTab + 2);
  EXPECT_FALSE(list()) << "the first store's goods under the third tab";
  // Back at the first tab before the third list has come. The late list must be put by for its own
  // tab and not be drawn here.
  tapButton(mall(), QNMarketLayer::kFirstTab);
  receiveThirdList(3141);
  EXPECT_TRUE(shows(row(0), "聚灵丹"));
  EXPECT_EQ(findAll<TableView>(mall()).size(), 1u) << "the late list lies over it";

  tapButton(mall(), QNMarketLayer::kFirstTab + 2);
  receiveThirdList(2001);
  EXPECT_TRUE(shows(row(0), "聚灵丹")) << "shown, but not kept";
  tapButton(mall(), QNMarketLayer::kFirstTab + 2);
  EXPECT_TRUE(shows(row(0), "翠灵石"));
  // One request at the opening and one at the first visit to the third tab. The later visits make
  // do with the list that was kept.
  EXPECT_EQ(sent(CS_MSG_MALL_STORE_ITEM).size(), 2u);
  tapButton(buyButton(0));
  buy(1);
  // The purchase has to name the store of the open tab, not the one the mall opened with.
  EXPECT_EQ(sent(CS_MSG_MALL_BUY_ITEM).at(0).mallbuyitemrqst().storetype(), 2);
}

TEST_F(Mall, TakesTheNewDaysPrices) {
  const auto setPrice = [this](uint32_t price) {  // of the third row
    // Changes only answers that carry a store's list and lets the others through as they are.
    server.tamper([price](SvrMsg& answer) {
      if (!answer.msgbody().has_mallstoreitemrsp()) return;
      answer.mutable_msgbody()->mutable_mallstoreitemrsp()->mutable_malliteminfo(2)->set_itembaseprice(price);
    });
  };
  arrive();
  setPrice(20);
  // A second's delay leaves both lists on their way when the mall is closed below, so they arrive
  // with no mall open.
  server.delay(1000);
  town()->enterMarket(0);
  skip(0.4);
  tapButton(mall(), QNMarketLayer::kFirstTab + 2);
  tapButton(mall(), QNMarketLayer::kClose);  // yesterday's lists wait for the next visit
  skip(2);
  setPrice(25);
  // Asking for the daily counts is what makes the mall drop the lists it has kept, here those at
  // 20.
  town()->reqDailyCounts();
  town()->enterMarket(0);
  // Both lists were asked for at the old price, so both tabs have to show the new one.
  for (const int tab : {0, 2}) {
    tapButton(mall(), QNMarketLayer::kFirstTab + tab);
    // Longer than the server's delay of one second.
    skip(1.5);
    ASSERT_TRUE(list());
    EXPECT_TRUE(shows(row(2), "25")) << tab;
  }

  // Also in the open mall, where a dialog may name the old price.
  for (const bool isChanged : {false, true}) {
    // The first round brings the same prices again and must leave the quantity dialog open. The
    // second changes 25 to 30 and must close it, or the player would agree to a price that no
    // longer holds.
    if (isChanged) setPrice(30);
    tapButton(buyButton(2));
    town()->reqDailyCounts();
    skip(1.5);
    EXPECT_EQ(panel<QNChooseNum>() == nullptr, isChanged);
    EXPECT_EQ(shows(row(2), "30"), isChanged);
    EXPECT_EQ(findAll<TableView>(mall()).size(), 1u);
    if (panel<QNChooseNum>()) tapButton(panel<QNChooseNum>(), QNChooseNum::kCancel);
  }
}

TEST_F(Mall, BuysNothingByScrolling) {
  open();
  // The cast gives both elements one type, without which the braced list has none. Both nodes are
  // found before the first drag, but their places are measured anew in each round.
  for (const engine::Node* touched : {buyButton(2), static_cast<engine::Node*>(findFirst<QNQualityLayer>(row(2)))}) {
    const engine::Vec2 point = middleOf(touched);
    // Press and release both fall to the touched node, yet a drag of 100 must count as scrolling
    // and not as a tap.
    drag(point, point + engine::Vec2{0, 100}, 0.5);
    EXPECT_FALSE(panel<QNChooseNum>());
    EXPECT_FALSE(panel<QNItemTips>());
    skip(2);
  }
}

TEST_F(Mall, OpensAtWhatIsLacking) {
  arrive();
  model->marketDialog->offerCopper(town(), true, false);
  answer(QNMessageBox::kYes);
  skip(0.4);
  ASSERT_TRUE(list());
  // The copper is in the fourth store, so neither the first tab nor the first row will do.
  EXPECT_EQ(mall()->getStoreType(), 3);
  const MarketListItem* marked = row(list()->getHighlighted());
  ASSERT_TRUE(shows(marked, "铜钱袋"));
  EXPECT_TRUE(marked->getChildByTag(MarketListItem::kPointer)->isVisible());
  // Both points are lower left corners: when they agree, the row lies at the list's bottom edge
  // and is wholly in view.
  EXPECT_NEAR(marked->toWindow({0, 0}).y, list()->toWindow({0, 0}).y, 1) << "the lowest row in view";

  // Also from out of the open mall, and for what isn't on sale.
  model->marketDialog->showDialog("", 1, 2001, town(), true, true);
  skip(0.4);
  // The store changes even though the item isn't in it; the notice tells the player why no row is
  // marked.
  EXPECT_EQ(mall()->getStoreType(), 1);
  expectNotice("noItem");
}

TEST_F(Mall, HelpsWhoCannotPayForMergingGems) {
  arrive([](practice::World& world) {
    fillBag(world, {{3111, 9}});
    // Nine gems are there to merge, so copper is the only thing lacking.
    world.role().set_copper(0);
  });
  town()->enterGemIdentify();
  run(1);
  doubleTap(inBag(3111, ITEM_MASK_GEM));
  tapButton(QNGemNewUpgrade::get(), QNGemNewUpgrade::kUpgrade);
  EXPECT_EQ(notice(), text("lessCoin"));
  answer(QNMessageBox::kYes);
  run(0.4);
  // The bag has to make room, as the mall's touches would otherwise compete with it.
  EXPECT_FALSE(QNBagController::get());
  tapButton(buyButton(list()->getHighlighted()));
  buy(1);
  mall()->remove();

  tapHud(buttonTags::kBag);
  doubleTap(inBag(QNMarketDialog::kCopperItem));
  // The copper began at zero, so this is exactly what one purchased item yields.
  EXPECT_EQ(copper(), 100000u);
}

TEST_F(Mall, ForgetsAQuestionThatWasNotAnsweredWithYes) {
  arrive();
  for (const int button : {QNMessageBox::kNo, QNMessageBox::kClose}) {
    model->marketDialog->offerCopper(town(), true, false);
    answer(button);
    EXPECT_FALSE(mall());
    tapHud(buttonTags::kMarket);
    run(0.4);
    // offerCopper() would have led to store 3. After No or Close a plain visit must begin at the
    // first store again.
    EXPECT_EQ(mall()->getStoreType(), 0);
    mall()->remove();
  }
}

TEST_F(Mall, SellsItsOffersUntilTheLimitedOneIsGone) {
  open();
  const uint32_t before = gold();
  tapButton(mall(), QNMarketLayer::kBuySpecial);
  buy(2);
  expectNotice("buyItemSuccess");
  // Two at the special offer's 12.
  EXPECT_EQ(gold(), before - 24);

  for (const char* stock : {"2/3", "1/3", "0/3"}) {
    tapButton(mall(), QNMarketLayer::kBuyLimited);
    expectNotice("buyItemSuccess");
    EXPECT_EQ(textOf(mall(), 20020), stock);
  }
  tapButton(mall(), QNMarketLayer::kBuyLimited);
  expectNotice("limmiteButTips");
  // The fourth tap is stopped by the notice and never becomes a request.
  EXPECT_EQ(sent(CS_MSG_MALL_BUY_LIMIT_ITEM).size(), 3u);
  EXPECT_EQ(owned(3113), 3u);

  // Longer than the limited offer lasts. Its end makes the mall ask once more, and a fresh stock
  // comes.
  skip(305);
  EXPECT_EQ(sent(CS_MSG_MALL_ENTER).size(), 2u);
  EXPECT_EQ(textOf(mall(), 20020), "5/5");
  // In milliseconds, the same 305 seconds but in one leap with no frames between. A single step
  // must notice that the time is over.
  engine::clock::advance(305'000);  // the phone sleeps
  step();
  EXPECT_EQ(sent(CS_MSG_MALL_ENTER).size(), 3u);
}

TEST_F(Mall, AsksForNoNumberOfAnOfferThatHasChanged) {
  open();
  const auto offer = [this](uint32_t price, uint32_t count) {
    receive(CS_MSG_MALL_SPE_STAT_INFO, [=](SvrMsgBody& body) {
      MallSpeStatInfo& info = *body.mutable_mallspestatinfo();
      info.set_storetype(0);
      info.set_itemtype(ITEM_TYPE_PROPS);
      info.set_itemconfid(2002);
      info.set_itembaseprice(20);
      info.set_itemnowprice(price);
      info.set_itemcount(count);
    });
    step();
  };
  tapButton(mall(), QNMarketLayer::kBuySpecial);
  // Equal to the offer on show, so the message alone must not close the dialog. The next one has
  // another price and must.
  offer(12, 5);
  EXPECT_TRUE(panel<QNChooseNum>()) << "it is the same";
  offer(14, 5);
  EXPECT_FALSE(panel<QNChooseNum>());
  tapButton(buyButton(0));
  // The open dialog belongs to a row of the list, so a change of the special offer doesn't concern
  // it.
  offer(12, 5);
  EXPECT_TRUE(panel<QNChooseNum>()) << "of other goods";
  panel<QNChooseNum>()->remove();
  run(0.2);

  press(middleOf(buttonOf(mall(), QNMarketLayer::kBuyLimited)), 0);
  press(middleOf(buttonOf(mall(), QNMarketLayer::kBuySpecial)), 1);
  // Both buttons are held at once. The special one is released first and asks for a number, then
  // the limited one is bought, and the dialog must not outlive that.
  for (const int finger : {1, 0}) {
    release(finger);
    run(0.2);
  }
  EXPECT_EQ(sent(CS_MSG_MALL_BUY_LIMIT_ITEM).size(), 1u);
  EXPECT_FALSE(panel<QNChooseNum>()) << "it would buy the limited one";
}

TEST_F(Mall, AnOfferThatHasJustComeUnderTheFingerIsNotBought) {
  open();
  const auto offer = [this](uint32_t item, uint32_t count) {
    receive(CS_MSG_MALL_LIMIT_STAT_INFO, [=](SvrMsgBody& body) {
      MallLimitStatInfo& info = *body.mutable_malllimitstatinfo();
      info.set_storetype(0);
      info.set_itemtype(ITEM_TYPE_PROPS);
      info.set_itemconfid(item);
      info.set_itembaseprice(20);
      info.set_itemnowprice(10);
      info.set_itemcount(count);
      info.set_itemmaxcount(5);
      info.set_itemtime(300);
    });
    step();
  };
  const auto bought = [this] { return sent(CS_MSG_MALL_BUY_LIMIT_ITEM).size(); };
  // No answer comes, so the offer on show changes only through offer().
  server.ignore(CS_MSG_MALL_BUY_LIMIT_ITEM);
  offer(2002, 5);
  tapButton(mall(), QNMarketLayer::kBuyLimited);
  // The item changed just before the tap, so the finger may have meant the one before it.
  EXPECT_EQ(bought(), 0u);
  run(0.4);
  // Another count doesn't make another offer: the tap right after it has to work without a new
  // wait.
  offer(2002, 4);  // the same: somebody else has bought one
  tapButton(mall(), QNMarketLayer::kBuyLimited);
  ASSERT_EQ(bought(), 1u);
  EXPECT_EQ(sent(CS_MSG_MALL_BUY_LIMIT_ITEM)[0].mallbuyitemrqst().itemconfid(), 2002u);
}

TEST_F(Mall, AsksForTheOffersAgainWhenTheLimitedOneIsRefused) {
  open();
  server.answer(CS_MSG_MALL_BUY_LIMIT_ITEM, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  // Drops what the opening sent, so the whole list below is the purchase and the question for new
  // offers.
  forgetSent();
  tapButton(mall(), QNMarketLayer::kBuyLimited);
  ASSERT_TRUE(await([] { return box(); }));
  EXPECT_EQ(sentIds(), (std::vector<int>{CS_MSG_MALL_BUY_LIMIT_ITEM, CS_MSG_MALL_ENTER}));
}

TEST_F(Mall, HasIdleButtonsWithoutOffers) {
  // Only the offers stay away; the store's list still comes.
  server.ignore(CS_MSG_MALL_ENTER);
  open();
  tapButton(mall(), QNMarketLayer::kBuySpecial);
  tapButton(mall(), QNMarketLayer::kBuyLimited);
  EXPECT_FALSE(panel<QNChooseNum>());
  EXPECT_FALSE(box());
  EXPECT_TRUE(sent(CS_MSG_MALL_BUY_LIMIT_ITEM).empty());
}
