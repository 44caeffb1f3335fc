/*
 * Looks up items in the pack's tables and changes the bag and depot of the role that plays. A
 * `Packages` object copies both when it is made, then changes the live ones and notes which cells
 * it touched. `tell` sends those cells in one message; `undo` puts the copies back instead. Ending
 * with neither keeps the changes but leaves the game unaware of them, which is how `stock` works.
 * A cell's `cellindex` has to equal its place in the package, as the code uses one for the other.
 */
#include "practice/server/Items.h"
#include "practice/server/Player.h"

#include <algorithm>

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr uint32_t kUsualStack = 99;  // where the table names none

void empty(PackageCell& cell) {
  cell.set_itemnum(0);
  cell.clear_item();
}

bool holds(const PackageCell& cell, uint32_t propsCfgId) {
  return cell.itemnum() > 0 && cell.item().itemtype() == ITEM_TYPE_PROPS && cell.item().props().confid() == propsCfgId;
}

}  // namespace

const TableRow& rowOf(EItemType type, uint32_t cfgId) {
  return table(type == ITEM_TYPE_EQUIP ? "equip_attr_config.cfg" : "props_attr_config.cfg")[cfgId];
}

const TableRow& rowOf(const PackageCell& cell) {
  const ItemOverview& item = cell.item();
  return rowOf(item.itemtype(), item.itemtype() == ITEM_TYPE_EQUIP ? item.equip().confid() : item.props().confid());
}

const TableRow& gemRowOf(uint32_t propsCfgId) {
  return table("gem_attr_config.cfg")[rowOf(ITEM_TYPE_PROPS, propsCfgId).number("gemID")];
}

// The key packs three numbers into one: equip_level 20, level 3 and type 2 give 200032. A type
// above 9 or a level above 999 would run into the digits next to it.
const TableRow& improveRowOf(uint32_t equipCfgId, uint32_t level) {
  const TableRow& row = rowOf(ITEM_TYPE_EQUIP, equipCfgId);
  return table("equip_improve_attr_config.cfg")[row.number("equip_level") * 10000 + level * 10 + row.number("type")];
}

int slotOf(uint32_t equipCfgId) { return static_cast<int>(rowOf(ITEM_TYPE_EQUIP, equipCfgId).number("type")); }

void openCells(Package& package, uint32_t count) {
  for (auto i = static_cast<uint32_t>(package.size()); i < count; ++i) {
    package.emplace_back().set_cellindex(i);
    package.back().set_itemnum(0);
  }
}

void stock(World& world, EItemType type, uint32_t cfgId, uint32_t count) {
  Reply unheard;
  Packages(world, unheard).add(type, cfgId, count);
}

PackageCell* Packages::find(Package& package, uint32_t cell) {
  return cell < package.size() && package[cell].itemnum() > 0 ? &package[cell] : nullptr;
}

uint32_t Packages::findFree(const Package& package) const {
  const auto free = std::ranges::find(package, 0u, &PackageCell::itemnum);
  return free == package.end() ? kAnyCell : static_cast<uint32_t>(free - package.begin());
}

// Works on a copy of the bag, so that a lack of room halfway leaves the real one as it was; only
// the ids drawn from `nextId` stay used. With stacks of 99, adding 10 to a cell of 95 puts 4 there
// and 6 into a free cell. Equipment doesn't stack: each piece takes a cell and an id of its own.
bool Packages::add(EItemType type, uint32_t cfgId, uint32_t count) {
  const uint32_t pile = rowOf(type, cfgId).number("max_num_pile");
  const uint32_t largestStack = pile == 0 ? kUsualStack : pile;
  Package bag = things_.bag;
  std::set<uint32_t> changed;
  for (PackageCell& cell : bag) {
    if (type != ITEM_TYPE_PROPS || !holds(cell, cfgId)) continue;
    // The inner `min` keeps the subtraction from wrapping when a cell already holds more than a
    // full stack.
    const uint32_t more = std::min(count, largestStack - std::min(cell.itemnum(), largestStack));
    if (more == 0) continue;
    cell.set_itemnum(cell.itemnum() + more);
    changed.insert(cell.cellindex());
    count -= more;
  }
  while (count > 0) {
    const uint32_t free = findFree(bag);
    if (free == kAnyCell) return false;
    PackageCell& cell = bag[free];
    ItemOverview& item = *cell.mutable_item();
    item.set_itemtype(type);
    if (type == ITEM_TYPE_EQUIP) {
      cell.set_itemnum(1);
      item.mutable_equip()->set_confid(cfgId);
      item.mutable_equip()->set_instid(things_.nextId++);
      item.mutable_equip()->set_improvelevel(0);
      item.mutable_equip()->set_compoundpoint(0);
    } else {
      cell.set_itemnum(std::min(count, largestStack));
      item.mutable_props()->set_confid(cfgId);
      item.mutable_props()->set_instid(things_.nextId++);
    }
    changed.insert(free);
    count -= cell.itemnum();
  }
  things_.bag = std::move(bag);
  // Only now, since a failed call must not report cells that haven't changed.
  bag_.merge(changed);
  return true;
}

