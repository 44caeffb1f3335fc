/*
 * Fills the magic weapon's panel from the data that QNMagicWeaponData holds, and fills it again on
 * each kChanged notification while the panel is on stage. updateWeaponInfo() reads the row of the
 * current id and the one after it, and sets texts, stars, bar and buttons. The name, the stage and
 * the picture go through showStage(), which the arrows use too. Refining is left to a popup child
 * that sends the request itself, so its result comes back only through the notification.
 */
#include "module/magicWeapon/QNMagicWeapon.h"

#include <algorithm>

#include "Hub.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNPercent.h"
#include "module/magicWeapon/QNMagicWeaponData.h"
#include "module/magicWeapon/QNWeaponPicture.h"
#include "module/magicWeapon/QNWeaponRefine.h"
#include "module/model/QNSocketController.h"
#include "module/model/QNTextReader.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;
using Weapon = QNMagicWeaponData;

namespace {

constexpr int kButtonPriority = 51;  // after the popup
constexpr GuidePointer kToCommonRefine{2021, 4}, kToGoldRefine{2023, 4};

}  // namespace

bool QNMagicWeapon::init() {
  if (!load("panelkit/xianbao.json", Fit::Window, 0)) return false;
  setButtons({{kClose, &QNMagicWeapon::close}});
  setButtons({{kCommonRefine, kGoldRefine, &QNMagicWeapon::refine}, {kPrevious, kNext, &QNMagicWeapon::showUpAndDown}},
             kButtonPriority);
  // Must exist before updateWeaponInfo(), because showStage() uses picture_ without a null check.
  picture_ = QNParts::add(this, QNWeaponPicture::create(), {.at = {262, 73}, .z = 1});
  updateWeaponInfo();
  return setModal(80, kClose);
}

void QNMagicWeapon::onEnter() {
  QNPanel::onEnter();
  notifications::observe(Weapon::kChanged, {this, &QNMagicWeapon::updateWeaponInfo});
}

void QNMagicWeapon::onExit() {
  notifications::ignoreAll(this);
  // Asks for the role's attributes again only if a refining popup was opened, and only while there
  // is a connection to ask over.
  if (refineOpened_ && hub().getPropertyInstance() && hub().socketController->isConnected()) {
    roles().ReqAllInfo();
  }
  QNPanel::onExit();
}

// --- the own weapon

void QNMagicWeapon::updateWeaponInfo() {
  const int id = magicWeapon().getWeaponId();
  const QNTextReader* row = magicWeapon().findRow(id);
  // Until the first answer the weapon's id is 0 and findRow() gives null. The panel then stays as
  // the layout loaded it, and the next kChanged fills it.
  if (QNModel::breakIf(!row)) return;
  // 305 leads to 306, and 310 to 401. Null means that the table ends here, which disables refining
  // below.
  const QNTextReader* next = magicWeapon().findRow(Weapon::nextOf(id));
  setText(kDescription, row->getString("describe1"));
  showValues(kFirstValue, *row);
  showValues(kFirstNextValue, next ? *next : *row);
  setNumber(kGoldRefines, magicWeapon().getGoldRefines());
  // Returns to the role's own stage, even if the player was looking at another one when the change
  // came.
  showStage(Weapon::stageOf(id));
  showWeaponExp(magicWeapon().getExp(), row->getUInt("item_exp"));
  showWeaponStar(Weapon::starOf(id));
  for (const int button : {kCommonRefine, kGoldRefine}) setButtonEnabled(button, next != nullptr);
  if (!next) removeChildByTag(kPopup);
  kToCommonRefine.showIfBegun(this, getButton(kCommonRefine));
  kToGoldRefine.showIfBegun(this, getButton(kGoldRefine));
}

void QNMagicWeapon::showValues(int firstTag, const QNTextReader& row) {
  // The four texts have consecutive tags: from kFirstValue that is 20321 to 20324, from
  // kFirstNextValue 20329 to 20332. The order of the columns must match them.
  for (const char* column : {"PATK", "PDEF", "MDEF", "HP"}) setText(firstTag++, row.getString(column));
}

void QNMagicWeapon::showWeaponExp(uint32_t current, uint32_t needed) {
  // Odd numbers are logged and still shown as text. Only the bar is left alone, and only when
  // `needed` is 0.
  if (needed == 0 || needed < current) {
    QNModel::writeToLogFile("showWeaponExp       error!!!!!!!!!!!!!!!!!!!!!!!!!!!uCurrentExp = %u,nextExp = %u",
                            current, needed);
  }
  setText(kExp, QNFormat::text("%d/%d", current, needed));
  auto* bar = dynamic_cast<LoadingBarWidget*>(getLayout()->findUIWidgetByName("ProgressBar_6"));
  if (QNModel::breakIf(!bar) || needed == 0) return;
  bar->setPercent(static_cast<float>(QNPercent::ofBar(current, needed)));
}

void QNMagicWeapon::showWeaponStar(int stars) {
  for (int star = 1; star <= Weapon::kStars; ++star) setShown(star, star <= stars);
}

// --- looking at other stages

void QNMagicWeapon::showUpAndDown(int button) { showStage(shownStage_ + (button == kNext ? 1 : -1)); }

// The own stage shows the weapon with its real star, another stage its first star. With weapon
// 305, stage 3 reads row 305, stage 2 row 201 and stage 4 row 401. Without a row nothing changes,
// not even shownStage_.
void QNMagicWeapon::showStage(int stage) {
  const int ownStage = Weapon::stageOf(magicWeapon().getWeaponId());
  const QNTextReader* row =
      magicWeapon().findRow(stage == ownStage ? magicWeapon().getWeaponId() : Weapon::firstOfStage(stage));
  if (!row) return;
  shownStage_ = stage;
  setText(kName, row->getString("name"));
  setText(kStage, say("chinese" + std::to_string(stage)) + say("order"));
  setShown(kPrevious, stage > 1);
  // One stage beyond the own can be seen. With an own stage of 3, the arrow shows at 3 if row 401
  // exists, and is hidden at 4.
  setShown(kNext, stage <= ownStage && magicWeapon().findRow(Weapon::firstOfStage(stage + 1)));
  picture_->show(row->getString("item_icon"));
}

// --- refining

void QNMagicWeapon::refine(int button) {
  if (Quen::isPending(Quen::Msg::CS_MSG_WORSHIP_FAIRY_WEAPON)) return;
  if (button == kGoldRefine && magicWeapon().getGoldRefines() == 0) return notice::show("canotRefine", this);
  (button == kGoldRefine ? kToGoldRefine : kToCommonRefine).hide(this);
  // The popup is found by its tag, so an old one goes first and at most one is open.
  removeChildByTag(kPopup);
  QNWeaponRefine* popup = QNWeaponRefine::create(button == kGoldRefine ? REFINE_GOLD : REFINE_COMMON);
  if (!QNParts::put(this, popup, {.z = 2, .tag = kPopup})) return;
  QNLayout::setMidByAnchorPoint(popup);
  popup->beginGuide();
  refineOpened_ = true;
}
