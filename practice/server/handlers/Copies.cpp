#include <algorithm>
#include <optional>
#include <set>

#include "practice/server/Feature.h"
#include "practice/server/Fight.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kNotOpen = ERROR_BATTLE_2001;
constexpr int kNoResetLeft = ERROR_BATTLE_2004;
constexpr int kNotWonYet = ERROR_MOP_D002;
constexpr uint32_t kNormal = 1;  // the column "CopyType"
constexpr uint32_t kElite = 2;
constexpr int32_t kEliteList = 101;  // all of them

struct EliteCopies {
  std::set<uint32_t> won;  // since the last reset
};

// A run of sweeps that goes by the clock. What is due is done whenever the game asks.
struct OfflineRun {
  uint32_t copyId = 0;  // 0: none
  int64_t began = 0;    // in milliseconds
  std::vector<MopOneRecord> records;
  size_t told = 0;
};

const TableRow& rowOf(int32_t copyId) { return table("CommCopy.cfg")[static_cast<uint32_t>(copyId)]; }

bool isOpen(World& world, const TableRow& copy) {
  return copy && world.role().maxcopyid() >= copy.number("PreID") && !world.ofRole<EliteCopies>().won.contains(copy.id);
}

bool isWon(World& world, const TableRow& copy) {
  return copy.number("CopyType") == kNormal && world.role().maxcopyid() >= copy.id;
}

Awards awardsOf(const TableRow& copy) {
  Awards awards = awardsOfList(copy.number("DropID1"));
  awards.push_back({Award::kExperience, 0, copy.number("Exp")});
  awards.push_back({Award::kCopper, 0, copy.number("money")});
  awards.push_back({Award::kYueli, 0, copy.number("WinYueli")});
  return awards;
}

// --- fighting

Awards pass(World& world, Reply& reply, const TableRow& copy) {
  if (copy.number("CopyType") == kElite) world.ofRole<EliteCopies>().won.insert(copy.id);
  if (copy.number("CopyType") == kNormal && !isWon(world, copy)) {
    gain(world, reply, ROLE_ATTR_MAX_COPY_ID, copy.id - world.role().maxcopyid());
  }
  announce(world, reply, {Deed::kPassedCopy, copy.id});
  return awardsOf(copy);
}

void enter(const CltMsg& request, World& world, Reply& reply) {
  const TableRow& copy = rowOf(request.msgbody().battleid().battleid());
  if (!isOpen(world, copy)) return reply.refuse(kNotOpen);
  if (!pay(world, reply, ROLE_ATTR_TILI, copy.number("use_tili"))) return;
  const auto ended = [&copy](World& then, Reply& later, const Outcome& outcome) {
    return outcome.won ? pass(then, later, copy) : Awards{};
  };
  beginBattle(world, reply, {.scenes = partiesOfCopy(copy.id), .ended = ended});
}

// --- elite copies

void listElite(const CltMsg& request, World& world, Reply& reply) {
  if (request.msgbody().highcopylist().copylistid() != kEliteList) return reply.refuse(kNotOpen);
  CanMopBatListRsp& answer = *reply.add().mutable_canmopbatlist();
  answer.set_copylistid(kEliteList);
  for (const TableRow& copy : table("CommCopy.cfg")) {
    if (copy.number("CopyType") == kElite && isOpen(world, copy)) answer.add_battleid(static_cast<int32_t>(copy.id));
  }
}

void resetElite(const CltMsg& request, World& world, Reply& reply) {
  if (request.msgbody().resethighcopylist().copylistid() != kEliteList) return reply.refuse(kNotOpen);
  RoleUseCountInfoRsp& used = world.today().used;
  if (!hasTimesLeft(world, CD_BUY_HIGH_COPY_RESET, used.highcopyresetcount())) return reply.refuse(kNoResetLeft);
  used.set_highcopyresetcount(used.highcopyresetcount() + 1);
  world.ofRole<EliteCopies>().won.clear();
  reply.add();
}

// --- sweeping

// Pays like the battle. Nothing when the bag has no room.
std::optional<MopOneRecord> sweepOnce(World& world, Reply& reply, const TableRow& copy, size_t number) {
  const Awards awards = awardsOf(copy);
  if (!tryToGive(world, reply, awards)) return std::nullopt;
  for (const Party& party : partiesOfCopy(copy.id)) {
    for (const Fighter& monster : party) announce(world, reply, {Deed::kBeatMonster, monster.unit.cfgid()});
  }
  announce(world, reply, {Deed::kPassedCopy, copy.id});

  const Spoils spoils = sortOut(awards);
  MopOneRecord record;
  record.set_battleid(static_cast<int32_t>(copy.id));
  record.set_count(static_cast<int32_t>(number));
  record.set_exp(spoils.experience);
  record.set_gold(spoils.copper);
  record.set_yueli(spoils.yueli);
  record.set_moptype(MOP_TYPE_1);
  *record.mutable_awarditems() = spoils.others;
  return record;
}

