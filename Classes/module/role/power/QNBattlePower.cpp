/*
 * Works out battle power by gathering attributes into an array of sums and weighing them in
 * getPower(). For equipment the basic values, the strengthened ones and the gems are added one
 * after the other, each by its own method, and all find their slot through getAttfromAttValue().
 * For roles and pets the attributes come from the property manager, or the finished power is read
 * from there. Nothing is stored here between calls; a row or manager that isn't there adds
 * nothing.
 */
#include "module/role/power/QNBattlePower.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/role/data/QNRolePropertyMgr.h"

namespace {

struct Weight {
  int attribute;
  int hundredths;
};
// The position in this table is the slot in QN_ATTRIBUTE, so both must have the same length and
// every sum relies on this order. 62 stands for a weight of 0.62. Attributes with weight 0 are
// still summed but add no power.
constexpr Weight weights[] = {
    {ROLE_HP_MAX, 62}, {ROLE_DEX, 170}, {ROLE_PATK, 182}, {ROLE_PDEF, 91}, {ROLE_MATK, 182}, {ROLE_MDEF, 91},
    {ROLE_HIT, 61},    {ROLE_DOD, 122}, {ROLE_CRI, 61},   {ROLE_TOU, 61},  {ROLE_BLK, 61},   {ROLE_PNT, 61},
    {ROLE_DSR, 61},    {ROLE_MDSR, 61}, {ROLE_STR, 0},    {ROLE_STA, 0},   {ROLE_SPI, 0},    {ROLE_CRG, 128},
};
static_assert(std::size(weights) == std::tuple_size_v<QN_ATTRIBUTE>);

constexpr uint32_t kMostAttributes = std::size(weights);  // of one piece, whatever its row says

// An attribute that isn't in the table gives 18, one past the last slot, so callers must compare
// it with the size before using it.
size_t slotOf(int attribute) { return std::ranges::find(weights, attribute, &Weight::attribute) - weights; }

// Halves go up, also below zero: 2.5 becomes 3 and -2.5 becomes -2, where std::round would give
// -3.
int64_t rounded(double value) { return static_cast<int64_t>(std::floor(value + 0.5)); }

// `next` counts only for the piece as it is. After composing, the row is that of `cfgId` for
// kAfterComposingInto, while kAfterComposing takes the row of the worn piece itself and finds
// nothing if it isn't worn.
QNPackageModel::Row findImprovement(uint32_t cfgId, uint64_t instId, bool next, int mode) {
  if (mode == QNBattlePower::kAsItIs) return items().getImproveDictByUniquedId(PACKAGE_WORN, instId, next);
  if (mode != QNBattlePower::kAfterComposing) return items().getImproveDictAfterCompose(PACKAGE_WORN, instId, cfgId);
  const GridItemData* piece = items().getItemDataByUniquedIdAndType(instId, PACKAGE_WORN);
  return piece ? items().getImproveDictAfterCompose(PACKAGE_WORN, instId, piece->cfgId) : nullptr;
}

std::vector<uint64_t> getFormation() {
  std::vector<uint64_t> ids;
  if (const LineUpMgr* lineUp = hub().getLineupMgr()) {
    for (const Quen::QNRoleFormation& unit : lineUp->getRolesOnFormation()) ids.push_back(unit.id);
  }
  return ids;
}

}  // namespace

// --- the formula

float QNBattlePower::getAttFactor(size_t slot) {
  return slot < std::size(weights) ? static_cast<float>(weights[slot].hundredths) / 100 : 0;
}

void QNBattlePower::getAttfromAttValue(int64_t value, int attribute, QN_ATTRIBUTE& sums) {
  if (const size_t slot = slotOf(attribute); slot < sums.size()) sums[slot] += value;
}

// Each product is a float and is rounded by itself, as the server does it.
int64_t QNBattlePower::getPower(const QN_ATTRIBUTE& sums) {
  int64_t power = 0;
  for (size_t slot = 0; slot < sums.size(); ++slot) {
    // One point each of ROLE_HP_MAX and ROLE_HIT gives 0.62 and 0.61, rounded to 1 + 1 = 2;
    // rounding their sum of 1.23 would give 1.
    power += rounded(static_cast<double>(static_cast<float>(sums[slot]) * getAttFactor(slot)));
  }
  return power;
}

// --- equipment

void QNBattlePower::getBasicValue(uint32_t cfgId, QN_ATTRIBUTE& sums) {
  const QNPackageModel::Row row = cfgId ? items().getItemDictById(Quen::Msg::ITEM_TYPE_EQUIP, cfgId) : nullptr;
  if (!row) return;
  for (const std::string n : {"1", "2", "3"}) {
    getAttfromAttValue(row->getInt("value_unimprovable_attr" + n), row->getInt("type_unimprovable_attr" + n), sums);
  }
}

