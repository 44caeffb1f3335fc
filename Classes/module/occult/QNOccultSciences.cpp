/*
 * Shows the team's sciences and lets the player raise them. The levels live in
 * QNOccultSciencesData; this panel looks up the row for each slot's id in its table and writes
 * level, bonus and cost from it. An upgrade only sends a request: the texts change when the data
 * posts kChanged, which leads back to updateLayer().
 */
#include "module/occult/QNOccultSciences.h"

#include "Hub.h"
#include "News.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/PTControl/QNPTController.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/dialogs/Notice.h"
#include "module/newGuide/GuidePointer.h"
#include "module/occult/QNOccultSciencesData.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

namespace {

constexpr int kSlots = QNOccultSciencesData::kSlots;
constexpr int kButtonPriority = 51;
constexpr GuidePointer kToUpgrade{2032, 849}, kToClose{2033, 849, false};

int32_t idOf(int slot) { return hub().getOccultSciencesData()->getOccultLevByIndex(static_cast<uint32_t>(slot)); }

bool canPay(const QNTextReader& row) {
  const int type = row.getInt("cost_type");
  // A cost type that the protocol doesn't know counts as not payable.
  if (!Quen::Msg::EItemType_IsValid(type)) return false;
  return roles().getNumByItemtype(static_cast<Quen::Msg::EItemType>(type)) >= row.getUInt("cost_quantity");
}

}  // namespace

QNOccultSciences::QNOccultSciences() : table_(QNPTController::create("xml/teamskill.cfg")) {}
QNOccultSciences::~QNOccultSciences() = default;

bool QNOccultSciences::init() {
  if (!load("panelkit/mishu.json", Fit::Window, 0)) return false;
  setButtons({{kClose, &QNOccultSciences::close}});
  // Each range covers six tags, 12011 to 12016 and 12021 to 12026, so that a tag less the first of
  // its range is the slot.
  setButtons(
      {
          {kFirstSkill, kFirstSkill + kSlots - 1, &QNOccultSciences::rest},
          {kFirstUpgrade, kFirstUpgrade + kSlots - 1, &QNOccultSciences::upgrade},
      },
      kButtonPriority);
  for (int slot = 0; slot < kSlots; ++slot) {
    if (QNMenu* skill = getMenu(kFirstSkill + slot)) skill->setTouchEffectEnable(false);
    setText(kFirstUpgrade + slot, say("Skill_Upgrade"));
  }
  return setModal(80, kClose);
}

void QNOccultSciences::onEnter() {
  QNPanel::onEnter();
  notifications::observe(QNOccultSciencesData::kChanged, {this, &QNOccultSciences::updateLayer});
  notifications::observe(news::kPotential, {this, &QNOccultSciences::changePotentialValue});
  // News is observed only while the panel is on the stage, so anything that changed before is
  // caught up with here.
  updateLayer();
}

void QNOccultSciences::onExit() {
  notifications::ignoreAll(this);
  QNPanel::onExit();
}

void QNOccultSciences::begainGuide() {
  guides().setStepIsBegin(kToUpgrade.step);
  updateLayer();
}

const QNTextReader* QNOccultSciences::findRow(int slot) const {
  const int32_t id = idOf(slot);
  // Null also when the table didn't load or has no row for the id, so callers can't take null to
  // mean "not learnt".
  return table_ && id != QNOccultSciencesData::kNotLearnt ? table_->objectForKey(static_cast<uint32_t>(id)) : nullptr;
}

void QNOccultSciences::updateLayer() {
  for (int slot = 0; slot < kSlots; ++slot) showSlot(slot);
  changePotentialValue();
  // The pointer needs a first science with a row, since its upgrade button is disabled otherwise.
  kToUpgrade.showWhile(findRow(0) != nullptr, this, getButton(kFirstUpgrade));
}

void QNOccultSciences::showSlot(int slot) {
  const bool isLearnt = idOf(slot) != QNOccultSciencesData::kNotLearnt;
  const QNTextReader* row = findRow(slot);
  // Three cases: with a row its values are shown; an unlearnt science shows zeros under its cover;
  // a learnt one without a row shows blank texts, as zeros would be untrue.
  const bool isBlank = QNModel::breakIf(isLearnt && !row);
  setButtonEnabled(kFirstSkill + slot, isLearnt);
  setButtonEnabled(kFirstUpgrade + slot, row != nullptr);
  setShown(kFirstCover + slot, !isLearnt);

  const auto number = [row](const char* column) { return std::to_string(row ? row->getUInt(column) : 0); };
  const auto write = [&](int tag, const std::string& text) { setText(tag, isBlank ? "" : text); };
  // Slot 2 begins at 20001 + 6 = 20007 for the level, with the bonus at 20008 and the cost at
  // 20009.
  const int first = kFirstText + 3 * slot;
  write(first, number("teamSkill_lev") + say("Mop_level"));
  write(first + 1, "+" + number("attribute_quantity"));
  write(first + 2, "-" + number("cost_quantity"));
  write(kFirstCurrency + slot,
        row ? QNInstanceMgr::getAwardNameByType(row->getInt("cost_type")) : say("wordpotential"));
}

void QNOccultSciences::changePotentialValue() { setNumber(kPotential, ownRole::number(ROLE_POTENTIAL)); }

void QNOccultSciences::upgrade(int button) {
  const int slot = button - kFirstUpgrade;
  const QNTextReader* row = findRow(slot);
  // While an answer is pending the row is still that of the old level, so a second tap is ignored.
  if (!row || Quen::isPending(Quen::Msg::CS_MSG_UP_TEAM_MYSTERY)) return;
  if (!canPay(*row)) return notice::show("potentialNotEnough", this);
  hub().getOccultSciencesData()->reqUpgradeOccult(static_cast<uint32_t>(slot));
  kToUpgrade.hide(this);
  kToClose.showIfBegun(this, getButton(kClose));
}
