#pragma once

#include <array>
#include <cstdint>

#include "engine/base/Ref.h"
#include "pb/equip.pb.h"
#include "pb/props.pb.h"

// What the tabs of an item grid sort by. A cell carries all bits that fit it; a tab shows the cells with all of its
// own.
enum QN_ITEM_TYPE : uint32_t {
  ITEM_MASK_EQUIP = 1,
  ITEM_MASK_GEM = 16,
  ITEM_MASK_MATERIAL = 256,
  ITEM_MASK_OTHER = 4096,
  ITEM_MASK_CAN_DROP = 65536,
};

// Kinds of props that the game treats in a way of their own.
enum EPropsKind {
  PROPS_PET_CARD = 1,
  PROPS_MATERIAL = 2,
  PROPS_GIFT = 6,
  PROPS_PET_EGG = 8,
  PROPS_GEM = 9,
  PROPS_OCCULT_BOOK = 10,
};

// What a cell holds.
struct ItemInCell {
  static constexpr uint32_t kBought = 1;

  uint32_t cfgId = 0;  // row of the equipment or the props table; 0 in an empty equipment slot
  uint64_t uniqueId = 0;
  uint32_t count = 0;      // 0 in an empty cell
  int32_t kind = 0;        // Quen::Msg::EItemType: equipment or props
  int32_t cellIndex = -1;  // in its package; of worn equipment the slot
  uint32_t improveLevel = 0;
  uint32_t compoundPoint = 0;
  std::array<uint32_t, 3> gemCfgIds{};  // by socket
  std::array<uint32_t, 3> gemPropsIds{};
  std::array<uint32_t, 3> gemExp{};
  uint32_t extra = 0;     // of the mystery shop's goods: `kBought` or not
  uint32_t tabMask = 0;   // QN_ITEM_TYPE
  int32_t propsType = 1;  // EPropsKind and others; 1 for equipment

  bool holdsItem() const { return cfgId != 0 && count != 0; }
  bool hasGem() const { return gemCfgIds != decltype(gemCfgIds){}; }
};

// One cell of the bag, the depot, an equipment slot or a shop. Lists share cells: what is chosen for selling is the
// bag's own cell and changes with it. To copy only what is in it, assign its ItemInCell.
class GridItemData : public engine::Ref, public ItemInCell {
 public:
  GridItemData() = default;
  explicit GridItemData(const ItemInCell& item) : ItemInCell(item) {}

  // Each replaces all that the cell held.
  void upadateById(uint32_t cfgId, uint32_t count, int32_t cellIndex, int32_t kind, uint32_t extra);
  void upadateById(uint32_t cfgId, uint64_t uniqueId, uint32_t count, int32_t cellIndex, int32_t kind);
  void upadateById(uint32_t count, int32_t cellIndex, int32_t kind, const Quen::Msg::EquipDetail& equip);
  void upadateById(uint32_t count, int32_t cellIndex, int32_t kind, const Quen::Msg::PropsDetail& props);

 private:
  void classify();
};
