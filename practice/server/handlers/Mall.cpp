// The mall. Every item with a price in the column "gold" is on sale, in the store of its kind; "xml/mall.pbd" names
// the picks of the first store and the offers.
#include <vector>

#include "practice/server/Feature.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Shops.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

// The values are the store numbers that the game sends and receives, so their order matters.
enum Store { kPicks, kPets, kGems, kSupplies };
constexpr int64_t kOfferSeconds = 300;

// Which offers are on. They take turns.
struct Offers {
  // Both offers, the special and the limited one, share this turn and its end.
  size_t turn = 0;
  // 0 until the first offer is asked for.
  int64_t endsAt = 0;
  uint32_t sold = 0;  // of the limited one
};

const Table& props() { return table("props_attr_config.cfg"); }
uint32_t priceOf(uint32_t cfgId) { return props()[cfgId].number("gold"); }

// The pointers lead to the rows in the table itself, in the table's order.
std::vector<const TableRow*> placed(const std::string& place) {
  std::vector<const TableRow*> rows;
  for (const TableRow& row : table("mall.pbd")) {
    if (row.text("place") == place) rows.push_back(&row);
  }
  return rows;
}

// Whatever is neither pet card, egg nor gem counts as supplies, so no item with a price is left
// without a store.
Store storeOf(const TableRow& item) {
  constexpr uint32_t kPetCard = 1, kPetEgg = 8, kGem = 9;
  const uint32_t kind = item.number("type");
  return kind == kPetCard || kind == kPetEgg ? kPets : kind == kGem ? kGems : kSupplies;
}

// Also decides what buy accepts and at what price. An unknown store number gives an empty list.
MallStoreItemRsp goodsOf(int store) {
  MallStoreItemRsp list;
  list.set_storetype(store);
  const auto add = [&list](uint32_t cfgId, uint32_t badge) {
    MallItemInfo& goods = *list.add_malliteminfo();
    goods.set_itemtype(ITEM_TYPE_PROPS);
    goods.set_itemconfid(cfgId);
    goods.set_itembaseprice(priceOf(cfgId));
    goods.set_itemisnew(badge);
  };
  if (store == kPicks) {
    for (const TableRow* pick : placed("pick")) add(pick->number("item"), pick->number("badge"));
  }
  // Adds nothing to the picks, since storeOf never returns kPicks.
  for (const TableRow& item : props()) {
    if (item.number("gold") > 0 && storeOf(item) == store) add(item.id, 0);
  }
  return list;
}

void list(const CltMsg& request, World&, Reply& reply) {
  *reply.add().mutable_mallstoreitemrsp() = goodsOf(request.msgbody().mallstoreitemrqst().storetype());
}

// --- offers

const TableRow& offer(World& world, const std::string& place) {
  Offers& offers = world.of<Offers>();
  // The turn moves on when somebody asks, by one step however long the pause was. Asked first at
  // second 1000, turn 0 lasts until 1300; asked next at 1450, turn 1 lasts until 1750. Assigning
  // the whole struct also sets sold back to 0.
  if (world.now() >= offers.endsAt) offers = {offers.endsAt == 0 ? 0 : offers.turn + 1, world.now() + kOfferSeconds};
  const std::vector<const TableRow*> rows = placed(place);
  // With three rows, turn 4 shows the one at index 1. There has to be at least one row for the
  // place, or the remainder has no divisor.
  return *rows[offers.turn % rows.size()];
}

template <class Info>
void describe(Info& info, const TableRow& row) {
  info.set_storetype(kPicks);
  info.set_itemtype(ITEM_TYPE_PROPS);
  info.set_itemconfid(row.number("item"));
  // The base price is that of the item itself, the price now that of the offer's row, so the game
  // can show both.
  info.set_itembaseprice(priceOf(row.number("item")));
  info.set_itemnowprice(row.number("price"));
}

void tellSpecial(World& world, SvrMsgBody& body) {
  describe(*body.mutable_mallspestatinfo(), offer(world, "special"));
  body.mutable_mallspestatinfo()->set_itemcount(1);
}

