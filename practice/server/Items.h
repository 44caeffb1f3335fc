#pragma once

#include <cstdint>
#include <set>

#include "practice/server/Server.h"
#include "practice/server/Tables.h"

// The things of the role that plays. Handlers change them through here, so that the game hears of it.
namespace practice {

constexpr uint32_t kAnyCell = UINT32_MAX;

using Package = std::vector<Quen::Msg::PackageCell>;

// What the pack's tables say of an item; an empty row when they don't know it.
const TableRow& rowOf(Quen::Msg::EItemType type, uint32_t cfgId);
const TableRow& rowOf(const Quen::Msg::PackageCell& cell);
const TableRow& gemRowOf(uint32_t propsCfgId);
const TableRow& improveRowOf(uint32_t equipCfgId, uint32_t level);
int slotOf(uint32_t equipCfgId);  // 1 to 6

void openCells(Package& package, uint32_t count);  // until it has so many

// Into the bag without a word to the game: for what a role has before it logs in.
void stock(World& world, Quen::Msg::EItemType type, uint32_t cfgId, uint32_t count);

// Takes so many of an item; when the bag has fewer, their price in gold. False when the role can't pay, as with `pay`.
bool payWithItems(World& world, Reply& reply, uint32_t propsCfgId, uint32_t count);

// Changes to bag and depot. What has changed goes to the game in one message with `tell`.
class Packages {
 public:
  Packages(World& world, Reply& reply)
      : world_(world), reply_(reply), things_(world.things()), bagBefore_(things_.bag), depotBefore_(things_.depot) {}

  Quen::Msg::PackageCell* find(Package& package, uint32_t cell);  // null when it is closed or empty
  // Into stacks that are there, then into empty cells. False, and nothing happens, when there is no room.
  bool add(Quen::Msg::EItemType type, uint32_t cfgId, uint32_t count);
  bool add(const Quen::Msg::EquipDetail& equip, uint32_t cell = kAnyCell);
  bool take(Package& package, uint32_t cell, uint32_t count);
  bool take(uint32_t propsCfgId, uint32_t count);   // from anywhere in the bag
  uint64_t count(uint32_t propsCfgId) const;        // in the bag
  uint32_t findFree(const Package& package) const;  // `kAnyCell` when there is none
  void swap(Package& from, uint32_t cell, Package& to, uint32_t other);
  void undo();                        // in place of `tell`: bag and depot are as they were
  enum News { kGains, kNothingNew };  // the game offers gained equipment for wearing
  void tell(News kind = kGains);

 private:
  void markChanged(const Package& package, uint32_t cell) { (&package == &things_.bag ? bag_ : depot_).insert(cell); }

  World& world_;
  Reply& reply_;
  Things& things_;
  Package bagBefore_, depotBefore_;
  std::set<uint32_t> bag_, depot_;  // changed cells
};

}  // namespace practice
