#include "module/Items/inventory/QNPackageModel.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNPbDictListController.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "pb/enum.xml.pb.h"

using namespace Quen::Msg;

namespace {

constexpr size_t kMostForSale = 8;
constexpr size_t kMostWearable = 16;
constexpr size_t kMostEggs = 9999;  // a cell may claim any number

GridItemData* at(const auto& cells, size_t n) { return n < cells.size() ? cells[n].get() : nullptr; }

bool fits(const GridItemData& cell, uint32_t mask) { return cell.count != 0 && (cell.tabMask & mask) == mask; }

}  // namespace

QNPackageModel::QNPackageModel()
    : propsTable_(QNPTController::create("xml/props_attr_config.cfg")),
      shopTable_(QNPbDictListController::createWithPdbAndHash("xml/shop_attr_config.pbd")),
      compoundPointTable_(QNPbDictListController::createWithPdbAndHash("xml/equip_compound_point_config.pbd")) {
  allCellsQry(PACKAGE_BAG);
  arrangePackage(PACKAGE_BAG);
  setPetIdList();
  resetCurrentArryData();
  initAllOtherPlayerEquipList();
}

QNPackageModel::~QNPackageModel() = default;

// An empty slot counts as occupied; what tells it from a worn item is its config id.
QNPackageModel::Slots QNPackageModel::emptySlots() {
  Slots slots;
  for (size_t i = 0; i < slots.size(); ++i) {
    slots[i] = Cell::adopt(new GridItemData({.count = 1, .kind = ITEM_TYPE_EQUIP, .cellIndex = static_cast<int>(i)}));
  }
  return slots;
}

// --- cells

template <class Match>
GridItemData* QNPackageModel::findOccupied(int packageType, Match match) const {
  const auto firstOf = [&match](const auto& cells) -> GridItemData* {
    for (const Cell& cell : cells) {
      if (cell && cell->count != 0 && match(*cell)) return cell.get();
    }
    return nullptr;
  };
  switch (packageType) {
    case PACKAGE_BAG:
    case PACKAGE_WEARABLE:
      return firstOf(bag_);
    case PACKAGE_DEPOT:
      return firstOf(depot_);
    case PACKAGE_WORN:
      return firstOf(worn_);
    case PACKAGE_OTHER_PLAYER:
      return firstOf(otherShown_);
    default:
      return nullptr;
  }
}

GridItemData* QNPackageModel::findByUniqueId(uint64_t uniqueId, int packageType) const {
  return findOccupied(packageType, [uniqueId](const GridItemData& cell) { return cell.uniqueId == uniqueId; });
}

// The cell at a grid's place n. A mask counts only the cells that fit it; `withRow` passes over what is being sold,
// which grids show as empty.
GridItemData* QNPackageModel::find(uint32_t n, int packageType, uint32_t mask, bool withRow) const {
  const auto shown = [&](GridItemData* cell) { return cell && !(withRow && isForSale(*cell)) ? cell : nullptr; };
  const auto occupied = [](GridItemData* cell) { return cell && cell->count != 0 ? cell : nullptr; };
  switch (packageType) {
    case PACKAGE_BAG:
      if (mask == 0) return shown(at(bag_, n));
      for (const Cell& cell : bag_) {
        if (fits(*cell, mask) && shown(cell.get()) && n-- == 0) return cell.get();
      }
      return nullptr;
    case PACKAGE_BAG_ITEMS:
      if (mask == 0) return n < occupied_.size() ? shown(at(bag_, static_cast<size_t>(occupied_[n]))) : nullptr;
      for (const int32_t index : occupied_) {
        GridItemData* cell = at(bag_, static_cast<size_t>(index));
        if (cell && fits(*cell, mask) && shown(cell) && n-- == 0) return cell;
      }
      return nullptr;
    case PACKAGE_DEPOT:
      return occupied(at(depot_, n));
    case PACKAGE_FAST_SALE:
      return at(fastSale_, n);
    case PACKAGE_WEARABLE:
      return n < wearable_.size() ? findByUniqueId(wearable_[n], PACKAGE_BAG) : nullptr;
    case PACKAGE_WORN:
      return occupied(at(worn_, n));
    case PACKAGE_COMPOUND:
      return at(compound_, n);
    case PACKAGE_OTHER_PLAYER:
      return occupied(at(otherShown_, n));
    default:
      return nullptr;
  }
}

GridItemData* QNPackageModel::getItemDataByIndexAndType(uint32_t n, int packageType, uint32_t mask) const {
  return find(n, packageType, mask, false);
}