void sweep(const CltMsg& request, World& world, Reply& reply) {
  const TableRow& copy = rowOf(request.msgbody().startmop().battleid());
  const int32_t times = request.msgbody().startmop().count();
  const int64_t stamina = copy.number("use_tili");
  if (!isWon(world, copy) || times <= 0) return reply.refuse(kNotWonYet);
  if (world.role().tili() < times * stamina) return reply.refuse(kTooTired);
  MopRecords records;
  for (int32_t number = 1; number <= times; ++number) {
    const auto record = sweepOnce(world, reply, copy, static_cast<size_t>(number));
    if (!record) break;
    gain(world, reply, ROLE_ATTR_TILI, -stamina);
    *records.add_mopuprecord() = *record;
  }
  if (records.mopuprecord().empty()) return reply.refuse(kBagIsFull);
  records.set_utime(static_cast<uint32_t>(world.now()));
  records.set_ufinishcount(static_cast<uint32_t>(records.mopuprecord_size()));
  *reply.add().mutable_moprecordinfo() = records;
}

// It costs no stamina.
void startOffline(const CltMsg& request, World& world, Reply& reply) {
  const TableRow& copy = rowOf(request.msgbody().startofflinemoprqst().battleid());
  if (!isWon(world, copy)) return reply.refuse(kNotWonYet);
  world.ofRole<OfflineRun>() = {copy.id, world.milliseconds, {}, 0};
  reply.add().mutable_startofflinemoprsp()->set_battleid(static_cast<int32_t>(copy.id));
}

// Does the sweeps that are due; false when the bag is full.
bool catchUp(World& world, Reply& reply, OfflineRun& run) {
  const int64_t due = std::min<int64_t>((world.milliseconds - run.began) / 1000 / globalParam("one_mop_time"),
                                        globalParam("max_mop_count"));
  while (run.copyId && std::ssize(run.records) < due) {
    const auto record = sweepOnce(world, reply, table("CommCopy.cfg")[run.copyId], run.records.size() + 1);
    if (!record) return false;
    run.records.push_back(*record);
  }
  return true;
}

// A poll gets the new records, the query of a login all of them. A run is forgotten once its end has been told.
void tellOffline(const CltMsg& request, World& world, Reply& reply) {
  OfflineRun& run = world.ofRole<OfflineRun>();
  const bool hadRoom = catchUp(world, reply, run);
  OfflineMopInfoRsp& answer = *reply.add().mutable_offlinemopinforsp();
  if (!run.copyId) return;
  if (request.msgbody().offlinemopinforqst().isloginqry()) run.told = 0;
  for (; run.told < run.records.size(); ++run.told) *answer.add_mopresult() = run.records[run.told];

  const int64_t whole = int64_t{globalParam("one_mop_time")} * globalParam("max_mop_count");
  const int64_t left = hadRoom ? std::max<int64_t>(0, whole - (world.milliseconds - run.began) / 1000) : 0;
  answer.set_moplefttime(static_cast<uint32_t>(left));
  answer.set_isbagfull(!hadRoom);
  if (left == 0) run = {};
}

void stopOffline(const CltMsg&, World& world, Reply& reply) {
  catchUp(world, reply, world.ofRole<OfflineRun>());
  world.ofRole<OfflineRun>() = {};
  reply.add().mutable_stopofflinemoprsp()->set_stopresult(0);
}

void advance(World& world) { world.role().set_maxcopyid(12006001); }

void beginDay(World& world, Reply&) { world.ofRole<EliteCopies>() = {}; }

}  // namespace

extern const Feature copies = {
    .answers =
        {
            {CS_MSG_BATTLE_START, enter},
            {CS_MSG_CAN_MOP_BAT_LIST, listElite},
            {CS_MSG_HIGH_COPY_RESET, resetElite},
            {CS_MSG_START_MOP, sweep},
            {CS_MSG_START_OFFLINE_MOP, startOffline},
            {CS_MSG_OFFLINE_MOP_INFO, tellOffline},
            {CS_MSG_STOP_OFFLINE_MOP, stopOffline},
        },
    .newDay = beginDay,
    .advanced = advance,
};

}  // namespace practice::handlers