// The default `kAnyCell` lies outside the bag and so leads to the search for a free cell, as does
// a cell that is taken. The piece is copied whole, with the id it has.
bool Packages::add(const EquipDetail& equip, uint32_t cell) {
  const bool isFree = cell < things_.bag.size() && things_.bag[cell].itemnum() == 0;
  const uint32_t place = isFree ? cell : findFree(things_.bag);
  if (place == kAnyCell) return false;
  things_.bag[place].set_itemnum(1);
  things_.bag[place].mutable_item()->set_itemtype(ITEM_TYPE_EQUIP);
  *things_.bag[place].mutable_item()->mutable_equip() = equip;
  bag_.insert(place);
  return true;
}

bool Packages::take(Package& package, uint32_t cell, uint32_t count) {
  PackageCell* found = find(package, cell);
  if (!found || found->itemnum() < count) return false;
  found->set_itemnum(found->itemnum() - count);
  if (found->itemnum() == 0) empty(*found);
  markChanged(package, cell);
  return true;
}

uint64_t Packages::count(uint32_t propsCfgId) const {
  uint64_t there = 0;
  for (const PackageCell& cell : things_.bag) there += holds(cell, propsCfgId) ? cell.itemnum() : 0;
  return there;
}

// Checks the total first, so it takes all or nothing. Stacks of 5 and 99 with 8 to take give 5
// from the first and 3 from the second.
bool Packages::take(uint32_t propsCfgId, uint32_t count) {
  if (this->count(propsCfgId) < count) return false;
  for (const PackageCell& cell : things_.bag) {
    if (count == 0) break;
    if (!holds(cell, propsCfgId)) continue;
    const uint32_t some = std::min(count, cell.itemnum());
    count -= some;
    take(things_.bag, cell.cellindex(), some);
  }
  return true;
}

// The contents trade places but the numbers must not, so both cells get their own index back.
// Either may be empty; both have to exist.
void Packages::swap(Package& from, uint32_t cell, Package& to, uint32_t other) {
  std::swap(from[cell], to[other]);
  from[cell].set_cellindex(cell);
  to[other].set_cellindex(other);
  markChanged(from, cell);
  markChanged(to, other);
}

void Packages::undo() {
  things_.bag = bagBefore_;
  things_.depot = depotBefore_;
  bag_.clear();
  depot_.clear();
}

void Packages::tell(News kind) {
  if (bag_.empty() && depot_.empty()) return;
  CellsUpdateNotify& news = *reply_.add(CS_MSG_CELLS_UPDATE).mutable_cellsupdate();
  news.set_roleid(world_.roles.playing);
  news.set_putitemtopackagetype(kind == kGains ? PUT_TO_PACKAGE_TYPE_2 : PUT_TO_PACKAGE_TYPE_1);
  // The sets name a cell once, in rising order, however often it changed. What goes out is its
  // content at this moment.
  for (const uint32_t cell : bag_) *news.add_updatedbagcell() = things_.bag[cell];
  for (const uint32_t cell : depot_) *news.add_updateddepotcell() = things_.depot[cell];
  bag_.clear();
  depot_.clear();
}

bool payWithItems(World& world, Reply& reply, uint32_t propsCfgId, uint32_t count) {
  Packages packages(world, reply);
  if (packages.count(propsCfgId) < count) {
    // All in gold, not mixed: with 4 of 5 items in the bag, the role keeps the 4 and pays five
    // times the price.
    return pay(world, reply, ROLE_ATTR_GOLD, count * rowOf(ITEM_TYPE_PROPS, propsCfgId).number("gold"));
  }
  packages.take(propsCfgId, count);
  packages.tell(Packages::kNothingNew);
  return true;
}

}  // namespace practice
