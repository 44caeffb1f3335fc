/*
 * Works out which gifts are due to a role and hands them over. What one role has had is in its
 * GiftBook, while the stock of level gifts belongs to the world and is shared by its roles. The
 * handlers that give something look up the table row, refuse if it isn't due, call give, and write
 * the gift down only when that has succeeded, so a failed attempt can be repeated. The hooks at
 * the end restart the online clock and begin a new day.
 */
#include "practice/server/handlers/Gifts.h"

#include <algorithm>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Tasks.h"

// Gifts for logging in, for being online, for a level and for a code; and the achievements, of which there are none.

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kNotLongEnough = ERROR_ONLINE_GIFT_18001;
constexpr int kNothingDue = ERROR_ONLINE_GIFT_18002;
constexpr int kWrongCode = ERROR_ONLINE_GIFT_18003;
constexpr int kAlreadyTaken = ERROR_LEVEL_GIFT_31001;
constexpr int kAllGone = ERROR_LEVEL_GIFT_31002;

// --- logging in

void loginDays(const CltMsg&, World& world, Reply& reply) {
  PlayRoleLoginAwardInfoRsp& answer = *reply.add().mutable_playroleloginawardinforsp();
  answer.set_seriesdays(world.ofRole<GiftBook>().loginDays);
  answer.set_awardgetday(world.ofRole<GiftBook>().loginAwardsTaken);
}

void takeLoginAward(const CltMsg&, World& world, Reply& reply) {
  constexpr int32_t kFirstDay = 1001;
  // A reference into the book, so the increment at the end is what records the award.
  int32_t& taken = world.ofRole<GiftBook>().loginAwardsTaken;
  // The rows count from 1001: with two awards taken this reads row 1003, the third day.
  const TableRow& day = table("dailyloading_config.pbd")[static_cast<uint32_t>(kFirstDay + taken)];
  // Days that were not collected stay due. With 3 days and 1 award taken, two more requests
  // succeed and the next finds 3 >= 3 and is refused.
  if (!day || taken >= world.ofRole<GiftBook>().loginDays) return reply.refuse(kNothingDue);
  Awards awards;
  for (const std::string award : {"award1_", "award2_"}) {
    awards.push_back({day.number(award + "type"), day.number(award + "ID"), day.number(award + "number")});
  }
  if (give(world, reply, awards)) reply.add().mutable_playrolelogingetawardrsp()->set_getawarddaynum(++taken);
}

// The answer has no content, but the client still gets one.
void loginState(const CltMsg&, World&, Reply& reply) { reply.add(); }

// --- being online

void onlineGift(const CltMsg&, World& world, Reply& reply) {
  const GiftBook& book = world.ofRole<GiftBook>();
  RoleOnlineGiftRsp& answer = *reply.add().mutable_roleonlinegift();
  answer.set_giftid(static_cast<int32_t>(table("online_award.pbd")[book.onlineGift].id));
  answer.set_onelinetime(static_cast<int32_t>(world.now() - book.onlineSince));
}

void takeOnlineGift(const CltMsg&, World& world, Reply& reply) {
  GiftBook& book = world.ofRole<GiftBook>();
  const TableRow& gift = table("online_award.pbd")[book.onlineGift];
  if (!gift) return reply.refuse(kNothingDue);
  if (world.now() - book.onlineSince < gift.number("online_time")) return reply.refuse(kNotLongEnough);
  if (!give(world, reply, awardsOfList(gift.number("awardID")))) return;
  ++book.onlineGift;
  // The wait for the next gift runs from this moment, so time beyond what this gift needed isn't
  // carried over.
  book.onlineSince = world.now();
  reply.add();
}

// --- levels

LevelGiftStock& getStock(World& world) {
  LevelGiftStock& stock = world.of<LevelGiftStock>();
  // The opening is fixed the first time somebody asks. Code that needs it has to come through
  // here: counted from 0, the time gone by would use up the limited gifts at once.
  if (stock.since == 0) stock.since = world.now();
  return stock;
}

// A count of -1 marks a gift without limit, for which countLeft has no meaning.
bool isLimited(const TableRow& gift) { return gift.text("initCount") != "-1"; }

// The other players take one every few minutes.
uint32_t countLeft(World& world, const TableRow& gift) {
  constexpr int64_t kSecondsEach = 180;
  LevelGiftStock& stock = getStock(world);
  // With 100 at first, 3600 seconds gone and 5 taken here, 3600 / 180 + 5 = 25 are gone and 75 are
  // left. A gift nobody has taken yet gets an entry of 0 by this lookup.
  const int64_t gone = (world.now() - stock.since) / kSecondsEach + stock.taken[gift.id];
  // The count keeps falling with time, so it is held at 0 before it becomes unsigned.
  return static_cast<uint32_t>(std::max<int64_t>(gift.number("initCount") - gone, 0));
}

