/*
 * Answers the requests for a card draw and for a daily worship, both kept in one Shrines state per
 * role. A prayer lays cards into that state, and picking one gives it and clears them all, which
 * is what allows the next prayer. A worship turns gold into copper or experience, up to a number a
 * day. The hooks for a new day and for an advanced role adjust the same state.
 */
#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Player.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Gifts.h"

// The prayer altar with its cards, and the shrine of fortune.

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kPickFirst = ERROR_CARD_ROLL_17001;
constexpr int kNoSuchCard = ERROR_CARD_ROLL_17002;
constexpr uint32_t kDeck = 628031;  // an award list
constexpr size_t kCards = 3;

// --- the altar

void altar(const CltMsg&, World& world, Reply& reply) {
  const Shrines& state = world.ofRole<Shrines>();
  CardRollAwardInfoRsp& answer = *reply.add().mutable_cardrollawardinforsp();
  answer.set_rollcount(state.freePrayers);
  answer.mutable_items()->Add(state.cards.begin(), state.cards.end());
}

void pray(const CltMsg&, World& world, Reply& reply) {
  Shrines& state = world.ofRole<Shrines>();
  // Cards that wait to be picked block a new prayer, so paid cards aren't overwritten and the draw
  // below starts from an empty hand.
  if (!state.cards.empty()) return reply.refuse(kPickFirst);
  if (state.freePrayers > 0) {
    --state.freePrayers;
  } else if (!pay(world, reply, ROLE_ATTR_GOLD, globalParam("RandomAwardCost"))) {
    return;
  }
  // Each card drawn leaves the deck, so an entry comes up once at most. The list needs at least
  // kCards entries, as the loop doesn't stop before.
  for (Awards deck = awardsOfList(kDeck); state.cards.size() < kCards;) {
    const auto drawn = deck.begin() + world.roll(static_cast<uint32_t>(deck.size()));
    state.cards.push_back(toMessage(*drawn));
    deck.erase(drawn);
  }
  reply.add().mutable_cardinfo()->mutable_items()->Add(state.cards.begin(), state.cards.end());
  announce(world, reply, {Deed::kPrayed});
}

void pick(const CltMsg& request, World& world, Reply& reply) {
  Shrines& state = world.ofRole<Shrines>();
  const uint32_t index = request.msgbody().cardrollselectawardrqst().awardidx();
  // This also refuses a pick when no cards lie there, since the size is then 0.
  if (index >= state.cards.size()) return reply.refuse(kNoSuchCard);
  const SingleAwardItem& card = state.cards[index];
  const Award award{static_cast<uint32_t>(card.type()), card.itemcfgid(), static_cast<uint32_t>(card.count())};
  // The cards are cleared only after this, so if the award can't be given the player may pick
  // again.
  if (!give(world, reply, {award})) return;
  state.cards.clear();
  reply.add().mutable_cardrollselectawardrsp()->set_selectresult(0);
}

// --- fortune

// Three a day, and one more for each VIP level.
uint32_t worshipsLeft(World& world) { return 3 + world.role().viplevel() - world.ofRole<Shrines>().worships; }

void worships(const CltMsg&, World& world, Reply& reply) {
  reply.add().mutable_worship()->set_count(worshipsLeft(world));
}

void worship(const CltMsg& request, World& world, Reply& reply) {
  Shrines& state = world.ofRole<Shrines>();
  const TableRow& wish = table("Zhaocai.pbd")[request.msgbody().worshiprqst().index()];
  // Counting up only while one is left keeps the unsigned subtraction in worshipsLeft from running
  // below zero. At VIP level 2 there are 3 + 2 = 5 a day.
  const bool isGranted = wish && worshipsLeft(world) > 0;
  if (isGranted) {
    // Gold is asked only once hasWorshipped is set. A new day doesn't clear it, so the free
    // worship comes once and not daily.
    if (state.hasWorshipped && !pay(world, reply, ROLE_ATTR_GOLD, wish.number("Gold"))) return;
    state.hasWorshipped = true;
    ++state.worships;
    // The role's level chooses the row and the wish the numbered column. It is read before the
    // gain, as experience could change the level.
    const uint32_t amount = table("WorshipAward.pbd")[world.role().level()].number("AwardValue", wish.id);
    gain(world, reply, wish.id == 1 ? ROLE_ATTR_COPPER : ROLE_ATTR_EXP, amount);
    announce(world, reply, {Deed::kWorshipped});
  }
  WorshipRsp& answer = *reply.add().mutable_worshiprsp();
  answer.set_stat(isGranted ? 0 : 1);
  answer.set_count(worshipsLeft(world));
}

void advance(World& world) { world.ofRole<Shrines>().hasWorshipped = true; }

// Cards that were not picked stay for the next day, and go on blocking a new prayer.
void beginDay(World& world, Reply&) {
  world.ofRole<Shrines>().freePrayers = Shrines::kFreePrayers;
  world.ofRole<Shrines>().worships = 0;
}

}  // namespace

extern const Feature shrines = {
    .answers =
        {
            {CS_MSG_CARD_ROLL_AWARD_INFO, altar},
            {CS_MSG_CARD_ROLL_INFO, pray},
            {CS_MSG_CARD_ROLL_SELECT_AWARD, pick},
            {CS_MSG_QRY_WORSHIP, worships},
            {CS_MSG_WORSHIP, worship},
        },
    .newDay = beginDay,
    .advanced = advance,
};

}  // namespace practice::handlers
