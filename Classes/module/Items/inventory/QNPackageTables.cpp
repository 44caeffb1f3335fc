// What an item is, as the tables say.
#include <algorithm>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/text/Colors.h"
#include "module/model/ItemType.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/TableRow.h"
#include "pb/enum.xml.pb.h"

using namespace Quen::Msg;

namespace {

// A missing row reads as an empty text here and as 0 in numberOf, so the getters below can pass on
// the result of a lookup without checking it.
std::string textOf(const QNTextReader* row, const char* column) { return row ? row->getString(column) : std::string(); }
uint32_t numberOf(const QNTextReader* row, const std::string& column) { return row ? row->getUInt(column) : 0; }

// `kind` is "improvable" or "unimprovable".
std::vector<EquipValue> valuesOf(const QNTextReader* equip, const std::string& kind) {
  // However large the count column is, no more than three pairs are read. With a count of 2 and
  // the kind "improvable", the columns are type_improvable_attr1, value_improvable_attr1 and the
  // same two ending in 2. A null row counts as 0, so the loop body never meets one.
  constexpr uint32_t kColumns = 3;
  std::vector<EquipValue> values;
  for (uint32_t n = 1; n <= std::min(numberOf(equip, "num_" + kind + "_attr"), kColumns); ++n) {
    const std::string column = kind + "_attr" + std::to_string(n);
    values.push_back({equip->getInt("type_" + column), equip->getUInt("value_" + column)});
  }
  return values;
}

// A text of the player's language by number; "" when the number has none.
struct NamedText {
  int number;
  const char* key;
};

// The array comes by reference so that its length is deduced and a new entry needs no change here.
// The first match wins, and its text is looked up on each call.
template <size_t count>
std::string textByNumber(const NamedText (&texts)[count], int number) {
  for (const NamedText& text : texts) {
    if (text.number == number) return say(text.key);
  }
  return "";
}

}  // namespace

// Only equipment has its own table: every other kind is looked up among the props, even one that
// is neither. Callers that must turn such kinds away test the kind themselves. Null also while the
// props table isn't there.
QNPackageModel::Row QNPackageModel::getItemDictById(int kind, uint32_t cfgId) const {
  if (kind == ITEM_TYPE_EQUIP) return tableRow("xml/equip_attr_config.cfg", cfgId);
  return propsTable_ ? propsTable_->objectForKey(cfgId) : nullptr;
}

// 0 for an unknown item, which can't be told from a row whose quality is 0.
int32_t QNPackageModel::getQualityById(int kind, uint32_t cfgId) const {
  return static_cast<int32_t>(numberOf(getItemDictById(kind, cfgId), "quality"));
}

int32_t QNPackageModel::getEquipQualityById(uint32_t cfgId) const { return getQualityById(ITEM_TYPE_EQUIP, cfgId); }

// Only 2 to 5 have a colour of their own; 0, 1 and anything above 5 come out white.
engine::Color3 QNPackageModel::getColorByQuality(int quality) {
  switch (quality) {
    case 2:
      return colors::kBrightGreen;
    case 3:
      return colors::kCyan;
    case 4:
      return {255, 0, 255};
    case 5:
      return colors::kYellow;
    default:
      return colors::kWhite;
  }
}

// An unknown item is white too, like one of quality 1, but it leaves a line in the log.
engine::Color3 QNPackageModel::getColorById(int kind, uint32_t cfgId) const {
  if (const Row row = getItemDictById(kind, cfgId)) return getColorByQuality(row->getInt("quality"));
  QNModel::writeToLogFile("dic == NULL,line = %d file = %s", __LINE__, "QNPackageTables.cpp");
  return colors::kWhite;
}

// The kind is tested first because getItemDictById would search the props for a kind that is no
// item, and might return the name of an unrelated one.
std::string QNPackageModel::getItemNameById(int kind, uint32_t cfgId) const {
  return isItem(kind) ? textOf(getItemDictById(kind, cfgId), "name") : std::string();
}

