/*
 * Keeps the event buttons in step with the server's clock. On entering, listDailyCalls() turns the
 * event tables into hours of the day and onEnter() registers them with QNLoopCallFunction;
 * onExit() takes the same list back. When called, the event methods read the table and the clock
 * afresh, set a button's status and then let the HUD controller act on it. That controller is the
 * parent node, and without it, or without a menu manager, no button is touched.
 */
#include "module/common/hud/QNMenuItemIconCtrl.h"

#include <set>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "hud/Prompts.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/worldBoss/QNWorldBossManager.h"
#include "module/chat/mail/QNMailMgr.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/time/QNLoopCallFunction.h"
#include "module/gameHelper/QNHelperMgr.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/vip/QNVipData.h"

namespace {

// Reminders that an event is about to start; the next number says that it has.
constexpr uint32_t kTeamCopySoon = 115;
constexpr uint32_t kWorldBossSoon = 117;

void setOpen(uint32_t buttonTag, bool open) {
  hudButtons().setButtonStatus(buttonTag, open ? BUTTON_OPEN : BUTTON_LOCKED);
}

// 0: none. Only the hour in which a window opens has reminders, and only its minutes are compared.
uint32_t chooseReminder(const EventTimes::Window& window, int now, uint32_t soon) {
  // With opening 1200, start 1210 and end 1230, minute 1205 gives `soon`, 1215 gives `soon` + 1,
  // and 1230 gives 0.
  if (now / 60 != window.opening / 60) return 0;
  if (now % 60 < window.start % 60) return soon;
  // An end at 1260 has minute 0, which no minute is below; as 60 it lets 1259 still count.
  const int end = window.end % 60 ? window.end % 60 : 60;  // a full hour: after the last minute
  // The first test matters when the start lies in the next hour: with opening 1190 and start 1200,
  // 1195 has minute 55, past the start's minute 0, though nothing has started.
  return now >= window.start && now % 60 < end ? soon + 1 : 0;
}

// Without a manager he doesn't count as over, so the clock alone decides about his button.
bool isWorldBossOver() {
  const QNWorldBossManager* event = hub().getWolrdBossMgr();
  return event && !event->canBeEntered();
}

}  // namespace

// --- the day

std::vector<QNMenuItemIconCtrl::DailyCall> QNMenuItemIconCtrl::listDailyCalls() {
  using Self = QNMenuItemIconCtrl;
  std::vector<DailyCall> calls = {
      {0, &Self::refreshDailyCounts},  {0, &Self::refreshVipdata},      {0, &Self::manageLoginAward},
      {12, &Self::updateGetTiliTimer}, {18, &Self::updateGetTiliTimer}, {0, &Self::updateGirlData},
  };
  for (const auto& [event, manage] : {std::pair{EventTimes::kWorldBoss, &Self::manageWorldBoss},
                                      std::pair{EventTimes::kIngotRealm, &Self::manageGamble},
                                      std::pair{EventTimes::kTeamCopy, &Self::manageMutiBoss}}) {
    // A missing row becomes an empty list of windows, and so adds no calls.
    const EventTimes times = EventTimes::read(event).value_or(EventTimes{});
    // A set, because the opening equals the start where an event has no ready time, and one round
    // may end as the next opens; each moment is to be registered once per event.
    std::set<int> moments;
    for (const EventTimes::Window& window : times.windows) moments.insert({window.opening, window.start, window.end});
    for (const int moment : moments) calls.push_back({EventTimes::toHours(moment), manage});
  }
  // The server's day and its events may begin a little late.
  calls.push_back({EventTimes::toHours(QNHelperMgr::kMinutesLate), &Self::refreshLateCounts});
  for (const EventTimes::Window& window : EventTimes::read(EventTimes::kWorldBoss).value_or(EventTimes{}).windows) {
    calls.push_back({EventTimes::toHours(window.start + 1), &Self::lookForWorldBoss});
  }
  return calls;
}

void QNMenuItemIconCtrl::onEnter() {
  Node::onEnter();
  // The list is kept because removal needs the same hours and method pointers that were added.
  // Without a HUD it stays empty and nothing is registered.
  if (getHud()) dailyCalls_ = listDailyCalls();
  for (const DailyCall& daily : dailyCalls_) QNLoopCallFunction::AddFunctionToLoop(this, daily.hour, daily.call);
}

void QNMenuItemIconCtrl::onExit() {
  // Emptying the list while taking it means that a second exit has nothing left to remove.
  for (const DailyCall& daily : std::exchange(dailyCalls_, {})) {
    QNLoopCallFunction::RemoveFunctionFromLoop(this, daily.hour, daily.call);
  }
  Node::onExit();
}

QNMenuController* QNMenuItemIconCtrl::getHud() const {
  return hub().getMenuManager() ? dynamic_cast<QNMenuController*>(getParent()) : nullptr;
}

