// The auction. The best bid is held back from the role's copper, and returned when somebody passes it.
#include <algorithm>
#include <utility>
#include <vector>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Chat.h"
#include "practice/server/handlers/Mail.h"
#include "practice/server/handlers/Shops.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kBidTooLow = 0x27002;
constexpr size_t kLots = 3;
constexpr int64_t kRoundSeconds = 180;
constexpr int kRivalMilliseconds = 8000;
constexpr const char* kRival = "钱万贯";

struct Lot {
  AuctionItemInfo info;
  uint32_t held = 0;  // the role's bid, while that is the best
};

// Each role has an auction to itself.
struct Auction {
  std::vector<Lot> lots;
  size_t shown = 0;  // rows of the table so far: they take turns
  int64_t endsAt = 0;
  bool rivalWoken = false;
};

Lot* findLot(World& world, uint32_t cfgId) {
  auto& lots = world.ofRole<Auction>().lots;
  const auto lot = std::ranges::find(lots, cfgId, [](const Lot& one) { return one.info.itemconfid(); });
  return lot == lots.end() ? nullptr : &*lot;
}

uint64_t leastBid(const AuctionItemInfo& info) {
  return info.ranking().empty() ? info.startingprice() : uint64_t{info.currentprice()} + info.leastpriceincrease();
}

// A bidder stands in the ranking once.
void putFirst(AuctionItemInfo& info, const std::string& bidder, uint32_t price) {
  const auto before = info.ranking();
  info.clear_ranking();
  AuctionItemInfo::RankingEntry& best = *info.add_ranking();
  best.set_biddername(bidder);
  best.set_bidprice(price);
  for (const auto& entry : before) {
    if (entry.biddername() != bidder) *info.add_ranking() = entry;
  }
  info.set_currentprice(price);
  info.set_bidtimes(info.bidtimes() + 1);
}

Lot lotOf(const TableRow& row) {
  Lot lot;
  lot.info.set_itemtype(static_cast<EItemType>(row.number("type")));
  lot.info.set_itemconfid(row.id);
  lot.info.set_itemnum(row.number("count"));
  lot.info.set_startingprice(row.number("start"));
  lot.info.set_leastpriceincrease(row.number("raise"));
  lot.info.set_currentprice(row.number("start"));
  lot.info.set_bidtimes(0);
  for (const std::string column : {"bidder1", "bidder2"}) {
    if (!row.text(column).empty()) putFirst(lot.info, row.text(column), static_cast<uint32_t>(leastBid(lot.info)));
  }
  return lot;
}

void handOver(World& world, Reply& reply, const AuctionItemInfo& lot) {
  const std::string name = rowOf(lot.itemtype(), lot.itemconfid()).text("name");
  sendMail(world, reply, "竞拍所得", "你以" + std::to_string(lot.currentprice()) + "铜钱拍得" + name + "，随信奉上。",
           {{static_cast<uint32_t>(lot.itemtype()), lot.itemconfid(), lot.itemnum()}});
  say(reply, CHAT_CHANNEL_BANNER, "#FFD86B" + world.role().rolename() + "#A6DFFF在黑市拍得" + name + "！");
}

// When the round is over: what was won comes by mail, and the next begins.
void settle(World& world, Reply& reply) {
  Auction& auction = world.ofRole<Auction>();
  if (world.now() < auction.endsAt) return;
  for (const Lot& lot : auction.lots) {
    if (lot.held > 0) handOver(world, reply, lot.info);
  }
  auction = {.lots = {}, .shown = auction.shown, .endsAt = world.now() + kRoundSeconds};
  const std::vector<TableRow>& rows = table("auction.pbd").rows;
  while (auction.lots.size() < kLots) auction.lots.push_back(lotOf(rows[auction.shown++ % rows.size()]));
}

void list(const CltMsg&, World& world, Reply& reply) {
  settle(world, reply);
  const Auction& auction = world.ofRole<Auction>();
  AuctionItemListQryRsp& answer = *reply.add().mutable_auctionitemlistqry();
  answer.set_itemtime(static_cast<uint32_t>(auction.endsAt - world.now()));
  for (const Lot& lot : auction.lots) *answer.add_item() = lot.info;
}

void letRivalBid(World& world, Reply& reply, uint32_t cfgId) {
  settle(world, reply);
  Lot* lot = findLot(world, cfgId);
  if (!lot || lot->held == 0 || leastBid(lot->info) > UINT32_MAX) return;
  putFirst(lot->info, kRival, static_cast<uint32_t>(leastBid(lot->info)));
  gain(world, reply, ROLE_ATTR_COPPER, std::exchange(lot->held, 0));
  BidPricePassNotify& news = *reply.add(CS_MSG_BID_PRICE_PASS).mutable_bidpricepass();
  news.set_itemtype(lot->info.itemtype());
  news.set_itemconfid(cfgId);
}

void bid(const CltMsg& request, World& world, Reply& reply) {
  const IncreaseBidPriceRqst& wish = request.msgbody().increasebidprice();
  settle(world, reply);
  Lot* lot = findLot(world, wish.itemconfid());
  if (!lot || lot->info.itemtype() != wish.itemtype()) return reply.refuse(kNotOnSale);
  if (wish.bidprice() < leastBid(lot->info)) return reply.refuse(kBidTooLow);
  if (!pay(world, reply, ROLE_ATTR_COPPER, wish.bidprice() - lot->held)) return;
  lot->held = wish.bidprice();
  putFirst(lot->info, world.role().rolename(), wish.bidprice());
  *reply.add().mutable_increasebidprice()->mutable_item() = lot->info;

  // The first bid of a round wakes the rival, who answers it once.
  Auction& auction = world.ofRole<Auction>();
  if (std::exchange(auction.rivalWoken, true)) return;
  reply.after(kRivalMilliseconds, [id = wish.itemconfid()](World& then, Reply& push) { letRivalBid(then, push, id); });
  reply.after(static_cast<int>(auction.endsAt - world.now()) * 1000, settle);
}

}  // namespace

extern const Feature auction = {
    .answers =
        {
            {CS_MSG_AUCTION_ITEM_LIST_QRY, list},
            {CS_MSG_INCREASE_BID_PRICE, bid},
        },
};

}  // namespace practice::handlers
