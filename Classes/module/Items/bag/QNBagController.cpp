/*
 * Runs the bag window: which items its list shows, and the slide that makes room for a panel on
 * its left. type_ picks the mask that updateItems hands to the list. Smelting and gem merging open
 * through slideAside, at whose end onSlidAside creates the panel that awaitedPanel_ names.
 * slideBack undoes this; the smelting panel calls it too when it closes. awaitedPanel_ is nonzero
 * only while a slide aside is under way.
 */
#include "module/Items/bag/QNBagController.h"

#include <array>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"
#include "module/Items/bag/QNBagGridItemsCtr.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/panel/QNParts.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/board/QNNewRoleAndEquipController.h"

using namespace engine;
using namespace itemUse;

namespace {

constexpr int kLayout = 5000;
constexpr int kSmeltMark = 20107;
constexpr int kPriority = 89;
constexpr int kSlideAction = 1;
constexpr GuidePointer kSmeltPointer{kSmeltGuide, 500};
// Indexed by Type, so the order must follow that enum: kGems is 2 and gives ITEM_MASK_GEM.
constexpr std::array<uint32_t, 5> kMasks = {0, ITEM_MASK_EQUIP, ITEM_MASK_GEM, ITEM_MASK_MATERIAL, ITEM_MASK_CAN_DROP};

}  // namespace

QNBagController* QNBagController::get() { return hud::find<QNBagController>(panelTags::kBag); }

bool QNBagController::init() {
  if (!load(kLayoutFile, Fit::Window, kLayout)) return false;
  setButtons(
      {{kClose, &QNBagController::menuCloseCallback}, {kFirstTab, kSmeltTab, &QNBagController::menuBagTypeCallback}});
  setText(kTitle, say("bag"));
  showTabs();
  if (!isFeatureOpen(kSmeltGuide)) lockSmeltTab();
  kSmeltPointer.showIfBegun(this, getWidget(kSmeltMark));

  items().clearSmeltData();
  table_ = QNParts::add(this, QNBagGridItemsCtr::create(), {.at = {45, 35}, .z = 1000});
  notifications::observe(QNDragBetweenGrideController::kItemsChanged, {this, &QNBagController::updateItems});
  return setModal(kPriority, kClose);
}

void QNBagController::updateItems() { table_->updateAllCell(kMasks[static_cast<size_t>(type_)]); }

// A running slide is stopped first, or its end would open a panel beside a bag that is going. With
// the gem panel open both go by remove(); otherwise the role's panel gets -1 in place of a gem's
// cell.
void QNBagController::menuCloseCallback() {
  awaitedPanel_ = 0;
  stopActionByTag(kSlideAction);
  if (QNGemNewUpgrade* gems = QNGemNewUpgrade::get()) {
    gems->remove();
    return remove();
  }
  closeSmelt();
  if (auto* role = QNNewRoleAndEquipController::get()) role->reSetSelf(-1);
  close();
}

// --- tabs

void QNBagController::menuBagTypeCallback(int tag) {
  if (!isSmelting() && !hud::isOpen(panelTags::kRoleBoard)) setBagType(tag - kFirstTab);
}

// Ignores a type outside kAll to kSmelting. type_ is set before slideBack runs, which turns
// kSmelting into kAll but leaves the newly chosen tab alone.
void QNBagController::setBagType(int type) {
  if (type < kAll || type > kSmelting) return;
  type_ = type;
  if (type == kSmelting) {
    openSmelt();
  } else if (isSmelting()) {
    closeSmelt();
    slideBack();
  }
  updateItems();
  showTabs();
}

void QNBagController::showTabs() {
  for (int type = kAll; type < kSmelting; ++type) setButtonChosen(kFirstTab + type, type == type_);
}

void QNBagController::lockSmeltTab() {
  QNMenuItem* tab = getButton(kSmeltTab);
  NineSlice* blank = NineSlice::create("gameUI/login/nicename_box.png");
  if (!tab || !blank) return;
  blank->setPreferredSize(tab->getContentSize());
  tab->setDisabledImage(blank);
  tab->setTextColor(QNMenuItem::kShaded);
  tab->setEnabled(false);
}