void QNMenuItemIconCtrl::refreshDailyCounts() {
  auto* scene = dynamic_cast<QNMainScene*>(getHud());
  // The scene is tested first, so under any other HUD isNextDay() isn't even called.
  if (!scene || !dailyHelper().isNextDay()) return;
  dailyHelper().isNextDayEverywhere();  // where it is late already, one look is enough
  scene->reqDailyCounts();
  manageEvents();  // what ended yesterday, also while the phone slept
}

// At midnight a late server has answered with yesterday's.
void QNMenuItemIconCtrl::refreshLateCounts() {
  auto* scene = dynamic_cast<QNMainScene*>(getHud());
  if (!scene || !dailyHelper().isNextDayEverywhere()) return;
  scene->reqDailyCounts();
  refreshVipdata();
  updateGirlData();
}

void QNMenuItemIconCtrl::refreshVipdata() {
  QNVipData* vip = hub().vipData.get();
  if (!QNModel::breakIf(!vip)) vip->reqVipData();
}

void QNMenuItemIconCtrl::manageLoginAward() { QNLoginAward::reqLoginState(); }

// The stamina of noon and evening comes by mail.
void QNMenuItemIconCtrl::updateGetTiliTimer() {
  if (QNMailMgr* mailbox = hub().getMailMgr()) mailbox->reqMailInfo();
}

void QNMenuItemIconCtrl::updateGirlData() {
  if (const auto& escort = hub().escortGirlData) escort->syncMyGirl();
}

// --- events

void QNMenuItemIconCtrl::manageEvents() {
  manageWorldBoss();
  manageGamble();
  manageMutiBoss();
}

void QNMenuItemIconCtrl::manageWorldBoss() {
  QNMenuController* town = getHud();
  // No HUD and no row both end as nullopt, so the one test below covers them.
  const std::optional<EventTimes> times = town ? EventTimes::read(EventTimes::kWorldBoss) : std::nullopt;
  if (!times) return;
  const int now = EventTimes::now();
  const EventTimes::Window* window = times->findOpen(now);
  if (window && isWorldBossOver()) worldBoss().reqWorldBossInfo();  // or was that the one before?
  // In the ready time the button is open whatever the manager says, as its state may be that of
  // the last fight. From the start on he must not be over either: with opening 1190 and start
  // 1200, 1195 opens it, while 1200 does so only if isWorldBossOver() is false.
  const bool open = window && (now < window->start || !isWorldBossOver());
  setOpen(buttonTags::kWorldBoss, open);
  town->openWorldBoss();
  if (!open) return;
  const uint32_t reminder = chooseReminder(*window, now, kWorldBossSoon);
  // Both reminders, 117 and 118, are checked under the number of the first.
  if (reminder && guides().checkKeepGuideIsNeedbegain(kWorldBossSoon)) {
    hud::remind(*town, reminder, &QNMenuController::enterWolrdBoss);
  }
  QNModel::writeToLogFile("QNMenuItemIconCtrl::manageWorldBoss 111111111111111");
}

// When he has come meanwhile, the answer opens his button.
void QNMenuItemIconCtrl::lookForWorldBoss() {
  const std::optional<EventTimes> times = EventTimes::read(EventTimes::kWorldBoss);
  // No HUD is needed, since this changes no button itself. It asks only when clock and manager
  // disagree: a window is open, yet he counts as over.
  if (times && times->findOpen(EventTimes::now()) && isWorldBossOver()) worldBoss().reqWorldBossInfo();
}

void QNMenuItemIconCtrl::manageMutiBoss() {
  QNMenuController* town = getHud();
  const std::optional<EventTimes> times = town ? EventTimes::read(EventTimes::kTeamCopy) : std::nullopt;
  if (!times) return;
  const int now = EventTimes::now();
  const EventTimes::Window* window = times->findOpen(now);
  // Here the clock alone decides: outside the windows the button is locked and no reminder is
  // chosen.
  setOpen(buttonTags::kTeamCopy, window != nullptr);
  town->openMultyCopy();
  const uint32_t reminder = window ? chooseReminder(*window, now, kTeamCopySoon) : 0;
  if (reminder) hud::remind(*town, reminder, &QNMenuController::reqMutiCopyInfo);
}

// It has one window a day, and no time to get ready.
void QNMenuItemIconCtrl::manageGamble() {
  QNMenuController* town = getHud();
  const std::optional<EventTimes> times = town ? EventTimes::read(EventTimes::kIngotRealm) : std::nullopt;
  if (!times || times->windows.empty()) return;
  const EventTimes::Window& window = times->windows.front();
  const int now = EventTimes::now();
  // Compared with the start, not the opening. With start 600 and end 660, 600 opens the button and
  // 660 locks it.
  setOpen(buttonTags::kIngotRealm, window.start <= now && now < window.end);
  town->openGamble();
}

void QNMenuItemIconCtrl::updateZhaoCaiItemIcon(bool active) {
  QNMenuController* town = getHud();
  if (QNModel::breakIf(!town)) return;
  // The caller decides here, not the clock, so manageEvents() leaves this button alone.
  setOpen(buttonTags::kWorship, active);
  town->openZhaoCai();
}
