/*
 * Keeps the day's tally of activities, turns it into points and opens reward boxes for them.
 * `count` receives each deed, `typeOf` maps it to a row type of the activity table, and `describe`
 * works out the points afresh from the counts whenever they are needed. No total is stored, so the
 * counts and the set of open boxes in `Activities` are the whole state, and `beginDay` empties
 * both.
 */
#include <algorithm>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Gifts.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kAlreadyTaken = ERROR_LEVEL_GIFT_31001;
constexpr int kTooFewPoints = ERROR_ONLINE_GIFT_18004;
constexpr uint32_t kFirstEliteCopy = 100'000'000;
constexpr uint32_t kTower = 10, kElite = 11, kArena = 12;

// Of "active_config.pbd"; 0: it doesn't count.
uint32_t typeOf(const Deed& deed) {
  // Copies count from id 100,000,000 upwards, all as the elite type; 99,999,999 gives 0 and is
  // ignored.
  if (deed.kind == Deed::kPassedCopy) return deed.id >= kFirstEliteCopy ? kElite : 0;
  static const std::map<Deed::Kind, uint32_t> types = {
      {Deed::kFoughtInTower, kTower},
      {Deed::kFoughtInArena, kArena},
      {Deed::kFoughtWorldBoss, 13},
      {Deed::kWorshipped, 14},
      {Deed::kEscorted, 15},
      {Deed::kPickedFruit, 16},
      {Deed::kPrayed, 17},
      {Deed::kStrengthened, 20},
      {Deed::kMergedGems, 23},
      {Deed::kTrained, 24},
      {Deed::kPlayedTeamCopy, 26},
  };
  const auto found = types.find(deed.kind);
  return found == types.end() ? 0 : found->second;
}

// An activity gives its points once it has been done often enough.
PlayRoleActiveInfo describe(Activities& today) {
  PlayRoleActiveInfo info;
  info.set_activetotal(0);
  for (const TableRow& row : table("active_config.pbd")) {
    PlayRoleActiveItem& item = *info.add_playroleactive();
    item.set_activeid(row.id);
    item.set_activetype(row.number("type"));
    // The stored count may run past the limit, but the game is told no more than `maxCount`: 7 of
    // 5 becomes 5. The comparison below relies on this cut.
    item.set_activecount(std::min(today.counts[row.number("type")], row.number("maxCount")));
    if (item.activecount() == row.number("maxCount"))
      info.set_activetotal(info.activetotal() + row.number("ativityDegree"));
  }
  for (const TableRow& row : table("active_award.pbd")) {
    PlayRoleActiveTreasrueItem& box = *info.add_playroleactivetreasure();
    box.set_activetreasureid(row.id);
    // The type repeats the row's id, and `openBox` looks its row up by that type, so the two must
    // stay equal.
    box.set_activetreasuretype(row.id);
    box.set_activetreasureisopen(today.openBoxes.contains(row.id));
  }
  return info;
}

void tell(World& world, Reply& reply) {
  *reply.add(CS_MSG_PLAY_ROLE_ACTIVE_INFO_NOTIFY).mutable_playroleactiveinfonotify()->mutable_playroleactiveinfo() =
      describe(world.ofRole<Activities>());
}

void query(const CltMsg&, World& world, Reply& reply) {
  *reply.add().mutable_playroleactiveinforsp()->mutable_playroleactiveinfo() = describe(world.ofRole<Activities>());
}

void openBox(const CltMsg& request, World& world, Reply& reply) {
  Activities& today = world.ofRole<Activities>();
  const TableRow& box =
      table("active_award.pbd")[request.msgbody().playroleactivetreasureopenrqst().activetreasuretype()];
  if (today.openBoxes.contains(box.id)) return reply.refuse(kAlreadyTaken);
  // Points are a threshold and aren't spent: one total can open several boxes.
  if (!box || describe(today).activetotal() < box.number("active_num")) return reply.refuse(kTooFewPoints);
  // When giving fails the box stays closed and can be tried again.
  if (!give(world, reply, awardsOfList(box.number("AwardID")))) return;
  // Before `tell`, whose news has to show this box as open.
  today.openBoxes.insert(box.id);
  reply.add().mutable_playroleactivetreasureopenrsp()->set_activetreasureid(box.id);
  tell(world, reply);
}

void count(World& world, Reply& reply, const Deed& deed) {
  const uint32_t type = typeOf(deed);
  if (type == 0) return;
  // Left uncut here; `describe` applies the limit.
  world.ofRole<Activities>().counts[type] += deed.count;
  tell(world, reply);
}

// Replaces the counts of the day, so types not listed go back to zero.
void advance(World& world) { world.ofRole<Activities>().counts = {{kTower, 2}, {kElite, 1}, {kArena, 3}}; }

void beginDay(World& world, Reply&) { world.ofRole<Activities>() = {}; }

}  // namespace

extern const Feature dailyHelper = {
    .answers = {{CS_MSG_PLAY_ROLE_ACTIVE_INFO, query}, {CS_MSG_ACTIVE_TREASURE_OPEN, openBox}},
    .noticed = count,
    .newDay = beginDay,
    .advanced = advance,
};

}  // namespace practice::handlers