std::string QNPackageModel::getItemIconIdDictById(int kind, uint32_t cfgId) const {
  return isItem(kind) ? textOf(getItemDictById(kind, cfgId), "icon_id") : std::string();
}

// The id comes before the kind here, the reverse of the getters around it. Both are integers, so
// swapped arguments would still compile. The tables also differ in the column's name.
std::string QNPackageModel::getItemDescriptionById(uint32_t cfgId, int kind) const {
  return textOf(getItemDictById(kind, cfgId), kind == ITEM_TYPE_PROPS ? "description" : "desc");
}

std::string QNPackageModel::getEquipNameById(uint32_t cfgId) const { return getItemNameById(ITEM_TYPE_EQUIP, cfgId); }

uint32_t QNPackageModel::getGoldNum(int kind, uint32_t cfgId) const {
  return kind == ITEM_TYPE_PROPS ? numberOf(getItemDictById(kind, cfgId), "gold") : 0;
}

// Reads the same column as getGoldNum, but a missing row is passed to breakIf instead of silently
// counting as 0.
uint32_t QNPackageModel::getPropGoldByID(uint32_t cfgId) const {
  const Row row = getItemDictById(ITEM_TYPE_PROPS, cfgId);
  return QNModel::breakIf(!row) ? 0 : row->getUInt("gold");
}

// The range is tested before the cast, so a type above kSlots becomes EQUIP_NONE. An unknown id
// reads as type 0, which passes the test and is cast as it is.
QNEQUIPType QNPackageModel::slotTypeOf(uint32_t cfgId) const {
  const uint32_t type = numberOf(getItemDictById(ITEM_TYPE_EQUIP, cfgId), "type");
  return type <= kSlots ? static_cast<QNEQUIPType>(type) : EQUIP_NONE;
}

// --- gems

uint32_t QNPackageModel::getEquipGemNum(uint32_t cfgId) const {
  return numberOf(getItemDictById(ITEM_TYPE_EQUIP, cfgId), "gem_num");
}

// Places without a socket stay 0: with gem_num 2, gem_color1 and gem_color2 are read and the third
// entry remains 0. The row needs no check in the loop, since a null one has no sockets.
std::array<uint32_t, 3> QNPackageModel::getSocketColors(uint32_t cfgId) const {
  std::array<uint32_t, 3> colors{};
  const Row row = getItemDictById(ITEM_TYPE_EQUIP, cfgId);
  const uint32_t sockets = numberOf(row, "gem_num");
  for (uint32_t i = 0; i < colors.size() && i < sockets; ++i) {
    colors[i] = row->getUInt("gem_color" + std::to_string(i + 1));
  }
  return colors;
}

// Takes the gem's own number, not the id of the prop that carries it; the functions that start
// from a prop go through its gemID column first.
QNPackageModel::Row QNPackageModel::getGemDictByCfgID(uint32_t gemId) const {
  return tableRow("xml/gem_attr_config.cfg", gemId);
}

// Two lookups, from the prop to its gem and from the gem to its colour. 0 when either row is
// missing.
uint32_t QNPackageModel::getGemColorOfItem(uint32_t propsCfgId) const {
  const Row item = getItemDictById(ITEM_TYPE_PROPS, propsCfgId);
  const Row gem = item ? getGemDictByCfgID(item->getUInt("gemID")) : nullptr;
  return gem ? gem->getUInt("color") : 0;
}

QNPackageModel::Row QNPackageModel::getGemDictByIndexAndType(uint32_t n, int packageType) const {
  const Row item = getItemDictByIndexAndType(n, packageType, 0);
  return item ? getGemDictByCfgID(item->getUInt("gemID")) : nullptr;
}