QNPackageModel::Row QNPackageModel::getItemDictByIndexAndType(uint32_t n, int packageType, uint32_t mask) const {
  const GridItemData* cell =
      packageType == PACKAGE_COMPOUND_CHOICE ? at(compoundChoice_, n) : find(n, packageType, mask, true);
  return cell && cell->holdsItem() ? getItemDictById(cell->kind, cell->cfgId) : nullptr;
}

GridItemData* QNPackageModel::getItemDataByUniquedIdAndType(uint64_t uniqueId, int packageType) const {
  const bool isOwn = packageType == PACKAGE_BAG || packageType == PACKAGE_DEPOT || packageType == PACKAGE_WORN;
  return isOwn ? findByUniqueId(uniqueId, packageType) : nullptr;
}

GridItemData* QNPackageModel::getItemDataByIdAndType(uint32_t cfgId, int packageType) const {
  if (packageType != PACKAGE_BAG && packageType != PACKAGE_DEPOT && packageType != PACKAGE_WORN) return nullptr;
  return findOccupied(packageType, [cfgId](const GridItemData& cell) { return cell.cfgId == cfgId; });
}

uint32_t QNPackageModel::getItemNums(uint32_t cfgId) const {
  const GridItemData* cell = getItemDataByIdAndType(cfgId, PACKAGE_BAG);
  return cell ? cell->count : 0;
}

uint64_t QNPackageModel::getItemNumById(uint32_t cfgId) const {
  uint64_t sum = 0;
  for (const Cells* cells : {&bag_, &depot_}) {
    for (const Cell& cell : *cells) {
      if (cell->kind == ITEM_TYPE_PROPS && cell->cfgId == cfgId) sum += cell->count;
    }
  }
  return sum;
}

int32_t QNPackageModel::getItemIndexById(uint32_t cfgId, int packageType) const {
  if (packageType == PACKAGE_OTHER_PLAYER) return -1;
  const int32_t kind = packageType == PACKAGE_WORN ? ITEM_TYPE_EQUIP : ITEM_TYPE_PROPS;
  const GridItemData* cell =
      findOccupied(packageType, [=](const GridItemData& one) { return one.kind == kind && one.cfgId == cfgId; });
  return cell ? cell->cellIndex : -1;
}

uint64_t QNPackageModel::getIdByIndex(uint32_t n, int packageType) const {
  switch (packageType) {
    case PACKAGE_BAG:
    case PACKAGE_WEARABLE:
    case PACKAGE_WORN:
    case PACKAGE_OTHER_PLAYER: {
      const GridItemData* cell = find(n, packageType, 0, false);
      return cell && cell->count != 0 && cell->kind == ITEM_TYPE_EQUIP ? cell->uniqueId : 0;
    }
    default:
      return 0;
  }
}

uint32_t QNPackageModel::getImproveLevelByUid(int packageType, uint64_t uniqueId) const {
  const GridItemData* cell = findByUniqueId(uniqueId, packageType);
  return cell ? cell->improveLevel : 0;
}

void QNPackageModel::getGemIDsByUniquedId(uint64_t uniqueId, std::array<uint32_t, 3>& cfgIds,
                                          std::array<uint32_t, 3>& exp) const {
  const GridItemData* cell = findByUniqueId(uniqueId, PACKAGE_WORN);
  if (!cell) return;
  cfgIds = cell->gemCfgIds;
  exp = cell->gemExp;
}

bool QNPackageModel::qryHaveGemByIndex(uint32_t n, int packageType, uint32_t mask) const {
  const GridItemData* cell = getItemDataByIndexAndType(n, packageType, mask);
  if (QNModel::breakIf(!cell)) return false;
  const bool hasGem = cell->kind != ITEM_TYPE_PROPS && cell->hasGem();
  QNModel::writeToLogFile("qryGridItemHaveGem ret= %d", hasGem);
  return hasGem;
}

bool QNPackageModel::qryTypeHaveGemByIndex(const GridItemData& item, uint64_t masterId) const {
  if (item.kind == ITEM_TYPE_PROPS) return false;
  const GridItemData* worn = getItemByMasterIDAndEquipType(masterId, slotTypeOf(item.cfgId));
  if (QNModel::breakIf(!worn)) return false;
  const bool hasGem = worn->cfgId != 0 && worn->uniqueId != 0 && worn->hasGem();
  QNModel::writeToLogFile("qryTypeHaveGemByIndex ret= %d", hasGem);
  return hasGem;
}

