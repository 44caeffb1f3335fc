// The auction and its bids. The practice server begins with a sword that nobody has bid on (from 5000, by 500) and gems
// at 21000 (by 1000).
#include "module/Items/shops/auction/QNAuctionLayer.h"
#include "module/Items/shops/auction/QNAuctionTips.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/chat/QNBannerChat.h"
#include "practice/server/handlers/Mail.h"
#include "support/game/Trading.h"

using namespace Quen::Msg;

// A test feeds a list, chooses a slot, changes the amount and commits. auction() and dialog() look
// their panel up at each call and give null once it has closed, so a pointer from before a commit
// shouldn't be kept.
class Auction : public WithPurse<> {
 protected:
  static QNAuctionLayer* auction() { return panel<QNAuctionLayer>(); }
  static QNAuctionTips* dialog() { return panel<QNAuctionTips>(); }
  static engine::Node* slot(int index) { return widgetOf(auction(), QNAuctionLayer::kFirstSlot + index); }
  static std::string amount() { return findFirst<engine::EditBox>(dialog())->getText(); }

  void SetUp() override {
    arrive();
    tapHud(buttonTags::kAuction);
    run(0.4);
    ASSERT_TRUE(auction());
  }

  void choose(int index) { tapButton(auction(), QNAuctionLayer::kFirstBid + index); }
  void commit() { tapButton(dialog(), QNAuctionTips::kCommit); }
  // Typing appends to what the box holds, hence the emptying first. The amount is put within its
  // bounds at the return, not while typing: 5 becomes 2100 when 2100 is the least bid.
  void enter(const std::string& digits) {
    auto* box = findFirst<engine::EditBox>(dialog());
    tapButton(box);
    box->setText("");
    type(digits);
    box->pressReturn();
  }

  // One item alone, with these bids.
  void receiveList(uint32_t cfgId, const std::vector<std::pair<std::string, uint32_t>>& bids) {
    receive(CS_MSG_AUCTION_ITEM_LIST_QRY, [&](SvrMsgBody& body) {
      // Seconds left in the round. TakesNoBidBetweenTwoRounds skips 101 to get just past it.
      body.mutable_auctionitemlistqry()->set_itemtime(100);
      AuctionItemInfo& item = *body.mutable_auctionitemlistqry()->add_item();
      item.set_itemtype(ITEM_TYPE_PROPS);
      item.set_itemconfid(cfgId);
      // A number that differs with and without bids lets a test see that the old one has left the
      // slot.
      item.set_itemnum(bids.empty() ? 1 : 7);
      item.set_startingprice(1000);
      item.set_leastpriceincrease(100);
      // The best bid has to be the first pair, as its price becomes the current one. Without bids
      // the current price is the starting price.
      item.set_currentprice(bids.empty() ? 1000 : bids[0].second);
      item.set_bidtimes(0);
      for (const auto& [name, price] : bids) {
        item.add_ranking()->set_biddername(name);
        item.mutable_ranking()->rbegin()->set_bidprice(price);
      }
    });
  }
};

TEST_F(Auction, SendsTheBidThatThePlayerSaw) {
  struct Case {
    const char* bestBidder;          // at 2000; "" for none
    std::vector<std::string> steps;  // "+", "-" or what is typed
    const char* shown;
    uint32_t bid;
  };
  // Without a bidder the least bid is the starting price itself, 1000; over another's 2000 it is
  // 2100. Minus stops there: 1050 goes to 1000 and stays. When the player's own bid of 2000 leads,
  // the box holds only what is added, so 9000 is sent as 11000.
  const Case cases[] = {
      {"", {}, "1000", 1000},
      {"", {"+", "+", "-"}, "1100", 1100},
      {"", {"1050"}, "1050", 1050},
      {"", {"1050", "-", "-"}, "1000", 1000},
      {"别人", {"5"}, "2100", 2100},
      {"别人", {"2500", "+"}, "2600", 2600},
      {"顾清影", {}, "100", 2100},
      {"顾清影", {"+", "+", "-"}, "200", 2200},
      {"顾清影", {"9000"}, "9000", 11000},
      {"顾清影", {"5"}, "100", 2100},
  };
  // No answer comes, so a bid can't change the purse or the list for the cases after it.
  server.ignore(CS_MSG_INCREASE_BID_PRICE);
  for (const Case& one : cases) {
    SCOPED_TRACE(&one - cases);
    *one.bestBidder ? receiveList(2001, {{one.bestBidder, 2000}}) : receiveList(2001, {});
    // Makes the bid of this case the first one sent, which at(0) reads below.
    forgetSent();
    choose(0);
    for (const std::string& move : one.steps) {
      const bool isButton = move == "+" || move == "-";
      isButton ? tapButton(dialog(), move == "+" ? QNAuctionTips::kPlus : QNAuctionTips::kMinus) : enter(move);
    }
    EXPECT_EQ(amount(), one.shown);
    commit();
    EXPECT_EQ(sent(CS_MSG_INCREASE_BID_PRICE).at(0).increasebidprice().bidprice(), one.bid);
    // The dialog closes at the commit, without waiting for the server.
    EXPECT_FALSE(dialog());
  }
}

