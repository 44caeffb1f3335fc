/*
 * Keeps one worn piece in piece_ and draws the whole page from it, then sends the requests that
 * strengthen or upgrade it. The answers are not handled here: a change of the items comes back as
 * kItemsChanged, and updateData(false) reads the same slot again and redraws. What getMaterial
 * returns is both what is drawn and what the two buttons check, so the player is offered the very
 * material that the page shows as short. Closing goes through keepGuide, which may ask a question
 * before the panel removes the page.
 */
#include "module/role/board/QNNewEquipUp.h"

#include <algorithm>
#include <array>

#include "Hub.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/armature/QNArmatureLayer.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/board/QNNewRoleBoard.h"
#include "module/role/data/OwnRole.h"
#include "module/viewer/QNMarketDialog.h"
#include "pb/msg.pb.h"

using namespace engine;
using namespace itemUse;
using namespace Quen::Msg;

namespace {

enum Parts {
  kIconHolder = 7,
  kLevelHolder = 12,
  kMaterialHolder = 14,
  kNothingWorn = 20031,  // a hint; like the price, a layout need not have it
  kMaterialIcon = 30000,
  kIcon = 30001,
  kLevel = 30002,
  kEffect = 50004,
};

// A line takes two tags, the name first: 20002 and 20003, then 20004 and 20005, then 20006 and
// 20007.
constexpr int kFirstAttributeText = 20002;  // name and value, for each line
constexpr size_t kAttributeLines = 3;
constexpr float kMaterialSize = 70;
constexpr GuidePointer kFirstStroke[] = {{304, 50000}, {90304, 50000}};
constexpr GuidePointer kSecondStroke{305, 50000}, kThirdStroke{306, 50000}, kEnoughStrokes{307, 50000};
constexpr GuidePointer kAtUpgrade{502, 50000}, kUpgraded{503, 50002};

// "+10" in golden digits, around the node's (0, 0).
Node* createLevel(uint32_t level) {
  frames::load("gameUI/common/goldNumber.plist");
  constexpr float kDigitWidth = 25;
  const std::string number = std::to_string(level);
  // The digits start half a digit to the left for each digit after the first. For "10" x is -12.5:
  // the plus sign ends there, the 1 begins there and the 0 begins at 12.5. The text of a number
  // has at least one digit, so size() - 1 cannot wrap around.
  float x = -kDigitWidth * static_cast<float>(number.size() - 1) / 2;
  Node* digits = Node::create();
  QNParts::picture(digits, "goldPlus.png", {{x, 0}, QNParts::kRight});
  for (const char digit : number) {
    QNParts::picture(digits, std::string("gold") + digit + ".png", {{x, 0}, QNParts::kLeft});
    x += kDigitWidth;
  }
  return digits;
}

void offer(uint32_t itemId) { hub().marketDialog->offerItem(itemId, hub().getMainScene(), true, true); }

}  // namespace

bool QNNewEquipUp::init(int slot) {
  if (!loadPage("panelkit/qiangHua.json")) return false;
  setButtons({{kStrengthen, &QNNewEquipUp::strengthen}, {kUpgrade, &QNNewEquipUp::equipUpGrade}});
  if (QNMenu* menu = getMenu(kStrengthen)) {
    // strengthen() plays a sound of its own once a request goes out.
    menu->setSoundEffectEnable(false);
    menu->getQNMenuItem()->setNotifuction(CS_MSG_IMPROVE_EQUIP);
  }
  // A slot with nothing in it leads to the first worn piece instead, so the page opens in either
  // case.
  if (isExitByIndex(slot)) {
    updateDataByIndex(slot);
  } else {
    updateData(true);
  }
  // Comes after the first drawing, because updateEquipLevel has decided there whether the upgrade
  // button is shown.
  if (kAtUpgrade.hasBegun() && getButton(kUpgrade) && getButton(kUpgrade)->isShown()) {
    kAtUpgrade.show(this, getButton(kUpgrade));
  }
  notifications::observe(QNDragBetweenGrideController::kItemsChanged, {this, [this](Ref*) { updateData(false); }});
  return true;
}

// --- which piece

