/*
 * Plays a world boss event in which pauses and fights alternate and other players strike along. No
 * timer drives it: each handler first calls catchUp, which replays the missed seconds on the
 * shared BossEvent, so phase, life and harm are current before they are read. Blows, from the
 * others or from the player's finished battle, go through hurt, and a boss without life moves the
 * event to its next phase. The first request for the ranking starts the clock, and some time after
 * the last boss the whole event is cleared.
 */
#include "practice/server/handlers/WorldBoss.h"

#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Fight.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kNotNow = 0x2023;
constexpr size_t kHelpers = 11;  // other players who fight along
constexpr uint32_t kTurnsOfAFight = 16;
constexpr uint32_t kBonusForGold = 2;  // a row of "buff_External.pbd"; the one for copper helps only every other time

// Pauses and fights take turns in the enum, with the fights on odd values.
bool isFight(const BossEvent& event) { return event.phase % 2 == 1; }
// Steps 0 and 1 after the first pause give 0, steps 2 and 3 give 1: a boss counts as beaten from
// the pause that follows it.
uint32_t countBeaten(const BossEvent& event) { return static_cast<uint32_t>(event.phase - WORLD_BOSS_STATE_WAIT1) / 2; }

void payOut(World& world, Reply& reply) {
  const uint32_t harm = world.of<BossEvent>().harmInAll[world.roles.playing];
  // A role that did no harm still gets the 5000; with 1200 harm it gets 6200.
  const uint32_t copper = 5000 + harm;
  gain(world, reply, ROLE_ATTR_COPPER, copper);
  BossBattleEndRewardNotify& reward = *reply.add(CS_MSG_BOSS_BATTLE_END_REWARD).mutable_bossbattleendreward();
  reward.set_harm(harm);
  reward.set_money(copper);
}

void enterNextPhase(World& world, Reply& reply) {
  BossEvent& event = world.of<BossEvent>();
  event.phase = static_cast<EWorldBossState>(event.phase + 1);
  // Reckoned from the replayed second and not from the present, which may be much later.
  event.pauseEnd = event.playedUntil + BossEvent::kPause;
  // Cleared when a fight begins, not when it ends, so the ranking of the last boss can be read in
  // the pause.
  if (isFight(event)) event.harm.clear();
  // Leaves before life is refilled, so the event ends with the last boss at 0.
  if (event.phase == WORLD_BOSS_STATE_OVER) return payOut(world, reply);
  event.life = BossEvent::kLife;
}

void hurt(World& world, Reply& reply, uint64_t roleId, uint64_t harm) {
  BossEvent& event = world.of<BossEvent>();
  if (!isFight(event)) return;
  // No more is credited than the boss had left: a blow of 800 against 500 counts as 500. This also
  // keeps life from wrapping below 0.
  const auto taken = static_cast<uint32_t>(std::min<uint64_t>(harm, event.life));
  event.harm[roleId] += taken;
  event.harmInAll[roleId] += taken;
  event.life -= taken;
  if (event.life == 0) enterNextPhase(world, reply);
}

// Plays the seconds that have passed since somebody last looked: in each, one of the others strikes.
BossEvent& catchUp(World& world, Reply& reply) {
  BossEvent& event = world.of<BossEvent>();
  const Players others = onlineOthers(world);
  // A reset event has playedUntil at 0, which ends the loop. After a long absence one call can run
  // through several phases.
  while (event.playedUntil != 0 && event.playedUntil < world.now()) {
    ++event.playedUntil;
    if (event.phase == WORLD_BOSS_STATE_OVER) {
      // Clears the harm, the bonuses and the opened boxes too, for a fresh run.
      if (event.playedUntil >= event.pauseEnd) event = {};
    } else if (!isFight(event)) {
      if (event.playedUntil >= event.pauseEnd) enterNextPhase(world, reply);
    } else if (!others.empty()) {
      const RoleQryRsp& helper = *others[world.roll(static_cast<uint32_t>(std::min(others.size(), kHelpers)))];
      // A helper with a power of 28000 does 2000 and the roll on top.
      hurt(world, reply, helper.roleid(), helper.power() / 14 + world.roll(400));
    }
  }
  return event;
}

void tellState(const CltMsg&, World& world, Reply& reply) {
  BossEvent& event = catchUp(world, reply);
  BossStateQryRsp& state = *reply.add().mutable_bossstateqry();
  state.set_bossstate(event.phase);
  state.set_maxhp(BossEvent::kLife);
  state.set_currhp(event.life);
  for (const bool taken : event.shares[world.roles.playing].boxTaken) state.add_boxstate(taken);
  // A fight has no set end, so a time is told only for pauses. Before the event has begun, it is a
  // full pause from now.
  if (isFight(event)) return;
  state.set_nextstatetime(static_cast<uint32_t>(event.playedUntil ? event.pauseEnd : world.now() + BossEvent::kPause));
}