void QNBattlePower::getStrengthenValue(uint32_t cfgId, uint64_t instId, bool next, QN_ATTRIBUTE& sums, int mode) {
  if (cfgId == 0 || instId == 0) return;
  const QNPackageModel::Row row = items().getItemDictById(Quen::Msg::ITEM_TYPE_EQUIP, cfgId);
  if (!row) return;
  const QNPackageModel::Row improvement = findImprovement(cfgId, instId, next, mode);
  // The value is in ten-thousandths: 1500 gives a factor of 1.15 and turns an attribute of 200
  // into 230. Without an improvement the factor is 1, so the improvable attributes still count
  // with their plain values.
  const double factor = (improvement ? improvement->getInt("improve_value") : 0) / 10000.0 + 1;
  for (uint32_t i = 1; i <= std::min(row->getUInt("num_improvable_attr"), kMostAttributes); ++i) {
    const std::string n = std::to_string(i);
    getAttfromAttValue(rounded(row->getInt("value_improvable_attr" + n) * factor),
                       row->getInt("type_improvable_attr" + n), sums);
  }
}

void QNBattlePower::getStoneValue(uint64_t instId, QN_ATTRIBUTE& sums) {
  if (instId == 0) return;
  std::array<uint32_t, 3> gems{}, experience{};
  items().getGemIDsByUniquedId(instId, gems, experience);
  // A 0 is a place without a gem and is passed over.
  for (const uint32_t gem : gems) {
    const QNPackageModel::Row row = gem ? items().getGemDictByCfgID(gem) : nullptr;
    if (row) getAttfromAttValue(row->getInt("value_buff_attr1"), row->getInt("type_buff_attr1"), sums);
  }
}

// The basic values are left out, because strengthening and composing change only the rest;
// getEquipAttribute() adds them itself.
void QNBattlePower::getComposeEquipAttribute(uint32_t cfgId, uint64_t instId, bool next, QN_ATTRIBUTE& sums, int mode) {
  getStrengthenValue(cfgId, instId, next, sums, mode);
  getStoneValue(instId, sums);
}

QN_ATTRIBUTE QNBattlePower::getEquipAttribute(uint32_t cfgId, uint64_t instId, bool next) {
  QN_ATTRIBUTE sums{};
  getBasicValue(cfgId, sums);
  getComposeEquipAttribute(cfgId, instId, next, sums, kAsItIs);
  return sums;
}

int64_t QNBattlePower::getEBattlePowerfromEAttribute(uint32_t cfgId, uint64_t instId) {
  return getPower(getEquipAttribute(cfgId, instId, false));
}

// `base` is a copy, so a caller can try several modes on the same sums. It should hold whatever is
// to count besides strengthening and gems.
int64_t QNBattlePower::getNextComposeEBPower(uint32_t cfgId, uint64_t instId, QN_ATTRIBUTE base, int mode) {
  getComposeEquipAttribute(cfgId, instId, false, base, mode);
  return getPower(base);
}

// --- roles and pets

void QNBattlePower::getRoleAttribute(uint64_t roleId, QN_ATTRIBUTE& sums) {
  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  for (size_t slot = 0; roles && slot < sums.size(); ++slot) {
    sums[slot] += roles->getU32RoleAtributeById(roleId, static_cast<EROLEATTRIBUTE>(weights[slot].attribute));
  }
}

// The role's attributes are added to the extra ones before weighing, so each slot is rounded once,
// as a whole. The caller's array stays unchanged.
int64_t QNBattlePower::getTotalBattlePower(uint64_t roleId, QN_ATTRIBUTE extra) {
  getRoleAttribute(roleId, extra);
  return getPower(extra);
}

QNBattlePower::ServerPower QNBattlePower::getTotalBPowerByServer(bool ownOnly) {
  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  if (!roles) return {};
  const auto powerOf = [roles](uint64_t id) -> int64_t { return roles->getU32RoleAtributeById(id, ROLE_POWER); };
  ServerPower power{.own = powerOf(roles->getCurrentInstanceId())};
  // The total stays 0 and hasFormation false here, so only `own` means something to such a caller.
  if (ownOnly) return power;
  const std::vector<uint64_t> formation = getFormation();
  power.hasFormation = !formation.empty();
  // Without a formation both numbers are the role's power, and the loop below adds nothing to it.
  // Otherwise the total is the sum of the members alone: 300 and 200 give 500, whatever `own` is.
  if (formation.empty()) power.total = power.own = powerOf(hub().getRoleId());
  for (const uint64_t id : formation) power.total += powerOf(id);
  return power;
}
