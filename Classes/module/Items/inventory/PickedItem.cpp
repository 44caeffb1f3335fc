/*
 * Remembers an item by its place and its identity, and checks later whether the same one is still
 * there. The constructor notes the kind and both ids, which stay 0 for an empty place. look
 * compares the ids with what the cell holds now, and find also rejects an item that is on its way.
 */
#include "module/Items/inventory/PickedItem.h"

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"

namespace {

GridItemData* heldAt(const PickedItem& place) {
  GridItemData* item = items().getItemDataByIndexAndType(place.index, place.packageType, place.mask);
  return item && item->holdsItem() ? item : nullptr;
}

}  // namespace

PickedItem::PickedItem(uint32_t place, int package, uint32_t filter)
    : index(place), packageType(package), mask(filter) {
  // heldAt reads just the index, package and mask, which the initialisers have already set.
  const GridItemData* item = heldAt(*this);
  if (!item) return;
  kind = item->kind;
  cfgId = item->cfgId;
  uniqueId = item->uniqueId;
}

PickedItem PickedItem::at(uint32_t index, int packageType, uint32_t mask, uint32_t shopId) {
  PickedItem item(index, packageType, mask);
  item.shopId = shopId;
  if (items().getShopDictByShopIdAndIndex(packageType, shopId, index, item.kind)) {
    item.cfgId =
        packageType == PACKAGE_NPC_SHOP ? items().getShopItemId(shopId, index) : items().getMysteryItemId(index);
  }
  return item;
}

GridItemData* PickedItem::look() const {
  GridItemData* item = heldAt(*this);
  return item && item->cfgId == cfgId && item->uniqueId == uniqueId ? item : nullptr;
}

GridItemData* PickedItem::find() const {
  GridItemData* item = look();
  return item && !items().isOnItsWay(*item) ? item : nullptr;
}

const QNTextReader* PickedItem::getRow() const { return cfgId == 0 ? nullptr : items().getItemDictById(kind, cfgId); }
