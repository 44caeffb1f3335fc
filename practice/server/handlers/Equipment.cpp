/*
 * Moves equipment between the bag and the slots of a role or pet, and improves, upgrades and sets
 * gems into pieces while they are worn. The handlers share a pattern: find the piece through
 * `Slot`, refuse what can't be done, move the things through `Packages`, change the piece, then
 * tell the game about both. Since `Slot` points straight into the world's `worn` map, a change to
 * the piece takes effect at once, so nothing may be changed before the last check that can refuse,
 * unless `Packages` can undo it.
 */
#include "practice/server/handlers/Equipment.h"

#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

enum Refusal {
  kNoSuchEquip = 0x4001,
  kWrongJob = 0x4002,
  kFullyImproved = 0x4003,
  kNotImprovedEnough = 0x4004,
  kWrongColor = 0xE001,
};

constexpr uint32_t kLevelForGems = 5;
constexpr uint32_t kLevelForUpgrade = 10;

// One slot of the role or a pet while a request changes it; `tell` lets the game know what has come of that.
class Slot {
 public:
  Slot(World& world, Reply& reply, uint64_t master, int type)
      : world_(world), reply_(reply), master_(master), type_(type) {}

  // Points into the map, so changes through it last; the pointer is void once `clear` has run.
  // Null when nothing is worn there.
  EquipDetail* find() {
    const auto piece = worn().find(type_);
    return piece == worn().end() ? nullptr : &piece->second;
  }
  void put(const EquipDetail& piece) { worn()[type_] = piece; }
  void clear() { worn().erase(type_); }

  // To be called after the change: values and news are both made from what the slot holds now. An
  // empty slot is told as number 0 without an item.
  void tell() {
    updateValues(world_, reply_);
    EquipUpdateNotify& news = *reply_.add(CS_MSG_EQUIP_UPDATE).mutable_equipupdate();
    news.set_masterid(master_);
    news.set_equiptype(static_cast<EEquipType>(type_));
    news.set_itemnum(find() ? 1 : 0);
    if (find()) *news.mutable_item() = *find();
  }

 private:
  std::map<int, EquipDetail>& worn() { return world_.things().worn[master_]; }

  World& world_;
  Reply& reply_;
  uint64_t master_;
  int type_;
};

// --- wearing

void takeOff(const CltMsg& request, World& world, Reply& reply) {
  const TakeOffEquipRqst& wish = request.msgbody().takeoffequip();
  Slot slot(world, reply, wish.masterid(), wish.equiptype());
  if (!slot.find()) return reply.refuse(kNoSuchEquip);
  Packages packages(world, reply);
  // Into the bag first, then out of the slot: with a full bag the piece stays worn.
  if (!packages.add(*slot.find(), wish.dstcellindex())) return reply.refuse(kBagIsFull);
  slot.clear();
  slot.tell();
  packages.tell(Packages::kNothingNew);
  reply.add().mutable_takeoffequip()->set_resultcode(0);
}

void allWorn(const CltMsg&, World& world, Reply& reply) {
  auto& list = *reply.add().mutable_roleandpetallequipinfo();
  for (const auto& [master, worn] : world.things().worn) {
    AllBodyEquipsQryRsp& one = *list.add_roleandpetallequipinfo();
    one.set_masterid(master);
    for (const auto& [slot, equip] : worn) *one.add_item() = equip;
  }
}

// --- making it better

void improve(const CltMsg& request, World& world, Reply& reply) {
  const ImproveEquipRqst& wish = request.msgbody().improveequip();
  Slot slot(world, reply, wish.masterid(), wish.equiptype());
  EquipDetail* piece = slot.find();
  if (!piece) return reply.refuse(kNoSuchEquip);
  // The level to be reached. A piece at 4 looks up the row for 5, and both a missing row and the
  // piece's own `improve_limit` end the climb.
  const uint32_t level = piece->improvelevel() + 1;
  const TableRow& step = improveRowOf(piece->confid(), level);
  if (!step || level > rowOf(ITEM_TYPE_EQUIP, piece->confid()).number("improve_limit"))
    return reply.refuse(kFullyImproved);
  Packages packages(world, reply);
  // Only counted here and taken after paying. So a lack of items costs no copper, a lack of copper
  // costs no items, and the later `take` finds what it needs.
  if (packages.count(step.number("item_cost")) < step.number("item_num")) return reply.refuse(kTooFewItems);
  if (!pay(world, reply, ROLE_ATTR_COPPER, step.number("money_cost"))) return;
  packages.take(step.number("item_cost"), step.number("item_num"));
  piece->set_improvelevel(level);
  packages.tell();
  slot.tell();
  reply.add().mutable_improveequip()->set_resultcode(0);
  announce(world, reply, {Deed::kStrengthened});
}

