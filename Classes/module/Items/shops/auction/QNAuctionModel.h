#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Ref.h"
#include "pb/enum.xml.pb.h"

class CCSvrMsg;
namespace Quen::Msg {
class AuctionItemInfo;
class AuctionItemListQryRsp;
}  // namespace Quen::Msg

using QN_EPackageType = Quen::Msg::EItemType;  // equipment or props

// One item of the auction with its best bids. All prices are copper.
struct QNAuctionData {
  struct Bid {
    std::string bidder;
    uint32_t price = 0;
    bool operator==(const Bid&) const = default;
  };
  static constexpr size_t kRanks = 3;

  void updateData(const Quen::Msg::AuctionItemInfo& info);
  void updateRank(const Quen::Msg::AuctionItemInfo& info);
  size_t getRankSize() const { return ranking.size(); }
  uint64_t getMinimum() const;                               // the lowest bid that it takes now
  uint32_t getStandingBid(const std::string& bidder) const;  // 0 unless that bid is the best
  bool operator==(const QNAuctionData&) const = default;

  QN_EPackageType kind = Quen::Msg::ITEM_TYPE_PROPS;
  uint32_t cfgId = 0;
  uint32_t count = 0;
  uint32_t startingPrice = 0;
  uint32_t leastRaise = 0;
  uint32_t currentPrice = 0;
  uint32_t bidTimes = 0;
  std::vector<Bid> ranking;  // best first
};

// The items of the running auction, as the server last told them.
class QNAuctionModel : public engine::Ref {
 public:
  static constexpr const char* kListCame = "QNMSG_AUCTION_LIST";  // with a new time to the end
  static constexpr const char* kChanged = "QNMSG_AUCTION";

  void getAuctionItemList();
  void increaseBidPriceRqst(QN_EPackageType kind, uint32_t cfgId, uint32_t price);
  bool processAuctionMsg(const CCSvrMsg& message);  // true when it was one of its own

  const QNAuctionData* getDataByIndex(int index) const;     // null beyond the end
  uint32_t getSecondsLeft() const { return secondsLeft_; }  // when the list came
  bool isOver() const;                                      // what is bid now may go to the next auction's items

 private:
  void processAuctionItemList(const Quen::Msg::AuctionItemListQryRsp& list);
  void processIncreaseBidPrice(const Quen::Msg::AuctionItemInfo& info);

  std::vector<QNAuctionData> items_;
  uint32_t secondsLeft_ = 0;
  int64_t endsAt_ = 0;
};
