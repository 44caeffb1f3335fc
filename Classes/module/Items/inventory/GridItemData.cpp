/*
 * Fills a cell with what a message or a shop says about an item, and works out its tab bits. The
 * overloads all end in the one that takes a unique id and a config id: it replaces the whole
 * contents and then classifies them. Gems, levels and the extra value are therefore set after that
 * call, because it would wipe them.
 */
#include "module/Items/inventory/GridItemData.h"

#include <algorithm>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "pb/enum.xml.pb.h"

using namespace Quen::Msg;

namespace {

uint32_t tabOf(int32_t propsType) {
  if (propsType == PROPS_GEM) return ITEM_MASK_GEM;
  return propsType == PROPS_MATERIAL ? ITEM_MASK_MATERIAL : ITEM_MASK_OTHER;
}

}  // namespace

void GridItemData::upadateById(uint32_t newCfgId, uint32_t newCount, int32_t newCell, int32_t newKind,
                               uint32_t newExtra) {
  upadateById(newCfgId, uint64_t{0}, newCount, newCell, newKind);
  extra = newExtra;
}

void GridItemData::upadateById(uint32_t newCfgId, uint64_t newUniqueId, uint32_t newCount, int32_t newCell,
                               int32_t newKind) {
  // Assigns the ItemInCell part and leaves the Ref part alone, so whoever shares this cell sees
  // the new item. Fields not named here go back to their defaults.
  static_cast<ItemInCell&>(*this) = {
      .cfgId = newCfgId, .uniqueId = newUniqueId, .count = newCount, .kind = newKind, .cellIndex = newCell};
  classify();
}

void GridItemData::upadateById(uint32_t newCount, int32_t newCell, int32_t newKind, const EquipDetail& equip) {
  upadateById(equip.confid(), equip.instid(), newCount, newCell, newKind);
  improveLevel = equip.improvelevel();
  compoundPoint = equip.compoundpoint();
  // Gems beyond the three sockets of the arrays are ignored, and sockets without one stay 0.
  const int sockets = std::min(equip.gem_size(), static_cast<int>(gemCfgIds.size()));
  for (int i = 0; i < sockets; ++i) {
    gemCfgIds[i] = equip.gem(i).confid();
    gemPropsIds[i] = equip.gem(i).propid();
    gemExp[i] = equip.gem(i).exp();
  }
}

void GridItemData::upadateById(uint32_t newCount, int32_t newCell, int32_t newKind, const PropsDetail& props) {
  upadateById(props.confid(), props.instid(), newCount, newCell, newKind);
}

// Finds out from the item's row in which tabs it shows.
void GridItemData::classify() {
  if (cfgId == 0) return;
  const QNPackageModel* bag = hub().packageModel.get();
  const QNTextReader* row = bag ? bag->getItemDictById(kind, cfgId) : nullptr;
  const bool isEquip = kind == ITEM_TYPE_EQUIP;
  if (row && !isEquip) propsType = row->getInt("type");
  // A gem that can be dropped ends up with 16 + 65536 = 65552. Props without a row keep type 1 and
  // go under ITEM_MASK_OTHER.
  tabMask = isEquip ? uint32_t{ITEM_MASK_EQUIP} : tabOf(propsType);
  if (row && row->getBool("can_drop")) tabMask |= ITEM_MASK_CAN_DROP;
}