uint32_t QNPackageModel::getPlayerAndOnlinePkg(int propsType) const {
  const GridItemData* cell = findOccupied(PACKAGE_BAG, [propsType](const GridItemData& one) {
    return one.kind == ITEM_TYPE_PROPS && one.cfgId != 0 && one.propsType == propsType;
  });
  return cell ? cell->cfgId : 0;
}

uint32_t QNPackageModel::getShowBagNum(uint32_t mask) const {
  if (mask == 0) return static_cast<uint32_t>(occupied_.size());
  return static_cast<uint32_t>(std::ranges::count_if(bag_, [mask](const Cell& cell) { return fits(*cell, mask); }));
}

int32_t QNPackageModel::getIndexByBagDataIndex(int32_t cell) const {
  const auto found = std::ranges::find(occupied_, cell);
  return found == occupied_.end() ? -1 : static_cast<int32_t>(found - occupied_.begin());
}

bool QNPackageModel::bagIsFull(uint32_t n) const {
  // A bag with fewer than n cells never counts as full.
  return n <= bag_.size() && occupied_.size() >= bag_.size() - n;
}

uint32_t QNPackageModel::getItemCellsNums(int packageType) const {
  switch (packageType) {
    case PACKAGE_BAG:
      return static_cast<uint32_t>(bag_.size());
    case PACKAGE_DEPOT:
      return static_cast<uint32_t>(depot_.size());
    case PACKAGE_NPC_SHOP:
    case PACKAGE_FAST_SALE:
    case PACKAGE_COMPOUND_CHOICE:
      return 8;
    case PACKAGE_MYSTERY_SHOP:
    case PACKAGE_WORN:
    case PACKAGE_OTHER_PLAYER:
      return 6;
    case PACKAGE_WEARABLE:
      return 72;
    case PACKAGE_COMPOUND:
      return 4;
    default:
      return 0;
  }
}

// --- masters

void QNPackageModel::setPetIdList() {
  std::vector<uint64_t> ids = {hub().getRoleId()};
  if (const PetsMgr* pets = hub().getPetsMgr()) {
    for (const Quen::QNPetsConfig& pet : pets->getAllPetConfig()) ids.push_back(pet.id);
  }
  if (ids.size() > kMasters) ids.resize(kMasters);

  for (const uint64_t id : masterIds_) {
    if (std::ranges::find(ids, id) == ids.end()) wornBy_.erase(id);
  }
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
  if (!QNModel::breakIf(!worn)) worn_ = *worn;
}

uint32_t QNPackageModel::getJobOf(uint64_t masterId) const {
  if (!pets().getPetConfigById(masterId)) return roles().getU32RoleAtributeById(masterId, ROLE_JOB);
  return QNTextReader::toUInt(pets().getPetAttributeById(masterId, PET_OCCUPATION));
}

int32_t QNPackageModel::getCurrentEquipPositionById(uint32_t cfgId) const {
  for (size_t slot = worn_.size(); slot-- > 0;) {
    if (worn_[slot]->cfgId == cfgId) return static_cast<int32_t>(slot);
  }
  return -1;
}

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
  return row && row->getUInt("occupation") == job && row->getUInt("equip_level") <= level;
}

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
    if (!wear(otherMasters_[0], equip)) break;
  }
  getOtherPlayerEquipByIndex(0);
  if (QNMainScene* scene = QNMainScene::get()) scene->openOtherPlayerDetailInfo();
}

void QNPackageModel::setOtherPlayerEquipByIndex(uint32_t master, const OthPetEquipsQryRsp& other) {
  if (master >= kMasters) return;
  otherMasters_[master] = emptySlots();
  for (const EquipDetail& equip : other.petequip()) {
    if (!wear(otherMasters_[master], equip)) break;
  }
  getOtherPlayerEquipByIndex(master);
}

const QNPackageModel::Slots& QNPackageModel::getOtherPlayerEquipByIndex(uint32_t master) {
  if (master < kMasters) otherShown_ = otherMasters_[master];
  return otherShown_;
}

// --- selling

bool QNPackageModel::isForSale(const GridItemData& cell) const {
  return std::ranges::any_of(fastSale_, [&cell](const Cell& one) { return one->cellIndex == cell.cellIndex; });
}

bool QNPackageModel::setFastSaleData(uint32_t cell) {
  GridItemData* item = at(bag_, cell);
  if (!item || fastSale_.size() >= kMostForSale || isForSale(*item)) return false;
  fastSale_.emplace_back(item);
  return true;
}

