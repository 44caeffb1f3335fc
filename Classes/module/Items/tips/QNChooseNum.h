#pragma once

#include <cstdint>

#include "engine/ui/EditBox.h"
#include "module/Items/inventory/PickedItem.h"
#include "module/common/panel/QNPanel.h"

enum QNCHOOSETYPE : int {
  CHOOSE_DROP = 0,  // from the tips
  CHOOSE_DROP_DRAGGED = 1,
  CHOOSE_BUY = 2,  // in a shop
  CHOOSE_SELL = 3,
  CHOOSE_BUY_IN_MALL = 4,
};

// Asks how many of an item are to be dropped, sold or bought, and sends the request. It stands on the panel that opens
// it; a touch outside closes it.
//   QNChooseNum::createOn(mall, 600, 50000)->initData(QNChooseNum::kMallGoods, CHOOSE_BUY_IN_MALL, 999, 0, id, kind);
class QNChooseNum : public QNPanel, public engine::EditEvents {
 public:
  static constexpr int kMallGoods = 11;  // beside the package types
  static constexpr int kMallSpecialOffer = 12;
  enum Tags { kPlus = 12001, kMinus = 12002, kCommit = 12003, kCancel = 12004, kEditBox = 846 };

  static QNChooseNum* create() { return engine::make<QNChooseNum>(); }
  static QNChooseNum* createOn(engine::Node* parent, int tag, int z = 0);  // in place of the one with that tag
  // A `maximum` of 0 is no limit. For the mall `shopId` is the goods' config id and `mask` their kind. Without its
  // layout the dialog goes again.
  void initData(int packageType, QNCHOOSETYPE chooseType, uint32_t maximum, uint32_t index, uint32_t shopId,
                uint32_t mask);
  uint32_t getChosen() const { return chosen_; }
  bool isForSpecialOffer() const { return item_.packageType == kMallSpecialOffer; }

  bool onTouchBegan(const engine::Touch& touch) override;
  void onEditEnded(engine::EditBox* box) override;

 private:
  bool isMall() const { return item_.packageType == kMallGoods || item_.packageType == kMallSpecialOffer; }
  bool isDrop() const { return chooseType_ == CHOOSE_DROP || chooseType_ == CHOOSE_DROP_DRAGGED; }
  uint32_t getPrice() const;  // of one
  void showItem();
  void addEditBox();
  void placeBesideParent();

  void choose(uint64_t number);
  void updateNum();
  void menuPlusCallback() { choose(uint64_t{chosen_} + 1); }
  void menuReduceCallback() { choose(chosen_ - 1); }
  void menuCommitCallback();
  void menuCancelCallback() { remove(); }
  void buyInShop();
  void buyInMall();
  void finish();

  QNCHOOSETYPE chooseType_ = CHOOSE_DROP;
  uint32_t chosen_ = 1;
  uint32_t maximum_ = 0;
  PickedItem item_;  // of goods only the kind and the config id
};