TEST_F(Auction, ShowsEveryDigitOfABid) {
  // Near the top of what 32 bits hold, so that the purse doesn't limit a bid of ten digits. The
  // least bid is 1223580145, and one plus makes it 1223580245.
  setCopper(4'000'000'000);
  receiveList(2001, {{"别人", 1'223'580'045}});
  choose(0);
  tapButton(dialog(), QNAuctionTips::kPlus);
  const auto* box = findFirst<engine::EditBox>(dialog());
  const auto expectWhole = [box](const std::string& digits) {
    const auto texts = findAll<engine::Label>(box);
    const auto shown = std::ranges::find(texts, digits, &engine::Label::getText);
    ASSERT_NE(shown, texts.end()) << digits;
    // The box is in the parent's coordinates, so 0 and the parent's width are the edges it must
    // keep within.
    const engine::Rect place = (*shown)->getBoundingBox();
    EXPECT_GE(place.minX(), 0) << digits;
    EXPECT_LE(place.maxX(), (*shown)->getParent()->getContentSize().width) << digits;
  };
  expectWhole("1223580245");
  // No return follows, so the eleven digits stand as typed, though they are more than the purse
  // holds. They must fit as well.
  tapButton(findFirst<engine::EditBox>(dialog()));
  type("9");
  expectWhole("12235802459");
}

TEST_F(Auction, RefusesWhatCannotBeBid) {
  setCopper(5400);
  choose(0);
  // The next step would be 5500, more than the 5400 in the purse, so the amount stays at 5000.
  tapButton(dialog(), QNAuctionTips::kPlus);
  EXPECT_EQ(amount(), "5000");
  // Cut to the whole purse, not to a multiple of the step.
  enter("99999999999");
  EXPECT_EQ(amount(), "5400");
  commit();
  expectNotice("cantAddPrice");

  setCopper(1'000'000'000);
  receiveList(2001, {{"顾清影", 4'000'000'000}});
  choose(0);
  // Added to the player's own 4000000000 this makes 4900000000, more than a uint32_t holds.
  // Wrapped round it would be a bid of 605032704, so it must be refused.
  enter("900000000");
  commit();
  expectNotice("cantAuctionPrice");

  // Less than the least addition of 100: the commit leads to the mall instead of sending a bid.
  setCopper(99);
  commit();
  EXPECT_TRUE(panel<QNMarketLayer>());
  EXPECT_TRUE(sent(CS_MSG_INCREASE_BID_PRICE).empty());
}

TEST_F(Auction, KeepsNothingOfAnotherItemInTheDialog) {
  choose(0);
  commit();
  choose(0);
  EXPECT_TRUE(shows(dialog(), text("autionAddto")));
  // Chosen while the dialog still shows the sword, whose own bid made it speak of an addition. The
  // gems have none, so their whole price is due: 21000 and 1000.
  choose(1);
  EXPECT_FALSE(shows(dialog(), text("autionAddto")));
  EXPECT_TRUE(shows(dialog(), "22000铜钱"));
  commit();
  const IncreaseBidPriceRqst bid = sent(CS_MSG_INCREASE_BID_PRICE).at(1).increasebidprice();
  EXPECT_EQ(bid.itemconfid(), 3113u);
  EXPECT_EQ(bid.bidprice(), 22000u);
}

TEST_F(Auction, TheDialogBeginsAnewOnlyWhenItsItemHasChanged) {
  receiveList(2001, {{"甲", 4000}});
  choose(0);
  enter("7000");
  // The same best bid again, so the typed amount survives. The next list has a new best bid of
  // 9000, and the amount begins at 9100.
  receiveList(2001, {{"甲", 4000}});
  EXPECT_EQ(amount(), "7000");
  receiveList(2001, {{"乙", 9000}, {"甲", 4000}});
  EXPECT_EQ(amount(), "9100");
}

TEST_F(Auction, TakesNoBidBetweenTwoRounds) {
  // Keeps the next round's list away until the test sends it.
  server.ignore(CS_MSG_AUCTION_ITEM_LIST_QRY);
  receiveList(2001, {});
  choose(0);
  skip(101);
  commit();
  expectNotice("isEnd");
  run(4);
  commit();
  expectNotice("isEnd");
  EXPECT_TRUE(sent(CS_MSG_INCREASE_BID_PRICE).empty()) << "the next round may have the same item";
  // The dialog has stayed open all the while; a fresh list is enough to make its commit count
  // again.
  receiveList(2001, {});
  commit();
  EXPECT_EQ(sent(CS_MSG_INCREASE_BID_PRICE).size(), 1u);
}

TEST_F(Auction, ShowsThePriceThatHasRefusedABid) {
  // The server has these gems at 21000, so the bid of 4100 made from this list is refused. The
  // true price then has to arrive by itself, as 2.1万, for the next bid to be accepted.
  receiveList(3113, {{"甲", 4000}});  // long passed
  choose(0);
  commit();
  ASSERT_TRUE(await([] { return box(); }));
  box()->dismiss();
  ASSERT_TRUE(await([] { return shows(slot(1), "2.1万"); })) << testing::PrintToString(textsOf(slot(1)));
  choose(1);
  commit();
  run(0.1);
  EXPECT_FALSE(box()) << notice();
}

TEST_F(Auction, ShowsOnlyWhatTheLastListHas) {
  choose(0);
  // Four bidders, of whom the slot shows the first three.
  receiveList(2001, {{"甲", 4000}, {"乙", 3000}, {"丙", 2000}, {"丁", 1000}});
  EXPECT_FALSE(dialog()) << "its item has gone";
  EXPECT_TRUE(shows(slot(0), "丙") && shows(slot(0), "7"));
  EXPECT_FALSE(shows(slot(0), "丁"));
  // The slots are used again, so the names, the number and the second item of earlier lists must
  // all be cleared.
  receiveList(2001, {});
  EXPECT_FALSE(shows(slot(0), "甲") || shows(slot(0), "7") || shows(slot(1), "赤焰石"));
  EXPECT_TRUE(shows(slot(0), text("ranking text")));
  choose(1);
  EXPECT_FALSE(dialog());
}

TEST_F(Auction, TellsOfTheRivalAndMailsWhatWasWon) {
  const uint32_t before = copper();
  choose(1);
  commit();
  // The bid is taken from the purse at once and comes back when the rival goes higher.
  EXPECT_EQ(copper(), before - 22000);
  auction()->remove();
  ASSERT_TRUE(await([] { return box(); }));
  expectNotice("overTips");
  EXPECT_EQ(copper(), before);

  tapHud(buttonTags::kAuction);
  run(0.4);
  // The rival stands at 23000 now, so this bid is 24000. Only this one stays paid, as the first
  // was given back.
  choose(1);
  commit();
  skip(180);
  EXPECT_EQ(copper(), before - 24000);
  EXPECT_TRUE(shows(panel<QNBannerChat>(), "拍得赤焰石·三"));
  takeNewestMail();
  EXPECT_EQ(owned(3113), 3u);
  EXPECT_TRUE(shows(slot(1), "灵卵")) << "the countdown asks for the next auction";
}

TEST_F(Auction, ShowsTheRivalsBidWhenItIsOpen) {
  choose(1);
  commit();
  ASSERT_TRUE(await([] { return box(); }));
  step();
  EXPECT_TRUE(shows(slot(1), "钱万贯") && shows(slot(1), "2.3万")) << testing::PrintToString(textsOf(slot(1)));
}

TEST_F(Auction, MailsAPrizeThatFindsNoRoom) {
  // The gems go first to draw the rival's answer, so the sword, bid on last, is won.
  for (const int lot : {1, 0}) {  // the rival answers the first bid only
    choose(lot);
    commit();
  }
  const uint32_t sword = sent(CS_MSG_INCREASE_BID_PRICE).back().increasebidprice().itemconfid();
  server.change([](practice::World& world) { crowdBag(world, 0); });
  skip(185);
  // One mail with the sword and nothing else: the prize is neither lost nor sent twice.
  server.change([sword](practice::World& world) {
    const auto isPrize = [sword](const practice::Mail& mail) {
      return mail.attachments.size() == 1 && mail.attachments[0].id == sword;
    };
    EXPECT_EQ(std::ranges::count_if(world.ofRole<practice::Mailbox>().mails, isPrize), 1);
  });
}
