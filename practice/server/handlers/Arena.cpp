#include "practice/server/handlers/Arena.h"

#include <algorithm>
#include <deque>

#include "practice/server/Feature.h"
#include "practice/server/Fight.h"
#include "practice/server/Items.h"
#include "practice/server/Others.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr int32_t kDailyChallenges = 10;
constexpr size_t kRivals = 5;
constexpr size_t kLogLines = 3;  // as many as the game shows
constexpr uint32_t kDailyBox = 623001;

enum AwardState { kWaits = 1, kNotEarned, kTaken };
enum AwardsType { kBox = 1, kStreak, kAllWins };

struct Ladder {
  std::vector<uint64_t> roles;
};

struct Track {
  int32_t wins = 0;
  int32_t stepsTaken = 0;
};

struct Standing {
  int32_t challenges = kDailyChallenges;
  int32_t bought = 0;
  AwardState box = kNotEarned;  // the day's first fight earns it
  AwardState rankAward = kWaits;
  Track streak, allWins;
  std::deque<ChallengeOne> log;  // the oldest first
};

size_t placeOf(World& world, uint64_t id) {
  const std::vector<uint64_t>& ladder = arenaLadder(world);
  return static_cast<size_t>(std::ranges::find(ladder, id) - ladder.begin());
}

int32_t ownRank(World& world) { return static_cast<int32_t>(placeOf(world, world.roles.playing)) + 1; }

// Who stands below the table's last rank gets what that gets.
Awards rankAwards(World& world) {
  const Table& ranks = table("ranklist_awards.pbd");
  const TableRow& row = ranks[static_cast<uint32_t>(ownRank(world))];
  return awardsOfList((row ? row : ranks.rows.back()).number("awardID"));
}

void note(World& world, const std::string& name, bool byMe, bool won, int32_t rank, int64_t time) {
  std::deque<ChallengeOne>& log = world.ofRole<Standing>().log;
  ChallengeOne& line = log.emplace_back();
  line.set_nick(name);
  line.set_bismyself(byMe);
  line.set_biswin(won);
  line.set_rank(rank);
  line.set_time(static_cast<uint32_t>(time));
  if (log.size() > kLogLines) log.pop_front();
}

// The five above the role; near the top, those below fill up.
void addRivals(World& world, ChallengeInfo& info) {
  const std::vector<uint64_t>& ladder = arenaLadder(world);
  const size_t own = placeOf(world, world.roles.playing);
  for (size_t place = own - std::min(own, kRivals); place < ladder.size(); ++place) {
    const RoleQryRsp* rival = findRole(world, ladder[place]);
    if (place == own || !rival) continue;
    *info.add_targets() = rankEntryOf(*rival, static_cast<int32_t>(place) + 1);
    if (info.targets_size() == kRivals) return;
  }
}

void tell(const CltMsg&, World& world, Reply& reply) {
  const Standing& standing = world.ofRole<Standing>();
  ChallengeInfo& info = *reply.add().mutable_qrypvpinforsp();
  info.set_money(0);
  info.set_gold(0);
  for (const Award& award : rankAwards(world)) {
    if (award.type == Award::kCopper) info.set_money(info.money() + static_cast<int32_t>(award.count));
    if (award.type == Award::kGold) info.set_gold(info.gold() + static_cast<int32_t>(award.count));
  }
  info.set_rank(ownRank(world));
  info.set_ranksnapshot(info.rank());
  info.set_crankawardstatus(standing.rankAward);
  info.set_challengenum(standing.challenges);
  info.set_hasbuycount(standing.bought);
  info.set_cfawardstatus(standing.box);
  info.set_win(standing.streak.wins);
  info.set_cwinawards(standing.streak.stepsTaken);
  info.set_allwincount(standing.allWins.wins);
  info.set_allwinawards(standing.allWins.stepsTaken);
  info.set_dawardtime(0);
  info.set_clawardstatus(kNotEarned);
  info.set_cmawardstatus(kNotEarned);
  info.set_chawardstatus(kNotEarned);
  const RoleQryRsp* best = findRole(world, arenaLadder(world).front());
  info.set_pvpboard(best ? "#22CD00" + best->rolename() + "#F3E5CA 雄踞榜首，静候天下英雄。" : "");
  info.mutable_records()->Assign(standing.log.begin(), standing.log.end());
  addRivals(world, info);
}

Awards settle(World& world, Reply& reply, uint64_t rivalId, bool won) {
  Standing& standing = world.ofRole<Standing>();
  --standing.challenges;
  if (standing.box == kNotEarned) standing.box = kWaits;
  standing.streak.wins = won ? standing.streak.wins + 1 : 0;
  standing.allWins.wins += won;

  const size_t own = placeOf(world, world.roles.playing);
  const size_t other = placeOf(world, rivalId);
  const bool rises = won && other < own;
  if (rises) std::swap(arenaLadder(world)[own], arenaLadder(world)[other]);
  note(world, findRole(world, rivalId)->rolename(), true, won, rises ? ownRank(world) : 0, world.now());
  announce(world, reply, {Deed::kFoughtInArena});
  return won ? Awards{{Award::kCopper, 0, 2000}, {Award::kYueli, 0, 100}} : Awards{};
}

