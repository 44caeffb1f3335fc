/*
 * Keeps the local picture of a run in step with the server. Requests only send; the state of the
 * run changes mostly when processRsp() hands an answer to start(), takeRecords() or stop(). These
 * update flags, end time and records first, and then tell the window if it is open. The town's
 * timer drives the polls, and `count_` decides when they end.
 */
#include "module/OfflineMop/QNOfflineMopData.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "PanelTags.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/OfflineMop/QNOfflineMopLayer.h"
#include "module/common/panel/QNParts.h"
#include "module/common/time/QNTime.h"
#include "module/model/GlobalParam.h"
#include "module/newGuide/QNGuideLayer.h"

using namespace Quen::Msg;

namespace {

constexpr uint32_t kSmeltReminder = 102;
constexpr int kFullBagBox = 60001;  // on the town

QNOfflineMopLayer* openWindow() { return hud::find<QNOfflineMopLayer>(panelTags::kOfflineMop); }

void restartPolling() {
  QNMainScene* town = QNMainScene::get();
  if (!town) return;
  town->stopTimer();
  town->startReqTimer();
}

// The login award doesn't count: the day's first login opens it by itself.
bool hasWindow(const QNMainScene& town) {
  return std::ranges::any_of(town.getChildren(), [](const engine::Ptr<engine::Node>& child) {
    const int tag = child->getTag();
    return hud::isWindow(*child) && !hud::isAside(tag) && tag != panelTags::kLoginAward;
  });
}

// Nobody is looking at the run: the box leads to what it has brought, but not away from another window, such as the bag
// in which to make room. It takes the place of the one that asks whether to stop the run.
void tellOfFullBag(bool hasRecords) {
  QNMainScene* town = QNMainScene::get();
  if (!town) return;
  town->removeChildByTag(panelTags::kSweepNotice);
  town->removeChildByTag(kFullBagBox);
  QNMessageBox* box = QNParts::tipsBox(town, say("offlineMop_bagfull"), kFullBagBox);
  if (!box || !hasRecords) return;
  box->setOkCallback({town, [town] {
                        // Checked at the tap and not when the box appears, since another window
                        // may have opened in between.
                        if (!hasWindow(*town)) town->showOfflineMopLayer();
                      }});
}

}  // namespace

int32_t QNOfflineMopData::getSecondsOfSweep() { return globalParam::signedNumber("one_mop_time"); }
int32_t QNOfflineMopData::getSweepsOfRun() { return globalParam::signedNumber("max_mop_count"); }
// Stays at 0 once the end has passed, so callers needn't expect a negative time.
int64_t QNOfflineMopData::getLeftTime() const { return std::max<int64_t>(0, endTime_ - QNTime::getLocalTime()); }

// --- requests

void QNOfflineMopData::reqStartOfflineMop(int32_t copyId) {
  // Repeating the last copy keeps `copyId_` and awaits no panel, so the answer doesn't make
  // start() open the window.
  if (copyId != kLastCopy) {
    copyId_ = copyId;
    hud::awaitPanel(CS_MSG_START_OFFLINE_MOP);
  }
  CltMsg request;
  request.mutable_msgbody()->mutable_startofflinemoprqst()->set_battleid(copyId_);
  Quen::sendMsg(request, CS_MSG_START_OFFLINE_MOP);
}

void QNOfflineMopData::reqEndOfflineMop() { Quen::JustSendTheMsg(CS_MSG_STOP_OFFLINE_MOP); }

void QNOfflineMopData::reqLoginOfflineMopResult() { ask(true); }

void QNOfflineMopData::reqOnlineMopResult() {
  // Counting ahead ends the polls even if no new record comes. In a run of 10 the last poll goes
  // out at 10 and leaves 11; the next call stops the timer. Records that arrive set the count back
  // to their own number.
  if (sweeping_ && count_ <= getSweepsOfRun()) {
    ++count_;
    ask(false);
  } else if (QNMainScene* town = QNMainScene::get()) {
    town->stopTimer();
  }
}

