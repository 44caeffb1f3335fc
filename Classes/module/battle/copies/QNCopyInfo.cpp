/*
 * Fills a panel with the monsters, drops, cost and stamina of one copy, then turns its buttons
 * into a fight, a sweep or a purchase of stamina. Taps on those buttons go through one callback,
 * which rests the panel by clearing active_ before a fight or a sweep of one or five times is
 * sent. The panel wakes when the list of copies calls setActive, or by a timer when no answer
 * comes. Stamina is redrawn on news from the notifications, which are observed just while the
 * panel is on stage.
 */
#include "module/battle/copies/QNCopyInfo.h"

#include <algorithm>
#include <vector>

#include "Hub.h"
#include "News.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/copies/QNCopyListScene.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/result/AwardSlot.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/vip/QNVipData.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kName = 11001;
constexpr int kCost = 20002;
constexpr int kSweepHint = 20221;
constexpr int kFirstMonster = 3;  // the chieftain's slot
constexpr size_t kMostMonsters = 3;
constexpr int kChieftainMark = 6;
constexpr int kMonsterName = 20006;  // in a slot, like the next two
constexpr int kMonsterLevel = 20007;
constexpr int kMonsterCount = 20009;
constexpr int kFirstDrop = 7;
constexpr AwardSlot kDrop{12, 20012};
constexpr int kButtonPriority = 5;  // behind the result of a sweep
constexpr int kBoxTag = 102;
constexpr int kTaskBoard = 104;
constexpr int kDailyBoard = 105;
constexpr uint32_t kFullStamina = 200;
constexpr GuidePointer kAtSweepOnce{323, 50000};

}  // namespace

bool QNCopyInfo::init(uint32_t copyId, bool sweep) {
  copyId_ = copyId;
  const std::string name = QNInstanceMgr::getComCopyAttr(copyId, COPY_NAME);
  if (QNModel::breakIf(name.empty()) || !load("panelkit/fubenlist.json", Fit::Parent, kLayoutTag, 2)) return false;
  setText(kName, name);
  setText(kCost, QNInstanceMgr::getComCopyAttr(copyId, COPY_TILI));
  showStamina();
  showMonsters();
  showDrops();

  // Closing has its own callback and doesn't look at active_, so the panel can be left while a
  // request is out.
  setButtons({{kClose, &QNCopyInfo::dismiss}, {kBuyStamina, kFight, &QNCopyInfo::menuCallBack}}, kButtonPriority);
  // The sweep buttons get a callback and are shown just for a copy that may be swept.
  if (sweep) {
    setButtons({{kSweepFive, kSweepOnce, &QNCopyInfo::menuCallBack}, {kSweepOffline, &QNCopyInfo::menuCallBack}},
               kButtonPriority);
    for (const int tag : {+kSweepFive, +kSweepOnce, +kSweepOffline, kSweepHint}) setShown(tag, true);
  }
  if (instances().getChapterId() != QNInstanceMgr::kEliteList) {
    if (Node* board = QNCopyListScene::addBoard(this, 3, kTaskBoard, kDailyBoard)) board->setPosition(880, 530);
    if (sweep) kAtSweepOnce.showIfBegun(this, getButton(kSweepOnce));
  }
  return setModal(10, kClose);
}

void QNCopyInfo::onEnter() {
  QNPanel::onEnter();
  notifications::observe(news::kStamina, {this, &QNCopyInfo::showStamina});
}

void QNCopyInfo::onExit() {
  notifications::ignoreAll(this);
  QNPanel::onExit();
}

void QNCopyInfo::dismiss() {
  // The shade is a child of the parent, not of this panel, so closing alone would leave the list
  // dark.
  QNLayout::destroyBackGround(getParent(), QNCopyListScene::kBehindInfo);
  close();
}

// --- what it shows

// The first slot is the chieftain's. A copy whose id ends in 1 leaves it empty when it has none, unless it needs all
// three: then its third monster stands there.
void QNCopyInfo::showMonsters() {
  const auto counts = QNInstanceMgr::getMonsterIdsByCopyId(copyId_);
  std::vector<std::pair<uint32_t, uint32_t>> shown(counts.begin(), counts.end());
  shown.resize(std::min(shown.size(), kMostMonsters));
  const bool keepsFirstSlot = copyId_ % 10 == 1;
  auto chieftain =
      std::ranges::find_if(shown, [](const auto& monster) { return QNInstanceMgr::isChieftain(monster.first); });
  if (chieftain == shown.end() && keepsFirstSlot && shown.size() == kMostMonsters) --chieftain;
  const bool hasChieftain = chieftain != shown.end();
  // A rotation, not a swap, so the others keep their order behind the one that moves to the front.
  if (hasChieftain) std::rotate(shown.begin(), chieftain, chieftain + 1);
  setShown(kChieftainMark, hasChieftain);

  // The bool adds 0 or 1. Two monsters without a chieftain in a copy ending in 1 start at slot 4
  // and fill 4 and 5; in other copies they start at slot 3.
  int tag = kFirstMonster + (keepsFirstSlot && !hasChieftain);
  for (const auto& [monsterId, count] : shown) {
    Widget* slot = getWidget(tag++);
    if (!slot) continue;
    slot->setVisible(true);
    AwardSlot::setText(slot, kMonsterName, QNInstanceMgr::getMonsterNameById(monsterId));
    AwardSlot::setText(slot, kMonsterLevel, QNInstanceMgr::getMonsterLevelById(monsterId));
    AwardSlot::setText(slot, kMonsterCount, "X" + std::to_string(count));
  }
}

