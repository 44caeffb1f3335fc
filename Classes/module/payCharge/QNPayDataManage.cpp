/*
 * Keeps the product list and one held order, and carries word between the server and the payment
 * channel. An order passes through reqOrder, takeOrder and payOrder; then the channel reports
 * success, a store purchase or a failure, and takeResult brings the server's verdict. Orders
 * handed to the channel are remembered apart from the held one, which may be replaced or let go in
 * the meantime. The count of running payments decides whether a cancel may be sent, since a cancel
 * could hit an order that is being paid.
 */
#include "module/payCharge/QNPayDataManage.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "PanelTags.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "hud/Panels.h"
#include "module/common/dialogs/Notice.h"
#include "module/jni/MorRowSdkManager.h"
#include "module/payCharge/QNNewPayLayer.h"

using namespace Quen::Msg;

namespace {

// Counted from the latest payOrder. Without this limit a payment that nobody ever answers would
// keep cancelUnlessPaying from sending anything for this role.
constexpr int64_t kLongestPayment = 600;  // seconds

// Every request about an order says whose it is and which kind of shop takes the money.
template <class Request>
Request& sign(Request* request) {
  request->set_roleid(hub().getRoleId());
  request->set_echargebusinesstype(CHARGE_BUSINESS_TYPE_3);
  return *request;
}

// The form in which the server wants a purchase of the store.
GoogleChargeCheckArgInfoEncode encode(const std::string& purchase, const std::string& signature) {
  GoogleChargeCheckArgInfo proof;
  proof.set_strcheckarg(purchase);
  proof.set_strsignature(signature);
  GoogleChargeCheckArgInfoEncode encoded;
  encoded.set_strencodedata(proof.SerializeAsString());
  encoded.set_uiencodedatalen(static_cast<uint32_t>(encoded.strencodedata().size()));
  return encoded;
}

bool isOwnRole(uint64_t roleId) { return roleId == hub().getRoleId(); }

}  // namespace

QNPayDataManage* QNPayDataManage::ofRole() {
  const QNModel* model = QNGlobal::model();
  return model && model->roleDataReady ? model->getPayDataMgr() : nullptr;
}

// --- products

void QNPayDataManage::reqSkuListFromServer() { Quen::JustSendTheMsg(CS_MSG_CHARGE_ALL_PRODUCT); }

std::string QNPayDataManage::getSkuId(unsigned index) const {
  return QNModel::breakIf(index >= products_.size()) ? "" : products_[index]->message().productid();
}

// --- the order

void QNPayDataManage::reqOrder(const std::string& productId) {
  mayBeDropped_ = false;
  CltMsg request;
  sign(request.mutable_msgbody()->mutable_chargeapplyorderidrqst()).set_productid(productId);
  Quen::sendMsg(request, CS_MSG_CHARGE_APPLY_ORDER_ID);
}

void QNPayDataManage::reqCancelSkuPurchasing() {
  // Set before the request goes out, so payOrder refuses from here on until the server answers or
  // a new order is asked for.
  mayBeDropped_ = true;
  CltMsg request;
  sign(request.mutable_msgbody()->mutable_chargecheckcancelrqst());
  Quen::sendMsg(request, CS_MSG_CHARGE_CHECK_CANCEL);
}

void QNPayDataManage::cancelUnlessPaying() {
  if (!isPaying()) reqCancelSkuPurchasing();
}

// The product is looked up anew by its id on each call, because takeProducts replaces the records.
// Don't keep the pointer across a new list.
const QNChargeProductInfo* QNPayDataManage::getProductInfoByOrderId() const {
  const auto found = std::ranges::find_if(
      products_, [this](const auto& product) { return product->message().productid() == mCurSkuId; });
  return found == products_.end() ? nullptr : found->get();
}

// --- paying

bool QNPayDataManage::isPaying() const {
  // The count alone is not enough: it may belong to another role or be out of date. It may also
  // fall below zero when more endings arrive than payments were counted, which reads as not
  // paying.
  return payments_ > 0 && isOwnRole(payingRole_) && engine::clock::seconds() < payingUntil_;
}