void levelGifts(const CltMsg&, World& world, Reply& reply) {
  LevelGiftRsp& answer = *reply.add().mutable_levelgiftrsp();
  answer.set_opensvrtime(static_cast<uint32_t>(getStock(world).since));
  // First what this role has taken, then how many are left of the limited gifts; those without
  // limit aren't listed there.
  for (const uint32_t id : world.ofRole<GiftBook>().levelGifts) answer.add_levelgiftinfo()->set_itemconfid(id);
  for (const TableRow& gift : table("level_gift.pbd")) {
    if (!isLimited(gift)) continue;
    LevelGiftItem& item = *answer.add_levelgiftitem();
    item.set_itemconfid(gift.id);
    item.set_itemnum(countLeft(world, gift));
  }
}

void takeLevelGift(const CltMsg& request, World& world, Reply& reply) {
  const TableRow& gift = table("level_gift.pbd")[request.msgbody().levelgiftinfo().itemconfid()];
  GiftBook& book = world.ofRole<GiftBook>();
  if (book.levelGifts.contains(gift.id)) return reply.refuse(kAlreadyTaken);
  // The stock is counted only for limited gifts; the others are there as long as their row exists.
  if (!gift || (isLimited(gift) && countLeft(world, gift) == 0)) return reply.refuse(kAllGone);
  if (world.role().level() < gift.number("minLevel")) return reply.refuse(kLevelTooLow);
  // The list of awards depends on the role's job.
  if (!give(world, reply, awardsOfList(gift.number("awardID", world.role().job())))) return;
  // The book keeps this role from taking the gift twice; the count below lowers the stock for the
  // other roles too.
  book.levelGifts.insert(gift.id);
  ++getStock(world).taken[gift.id];
  reply.add().mutable_levelgiftinfo()->set_itemconfid(gift.id);
}

// --- the rest

void redeem(const CltMsg& request, World& world, Reply& reply) {
  constexpr uint32_t kGiftOfTheCode = 628030;
  GiftBook& book = world.ofRole<GiftBook>();
  if (request.msgbody().activecard().cardnum() != "TAOHUAWU88888888") return reply.refuse(kWrongCode);
  if (book.hasUsedCode) return reply.refuse(kAlreadyTaken);
  if (!give(world, reply, awardsOfList(kGiftOfTheCode))) return;
  // Set after the gift has been given, so a role that couldn't receive it may enter the code
  // again.
  book.hasUsedCode = true;
  reply.add();
}

void achievements(const CltMsg&, World& world, Reply& reply) {
  const auto branches = static_cast<uint32_t>(world.ofRole<TaskBook>().branchesDone.size());
  reply.add().mutable_achieveroletaskinforsp()->set_uibranchtaskcompletecount(branches);
}

// Time online doesn't add up over several logins: on entering, the wait for the next gift begins
// anew.
void startClock(World& world, Reply&) { world.ofRole<GiftBook>().onlineSince = world.now(); }

void advance(World& world) {
  // Three days with two awards taken leave exactly one award to collect.
  world.ofRole<GiftBook>().loginDays = 3;
  world.ofRole<GiftBook>().loginAwardsTaken = 2;
  world.ofRole<GiftBook>().levelGifts = {1};
}

void beginDay(World& world, Reply&) {
  GiftBook& book = world.ofRole<GiftBook>();
  // The days stop at the number of rows, so the count doesn't run past the last award.
  if (book.loginDays < std::ssize(table("dailyloading_config.pbd").rows)) ++book.loginDays;
  // The online gifts begin again with the first one each day, while level gifts and the code stay
  // used.
  book.onlineGift = 1;
  book.onlineSince = world.now();
}

}  // namespace

extern const Feature gifts = {
    .answers =
        {
            {CS_MSG_LOGIN_AWARD_INFO, loginDays},
            {CS_MSG_LOGIN_AWARD_GET, takeLoginAward},
            {CS_MSG_LOGIN_AWARD_STATE, loginState},
            {CS_MSG_ONLINE_GIFT_INFO, onlineGift},
            {CS_MSG_ONLINE_GIFT_AWARD, takeOnlineGift},
            {CS_MSG_LEVEL_GIFT_QRY, levelGifts},
            {CS_MSG_LEVEL_GIFT_GET, takeLevelGift},
            {CS_MSG_ACTIVE_CARD, redeem},
            {CS_MSG_ACHIEVE_ROLE_TASK_INFO, achievements},
        },
    .entered = startClock,
    .newDay = beginDay,
    .advanced = advance,
};

}  // namespace practice::handlers
