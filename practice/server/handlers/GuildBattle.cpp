/*
 * Plays a knock-out tournament of guilds as a chain of steps that run by themselves after a delay.
 * beginGuildBattle gathers the guilds and plans the first round; beginRound waits for a challenge
 * or draws an opponent; beginFight plans the duels, the result and the end of the round; endRound
 * leads to the next round or closes the tournament. The state is in the role's Tournament, which
 * each delayed step fetches anew, because the handler that planned it has long returned. Each
 * change of phase or guild state is also sent to the client.
 */
#include <algorithm>
#include <optional>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/handlers/Chat.h"
#include "practice/server/handlers/Guilds.h"
#include "practice/server/handlers/Mail.h"
#include "practice/server/handlers/Rooms.h"

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr int kNoChallengeNow = ERROR_GUILD_BATTLE_23001;
constexpr int kNoRoom = ERROR_ROOM_1E001;

constexpr size_t kGuilds = 8;
// So many guilds are in the first list; the others are announced one after another, as if they
// came later.
constexpr size_t kThereFirst = 6;
constexpr int kFighters = 5;
constexpr uint32_t kWinnersBundle = 626010;

// In seconds.
constexpr int kBreak = 10;
constexpr int kTimeToChoose = 30;  // then the opponent is drawn
// All three count from the start of the fight and not from each other, so they have to keep
// rising: the duels last 22 - 18 = 4 seconds, and the result stands for 6 before the round ends.
constexpr int kFightBegins = 18;   // after the line-ups, like the next two
constexpr int kFightEnds = 22;
constexpr int kRoundEnds = 28;
constexpr int kTimeToLeave = 30;

// Eight guilds, three rounds, and in each the losers are out. The player's guild is the first, and it wins. One can
// sign up at any time.
struct Tournament {
  eGuildActionState phase = GUILD_ACTION_STATE_SIGN_UP;
  std::vector<GuildInfo> guilds;
  // An index into guilds. While it is empty an opponent can still be chosen; once set, it stays
  // until the next round begins.
  std::optional<size_t> enemy;  // in this round
  // The line-ups of the latest fight, kept so that queryFighters can repeat them.
  GuildDetailInfo ours, theirs;
};

// Takes a plain function, so a step that has to remember something, such as the draw in
// beginRound, calls laterInRoom itself.
void after(World& world, Reply& reply, int seconds, void (*act)(World&, Reply&)) {
  laterInRoom(world, reply, seconds * 1000, act);
}

GuildInfo asGuildInfo(uint64_t roomId, const std::string& name, const RoleQryRsp& leader) {
  GuildInfo guild;
  guild.set_roomid(roomId);
  guild.set_guildstate(GUILD_GROUP_STATE_READY);
  guild.set_guildname(name);
  guild.set_sex(leader.sex());
  guild.set_job(leader.job());
  guild.set_level(leader.level());
  return guild;
}

// A template because the answer to a query and the news of a change are different messages with
// the same list.
template <class Message>
void listStates(const Tournament& tournament, Message& message) {
  for (const GuildInfo& guild : tournament.guilds) {
    GuildStateAry& line = *message.add_guildstate();
    line.set_roomid(guild.roomid());
    line.set_astate(guild.guildstate());
  }
}

// Of those that are still in.
template <class Choose>
void setStates(Tournament& tournament, Reply& reply, Choose choose) {
  // Being out is final: such a guild keeps its state, and choose isn't called for it. The calls
  // come in the order of the slots, which decide relies on to form pairs. The list sent afterwards
  // has all guilds, those that are out included.
  for (size_t i = 0; i < tournament.guilds.size(); ++i) {
    GuildInfo& guild = tournament.guilds[i];
    if (guild.guildstate() != GUILD_GROUP_STATE_OUT) guild.set_guildstate(choose(i));
  }
  listStates(tournament, *reply.add(CS_MSG_UPDATE_GUILD_GROUP_STATE).mutable_updateguildgroupstate());
}

void setPhase(Tournament& tournament, Reply& reply, eGuildActionState phase, uint32_t seconds = 0) {
  tournament.phase = phase;
  UpdateGuildActionState& news = *reply.add(CS_MSG_UPDATE_GUILD_ACTION_STATE).mutable_updateguildactionstate();
  news.set_astate(phase);
  news.set_countdown(seconds);
}

