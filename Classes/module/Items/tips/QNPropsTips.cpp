/*
 * Builds the popup for an item that isn't equipment and carries out its use, sell and smelt
 * buttons. The labels are made once, empty and tagged, and fill writes the texts from the config
 * row of item_. That split lets updateTips swap the item and refill the same popup without
 * building it again. Which buttons can be pressed depends on the item, so showButtons runs after
 * each such change as well as at the start.
 */
#include "module/Items/tips/QNPropsTips.h"

#include <array>

#include "Hub.h"
#include "engine/draw/Label.h"
#include "hud/Panels.h"
#include "module/Items/bag/QNBagController.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/newGuide/GuidePointer.h"
#include "pb/enum.xml.pb.h"

using namespace engine;
using namespace itemUse;

namespace {

constexpr Size kSize{405, 409};
// The buttons are 80 wide, so 34 stay free between them. From 51 they begin at 51, 165 and 279,
// and the last ends at 359 of the plate's 405.
constexpr float kButtonStep = 114;
constexpr GuidePointer kUsePointers[] = {{2012, 500}, {92012, 500}};

}  // namespace

std::string QNPropsTips::getStringByPropType(int type) {
  static constexpr std::array keys = {"consumables", "material",     "task props", "sourceGem", "other",
                                      "newPackage",  "propsPackage", "summons",    "gems"};
  // Types count from 1. A 0 wraps round to a huge index and gives "", as does anything above 9.
  const auto i = static_cast<size_t>(type) - 1;
  return i < keys.size() ? say(keys[i]) : "";
}

// --- building

void QNPropsTips::initData(Vec2 point, uint32_t cfgId) {
  item_.kind = Quen::Msg::ITEM_TYPE_PROPS;
  item_.cfgId = cfgId;
  // No buttons follow, whatever build answers.
  build(point, kTextColor);
}

void QNPropsTips::initData(Vec2 point, uint32_t index, int packageType, uint32_t mask, uint32_t shopId) {
  item_ = PickedItem::at(index, packageType, mask, shopId);
  // Goods of a shop aren't the player's yet, so there is nothing to use, sell or smelt.
  if (build(point, {}) && !isGoods()) addButtons();
}

bool QNPropsTips::build(Vec2 point, Color3 descriptionColor) {
  takePlaceOf(kTag);
  addPlate(kSize, point);
  // Without a row or an icon the popup remains an empty plate, and the null icon_ tells fill and
  // updateNum to do nothing.
  icon_ = item_.getRow() ? addIcon(250, kIcon, kCount) : nullptr;
  if (!icon_) return false;
  constexpr float kNameY = 350, kLine = 26;
  const Rect frame = icon_->getBoundingBox();
  // The name stands on y 350 and the type hangs from it; the level follows 26 lower, at 324.
  addLabel("", 24, {kMargin, kNameY}, {}, kName);
  addLabel("", 20, {kMargin, kNameY}, kInfoColor, kType, QNParts::kTopLeft);
  addLabel("", 20, {kMargin, kNameY - kLine}, kInfoColor, kLevel, QNParts::kTopLeft);
  // Centred under the icon, with its upper edge 5 below it.
  addLabel("", 20, {frame.midX(), frame.minY() - 5}, kInfoColor, kPrice, {0.5f, 1});
  Label* description = addLabel("", 18, {kMargin, 58}, descriptionColor, kDescription);
  // From y 58 the box reaches up to 220, just under the separator at 222.
  description->setBox({380, 162});
  description->setAlign(HAlign::Left, VAlign::Top);
  fill();
  // A missing separator also counts as a failure, and then initData adds no buttons.
  return addSeparator(222, 0) != nullptr;
}

void QNPropsTips::fill() {
  const QNTextReader* row = item_.getRow();
  // The labels exist only when build got as far as the icon, so this check also guards the
  // getChild calls below.
  if (!row || !icon_) return;
  getChild<Label>(kName)->setText(row->getString("name"));
  getChild<Label>(kName)->setColor(QNPackageModel::getColorByQuality(row->getInt("quality")));
  getChild<Label>(kType)->setText(getStringByPropType(row->getInt("type")));
  getChild<Label>(kLevel)->setText(say("level") + row->getCStrWithDefault("role_level_limit", "0"));
  getChild<Label>(kPrice)->setText(getPriceText());
  getChild<Label>(kDescription)->setText(row->getString("description"));
  updateNum();
}

