/*
 * Runs the escorts: the player sends a girl on the road, collects what she brings when her time is
 * up, and can rob the girls of others, by fight or for gold. All escorts, own and others', lie in
 * one map in `Road`, while the day's tries are in `Counts`. Other players' escorts are made up by
 * `moveOthers`, on a timer while the game watches the road and otherwise when the list is asked
 * for. The own one ends only through a request: `finish`, `ownState` or `speedUp`.
 */
#include <algorithm>
#include <map>

#include "practice/server/Feature.h"
#include "practice/server/Fight.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kNoSuchEscort = 0x2024;
constexpr int kEscortRuns = 0x2025;
constexpr size_t kOthersOnTheRoad = 12;
constexpr int kLookInterval = 5000;
constexpr int kUntilRobbed = 40'000;

using Escort = RoleInfoInBeautySend;

struct Road {
  std::map<uint64_t, Escort> escorts;  // by role
  int views = 0;                       // counts the openings and closings: what belongs to an earlier one has ended
  bool watched = false;
};

struct Counts {
  uint32_t escorts = 0;
  uint32_t robberies = 0;
};

const Table& girls() { return table("girlsend_config.pbd"); }
const TableRow& girlOf(const Escort& escort) { return girls()[escort.mbeautyid()]; }
// `condition2` is in minutes: a start at 1000 with 20 minutes ends at 2200. It is widened before
// multiplying, so the product can't overflow 32 bits.
int64_t endOf(const Escort& escort) { return escort.mstarttime() + int64_t{girlOf(escort).number("condition2")} * 60; }

Escort* findEscort(World& world, uint64_t roleId) {
  const auto found = world.of<Road>().escorts.find(roleId);
  return found == world.of<Road>().escorts.end() ? nullptr : &found->second;
}

void tellChange(World& world, Reply& reply, EBeauty_Send_Change_Type type, const Escort& escort) {
  // Changes on the road are told only while it is being watched; otherwise the next `listAll`
  // shows them.
  if (!world.of<Road>().watched) return;
  BeautyInfoChangeNotify& change = *reply.add(CS_MSG_BEAUTY_INFO_CHANGE).mutable_beautyinfochangenotify();
  change.set_mchangetype(type);
  *change.mutable_roleinfoinbeautysend() = escort;
}

const Escort& setOut(World& world, Reply& reply, const RoleQryRsp& role, uint32_t girlId, int64_t start) {
  // One escort per role: an entry that is still there would be overwritten, so both callers check
  // first.
  Escort& escort = world.of<Road>().escorts[role.roleid()];
  escort.set_mbeautyid(girlId);
  escort.set_mroleid(role.roleid());
  escort.set_mrolename(role.rolename());
  escort.set_mstarttime(static_cast<uint32_t>(start));
  escort.set_mcanrobed(true);
  tellChange(world, reply, BEAUTY_SEND_CHANGE_BEGUN, escort);
  return escort;
}

// A girl is robbed once at most.
void markRobbed(World& world, Reply& reply, Escort& escort) {
  escort.set_mcanrobed(false);
  tellChange(world, reply, BEAUTY_SEND_CHANGE_NOT_ROBBABLE, escort);
}

// So many percent of what she brings; things only when it is more than half.
Awards shareOf(const TableRow& girl, uint32_t percent) {
  Awards awards;
  // Up to three awards; the first id of 0 ends the list.
  for (size_t n = 1; n <= 3 && girl.number("award_id", n) != 0; ++n) {
    Award award{girl.number("award_type", n), girl.number("award_id", n), girl.number("award_count", n)};
    // Amounts are divided, things are not: 1000 at 30 percent become 300, while a thing comes
    // whole or, at 50 percent and below, not at all.
    if (!award.isThing()) award = {award.type, 0, award.count * percent / 100};
    if (!award.isThing() || percent > 50) awards.push_back(award);
  }
  return awards;
}

// --- the own escort

void arrive(World& world, Reply& reply) {
  // Needs an own escort, which both callers make sure of; without one there would be nothing to
  // unpack. Taking it off the road first means that it can't be collected twice.
  const Escort own = world.of<Road>().escorts.extract(world.roles.playing).mapped();
  const TableRow& girl = girlOf(own);
  // A `loot_fail_scale` of 30 leaves a robbed girl 70 percent and her things; from 50 upwards the
  // things are lost as well.
  giveWhatFits(world, reply, shareOf(girl, own.mcanrobed() ? 100 : 100 - girl.number("loot_fail_scale")));
  tellChange(world, reply, BEAUTY_SEND_CHANGE_ENDED, own);
  announce(world, reply, {Deed::kEscorted});
}

void arriveWhenDue(World& world, Reply& reply) {
  const Escort* own = findEscort(world, world.roles.playing);
  if (own && world.now() >= endOf(*own)) arrive(world, reply);
}

