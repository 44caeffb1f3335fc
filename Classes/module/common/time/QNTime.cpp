/*
 * Works out the game's clock and writes it as text. The static clock adds the model's difference
 * to the phone's time and takes off the lag. Asking the server is a separate path: reqServerTime
 * notes the moment, and processMsg logs the delay and sets offset_, which the static clock does
 * not read.
 */
#include "module/common/time/QNTime.h"

#include <ctime>

#include "QNGlobal.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "module/model/CCSvrMsg.h"

namespace {

constexpr int64_t kLag = 5;  // seconds that the game stays behind the server, so that nothing opens too early

std::string format(const char* pattern, std::tm time) {
  char text[32];
  // A result that does not fit has length 0 and gives an empty string.
  return std::string(text, std::strftime(text, sizeof text, pattern, &time));
}

// Subtracted before the split into date fields, so going back crosses months and years correctly.
std::tm serverTime(int64_t secondsAgo = 0) { return engine::clock::localTime(QNTime::getServerTime() - secondsAgo); }

}  // namespace

void QNTime::reqServerTime() {
  askedAt_ = engine::clock::milliseconds();
  Quen::JustSendTheMsg(Quen::Msg::CS_MSG_SERVER_TIME);
}

bool QNTime::processMsg(const CCSvrMsg& message) {
  if (message.getMsgId() != Quen::Msg::CS_MSG_SERVER_TIME) return false;
  QNModel::writeToLogFile("QNTime timeDifference -------------- %u ---------------------------",
                          static_cast<uint32_t>(engine::clock::milliseconds() - askedAt_));
  askedAt_ = 0;
  if (message.getBody().has_servertime()) offset_ = message.getBody().servertime() - getLocalTime();
  return true;
}

int64_t QNTime::getLocalTime() { return engine::clock::seconds(); }

int64_t QNTime::getDiffTime() {
  const QNModel* model = QNGlobal::model();
  // A difference of 120 puts the game 115 seconds ahead of the phone.
  return (model ? model->serverTimeDiff : 0) - kLag;
}

int64_t QNTime::getServerTime() { return QNGlobal::model() ? getLocalTime() + getDiffTime() : 0; }

void QNTime::getServerTime(int& hour, int& minute, int& second) {
  const std::tm now = serverTime();
  hour = now.tm_hour;
  minute = now.tm_min;
  second = now.tm_sec;
}

std::string QNTime::getServerTimgString() { return format("%Y/%m/%d %H:%M:%S", serverTime()); }
std::string QNTime::getDateString(int64_t secondsAgo) { return format("%Y/%m/%d", serverTime(secondsAgo)); }
