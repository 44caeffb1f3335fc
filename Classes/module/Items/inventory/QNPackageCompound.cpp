// Making one piece of equipment from several.
#include <algorithm>

#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNPbDictListController.h"
#include "pb/enum.xml.pb.h"

using namespace Quen::Msg;

namespace {

constexpr size_t kMostMaterials = 5;
constexpr size_t kMostChoices = 9;
// The sum of points counts this many materials, even when the list holds more.
constexpr size_t kUsedMaterials = 4;

bool isEquip(const QNPackageModel::Cell& cell) { return cell->kind == ITEM_TYPE_EQUIP && cell->cfgId != 0; }

}  // namespace

// Starts over with the first pieces of equipment in the order of the bag, at most five. The list
// shares the bag's cells.
void QNPackageModel::setQualityEquipArray() {
  compound_.clear();
  for (const Cell& cell : bag_) {
    if (isEquip(cell) && compound_.size() < kMostMaterials) compound_.push_back(cell);
  }
}

// Lists what could still be added, and remembers the position for setQualityEquipByIndex, so this
// has to run first. Materials are compared by cell, so a second piece with the same config id is
// still offered.
void QNPackageModel::getQualityEquipBagArray(int32_t position) {
  compoundPosition_ = position;
  compoundChoice_.clear();
  for (const Cell& cell : bag_) {
    const bool isFree = isEquip(cell) && std::ranges::find(compound_, cell) == compound_.end();
    if (isFree && compoundChoice_.size() < kMostChoices) compoundChoice_.push_back(cell);
  }
}

void QNPackageModel::setQualityEquipByIndex(uint32_t i) {
  if (i >= compoundChoice_.size() || compoundPosition_ < 0) return;
  // A position past the end is cut back to it: with 2 materials and position 4 the piece goes in
  // at place 2. Materials from that place on move up by one.
  const auto place = std::min(static_cast<size_t>(compoundPosition_), compound_.size());
  compound_.insert(compound_.begin() + static_cast<ptrdiff_t>(place), compoundChoice_[i]);
  compoundChoice_.erase(compoundChoice_.begin() + i);
}

// The position may stay, since setQualityEquipByIndex returns at once when there are no choices.
void QNPackageModel::clearQualityEquipData() {
  compound_.clear();
  compoundChoice_.clear();
}

// 0 when the table is not there or has no row for this quality, such as one above the highest.
uint32_t QNPackageModel::getCompoundPoint(int quality) const {
  const QNPbdRow* row = compoundPointTable_ ? compoundPointTable_->getDict(std::to_string(quality)) : nullptr;
  return row ? row->getUInt("initial_compound_point") : 0;
}

uint32_t QNPackageModel::getComposeLeveByQuilityId(uint32_t cfgId) const {
  return getCompoundPoint(getEquipQualityById(cfgId));
}

uint32_t QNPackageModel::getNextComposeLeveByQuilityId(uint32_t cfgId) const {
  return getCompoundPoint(getEquipQualityById(cfgId) + 1);
}

// Four pieces worth 10 points each give 40, and a fifth adds nothing.
uint32_t QNPackageModel::getCanComposeProgress() const {
  uint32_t sum = 0;
  for (size_t i = 0; i < std::min(compound_.size(), kUsedMaterials); ++i) {
    sum += getComposeLeveByQuilityId(compound_[i]->cfgId);
  }
  return sum;
}

// Looks among worn equipment, so a piece in the bag gives 0.
uint32_t QNPackageModel::getCurrentComposeLevelByID(uint64_t uniqueId) const {
  const GridItemData* item = getItemDataByUniquedIdAndType(uniqueId, PACKAGE_WORN);
  return item ? item->compoundPoint : 0;
}

uint32_t QNPackageModel::getEquipNumsInBag() const {
  return static_cast<uint32_t>(std::ranges::count_if(bag_, isEquip));
}

uint32_t QNPackageModel::getEquipIdAfterCompose(uint32_t cfgId) const {
  const Row row = getItemDictById(ITEM_TYPE_EQUIP, cfgId);
  return row ? row->getUInt("id_after_compound") : 0;
}

uint32_t QNPackageModel::getEquipIdAfterUpdate(uint32_t cfgId) const {
  const Row row = getItemDictById(ITEM_TYPE_EQUIP, cfgId);
  return row ? row->getUInt("id_after_upgrade") : 0;
}
