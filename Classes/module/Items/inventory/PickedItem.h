#pragma once

#include <cstdint>

class GridItemData;
class QNTextReader;

// An item that the player has pointed at: where it lay, and what it was. The server may put something else there while
// a popup or a question is open; whoever acts later asks `find` and so never sells or uses the wrong thing.
struct PickedItem {
  PickedItem() = default;
  PickedItem(uint32_t index, int packageType, uint32_t mask = 0);  // what lies there now
  // The same, also for the goods of a shop; of those only the kind and the config id are known.
  static PickedItem at(uint32_t index, int packageType, uint32_t mask, uint32_t shopId);

  GridItemData* find() const;          // to act on it; null when it has gone or is on its way, and for an empty place
  GridItemData* look() const;          // to show it: also while it is on its way
  const QNTextReader* getRow() const;  // of what it was; null when there is none
  bool operator==(const PickedItem&) const = default;

  uint32_t index = 0;
  int packageType = 0;  // QNPACKAGETYPE
  uint32_t mask = 0;    // QN_ITEM_TYPE
  uint32_t shopId = 0;  // of goods
  int kind = 0;         // equipment or props
  uint32_t cfgId = 0;   // 0: nothing
  uint64_t uniqueId = 0;
};