// Only who is on the map asks for it.
void tellRanking(const CltMsg&, World& world, Reply& reply) {
  BossEvent& event = catchUp(world, reply);
  if (event.playedUntil == 0) {
    // From here catchUp has seconds to play, and the first boss stands after one pause.
    event.playedUntil = world.now();
    event.pauseEnd = world.now() + BossEvent::kPause;
  }
  BossHarmRankListRsp& ranking = *reply.add().mutable_bossharmranklist();
  ranking.set_maxbosshp(BossEvent::kLife);
  ranking.set_selfharm(0);
  std::vector<std::pair<uint64_t, uint32_t>> best(event.harm.begin(), event.harm.end());
  // Equal harm leaves the lower role id first, the order of the map.
  std::ranges::stable_sort(best, std::greater(), &std::pair<uint64_t, uint32_t>::second);
  for (const auto& [roleId, harm] : best) {
    const RoleQryRsp* role = findRole(world, roleId);
    // Skipped before an entry is added, so the ranks have no gaps.
    if (!role) continue;
    if (roleId == world.roles.playing) ranking.set_selfharm(harm);
    BossHarmRankEntry& entry = *ranking.add_entry();
    entry.set_roleid(roleId);
    entry.set_nick(role->rolename());
    entry.set_rank(ranking.entry_size());
    entry.set_harm(harm);
  }
}

// A blow counts only when that boss still stands at the fight's end.
void fight(const CltMsg& request, World& world, Reply& reply) {
  BossEvent& event = catchUp(world, reply);
  const uint32_t index = request.msgbody().bossbattlestart().bossindex();
  // Only the boss of this fight can be challenged: with one beaten, that is number 2.
  if (!isFight(event) || index != countBeaten(event) + 1) return reply.refuse(kNotNow);
  Fighter boss = monsterAt(table("world_boss.pbd")[index].number("monster_id"));
  // The battle starts from what the others have left of it.
  setLife(boss, event.life);
  beginBattle(world, reply,
              {.scenes = {{boss}},
               .ended =
                   [phase = event.phase](World& then, Reply& later, const Outcome& end) {
                     if (end.left) return Awards{};
                     // The others go on striking during the battle, so their seconds are played
                     // first. If the phase has changed by then, the blow isn't credited, neither
                     // to this boss nor to the next.
                     if (catchUp(then, later).phase == phase) hurt(then, later, then.roles.playing, end.harm);
                     announce(then, later, {Deed::kFoughtWorldBoss});
                     // Paid even when the boss fell in the meantime: harm of 3450 brings 345
                     // copper.
                     return Awards{{Award::kCopper, 0, static_cast<uint32_t>(end.harm / 10)}};
                   },
               .mostRounds = kTurnsOfAFight,
               .attackBonus = event.shares[world.roles.playing].bonus});
  reply.add().mutable_bossbattlestart();
}

void sellBonus(const CltMsg& request, World& world, Reply& reply) {
  // The reference is taken after catchUp, which may have cleared the shares.
  uint32_t& bonus = catchUp(world, reply).shares[world.roles.playing].bonus;
  const TableRow& offer = table("buff_External.pbd")[request.msgbody().bossaddattackrqst().reqtype()];
  // An unknown offer or a bonus at its maximum costs nothing and is answered with the bonus as it
  // is.
  if (offer && bonus < offer.number("maximum")) {
    const bool forGold = offer.id == kBonusForGold;
    if (!pay(world, reply, forGold ? ROLE_ATTR_GOLD : ROLE_ATTR_COPPER, offer.number("price"))) return;
    // Copper is spent either way, but helps on one of two rolls.
    if (forGold || world.roll(2) == 0) bonus += offer.number("step");
  }
  reply.add().mutable_bossaddattackrsp()->set_attackpercent(bonus);
}

void openBox(const CltMsg& request, World& world, Reply& reply) {
  BossEvent& event = catchUp(world, reply);
  const uint32_t index = request.msgbody().bossrewardboxget().boxindex();
  auto& taken = event.shares[world.roles.playing].boxTaken;
  // The order matters: the first two tests keep index - 1 within the array. After two beaten
  // bosses, boxes 1 and 2 can be opened.
  if (index < 1 || index > countBeaten(event) || taken[index - 1]) return reply.refuse(kNothingToTake);
  const Awards awards = awardsOfList(table("world_boss.pbd")[index].number("awardID"));
  if (!give(world, reply, awards)) return;
  // Marked only once the awards were given, so a failed attempt leaves the box closed.
  taken[index - 1] = true;
  BossRewardBoxGetRsp& box = *reply.add().mutable_bossrewardboxget();
  box.set_boxindex(index);
  describe(awards, *box.mutable_item());
}

}  // namespace

extern const Feature worldBoss = {
    .answers =
        {
            {CS_MSG_BOSS_STATE_QRY, tellState},
            {CS_MSG_BOSS_HARM_RANK_LIST, tellRanking},
            {CS_MSG_BOSS_BATTLE_START, fight},
            {CS_MSG_BOSS_ADD_ATTACK, sellBonus},
            {CS_MSG_BOSS_REWARD_BOX_GET, openBox},
        },
};

}  // namespace practice::handlers
