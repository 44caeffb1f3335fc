/*
 * Keeps the HUD in step with a running sweep. While it runs, other operations can be turned down
 * with a notice whose "yes" asks for the sweep to end. Its results are fetched by a timer in two
 * phases: a single wait for the round under way, and then a steady interval; stopping clears both.
 * Apart from that, a reminder suggests sweeping and leads to the list of the player's highest
 * chapter.
 */
#include "Hub.h"
#include "QNMenuController.h"
#include "QNMessageBox.h"
#include "engine/services/Settings.h"
#include "hud/Prompts.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/common/panel/QNParts.h"
#include "module/common/time/QNTime.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

namespace {

constexpr int kNoticeZ = 60000;
constexpr int64_t kFirstPollGrid = 180;
constexpr uint32_t kSweepReminder = 110;
constexpr uint64_t kPowerForSweeping = 20000;

void startPolling(QNMenuController& hud) {
  const int32_t interval = QNOfflineMopData::getSecondsOfSweep();
  // An interval of 0 or less starts no timer.
  if (interval > 0) hud.schedule(&QNMenuController::reqStartMop, static_cast<float>(interval));
}

// The role's own power plus that of each pet, whether or not it stands in the formation.
uint64_t getPowerWithAllPets() {
  uint64_t power = ownRole::number(ROLE_POWER);
  for (const Quen::QNPetsConfig& pet : pets().getAllPetConfig()) {
    power += roles().getU32RoleAtributeById(pet.id, ROLE_POWER);
  }
  return power;
}

}  // namespace

// --- what can't be done meanwhile

bool QNMenuController::refuseDuringSweep() {
  // True means that the caller must give up its operation; the player has been told why.
  if (!sweeps().isSweeping()) return false;
  messageForOffline();
  return true;
}

void QNMenuController::messageForOffline() {
  // The tag keeps it to one notice, however often the player tries.
  if (getChildByTag(panelTags::kSweepNotice)) return;
  QNMessageBox* box = QNParts::tipsBox(this, say("mopTips"), panelTags::kSweepNotice);
  if (!box) return;
  box->setYesNoCallback({this, &QNMenuController::offlineYesCallBack}, {this, &QNMenuController::offlineNoCallBack});
  box->setZ(kNoticeZ);
}

void QNMenuController::offlineYesCallBack() { sweeps().reqEndOfflineMop(); }

void QNMenuController::offlineNoCallBack() { removeChildByTag(panelTags::kSweepNotice); }

// --- polling

// A sweep that has just begun is in step already; of an older one the round that is under way is waited for.
void QNMenuController::startReqTimer() {
  const int64_t left = sweeps().getLeftTime();
  const int64_t whole = int64_t{QNOfflineMopData::getSecondsOfSweep()} * QNOfflineMopData::getSweepsOfRun();
  if (left == whole) return startPolling(*this);
  // With 400 seconds left the first wait is 400 % 180 = 40. With 360 the remainder is 0, and a
  // full 180 is waited instead of none.
  const int first = static_cast<int>(left % kFirstPollGrid == 0 ? kFirstPollGrid : left % kFirstPollGrid);
  QNModel::writeToLogFile("first lefttime = %d", first);
  scheduleOnce(&QNMenuController::firstReqMop, static_cast<float>(first));
}

void QNMenuController::firstReqMop() {
  // The timer starts before the request, so that a stop brought by the answer finds it running and
  // can remove it.
  startPolling(*this);
  sweeps().reqOnlineMopResult();  // which may stop it again
}

void QNMenuController::reqStartMop(float seconds) {
  QNModel::writeToLogFile("reqStartMop after %.1f s", static_cast<double>(seconds));
  sweeps().reqOnlineMopResult();
}

void QNMenuController::stopTimer() {
  // Either phase may be the current one, so both are removed.
  unschedule(&QNMenuController::firstReqMop);
  unschedule(&QNMenuController::reqStartMop);
}

// --- the reminder, for a strong player who has fought in the tower today and has no stamina left

void QNMenuController::openOfflineMopKeepGuide() {
  const std::string today = QNTime::getDateString();
  // The setting holds a date, so an entry from an earlier day doesn't count.
  const bool fought = engine::settings::getText("offlineguide") == today;
  QNModel::writeToLogFile(fought ? "isskybattle is true-----key = %s" : "isskybattle is false---key = %s",
                          today.c_str());
  // The power is summed up last, and exactly 20000 isn't enough.
  if (!fought || ownRole::number(ROLE_TILI) != 0 || getPowerWithAllPets() <= kPowerForSweeping) return;
  hud::remind(*this, kSweepReminder, &QNMenuController::offlineGuideCallBack);
}

void QNMenuController::offlineGuideCallBack() {
  // The chapter is what stands above the last six digits: 12003004 gives 12. Outside 10 to 17 the
  // "yes" does nothing.
  const uint32_t chapter = roles().getMaxCopyId() / 1000000;
  if (chapter < 10 || chapter > 17) return;
  guides().setPublicBoolParam(true, QNNewGuideModel::kOfflineSweep);
  enterCopyList(chapter);
}
