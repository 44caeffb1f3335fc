/*
 * Builds the popup for one piece of equipment and handles its buttons. Both initData overloads
 * fill item_ and end in build, which measures the sections first, sizes the plate from that, and
 * only then draws. Drawing runs from the top down: each part takes the y where the one above it
 * ended and returns its own end. The button handlers look the item up again through item_ when
 * tapped, and then put it on, ask for a quantity or close the popup.
 */
#include "module/Items/tips/QNEquipsTips.h"

#include <algorithm>
#include <array>

#include "Hub.h"
#include "engine/draw/Label.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/role/data/OwnRole.h"
#include "pb/enum.xml.pb.h"

using namespace engine;
using namespace itemUse;
using Quen::Msg::ITEM_TYPE_EQUIP;

namespace {

constexpr float kWidth = 295;
constexpr float kEdge = 8;
constexpr float kGap = 4;  // between two texts
// The plate's height is reckoned from these before anything is drawn, so a change to a section's
// layout has to be matched here.
constexpr float kHead = 214, kSectionHead = 20, kRow = 30, kGemsHead = 50, kGemRow = 37, kButtonRow = 70;  // heights
constexpr Color3 kTitleColor{255, 126, 0};
constexpr Color3 kMet = colors::kBrightGreen;
constexpr Color3 kUnmet = colors::kBrightRed;

// The text of the n-th key, from 1; "" beyond them.
template <size_t count>
std::string sayNth(const std::array<const char*, count>& keys, int n) {
  // Zero and negative numbers turn into huge unsigned values here, so the one comparison below
  // rejects them too. With six keys, 1 gives the first, 6 the last, and 0 or 7 gives "".
  const auto i = static_cast<size_t>(n) - 1;
  return i < count ? say(keys[i]) : "";
}

// The sockets that hold a gem.
std::vector<size_t> filledSockets(const ItemInCell& piece) {
  // Indices are returned and not gem ids, because the same index also finds the entry in
  // gemPropsIds.
  std::vector<size_t> sockets;
  // The smaller of the two counts keeps the loop inside the array even when the config grants more
  // sockets than the piece has entries.
  const size_t open = std::min<size_t>(items().getEquipGemNum(piece.cfgId), piece.gemCfgIds.size());
  for (size_t i = 0; i < open; ++i) {
    // An id of 0 marks an empty socket. It is skipped, so the indices can have holes: gems in the
    // first and third sockets give 0 and 2.
    if (piece.gemCfgIds[i] != 0) sockets.push_back(i);
  }
  return sockets;
}

// A section without rows takes no room at all, not even its head. Three rows of attributes need 20
// + 3 * 30 = 110, two gems 50 + 2 * 37 = 124.
float heightOf(size_t rows, float head, float row) { return rows == 0 ? 0 : head + row * static_cast<float>(rows); }
float rightOf(const Node* node) { return node->getBoundingBox().maxX(); }

// At least so far from where the text begins. The text gets smaller where the tips would be too narrow for both.
void putBehind(Label* text, Label* next, float least = 0) {
  // Both labels must have their words already, as their widths are measured. With the text at x
  // 100 and a next label 30 wide, the text may take 295 - 8 - 30 - 4 - 100 = 153; it then ends at
  // 253 and the next label runs from 257 to 287, which leaves the edge of 8.
  const float x = text->getPosition().x;
  QNParts::fitInto(text, kWidth - kEdge - next->getContentSize().width - kGap - x);
  next->setPositionX(std::max(x + least, rightOf(text) + kGap));
}

}  // namespace

std::string QNEquipsTips::strEquipNameByType(int slotType) {
  return sayNth(std::array{"necklace", "ring", "weapon", "coat", "pants", "shoes"}, slotType);
}

std::string QNEquipsTips::strOccupationByType(int job) {
  return sayNth(std::array{"role single", "role group", "role defend", "role control"}, job);
}

// --- building

void QNEquipsTips::initData(Vec2 point, uint32_t index, int packageType, uint32_t mask, uint32_t shopId) {
  item_ = PickedItem::at(index, packageType, mask, shopId);
  build(point, item_.look(), {.name = 20, .needs = 20});
}

void QNEquipsTips::initData(Vec2 point, uint32_t cfgId, uint64_t uniqueId) {
  // This package type is what keeps the buttons away; see hasButtons.
  item_.packageType = PACKAGE_WORN;
  item_.kind = ITEM_TYPE_EQUIP;
  item_.cfgId = cfgId;
  // Without a unique id there is no owned piece, and build describes a plain one from the config
  // id alone: no improvement level and no gems.
  build(point, uniqueId == 0 ? nullptr : items().getItemDataByUniquedIdAndType(uniqueId, PACKAGE_WORN),
        {.name = 24, .needs = 18});
}

// Build asks this twice, for the height of the plate and for the buttons themselves, so the answer
// must not change in between.
bool QNEquipsTips::hasButtons() const {
  return !isGoods() && item_.packageType != PACKAGE_WORN && item_.packageType != PACKAGE_OTHER_PLAYER;
}

