/*
 * Passes a login reported by the channel's Java side to the game server and waits for the verdict.
 * The Java call hops to the main thread, where the request is sent. The screen polls for replies
 * each frame, and a good verdict sets the player id and stops the polling.
 */
#include "module/login/editions/QNCalderSdkLayer.h"

#include <jni.h>

#include "Hub.h"
#include "QNPbController.h"
#include "engine/scene/Director.h"
#include "engine/services/Java.h"
#include "module/jni/QNJni.h"

using namespace Quen::Msg;

namespace {

constexpr float kNoAnswer = 15;  // seconds

}  // namespace

bool QNCalderSdkLayer::init() {
  if (!initScreen()) return false;
  addCloseButton("UI/common/");
  scheduleUpdate();
  return true;
}

void QNCalderSdkLayer::reqLogin(const std::string& uid, const std::string& session) {
  if (!QNGlobal::model()) return;
  CltMsg request;
  CalderLoginCheckRqst& login = *request.mutable_msgbody()->mutable_calderlogincheckrqst();
  login.set_machineid(QNJni::QNGetOpenUdid());
  login.set_uidid(uid);
  login.set_sessionid(session);
  Quen::sendMsg(request, CS_MSG_CALDER_LOGIN_CHECK, Quen::kNobody);
  // The wait is timed only when this screen is in front; from elsewhere the request goes out
  // without a timeout notice.
  if (auto* screen = dynamic_cast<QNCalderSdkLayer*>(QNModel::getFrontLayer())) screen->serverNoRsp(kNoAnswer);
}

void QNCalderSdkLayer::update(float /*seconds*/) {
  const auto messages = hub().pbController->recevieList(
      {CS_MSG_CALDER_LOGIN_CHECK, CS_MSG_CALDER_LOGIN_CHECK_NOTIFY, CS_MSG_3403, CS_MSG_3404});
  for (const auto& message : messages) processMsg(message.get());
}

bool QNCalderSdkLayer::processMsg(const CCSvrMsg* message) {
  if (QNModel::breakIf(!message)) return false;
  // Any message polled here stops the timeout, but only the notify message carries the verdict.
  serverAnswered();
  if (message->getMsgId() != CS_MSG_CALDER_LOGIN_CHECK_NOTIFY) return true;
  const CalderLoginCheckNotify& result = message->getBody().calderloginchecknotify();
  if (result.isok()) {
    hub().setPlayerId(result.uin());
    processLoginEnter();
  } else {
    tip("loginSdkFaild");
  }
  return true;
}

// Any thread, also before the game has its hub.
extern "C" JNIEXPORT void JNICALL Java_org_sdk_calder_CalderSdkActivity_reqLogin(JNIEnv* env, jobject /*caller*/,
                                                                                 jstring uid, jstring session) {
  // The Java strings are converted in the capture list, still on the calling thread, since `env`
  // belongs to that thread and the references end with this call.
  engine::Director::get().callOnMainThread(
      [uid = engine::java::toText(env, uid), session = engine::java::toText(env, session)] {
        QNCalderSdkLayer::reqLogin(uid, session);
      });
}