bool QNNewEquipUp::isExitByIndex(int slot) { return PickedItem(static_cast<uint32_t>(slot), PACKAGE_WORN).cfgId != 0; }

// With first set, piece_ is emptied so that the search starts from slot 0. Otherwise the same slot
// is read again, which also finds the piece that has taken the place of the old one. The search
// runs only if that slot is empty: when the piece in slot 3 is taken off while 1 and 5 are filled,
// the page goes to 1. If nothing is worn, piece_ stays empty and the page is drawn blank.
void QNNewEquipUp::updateData(bool first) {
  piece_ = first ? PickedItem() : PickedItem(piece_.index, PACKAGE_WORN);
  for (uint32_t slot = 0; slot < QNPackageModel::kSlots && piece_.cfgId == 0; ++slot) {
    piece_ = PickedItem(slot, PACKAGE_WORN);
  }
  redraw();
}

void QNNewEquipUp::updateDataByIndex(int slot) {
  // An empty slot leaves the page on the piece it has.
  if (!isExitByIndex(slot)) return;
  piece_ = PickedItem(static_cast<uint32_t>(slot), PACKAGE_WORN);
  redraw();
  for (const GuidePointer& pointer : kFirstStroke) pointer.showIfBegun(this, getButton(kStrengthen));
}

// --- drawing

void QNNewEquipUp::redraw() {
  // An empty item stands in when nothing is worn, so the drawing methods need no null check and
  // clear what the last piece left behind.
  const ItemInCell piece = piece_.look() ? *piece_.look() : ItemInCell();
  updateEquipInfo(piece);
  updateEquipLevel(piece);
  showMaterial(getMaterial());
  showCopperPrice(piece);
  updateGemInfo(piece);
  // The board marks the same slot, also when updateData has moved on to another piece by itself.
  if (QNNewRoleBoard* board = getBoard()) board->setEquipSelect(piece.cellIndex);
}

void QNNewEquipUp::updateEquipInfo(const ItemInCell& piece) {
  const QNTextReader* row = piece_.getRow();
  setText(kName, row ? row->getString("name") : "");
  setTextColor(kName, QNPackageModel::getColorByQuality(row ? row->getInt("quality") : 0));
  Sprite* icon = row ? QNQualityIcon::CreateIconWithQualityByID(piece.cfgId, ITEM_TYPE_EQUIP) : nullptr;
  QNQualityIcon::AddQualityIconByIdAndType(icon, piece.cfgId, ITEM_TYPE_EQUIP, this, piece.uniqueId);
  put(kIconHolder, icon, kIcon);
  if (Node* hint = find<Node>(kNothingWorn)) hint->setVisible(!row);

  // What strengthening raises: only while it can go on, and the values only once it has begun.
  std::vector<EquipValue> values;
  // Without a next step the list stays empty, which blanks all the lines below.
  if (getNextStep()) values = items().getImprovableValues(piece.cfgId, piece.improveLevel);
  // Runs over all three lines, not over the values, so that a piece with fewer values clears the
  // lines of the one before. Values beyond the third are not drawn.
  for (size_t n = 0; n < kAttributeLines; ++n) {
    const int tag = kFirstAttributeText + 2 * static_cast<int>(n);
    const bool isThere = n < values.size();
    setText(tag, isThere ? QNPackageModel::getEquipValue(values[n].attribute) : "");
    // At level 0 the names stand without numbers. Later the two parts are added up: a value of 40
    // with a bonus of 5 gives "+45".
    setText(tag + 1, isThere && piece.improveLevel > 0 ? "+" + std::to_string(values[n].value + values[n].bonus) : "");
  }
}

void QNNewEquipUp::updateEquipLevel(const ItemInCell& piece) {
  const bool isAtTop = piece.improveLevel >= QNPackageModel::kLevelForUpgrade;
  // A piece above kLevelForUpgrade is drawn with that level.
  const uint32_t level = std::min(piece.improveLevel, QNPackageModel::kLevelForUpgrade);
  put(kLevelHolder, piece.cfgId != 0 ? createLevel(level) : nullptr, kLevel);
  // The level decides between the two buttons, so they are never shown together.
  setShown(kStrengthen, piece.cfgId != 0 && !isAtTop);
  setShown(kUpgrade, isAtTop);
}