void QNEquipsTips::build(Vec2 point, const ItemInCell* owned, FontSizes sizes) {
  // This comes before the check of the row, so popups already open under this tag go even when the
  // new item has no config.
  takePlaceOf(kTag);
  if (!item_.getRow()) return;
  const ItemInCell piece = owned ? *owned : ItemInCell{.cfgId = item_.cfgId};
  const std::vector<EquipValue> fixed = items().getFixedValues(piece.cfgId);
  const std::vector<EquipValue> improvable = items().getImprovableValues(piece.cfgId, piece.improveLevel);
  const size_t gems = filledSockets(piece).size();
  // Two fixed values, one improvable value, no gems and a row of buttons make 214 + 80 + 50 + 70 =
  // 414.
  const float sections = heightOf(fixed.size(), kSectionHead, kRow) + heightOf(improvable.size(), kSectionHead, kRow) +
                         heightOf(gems, kGemsHead, kGemRow);
  // The plate must have its size before addHead and addIcon run, since both measure from its top
  // edge.
  addPlate({kWidth, kHead + sections + (hasButtons() ? kButtonRow : 0)}, point);

  // The order of these calls is the order on the plate from top to bottom. A section that is left
  // out passes y on unchanged.
  float y = addNeeds(addHead(piece, sizes.name), sizes.needs);
  if (!fixed.empty()) y = initCantImpover(fixed, y);
  if (!improvable.empty()) y = initCanImpover(improvable, y);
  if (gems > 0) initgem(piece, y);
  if (hasButtons()) addButtons();
}

float QNEquipsTips::addHead(const ItemInCell& piece, float nameSize) {
  const QNPackageModel::Row row = item_.getRow();
  QNCellItem* icon = addIcon(kMargin, kIcon, kNoTag);
  // Without the icon the head has no name, slot or price either, and the needs start at the top
  // edge.
  if (!icon) return getContentSize().height;
  icon->updateItem(row, 1);

  const Vec2 at{rightOf(icon) + 10, getContentSize().height - 57};
  const Color3 quality = QNPackageModel::getColorByQuality(row->getInt("quality"));
  Label* name = addLabel(row->getString("name"), nameSize, at, quality, kName);
  const std::string level = piece.improveLevel == 0 ? "" : "+" + std::to_string(piece.improveLevel);
  // The level begins at least 100 to the right of where the name begins, so that short names leave
  // it in the same place.
  putBehind(name, addLabel(level, 20, at, {255, 190, 0}), 100);
  // Slot and price share this point: the slot stands on it with its lower left corner, the price
  // hangs from it by its upper left one, which makes two lines.
  const Vec2 below{at.x, at.y - name->getContentSize().height};
  addLabel(strEquipNameByType(row->getInt("type")), 20, below, kInfoColor, kSlot);
  addLabel(getPriceText(), 20, below, kInfoColor, kPrice, QNParts::kTopLeft);
  return icon->getPosition().y;
}

float QNEquipsTips::addNeeds(float y, float size) {
  const QNTextReader& row = *item_.getRow();
  // Captures y by reference, so each call writes one line and moves y down for the next.
  const auto addNeed = [&](const char* key, Color3 color, const std::string& value, bool isMet, int tag) {
    const Label* title = addLabel(say(key), size, {kMargin, y}, color, kNoTag, QNParts::kTopLeft);
    addLabel(value, size, {rightOf(title), y}, isMet ? kMet : kUnmet, tag, QNParts::kTopLeft);
    y -= title->getContentSize().height;
  };
  // The player's own level is compared, and an equal level is enough. The result chooses between
  // green and red.
  addNeed("need level", kTitleColor, row.getString("equip_level"),
          ownRole::number(ROLE_LEVEL) >= row.getUInt("equip_level"), kLevel);
  // Here it is the current master's job that counts, not the player's, and it must match exactly.
  addNeed("need profession", kTextColor, strOccupationByType(row.getInt("occupation")),
          items().getJobOf(items().getCurrentMasterId()) == row.getUInt("occupation"), kProfession);
  return y;
}

float QNEquipsTips::beginSection(float y) {
  // The line hangs by its upper edge 10 below the previous part, and the content starts 10 below
  // its lower edge. Without the picture the section simply starts at y.
  const Node* line = addSeparator(y - 10, 1);
  return line ? line->getBoundingBox().minY() - 10 : y;
}

float QNEquipsTips::initCantImpover(const std::vector<EquipValue>& values, float y) {
  y = beginSection(y);
  for (const EquipValue& one : values) {
    // The first row is recognised by its address, which works only while the loop goes by
    // reference; a copy would never match.
    const Color3 color = &one == values.data() ? kTitleColor : kTextColor;
    const std::string line = QNPackageModel::getEquipValue(one.attribute) + " " + std::to_string(one.value);
    y -= addLabel(line, 18, {kMargin, y}, color, kNoTag, QNParts::kTopLeft)->getContentSize().height;
  }
  return y;
}

