/*
 * Shows the offer one tier at a time and sends the player on to take a gift or to recharge. It
 * first draws what QNFirstPayData already holds, while onEnter asks the server for newer values,
 * which arrive through updateTime and chooseDueTier. Each change of tier goes through showTier,
 * which sets selectedTier before it calls the methods that read it. Taking, recharging and the end
 * of the countdown all remove the panel.
 */
#include "module/FirstPay/QNNewFirstPay.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "module/FirstPay/QNFirstPayData.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/QNAward.h"
#include "module/model/QNAwardTable.h"
#include "module/model/QNPbDictListController.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;

namespace {

constexpr int kPriority = 80;
constexpr int kAmounts[QNFirstPayData::kTiers] = {100, 500, 1000};  // ingots to be bought
// The slots' tags start at 2000 and must stay below the icon's 2007, which leaves room for 7.
constexpr int kMostSlots = QNNewFirstPay::kIcon - QNNewFirstPay::kFirstSlot;

QNAwardTable::Awards awardsOf(unsigned tier) {
  const auto tiers = QNPbDictListController::createWithPdbAndHash("xml/recharge_package.pbd");
  // Without the table the list is empty, and showAwards then hides the slots.
  if (QNModel::breakIf(!tiers)) return {};
  return QNAwardTable::firstsOfList(tiers->getChildUintValueForKey(tier, "awardID"));
}

}  // namespace

bool QNNewFirstPay::init() {
  if (!load("panelkit/shouchong.json", Fit::Window, kLayout)) return false;
  QNAward::loadIcons();
  setButtons({
      {kClose, &QNNewFirstPay::remove},
      {kFirstTier, kLastTier, &QNNewFirstPay::clickPaymenu},
      {kRecharge, &QNNewFirstPay::recharge},
      {kTake, &QNNewFirstPay::take},
  });
  chooseDueTier();
  return setModal(kPriority, kClose);
}

void QNNewFirstPay::onEnter() {
  QNPanel::onEnter();
  firstPay().reqFistPayData();
}

// --- what it shows

void QNNewFirstPay::clickPaymenu(int tierButton) {
  // From now on a late answer from the server redraws this tier instead of switching to the one
  // that is due.
  hasChosen_ = true;
  showTier(tierButton);
}

void QNNewFirstPay::chooseDueTier() {
  const unsigned tier = hasChosen_ ? selectedTier : firstPay().getDueTier();
  // Tier 2 becomes the button 12002 + 2 - 1 = 12003; showTier turns it back into the tier.
  showTier(kFirstTier + static_cast<int>(tier) - 1);
}

void QNNewFirstPay::showTier(int tierButton) {
  selectedTier = static_cast<unsigned>(tierButton - kFirstTier + 1);
  for (int button = kFirstTier; button <= kLastTier; ++button) setButtonChosen(button, button == tierButton);
  setNumber(kAmount, kAmounts[selectedTier - 1]);
  showAwards();
  updateByGiftState();
}

// The layout says how many slots there are; those that the tier doesn't need are hidden.
void QNNewFirstPay::showAwards() {
  const QNAwardTable::Awards awards = awardsOf(selectedTier);
  for (int index = 0; index < kMostSlots; ++index) {
    const CltBattleResult* award = index < std::ssize(awards) ? &awards[static_cast<size_t>(index)] : nullptr;
    Widget* slot = getLayout()->findUIWidgetBytag(kFirstSlot + index);
    // A layout with fewer than 7 slots ends the loop here. That counts as a failure only when an
    // award is left without a slot.
    if (QNModel::breakIf(award && !slot) || !slot) return;
    showAward(slot, index, award);
  }
}

void QNNewFirstPay::showAward(Widget* slot, int index, const CltBattleResult* award) {
  // An award of this type gets an empty look, so its slot shows a count but neither icon nor name.
  const bool hasLook = award && award->type != Quen::Msg::ITEM_TYPE_YUELI;
  const QNAward::Look look = hasLook ? QNAward::getLook(award->type, award->id) : QNAward::Look{};
  Sprite* icon = look.icon.empty() ? nullptr : Sprite::createWithFrame(look.icon);
  if (icon && award->id != 0) QNQualityIcon::AddQualityIconByIdAndType(icon, award->id, award->type, this);
  put(kFirstSlot + index, icon, kIcon);
  slot->setVisible(award != nullptr);
  // Count and name have tags of their own and are emptied too, so that nothing of the former tier
  // remains beside a hidden slot.
  setText(kFirstCount + index, award ? std::to_string(award->count) : "");
  setText(kFirstName + index, look.name, getRoomBetween(kFirstName, kFirstName + 1));
}

void QNNewFirstPay::updateByGiftState() {
  const bool due = firstPay().canTake(selectedTier);
  setButtonEnabled(kTake, due);
  setButtonChosen(kTake, due);
}

void QNNewFirstPay::updateTime() {
  // The label takes hours, and the division by 3600.0 keeps the fraction: 5400 seconds are 1.5.
  const double hours = firstPay().getLeftTime() / 3600.0;
  // A label from an earlier answer is set anew, as a second one would lie over it under the same
  // tag.
  if (auto* running = getChild<QNCountDownLabel>(kCountdown)) return running->setTime(hours);
  QNCountDownLabel* countdown = QNCountDownLabel::create(hours, QNCountDownLabel::COUNTDOWN_HOURS);
  if (QNModel::breakIf(!countdown)) return;
  countdown->setPosition(1000, 550);
  countdown->setColor({255, 248, 140});
  countdown->timeEndCallback({this, &QNNewFirstPay::offerEnded});
  addChild(countdown, 10, kCountdown);
}

// --- what it does

void QNNewFirstPay::take() {
  firstPay().reqGetFirstPayAward(selectedTier);
  // The panel doesn't wait for the answer. QNFirstPayData stores the new state even when it finds
  // no panel.
  remove();
}

void QNNewFirstPay::recharge() {
  if (QNMainScene* scene = QNMainScene::get()) scene->openPayCharge();
  remove();
}

void QNNewFirstPay::offerEnded() {
  if (QNMainScene* scene = QNMainScene::get()) scene->changeFirstPayIcon(false);
  remove();
}