// Counts on the order of the enum: sign-up, then rounds and breaks in turn. canBeChallenged relies
// on the same order when it takes odd phases for rounds.
eGuildActionState nextPhase(const Tournament& tournament) {
  return static_cast<eGuildActionState>(tournament.phase + 1);
}

// --- a fight

void addFighter(GuildDetailInfo& side, const std::string& name) {
  const auto isThere = std::ranges::count(side.membarray(), name, &GuildMembInfo::strmembname);
  // Names already on the side and those beyond the fifth are passed over, so callers can offer
  // everybody they have.
  if (isThere || side.membarray_size() == kFighters) return;
  GuildMembInfo& fighter = *side.add_membarray();
  fighter.set_strmembname(name);
  fighter.set_membstate(GUILD_MEMB_STATE_READY);
  // The size already includes the new fighter, so the numbers begin with 1. Fighters at the same
  // place on both sides meet in a duel.
  fighter.set_nbattleid(static_cast<uint32_t>(side.membarray_size()));
}

// The enemy sends as many fighters as the player's room has; a small guild hires players who have none.
void lineUp(World& world, Tournament& tournament) {
  tournament.ours = tournament.theirs = {};
  tournament.ours.set_strguildname(tournament.guilds.front().guildname());
  for (const MembInfo& member : world.ofRole<Room>().members) addFighter(tournament.ours, member.rolename());
  tournament.theirs.set_strguildname(tournament.guilds[*tournament.enemy].guildname());
  // The guild's own members come first, and players without a guild fill what is left, so the cut
  // at the end takes the hired ones before the members.
  if (const Guild* guild = findGuild(world, tournament.theirs.strguildname())) {
    for (const Guild::Member& member : guild->members) addFighter(tournament.theirs, roleOf(world, member).rolename());
  }
  for (const RoleQryRsp& other : world.roles.others) {
    if (!guildOf(world, other.roleid())) addFighter(tournament.theirs, other.rolename());
  }
  // A room of 3 against a side of 5 removes the last two. If the enemy has found fewer fighters
  // than the room has, its side stays smaller.
  while (tournament.theirs.membarray_size() > tournament.ours.membarray_size()) {
    tournament.theirs.mutable_membarray()->RemoveLast();
  }
}

// Every third duel is lost.
void setFighters(Tournament& tournament, Reply& reply, bool decided) {
  UpdateGuildMembState& news = *reply.add(CS_MSG_UPDATE_GUILD_MEMB_STATE).mutable_updateguildmembstate();
  for (GuildDetailInfo* side : {&tournament.ours, &tournament.theirs}) {
    for (int i = 0; i < side->membarray_size(); ++i) {
      const bool weWin = i % 3 != 2;
      // What one side wins the other loses. At index 2 weWin is false, so our fighter gets false
      // == true, lost, and theirs false == false, won. With five on each side we win four duels.
      const bool wins = weWin == (side == &tournament.ours);
      GuildMembInfo& fighter = *side->mutable_membarray(i);
      fighter.set_membstate(!decided ? GUILD_MEMB_STATE_FIGHTING : wins ? GUILD_MEMB_STATE_WON : GUILD_MEMB_STATE_LOST);
      *news.add_membinfo() = fighter;
    }
  }
}

// The steps form a ring: endRound plans beginRound, which may in turn call endRound.
void beginRound(World& world, Reply& reply);

void beginDuels(World& world, Reply& reply) {
  reply.add(CS_MSG_GET_ROUND_BATTLE);
  setFighters(world.ofRole<Tournament>(), reply, false);
}

void decide(World& world, Reply& reply) {
  Tournament& tournament = world.ofRole<Tournament>();
  setFighters(tournament, reply, true);
  reply.add(CS_MSG_NOTICE_GUILD_WIN).mutable_noticeguildwin()->set_strguildname(tournament.ours.strguildname());
  // Flips with each guild that is neither the player's nor the enemy and is still in. With eight
  // guilds and enemy 3, slots 1, 4 and 6 win and 2, 5 and 7 are out, which leaves four with the
  // player's. The next rounds leave two and then one.
  bool wins = false;  // the others have fought two by two
  setStates(tournament, reply, [&](size_t i) {
    if (i == 0 || i == tournament.enemy) return i == 0 ? GUILD_GROUP_STATE_WON : GUILD_GROUP_STATE_OUT;
    return (wins = !wins) ? GUILD_GROUP_STATE_WON : GUILD_GROUP_STATE_OUT;
  });
}