// Leaves both outputs untouched when the gem is unknown, so the caller has to give them initial
// values.
void QNPackageModel::getGemAttr(uint32_t gemId, std::string& name, uint32_t& value) const {
  const Row row = getGemDictByCfgID(gemId);
  if (!row) return;
  name = getGemAttrStringByType(row->getInt("type_buff_attr1"));
  value = row->getUInt("value_buff_attr1");
}

// Numbers without an entry give "". 3 and 16 are such here, though getEquipValue has names for
// them.
std::string QNPackageModel::getGemAttrStringByType(int attribute) {
  static constexpr NamedText names[] = {
      {1, "ERAT_STR"},   {2, "ERAT_STA"},   {4, "ERAT_SPI"},    {5, "ERAT_DEX"},  {11, "ERAT_PATK"}, {12, "ERAT_PDEF"},
      {13, "ERAT_MATK"}, {14, "ERAT_MDEF"}, {15, "ERAT_HPMAX"}, {21, "ERAT_HIT"}, {22, "ERAT_DOD"},  {23, "ERAT_CRI"},
      {24, "ERAT_TOU"},  {25, "ERAT_PNT"},  {26, "ERAT_BLK"},   {27, "ERAT_CRG"}, {28, "ERAT_DSR"},  {29, "ERAT_MDSR"},
  };
  return textByNumber(names, attribute);
}

// Unlike on gems, 25 is called blocking here and 26 piercing.
std::string QNPackageModel::getEquipValue(int attribute) {
  static constexpr NamedText names[] = {
      {1, "Role_STR"},     {2, "Role_STA"},   {3, "Pet_ZhiLi"},  {4, "Pet_JingSheng"}, {5, "Pet_MinJie"},
      {11, "Role_PATK"},   {12, "Role_PDEF"}, {13, "Role_MATK"}, {14, "Role_MDEF"},    {15, "EROLE_HPMAX"},
      {16, "EROLE_HPCUR"}, {21, "Role_HIT"},  {22, "Role_DOD"},  {23, "Role_CRI"},     {24, "Role_TOU"},
      {25, "Role_BLK"},    {26, "Role_PNT"},  {27, "EROLE_CRG"}, {28, "Role_DSR"},     {29, "Role_MDSR"},
  };
  return textByNumber(names, attribute);
}

// The 0 that getGemColorOfItem returns when there is no gem has no entry and so gives "".
std::string QNPackageModel::getColorStrByColorId(int color) {
  static constexpr NamedText names[] = {{1, "redGem"}, {2, "yellowGem"}, {3, "blueGem"}, {4, "greenGem"}};
  return textByNumber(names, color);
}

// --- shops

uint32_t QNPackageModel::getShopItemId(uint32_t shopId, uint32_t i) const {
  // `i` counts from 0 but the columns from 1, so the first article is id_item1. 0 when the shop or
  // its table is missing.
  const QNTextReader* shop = shopTable_ ? shopTable_->getDict(shopId) : nullptr;
  return numberOf(shop, "id_item" + std::to_string(i + 1));
}

// The mystery shop takes its goods from the package's data and ignores shopId; the NPC shop reads
// its table, and other package types give null. `kind` is set before the item is looked up, so it
// may be filled in although the result is null. Without goods or a shop it keeps its old value.
QNPackageModel::Row QNPackageModel::getShopDictByShopIdAndIndex(int packageType, uint32_t shopId, uint32_t i,
                                                                int32_t& kind) const {
  if (packageType == PACKAGE_MYSTERY_SHOP) {
    const GridItemData* goods = getMysteryItemData(i);
    if (!goods) return nullptr;
    kind = goods->kind;
    return getItemDictById(kind, goods->cfgId);
  }
  const QNTextReader* shop = packageType == PACKAGE_NPC_SHOP && shopTable_ ? shopTable_->getDict(shopId) : nullptr;
  if (!shop) return nullptr;
  kind = shop->getInt("type_item" + std::to_string(i + 1));
  return getItemDictById(kind, getShopItemId(shopId, i));
}

// --- strengthening

