/*
 * Runs the overlay of a team's fight with its bosses. While the copy lasts, poll asks for the
 * state; updateMutiCopyInfo draws the answer and, once none of the bosses told of has life left,
 * goes on to settle, which the clock calls as well. settle then asks for the award until
 * showMutiCopyResult gets it or the player leaves. Two flags keep this in order: ended_ stops the
 * polling and the attacks, settled_ lets the award come up just once. The buffs run beside this,
 * from two buttons to the room manager and back through updateBufInfo.
 */
#include "module/team/copy/QNMutiCopy.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/worldBoss/BonusIcon.h"
#include "module/battle/worldBoss/QNBufState.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/model/QNPbDictListController.h"
#include "module/scene/QNStageObject.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/copy/Damage.h"
#include "module/team/copy/QNMutiCopyAward.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;
using namespace Quen::Msg;
using QNParts::kCorner;

namespace {

constexpr int kTitle = 20215;
// Indexed by the boss's slot, so it needs as many places as TeamCopy::kBosses.
constexpr Vec2 kBossPlaces[] = {{435, 660}, {735, 660}, {435, 600}, {735, 600}};
constexpr float kPollInterval = 1;

// Rows of the buffs' table.
constexpr uint32_t kCopperRow = 3;
constexpr uint32_t kGoldRow = 4;

bool isAtMaximum(uint32_t row, uint32_t value) {
  const auto table = QNPbDictListController::createWithPdbAndHash("xml/buff_External.pbd");
  return table && value >= table->getChildUintValueForKey(row, "maximum");
}

}  // namespace

// --- building

bool QNMutiCopy::init(uint32_t copyId, double hours) {
  if (copyId == 0 || !load("panelkit/huodongditu.json", Fit::Scene, kLayout, 1)) return false;
  setPositionY(2 * QNLayout::getNewScenePosition().y);  // it hangs from the window's top, like the HUD beside it
  setButtons({{kLeave, &QNMutiCopy::leave}}, QNMenuController::kHudPriority);
  setText(kTitle, say("xunXianShiLian"));
  // This has to come before addBosses, which reads bosses_. An unknown copy leaves the defaults
  // with life 0, for which no cards are made.
  if (const std::optional<TeamCopy> copy = TeamCopy::find(copyId)) bosses_ = copy->readBosses();
  addBosses();
  addClock(hours);
  addBuffs();
  schedule(&QNMutiCopy::poll, kPollInterval);
  setTouchPriority(QNMenu::kPriority);
  setTouchEnabled(true);
  return hasWayOut(kLeave);
}

void QNMutiCopy::addBosses() {
  uint64_t total = 0;
  for (size_t i = 0; i < bosses_.size(); ++i) {
    const TeamCopy::Boss& boss = bosses_[i];
    total += boss.life;
    QNBossInfo* card = boss.life ? QNBossInfo::create(boss.life, boss.life, BOSS_OF_TEAM_COPY) : nullptr;
    // The tag follows the slot even if an earlier boss has no card: the third is 102 in any case,
    // and updateMutiCopyInfo finds it by that.
    if (!QNParts::put(this, card, {kBossPlaces[i], kCorner, 2, kFirstBoss + static_cast<int>(i)})) continue;
    card->setBossIndex(static_cast<int>(boss.id), boss.name);
  }
  // Four lives of 32 bits can exceed 32 bits together: 4 × 2,000,000,000 is 8,000,000,000, which
  // is cut to 4,294,967,295 instead of wrapping.
  const auto allLife = static_cast<uint32_t>(std::min<uint64_t>(total, UINT32_MAX));
  QNParts::put(this, QNBillBoard::create(allLife, BOSS_OF_TEAM_COPY), {{985, 235}, kCorner, 2, kDamageBoard});
}

void QNMutiCopy::addClock(double hours) {
  QNCountDownLabel* left = QNCountDownLabel::create(hours, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::put(getLayout(), left, {{1155, 636}, kCorner, QNUIEdit::kAddedZ})) return;
  left->setColor(colors::kRed);
  left->timeEndCallback({this, &QNMutiCopy::settle});
}

void QNMutiCopy::addBuffs() {
  const auto buy = [](uint32_t row) { return [row](Node*) { rooms().reqBuyBuff(row); }; };
  QNParts::put(this, QNBufState::create(QNBufState::kForCopper, buy(kCopperRow)),
               {{1043, 476}, kCorner, 3, kCopperBuff});
  QNParts::put(this, QNBufState::create(QNBufState::kForGold, buy(kGoldRow)), {{1163, 476}, kCorner, 3, kGoldBuff});
  QNMenu* bonus =
      QNParts::button(this, {.picture = "panelkit/shijieBOSS/BUFF.png", .priority = QNMenuController::kHudPriority},
                      {this, &QNMutiCopy::showBonusTip}, {{290, 545}, kCorner, 4, kBonus});
  // Hidden until updateBufInfo reports a first bonus.
  if (bonus) bonus->setVisible(false);
}