// An order that was asked for only after the cancel waits for its answer, too, since the server may deal with them the
// other way round; but not for ever.
bool QNPayDataManage::payOrder() {
  const QNChargeProductInfo* product = getProductInfoByOrderId();
  if (!product || mayBeDropped_ || Quen::isPending(CS_MSG_CHARGE_CHECK_CANCEL)) return false;
  // Noted before the channel is called, so that an answer arriving during that call would already
  // find its order.
  ordersAtChannel_.push_back(mDevelopPayload);
  // A payment beside a running one makes the count 2; after the time limit or a change of role it
  // starts again at 1, which drops stale payments. This must come before the next two lines,
  // because isPaying reads what they overwrite.
  payments_ = isPaying() ? payments_ + 1 : 1;
  payingRole_ = hub().getRoleId();
  payingUntil_ = engine::clock::seconds() + kLongestPayment;
  // Dividing by 100.0 keeps the fraction: 1999 becomes 19.99, where a whole-number division would
  // give 19.
  const auto price = static_cast<float>(product->message().skuprice() / 100.0);
  MorRowSdkManager::payCharge(price, product->message().skuname(), mDevelopPayload);
  return true;
}

// The channel doesn't say which order its answer is for: mostly the one that it was given last.
std::string QNPayDataManage::takeFromChannel() {
  // If A and then B were handed over, the first answer takes B and the second A. An answer with
  // nothing outstanding yields an empty id.
  if (ordersAtChannel_.empty()) return {};
  std::string order = std::move(ordersAtChannel_.back());
  ordersAtChannel_.pop_back();
  return order;
}

// Falls back on the held order when none is noted as being at the channel. The payment still
// counts as running, because only takeResult closes a successful one.
void QNPayDataManage::paySuccessInfoToServer() {
  const std::string paid = takeFromChannel();
  CltMsg request;
  request.mutable_msgbody()->mutable_clientnotifypaysuccess()->set_orderid(paid.empty() ? mDevelopPayload : paid);
  Quen::sendMsg(request, CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS);
}

void QNPayDataManage::sendJsonDataToServer(const std::string& purchase, const std::string& signature) {
  takeFromChannel();
  CltMsg request;
  ChargeCheckRqst& check = sign(request.mutable_msgbody()->mutable_chargecheckrqst());
  *check.mutable_googlechargecheckarginfoencode() = encode(purchase, signature);
  Quen::sendMsg(request, CS_MSG_CHARGE_CHECK);
}

// The count drops first, so that cancelUnlessPaying judges by what is left: from 2 to 1 sends no
// cancel, from 1 to 0 does.
void QNPayDataManage::payFailed() {
  takeFromChannel();
  --payments_;
  cancelUnlessPaying();
}

// --- answers

void QNPayDataManage::process(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_CHARGE_ALL_PRODUCT:
      return takeProducts(body.chargeallproductrsp());
    case CS_MSG_CHARGE_APPLY_ORDER_ID:
      // An answer without this part is ignored, or default values would replace the held order.
      if (body.has_chargeapplyorderidrsp()) takeOrder(body.chargeapplyorderidrsp());
      return;
    case CS_MSG_CHARGE_CHECK_RESULT:
      return takeResult(body.chargecheckresultnotify());
    case CS_MSG_CHARGE_CHECK_CANCEL:
      return takeCancel(body.chargecheckcancelrsp());
    default:
      return;
  }
}

void QNPayDataManage::takeProducts(const ChargeAllProductRsp& list) {
  products_.clear();
  for (const ChargeProductInfo& product : list.chargeproductinfo()) {
    products_.push_back(engine::Ptr<QNChargeProductInfo>::adopt(new QNChargeProductInfo(product)));
  }
  if (auto* panel = hud::find<QNNewPayLayer>(panelTags::kRecharge)) panel->takeProducts();
}

void QNPayDataManage::takeOrder(const ChargeApplyOrderIDRsp& order) {
  // The panel is called before the new id and product are stored, so during this call getOrderId
  // still gives the previous ones.
  if (auto* panel = hud::find<QNNewPayLayer>(panelTags::kRecharge)) panel->openAndroidAct(order.result());
  if (order.result() != 0) return cancelUnlessPaying();
  mDevelopPayload = order.orderid();
  mCurSkuId = order.productid();
}

void QNPayDataManage::takeResult(const ChargeCheckResultNotify& result) {
  if (!isOwnRole(result.roleid())) return;
  --payments_;
  notice::show(result.chargeresult() == 0 ? "successExchange" : "payFail");
}

// Either answer ends the doubt about the order. A refused cancel leaves it held, so it can still
// be paid; a granted one lets go of it.
void QNPayDataManage::takeCancel(const ChargeCheckCancelRsp& answer) {
  if (!isOwnRole(answer.roleid())) return;
  mayBeDropped_ = false;
  if (answer.cancelresult() != 0) return notice::show("isOrdering");
  mDevelopPayload.clear();
  mCurSkuId.clear();
}