void challenge(const CltMsg& request, World& world, Reply& reply) {
  const uint64_t rivalId = request.msgbody().targetroleid();
  const RoleQryRsp* rival = findRole(world, rivalId);
  if (!rival || rivalId == world.roles.playing) return reply.refuse(kNoSuchRole);
  if (world.ofRole<Standing>().challenges <= 0) return reply.refuse(kNoTimesLeft);
  beginBattle(
      world, reply,
      {.scenes = {partyOfRival(world, *rival)}, .ended = [rivalId](World& then, Reply& later, const Outcome& end) {
         return end.left ? Awards{} : settle(then, later, rivalId, end.won);
       }});
  reply.add();
}

void buyChallenge(const CltMsg&, World& world, Reply& reply) {
  Standing& standing = world.ofRole<Standing>();
  const auto bought = static_cast<uint32_t>(standing.bought);
  if (bought >= globalParam("BuyPvpCnt")) return reply.refuse(kNoTimesLeft);
  if (!payWithItems(world, reply, globalParam("BuyPvpGold"), bought + 1)) return;
  ++standing.bought;
  ++standing.challenges;
  reply.add();
}

void takeRankAward(const CltMsg&, World& world, Reply& reply) {
  if (world.ofRole<Standing>().rankAward != kWaits) return reply.refuse(kNothingToTake);
  if (!give(world, reply, rankAwards(world))) return;
  world.ofRole<Standing>().rankAward = kTaken;
  reply.add();
}

bool giveAndName(World& world, Reply& reply, uint32_t listId) {
  const Awards awards = awardsOfList(listId);
  if (!give(world, reply, awards)) return false;
  PvpAwards& named = *reply.add().mutable_pvpcountawards();
  for (const Award& award : awards) *named.add_items() = toMessage(award);
  return true;
}

void takeAward(const CltMsg& request, World& world, Reply& reply) {
  const PvpAardsRqst& wish = request.msgbody().cltpvpaardsrqst();
  Standing& standing = world.ofRole<Standing>();
  if (wish.awardstype() == kBox) {
    if (standing.box != kWaits) return reply.refuse(kNothingToTake);
    if (giveAndName(world, reply, kDailyBox)) standing.box = kTaken;
    return;
  }
  const bool isStreak = wish.awardstype() == kStreak;
  Track& track = isStreak ? standing.streak : standing.allWins;
  const TableRow& step = table(isStreak ? "PVP_ConWin.pbd" : "PVP_AllWin.pbd")[static_cast<uint32_t>(wish.count())];
  const bool due =
      step && wish.count() == track.stepsTaken + 1 && static_cast<uint32_t>(track.wins) >= step.number("arena_ranking");
  if (!due) return reply.refuse(kNothingToTake);
  if (giveAndName(world, reply, step.number("awardID"))) ++track.stepsTaken;
}

// One more win brings an award of each kind.
void advance(World& world) {
  Standing& standing = world.ofRole<Standing>();
  standing.streak = {1, 0};
  standing.allWins = {2, 1};
  note(world, "温如玉", true, true, 0, world.now() - 26 * 3600);
  note(world, "莫问剑", false, true, 0, world.now() - 40 * 60 - 30);
}

// The wins and the log stay.
void beginDay(World& world, Reply&) {
  Standing& standing = world.ofRole<Standing>();
  standing = {.streak = standing.streak, .allWins = standing.allWins, .log = standing.log};
}

}  // namespace

// Everybody enters where the battle power says; from then on only fights count.
std::vector<uint64_t>& arenaLadder(World& world) {
  std::vector<uint64_t>& ladder = world.of<Ladder>().roles;
  const auto enter = [&](const RoleQryRsp& role) {
    if (role.roleid() == 0 || std::ranges::count(ladder, role.roleid()) > 0) return;
    ladder.insert(
        std::ranges::find_if(ladder, [&](uint64_t id) { return findRole(world, id)->power() < role.power(); }),
        role.roleid());
  };
  std::erase_if(ladder, [&world](uint64_t id) { return !findRole(world, id); });
  for (const RoleQryRsp& other : world.roles.others) enter(other);
  enter(world.role());
  return ladder;
}

namespace handlers {

extern const Feature arena = {
    .answers =
        {
            {CS_MSG_PVP_INFO, tell},
            {CS_MSG_PVP_START, challenge},
            {CS_MSG_PVP_COUNT, buyChallenge},
            {CS_MSG_PVP_RANK_AWARD, takeRankAward},
            {CS_MSG_PVP_AWARD_LIST, takeAward},
        },
    .newDay = beginDay,
    .advanced = advance,
};

}  // namespace handlers
}  // namespace practice
