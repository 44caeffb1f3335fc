/*
 * Asks the app's Java side about the device and gives it orders, logging whether each method was
 * found. `ask` comes back with a text in any case, so its callers need no check for a method that
 * the shell lacks; `tell` reports only whether the call went through.
 */
#include "module/jni/QNJni.h"

#include <charconv>

#include "QNModel.h"
#include "engine/services/Java.h"

namespace {

void logCall(const char* method, bool found) {
  QNModel::writeToLogFile(found ? "jni:%s yes this function is exist" : "jni:%s not find this function", method);
}
void logEnd(const char* method) { QNModel::writeToLogFile("jni-java %s function exute", method); }

// `none` is the answer of a shell without the method, `null` that of a method without an answer.
std::string ask(const char* method, const char* none, const char* null) {
  const std::optional<std::string> answer = engine::java::callText(QNJni::kActivity, method, "()Ljava/lang/String;");
  logCall(method, answer.has_value());
  // Example: the free space is "500" when the shell lacks the method, but "0" when the method
  // answers with an empty text.
  if (!answer) return none;
  logEnd(method);
  return answer->empty() ? null : *answer;
}

bool tell(const char* method, const char* signature, const engine::java::Arguments& arguments = {}) {
  const bool found = engine::java::callVoid(QNJni::kActivity, method, signature, arguments);
  logCall(method, found);
  // Calls without arguments, such as `KeepScreenON`, log only whether the method was found.
  if (found && !arguments.empty()) logEnd(method);
  return found;
}

}  // namespace

std::string QNJni::getSysPath() { return ask("getSysPath", "", ""); }
std::string QNJni::getTCardPath() { return ask("getSDPath", "", ""); }
std::string QNJni::getSDAvailaleSize() { return ask("getSDAvailaleSize", "500", "0"); }
std::string QNJni::getSysAvailaleSize() { return ask("getSysAvailaleSize", "500", "0"); }
std::string QNJni::getClientVecsion() { return ask("getVerCode", "0", "0"); }
std::string QNJni::getClientVecName() { return ask("getVerName", "0", "0"); }
std::string QNJni::getImeiNumber() { return ask("getImeiNumber", "", ""); }

int QNJni::getNetType() {
  const std::string answer = ask("isConnect", "-1", "-1");
  // `from_chars` leaves `type` alone when the text doesn't begin with a number or the number
  // doesn't fit, so −1 stays: "1" gives 1, "none" gives −1.
  int type = -1;
  std::from_chars(answer.data(), answer.data() + answer.size(), type);
  return type;
}

void QNJni::apkupdate(const std::string& package) { tell("update", "(Ljava/lang/String;)V", {package}); }
bool QNJni::copyAssets(const std::string& folder) { return tell("copyALLAssets", "(Ljava/lang/String;)V", {folder}); }
void QNJni::KeepScreenON() { tell("keepScreenON", "()V"); }
void QNJni::KeepScreenOFF() { tell("keepScreenOFF", "()V"); }
