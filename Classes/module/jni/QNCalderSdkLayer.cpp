/*
 * Brings a login reported by the Calder channel's Java side to the main thread and asks the server
 * to check it.
 */
#include "module/jni/QNCalderSdkLayer.h"

#include <jni.h>

#include "QNGlobal.h"
#include "QNPbController.h"
#include "engine/scene/Director.h"
#include "engine/services/Java.h"
#include "module/jni/QNJni.h"

void QNCalderSdkLayer::reqLogin(const std::string& uid, const std::string& session) {
  // A report that comes before the model exists is dropped; nothing here keeps it for later.
  if (!QNGlobal::model()) return;
  constexpr uint32_t nobody = 0;
  Quen::Msg::CltMsg request;
  Quen::Msg::CalderLoginCheckRqst& login = *request.mutable_msgbody()->mutable_calderlogincheckrqst();
  login.set_machineid(QNJni::QNGetOpenUdid());
  login.set_uidid(uid);
  login.set_sessionid(session);
  Quen::sendMsg(request, Quen::Msg::CS_MSG_CALDER_LOGIN_CHECK, nobody);
}

// Any thread, also before the game has its hub.
extern "C" JNIEXPORT void JNICALL Java_org_sdk_calder_CalderSdkActivity_reqLogin(JNIEnv* env, jobject /*caller*/,
                                                                                 jstring uid, jstring session) {
  // Copies are made on the calling thread, because the Java references end when this function
  // returns.
  engine::Director::get().callOnMainThread(
      [uid = engine::java::toText(env, uid), session = engine::java::toText(env, session)] {
        QNCalderSdkLayer::reqLogin(uid, session);
      });
}
