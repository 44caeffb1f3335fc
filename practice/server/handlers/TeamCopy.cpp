/*
 * Runs a copy in which a room of players fights four bosses, with the server acting for the other
 * members. beginTeamCopy sets up a fresh Raid and starts letOthersStrike, which schedules itself
 * again turn by turn. Meanwhile the player's requests each pass findRaid and then query, fight,
 * buy buffs or settle. Harm from both sides goes through Raid::hurt, and settling freezes it and
 * gives the awards.
 */
#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "practice/server/Feature.h"
#include "practice/server/Fight.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Rooms.h"

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr int kNotInACopy = ERROR_MULTI_COPY_20001;
constexpr int kBossIsDead = ERROR_MULTI_COPY_20002;
constexpr int kBuffAtItsMost = ERROR_MULTI_COPY_20003;

constexpr uint32_t kFirstScene = 200;   // a copy's scene is this plus its id
constexpr uint32_t kBlowsForAll = 200;  // that the others need for all bosses; each of them strikes once a turn
constexpr int kTurn = 2500;             // milliseconds
constexpr uint32_t kCopperBuff = 3;     // rows of "buff_External.pbd"
constexpr uint32_t kGoldBuff = 4;
constexpr uint32_t kBestBundle = 626000;  // then one for each number of bosses that fell, from none on

struct Raid {
  struct Boss {
    uint32_t id = 0;
    uint32_t monsterId = 0;
    uint32_t life = 0;
  };
  std::array<Boss, 4> bosses;
  uint32_t blow = 0;
  std::map<uint64_t, uint32_t> harm;    // by role
  std::map<uint32_t, uint32_t> buffs;   // percent, by row
  std::map<uint64_t, Position> places;  // where the others stand, by role
  bool settled = false;

  // Not const, because looking up a buff that was never bought adds it to the map with 0 percent.
  uint32_t getBonus() { return buffs[kCopperBuff] + buffs[kGoldBuff]; }
  Boss* find(uint32_t id) {
    const auto boss = std::ranges::find(bosses, id, &Boss::id);
    return boss == bosses.end() ? nullptr : &*boss;
  }
  void hurt(Boss& boss, uint64_t roleId, uint64_t amount) {
    // No more is taken than the boss has left: a blow of 500 against 300 counts as 300. Life so
    // never wraps below zero and the harm credited matches the life lost. Once settled, a blow
    // takes nothing.
    const auto taken = static_cast<uint32_t>(settled ? 0 : std::min<uint64_t>(amount, boss.life));
    boss.life -= taken;
    harm[roleId] += taken;
  }
};

// Null when the request has been refused.
template <class Wish>
Raid* findRaid(const Wish& wish, World& world, Reply& reply) {
  const Room& room = world.ofRole<Room>();
  // The room must have started, be of this type and be the one the request names. Callers can
  // simply return on null.
  if (room.started && room.type == ROOM_TYPE_MULTI_COPY && room.isNamedBy(wish)) return &world.ofRole<Raid>();
  reply.refuse(kNotInACopy);
  return nullptr;
}

// The member comes from the entrance, and then keeps moving about at the boss's feet.
void walkUpTo(World& world, Reply& reply, const Raid::Boss& boss, uint64_t roleId) {
  const RoleQryRsp* member = findOther(world, roleId);
  // A member who can't be found isn't shown walking, but the caller still lets the blow count.
  if (!member) return;
  const std::string scene = std::to_string(kFirstScene + world.ofRole<Room>().copyId);
  // Only the first call for a role adds a place, which then gets the entrance; later calls go on
  // from where the last walk led.
  const auto [place, isNew] = world.ofRole<Raid>().places.try_emplace(roleId);
  Position& position = place->second;
  if (isNew) {
    position.set_x(table("stageList.pbd")[scene].number("playerStartX"));
    position.set_y(table("stageList.pbd")[scene].number("playerStartY"));
  }
  const Town::Other figure = walkerOf(*member);
  OnePlayerUpdate& update = *reply.add(CS_MSG_SYNC_SCENE_UPDATE).mutable_sceneupdate()->add_updates();
  update.set_playerid(figure.playerId);
  *update.mutable_info() = figure.info;
  *update.mutable_info()->mutable_position() = *update.mutable_move()->mutable_startpos() = position;

  const TableRow& lair = table("scene" + scene + ".pbd")[table("Copy_manyp_boss.pbd")[boss.id].number("npc_id")];
  // The message already holds the old place as its start, so position can now become the target,
  // and with it the start of the next walk. As roll(n) gives 0 to n - 1, x lies from 80 below the
  // boss to 119 above.
  position.set_x(lair.number("posx") - 80 + world.roll(200));
  position.set_y(lair.number("posy") - 60 + world.roll(50));
  *update.mutable_move()->mutable_tarpos() = position;
  update.mutable_move()->set_movetype(MOVE_TYPE_WALK);
}

