#pragma once

#include <cstdint>

#include "pb/enum.xml.pb.h"

// What the mall's parts tell each other: where the mall is to open, and which goods the quantity dialog is about to
// buy. There is one; it is forgotten when the mall closes and when the role leaves.
class MarketModel {
 public:
  static MarketModel* getInstance();
  static void releaseRes();

  // --- where the next mall opens. The store and the item only count while `getbOpen`.
  bool getbOpen() const { return open_; }
  void setbOpen(bool open) { open_ = open; }
  Quen::Msg::EMall_Stroe_Type getShopType() const { return shopType_; }
  void setShopType(Quen::Msg::EMall_Stroe_Type store) { shopType_ = store; }
  uint32_t getItemId() const { return itemId_; }
  void setItemId(uint32_t cfgId) { itemId_ = cfgId; }

  // --- the goods chosen for buying
  uint32_t getClickStroeType() const { return clickStore_; }
  void setClickStroeType(uint32_t store) { clickStore_ = store; }
  uint32_t getClickCfgID() const { return clickCfgId_; }
  void setClickCfgID(uint32_t cfgId) { clickCfgId_ = cfgId; }
  uint32_t getClickItemType() const { return clickKind_; }
  void setClickItemType(uint32_t kind) { clickKind_ = kind; }
  uint32_t getClickItemPrice() const { return clickPrice_; }  // of one piece, in gold
  void setClickItemPrice(uint32_t price) { clickPrice_ = price; }
  void choose(uint32_t store, uint32_t kind, uint32_t cfgId, uint32_t price);  // all four

  void reqBuy(uint32_t count) const;     // the chosen goods, from its store
  void reqBuySpe(uint32_t count) const;  // as the special offer
  void reqBuyLimit() const;              // one, as the limited offer

 private:
  void send(int msgId, uint32_t count) const;

  bool open_ = false;
  Quen::Msg::EMall_Stroe_Type shopType_ = Quen::Msg::MALL_STROE_TYPE_0;
  uint32_t itemId_ = 0;
  uint32_t clickStore_ = 0;
  uint32_t clickCfgId_ = 0;
  uint32_t clickKind_ = 0;
  uint32_t clickPrice_ = 0;
};
