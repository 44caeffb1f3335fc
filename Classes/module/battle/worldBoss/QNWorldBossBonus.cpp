// The world boss's map: buying a bonus to the attack, and the icon that tells how high it is.

#include "Hub.h"
#include "module/battle/worldBoss/BonusIcon.h"
#include "module/battle/worldBoss/QNBufState.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/battle/worldBoss/QNWorldBossManager.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"

using namespace engine;

namespace {

constexpr int kZ = 15;
constexpr int kOutcomeTag = 200;  // on a button

// Nothing on the map changes here. The request goes out, unless one is still pending, and the
// percentage moves only when the server's answer reaches the manager.
void xianLinAddAttackCallBack(Node* /*button*/) { worldBoss().reqAttackBuf(QNWorldBossManager::kBuyWithCopper); }
void yuanBaoAddAttackCallBack(Node* /*button*/) { worldBoss().reqAttackBuf(QNWorldBossManager::kBuyWithGold); }

}  // namespace

void QNWorldBoss::addBonusButtons() {
  QNParts::put(this, QNBufState::create(QNBufState::kForCopper, xianLinAddAttackCallBack),
               {.at = {1043, 476}, .z = kZ, .tag = kCopperBonus});
  QNParts::put(this, QNBufState::create(QNBufState::kForGold, yuanBaoAddAttackCallBack),
               {.at = {1163, 476}, .z = kZ, .tag = kGoldBonus});
  QNParts::button(this, {"panelkit/shijieBOSS/BUFF.png"}, {this, &QNWorldBoss::showBufTips},
                  {.at = {290, 545}, .z = kZ, .tag = kBonusIcon});
}

// The tag belongs to the menu around the item, so the item has to be taken out of it. Null as long
// as this layer has no such menu.
QNMenuItem* QNWorldBoss::getBonusIcon() const {
  const auto* menu = getChild<QNMenu>(kBonusIcon);
  return menu ? menu->getQNMenuItem() : nullptr;
}

// At 0 percent only the two purchase buttons show, at 40 the buttons and the icon, at 100
// (`kFullBonus`) only the icon.
void QNWorldBoss::showBonus() {
  const uint32_t percent = worldBoss().getAttackPercent();
  if (Node* icon = getChildByTag(kBonusIcon)) icon->setVisible(percent != 0);
  for (const int tag : {kCopperBonus, kGoldBonus}) {
    if (Node* button = getChildByTag(tag)) button->setVisible(percent < QNWorldBossManager::kFullBonus);
  }
}

// The buttons and the icon are refreshed first, so the answer to a plain query (`kAsk`) updates
// them too; it just gets no tip.
void QNWorldBoss::updateBufInfo() {
  showBonus();
  const QNWorldBossManager::BonusRequest request = worldBoss().getLastRequest();
  // For `kAsk` this picks the gold button, which has no effect because the next line returns
  // before using it.
  Node* button = getChildByTag(request == QNWorldBossManager::kBuyWithCopper ? kCopperBonus : kGoldBonus);
  if (request == QNWorldBossManager::kAsk || !button) return;
  // The percentage alone decides: an answer that leaves it at 20 counts as a failed purchase, one
  // that moves it from 20 to 30 as a success.
  if (!worldBoss().hasBonusChanged()) {
    return QNLayout::playNotifyTips(say("buyBufFail"), button, kOutcomeTag, colors::kRed);
  }
  QNLayout::playNotifyTips(say("buyBufSuccess"), button, kOutcomeTag, colors::kGreen);
  bonusIcon::lightUp(getBonusIcon());
}

void QNWorldBoss::showBufTips() {
  bonusIcon::showTip(getBonusIcon(), QNBufState::kForCopper, worldBoss().getAttackPercent());
}

void QNWorldBoss::hideBufTips(const Touch& touch) { bonusIcon::hideTip(getBonusIcon(), touch); }
