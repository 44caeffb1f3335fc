// The instance manager: sweeping a copy that has been won, while the player is there.

#include <algorithm>

#include "News.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/time/TimeUtils.h"
#include "module/model/QNTextReader.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNListener.h"

using namespace Quen::Msg;

namespace {

constexpr uint32_t kUsualTili = 5;  // of a sweep

void sendMop(int msgId, uint32_t copyId, int32_t times) {
  CltMsg request;
  StartMopRqst& mop = *request.mutable_msgbody()->mutable_startmop();
  mop.set_battleid(static_cast<int32_t>(copyId));
  mop.set_count(times);
  Quen::sendMsg(request, msgId);
}

}  // namespace

void QNInstanceMgr::NormalMop(uint32_t copyId, int32_t times) {
  // Noted before the server has answered; `finishMop` sets it back to 0.
  moppingCopyId_ = copyId;
  sendMop(CS_MSG_NORMAL_MOP, copyId, times);
}

void QNInstanceMgr::quickMop(uint32_t copyId, int32_t times) { sendMop(CS_MSG_START_MOP, copyId, times); }

void QNInstanceMgr::syncMop() { Quen::JustSendTheMsg(CS_MSG_MOP_SYNC); }
void QNInstanceMgr::endMop() { Quen::JustSendTheMsg(CS_MSG_MOP_END); }

void QNInstanceMgr::processMop(CCSvrMsg& message) {
  const bool hasRecords = message.getBody().has_moprecordinfo();
  switch (message.getMsgId()) {
    case CS_MSG_NORMAL_MOP:
      // This answer only confirms the sweep. Its records are asked for separately and come with
      // CS_MSG_MOP_SYNC, which is posted below.
      return syncMop();
    case CS_MSG_MOP_SYNC:
      if (!hasRecords) return;
      [[fallthrough]];
    // Posted even without records, unlike the sync above, so whoever hears it must check for them.
    case CS_MSG_START_MOP:
      return engine::notifications::post(news::kSweepResult, &message);
    case CS_MSG_MOP_RECORDS:
      if (!hasRecords) return;
      if (mopping_) adjustTime();
      addMopRecs(MOP_NORMAL, message.getBody().moprecordinfo());
      return notification();
    case CS_MSG_MOP_END:
      return finishMop();
    default:
      return;
  }
}

// The records themselves stay; `clearMopRecs` removes them.
void QNInstanceMgr::finishMop() {
  mopping_ = false;
  moppingCopyId_ = 0;
  mopSeconds_ = 0;
  mopCount_ = 0;
}

void QNInstanceMgr::countDown() {
  if (mopSeconds_ > 0) --mopSeconds_;
}

void QNInstanceMgr::adjustTime() { mopSeconds_ = TimeUtils::adjustTime(mopSeconds_, kSecondsOfSweep); }

std::vector<QNOneRecord> QNInstanceMgr::getMopRecords(EMOPTYPE type) const {
  return type < mopRecords_.size() ? mopRecords_[type] : std::vector<QNOneRecord>();
}

void QNInstanceMgr::clearMopRecs(EMOPTYPE type) {
  if (type < mopRecords_.size()) mopRecords_[type].clear();
}

void QNInstanceMgr::addMopRecs(EMOPTYPE type, const MopRecords& records) {
  if (type >= mopRecords_.size()) return;
  std::vector<QNOneRecord>& kept = mopRecords_[type];
  // Only records numbered above the highest one kept are new. With 4 as the highest, a push of 3,
  // 4 and 5 adds just 5. An empty list starts from 0, so numbers have to begin at 1.
  const int32_t last = kept.empty() ? 0 : std::ranges::max(kept, {}, &QNOneRecord::count).count;
  for (const MopOneRecord& record : records.mopuprecord()) {
    if (record.count() > last) kept.push_back(*QNOneRecord::createWithData(&record));
  }
  // The server's own total, which doesn't depend on how many records were added here.
  mopCount_ = records.ufinishcount();
}

bool QNInstanceMgr::canMop(uint32_t copyId, uint32_t times) {
  // Widened to 64 bits so that a large `times` can't wrap the product into a small one that seems
  // affordable.
  return ownRole::number(ROLE_TILI) >= uint64_t{times} * QNTextReader::toUInt(getComCopyAttr(copyId, COPY_TILI));
}

// What is left over doesn't count: 23 stamina allow 4 sweeps.
uint32_t QNInstanceMgr::getRestMopCount() { return ownRole::number(ROLE_TILI) / kUsualTili; }

void QNInstanceMgr::addListener(QNListener* listener) {
  if (listener) listeners_.insert(listener);
}

void QNInstanceMgr::notification() const {
  // `needUpdate` must not remove its own listener, as erasing it from the set would break this
  // loop.
  for (QNListener* listener : listeners_) listener->needUpdate();
}