void tellLimited(World& world, Reply& reply) {
  // Has to come before the counters are read: it may start a new turn, which changes both sold and
  // endsAt.
  const TableRow& row = offer(world, "limited");
  const Offers& offers = world.of<Offers>();
  MallLimitStatInfo& info = *reply.add(CS_MSG_MALL_LIMIT_STAT_INFO).mutable_malllimitstatinfo();
  describe(info, row);
  // Of a stock of 20 with 3 sold, 17 are left.
  info.set_itemcount(row.number("stock") - offers.sold);
  info.set_itemmaxcount(row.number("stock"));
  info.set_itemtime(static_cast<uint32_t>(offers.endsAt - world.now()));
}

void enter(const CltMsg&, World& world, Reply& reply) {
  tellSpecial(world, reply.add(CS_MSG_MALL_SPE_STAT_INFO));
  tellLimited(world, reply);
}

// There is no state to clear and no answer to give.
void leave(const CltMsg&, World&, Reply&) {}

// --- buying

bool sell(World& world, Reply& reply, const MallBuyItemRqst& wish, uint32_t price) {
  if (wish.itemtype() != ITEM_TYPE_PROPS) return reply.deny(kNotOnSale);
  return sellToRole(world, reply, ROLE_ATTR_GOLD, price, ITEM_TYPE_PROPS, wish.itemconfid(), wish.itemcount());
}

void buy(const CltMsg& request, World& world, Reply& reply) {
  const MallBuyItemRqst& wish = request.msgbody().mallbuyitemrqst();
  // The store is built anew, so that the price comes from the tables and not from the request.
  const MallStoreItemRsp store = goodsOf(wish.storetype());
  for (const MallItemInfo& goods : store.malliteminfo()) {
    if (goods.itemconfid() != wish.itemconfid()) continue;
    // An empty message tells of success; after a failed sale the refusal is already in the reply.
    if (sell(world, reply, wish, goods.itembaseprice())) reply.add();
    return;
  }
  reply.refuse(kNotOnSale);
}

bool isFor(const TableRow& offer, const MallBuyItemRqst& wish) {
  // Offers are described to the game as goods of the first store, so a wish for one has to name
  // that store.
  return wish.storetype() == kPicks && wish.itemconfid() == offer.number("item");
}

void buySpecial(const CltMsg& request, World& world, Reply& reply) {
  const MallBuyItemRqst& wish = request.msgbody().mallbuyitemrqst();
  const TableRow& row = offer(world, "special");
  if (!isFor(row, wish)) return reply.refuse(kNotOnSale);
  if (sell(world, reply, wish, row.number("price"))) tellSpecial(world, reply.add());
}

void buyLimited(const CltMsg& request, World& world, Reply& reply) {
  const MallBuyItemRqst& wish = request.msgbody().mallbuyitemrqst();
  // Called before sold is looked at, because a new turn sets it back to 0.
  const TableRow& row = offer(world, "limited");
  uint32_t& sold = world.of<Offers>().sold;
  if (!isFor(row, wish)) return reply.refuse(kNotOnSale);
  // Compared with what is left rather than by adding the count to sold, as a huge count could make
  // that sum wrap round. The difference can't fall below 0, because sold grows only by counts that
  // have passed this test.
  if (wish.itemcount() > row.number("stock") - sold) return reply.refuse(kSoldOut);
  if (!sell(world, reply, wish, row.number("price"))) return;
  // Counted after the sale has worked, and before tellLimited reports what is left.
  sold += wish.itemcount();
  reply.add();
  tellLimited(world, reply);
}

}  // namespace

extern const Feature mall = {
    .answers =
        {
            {CS_MSG_MALL_STORE_ITEM, list},
            {CS_MSG_MALL_ENTER, enter},
            {CS_MSG_MALL_EXIT, leave},
            {CS_MSG_MALL_BUY_ITEM, buy},
            {CS_MSG_MALL_BUY_SPE_ITEM, buySpecial},
            {CS_MSG_MALL_BUY_LIMIT_ITEM, buyLimited},
        },
};

}  // namespace practice::handlers
