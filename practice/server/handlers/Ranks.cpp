// The rank lists, of the computer's players and the role that plays.
#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Arena.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kDailyWorships = 3;  // on each of the three boards that have them
constexpr int kWorshipCopper = 2000;

// Read through world.of, not world.ofRole, and left alone by beginDay, so these counts carry over
// from day to day.
struct Fame {
  std::map<uint64_t, int> worshipped;  // by role
};

// What a role has had of the boards, by their type.
struct Taken {
  // A type that isn't in the map yet reads as 0, so a fresh Taken leaves all the day's worships
  // open.
  std::map<int, int> worships;
  std::set<int> awards;
};

bool hasAwards(int type) { return type == RANK_TYPE_LEVEL || type == RANK_TYPE_POWER || type == RANK_TYPE_PVP; }

// Best first.
Players boardOf(World& world, int type) {
  Players players = allPlayers(world);
  // The other boards hold one job each: the type's distance from RANK_TYPE_LEVEL is the job
  // number. RANK_TYPE_LEVEL + 2 keeps only the players of job 2, so the order of the enum matters
  // here.
  if (!hasAwards(type)) std::erase_if(players, [type](auto* one) { return one->job() != type - RANK_TYPE_LEVEL; });
  if (type == RANK_TYPE_PVP) {
    const std::vector<uint64_t>& ladder = arenaLadder(world);
    // The position in the ladder is the sort key. A role that isn't on the ladder gets its end and
    // sinks below those who are.
    std::ranges::sort(players, {}, [&ladder](auto* one) { return std::ranges::find(ladder, one->roleid()); });
    return players;
  }
  const auto merit = [type](const RoleQryRsp* one) {
    // Equal levels or powers are decided by exp: level 60 with 500 exp stands above level 60 with
    // 400, and below level 61 with 0.
    return std::pair(type == RANK_TYPE_POWER ? one->power() : one->level(), one->exp());
  };
  std::ranges::stable_sort(players, std::greater(), merit);
  return players;
}

// Counted from 1, with 0 for a role that isn't on the board, such as one of another job.
int rankOf(const Players& board, uint64_t roleId) {
  const auto found = std::ranges::find(board, roleId, &RoleQryRsp::roleid);
  return found == board.end() ? 0 : static_cast<int>(found - board.begin()) + 1;
}

int worshipsLeft(World& world, int type) { return kDailyWorships - world.ofRole<Taken>().worships[type]; }

void list(const CltMsg& request, World& world, Reply& reply) {
  const int type = request.msgbody().qryrankinfo().ranktype();
  if (!Rank_Type_IsValid(type)) return reply.refuse(kBadRequest);
  const Players board = boardOf(world, type);
  RankInfoRsp& answer = *reply.add().mutable_rankinfo();
  answer.set_ranktype(type);
  answer.set_myrank(rankOf(board, world.roles.playing));
  answer.set_worshiplevel(worshipsLeft(world, RANK_TYPE_LEVEL));
  answer.set_worshippower(worshipsLeft(world, RANK_TYPE_POWER));
  answer.set_worshippvp(worshipsLeft(world, RANK_TYPE_PVP));
  for (const RoleQryRsp* player : board) {
    RankOneInfo row = rankEntryOf(*player, answer.rankinfos_size() + 1);
    // The power board shows the power in the row's level field.
    if (type == RANK_TYPE_POWER) row.set_level(static_cast<int32_t>(player->power()));
    row.set_beworship(world.of<Fame>().worshipped[player->roleid()]);
    *answer.add_rankinfos() = row;
  }
}

void worship(const CltMsg& request, World& world, Reply& reply) {
  const RankWorshipRqst& wish = request.msgbody().rankworship();
  // Checked before the counters are touched, so a wrong board or uid leaves no entry in either
  // map.
  if (!hasAwards(wish.ranktype()) || !findOther(world, wish.uid())) return reply.refuse(kBadRequest);
  if (worshipsLeft(world, wish.ranktype()) == 0) return reply.refuse(kNoTimesLeft);
  ++world.ofRole<Taken>().worships[wish.ranktype()];
  ++world.of<Fame>().worshipped[wish.uid()];
  gain(world, reply, ROLE_ATTR_COPPER, kWorshipCopper);
  *reply.add().mutable_rankworship()->add_items() = toMessage({Award::kCopper, 0, kWorshipCopper});
}

void giveAward(const CltMsg& request, World& world, Reply& reply) {
  const int type = request.msgbody().rankgenaward().ranktype();
  if (type != RANK_TYPE_LEVEL && type != RANK_TYPE_POWER) return reply.refuse(kBadRequest);
  if (world.ofRole<Taken>().awards.contains(type)) return reply.refuse(kNoTimesLeft);
  // The rank itself is the id of the row in the award table.
  const auto rank = static_cast<uint32_t>(rankOf(boardOf(world, type), world.roles.playing));
  const char* column = type == RANK_TYPE_LEVEL ? "level_award_ID" : "battlestr_award_ID";
  // When give returns false nothing is marked, so the award can still be claimed later.
  if (!give(world, reply, awardsOfList(table("ranklist_awards.pbd")[rank].number(column)))) return;
  world.ofRole<Taken>().awards.insert(type);
  reply.add().mutable_rankgenaward();
}

void beginDay(World& world, Reply&) { world.ofRole<Taken>() = {}; }

}  // namespace

extern const Feature ranks = {
    .answers =
        {
            {CS_MSG_QRY_RANK_INFO, list},
            {CS_MSG_RANK_WORSHIP, worship},
            {CS_MSG_RANK_GEN_AWARD, giveAward},
        },
    .newDay = beginDay,
};

}  // namespace practice::handlers
