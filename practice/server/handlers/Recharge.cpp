/*
 * Sells ingots and keeps what follows from paying: VIP levels, the gifts of the first pay and the
 * list of the best buyers. An order is opened by issueOrder, kept in the role's Purchases under
 * its id, and ended by cancelOrder or by credit, to which both payment messages lead. credit takes
 * the order out of the map before it pays, so one order pays once. The price it adds to the role's
 * recharge is what raiseVipLevel, giftsDue and listBestBuyers read. Prices and recharge are in
 * hundredths, ten to an ingot, while the gift tiers are in ingots.
 */
#include <algorithm>
#include <array>
#include <map>
#include <string>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

// Goes into the result field of an ordinary answer, where 0 means success.
constexpr uint32_t kRefused = 1;
constexpr uint32_t kHundredthsPerIngot = 10;

struct Product {
  uint32_t price;  // in hundredths; it may be just below what the ingots are worth

  // Rounds up, which makes good a price just below the worth: 1199 gives 1208 / 10 = 120 ingots,
  // and 600 gives 60.
  uint32_t ingots() const { return (price + kHundredthsPerIngot - 1) / kHundredthsPerIngot; }
  // Derived from the ingots and used by issueOrder to find the product, so no two products may
  // come to the same number of ingots.
  std::string id() const { return "ingots." + std::to_string(ingots()); }
};
constexpr Product products[] = {{600}, {1199}, {3000}, {6800}, {9800}, {19800}, {32800}, {64800}};

struct Shop {
  // Shared by all roles, so that no two orders get the same id.
  uint32_t ordersIssued = 0;
  int64_t openedAt = 0;  // the server, for its first days' activity
};

struct Purchases {
  std::map<std::string, Product> open;  // by order id
  // Keeps its value after that order has been paid or cancelled.
  std::string newest;
  uint32_t giftsTaken = 0;  // of the first pay, a bit for each tier
};

// --- the first pay

constexpr int64_t kOfferTime = 3 * kDay;  // from the role's creation
// Ingots paid for in total, not in one order. Index 0 is tier 1 of the requests.
constexpr std::array<uint32_t, 3> kTierIngots = {100, 500, 1000};

uint32_t offerTimeLeft(World& world) {
  // Reckoned with signed 64-bit numbers, so an offer that has run out gives a negative value, cut
  // to 0 here, and not a huge unsigned one.
  return static_cast<uint32_t>(std::max<int64_t>(0, world.role().createtime() + kOfferTime - world.now()));
}

// A bit for each tier earned and not yet taken. A recharge of 6000 is 600 ingots and earns the
// tiers of 100 and 500, bits 0b011; with the first one taken, 0b010 is left.
uint32_t giftsDue(World& world) {
  uint32_t earned = 0;
  for (size_t i = 0; i < kTierIngots.size(); ++i) {
    if (world.role().recharge() / kHundredthsPerIngot >= kTierIngots[i]) earned |= 1u << i;
  }
  return earned & ~world.ofRole<Purchases>().giftsTaken;
}

void tellOffer(World& world, Reply& reply) {
  FirstPayInfoRsp& offer = *reply.add().mutable_firstpayinforsp();
  offer.set_lefttime(offerTimeLeft(world));
  offer.set_giftstate(giftsDue(world));
}

void takeGift(const CltMsg& request, World& world, Reply& reply) {
  const uint32_t tier = request.msgbody().firstpaygetrqst().giftidx();
  // Tiers count from 1 and bits from 0. A tier out of range gives no bit, so it is never due and
  // the table isn't read for it.
  const uint32_t gift = tier >= 1 && tier <= kTierIngots.size() ? 1u << (tier - 1) : 0;
  const bool due = (giftsDue(world) & gift) != 0 && offerTimeLeft(world) > 0;
  if (due) {
    // When give returns false the gift stays due, and no FirstPayGetRsp is added.
    if (!give(world, reply, awardsOfList(table("recharge_package.pbd")[tier].number("awardID")))) return;
    world.ofRole<Purchases>().giftsTaken |= gift;
  }
  FirstPayGetRsp& answer = *reply.add().mutable_firstpaygetrsp();
  answer.set_result(due ? 0 : kRefused);
  // Reckoned after the gift was marked, so the one just taken is no longer in it.
  answer.set_giftstate(giftsDue(world));
}