void endRound(World& world, Reply& reply) {
  Tournament& tournament = world.ofRole<Tournament>();
  if (tournament.phase != GUILD_ACTION_STATE_ROUND3) {
    // The phase after a round is its break, and the countdown shown matches the delay of the next
    // round.
    setPhase(tournament, reply, nextPhase(tournament), kBreak);
    return after(world, reply, kBreak, beginRound);
  }
  setPhase(tournament, reply, GUILD_ACTION_STATE_END);
  // The first slot is the player's guild, which decide lets win each fight, so it is the one left
  // after the third round.
  const std::string& winner = tournament.guilds.front().guildname();
  sendMail(world, reply, "盟战奖赏", winner + "在盟战中夺魁，这是你的一份奖赏。", awardsOfBundle(kWinnersBundle));
  say(reply, CHAT_CHANNEL_BANNER, "恭喜#FFD86B" + winner + "#A6DFFF在盟战中夺魁！");
  // The end stays visible for a while before the phase changes to closed.
  after(world, reply, kTimeToLeave,
        [](World& then, Reply& later) { setPhase(then.ofRole<Tournament>(), later, GUILD_ACTION_STATE_CLOSED); });
}

bool canBeChallenged(const Tournament& tournament, size_t slot) {
  // Closed has to be excluded by name, because being odd alone would not tell it from a round.
  const bool inRound = tournament.phase % 2 == 1 && tournament.phase != GUILD_ACTION_STATE_CLOSED;
  // Slot 0 is the player's own guild, and a slot equal to the size means that a search found
  // nothing. Both are ruled out before the guild is read.
  return inRound && !tournament.enemy && slot > 0 && slot < tournament.guilds.size() &&
         tournament.guilds[slot].guildstate() == GUILD_GROUP_STATE_READY;
}

void beginFight(World& world, Reply& reply, size_t enemy) {
  Tournament& tournament = world.ofRole<Tournament>();
  // Must be set before lineUp, which reads the enemy's guild through it. It also stops a second
  // challenge in this round.
  tournament.enemy = enemy;
  lineUp(world, tournament);
  // The other guilds that are still in are shown fighting as well; decide settles their results
  // together with this one.
  setStates(tournament, reply, [](size_t) { return GUILD_GROUP_STATE_FIGHTING; });
  StartGuildBattleRsp& sides = *reply.add(CS_MSG_START_GUILD_BATTLE).mutable_startguildbattlersp();
  *sides.mutable_firstinfo() = tournament.ours;
  *sides.mutable_secondinfo() = tournament.theirs;
  after(world, reply, kFightBegins, beginDuels);
  after(world, reply, kFightEnds, decide);
  after(world, reply, kRoundEnds, endRound);
}

void beginRound(World& world, Reply& reply) {
  Tournament& tournament = world.ofRole<Tournament>();
  tournament.enemy.reset();
  setPhase(tournament, reply, nextPhase(tournament));
  setStates(tournament, reply, [](size_t) { return GUILD_GROUP_STATE_READY; });
  // The draw remembers its round. If the player challenges somebody after 20 seconds, this still
  // runs at 30, finds an enemy set and does nothing; a phase that has moved on stops it too.
  laterInRoom(world, reply, kTimeToChoose * 1000, [round = tournament.phase](World& then, Reply& later) {
    const Tournament& same = then.ofRole<Tournament>();
    if (same.phase != round || same.enemy) return;
    // The opponent drawn is the first ready guild in slot order, not a random one.
    for (size_t slot = 1; slot < kGuilds; ++slot) {
      if (canBeChallenged(same, slot)) return beginFight(then, later, slot);
    }
    endRound(then, later);  // nobody is left to fight
  });
}

// --- requests

void query(const CltMsg&, World& world, Reply& reply) {
  const bool takesPart = world.ofRole<Room>().started && world.ofRole<Room>().type == ROOM_TYPE_GUILD_PK;
  // Outside a started guild battle an empty tournament is shown, which means sign-up and no
  // guilds, instead of what an earlier one left behind.
  const Tournament tournament = takesPart ? world.ofRole<Tournament>() : Tournament{};
  QryAllGuildStateRsp& state = *reply.add().mutable_qryallguildstatersp();
  state.set_actionstate(tournament.phase);
  listStates(tournament, state);
}