std::vector<EquipValue> QNPackageModel::getFixedValues(uint32_t cfgId) const {
  return valuesOf(getItemDictById(ITEM_TYPE_EQUIP, cfgId), "unimprovable");
}

// improve_value is a share in ten-thousandths, and adding half of the whole rounds to the nearest:
// a value of 150 with a share of 1250 gives (187500 + 5000) / 10000 = 19. The 64-bit share keeps
// the product from overflowing. Level 0 has no row, so its share and bonuses are 0.
std::vector<EquipValue> QNPackageModel::getImprovableValues(uint32_t cfgId, uint32_t improveLevel) const {
  constexpr uint64_t kWhole = 10000;
  const uint64_t share = numberOf(getImproveRow(cfgId, improveLevel), "improve_value");
  std::vector<EquipValue> values = valuesOf(getItemDictById(ITEM_TYPE_EQUIP, cfgId), "improvable");
  for (EquipValue& one : values) one.bonus = (one.value * share + kWhole / 2) / kWhole;
  return values;
}

// There are always four entries, so that a place in the list matches its column number. Unused
// ones, and all four of an unknown item, have the id 0.
std::vector<ItemCost> QNPackageModel::getUpgradeMaterials(uint32_t cfgId) const {
  const Row equip = getItemDictById(ITEM_TYPE_EQUIP, cfgId);
  std::vector<ItemCost> materials;
  for (const std::string n : {"1", "2", "3", "4"}) {
    materials.push_back({numberOf(equip, "id_props" + n + "_upgrade"), numberOf(equip, "num_props" + n + "_upgrade")});
  }
  return materials;
}

// Unused entries are dropped first. The test for emptiness is needed because all_of is true for an
// empty list, and an item without materials would then pass.
bool QNPackageModel::hasUpgradeMaterials(uint32_t cfgId) const {
  std::vector<ItemCost> materials = getUpgradeMaterials(cfgId);
  std::erase_if(materials, [](const ItemCost& one) { return one.cfgId == 0; });
  const auto isThere = [this](const ItemCost& one) { return getItemNumById(one.cfgId) >= one.count; };
  return !materials.empty() && std::ranges::all_of(materials, isThere);
}

QNPackageModel::Row QNPackageModel::getImproveRow(uint32_t cfgId, uint32_t level) const {
  const Row equip = level == 0 ? nullptr : getItemDictById(ITEM_TYPE_EQUIP, cfgId);
  if (!equip) return nullptr;
  // The row number is built from three parts: type 3, level 12 and equip_level 4 give 3 + 120 +
  // 40000 = 40123. The parts stay apart only while the type is below 10 and the level below 1000.
  const uint32_t row = equip->getUInt("type") + 10 * level + 10000 * equip->getUInt("equip_level");
  return tableRow("xml/equip_improve_attr_config.cfg", row);
}

// With `next` it is the row one level up. An item at level 0 therefore has no row of its own, but
// has one to look for as its next.
QNPackageModel::Row QNPackageModel::getImproveDictByUniquedId(int packageType, uint64_t uniqueId, bool next) const {
  const GridItemData* item = uniqueId == 0 ? nullptr : findByUniqueId(uniqueId, packageType);
  return item ? getImproveRow(item->cfgId, item->improveLevel + (next ? 1 : 0)) : nullptr;
}

QNPackageModel::Row QNPackageModel::getImproveDictAfterCompose(int packageType, uint64_t uniqueId,
                                                               uint32_t cfgIdAfter) const {
  if (uniqueId == 0) return nullptr;
  const uint64_t level = getImproveLevelByUid(packageType, uniqueId);
  // Adding 5 before the division rounds: level 7 gives 61 / 10 = 6, level 3 gives 29 / 10 = 2.
  // Level 0 stays 0, for which getImproveRow returns null.
  return getImproveRow(cfgIdAfter, static_cast<uint32_t>((level * 8 + 5) / 10));  // four fifths, rounded
}