// --- orders

// Whether a request comes from the role that plays, with the business type of this game.
template <class Wish>
bool isSigned(const Wish& wish, const World& world) {
  return wish.roleid() == world.roles.playing && wish.echargebusinesstype() == CHARGE_BUSINESS_TYPE_3;
}

void listProducts(const CltMsg&, World&, Reply& reply) {
  ChargeAllProductRsp& list = *reply.add().mutable_chargeallproductrsp();
  for (const Product& product : products) {
    ChargeProductInfo& info = *list.add_chargeproductinfo();
    info.set_productid(product.id());
    info.set_skuname(std::to_string(product.ingots()) + "元宝");
    info.set_skuprice(product.price);
  }
}

void issueOrder(const CltMsg& request, World& world, Reply& reply) {
  const ChargeApplyOrderIDRqst& wish = request.msgbody().chargeapplyorderidrqst();
  const std::string& wanted = wish.productid();
  // Compares with the id each product builds from its ingots, so "ingots.120" finds the one priced
  // 1199.
  const Product* product = std::ranges::find(products, wanted, &Product::id);
  ChargeApplyOrderIDRsp& answer = *reply.add().mutable_chargeapplyorderidrsp();
  answer.set_productid(wanted);
  // The answer is filled in as a refusal first, so that the early return below can leave it as it
  // stands.
  answer.set_orderid("");
  answer.set_result(kRefused);
  if (product == std::end(products) || !isSigned(wish, world)) return;
  Purchases& purchases = world.ofRole<Purchases>();
  purchases.newest = "order" + std::to_string(++world.of<Shop>().ordersIssued);
  // The order keeps its own copy of the product, from which credit later takes ingots and price.
  purchases.open.emplace(purchases.newest, *product);
  answer.set_orderid(purchases.newest);
  answer.set_result(0);
}

// Only the newest: an earlier one may be in the channel's hands.
void cancelOrder(const CltMsg& request, World& world, Reply& reply) {
  const bool mayCancel = isSigned(request.msgbody().chargecheckcancelrqst(), world);
  Purchases& purchases = world.ofRole<Purchases>();
  // If the newest order is no longer open this erases nothing, and the answer is still 0.
  if (mayCancel) purchases.open.erase(purchases.newest);
  ChargeCheckCancelRsp& answer = *reply.add().mutable_chargecheckcancelrsp();
  answer.set_roleid(world.roles.playing);
  answer.set_cancelresult(mayCancel ? 0 : kRefused);
}

// Needs the recharge to be raised already, as credit does. It starts from the present level, so it
// never lowers it, and it looks at every row, so one large payment can skip levels.
void raiseVipLevel(World& world, Reply& reply) {
  uint32_t level = world.role().viplevel();
  for (const TableRow& row : table("vip_config.pbd")) {
    if (row.number("money") <= world.role().recharge()) level = std::max(level, row.id);
  }
  // gain gets the difference, not the new level: from 2 to 5 it is 3.
  if (level > world.role().viplevel()) gain(world, reply, ROLE_ATTR_VIP_LEVEL, level - world.role().viplevel());
}

void credit(const std::string& orderId, World& world, Reply& reply) {
  // Taking the node out ends the order and still keeps its product for the lines below. An id that
  // isn't open, or has been paid before, gives an empty node and ends in kRefused.
  const auto order = world.ofRole<Purchases>().open.extract(orderId);
  if (order) {
    gain(world, reply, ROLE_ATTR_GOLD, order.mapped().ingots());
    gain(world, reply, ROLE_ATTR_RECHARGE, order.mapped().price);
    raiseVipLevel(world, reply);
  }
  ChargeCheckResultNotify& result = *reply.add(CS_MSG_CHARGE_CHECK_RESULT).mutable_chargecheckresultnotify();
  result.set_roleid(world.roles.playing);
  result.set_chargeresult(order ? 0 : kRefused);
  result.set_productid(order ? order.mapped().id() : "");
}