void robOwn(World& world, Reply& reply, uint32_t startTime) {
  Escort* own = findEscort(world, world.roles.playing);
  const Players robbers = onlineOthers(world);
  // The start time tells the escort this robbery was planned for from a later one, should the
  // first have ended early. Without others online there is no robber to draw.
  if (!own || own->mstarttime() != startTime || robbers.empty()) return;
  markRobbed(world, reply, *own);
  const RoleQryRsp* robber = robbers[world.roll(static_cast<uint32_t>(robbers.size()))];
  reply.add(CS_MSG_2611).mutable_robedbyothernotify()->set_othername(robber->rolename());
}

void start(const CltMsg& request, World& world, Reply& reply) {
  const TableRow& girl = girls()[request.msgbody().beautysendstartrqst().mbeautyid()];
  if (!girl) return reply.refuse(kNoSuchEscort);
  if (findEscort(world, world.roles.playing)) return reply.refuse(kEscortRuns);
  if (world.role().level() < girl.number("condition1")) return reply.refuse(kLevelTooLow);
  if (world.ofRole<Counts>().escorts >= globalParam("BeautySendMaxCount")) return reply.refuse(kNoTimesLeft);
  if (!pay(world, reply, currencyOf(girl.number("type")), girl.number("prod_count"))) return;
  // Counted only after paying, so a refused start uses up no try.
  ++world.ofRole<Counts>().escorts;
  const Escort& own = setOut(world, reply, world.role(), girl.id, world.now());
  *reply.add().mutable_beautysendstartrsp()->mutable_roleinfoinbeautysend() = own;

  // Keeps the start time and no reference, as the escort may be gone when this runs.
  reply.after(kUntilRobbed, [start = own.mstarttime()](World& then, Reply& later) { robOwn(then, later, start); });
}

void speedUp(const CltMsg&, World& world, Reply& reply) {
  const Escort* own = findEscort(world, world.roles.playing);
  if (!own) return reply.refuse(kNoSuchEscort);
  if (!pay(world, reply, ROLE_ATTR_GOLD, girlOf(*own).number("speed_up_count"))) return;
  // The answer is added before `arrive` adds the awards and the news of the end.
  reply.add().mutable_beautysendgoldspeedrsp();
  arrive(world, reply);
}

void finish(const CltMsg&, World& world, Reply& reply) {
  arriveWhenDue(world, reply);
  // Still there means not yet due. Without any escort the request is answered as a success, which
  // also covers one that `ownState` has already brought home.
  if (findEscort(world, world.roles.playing)) return reply.refuse(kEscortRuns);
  reply.add().mutable_beautysendfinishrsp();
}

void ownState(const CltMsg&, World& world, Reply& reply) {
  arriveWhenDue(world, reply);
  const Escort* own = findEscort(world, world.roles.playing);
  RoleInfoInBeautySendRsp& state = *reply.add().mutable_roleinfoinbeautysendrsp();
  state.set_missend(own != nullptr);
  Escort& told = *state.mutable_roleinfoinbeautysend();
  // Copies the whole message, so the two counts must be set after it. They are told even when no
  // escort runs.
  if (own) told = *own;
  told.set_mbeautysendcount(world.ofRole<Counts>().escorts);
  told.set_mhavedrobcount(world.ofRole<Counts>().robberies);
}

// --- the others

// Those who have arrived go, and new ones come: at the road's beginning, or anywhere while nobody watches.
void moveOthers(World& world, Reply& reply) {
  Road& road = world.of<Road>();
  std::erase_if(road.escorts, [&](const auto& entry) {
    // The own escort is left out even when overdue: it has to go through `arrive`, or its awards
    // would be lost.
    const bool arrived = entry.first != world.roles.playing && endOf(entry.second) <= world.now();
    if (arrived) tellChange(world, reply, BEAUTY_SEND_CHANGE_ENDED, entry.second);
    return arrived;
  });
  for (const RoleQryRsp* other : onlineOthers(world)) {
    // The limit of 12 includes the own escort.
    if (road.escorts.size() >= kOthersOnTheRoad) return;
    if (road.escorts.contains(other->roleid())) continue;
    const TableRow& girl = girls().rows[world.roll(static_cast<uint32_t>(girls().rows.size()))];
    // Unwatched, the start is moved back by up to 50 of every 60 seconds of the way: with 30
    // minutes, less than 1500 of 1800 seconds. So nobody is placed at the very end. While watched,
    // newcomers start now.
    setOut(world, reply, *other, girl.id,
           world.now() - (road.watched ? 0 : world.roll(girl.number("condition2") * 50)));
  }
}

void keepMoving(World& world, Reply& reply) {
  // Each pass orders the next one. The remembered `views` ends the chain once the road has been
  // closed or opened anew; without it, every reopening would leave one more chain running.
  reply.after(kLookInterval, [view = world.of<Road>().views](World& then, Reply& later) {
    if (then.of<Road>().views != view) return;
    moveOthers(then, later);
    keepMoving(then, later);
  });
}

