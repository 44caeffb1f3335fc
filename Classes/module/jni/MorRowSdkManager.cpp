/*
 * Carries a login from the app's Java side to the game server. `SSOLogin` starts it; the exported
 * functions bring the outcome to the main thread, where `loginToServer` sends the check together
 * with the pass from the center server. A failure frees the login button through a notification
 * that the login screen observes. Payments take the same way, with their results handed to the
 * role's orders.
 */
#include "module/jni/MorRowSdkManager.h"

#include <jni.h>

#include <cinttypes>
#include <cstdlib>

#include "QNGlobal.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Director.h"
#include "engine/services/Java.h"
#include "module/common/buttons/QNMenuItem.h"
#include "module/jni/QNJni.h"
#include "module/login/QNCenterSvrData.h"
#include "module/login/QNLoginController.h"
#include "module/model/QNSocketController.h"
#include "module/payCharge/QNPayDataManage.h"

using engine::java::toText;

namespace {

// `signature` has to match both the Java method and the order and types of `arguments`; `name`
// appears only in the log line.
void call(const char* method, const char* signature, const engine::java::Arguments& arguments, const char* name) {
  if (engine::java::callVoid(QNJni::kActivity, method, signature, arguments)) return;
  QNModel::writeToLogFile("jni: not find %s function", name);
}

void onMainThread(std::function<void()> function) { engine::Director::get().callOnMainThread(std::move(function)); }

void freeLoginButton() {
  // The login screen observes exactly this name, prefix and message number together, and answers
  // with `enableDengLu`, which also stops its timer.
  engine::notifications::post(QNMenuItem::kNotification + std::to_string(Quen::Msg::CS_MSG_MRW_LOGIN_VERIFY));
}

}  // namespace

void MorRowSdkManager::SSOLogin(int serverId) { call("login", "(I)V", {serverId}, "SSOLogin"); }

void MorRowSdkManager::LoginOut() { call("morrowLogout", "()V", {}, "morrowLogout"); }

void MorRowSdkManager::payCharge(float price, const std::string& product, const std::string& order) {
  call("payCharge", "(FLjava/lang/String;Ljava/lang/String;)V", {price, product, order}, "payCharge");
}

void MorRowSdkManager::loginToServer(const std::string& member, const std::string& /*second*/,
                                     const std::string& /*third*/, const std::string& token) {
  QNModel* model = QNGlobal::model();
  if (!model) return;
  // Only a text that begins with a digit is read, as `strtoull` would turn "-1" into the largest
  // number. Reading stops at the first other character, so "12ab" gives 12, while "ab" gives 0.
  const bool isNumber = !member.empty() && member[0] >= '0' && member[0] <= '9';
  const uint64_t id = isNumber ? std::strtoull(member.c_str(), nullptr, 10) : 0;
  QNModel::writeToLogFile("MorRowSdkManager::loginToServer member = %" PRIu64, id);

  Quen::Msg::CltMsg request;
  Quen::Msg::MRWLoginRqst& login = *request.mutable_msgbody()->mutable_mrwloginrqst();
  login.set_mid(id);
  login.set_token(token);
  login.set_machineid(QNJni::QNGetOpenUdid());
  login.set_centerkey(model->getCenterSvrData()->getPassId());
  const auto send = [&] { return Quen::sendMsg(request, Quen::Msg::CS_MSG_MRW_LOGIN_VERIFY, Quen::kNobody); };
  // However long the channel's own login took, the pass has not been used yet, unless the player has gone on meanwhile.
  auto* screen = dynamic_cast<QNLoginController*>(QNModel::getFrontLayer());
  const bool isAwaited = screen && screen->hasLeftCenterServer();
  // The server may have hung up by now.
  const bool isSent = send() || (isAwaited && model->socketController->connect(false) && send());
  if (!isAwaited) return;
  // Unless a role is already entering, this starts the wait anew and marks it as a check, so that
  // a second silence costs the pass.
  if (isSent) return screen->awaitChannelCheck();
  freeLoginButton();
  model->messageBox(model->getString("connectFailed"), QNModel::getFrontLayer());
}

// --- what the channel reports

extern "C" {

JNIEXPORT void JNICALL Java_com_bramblet_BrambletAndroid_morrowLogin(JNIEnv* env, jclass /*caller*/, jstring member,
                                                                     jstring second, jstring third, jstring token) {
  // The texts are copied before the hop: `env` and the `jstring`s are valid only in this thread
  // and during this call.
  onMainThread([member = toText(env, member), second = toText(env, second), third = toText(env, third),
                token = toText(env, token)] { MorRowSdkManager::loginToServer(member, second, third, token); });
}

JNIEXPORT void JNICALL Java_com_bramblet_BrambletAndroid_morrowLoginFail(JNIEnv* /*env*/, jclass /*caller*/) {
  onMainThread([] {
    QNModel::writeToLogFile("the channel's login failed");
    freeLoginButton();
  });
}

JNIEXPORT void JNICALL Java_com_bramblet_BrambletAndroid_morrowPaySuccess(JNIEnv* env, jclass /*caller*/,
                                                                          jstring order) {
  onMainThread([order = toText(env, order)] {
    QNModel::writeToLogFile("payment done, order %s", order.c_str());
    if (QNPayDataManage* orders = QNPayDataManage::ofRole()) orders->paySuccessInfoToServer();
  });
}

JNIEXPORT void JNICALL Java_com_bramblet_BrambletAndroid_morrowPayFail(JNIEnv* /*env*/, jclass /*caller*/) {
  onMainThread([] {
    QNModel::writeToLogFile("payment failed");
    if (QNPayDataManage* orders = QNPayDataManage::ofRole()) orders->payFailed();
  });
}

}  // extern "C"
