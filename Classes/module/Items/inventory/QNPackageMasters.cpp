// What the role and its pets wear, and what another player and its pets do.
#include <algorithm>
#include <utility>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/model/QNTextReader.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "pb/enum.xml.pb.h"

using namespace Quen::Msg;

namespace {

constexpr size_t kMostWearable = 16;

}  // namespace

// An empty slot counts as occupied; what tells it from a worn item is its config id.
QNPackageModel::Slots QNPackageModel::emptySlots() {
  Slots slots;
  for (size_t i = 0; i < slots.size(); ++i) {
    // Each slot gets a new object, since copying Slots shares the cells. The count of 1 lets an
    // empty slot pass find's check for occupied cells, and cellIndex is the slot number that
    // searches report.
    slots[i] = Cell::adopt(new GridItemData({.count = 1, .kind = ITEM_TYPE_EQUIP, .cellIndex = static_cast<int>(i)}));
  }
  return slots;
}

// --- the own

void QNPackageModel::setPetIdList() {
  // The role comes first, so index 0 is the role and the list is not empty even without pets.
  std::vector<uint64_t> ids = {hub().getRoleId()};
  if (const PetsMgr* pets = hub().getPetsMgr()) {
    for (const Quen::QNPetsConfig& pet : pets->getAllPetConfig()) ids.push_back(pet.id);
  }
  if (ids.size() > kMasters) ids.resize(kMasters);

  // Runs before masterIds_ is replaced: only those who were masters and no longer are lose their
  // slots. Entries that findWorn made for still unknown ids stay.
  for (const uint64_t id : masterIds_) {
    if (std::ranges::find(ids, id) == ids.end()) wornBy_.erase(id);
  }
  // Leaves existing slots as they are, and gives every master an entry, on which the wornBy_.at
  // calls rely.
  for (const uint64_t id : ids) wornBy_.try_emplace(id, emptySlots());
  masterIds_ = std::move(ids);
  currentMasterId_ = masterIds_.front();
}

const QNPackageModel::Slots* QNPackageModel::findMaster(uint64_t id) const {
  const bool isMaster = std::ranges::find(masterIds_, id) != masterIds_.end();
  return isMaster ? &wornBy_.at(id) : nullptr;
}

void QNPackageModel::resetCurrentArryData() {
  const Slots* worn = findMaster(currentMasterId_);
  // Copies references, so later changes to these slots show in worn_ too; choosing another master
  // needs a new call.
  if (!QNModel::breakIf(!worn)) worn_ = *worn;
}

uint32_t QNPackageModel::getJobOf(uint64_t masterId) const {
  if (!pets().getPetConfigById(masterId)) return roles().getU32RoleAtributeById(masterId, ROLE_JOB);
  return QNTextReader::toUInt(pets().getPetAttributeById(masterId, PET_OCCUPATION));
}

int32_t QNPackageModel::getCurrentEquipPositionById(uint32_t cfgId) const {
  // Counts down without letting the unsigned index wrap; if two slots hold the same id, the higher
  // one is returned.
  for (size_t slot = worn_.size(); slot-- > 0;) {
    if (worn_[slot]->cfgId == cfgId) return static_cast<int32_t>(slot);
  }
  return -1;
}

// Slot types start at 1 and slots at 0: type 1 is slot 0, and type 0 or less gives null.
GridItemData* QNPackageModel::getItemByMasterIDAndEquipType(uint64_t masterId, int slotType) const {
  const Slots* worn = findMaster(masterId);
  return worn && slotType >= 1 ? at(*worn, static_cast<size_t>(slotType - 1)) : nullptr;
}

uint32_t QNPackageModel::getItemCountByMasterId(uint64_t masterId) const {
  const Slots* worn = findMaster(masterId);
  if (!worn) return 0;
  const auto count = std::ranges::count_if(*worn, [](const Cell& cell) { return cell->uniqueId != 0; });
  return static_cast<uint32_t>(count);
}

bool QNPackageModel::canWear(const ItemInCell& item, uint32_t job, uint32_t level) const {
  const Row row = item.kind == ITEM_TYPE_EQUIP ? getItemDictById(ITEM_TYPE_EQUIP, item.cfgId) : nullptr;
  // The job must match exactly; a piece for level 40 suits level 40 and above.
  return row && row->getUInt("occupation") == job && row->getUInt("equip_level") <= level;
}