bool QNPackageModel::isInFastSaleData(uint32_t cell) const { return getFastSaleDataByIndex(cell) != nullptr; }

GridItemData* QNPackageModel::getFastSaleDataByIndex(uint32_t cell) const {
  GridItemData* item = at(bag_, cell);
  return item && isForSale(*item) ? item : nullptr;
}

void QNPackageModel::removeFastSaleDataByIndex(uint32_t cell) {
  std::erase_if(fastSale_, [cell](const Cell& one) { return one->cellIndex == static_cast<int32_t>(cell); });
}

void QNPackageModel::getFastSaleMoneyAndNum(uint64_t& num, uint64_t& money) const {
  for (const Cell& cell : fastSale_) {
    const Row row = cell->cfgId != 0 ? getItemDictById(cell->kind, cell->cfgId) : nullptr;
    if (!row) continue;
    num += cell->count;
    money += uint64_t{row->getUInt("sell_price")} * cell->count;
  }
}

// --- smelting

bool QNPackageModel::checkIsInSmeltDataByIndex(const GridItemData* item, uint32_t& count) const {
  count = 0;
  for (const Cell& cell : smelt_) {
    if (!item || cell->cfgId != item->cfgId || cell->uniqueId != item->uniqueId) continue;
    count = cell->count;
    return true;
  }
  return false;
}

bool QNPackageModel::addItemDataToSmeltData(const GridItemData& item, uint32_t& count) {
  for (const Cell& cell : smelt_) {
    if (cell->cfgId == 0 || cell->cfgId != item.cfgId || cell->uniqueId != item.uniqueId) continue;
    const bool hasMore = cell->count < item.count;
    if (hasMore) ++cell->count;
    count = cell->count;
    if (hasMore) QNModel::writeToLogFile("addItemDataToSmeltData found  and  num = %d", static_cast<int>(count));
    return hasMore;
  }
  smelt_.push_back(Cell::adopt(new GridItemData(static_cast<const ItemInCell&>(item))));
  smelt_.back()->count = count = 1;
  QNModel::writeToLogFile("addItemDataToSmeltData not found  and  num = %d", 1);
  return true;
}

uint64_t QNPackageModel::getSmeltPoints() const {
  uint64_t points = 0;
  for (const Cell& cell : smelt_) {
    const Row row = getItemDictById(cell->kind, cell->cfgId);
    if (row) points += uint64_t{row->getUInt("drop_point")} * cell->count;
  }
  return points;
}

// --- pet eggs

void QNPackageModel::resetOptimizeEgg() {
  eggs_.clear();
  chosenEggs_.clear();
  for (const Cell& cell : bag_) {
    if (cell->kind != ITEM_TYPE_PROPS || cell->propsType != PROPS_PET_EGG || cell->cfgId == 0) continue;
    eggs_.insert(eggs_.end(), std::min<size_t>(cell->count, kMostEggs - eggs_.size()), cell);
  }
}

const QNPackageModel::Cells& QNPackageModel::usePetEgg(uint64_t cfgId) {
  const auto egg = std::ranges::find_if(eggs_, [cfgId](const Cell& cell) { return cell->cfgId == cfgId; });
  if (egg != eggs_.end()) {
    chosenEggs_.push_back(*egg);
    eggs_.erase(egg);
  }
  return chosenEggs_;
}

void QNPackageModel::selectPetEgg(uint32_t i, int mode) {
  const size_t place = mode == 0 ? i : 0;
  if (place >= eggs_.size()) return;
  chosenEggs_.push_back(eggs_[place]);
  eggs_.erase(eggs_.begin() + static_cast<ptrdiff_t>(place));
}

size_t QNPackageModel::getEegCount(uint32_t cfgId) {
  std::ranges::copy_if(eggs_, std::back_inserter(chosenEggs_),
                       [cfgId](const Cell& cell) { return cell->cfgId == cfgId; });
  return chosenEggs_.size();
}

// --- the mystery shop's goods

GridItemData* QNPackageModel::getMysteryItemData(uint32_t i) const { return at(mystery_, i); }

uint32_t QNPackageModel::getMysteryItemId(uint32_t i) const {
  const GridItemData* goods = getMysteryItemData(i);
  return goods ? goods->cfgId : 0;
}

uint32_t QNPackageModel::getMysteryItemNumId(uint32_t i) const {
  const GridItemData* goods = getMysteryItemData(i);
  return goods ? goods->count : 0;
}