// The table doesn't say which of them are equipment.
void QNCopyInfo::showDrops() {
  const float room = getRoomBetween(kFirstDrop, kFirstDrop + 1);
  int tag = kFirstDrop;
  for (const uint32_t itemId : QNInstanceMgr::getCopyDrops(copyId_)) {
    // An id that the props don't know is taken for equipment.
    const bool isProps = items().getItemDictById(ITEM_TYPE_PROPS, itemId) != nullptr;
    kDrop.fill(getWidget(tag++), {isProps ? ITEM_TYPE_PROPS : ITEM_TYPE_EQUIP, itemId, 1}, room);
  }
}

void QNCopyInfo::showStamina() { setText(kStamina, QNFormat::text("%u/%u", ownRole::number(ROLE_TILI), kFullStamina)); }

// --- buttons

void QNCopyInfo::menuCallBack(int tag) {
  if (!active_) return;
  if (tag == kBuyStamina) return openMessageBox(kStaminaOffer);
  if (tag == kSweepOffline) return sweepOffline();
  // This is needed besides active_: a panel that was closed and opened again starts awake while
  // the old sweep may still be out. A fight isn't held up by it.
  if (tag != kFight && Quen::isPending(CS_MSG_START_MOP)) return;
  // A fight is checked for stamina like a single sweep.
  const uint32_t times = tag == kSweepFive ? 5 : 1;
  if (checkIfNeedBuyTiLi(times)) return openMessageBox(kStaminaShort);
  // Set after the checks, so that a tap which only opens a box leaves the panel awake.
  active_ = false;
  if (tag == kFight) return fight();
  reqMop(times);
  if (tag == kSweepOnce) kAtSweepOnce.hide(this);
}

bool QNCopyInfo::checkIfNeedBuyTiLi(uint32_t times) const { return !QNInstanceMgr::canMop(copyId_, times); }

void QNCopyInfo::fight() {
  // The timer of an earlier sweep may still run after its answer came, and would wake the panel in
  // the middle of starting the fight.
  unschedule(&QNCopyInfo::giveUpSweep);
  instances().fight(BATTLE_COPY, copyId_);
}

void QNCopyInfo::reqMop(uint32_t times) {
  instances().quickMop(copyId_, static_cast<int32_t>(times));
  // A fallback for when no answer comes; a result or a refusal wakes the panel sooner through
  // setActive.
  scheduleOnce(&QNCopyInfo::giveUpSweep, patience::kSeconds);
}

// The sweep's window opens in the town, so the list goes.
void QNCopyInfo::sweepOffline() {
  if (escorts().isEscorting()) return notice::show("escorting_girl", this);
  if (auto* list = dynamic_cast<QNCopyListScene*>(getParent())) list->popListScene();
  sweeps().reqStartOfflineMop(static_cast<int32_t>(copyId_));
}

// --- stamina

void QNCopyInfo::openMessageBox(BoxKind kind) {
  // A tap on the purchase goes straight to the offer; too little stamina asks first and reaches
  // the same offer through the box.
  if (kind == kStaminaOffer) return offerStamina();
  QNParts::questionBox(this, say("ap_noEnough_pay"), {this, &QNCopyInfo::offerStamina}, kBoxTag);
}

void QNCopyInfo::offerStamina() {
  if (Quen::isPending(CS_MSG_BUY_TILI)) return;
  // Full stamina refuses the purchase before any price is asked. The message goes on the parent,
  // not on this panel.
  if (ownRole::number(ROLE_TILI) >= kFullStamina) return notice::show("ap_enough", getParent());
  if (!vip().ensureCounts()) return;
  if (vip().getCanBuyTili()) {
    // The request is handed over as the step after the payment check; nothing is sent from here.
    return hub().payMessage->check(PAY_COPY_AND_TILI, vip().getBuyTiliCost(), this, {this, &QNCopyInfo::reqBuyTiLi},
                                   say("pay_buy_tili"));
  }
  if (QNMessageBox* box = vip().createLimitBox(VIP_BUY_TILI)) box->showOn(this);
}

void QNCopyInfo::reqBuyTiLi() { roles().reqBuyTiLI(); }