// Refills one shared list, so the returned reference changes with the next call. find resolves
// PACKAGE_WEARABLE through this list, which makes a call necessary beforehand.
const std::vector<uint64_t>& QNPackageModel::getEquipUniqueIdArray() {
  wearable_.clear();
  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  if (!roles) return wearable_;
  const uint32_t job = roles->getU32RoleAtributeById(currentMasterId_, ROLE_JOB);
  const uint32_t level = roles->getU32RoleAtributeById(currentMasterId_, ROLE_LEVEL);
  for (const Cell& cell : bag_) {
    if (wearable_.size() == kMostWearable) break;
    if (canWear(*cell, job, level)) wearable_.push_back(cell->uniqueId);
  }
  return wearable_;
}

bool QNPackageModel::getHighQualityEquip(int32_t& masterIndex, int32_t& slot) const {
  masterIndex = slot = -1;
  int32_t best = -1;
  for (size_t i = 0; i < masterIds_.size(); ++i) {
    for (const Cell& cell : wornBy_.at(masterIds_[i])) {
      const Row row = cell->uniqueId != 0 ? getItemDictById(ITEM_TYPE_EQUIP, cell->cfgId) : nullptr;
      // Strictly better only, so of equals the first found wins: qualities 3, 5, 5 give the second
      // piece. Starting from -1 lets quality 0 count.
      if (!row || row->getInt("quality") <= best) continue;
      best = row->getInt("quality");
      masterIndex = static_cast<int32_t>(i);
      slot = cell->cellIndex;
    }
  }
  return masterIndex >= 0;
}

bool QNPackageModel::getMinImproveLevEquip(int32_t& masterIndex, int32_t& slot) const {
  masterIndex = slot = -1;
  // Only a level below this is reported, so pieces at 99 or more don't count; with levels 4, 2, 2
  // the first 2 wins.
  uint32_t least = 99;
  for (size_t i = 0; i < masterIds_.size(); ++i) {
    if (isBenched(masterIds_[i])) continue;
    for (const Cell& cell : wornBy_.at(masterIds_[i])) {
      if (cell->cfgId == 0 || cell->uniqueId == 0 || cell->improveLevel >= least) continue;
      least = cell->improveLevel;
      masterIndex = static_cast<int32_t>(i);
      slot = cell->cellIndex;
    }
  }
  return masterIndex >= 0;
}

// --- another player

bool QNPackageModel::wear(Slots& slots, const EquipDetail& equip) const {
  const QNEQUIPType type = slotTypeOf(equip.confid());
  if (type == EQUIP_NONE) return false;
  slots[static_cast<size_t>(slotIndexOf(type))]->upadateById(1, slotIndexOf(type), ITEM_TYPE_EQUIP, equip);
  return true;
}

void QNPackageModel::initAllOtherPlayerEquipList() {
  otherShown_ = {};
  for (Slots& slots : otherMasters_) slots = emptySlots();
}

void QNPackageModel::setOtherRoleEquip(const OthPlyEquipsQryRsp& other) {
  initAllOtherPlayerEquipList();  // nothing of the player before
  for (const EquipDetail& equip : other.roleequip()) {
    // The first piece of no known slot type ends the list; those after it are not put on.
    if (!wear(otherMasters_[0], equip)) break;
  }
  getOtherPlayerEquipByIndex(0);
}

void QNPackageModel::setOtherPlayerEquipByIndex(uint32_t master, const OthPetEquipsQryRsp& other) {
  if (master >= kMasters) return;
  // Starts from empty slots, so a piece the other pet has since taken off doesn't linger.
  otherMasters_[master] = emptySlots();
  for (const EquipDetail& equip : other.petequip()) {
    if (!wear(otherMasters_[master], equip)) break;
  }
  getOtherPlayerEquipByIndex(master);
}

const QNPackageModel::Slots& QNPackageModel::getOtherPlayerEquipByIndex(uint32_t master) {
  // An index out of range leaves what was shown before.
  if (master < kMasters) otherShown_ = otherMasters_[master];
  return otherShown_;
}
