/*
 * Logs in through the channel's own view and has the game server check the result. Setup connects
 * first, opens the view and then polls it until both open id and session are there, which are sent
 * once. Replies are polled each frame; an accepted one hands the player id to the hub and stops
 * that polling.
 */
#include "module/login/editions/QNTavoSdkLayer.h"

#include "Hub.h"
#include "QNPbController.h"
#include "module/common/dialogs/Notice.h"
#include "module/jni/QNChannelBridges.h"
#include "module/jni/QNJni.h"
#include "module/model/QNSocketController.h"

using namespace Quen::Msg;

namespace {

constexpr float kNoAnswer = 15;  // seconds, like the next
constexpr float kCheckInterval = 0.2f;

}  // namespace

bool QNTavoSdkLayer::init() {
  if (!initScreen()) return false;
  addBackground();
  addCloseButton("languageRes/common/");
  if (!hub().socketController->connect(false)) {
    notice::show("connectFailed", QNModel::getFrontLayer());  // this layer is never seen
    return false;
  }
  // The 15 seconds run from here, so they include the time the player spends in the channel's
  // view.
  serverNoRsp(kNoAnswer);
  QNTavoSdkController::showLoginView("Varnoke");
  scheduleUpdate();
  schedule(&QNTavoSdkLayer::checkValue, kCheckInterval);
  return true;
}

void QNTavoSdkLayer::checkValue() {
  const std::string openId = QNTavoSdkController::getOpenID();
  const std::string session = QNTavoSdkController::getSessionID();
  if (openId.empty() || session.empty()) return;
  // Stopped before sending, or the next tick 0.2 seconds later would send the same login again.
  unschedule(&QNTavoSdkLayer::checkValue);
  reqCheckLogin(openId, session);
}

void QNTavoSdkLayer::reqCheckLogin(const std::string& openId, const std::string& session) {
  CltMsg request;
  TavoLoginCheckRqst& login = *request.mutable_msgbody()->mutable_tavologincheckrqst();
  login.set_machineid(QNJni::QNGetOpenUdid());
  login.set_openid(openId);
  login.set_sessionid(session);
  Quen::sendMsg(request, CS_MSG_TAVO_LOGIN_CHECK, Quen::kNobody);
}

void QNTavoSdkLayer::reqCheckNotify() const {
  CltMsg request;
  Quen::sendMsg(request, CS_MSG_TAVO_LOGIN_CHECK_NOTIFY, playerId_);
}

void QNTavoSdkLayer::update(float /*seconds*/) {
  const auto messages =
      hub().pbController->recevieList({CS_MSG_TAVO_LOGIN_CHECK, CS_MSG_TAVO_LOGIN_CHECK_NOTIFY, CS_MSG_PLAYER_LOGIN});
  for (const auto& message : messages) processMsg(*message);
}

void QNTavoSdkLayer::processMsg(const CCSvrMsg& message) {
  // Any message polled here ends the wait, even one without a verdict.
  serverAnswered();
  if (message.getMsgId() != CS_MSG_TAVO_LOGIN_CHECK_NOTIFY || !message.getBody().has_tavologinchecknotify()) return;
  const TavoLoginCheckNotify& result = message.getBody().tavologinchecknotify();
  if (!result.isok()) {
    // A refusal is only logged; polling goes on, so a later notify message can still log the
    // player in.
    return QNModel::writeToLogFile("QNTavoSdkController cann't get the playID line:%u", unsigned{__LINE__});
  }
  playerId_ = result.uin();
  hub().setPlayerId(playerId_);
  unscheduleUpdate();
}