// From all stacks of the packages in which the request names one. False when they hold fewer.
bool takeNamed(Packages& packages, Things& things, const ItemCellIndexInfo& named, uint32_t cfgId, uint32_t count) {
  const auto holds = [cfgId](const PackageCell& cell) { return cell.item().props().confid() == cfgId; };
  const auto takeFrom = [&](Package& package, bool isNamed, uint32_t index) {
    // The named cell merely picks the package and must hold the wanted thing; an index out of
    // range or a cell with something else leaves that package alone.
    if (!isNamed || index >= package.size() || !holds(package[index])) return;
    for (const PackageCell& cell : package) {
      // If 10 are needed and the stacks hold 4 and 8, this takes 4, then 6; after that `count` is
      // 0 and the remaining cells are skipped.
      const uint32_t some = holds(cell) ? std::min(count, cell.itemnum()) : 0;
      if (some == 0) continue;
      count -= some;
      packages.take(package, cell.cellindex(), some);
    }
  };
  // The bag goes first, and the depot gives only what is still lacking.
  takeFrom(things.bag, named.has_bagcellindex(), named.bagcellindex());
  takeFrom(things.depot, named.has_depotcellindex(), named.depotcellindex());
  return count == 0;
}

// The better piece keeps the gems; its strengthening begins anew.
void upgrade(const CltMsg& request, World& world, Reply& reply) {
  constexpr int kMaterials = 4;
  const UpgradeEquipRqst& wish = request.msgbody().upgradeequip();
  Slot slot(world, reply, wish.masterid(), wish.equiptype());
  EquipDetail* piece = slot.find();
  if (!piece) return reply.refuse(kNoSuchEquip);
  const TableRow& row = rowOf(ITEM_TYPE_EQUIP, piece->confid());
  if (row.number("can_upgrade") != 1) return reply.refuse(kFullyImproved);
  if (piece->improvelevel() < kLevelForUpgrade) return reply.refuse(kNotImprovedEnough);
  if (wish.cellindexinfo_size() != kMaterials) return reply.refuse(kBadRequest);

  // Counts from 0 while the table counts from 1: `id_props` with n = 0 reads "id_props1_upgrade".
  const auto column = [&row](const char* name, int n) { return row.number(name + std::to_string(n + 1) + "_upgrade"); };
  Packages packages(world, reply);
  for (int n = 0; n < kMaterials; ++n) {
    const ItemCellIndexInfo& named = wish.cellindexinfo(n);
    if (takeNamed(packages, world.things(), named, column("id_props", n), column("num_props", n))) continue;
    // Materials before this one may already have been taken, in full or in part; undoing brings
    // them all back before the refusal.
    packages.undo();
    return reply.refuse(kTooFewItems);
  }
  // Turns the same piece into the better one by changing its id, so everything not set here
  // carries over. `row` still is the row of the old id.
  piece->set_confid(row.number("id_after_upgrade"));
  piece->set_improvelevel(0);
  packages.tell();
  slot.tell();
  reply.add().mutable_upgradeequip()->set_resultcode(0);
}

// --- gems. A piece lists its sockets in order; an empty one has the ids 0.

void setSocket(EquipDetail& piece, uint32_t socket, uint32_t propsCfgId) {
  const auto fill = [](GemDesc& gem, uint32_t cfgId) {
    gem.set_confid(rowOf(ITEM_TYPE_PROPS, cfgId).number("gemID"));
    gem.set_propid(cfgId);
    gem.set_exp(0);
    gem.set_instid(0);
  };
  while (static_cast<uint32_t>(piece.gem_size()) <= socket) fill(*piece.add_gem(), 0);
  fill(*piece.mutable_gem(static_cast<int>(socket)), propsCfgId);
}

// Gives 0 for an empty socket and also for one beyond the list, as the list grows only when a gem
// is set.
uint32_t gemIn(const EquipDetail& piece, uint32_t socket) {
  return socket < static_cast<uint32_t>(piece.gem_size()) ? piece.gem(static_cast<int>(socket)).propid() : 0;
}

