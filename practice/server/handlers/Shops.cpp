// The shops that take copper: those of the NPCs and the mystery shop.
#include "practice/server/handlers/Shops.h"

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice {

// The goods go into the bag first and the price is taken second, so a full bag costs nothing and a
// failed payment can still be reversed.
bool sellToRole(World& world, Reply& reply, ERoleAttrType currency, uint32_t priceOfOne, uint32_t itemType,
                uint32_t cfgId, uint32_t count) {
  constexpr uint32_t kMostAtOnce = 999;
  // Besides refusing an empty purchase, the bound keeps priceOfOne * count within 32 bits for unit
  // prices up to 4,299,266.
  if (count == 0 || count > kMostAtOnce) return reply.deny(kNotOnSale);
  Packages packages(world, reply);
  if (!packages.add(static_cast<EItemType>(itemType), cfgId, count)) return reply.deny(kBagIsFull);
  // The game is told of the goods only after this has succeeded, because until then undo may still
  // take them out again.
  if (!pay(world, reply, currency, priceOfOne * count)) {
    packages.undo();
    return false;
  }
  packages.tell();
  return true;
}

namespace handlers {

namespace {

constexpr uint32_t kMysteryShopId = 2;
constexpr size_t kMysteryGoods = 6;
constexpr uint32_t kRefreshPrice = 20;  // in gold
constexpr int64_t kEarly = 5;           // seconds: the game's countdown ends just before the hour

bool sellForCopper(World& world, Reply& reply, EItemType type, uint32_t cfgId, uint32_t count) {
  const TableRow& item = rowOf(type, cfgId);
  return sellToRole(world, reply, ROLE_ATTR_COPPER, item.number("buy_price"), type, cfgId, count);
}

// The shelf is a row of numbered columns that starts at 1 and ends at the first id of 0. Type and
// id must match in the same column, since an id alone doesn't name an item.
bool isOnShelf(const BuyItemsFromNpcShopRqst& wish) {
  const TableRow& shop = table("shop_attr_config.pbd")[wish.shopid()];
  for (size_t n = 1; shop.number("id_item", n) != 0; ++n) {
    const bool isOfType = shop.number("type_item", n) == static_cast<uint32_t>(wish.itemtype());
    if (isOfType && shop.number("id_item", n) == wish.itemconfid()) return true;
  }
  return false;
}

void buyFromNpc(const CltMsg& request, World& world, Reply& reply) {
  const BuyItemsFromNpcShopRqst& wish = request.msgbody().buyitemsfromnpcshop();
  if (!isOnShelf(wish)) return reply.refuse(kNotOnSale);
  // A plain return is enough here: sellToRole has already refused the request.
  if (!sellForCopper(world, reply, wish.itemtype(), wish.itemconfid(), wish.itemnum())) return;
  reply.add().mutable_buyitemsfromnpcshop()->set_resultcode(0);
}

// --- the mystery shop

int64_t nextFullHour(const World& world, int64_t moment) { return moment + kHour - (moment + world.timeZone) % kHour; }

// Six different ones, of which the first is equipment.
void rollGoods(World& world, MysteryShop& shop) {
  // A copy, because rows are erased from it as they are drawn; that is what keeps the goods
  // different.
  std::vector<TableRow> left = table("mystery_shop.pbd").rows;
  shop.goods.clear();
  while (shop.goods.size() < kMysteryGoods && !left.empty()) {
    const auto row = left.begin() + world.roll(static_cast<uint32_t>(left.size()));
    // Rows passed over here stay in the draw and may still fill a later place. The loop needs at
    // least one row of equipment in the table to get past the first place.
    if (shop.goods.empty() && row->number("type") != ITEM_TYPE_EQUIP) continue;
    MysteryItemInfo& goods = shop.goods.emplace_back();
    goods.set_itemtype(static_cast<EItemType>(row->number("type")));
    goods.set_itemconfid(row->id);
    goods.set_itemnum(row->number("count"));
    goods.set_buystate(0);
    // This comes last because row points into left and is invalid afterwards.
    left.erase(row);
  }
}

// Some are free each day, by the VIP level.
bool payForRefresh(World& world, Reply& reply) {
  RoleUseCountInfoRsp& used = world.today().used;
  const bool isFree = hasTimesLeft(world, CD_BUY_MYSTERY_REFRESH, used.mysteryfreshencount());
  // Only free refreshes are counted; one that is paid for leaves the count as it is.
  if (!isFree) return pay(world, reply, ROLE_ATTR_GOLD, kRefreshPrice);
  used.set_mysteryfreshencount(used.mysteryfreshencount() + 1);
  return true;
}

void listMystery(const CltMsg& request, World& world, Reply& reply) {
  const MysteryItemListQryRqst& wish = request.msgbody().mysteryitemlistqry();
  if (wish.shopid() != kMysteryShopId) return reply.refuse(kNotOnSale);
  MysteryShop& shop = world.ofRole<MysteryShop>();
  // A role that has no goods yet has renewsAt at 0 and so gets its first ones here. This goes
  // before the forced refresh, so one asked for when the hour is due costs nothing.
  if (world.now() + kEarly >= shop.renewsAt) {
    // kEarly is added here too. At 13:59:56 the sum is 14:00:01 and the next renewal is 15:00;
    // without it, it would be 14:00 again and the next request would roll once more.
    shop.renewsAt = nextFullHour(world, world.now() + kEarly);
    rollGoods(world, shop);
  } else if (wish.isforce() != 0) {
    // renewsAt is left alone, so a forced refresh doesn't put off the hourly one.
    if (!payForRefresh(world, reply)) return;
    rollGoods(world, shop);
  }
  MysteryItemListQryRsp& answer = *reply.add().mutable_mysteryitemlistqry();
  answer.set_shopid(wish.shopid());
  // The local hour of the day, from 0 to 23: a renewal at midnight is sent as 0.
  answer.set_nextrefreshtime(static_cast<uint32_t>((shop.renewsAt + world.timeZone) % kDay / kHour));
  answer.set_refreshgoldcost(kRefreshPrice);
  for (const MysteryItemInfo& goods : shop.goods) *answer.add_item() = goods;
}

void buyMystery(const CltMsg& request, World& world, Reply& reply) {
  const BuyMysteryItemsRqst& wish = request.msgbody().buymysteryitems();
  auto& all = world.ofRole<MysteryShop>().goods;
  if (wish.shopid() != kMysteryShopId || wish.itempos() >= all.size()) return reply.refuse(kNotOnSale);
  MysteryItemInfo& goods = all[wish.itempos()];
  // The goods may have been rolled anew since the game got its list, and the position would then
  // hold something else than what the player saw.
  if (goods.itemtype() != wish.itemtype() || goods.itemconfid() != wish.itemconfid()) return reply.refuse(kNotOnSale);
  if (goods.buystate() != 0) return reply.refuse(kSoldOut);
  if (!sellForCopper(world, reply, goods.itemtype(), goods.itemconfid(), goods.itemnum())) return;
  // Marked only after the sale went through, so a refused one can be tried again. The mark goes
  // when the goods are next rolled.
  goods.set_buystate(1);
  BuyMysteryItemsRsp& answer = *reply.add().mutable_buymysteryitems();
  answer.set_shopid(wish.shopid());
  answer.set_itemtype(goods.itemtype());
  answer.set_itemconfid(goods.itemconfid());
}

void leaveMystery(const CltMsg&, World&, Reply&) {}

}  // namespace

extern const Feature shops = {
    .answers =
        {
            {CS_MSG_BUY_ITEMS_FROM_NPC_SHOP, buyFromNpc},
            {CS_MSG_MYSTERY_ITEM_LIST_QRY, listMystery},
            {CS_MSG_BUY_MYSTERY_ITEMS, buyMystery},
            {CS_MSG_EXIT_MYSTERY_SHOP, leaveMystery},
        },
};

}  // namespace handlers

}  // namespace practice