void challenge(const CltMsg& request, World& world, Reply& reply) {
  const Tournament& tournament = world.ofRole<Tournament>();
  const StartGuildBattleRqst& wish = request.msgbody().startguildbattlerqst();
  // A room that isn't in the list gives the number of guilds as the slot, which canBeChallenged
  // refuses.
  const auto slot = static_cast<size_t>(std::ranges::find(tournament.guilds, wish.enemyroomid(), &GuildInfo::roomid) -
                                        tournament.guilds.begin());
  if (wish.selfroomid() != world.ofRole<Room>().id || !canBeChallenged(tournament, slot)) {
    return reply.refuse(kNoChallengeNow);
  }
  beginFight(world, reply, slot);
}

void queryFighters(const CltMsg& request, World& world, Reply& reply) {
  const Tournament& tournament = world.ofRole<Tournament>();
  const QryAllGuildMembRqst& wish = request.msgbody().qryallguildmembrqst();
  // The enemy is tested first, because the comparison of rooms reads the guild through it. Before
  // an opponent is known, the request is refused.
  const bool isOurFight = tournament.enemy && wish.selfroomid() == world.ofRole<Room>().id &&
                          wish.enemyroomid() == tournament.guilds[*tournament.enemy].roomid();
  if (!isOurFight) return reply.refuse(kNoChallengeNow);
  // The enemy comes first here and the player's side second, the reverse of the order in
  // beginFight.
  QryAllGuildMembRsp& sides = *reply.add().mutable_qryallguildmembrsp();
  *sides.mutable_firstinfo() = tournament.theirs;
  *sides.mutable_secondinfo() = tournament.ours;
}

void leave(const CltMsg& request, World& world, Reply& reply) {
  if (!world.ofRole<Room>().isNamedBy(request.msgbody().leaveguildbattlerqst())) return reply.refuse(kNoRoom);
  world.ofRole<Room>() = {};
  reply.add().mutable_leaveguildbattlersp()->set_roleid(world.roles.playing);
  // The assignment yields the fresh tournament, so setPhase works on that one and tells the client
  // that it can sign up again.
  setPhase(world.ofRole<Tournament>() = {}, reply, GUILD_ACTION_STATE_SIGN_UP);
}

}  // namespace

void beginGuildBattle(World& world, Reply& reply) {
  const uint64_t roomId = world.ofRole<Room>().id;
  const Guild* own = guildOf(world, world.roles.playing);
  Tournament& tournament = world.ofRole<Tournament>() = {};
  // The player's guild must be in slot 0, as the results and the final winner go by it. A role
  // without a guild takes part under its own name.
  tournament.guilds = {asGuildInfo(roomId, own ? own->name : world.role().rolename(), world.role())};
  for (const Guild& guild : allGuilds(world)) {
    // A guild without members has nobody to show as its leader, so it is passed over like the
    // player's own. Once eight are gathered, the rest are passed over too. There may be fewer than
    // eight.
    if (&guild == own || guild.members.empty() || tournament.guilds.size() == kGuilds) continue;
    // These guilds have no room of their own, so one is made up from the player's room and the
    // slot: room 7 gives 701, 702 and so on. Challenges find the opponent by this number.
    const uint64_t theirRoom = roomId * 100 + tournament.guilds.size();
    tournament.guilds.push_back(asGuildInfo(theirRoom, guild.name, roleOf(world, guild.members.front())));
  }

  RetAllGuildInfo& all = *reply.add(CS_MSG_RET_ALL_GUILD_INFO).mutable_retallguildinfo();
  all.set_actionstate(tournament.phase);
  all.set_countdown(kBreak);
  int delay = 0;
  for (const GuildInfo& guild : tournament.guilds) {
    if (static_cast<size_t>(all.guildarray_size()) < kThereFirst) {
      *all.add_guildarray() = guild;
      continue;
    }
    // The delay grows by two seconds each time: the seventh guild appears after 2 and the eighth
    // after 4, both before the first round at 10. The guild is copied into the step, which
    // outlives this loop.
    laterInRoom(world, reply, delay += 2000, [guild](World&, Reply& later) {
      *later.add(CS_MSG_NOTICE_ADD_GUILD).mutable_noticeaddguild()->mutable_guildinfo() = guild;
    });
  }
  after(world, reply, kBreak, beginRound);
}

namespace handlers {

extern const Feature guildBattle = {
    .answers =
        {
            {CS_MSG_QRY_ALL_GUILD_STATE, query},
            {CS_MSG_START_GUILD_BATTLE, challenge},
            {CS_MSG_QRY_ALL_GUILD_MEMB, queryFighters},
            {CS_MSG_LEAVE_GUILD_BATTLE, leave},
        },
};

}  // namespace handlers
}  // namespace practice