// The polls rest while the phone sleeps, and are late then.
bool QNOfflineMopData::awaitLastRecords() {
  const bool hasAll = !records_.empty() && records_.back().count() >= getSweepsOfRun();
  if (!sweeping_ || getLeftTime() > 0 || hasAll) return false;
  // The order matters: while a request is under way, `endKnown_` isn't touched, so the single
  // question isn't used up. Once it has been asked and answered, this returns false even if
  // records are still missing, and the player isn't held up for good.
  if (!Quen::isPending(CS_MSG_OFFLINE_MOP_INFO) && !std::exchange(endKnown_, true)) ask(true);
  return Quen::isPending(CS_MSG_OFFLINE_MOP_INFO);
}

void QNOfflineMopData::ask(bool forAll) {
  CltMsg request;
  request.mutable_msgbody()->mutable_offlinemopinforqst()->set_isloginqry(forAll);
  Quen::sendMsg(request, CS_MSG_OFFLINE_MOP_INFO);
}

// --- answers

void QNOfflineMopData::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  const int id = message.getMsgId();
  if (id == CS_MSG_START_OFFLINE_MOP && body.has_startofflinemoprsp()) {
    start(body.startofflinemoprsp().battleid());
  } else if (id == CS_MSG_OFFLINE_MOP_INFO && body.has_offlinemopinforsp()) {
    takeRecords(body.offlinemopinforsp());
  } else if (id == CS_MSG_STOP_OFFLINE_MOP && body.has_stopofflinemoprsp()) {
    if (body.stopofflinemoprsp().stopresult() == 0) stop();
  }
}

void QNOfflineMopData::start(int32_t copyId) {
  if (copyId < 0) {
    // A negative id means that no run was started. The flag is cleared first; if the answer to
    // this question tells of time left in an unfinished run, takeRecords() sets it again.
    if (std::exchange(sweeping_, false)) reqLoginOfflineMopResult();  // the run before it may go on
    return;
  }
  copyId_ = copyId;
  sweeping_ = true;
  endKnown_ = false;
  // Widened before multiplying, so a long run can't overflow 32 bits. 20 sweeps of 600 seconds end
  // 12,000 seconds from now.
  endTime_ = QNTime::getLocalTime() + int64_t{getSecondsOfSweep()} * getSweepsOfRun();
  count_ = 0;
  records_.clear();
  if (openWindow()) {
    reqLoginOfflineMopResult();  // "again": the opener would close it
  } else if (hud::takeAwaited(CS_MSG_START_OFFLINE_MOP)) {
    QNMainScene::get()->enterOfflineMopLayer();
  }
  restartPolling();
}

void QNOfflineMopData::takeRecords(const OfflineMopInfoRsp& info) {
  for (const QNMopOneRecord& record : info.mopresult()) {
    // Answers may repeat records, which are told apart by their number. With 1 to 3 stored, an
    // answer with 1 to 4 adds only 4, and `count_` ends at 4.
    if (std::ranges::count(records_, record.count(), &QNMopOneRecord::count) == 0) records_.push_back(record);
    count_ = record.count();
    copyId_ = record.battleid();
    hasResult_ = true;
  }
  // Without this field the end known so far stands; a 0 that was sent means that the run is over.
  if (info.has_moplefttime()) {
    endTime_ = QNTime::getLocalTime() + info.moplefttime();
    endKnown_ = info.moplefttime() == 0;
  }
  if (info.moplefttime() > 0) hasResult_ = true;

  const bool isBagFull = info.isbagfull() == 1;
  if (isBagFull) {
    // A full bag ends the run here, but its records stay for the window to show.
    setHasMopResult(false);
  } else if (info.moplefttime() > 0 && !isComplete()) {
    // A run whose last record is in isn't taken up again, even if some time is left.
    sweeping_ = true;
    restartPolling();
  }
  if (QNOfflineMopLayer* window = openWindow()) {
    window->updateMopLayer(isBagFull);
  } else if (isBagFull) {
    tellOfFullBag(!records_.empty());
  }
}

void QNOfflineMopData::stop() {
  // Flags and records are cleared before the window is told, because showStopped() draws from
  // them.
  setHasMopResult(false);
  records_.clear();
  if (QNOfflineMopLayer* window = openWindow()) window->showStopped();
  if (QNMainScene* town = QNMainScene::get()) {
    QNGuideLayer::createGuideByType(kSmeltReminder, 0, town, {town, &QNMainScene::enterSmelt});
  }
}
