// Where the guide leads on the role's board: to a unit, a piece of its equipment, a tab.
#include "Hub.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/mission/QNMissionModel.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/board/QNNewEquipUp.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/board/QNNewRoleBoard.h"

namespace {

constexpr int kGemMark = 20015, kCultivationMark = 20016;  // labels over the tabs
constexpr uint32_t kUpgradeStep = 502;
constexpr int kRemindedSlot = 0, kRemindedUnit = 1;  // of the guide's public numbers

constexpr GuidePointer kToStrengthen{302, 50000}, kToGems{221, 50016};
constexpr GuidePointer kToCultivation[] = {{90261, 50002}, {261, 50002}, {241, 50008}, {90241, 50008}};
constexpr GuidePointer kAtWeapon{303, 50000}, kAtBestPiece{90303, 50000}, kAtShoes{222, 50018};

// An id of 0 means no main mission, so no data is looked up for it. The mission must both aim at
// strengthening and have the status accepted.
bool taskAsksToStrengthen() {
  const uint32_t id = tasks().getCurrentMainMissionID();
  const QNMissionData* task = id == 0 ? nullptr : tasks().getMissionDataByMissionId(id);
  return task && task->targetType == TARGET_STRENGTHEN && tasks().getMissionStatusById(id) == MISSION_ACCEPTED;
}

}  // namespace

// A begun upgrade step takes the whole turn and returns. Otherwise the three cases below run one
// after another, and since each calls choosePiece, the last one that applies decides which unit
// and slot stay chosen.
void QNNewRoleBoard::setUpGradeNewGuide() {
  if (guides().getIsBegin(kUpgradeStep)) return findPieceToUpgrade();
  if (items().getIsImprove()) {
    // Copied before clearCanPutInfo empties the source. Clearing the flag as well keeps a later
    // call from choosing the same piece again.
    const CanPutInfo justPutOn = items().getCanPutInfo();
    guidesImprove_ = true;
    choosePiece(justPutOn.masterIndex, slotIndexOf(justPutOn.slotType));
    items().clearCanPutInfo();
    items().setIsImprove(false);
  }
  int32_t unit = 0, slot = 0;
  if (taskAsksToStrengthen() && items().getHighQualityEquip(unit, slot)) {
    guidesImprove_ = true;
    choosePiece(unit, slot);
    // The step must be begun first, because showIfBegun shows a pointer only for a step that has
    // begun.
    guides().setStepIsBegin(kAtBestPiece.step);
    kAtBestPiece.showIfBegun(this, grid_->getChildByTag(slot));
  }
  if (guides().getPublicBoolParam(QNNewGuideModel::kPieceToUpgrade)) {
    choosePiece(guides().getPublicIntParam(kRemindedUnit), guides().getPublicIntParam(kRemindedSlot));
  }
}

void QNNewRoleBoard::findPieceToUpgrade() {
  guidesUpgrade_ = true;
  int32_t index = 0;
  for (const Unit& unit : getUnits()) {
    for (int slot = 0; slot < static_cast<int>(QNPackageModel::kSlots); ++slot) {
      // Slots count from 0 and equipment types from 1, so slot 3 asks for type 4. The first match
      // ends the search, with the role's pieces before those of its pets, and the level must be
      // equal, not merely higher.
      const GridItemData* piece = items().getItemByMasterIDAndEquipType(unit.id, slot + 1);
      if (piece && piece->improveLevel == QNPackageModel::kLevelForUpgrade) return choosePiece(index, slot);
    }
    ++index;
  }
  choosePiece(0, 0);
}

void QNNewRoleBoard::choosePiece(int32_t unit, int32_t slot) {
  if (unit < 0 || slot < 0) return;
  // Buttons are numbered by unit: 0 is the role at 12003, 2 the second pet at 12005. The unit goes
  // first, as the slot is meant for its equipment.
  updateLayerInfoByBtnTag(kRoleButton + unit);
  setEquipSelect(slot);
}

// A tab to which the guide leads is open, wherever the story stands.
void QNNewRoleBoard::pointAtTabs() {
  if (kToStrengthen.showIfBegun(this, getButton(kStrengthenTab))) setButtonEnabled(kStrengthenTab, true);
  for (const GuidePointer& pointer : kToCultivation) {
    if (pointer.showIfBegun(this, getWidget(kCultivationMark))) setButtonEnabled(kCultivationTab, true);
  }
  if (kToGems.showIfBegun(this, getWidget(kGemMark))) items().forGemInsterGuide();
}

void QNNewRoleBoard::guideOnToPage(int tab) {
  if (tab == kCultivationTab) {
    for (const GuidePointer& pointer : kToCultivation) pointer.hide(this);
  } else if (tab == kStrengthenTab) {
    kToStrengthen.hide(this);
    kToGems.hide(this);
    kAtWeapon.showIfBegun(this, grid_->getChildByTag(slotIndexOf(EQUIP_WEAPON)));
    kAtShoes.showIfBegun(this, grid_->getChildByTag(slotIndexOf(EQUIP_SHOES)));
  }
}

bool QNNewRoleBoard::onSlotChosen(int slot) {
  for (const GuidePointer& pointer : {kAtWeapon, kAtBestPiece, kAtShoes}) pointer.hide(this);
  // Remembered even when no strengthening page is open; the false result then tells the caller
  // that the piece is not shown there.
  selectedSlot_ = slot;
  QNNewEquipUp* page = getPanel()->getStrengthenPage();
  if (page) page->updateDataByIndex(slot);
  return page != nullptr;
}
