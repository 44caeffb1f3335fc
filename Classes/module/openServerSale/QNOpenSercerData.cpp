/*
 * Holds the recharge activity's state as the server last told it, and sends the requests that go
 * with it. Answers enter through process: the info and the ranking are stored and then announced
 * by a notification, whose observers can read getState; an answer to an award request only leads
 * to new queries. The icon in the main scene's menu gets either a countdown or a mark that the
 * activity is over. The activity's length is read from a table each time it is needed.
 */
#include "module/openServerSale/QNOpenSercerData.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "Hub.h"
#include "PanelTags.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNShortText.h"
#include "module/common/time/QNTime.h"
#include "module/common/widgets/QNPercent.h"
#include "module/model/TableRow.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int64_t kDay = 24 * 3600;
constexpr int64_t kServerZone = 8 * 3600;

// Of the activity, in seconds; the table counts days and parts of them.
std::optional<int64_t> findDuration() {
  const QNTextReader* row = tableRow("xml/GlobalParam.pbd", "KaiFuHuoDongTime");
  if (QNModel::breakIf(!row)) return std::nullopt;
  // The value may be a fraction: 7 gives 604800 and 0.5 gives 43200. It is rounded to the nearest
  // second before it becomes a whole number.
  return QNPercent::whole<int32_t>(std::round(row->getDouble("value") * kDay));
}

template <class Values, size_t size>
void overwrite(std::array<uint32_t, size>& slots, const Values& values) {
  // Copies no more than both sides have: 3 values into 20 slots change the first 3, and of 25
  // values the last 5 are left out.
  std::copy_n(values.begin(), std::min(size, static_cast<size_t>(values.size())), slots.begin());
}

void hangUnder(Node* icon, Node* text, int tag) {
  text->setColor(colors::kRed);
  text->setPlacedByAnchor(true);
  text->setAnchor({0.5f, 0});
  text->setPosition(icon->getContentSize().width / 2, -20);
  icon->addChild(text, 100, tag);
}

void sendFund(uint32_t index, int msgId) {
  CltMsg request;
  // Buying and getting share this body; only the message id tells them apart.
  request.mutable_msgbody()->mutable_fund()->set_nindex(index);
  Quen::sendMsg(request, msgId);
}

}  // namespace

// --- requests

void QNOpenServerData::syncChargeData() {
  Quen::JustSendTheMsg(CS_MSG_RECHARGE_INFO);
  qryChargeRank();
}

void QNOpenServerData::qryChargeRank() { Quen::JustSendTheMsg(CS_MSG_RECHARGE_RANK_INFO); }

void QNOpenServerData::reqChargeAward(uint32_t index) {
  CltMsg request;
  request.mutable_msgbody()->mutable_rechargeaward()->set_nindex(index);
  Quen::sendMsg(request, CS_MSG_GET_RECHARGE_AWARD);
}

void QNOpenServerData::reqChargeRankAward(uint32_t rank) {
  CltMsg request;
  request.mutable_msgbody()->mutable_rechargerankaward()->set_nrank(rank);
  Quen::sendMsg(request, CS_MSG_GET_RECHARGE_RANK_AWARD);
}

void QNOpenServerData::buyFund(uint32_t index) { sendFund(index, CS_MSG_BUY_FUND); }
void QNOpenServerData::getFund(uint32_t index) { sendFund(index, CS_MSG_GET_FUND); }

// --- answers

void QNOpenServerData::process(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_GET_RECHARGE_AWARD:
      // The answer itself isn't read. The info and the ranking are asked for again instead.
      return syncChargeData();
    case CS_MSG_RECHARGE_RANK_INFO:
      return takeRanks(body.rechargerankinforsp());
    case CS_MSG_RECHARGE_INFO:
      if (body.has_rechargeinfo()) takeInfo(body.rechargeinfo());
      return;
    default:
      return;
  }
}

void QNOpenServerData::takeInfo(const RoleRechargeInfo& info) {
  state_.serverStartTime = info.serverstarttime();
  state_.boughtFund = info.isbuyfund();
  state_.fundNotAvailable = info.cangetfund() == 0;
  overwrite(state_.accRecharge, info.accrecharge());
  overwrite(state_.rechargeRank, info.rechargerank());
  const std::optional<int64_t> duration = findDuration();
  if (!duration) return;
  // Set before the notification, since its observers may read it.
  state_.over = isOver(*duration);
  notifications::post(kDataChanged);
  iconAddDecription();
  if (QNMainScene* scene = QNMainScene::get()) scene->openFirstCharge();
}

void QNOpenServerData::takeRanks(const GetRechargeRankInfoRsp& ranks) {
  size_t next = 0;
  for (const RechargeRankInfo& one : ranks.rankinfo()) {
    if (next == state_.top.size()) break;
    // A skipped entry uses up no place, so top is filled from the front, in the message's order
    // and not by rank. If the first entry has no role id, the second goes into top[0], and its
    // rank must be read from the entry.
    if (one.roleid() == 0 || one.rank() > state_.top.size() || one.rolename().empty()) continue;
    state_.top[next++] = {one.roleid(), QNShortText::name(one.rolename()), one.rank()};
  }
  notifications::post(kRankChanged);
}

// The days count from the date on which the server opened in its own zone, taken as a date of Greenwich.
bool QNOpenServerData::isOver(int64_t duration) const {
  // An opening at second 70000 gives 98800 with the 8 hours added, which is day 1, so the count
  // starts at 86400. Without them it would be day 0.
  const int64_t dayStart = (state_.serverStartTime + kServerZone) / kDay * kDay;
  return dayStart + duration <= QNTime::getServerTime();
}

// --- the icon

void QNOpenServerData::iconAddDecription() const {
  QNMainScene* scene = QNMainScene::get();
  Node* icon = scene ? scene->getMenuButton(buttonTags::kOpenServer) : nullptr;
  if (!icon || state_.serverStartTime == 0) return QNModel::writeToLogFile("open server: its icon is not shown");
  const std::optional<int64_t> duration = findDuration();
  if (!duration) return;

  // The mark is made once and then only shown or hidden, while the countdown is removed and made
  // anew at each call, as its end is fixed when it is created.
  if (!icon->getChildByTag(kOverTag)) {
    hangUnder(icon, Label::create(say("isEnd"), QNLabelTTF::kPlainFont, 20), kOverTag);
  }
  const bool over = isOver(*duration);
  icon->getChildByTag(kOverTag)->setVisible(over);
  icon->removeChildByTag(kCountdownTag);
  if (over) return;

  const auto end = static_cast<double>(state_.serverStartTime + *duration);
  QNCountDownLabel* countdown = QNCountDownLabel::create(end, QNCountDownLabel::COUNTDOWN_MOMENT);
  if (QNModel::breakIf(!countdown)) return;
  countdown->timeEndCallback({scene, &QNMainScene::openServerSaleEndCallBack});
  hangUnder(icon, countdown, kCountdownTag);
}
