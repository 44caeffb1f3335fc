#pragma once

#include <cstdint>

#include "engine/ui/EditBox.h"
#include "module/Items/shops/auction/QNAuctionModel.h"
#include "module/common/panel/QNPanel.h"

// The dialog in which the player bids on one item of the auction. Its box shows what the bid costs now: the whole bid,
// or, when the best bid is the player's own, what is added to it.
class QNAuctionTips : public QNPanel, public engine::EditEvents {
 public:
  enum Tags { kPlus = 12001, kMinus = 12002, kCommit = 12003, kCancel = 12004, kEditBox = 29 };

  static QNAuctionTips* create() { return engine::makeInit<QNAuctionTips>(); }
  bool init();
  void initItems(int index);
  void followItem();  // after news of the auction: begins anew when the item's bids have changed, goes when it has gone

  bool onTouchBegan(const engine::Touch& touch) override { return isTouched(touch); }
  void onEditEnded(engine::EditBox* box) override;

 private:
  void showStandingBid();
  uint64_t getFloor() const;  // the least amount that the box may show
  void updatePrice(uint64_t amount);
  void addPrice();
  void reducePrice();
  void commit();

  int index_ = 0;
  QNAuctionData item_;     // as the player sees it
  uint32_t standing_ = 0;  // the player's own best bid
  uint64_t amount_ = 0;
  engine::EditBox* box_ = nullptr;  // a child
};