void paidToChannel(const CltMsg& request, World& world, Reply& reply) {
  credit(request.msgbody().clientnotifypaysuccess().orderid(), world, reply);
}

// The practice store writes {"developerPayload":"ORDER"}. "" for what can't be read.
std::string orderIn(const GoogleChargeCheckArgInfoEncode& encoded) {
  GoogleChargeCheckArgInfo proof;
  if (encoded.uiencodedatalen() != encoded.strencodedata().size()) return "";
  if (!proof.ParseFromString(encoded.strencodedata()) || proof.strsignature().empty()) return "";
  // The key includes the quote that opens the value, so what follows it begins with the order id:
  // {"developerPayload":"order7"} gives order7.
  const std::string key = R"("developerPayload":")";
  const size_t found = proof.strcheckarg().find(key);
  if (found == std::string::npos) return "";
  const std::string rest = proof.strcheckarg().substr(found + key.size());
  return rest.substr(0, rest.find('"'));
}

void paidToStore(const CltMsg& request, World& world, Reply& reply) {
  const ChargeCheckRqst& proof = request.msgbody().chargecheckrqst();
  credit(isSigned(proof, world) ? orderIn(proof.googlechargecheckarginfoencode()) : "", world, reply);
}

// --- the server's first days

void tellActivity(World& world, Reply& reply) {
  Shop& shop = world.of<Shop>();
  // 0 means not yet set. The first call puts the opening one day back, and later calls send that
  // same moment.
  if (shop.openedAt == 0) shop.openedAt = world.now() - kDay;
  RoleRechargeInfo& info = *reply.add(CS_MSG_RECHARGE_INFO).mutable_rechargeinfo();
  info.set_money(world.role().recharge());
  info.set_isbuyfund(0);
  info.set_cangetfund(0);
  info.set_serverstarttime(static_cast<uint32_t>(shop.openedAt));
}

void listBestBuyers(const CltMsg&, World& world, Reply& reply) {
  Players buyers = allPlayers(world);
  // By VIP level first, and by recharge among equals. Those equal in both keep their order from
  // allPlayers.
  std::ranges::stable_sort(buyers, std::greater(),
                           [](const RoleQryRsp* role) { return std::pair(role->viplevel(), role->recharge()); });
  GetRechargeRankInfoRsp& ranks = *reply.add().mutable_rechargerankinforsp();
  // Ranks count from 1, and fewer than three players give a shorter list.
  for (uint32_t rank = 1; rank <= 3 && rank <= buyers.size(); ++rank) {
    RechargeRankInfo& one = *ranks.add_rankinfo();
    one.set_roleid(buyers[rank - 1]->roleid());
    one.set_rolename(buyers[rank - 1]->rolename());
    one.set_rank(rank);
  }
}

// Part of the way to the next VIP level.
void advance(World& world) {
  const Table& levels = table("vip_config.pbd");
  const uint32_t level = world.role().viplevel();
  // Halfway between two thresholds: 1000 and 3000 would give 2000. It reads the VIP level, so the
  // advance in Roles.cpp, which sets that to 5, has to run first for the result to match.
  world.role().set_recharge((levels[level].number("money") + levels[level + 1].number("money")) / 2);
}

}  // namespace

extern const Feature recharge = {
    .answers =
        {
            {CS_MSG_CHARGE_ALL_PRODUCT, listProducts},
            {CS_MSG_CHARGE_APPLY_ORDER_ID, issueOrder},
            {CS_MSG_CHARGE_CHECK_CANCEL, cancelOrder},
            {CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS, paidToChannel},
            {CS_MSG_CHARGE_CHECK, paidToStore},
            {CS_MSG_FIRST_PAY_INFO, plainly<tellOffer>},
            {CS_MSG_FIRST_PAY_GET, takeGift},
            {CS_MSG_RECHARGE_INFO, plainly<tellActivity>},
            {CS_MSG_RECHARGE_RANK_INFO, listBestBuyers},
        },
    .entered = tellActivity,
    .advanced = advance,
};

}  // namespace practice::handlers