void QNNewEquipUp::showMaterial(const ItemCost& material) {
  const bool isThere = material.cfgId != 0;
  setText(kMaterialName, isThere ? items().getItemNameById(ITEM_TYPE_PROPS, material.cfgId) : "");
  // What the player has, then what is needed: "3/5" means that two are short.
  const std::string count =
      std::to_string(items().getItemNumById(material.cfgId)) + "/" + std::to_string(material.count);
  setText(kMaterialCount, isThere ? count : "");
  Sprite* icon = isThere ? QNQualityIcon::CreateIconWithQualityByID(material.cfgId, ITEM_TYPE_PROPS) : nullptr;
  // Brings the icon to a width of 70: one of 100 is scaled by 0.7. The lower bound of 1 prevents a
  // division by zero for a picture without a width.
  if (icon) icon->setScale(kMaterialSize / std::max(icon->getContentSize().width, 1.0f));
  put(kMaterialHolder, icon, kMaterialIcon);
}

void QNNewEquipUp::showCopperPrice(const ItemInCell& piece) {
  auto* price = find<Label>(kCopperPrice);
  // From kLevelForUpgrade on the price is blank, since equipUpGrade checks materials and no
  // copper.
  const QNTextReader* step = piece.improveLevel < QNPackageModel::kLevelForUpgrade ? getNextStep() : nullptr;
  if (price) price->setText(step ? say("fushu") + std::to_string(step->getUInt("money_cost")) : "");
}

const QNTextReader* QNNewEquipUp::getNextStep() const {
  return items().getImproveDictByUniquedId(PACKAGE_WORN, piece_.uniqueId, true);
}

// Of the materials of an upgrade the first that is short, else the last.
ItemCost QNNewEquipUp::getMaterial() const {
  const GridItemData* piece = piece_.look();
  ItemCost material;
  if (piece && piece->improveLevel >= QNPackageModel::kLevelForUpgrade) {
    // Stops at the first material that is short. With 5 of 2 of the first and 1 of 3 of the
    // second, the second is returned. An entry with cfgId 0 is passed over and leaves the material
    // before it in place.
    for (const ItemCost& one : items().getUpgradeMaterials(piece->cfgId)) {
      if (one.cfgId != 0) material = one;
      if (items().getItemNumById(material.cfgId) < material.count) break;
    }
  } else if (const QNTextReader* step = getNextStep()) {
    material = {step->getUInt("item_cost"), step->getUInt("item_num")};
  }
  return material;
}

// --- strengthening and upgrading

void QNNewEquipUp::strengthen() {
  const GridItemData* piece = piece_.find();
  // While a request is on its way another tap does nothing, so one answer is awaited at a time.
  if (!piece || Quen::isPending(CS_MSG_IMPROVE_EQUIP)) return;
  // The guide moves on with the tap itself, whether or not the checks below let the request go
  // out.
  guideToNextStroke();
  if (!piece_.getRow()) return;
  // The limit is that of the piece's own row and is separate from kLevelForUpgrade. A piece at
  // level 5 with a limit of 5 gets the notice.
  if (piece->improveLevel >= piece_.getRow()->getUInt("improve_limit")) return notice::show("cant imoprove");
  const QNTextReader* step = getNextStep();
  if (QNModel::breakIf(!step)) return;
  const ItemCost material = getMaterial();
  // Material is checked before copper, and each shortage returns at once, so one tap opens one
  // offer at most and sends nothing.
  if (items().getItemNumById(material.cfgId) < material.count) return offer(material.cfgId);
  if (ownRole::number(ROLE_COPPER) < step->getUInt("money_cost")) {
    return hub().marketDialog->offerCopper(hub().getMainScene(), true, true);
  }
  // Takes the level from before the stroke and does not wait for the answer; the new level is
  // drawn when the items change.
  equipUpAni(piece->improveLevel);
  items().improveEquip(items().getCurrentMasterId(), piece->cellIndex);
  QNAudioManager::play("soundAndriod/music/qnEquipImprove.mp3");
}