void QNPropsTips::updateTips(uint32_t index, int packageType, uint32_t mask) {
  const PickedItem other(index, packageType, mask);
  // Anything else, such as equipment, leaves the popup as it was.
  if (other.kind != Quen::Msg::ITEM_TYPE_PROPS) return;
  item_ = other;
  fill();
  showButtons();
}

void QNPropsTips::updateNum() {
  // Goods and items known only by config id aren't found in a package and pass a count of 0.
  const GridItemData* item = item_.find();
  if (icon_) icon_->updateItem(item_.getRow(), item ? item->count : 0);
}

void QNPropsTips::addButtons() {
  constexpr Vec2 first{51, 17};
  QNMenuItem* use = addButton("use", kUse, first, {this, &QNPropsTips::menuUseCallback});
  addButton("sale", kSale, first + Vec2{kButtonStep, 0}, {this, &QNPropsTips::menuSaleCallback});
  addButton("smelt", kSmelt, first + Vec2{2 * kButtonStep, 0}, {this, &QNPropsTips::menuDropCallback});
  // Sets the texts and states that depend on the item, so they are decided in one place.
  showButtons();
  for (const GuidePointer& pointer : kUsePointers) pointer.showIfBegun(this, use);
}

void QNPropsTips::showButtons() {
  const QNTextReader* row = item_.getRow();
  QNMenuItem* use = getButton(kUse);
  // A popup without buttons ends here, which is why updateTips can call this without asking.
  if (!row || !use) return;
  use->setString(say(isGem() ? "Skill_Upgrade" : "use"));
  use->closeShadow();
  // A gem can be pressed whatever its can_use says, as its button leads to the upgrade. An open
  // role board disables the button for both kinds.
  use->setEnabled(!hud::isOpen(panelTags::kRoleBoard) && (isGem() || row->getInt("can_use") != 0));
  // Smelting needs its feature to be open and goes by can_drop, the same column that
  // menuDropCallback checks.
  getButton(kSmelt)->setEnabled(isFeatureOpen(kSmeltGuide) && row->getInt("can_drop") != 0);
}

// Needs a config row; the buttons are added only after build has found one.
bool QNPropsTips::isGem() const { return item_.getRow()->getInt("type") == PROPS_GEM; }

// --- buttons

void QNPropsTips::menuUseCallback() {
  if (isGem()) {
    useGem();
  } else if (item_.packageType == PACKAGE_BAG) {
    useProps(item_, From::Bag);
  }
  // Comes last, because both branches still read item_. The popup closes even when neither found
  // anything to do.
  menuCloseCallback();
}

void QNPropsTips::useGem() {
  // Only a gem from the bag counts, since its cell index is passed on to the upgrade panel.
  const GridItemData* gem = item_.packageType == PACKAGE_BAG ? item_.find() : nullptr;
  if (!gem) return;
  for (const GuidePointer& pointer : kUsePointers) pointer.hide(this);
  // An upgrade panel that is already open takes the gem; otherwise the bag is asked to open one.
  // With neither of them nothing happens.
  if (QNGemNewUpgrade* upgrade = QNGemNewUpgrade::get()) return upgrade->setItemIndex(gem->cellIndex);
  if (QNBagController* bag = QNBagController::get()) bag->openNewGemUpgrade(gem->cellIndex);
}

void QNPropsTips::menuSaleCallback() {
  // A refusal leaves the popup open. Only the text "0" forbids the sale; an empty entry lets it
  // through.
  if (item_.getRow()->getString("can_sell") == "0") return notice::show("cant sell item");
  askHowMany(CHOOSE_SELL);
}

void QNPropsTips::menuDropCallback() {
  if (item_.getRow()->getString("can_drop") == "0") return notice::show("cantsmeltIt");
  QNBagController* bag = QNBagController::get();
  if (!bag) return;
  // Nothing is dropped here: the bag switches to its smelting view and the popup makes way for it.
  // Without an open bag the popup stays.
  bag->setBagType(QNBagController::kSmelting);
  menuCloseCallback();
}