void loadGem(const CltMsg& request, World& world, Reply& reply) {
  const LoadGemRqst& wish = request.msgbody().loadgem();
  Slot slot(world, reply, wish.masterid(), wish.equiptype());
  EquipDetail* piece = slot.find();
  if (!piece) return reply.refuse(kNoSuchEquip);
  if (piece->improvelevel() < kLevelForGems) return reply.refuse(kNotImprovedEnough);
  const TableRow& row = rowOf(ITEM_TYPE_EQUIP, piece->confid());
  // Sockets count from 0, so with `gem_num` 2 the indexes 0 and 1 are allowed. A filled socket
  // must be emptied first; nothing is replaced here.
  if (wish.holeindex() >= row.number("gem_num") || gemIn(*piece, wish.holeindex()) != 0) {
    return reply.refuse(kNotUsable);
  }
  Packages packages(world, reply);
  const PackageCell* cell = packages.find(world.things().bag, wish.cellindex());
  if (!cell) return reply.refuse(kNothingThere);
  // Copied before the gem is taken, because the cell may be empty afterwards.
  const uint32_t gem = cell->item().props().confid();
  // The colour columns count from 1: socket 0 compares with the first one.
  if (gemRowOf(gem).number("color") != row.number("gem_color", wish.holeindex() + 1)) return reply.refuse(kWrongColor);

  packages.take(world.things().bag, wish.cellindex(), 1);
  setSocket(*piece, wish.holeindex(), gem);
  packages.tell();
  slot.tell();
  reply.add().mutable_loadgem();
}

void unloadGem(const CltMsg& request, World& world, Reply& reply) {
  const UnloadGemRqst& wish = request.msgbody().unloadgem();
  Slot slot(world, reply, wish.masterid(), wish.equiptype());
  // No piece and no gem both come out as 0 and get the same refusal.
  const uint32_t gem = slot.find() ? gemIn(*slot.find(), wish.holeindex()) : 0;
  if (gem == 0) return reply.refuse(kNothingThere);
  Packages packages(world, reply);
  if (!packages.add(ITEM_TYPE_PROPS, gem, 1)) return reply.refuse(kBagIsFull);
  // The gem is already in the bag at this point, so that a full bag costs no gold; if paying fails
  // it has to come out again. `pay` sees to the refusal itself, as it does for the other callers.
  if (!pay(world, reply, ROLE_ATTR_GOLD, gemRowOf(gem).number("chaixie_cost"))) return packages.undo();
  setSocket(*slot.find(), wish.holeindex(), 0);
  packages.tell();
  slot.tell();
  reply.add().mutable_unloadgem();
}

void advance(World& world) {
  // Slots 1 to 6 get the pieces 20112, 20122 and so on up to 20162.
  for (uint32_t slot = 1; slot <= 6; ++slot) dress(world.things(), world.roles.playing, 20102 + slot * 10, slot);
}

}  // namespace

bool wear(World& world, Reply& reply, uint32_t cell, uint64_t masterId) {
  // A copy, since the cell is emptied below before the piece is put on.
  const EquipDetail piece = world.things().bag[cell].item().equip();
  const TableRow& row = rowOf(ITEM_TYPE_EQUIP, piece.confid());
  const RoleQryRsp* master = world.findOwnUnit(masterId);
  // A master that isn't one of the own units gets the same refusal as a wrong job.
  if (!master || row.number("occupation") != static_cast<uint32_t>(master->job())) return reply.deny(kWrongJob);
  if (master->level() < row.number("equip_level")) return reply.deny(kLevelTooLow);
  Slot slot(world, reply, masterId, slotOf(piece.confid()));
  Packages packages(world, reply);
  packages.take(world.things().bag, cell, 1);
  // The old piece goes into the cell that the new one has just left, so a full bag is no obstacle.
  // This has to happen before `put`, which overwrites the slot.
  if (slot.find()) packages.add(*slot.find(), cell);
  slot.put(piece);
  slot.tell();  // first: on the news of the bag the game looks for empty slots
  packages.tell(Packages::kNothingNew);
  return true;
}

extern const Feature equipment = {
    .answers =
        {
            {CS_MSG_TAKE_OFF_EQUIP, takeOff},
            {CS_MSG_ROLE_AND_PET_ALL_EQUIP, allWorn},
            {CS_MSG_IMPROVE_EQUIP, improve},
            {CS_MSG_UPGRADE_EQUIP, upgrade},
            {CS_MSG_LOAD_GEM, loadGem},
            {CS_MSG_UNLOAD_GEM, unloadGem},
        },
    .advanced = advance,
};

}  // namespace practice::handlers