void listAll(const CltMsg&, World& world, Reply& reply) {
  moveOthers(world, reply);
  AllBeautyInfoRsp& all = *reply.add().mutable_allbeautyinforsp();
  for (const auto& [roleId, escort] : world.of<Road>().escorts) *all.add_roleinfoinbeautysend() = escort;
}

void stopWatching(World& world, Reply&) {
  world.of<Road>().watched = false;
  ++world.of<Road>().views;
}

void watch(const CltMsg&, World& world, Reply& reply) {
  // Also raises `views`, so that a chain from an opening that was never closed ends, and only the
  // one begun below goes on.
  stopWatching(world, reply);
  world.of<Road>().watched = true;
  keepMoving(world, reply);
}

// --- robbing

// Null when the game has been told why not.
Escort* findVictim(World& world, Reply& reply, uint64_t roleId) {
  // Has to be both a known other player and on the road; `rob` relies on the first when it
  // dereferences `findOther`.
  Escort* victim = findOther(world, roleId) ? findEscort(world, roleId) : nullptr;
  const bool allowed = world.ofRole<Counts>().robberies < globalParam("BeautySendMaxRobCount");
  if (!victim || !allowed) reply.refuse(victim ? kNoTimesLeft : kNoSuchEscort);
  return allowed ? victim : nullptr;
}

Awards loot(World& world, Reply& reply, const Escort& victim) {
  // After a fight the victim may have left the road, so the entry is looked up again. The share
  // comes from the passed escort either way.
  if (Escort* stillThere = findEscort(world, victim.mroleid())) markRobbed(world, reply, *stillThere);
  return shareOf(girlOf(victim), girlOf(victim).number("loot_win_scale"));
}

void rob(const CltMsg& request, World& world, Reply& reply) {
  const Escort* victim = findVictim(world, reply, request.msgbody().beautysendrobrqst().mtargetroleid());
  if (!victim) return;
  if (!victim->mcanrobed()) return reply.refuse(kNoSuchEscort);
  // Counted before the fight, so a lost or abandoned one uses up a try too.
  ++world.ofRole<Counts>().robberies;
  const RoleQryRsp& guard = *findOther(world, victim->mroleid());
  // The fight's end gets a copy of the escort: `moveOthers` may erase the entry meanwhile, and the
  // pointer would dangle.
  beginBattle(world, reply,
              {.scenes = {partyOfRival(world, guard)},
               .ended = [escort = *victim](World& then, Reply& later, const Outcome& end) {
                 // Leaving the fight brings neither a result nor awards; losing still tells the
                 // result.
                 if (end.left) return Awards{};
                 later.add(CS_MSG_BEAUTY_SEND_FINISH).mutable_robfinishnotify()->set_robfinishresult(end.won);
                 return end.won ? loot(then, later, escort) : Awards{};
               }});
  *reply.add().mutable_beautysendrobrsp()->mutable_rankoneinfo() = rankEntryOf(guard, 0);
}

// Gold also gets at a girl who was robbed before.
void robForGold(const CltMsg& request, World& world, Reply& reply) {
  const Escort* victim = findVictim(world, reply, request.msgbody().beautysendgoldrobrqst().mtargetroleid());
  const Escort* own = findEscort(world, world.roles.playing);
  // The price follows the player's own girl while she is on the road, and the victim's otherwise.
  // It is due before the try is counted.
  if (!victim || !pay(world, reply, ROLE_ATTR_GOLD, girlOf(own ? *own : *victim).number("rob_count"))) return;
  ++world.ofRole<Counts>().robberies;
  giveWhatFits(world, reply, loot(world, reply, *victim));
  reply.add().mutable_robfinishnotify()->set_robfinishresult(true);
}

// Only the counts begin anew; an escort that is under way goes on into the new day.
void beginDay(World& world, Reply&) { world.ofRole<Counts>() = {}; }

}  // namespace

// Entering the game also runs `stopWatching`: the road begins unwatched, and timers of an earlier
// view end.
extern const Feature escort = {
    .answers =
        {
            {CS_MSG_BEAUTY_SEND_ROLE_INFO, ownState},
            {CS_MSG_BEAUTY_SEND_START, start},
            {CS_MSG_BEAUTY_SEND_GOLD_SPEED, speedUp},
            {CS_MSG_BEAUTY_SEND_FINISH, finish},
            {CS_MSG_ALL_BEAUTY_INFO, listAll},
            {CS_MSG_BEAUTY_SEND_ENTER, watch},
            {CS_MSG_BEAUTY_SEND_LEAVE, plainly<stopWatching>},
            {CS_MSG_BEAUTY_SEND_ROB, rob},
            {CS_MSG_BEAUTY_SEND_GOLD_ROB, robForGold},
        },
    .entered = stopWatching,
    .newDay = beginDay,
};

}  // namespace practice::handlers