// They go for the last boss that stands; the first is left to the player for a while.
void letOthersStrike(World& world, Reply& reply) {
  Raid& raid = world.ofRole<Raid>();
  for (const MembInfo& member : world.ofRole<Room>().members) {
    // Looked up anew for each member, since the blow before may have felled the boss.
    const auto boss = std::find_if(raid.bosses.rbegin(), raid.bosses.rend(), [](auto& one) { return one.life > 0; });
    // Returning here skips the scheduling below, which ends the turns for good.
    if (boss == raid.bosses.rend() || raid.settled) return;
    if (member.roleid() == world.roles.playing) continue;
    walkUpTo(world, reply, *boss, member.roleid());
    // With a blow of 101 this gives 50 + 0..100 + 1, so 51 to 151 and 101 on average. The last 1
    // keeps the harm above zero.
    raid.hurt(*boss, member.roleid(), raid.blow / 2 + world.roll(raid.blow) + 1);
  }
  laterInRoom(world, reply, kTurn, letOthersStrike);
}

template <class Message>
void tellHarm(World& world, Raid& raid, Message& message) {
  const Room& room = world.ofRole<Room>();
  message.set_roomid(room.id);
  for (const MembInfo& member : room.members) {
    auto& line = *message.add_rolearray();
    line.set_rolename(member.rolename());
    line.set_roleharm(raid.harm[member.roleid()]);
  }
}

void query(const CltMsg& request, World& world, Reply& reply) {
  Raid* raid = findRaid(request.msgbody().qurymultiinforqst(), world, reply);
  if (!raid) return;
  QuryMultiInfoRsp& state = *reply.add().mutable_qurymultiinforsp();
  state.set_selfharm(raid->harm[world.roles.playing]);
  tellHarm(world, *raid, state);
  for (const Raid::Boss& boss : raid->bosses) {
    auto& line = *state.add_bossarray();
    line.set_bossid(boss.id);
    line.set_curhp(boss.life);
  }
}

void fight(const CltMsg& request, World& world, Reply& reply) {
  Raid* raid = findRaid(request.msgbody().startmultibattlerqst(), world, reply);
  if (!raid) return;
  const Raid::Boss* boss = raid->find(request.msgbody().startmultibattlerqst().bossid());
  if (!boss || boss->life == 0 || raid->settled) return reply.refuse(kBossIsDead);
  Fighter foe = monsterAt(boss->monsterId);
  // The battle starts from the life the boss has left, so harm adds up over several battles and
  // with the others' blows.
  foe.unit.set_hp(boss->life);
  // Keeps the id and not the pointer, and looks the raid up again at the end. The others may
  // strike while the battle runs, so the harm is capped by the life left then.
  const auto ended = [id = boss->id](World& then, Reply&, const Outcome& outcome) {
    Raid& same = then.ofRole<Raid>();
    if (Raid::Boss* hit = same.find(id)) same.hurt(*hit, then.roles.playing, outcome.harm);
    // A single battle earns nothing; the awards come with settling.
    return Awards{};
  };
  beginBattle(world, reply, {.scenes = {{foe}}, .ended = ended, .mostRounds = 16, .attackBonus = raid->getBonus()});
}

void buyBuff(const CltMsg& request, World& world, Reply& reply) {
  Raid* raid = findRaid(request.msgbody().multibuffrqst(), world, reply);
  if (!raid) return;
  const uint32_t id = request.msgbody().multibuffrqst().buffid();
  const TableRow& buff = table("buff_External.pbd")[id];
  // The id is checked first, so that an unknown one adds no entry to buffs.
  if ((id != kCopperBuff && id != kGoldBuff) || raid->buffs[id] >= buff.number("maximum")) {
    return reply.refuse(kBuffAtItsMost);
  }
  if (!pay(world, reply, id == kCopperBuff ? ROLE_ATTR_COPPER : ROLE_ATTR_GOLD, buff.number("price"))) return;
  raid->buffs[id] += buff.number("step");
  MultiCopyBuffInfo& news = *reply.add(CS_MSG_MULTI_COPY_BUFF_INFO).mutable_copybuffinfo();
  news.set_totalbufvalue(raid->getBonus());
  news.set_xianlinvalue(raid->buffs[kCopperBuff]);
  news.set_yuanbaovalue(raid->buffs[kGoldBuff]);
}

