/*
 * Sets up the package model and answers questions about what lies in the bag, the depot, the worn
 * slots and the grids built from them. Lookups by place go through find, which turns a grid place
 * into a cell; lookups by content mostly go through findOccupied, which returns the first
 * non-empty cell that matches. Callers get pointers to the cells themselves, so they see later
 * changes, but only while the package keeps that cell. The grids of bag items and wearable pieces
 * hold just indexes or ids and are resolved against the bag at each lookup.
 */
#include "module/Items/inventory/QNPackageModel.h"

#include <algorithm>

#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNPbDictListController.h"
#include "pb/enum.xml.pb.h"
#include "pb/msg.pb.h"

using namespace Quen::Msg;

namespace {

// Every bit of the mask must be set: a tabMask of 6 fits masks 2, 4 and 6 but not 1 or 3. A mask
// of 0 fits every non-empty cell.
bool fits(const GridItemData& cell, uint32_t mask) { return cell.count != 0 && (cell.tabMask & mask) == mask; }

}  // namespace

QNPackageModel::QNPackageModel()
    : propsTable_(QNPTController::create("xml/props_attr_config.cfg")),
      shopTable_(QNPbDictListController::createWithPdbAndHash("xml/shop_attr_config.pbd")),
      compoundPointTable_(QNPbDictListController::createWithPdbAndHash("xml/equip_compound_point_config.pbd")) {
  // When one of these requests is refused, its pieces stay, so all departures noted for it are
  // forgotten.
  for (const int request : {CS_MSG_USE_ITEM, CS_MSG_SELL_PACKAGE_ITEMS, CS_MSG_SMELT}) {
    const auto stays = [this, request](engine::Ref*) {  // which piece it was about isn't told
      std::erase_if(departures_, [request](const Departure& one) { return one.msgId == request; });
    };
    engine::notifications::observe(news::kRefused + std::to_string(request), {this, stays});
  }
  allCellsQry(PACKAGE_BAG);
  arrangePackage(PACKAGE_BAG);
  // Has to come before resetCurrentArryData, which looks up the current master among the ids set
  // here.
  setPetIdList();
  resetCurrentArryData();
  initAllOtherPlayerEquipList();
}

QNPackageModel::~QNPackageModel() = default;

// --- cells

template <class Match>
GridItemData* QNPackageModel::findOccupied(int packageType, Match match) const {
  const auto firstOf = [&match](const auto& cells) -> GridItemData* {
    for (const Cell& cell : cells) {
      // Slots may hold null cells, as otherShown_ does after initAllOtherPlayerEquipList.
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
      // Without a mask n is the index in the bag, empty cells included; with one, n counts matches
      // only.
      if (mask == 0) return shown(at(bag_, n));
      for (const Cell& cell : bag_) {
        // n falls only when the other tests pass, and the cell found at 0 is returned: n = 2 gives
        // the third match.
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

// Null for an empty cell, and for one in the sale list where the grid shows the bag.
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

// Counts only the first stack found in the bag: for props in stacks of 20 and 5 the result is
// whichever lies first, while getItemNumById gives 25.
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

// The kind is part of the match: worn slots are searched for equipment, other packages for props.
// The result is the cell's own index, or -1.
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

// 0 also when there is no such piece, so it can't be told from a piece of level 0.
uint32_t QNPackageModel::getImproveLevelByUid(int packageType, uint64_t uniqueId) const {
  const GridItemData* cell = findByUniqueId(uniqueId, packageType);
  return cell ? cell->improveLevel : 0;
}

// Leaves both arrays untouched when the piece isn't in worn_, so the caller fills them beforehand.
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

// Looks at the slot this item would go into, not at the item: it tells whether the piece the
// master wears there has a gem.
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

// Full means at most n cells are free: of 40 cells with n = 3, 37 occupied ones give true and 36
// give false. The first test also keeps the unsigned subtraction from wrapping.
bool QNPackageModel::bagIsFull(uint32_t n) const {
  // A bag with fewer than n cells never counts as full.
  return n <= bag_.size() && occupied_.size() >= bag_.size() - n;
}

// Bag and depot give their real size; the other packages listed have fixed grid sizes, whatever
// they hold. The 8 for the sale list equals kMostForSale and must change with it.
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