void QNNewEquipUp::guideToNextStroke() {
  // All pointers to the button go first. Then the second or the third is shown if its step has
  // begun, and the return keeps it the only one; failing both, the pointer goes to the close
  // button.
  for (const GuidePointer& pointer : {kFirstStroke[1], kFirstStroke[0], kSecondStroke, kThirdStroke}) {
    pointer.hide(this);
  }
  for (const GuidePointer& pointer : {kSecondStroke, kThirdStroke}) {
    if (pointer.showIfBegun(this, getButton(kStrengthen))) return;
  }
  kEnoughStrokes.showIfBegun(this, getButton(kClose));
}

// The old level flies away in a flash.
void QNNewEquipUp::equipUpAni(uint32_t level) {
  constexpr float kSeconds = 1;
  Widget* holder = getWidget(kLevelHolder);
  if (!holder) return;
  // The flash of the last stroke is taken away, so that quick strokes do not pile up under one
  // tag.
  holder->removeChildByTag(kEffect);
  QNArmatrureLayer::create("PanelkitAni/qianghuatexiao0.png", "PanelkitAni/qianghuatexiao0.plist",
                           "PanelkitAni/qianghuatexiao.ExportJson", "qianghuatexiao", kEffect, holder)
      ->playAni(1);
  Node* digits = QNParts::add(holder, createLevel(level), {QNParts::middleOf(holder), QNParts::kCorner, 1000});
  // Each digit fades by itself while their parent carries them to (200, 200) in the holder's
  // space. The parent then removes itself, and the digits go with it.
  for (const Ptr<Node>& digit : digits->getChildren()) digit->runAction(actions::fadeOut(kSeconds));
  digits->runAction(actions::sequence({actions::moveTo(kSeconds, {200, 200}), actions::removeSelf()}));
}

void QNNewEquipUp::equipUpGrade() {
  if (!piece_.find() || Quen::isPending(CS_MSG_UPGRADE_EQUIP)) return;
  kAtUpgrade.hide(this);
  kUpgraded.showIfBegun(this, getButton(kClose));
  const QNTextReader* row = piece_.getRow();
  if (!row) return;
  if (row->getInt("can_upgrade") != 1) return notice::show("cant update");
  const std::vector<ItemCost> materials = items().getUpgradeMaterials(piece_.cfgId);
  // The button is shown from kLevelForUpgrade on, where getMaterial goes through the upgrade's
  // materials. If any is short it returns that one, so a single check covers them all.
  const ItemCost checked = getMaterial();
  if (items().getItemNumById(checked.cfgId) < checked.count) return offer(checked.cfgId);

  std::array<int32_t, 4> inBag{}, inDepot{};
  // The request names a place in the bag and one in the depot for each of four materials.
  // getUpgradeMaterials has to give at least four entries, unused ones included, because the index
  // is not compared with its size.
  for (size_t i = 0; i < inBag.size(); ++i) {
    inBag[i] = items().getItemIndexById(materials[i].cfgId, PACKAGE_BAG);
    inDepot[i] = items().getItemIndexById(materials[i].cfgId, PACKAGE_DEPOT);
  }
  items().upgradeEquip(items().getCurrentMasterId(), row->getInt("type"), inBag, inDepot);
}

// --- leaving

void QNNewEquipUp::leave() {
  kEnoughStrokes.hide(this);
  keepGuide();
}

// A player who could upgrade the piece right now is asked first.
void QNNewEquipUp::keepGuide() {
  // If the question is asked, the page stays open until the player agrees. A piece that is gone or
  // not due closes the page at once.
  const GridItemData* piece = piece_.find();
  const bool isDue = piece && items().isDueForUpgrade(*piece, ownRole::number(ROLE_LEVEL));
  if (!isDue) return yesCallBack();
  QNParts::questionBox(hub().getMainScene(), say("equipUpkeepguide"), {this, &QNNewEquipUp::yesCallBack});
}

// Calls the base version by name: the page's own leave() would ask the question again.
void QNNewEquipUp::yesCallBack() { QNBoardSide::leave(); }
