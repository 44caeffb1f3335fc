// The lists in which screens collect items: for selling, smelting and feeding to pets; and the mystery shop's goods.
#include <algorithm>
#include <iterator>

#include "QNModel.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/model/QNTextReader.h"
#include "pb/enum.xml.pb.h"

using namespace Quen::Msg;

namespace {

constexpr size_t kMostForSale = 8;
constexpr size_t kMostEggs = 9999;  // a cell may claim any number

// By the cell too: props may come without a unique id.
bool isCopyOf(const ItemInCell& copy, const ItemInCell& item) {
  return copy.cfgId == item.cfgId && copy.uniqueId == item.uniqueId && copy.cellIndex == item.cellIndex;
}

}  // namespace

// --- selling

bool QNPackageModel::isForSale(const GridItemData& cell) const {
  // Compares cell indexes only, so it answers for a place in the bag, not for a kind of item.
  return std::ranges::any_of(fastSale_, [&cell](const Cell& one) { return one->cellIndex == cell.cellIndex; });
}

// Refuses a cell that doesn't exist, one already listed, and a ninth entry. The list refers to the
// bag's own cell object instead of a copy, which lets updateShowBagData find it there by identity.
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

// Adds to both arguments without clearing them, so the caller sets them to 0 first. Cells without
// a row in the item table add nothing.
void QNPackageModel::getFastSaleMoneyAndNum(uint64_t& num, uint64_t& money) const {
  for (const Cell& cell : fastSale_) {
    const Row row = cell->cfgId != 0 ? getItemDictById(cell->kind, cell->cfgId) : nullptr;
    if (!row) continue;
    num += cell->count;
    // Widened before multiplying: a price of 50000 times 100000 pieces is 5000000000, more than 32
    // bits hold.
    money += uint64_t{row->getUInt("sell_price")} * cell->count;
  }
}

// --- smelting

bool QNPackageModel::checkIsInSmeltDataByIndex(const GridItemData* item, uint32_t& count) const {
  count = 0;
  for (const Cell& cell : smelt_) {
    if (!item || !isCopyOf(*cell, *item)) continue;
    count = cell->count;
    return true;
  }
  return false;
}

// Each call chooses one more piece, up to what the cell holds: for a stack of 2, three calls give
// true with 1, true with 2, then false with 2.
bool QNPackageModel::addItemDataToSmeltData(const GridItemData& item, uint32_t& count) {
  for (const Cell& cell : smelt_) {
    if (cell->cfgId == 0 || !isCopyOf(*cell, item)) continue;
    const bool hasMore = cell->count < item.count;
    if (hasMore) ++cell->count;
    count = cell->count;
    if (hasMore) QNModel::writeToLogFile("addItemDataToSmeltData found  and  num = %d", static_cast<int>(count));
    return hasMore;
  }
  // A copy of its own, because its count means pieces chosen and must not change the count in the
  // bag.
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
    // One entry per egg, all referring to the same cell. The second bound is the room left: with
    // 9990 eggs listed, a cell of 50 adds 9.
    eggs_.insert(eggs_.end(), std::min<size_t>(cell->count, kMostEggs - eggs_.size()), cell);
  }
}

// Moves the first egg with this id to the chosen ones and returns all chosen so far; without a
// match the list comes back unchanged.
const QNPackageModel::Cells& QNPackageModel::usePetEgg(uint64_t cfgId) {
  const auto egg = std::ranges::find_if(eggs_, [cfgId](const Cell& cell) { return cell->cfgId == cfgId; });
  if (egg != eggs_.end()) {
    chosenEggs_.push_back(*egg);
    eggs_.erase(egg);
  }
  return chosenEggs_;
}

void QNPackageModel::selectPetEgg(uint32_t i, int mode) {
  // Any mode but 0 ignores i and takes the first egg.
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

// 0 when there are no goods at this place, so takeMysteryPurchase can compare ids without a null
// check.
uint32_t QNPackageModel::getMysteryItemId(uint32_t i) const {
  const GridItemData* goods = getMysteryItemData(i);
  return goods ? goods->cfgId : 0;
}

uint32_t QNPackageModel::getMysteryItemNumId(uint32_t i) const {
  const GridItemData* goods = getMysteryItemData(i);
  return goods ? goods->count : 0;
}