float QNEquipsTips::initCanImpover(const std::vector<EquipValue>& values, float y) {
  // The columns begin at 17, 115 and 213: attribute, value and bonus.
  constexpr float kColumn = 98;
  y = beginSection(y);
  for (const EquipValue& one : values) {
    const auto addColumn = [&](float column, const std::string& words, Color3 color) {
      addLabel(words, 18, {kMargin + column * kColumn, y}, color, kNoTag, QNParts::kTopLeft);
    };
    addColumn(0, QNPackageModel::getEquipValue(one.attribute), &one == values.data() ? kTitleColor : kTextColor);
    addColumn(1, std::to_string(one.value), kMet);
    if (one.bonus > 0) addColumn(2, "+" + std::to_string(one.bonus), colors::kYellow);
    // A fixed step here, as the labels of a row are not measured.
    y -= kRow;
  }
  return y;
}

void QNEquipsTips::initgem(const ItemInCell& piece, float y) {
  static constexpr std::array pictures = {"TipsRedGem.png", "TipsYellowGem.png", "TipsBlueGem.png", "TipsGreenGem.png"};
  // The frames used below come from this sheet, so it is loaded before any sprite is made.
  frames::load("gameUI/Package/TipGem.plist");
  y = addLabel(say("insetGem"), 18, {kMargin, beginSection(y)}, kTitleColor, kNoTag, QNParts::kTopLeft)
          ->getBoundingBox()
          .minY();
  for (const size_t i : filledSockets(piece)) {
    const uint32_t gemId = piece.gemCfgIds[i];
    Sprite* socket = Sprite::createWithFrame("TipsGemButtom.png");
    // Gem colours count from 1 and the pictures from 0, so colour 2 takes TipsYellowGem.png.
    Sprite* gem = Sprite::createWithFrame(pictures[QNGemNewUpgrade::getGemColorById(gemId) - 1]);
    // A missing picture ends the list; the rows drawn before it stay.
    if (QNModel::breakIf(!socket || !gem)) return;
    const Size size = socket->getContentSize();
    // Here y is the upper edge of the row. Socket, gem and both texts are all centred on the same
    // height.
    const Vec2 middle{kMargin + size.width / 2, y - size.height / 2};
    for (Sprite* picture : {socket, gem}) QNParts::put(this, picture, {middle, QNParts::kMiddle});
    // Not every gem table has names; the item that was set always has one.
    std::string name = QNGemNewUpgrade::getGemNameLabelString(gemId);
    if (name.empty()) name = items().getItemNameById(Quen::Msg::ITEM_TYPE_PROPS, piece.gemPropsIds[i]);
    const Vec2 at{rightOf(socket) + kGap, middle.y};
    Label* named = addLabel(name, 18, at, QNGemNewUpgrade::getcc3ColorByGemId(gemId), kNoTag, QNParts::kLeft);
    putBehind(named,
              addLabel(QNGemNewUpgrade::getGemAttrLabelString(gemId), 18, at, kTextColor, kNoTag, QNParts::kLeft));
    y -= size.height;
  }
}

void QNEquipsTips::addButtons() {
  QNMenuItem* use = addButton("use", kPutOn, {50, 14}, {this, &QNEquipsTips::menuUseCallback});
  // The sell button is placed by the right edge of this one, so without it there is nothing to
  // measure from.
  if (!use) return;
  // A piece from this package gets a single button, at about half of the plate's 295.
  if (item_.packageType == PACKAGE_WEARABLE) {
    use->setAnchor(QNParts::kFoot);
    return use->setPositionX(147);
  }
  addButton("sale", kSell, {rightOf(use) + 33, 14}, {this, &QNEquipsTips::menuSaleCallback});
}

// --- buttons

void QNEquipsTips::menuUseCallback() {
  // Looked up at the tap, because the item may have left its cell since the popup was opened.
  if (!item_.find()) return menuCloseCallback();
  // From this package the piece goes to the current master, from the bag to the player's own role.
  // Only the bag case asks can_use.
  if (item_.packageType == PACKAGE_WEARABLE) return EquipsTipsUseProps(items().getCurrentMasterId());
  if (item_.packageType != PACKAGE_BAG) return;
  if (item_.getRow()->getString("can_use") == "0") return notice::show("cant use item");
  EquipsTipsUseProps(hub().getRoleId());
}

void QNEquipsTips::EquipsTipsUseProps(uint64_t masterId) {
  // Closing is handed over as a callback, so the popup isn't closed by this method itself.
  putOn(item_, masterId, {this, &QNEquipsTips::menuCloseCallback});
}

void QNEquipsTips::menuSaleCallback() { askHowMany(CHOOSE_SELL); }

void QNEquipsTips::menuDropCallback() {
  const GridItemData* item = item_.find();
  // Equipment is dropped at once, always a single piece. Anything else needs can_drop and asks for
  // the number first; that branch returns early because the dialog is a child of this popup and
  // would go with it.
  if (item && item->kind == ITEM_TYPE_EQUIP) {
    items().dropItems(item_.packageType, static_cast<uint32_t>(item->cellIndex), 1);
  } else if (item && item_.getRow()->getBool("can_drop")) {
    return askHowMany(CHOOSE_DROP);  // which closes the tips when it is done
  } else if (item) {
    notice::show("cant dorp item");
  }
  menuCloseCallback();
}
