/*
 * Holds the role's escort between the server's answers and reads the girls' table for the panels.
 * Requests go out through small methods; answers enter through `processRsp`, which updates the
 * state and then calls the open panel, if there is one. A start is recorded at once by the local
 * clock, and the role info that comes later replaces it. A check each second notices when the time
 * is up and asks for the end, which is repeated with growing pauses while the server still reports
 * the escort as running.
 */
#include "module/battle/escort/QNEscortGirlData.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scheduler.h"
#include "hud/Panels.h"
#include "module/battle/escort/QNEscortAndRob.h"
#include "module/battle/escort/QNEscortGirl.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/time/QNTime.h"
#include "module/model/GlobalParam.h"

using namespace Quen::Msg;

namespace {

// Seconds added to `QNTime`, and also the tolerance when two start times are compared.
constexpr int64_t kLag = 5;
constexpr float kAskAgain = 5;  // seconds; then twice as long each time
constexpr float kLongestPause = 60;
constexpr int kUnderWay = 0x2025;  // the practice server's word for it
// Indexed by `QN_GIRL_DIC_ROWID`, so the order must match the enum. The assertion below notices a
// missing column, but not two that are swapped.
constexpr const char* kColumns[] = {
    "girl_name", "condition1",   "condition2",  "head_pic",        "pic_id",         "stage_id",
    "type",      "prod_id",      "prod_count",  "loot_fail_scale", "loot_win_scale", "award_type1",
    "award_id1", "award_count1", "award_type2", "award_id2",       "award_count2",   "award_type3",
    "award_id3", "award_count3", "rob_count",   "speed_up_count",
};
static_assert(std::size(kColumns) == GIRL_SPEED_UP_PRICE + 1);

// The choice and the road use the same tag, so callers name the type they want and must expect
// null.
template <class Panel>
Panel* findPanel() {
  return hud::find<Panel>(panelTags::kEscort);
}

}  // namespace

QNEscortGirlData::QNEscortGirlData() : girls_(QNPbDictListController::createWithPdbAndHash("xml/girlsend_config.pbd")) {
  QNModel::breakIf(!girls_);
  // Runs apart from any panel, so an escort also ends while neither the choice nor the road is
  // open.
  engine::Director::get().getScheduler().schedule({this, &QNEscortGirlData::endWhenDue}, 1);
}

// --- the table

int QNEscortGirlData::getDicCount() const { return girls_ ? static_cast<int>(girls_->count()) - 1 : 0; }

// The range check covers a missing table as well: the count is then 0, and `girls_` isn't touched.
std::string QNEscortGirlData::getStringByIDAndType(int girl, QN_GIRL_DIC_ROWID column) const {
  if (girl < 1 || girl > getDicCount()) return "";
  return girls_->getChildCCStringValueForKey(getGirlIDByTableIndex(girl), kColumns[column]);
}

uint32_t QNEscortGirlData::getNumber(int girl, QN_GIRL_DIC_ROWID column) const {
  return QNTextReader::toUInt(getStringByIDAndType(girl, column));
}

// Signed and wide, so that an id below `kFirstId` turns negative instead of wrapping: 1003 gives
// 3, while 1000 and 0 both give 0.
int QNEscortGirlData::getIndexOf(uint32_t girlId) const {
  const int64_t index = int64_t{girlId} - kFirstId;
  return index >= 1 && index <= getDicCount() ? static_cast<int>(index) : 0;
}

// --- time and counts

int64_t QNEscortGirlData::getNoDelayTime() { return QNTime::getServerTime() + kLag; }

// A start at 10000 with 30 minutes, seen at 11000, leaves 10000 + 1800 - 11000 = 800. A girl who
// isn't in the table has 0 minutes and so seems to have arrived.
int64_t QNEscortGirlData::getSecondsLeft(int girl, int64_t startTime) const {
  return startTime + int64_t{getNumber(girl, GIRL_MINUTES)} * 60 - getNoDelayTime();
}

// Subtracts in signed 64 bits and stops at 0: a limit of 3 with 4 done gives 0, not a huge
// unsigned number.
int64_t QNEscortGirlData::getEscortsLeft() const {
  return std::max<int64_t>(0, int64_t{globalParam::number("BeautySendMaxCount")} - escortsDone_);
}

int64_t QNEscortGirlData::getRobberiesLeft() const {
  return std::max<int64_t>(0, int64_t{globalParam::number("BeautySendMaxRobCount")} - robberiesDone_);
}

// --- requests

void QNEscortGirlData::syncMyGirl() { Quen::JustSendTheMsg(CS_MSG_BEAUTY_SEND_ROLE_INFO); }
void QNEscortGirlData::syncGirl() { Quen::JustSendTheMsg(CS_MSG_ALL_BEAUTY_INFO); }
void QNEscortGirlData::enterGirlView() { Quen::JustSendTheMsg(CS_MSG_BEAUTY_SEND_ENTER); }
void QNEscortGirlData::exitGirlView() { Quen::JustSendTheMsg(CS_MSG_BEAUTY_SEND_LEAVE); }
void QNEscortGirlData::goldEscortReq() { Quen::JustSendTheMsg(CS_MSG_BEAUTY_SEND_GOLD_SPEED); }

void QNEscortGirlData::escortGirlReq(uint32_t girlId) {
  // Kept because `begin` takes the girl from here when the start is confirmed.
  askedGirlId_ = girlId;
  CltMsg request;
  request.mutable_msgbody()->mutable_beautysendstartrqst()->set_mbeautyid(girlId);
  Quen::sendMsg(request, CS_MSG_BEAUTY_SEND_START);
}