// --- the state of the copy

void QNMutiCopy::onEnter() {
  QNPanel::onEnter();
  poll();
}

void QNMutiCopy::poll() {
  if (!ended_) rooms().reqMutiCopyInfo();
}

void QNMutiCopy::updateMutiCopyInfo(const QuryMultiInfoRsp& info) {
  // Bosses are matched by position, not by id; the smaller of the two counts keeps both arrays in
  // range.
  const size_t told = std::min<size_t>(info.bossarray().size(), bosses_.size());
  bool isOneAlive = false;
  for (size_t i = 0; i < told; ++i) {
    const uint32_t life = info.bossarray(static_cast<int>(i)).curhp();
    // Counted before the test for a card, so a living boss without one still keeps the copy going.
    isOneAlive |= life > 0;
    auto* card = getChild<QNBossInfo>(kFirstBoss + static_cast<int>(i));
    if (!card) continue;
    card->changeBossLifeBar(life, bosses_[i].life);
    // Hiding the figure on the map also makes attack refuse it.
    QNStageObject* fallen = life == 0 ? QNMainScene::get()->getObjectByID(bosses_[i].npcId) : nullptr;
    if (fallen) fallen->setVisible(false);
  }
  if (auto* board = getChild<QNBillBoard>(kDamageBoard)) {
    board->updateMutiCopyBillBoard(rankByDamage(info.rolearray()), info.selfharm());
  }
  if (!isOneAlive) settle();
}

void QNMutiCopy::attack(const QNStageObject& boss) const {
  if (ended_ || !boss.isVisible()) return;  // he may have fallen on the way
  const uint32_t bossId = QNTextReader::toUInt(boss.typeId);
  instances().setTargetIndex(bossId);
  instances().fight(BATTLE_MULTI_COPY, bossId);
}

// --- more attack

Node* QNMutiCopy::getBonusItem() const {
  const auto* menu = getChild<QNMenu>(kBonus);
  return menu ? menu->getQNMenuItem() : nullptr;
}

void QNMutiCopy::updateBufInfo(const MultiCopyBuffInfo& info) {
  // Only a higher total is taken: at 30, a report of 30 or 20 changes nothing and 40 does. A first
  // report of 0 leaves the icon hidden too.
  if (info.totalbufvalue() <= buffs_.totalbufvalue()) return;
  buffs_ = info;
  // Both must be full; while one can still be bought, both buttons stay.
  if (isAtMaximum(kCopperRow, info.xianlinvalue()) && isAtMaximum(kGoldRow, info.yuanbaovalue())) {
    for (const int tag : {kCopperBuff, kGoldBuff}) {
      if (Node* button = getChildByTag(tag)) button->setVisible(false);
    }
  }
  if (Node* icon = getChildByTag(kBonus)) icon->setVisible(true);
  bonusIcon::lightUp(getBonusItem());
}

void QNMutiCopy::showBonusTip() { bonusIcon::showTip(getBonusItem(), kCopperRow, buffs_.totalbufvalue()); }

bool QNMutiCopy::onTouchBegan(const Touch& touch) {
  bonusIcon::hideTip(getBonusItem(), touch);
  return false;
}

// --- the end

// It may be refused, as when the server's clock isn't there yet.
void QNMutiCopy::settle() {
  // Sets the flag and reads its old value in one step, so a later call, from the clock or from an
  // answer still on its way, doesn't start the asking again.
  if (std::exchange(ended_, true)) return;
  askForAward();
  schedule(&QNMutiCopy::askForAward, patience::kSeconds);
}

void QNMutiCopy::askForAward() { rooms().reqMutiCopyResult(); }

void QNMutiCopy::leave() {
  ended_ = true;
  unschedule(&QNMutiCopy::askForAward);
  rooms().reqLeaveMutiCopy();
}

void QNMutiCopy::showMutiCopyResult(const MultiCopyPayment& payment) {
  ended_ = true;
  unschedule(&QNMutiCopy::askForAward);
  QNMutiCopyAward* award = settled_ ? nullptr : QNMutiCopyAward::create(payment);
  if (!QNParts::put(this, award, {.z = QNLayout::kTopZ, .tag = kAward})) return;
  // Set after the panel is in place, so a payment that could not be shown doesn't bar the next
  // one.
  settled_ = true;
  const Size window = getParent()->getContentSize();
  // The award is a child of this panel, which init moved, so the window's middle is first turned
  // into the panel's own coordinates.
  award->setPosition(toNode({window.width / 2, window.height / 2}) - QNParts::middleOf(award));
  setZ(kPanelZ);  // over the HUD's buttons
}
