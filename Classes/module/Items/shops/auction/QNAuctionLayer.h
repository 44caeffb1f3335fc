#pragma once

#include "module/common/panel/QNPanel.h"

struct QNAuctionData;

// The auction: three items side by side, each with its best bids and a button to bid, and the time that is left.
class QNAuctionLayer : public QNPanel {
 public:
  enum Buttons { kClose = 12001, kFirstBid = 12002, kRefresh = 12005 };
  enum Children { kCountDown = 1500, kBidDialog = 5000 };
  static constexpr int kFirstSlot = 100;  // widgets
  static constexpr int kSlots = 3;

  static QNAuctionLayer* create() { return engine::makeInit<QNAuctionLayer>(); }
  bool init();

 private:
  void addSideTexts();
  void beginTime();
  void updateLayer();
  void showItem(engine::Widget& slot, const QNAuctionData* item);
  void showIcon(engine::Node& holder, const QNAuctionData* item);
  static void showRanking(engine::Node& board, const QNAuctionData* item);
  void addPrice(int button);
  void updateAuction();
};
