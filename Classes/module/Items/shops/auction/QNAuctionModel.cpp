/*
 * Sends the auction's requests and keeps the items from the server's answers. Answers come in
 * through processAuctionMsg: a list replaces all items and the end time, the answer to a bid
 * updates items in place, and the news of being outbid only asks for a new list. Observers hear of
 * it after the data has changed, so they can read the new state at once.
 */
#include "module/Items/shops/auction/QNAuctionModel.h"

#include "QNModel.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "engine/base/Notifications.h"
#include "module/common/dialogs/Notice.h"

using namespace Quen::Msg;

void QNAuctionData::updateData(const AuctionItemInfo& info) {
  kind = info.itemtype();
  cfgId = info.itemconfid();
  count = info.itemnum();
  startingPrice = info.startingprice();
  leastRaise = info.leastpriceincrease();
  currentPrice = info.currentprice();
  bidTimes = info.bidtimes();
  updateRank(info);
}

void QNAuctionData::updateRank(const AuctionItemInfo& info) {
  ranking.clear();
  for (const AuctionItemInfo::RankingEntry& entry : info.ranking()) {
    // Keeps the first three in the order they were sent; getStandingBid relies on the best being
    // in front.
    if (ranking.size() == kRanks) return;
    ranking.push_back({entry.biddername(), entry.bidprice()});
  }
}

uint64_t QNAuctionData::getMinimum() const {
  // The starting price itself is enough only before the first bid. Starting at 1000 with a raise
  // of 50, the minimum is 1000 at first and 1050 once somebody has bid 1000. The sum is taken in
  // 64 bits, so it can't wrap.
  const bool isUntouched = ranking.empty() && currentPrice == startingPrice;
  return isUntouched ? startingPrice : uint64_t{currentPrice} + leastRaise;
}

uint32_t QNAuctionData::getStandingBid(const std::string& bidder) const {
  return !ranking.empty() && ranking.front().bidder == bidder ? ranking.front().price : 0;
}

void QNAuctionModel::getAuctionItemList() { Quen::JustSendTheMsg(CS_MSG_AUCTION_ITEM_LIST_QRY); }

void QNAuctionModel::increaseBidPriceRqst(QN_EPackageType kind, uint32_t cfgId, uint32_t price) {
  CltMsg request;
  IncreaseBidPriceRqst& bid = *request.mutable_msgbody()->mutable_increasebidprice();
  bid.set_itemtype(kind);
  bid.set_itemconfid(cfgId);
  bid.set_bidprice(price);
  Quen::sendMsg(request, CS_MSG_INCREASE_BID_PRICE);
}

// Also false when the id fits but the body lacks its part. For a list, kListCame is posted before
// kChanged.
bool QNAuctionModel::processAuctionMsg(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  const int id = message.getMsgId();
  if (id == CS_MSG_AUCTION_ITEM_LIST_QRY && body.has_auctionitemlistqry()) {
    processAuctionItemList(body.auctionitemlistqry());
  } else if (id == CS_MSG_INCREASE_BID_PRICE && body.has_increasebidprice()) {
    processIncreaseBidPrice(body.increasebidprice().item());
  } else if (id == CS_MSG_BID_PRICE_PASS) {
    notice::show("overTips");
    getAuctionItemList();  // it doesn't say by how much
  } else {
    return false;
  }
  engine::notifications::post(kChanged);
  return true;
}

void QNAuctionModel::processAuctionItemList(const AuctionItemListQryRsp& list) {
  items_.clear();
  for (const AuctionItemInfo& info : list.item()) items_.emplace_back().updateData(info);
  secondsLeft_ = list.itemtime();
  // The end is kept as a moment on the local clock, so isOver needs no ticking; secondsLeft_
  // itself never counts down.
  endsAt_ = engine::clock::seconds() + secondsLeft_;
  engine::notifications::post(kListCame);
}

void QNAuctionModel::processIncreaseBidPrice(const AuctionItemInfo& info) {
  for (QNAuctionData& item : items_) {
    // Found by id, not by place; an id that isn't in the list changes nothing.
    if (item.cfgId == info.itemconfid()) item.updateData(info);
  }
}

// The pointer leads into items_ and is no longer valid once a new list has come. Whoever needs the
// item for longer must copy it.
const QNAuctionData* QNAuctionModel::getDataByIndex(int index) const {
  return index >= 0 && static_cast<size_t>(index) < items_.size() ? &items_[static_cast<size_t>(index)] : nullptr;
}

// True before the first list as well, as endsAt_ is then 0.
bool QNAuctionModel::isOver() const { return engine::clock::seconds() >= endsAt_; }