void settle(const CltMsg& request, World& world, Reply& reply) {
  Raid* raid = findRaid(request.msgbody().multipaymentrqst(), world, reply);
  if (!raid) return;
  MultiCopyPayment& payment = *reply.add().mutable_multicopypayment();
  tellHarm(world, *raid, payment);
  uint32_t fallen = 0;
  for (const Raid::Boss& boss : raid->bosses) {
    auto& line = *payment.add_bossarray();
    line.set_bossid(boss.id);
    line.set_isdead(boss.life == 0);
    fallen += boss.life == 0;
  }
  payment.set_bosskillnum(fallen);
  // The figures are sent on each request, but the awards below are given only on the first. From
  // here on hurt takes nothing, so the result stands.
  if (std::exchange(raid->settled, true)) return;
  // With three bosses fallen this is 626000 + 1 + 3 = 626004; with none it is 626001.
  giveWhatFits(world, reply, awardsOfBundle(kBestBundle + 1 + fallen));
  const uint32_t own = raid->harm[world.roles.playing];
  // The player's own entry is among those compared, hence <=, and a tie for the most harm still
  // earns the extra bundle. Having done no harm never does.
  if (own > 0 && std::ranges::all_of(raid->harm, [own](auto& one) { return one.second <= own; })) {
    giveWhatFits(world, reply, awardsOfBundle(kBestBundle));
  }
  announce(world, reply, {Deed::kPlayedTeamCopy});
}

void leave(const CltMsg& request, World& world, Reply& reply) {
  if (!findRaid(request.msgbody().leavemulticopyrqst(), world, reply)) return;
  world.ofRole<Room>() = {};
  reply.add().mutable_leavemulticopyrsp()->set_roleid(world.roles.playing);
}

}  // namespace

void beginTeamCopy(World& world, Reply& reply) {
  const Room& room = world.ofRole<Room>();
  // Replacing the whole raid clears the harm, buffs, places and settled mark of an earlier one.
  Raid& raid = world.ofRole<Raid>() = {};
  uint32_t allLife = 0;
  for (size_t i = 0; i < raid.bosses.size(); ++i) {
    Raid::Boss& boss = raid.bosses[i];
    // The columns count from 1, the array from 0.
    boss.id = table("CopyList_manyp.pbd")[room.copyId].number("boss_id", i + 1);
    boss.monsterId = table("Copy_manyp_boss.pbd")[boss.id].number("monster_id");
    allLife += boss.life = table("Monster.cfg")[boss.monsterId].number("HP");
  }
  // Four bosses of 50000 life each give 200000 / 200 + 1 = 1001. The 1 keeps the blow above zero,
  // so that roll has a range to draw from.
  raid.blow = allLife / kBlowsForAll + 1;
  ++world.town.visit;  // the town's people stay behind
  for (Town::Other& other : world.town.others) other.step = 0;
  // Counted on entering, so leaving early uses up the turn as well.
  world.today().used.set_curmulticount(world.today().used.curmulticount() + 1);
  NoticeChangeScene& news = *reply.add(CS_MSG_NOTICE_CHANGE_SCENE).mutable_noticechangescene();
  news.set_roomtype(room.type);
  news.set_copyid(room.copyId);
  // The first blows fall after two turns, 5 seconds, and then come every 2.5.
  laterInRoom(world, reply, 2 * kTurn, letOthersStrike);
}

namespace handlers {

extern const Feature teamCopy = {
    .answers =
        {
            {CS_MSG_QURY_MULTI_INFO, query},
            {CS_MSG_START_MULTI_BATTLE, fight},
            {CS_MSG_BUY_MULTI_BUFF, buyBuff},
            {CS_MSG_MULTI_PAYMENT, settle},
            {CS_MSG_LEAVE_MULTI_COPY, leave},
        },
};

}  // namespace handlers
}  // namespace practice
