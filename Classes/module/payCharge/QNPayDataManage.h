#pragma once

#include <string>
#include <vector>

#include "module/model/CCSvrMsg.h"
#include "module/model/MessageRecord.h"

// A product on sale; its price is in hundredths of the currency.
using QNChargeProductInfo = MessageRecord<Quen::Msg::ChargeProductInfo>;

// Recharging: the products that the server offers and the one order that is held. The server issues an order, the
// channel takes the money, the server credits it; this only passes word between the two. It lives as long as the hub.
class QNPayDataManage {
 public:
  using Products = std::vector<engine::Ptr<QNChargeProductInfo>>;

  // For what the Java side reports at any time; null while no role is there to whom a payment could belong.
  static QNPayDataManage* ofRole();

  // --- products
  void reqSkuListFromServer();
  const Products& getProducts() const { return products_; }
  std::string getSkuId(unsigned index) const;  // "" beyond the end
  // What the store itself calls a product and asks for it is not kept.
  std::string getSkuTitle(unsigned /*index*/) const { return {}; }
  std::string getSkuPrice(unsigned /*index*/) const { return {}; }

  // --- the order; a new one replaces the one that is held
  void reqOrder(const std::string& productId);
  void reqDevelopPayload(unsigned index) { reqOrder(getSkuId(index)); }
  void reqCancelSkuPurchasing();  // the answer lets go of it
  void cancelUnlessPaying();      // the request names no order: the server may drop the one that is being paid
  const std::string& getOrderId() const { return mDevelopPayload; }
  const QNChargeProductInfo* getProductInfoByOrderId() const;  // null when the order is for none of the products

  // --- paying: the start, and the three ways in which it ends
  bool payOrder();  // false when there is no product to pay for, or the server may have dropped the order
  void paySuccessInfoToServer();
  void sendJsonDataToServer(const std::string& purchase, const std::string& signature);  // the store's proof
  void payFailed();

  void process(const CCSvrMsg& message);

 private:
  bool isPaying() const;
  std::string takeFromChannel();
  void takeProducts(const Quen::Msg::ChargeAllProductRsp& list);
  void takeOrder(const Quen::Msg::ChargeApplyOrderIDRsp& order);
  void takeResult(const Quen::Msg::ChargeCheckResultNotify& result);
  void takeCancel(const Quen::Msg::ChargeCheckCancelRsp& answer);

  Products products_;
  std::string mDevelopPayload;                // the order's id
  std::string mCurSkuId;                      // and its product
  bool mayBeDropped_ = false;                 // by a cancel that was sent since it was asked for
  std::vector<std::string> ordersAtChannel_;  // until it answers; meanwhile the held order may change or go
  int payments_ = 0;         // that have not failed yet, and of which the server has not told the result
  uint64_t payingRole_ = 0;  // whose they are
  int64_t payingUntil_ = 0;  // for neither need ever come
};
