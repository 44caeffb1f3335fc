/*
 * Forwards the channels' calls to static methods of the app's Java side. `call` sends texts and
 * expects no answer; `ask` fetches a text. Both log a method that can't be reached, and `ask` then
 * gives a fixed text in its place.
 */
#include "module/jni/QNChannelBridges.h"

#include "QNModel.h"
#include "engine/services/Java.h"
#include "module/jni/QNJni.h"

namespace {

void logMissing() { QNModel::writeToLogFile("jni: not find this function"); }

// All arguments are texts.
void call(const char* method, const engine::java::Arguments& arguments = {}) {
  // Java finds a method by name and signature, so each argument adds one text type: two give
  // "(Ljava/lang/String;Ljava/lang/String;)V".
  std::string signature = "(";
  for (size_t i = 0; i < arguments.size(); ++i) signature += "Ljava/lang/String;";
  if (!engine::java::callVoid(QNJni::kActivity, method, signature + ")V", arguments)) logMissing();
}

std::string ask(const char* method, const char* withoutIt) {
  const std::optional<std::string> answer = engine::java::callText(QNJni::kActivity, method, "()Ljava/lang/String;");
  // An empty text is an answer too and is returned as it is; only a missing value is replaced.
  if (!answer) logMissing();
  return answer.value_or(withoutIt);
}

}  // namespace

void QNCalderSdkController::showCalderLoginView() { call("showCalderLoginView"); }
void QNCalderSdkController::showCalderFloatView() { call("showCalderFloatView"); }
void QNCalderSdkController::loginCalderOut() { call("loginCalderOut"); }
// The Java side has another name for this one, so the two can't be matched by spelling.
void QNCalderSdkController::showSettingsView() { call("setNetworkMethod"); }
void QNCalderSdkController::showCharPage(const std::string& first, const std::string& second) {
  call("showCharPage", {first, second});
}

void QNTavoSdkController::showLoginView(const std::string& game) { call("showLoginView", {game}); }
void QNTavoSdkController::showCharPage(const std::string& first, const std::string& second) {
  call("showCharPage", {first, second});
}
void QNTavoSdkController::showUserSettingsPage() { call("showUserSettingsPage"); }
void QNTavoSdkController::showFloatView() { call("showFloatView"); }
void QNTavoSdkController::hideFloatView() { call("hideFloatView"); }
std::string QNTavoSdkController::getOpenID() { return ask("getOpenID", "win32openID"); }
std::string QNTavoSdkController::getSessionID() { return ask("getSessionID", "win32sessionID"); }
std::string QNTavoSdkController::getGmaeID() { return ask("getGameID", "win32gameID"); }