// --- the panels beside it

Vec2 QNBagController::placeAt(const Node* panel, float fraction) {
  // Gives the lower left corner, centred in height. In a design area 960 wide, a panel 400 wide at
  // 0.75 starts at 720 - 200 = 520; the rate and the scene's origin then turn that into a scene
  // position.
  const Size design = QNLayout::getDefalutSize();
  const Size size = panel->getContentSize();
  const Vec2 corner{design.width * fraction - size.width / 2, (design.height - size.height) / 2};
  return QNLayout::getNewScenePosition() + corner * QNLayout::getRate();
}

// True from the start of the slide, before the panel exists, so the tabs do not answer during
// those 0.3 seconds either.
bool QNBagController::isSmelting() const {
  return awaitedPanel_ == panelTags::kSmelt || hud::isOpen(panelTags::kSmelt);
}

void QNBagController::openSmelt() {
  kSmeltPointer.hide(this);
  if (QNGemNewUpgrade* gems = QNGemNewUpgrade::get()) gems->remove();
  const QNBagSmelt* smelt = QNBagSmelt::get();
  if (!smelt || smelt->isClosing()) slideAside(panelTags::kSmelt);
}

// Calls remove() and not the panel's own close(), which would send the bag sliding back.
void QNBagController::closeSmelt() {
  if (awaitedPanel_ == panelTags::kSmelt) awaitedPanel_ = 0;
  if (QNBagSmelt* smelt = QNBagSmelt::get()) smelt->remove();
  items().clearSmeltData();
}

void QNBagController::openNewGemUpgrade(int32_t cell) {
  closeSmelt();
  updateItems();
  QNGemNewUpgrade* gems = QNGemNewUpgrade::get();
  if (gems && !gems->isClosing()) return gems->setItemIndex(cell);
  awaitedGem_ = PickedItem(static_cast<uint32_t>(cell), PACKAGE_BAG);
  slideAside(panelTags::kGemUpgrade);
}

// Only the first request starts a slide; a later one changes what opens at its end. Asking for
// gems and then for smelting within the 0.3 seconds gives one slide and the smelting panel.
void QNBagController::slideAside(int panelTag) {
  if (std::exchange(awaitedPanel_, panelTag) == 0) glideTo(0.75f, 0.3f, {this, &QNBagController::onSlidAside});
}

void QNBagController::onSlidAside() {
  if (std::exchange(awaitedPanel_, 0) == panelTags::kSmelt) return popSmilt();
  popNewGemUpgrade();
}

void QNBagController::popSmilt() { popBeside(QNBagSmelt::create(), panelTags::kSmelt); }

void QNBagController::popNewGemUpgrade() {
  QNGemNewUpgrade* gems = QNGemNewUpgrade::create();
  // The gem is looked up again, as it may have left its cell during the slide; the panel then
  // opens without it.
  if (gems && awaitedGem_.find()) gems->setItemIndex(static_cast<int32_t>(awaitedGem_.index));
  popBeside(gems, panelTags::kGemUpgrade);
}

void QNBagController::popBeside(QNPanel* panel, int tag) {
  if (!panel) return slideBack();
  getParent()->removeChildByTag(tag);
  getParent()->addChild(panel, kPanelZ, tag);
  panel->setPosition(placeAt(panel, 0.25f));
  QNLayout::popUpWindow(panel);
}

void QNBagController::slideBack() {
  awaitedPanel_ = 0;
  glideTo(0.5f, 0.2f);
  if (type_ == kSmelting) type_ = kAll;
  updateItems();
  showTabs();
}

void QNBagController::glideTo(float middle, float seconds, Callback<> onEnd) {
  // The old slide goes together with its onEnd, so only the newest one can call back.
  stopActionByTag(kSlideAction);
  runAction(actions::sequence({actions::moveTo(seconds, placeAt(this, middle)), actions::call(std::move(onEnd))}),
            kSlideAction);
}
