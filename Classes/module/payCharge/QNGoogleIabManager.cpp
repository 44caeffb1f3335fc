/*
 * Passes billing events between the Java side and the game. Each exported function gives report an
 * action, which runs later on the main thread; Java arguments that it needs are copied into C++
 * text first. Purchases and cancelled orders go to the role's QNPayDataManage, and when there is
 * none the event is dropped and the log says so. In the other direction, checkIfUserOwnedSku calls
 * into Java.
 */
#include "module/payCharge/QNGoogleIabManager.h"

#include <jni.h>

#include <functional>
#include <utility>
#include <vector>

#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/scene/Director.h"
#include "engine/services/Java.h"
#include "module/payCharge/QNPayDataManage.h"

using engine::java::toText;
using engine::java::toTexts;

namespace {

constexpr const char* kBilling = "org/googlePlayBilling/QuenGoogleBilling";

// The log tells only the event's name: a purchase and its signature are worth money. The action answers whether there
// was a role to do it for.
void report(const char* event, std::function<bool()> action) {
  QNModel::writeToLogFile("billing: %s", event);
  // Captures the pointer of event, not its text. This holds because the callers pass string
  // literals, which live as long as the program; a temporary string would be gone when the action
  // runs.
  engine::Director::get().callOnMainThread([event, action = std::move(action)] {
    QNModel::writeToLogFile("billing: %s %s", event, action() ? "done" : "dropped: no role is logged in");
  });
}

void logPrices(const std::vector<std::string>& ids, std::vector<std::string> prices, std::vector<std::string> texts) {
  // The three lists are read by one index. With 3 ids and 2 prices the third price becomes empty
  // instead of being read past the end; surplus entries are cut.
  prices.resize(ids.size());
  texts.resize(ids.size());
  for (size_t i = 0; i < ids.size(); ++i) {
    QNModel::writeToLogFile("skuId = %s, skuPrice = %s, skuContent = %s", ids[i].c_str(), prices[i].c_str(),
                            texts[i].c_str());
  }
}

}  // namespace

void QNGoogleIabManager::checkIfUserOwnedSku() {
  if (engine::java::callVoidOnObject(kBilling, "getJavaActivity", "checkIfUserOwnedSku")) return;
  QNModel::writeToLogFile("jni: not find this function, %d", __LINE__);
}

bool QNGoogleIabManager::sendPayJsonToServer(const std::string& purchase, const std::string& signature) {
  QNPayDataManage* orders = QNPayDataManage::ofRole();
  if (orders) orders->sendJsonDataToServer(purchase, signature);
  return orders != nullptr;
}

bool QNGoogleIabManager::sendCancelOrderToServer() {
  QNPayDataManage* orders = QNPayDataManage::ofRole();
  if (orders) orders->payFailed();
  return orders != nullptr;
}

void QNGoogleIabManager::notifyToRefund() {
  if (QNModel* model = QNGlobal::model()) model->messageBox(model->getString("payFail"), model->getMainScene());
}

// --- what the store reports

extern "C" {

// Java finds these functions by name, built from package, class and method. Renaming one here
// without the Java side leaves its native method unresolved when it is called.
JNIEXPORT void JNICALL Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuPriceInfo(JNIEnv* env, jclass /*caller*/,
                                                                                     jobjectArray ids,
                                                                                     jobjectArray prices,
                                                                                     jobjectArray descriptions) {
  // The texts are converted while the call lasts: env and the local references belong to the
  // calling thread and are no longer valid in the delayed action.
  report("sendSkuPriceInfo",
         [ids = toTexts(env, ids), prices = toTexts(env, prices), descriptions = toTexts(env, descriptions)] {
           logPrices(ids, prices, descriptions);
           QNGoogleIabManager::checkIfUserOwnedSku();
           return true;
         });
}

JNIEXPORT void JNICALL Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuInfo(JNIEnv* env, jclass /*caller*/,
                                                                                jstring purchase, jstring signature) {
  report("sendSkuInfo", [purchase = toText(env, purchase), signature = toText(env, signature)] {
    return QNGoogleIabManager::sendPayJsonToServer(purchase, signature);
  });
}

JNIEXPORT void JNICALL Java_org_googlePlayBilling_QuenGoogleBilling_cancelOrder(JNIEnv* /*env*/, jclass /*caller*/) {
  report("cancelOrder", QNGoogleIabManager::sendCancelOrderToServer);
}

JNIEXPORT void JNICALL Java_org_googlePlayBilling_QuenGoogleBilling_notifyDevelopersRefund(JNIEnv* /*env*/,
                                                                                           jclass /*caller*/) {
  report("notifyDevelopersRefund", [] {
    QNGoogleIabManager::notifyToRefund();
    // No role is needed for this message, so it counts as done.
    return true;
  });
}

}  // extern "C"