void QNEscortGirlData::robGirlReq(uint64_t ownerId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_beautysendrobrqst()->set_mtargetroleid(ownerId);
  // Told before the request leaves, so that it is prepared when the answer comes.
  instances().expectRobbery();
  Quen::sendMsg(request, CS_MSG_BEAUTY_SEND_ROB);
}

void QNEscortGirlData::goldRobReq(uint64_t ownerId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_beautysendgoldrobrqst()->set_mtargetroleid(ownerId);
  Quen::sendMsg(request, CS_MSG_BEAUTY_SEND_GOLD_ROB);
}

void QNEscortGirlData::escortOverReq() {
  escorting_ = false;
  // Only the first call for an escort sends anything; the repeats come from `takeOwnState`, and a
  // second chain of them must not start.
  if (std::exchange(isOver_, true)) return;
  pause_ = kAskAgain;
  askForEnd();
}

void QNEscortGirlData::askForEnd() {
  if (!isOver_) return;  // the next one has set out meanwhile
  Quen::JustSendTheMsg(CS_MSG_BEAUTY_SEND_FINISH);
  // The answer to this shows whether the end was accepted, and `takeOwnState` plans the next try
  // if it wasn't.
  syncMyGirl();
}

void QNEscortGirlData::endWhenDue() {
  // Without an own girl the time left would count as run out, hence the check for 0.
  // `escortOverReq` clears `escorting_`, so this fires once for an escort.
  if (escorting_ && getOwnGirl() != 0 && getOwnSecondsLeft() <= 0) escortOverReq();
}

// --- answers

bool QNEscortGirlData::isStillUnderWay(int result) { return result == kUnderWay || ErrorBeautySend_IsValid(result); }

void QNEscortGirlData::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  // Looked for in the body whatever the message's id is, so it stands before the switch, which
  // still handles the same message.
  if (auto* view = body.has_robfinishnotify() ? findPanel<QNEscortAndRob>() : nullptr) {
    view->robNotify(body.robfinishnotify().robfinishresult());
  }
  switch (message.getMsgId()) {
    case CS_MSG_BEAUTY_SEND_ROLE_INFO:
      if (body.has_roleinfoinbeautysendrsp()) takeOwnState(body.roleinfoinbeautysendrsp());
      return;
    case CS_MSG_BEAUTY_SEND_START:
      return begin();
    case CS_MSG_BEAUTY_SEND_GOLD_ROB:
      return countRobbery();
    case CS_MSG_BEAUTY_SEND_GOLD_SPEED:
      return endAtOnce();
    // A general answer; the action in its head tells which request it belongs to.
    case CS_MSG_COMM_SVR_MSG:
      if (message.message().msghead().msgact() == CS_MSG_BEAUTY_SEND_START) syncMyGirl();  // one may be under way
      if (message.message().msghead().msgact() == CS_MSG_BEAUTY_SEND_FINISH &&
          !isStillUnderWay(body.commmsg().result())) {
        pause_ = kLongestPause;  // a box tells of it each time, and a full bag isn't emptied at once
      }
      return;
    default:
      return;
  }
}

void QNEscortGirlData::takeOwnState(const RoleInfoInBeautySendRsp& state) {
  const RoleInfoInBeautySend& own = state.roleinfoinbeautysend();
  // The recorded start may be only the local estimate, so a small difference still means the same
  // escort: with 1000 recorded, 1005 is the same one and 1006 the next.
  if (own.mstarttime() > startTime_ + kLag) isOver_ = false;  // the next one has set out, though the game wasn't told
  // Once the game has ended an escort, a server that still reports it doesn't bring it back.
  escorting_ = state.missend() && !isOver_;
  if (state.missend() && isOver_) {  // the server's clock is behind, or it refuses
    // Waits for the present pause and stores the next: 5, 10, 20, 40, then 60 each time.
    engine::Director::get().getScheduler().schedule({this, &QNEscortGirlData::askForEnd},
                                                    std::exchange(pause_, std::min(2 * pause_, kLongestPause)), 0);
  }
  // Girl and start are left as they were when no escort runs: the news of a robber needs the last
  // girl, and the comparison above the last start.
  if (escorting_) {
    girlId_ = own.mbeautyid();
    startTime_ = own.mstarttime();
  }
  robberiesDone_ = own.mhavedrobcount();
  setEscortTime(own.mbeautysendcount());
}

void QNEscortGirlData::setEscortTime(uint32_t done) {
  escortsDone_ = done;
  QNLayout::setOnMenuIconNum(featureSteps::kEscort, static_cast<int>(getEscortsLeft()));
}

// The state must be complete before `changeView`, which is given the own girl from it. The start
// time is an estimate until a role info brings the server's.
void QNEscortGirlData::begin() {
  girlId_ = askedGirlId_;
  startTime_ = getNoDelayTime();
  escorting_ = true;
  isOver_ = false;
  if (auto* choice = findPanel<QNEscortGirl>()) choice->changeView(getOwnGirl());
}

std::string QNEscortGirlData::takeNewsOfRobber() const {
  std::string news;
  for (const auto& message : hub().pbController->globalRecevieList({CS_MSG_2611})) {
    const std::string& name = message->getBody().robedbyothernotify().othername();
    // Read from the latest own girl, who stays known after her escort has ended.
    const std::string loss = getStringByIDAndType(getOwnGirl(), GIRL_LOSS_SCALE);
    if (name.empty()) continue;
    if (!news.empty()) news += "\n";
    news += say("girl_robed1") + name + say("girl_robed2") + loss + say("girl_robed3");
  }
  return news;
}

// Leaves `isOver_` alone, since no end has to be requested here. Clearing `escorting_` keeps the
// check each second from asking for one.
void QNEscortGirlData::endAtOnce() {
  escorting_ = false;
  syncMyGirl();
  if (auto* view = findPanel<QNEscortAndRob>()) view->showSpeedUp();
}
