/*
 * Draws the auction's items from the model and turns button presses into requests or a bid dialog.
 * It keeps no items itself: each redraw reads them again by index. Opening it asks the server for
 * the list, and the answer returns as notifications: a new list restarts the countdown, and each
 * change redraws the slots and updates an open dialog. The refresh button, a refused bid and the
 * end of the countdown ask for the list again.
 */
#include "module/Items/shops/auction/QNAuctionLayer.h"

#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/auction/QNAuctionModel.h"
#include "module/Items/shops/auction/QNAuctionTips.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/battle/result/AwardSlot.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/viewer/QNCountDownLabel.h"
#include "module/viewer/QNGoldAndCopperLayer.h"

using namespace engine;

namespace {

enum SlotWidgets { kIconHolder = 19, kRankBoard = 20, kName = 20001, kKind = 20010, kPrice = 20011, kBids = 20012 };
// kNoBids and the labels of the ranks must stay in one unbroken run, since showRanking clears them
// as a range. kIcon and kCount belong to the icon's holder instead.
enum SlotChildren { kIcon = 101, kNoBids = 102, kFirstRankLabel = 103, kCount = 201 };
constexpr int kLabelsOfRank = 3;
constexpr int kUnusedText = 20019;
constexpr int kSideText = 102;
constexpr int kPriority = 89;
constexpr double kSettling = 3;  // seconds that the server is given to begin the next auction

// Null also for an item that the tables don't know.
const QNAuctionData* findItem(int index) {
  const QNAuctionData* item = hub().auctionModel->getDataByIndex(index);
  return item && items().getItemDictById(item->kind, item->cfgId) ? item : nullptr;
}

void addParagraph(Node* parent, const char* textKey, Color3 color, Size box, const QNParts::Place& place) {
  const QNParts::Font font{.size = 18, .color = color, .box = box, .align = HAlign::Left, .alignVertical = VAlign::Top};
  QNParts::label(parent, say(textKey), font, place);
}

}  // namespace

bool QNAuctionLayer::init() {
  updateAuction();
  if (!load("panelkit/heishi.json")) return false;
  // The bid buttons are 12002 to 12004 and the refresh button follows directly at 12005, so a
  // fourth slot would need other numbers.
  setButtons({
      {kClose, &QNAuctionLayer::close},
      {kFirstBid, kFirstBid + kSlots - 1, &QNAuctionLayer::addPrice},
      {kRefresh, &QNAuctionLayer::updateAuction},
  });
  setShown(kUnusedText, false);
  addSideTexts();
  // Shows what the model already holds; a later answer redraws it through kChanged.
  updateLayer();
  // Only a whole list brings a new time. A single bid posts just kChanged, and so doesn't restart
  // the countdown.
  notifications::observe(QNAuctionModel::kListCame, {this, &QNAuctionLayer::beginTime});
  notifications::observe(QNAuctionModel::kChanged, {this, &QNAuctionLayer::updateLayer});
  notifications::observe(news::kRefused + std::to_string(Quen::Msg::CS_MSG_INCREASE_BID_PRICE),
                         {this, &QNAuctionLayer::updateAuction});  // somebody may have bid more
  return setModal(kPriority, kClose);
}

void QNAuctionLayer::addSideTexts() {
  QNGoldAndCopperLayer* copper = QNGoldAndCopperLayer::create(PROPERTY_COPPER, false, COUNT_POINT, false);
  if (QNParts::add(this, copper, {.at = {1040, 479}})) copper->setFontColor(colors::kYellow);
  addParagraph(this, "timeTips", colors::kRed, {160, 72}, {.at = {990, 290}, .tag = kSideText});
  addParagraph(this, "coinTips", colors::kRed, {160, 95}, {.at = {990, 181}, .tag = kSideText});
  QNParts::label(this, say("timeMystoreEnd"), {.size = 18, .color = colors::kCyan}, {.at = {980, 439}, .z = 2});
}

void QNAuctionLayer::beginTime() {
  removeChildByTag(kCountDown);
  // The label wants hours, and kSettling, being a double, keeps the fraction: 3597 seconds left
  // give (3597 + 3) / 3600 = 1 hour. The list that is asked for at the end comes back here and
  // starts the next countdown.
  const double hours = (hub().auctionModel->getSecondsLeft() + kSettling) / 3600;
  QNCountDownLabel* left = QNCountDownLabel::create(hours, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::add(this, left, {.at = {1070, 439}, .z = 2, .tag = kCountDown})) return;
  left->setColor({239, 35, 35});
  left->setFontSize(18);
  left->timeEndCallback({this, &QNAuctionLayer::updateAuction});
}

void QNAuctionLayer::updateAuction() { hub().auctionModel->getAuctionItemList(); }

// --- the items

void QNAuctionLayer::updateLayer() {
  // Slots beyond the list get a null item, which empties them; otherwise they would keep what an
  // earlier list had shown.
  for (int i = 0; i < kSlots; ++i) {
    if (Widget* slot = getWidget(kFirstSlot + i)) showItem(*slot, findItem(i));
  }
  if (auto* dialog = getChild<QNAuctionTips>(kBidDialog)) dialog->followItem();
}

// A null item blanks all the texts and then clears the icon and the ranking.
void QNAuctionLayer::showItem(Widget& slot, const QNAuctionData* item) {
  AwardSlot::setText(&slot, kName, item ? items().getItemNameById(item->kind, item->cfgId) : "");
  AwardSlot::setText(&slot, kKind, item ? say(item->kind == Quen::Msg::ITEM_TYPE_EQUIP ? "equip" : "prop") : "");
  AwardSlot::setText(&slot, kPrice, item ? QNGoldAndCopperLayer::getWithFormat(item->currentPrice) : "");
  AwardSlot::setText(&slot, kBids, item ? std::to_string(item->bidTimes) : "");
  Widget* holder = slot.findByTag(kIconHolder);
  Widget* board = slot.findByTag(kRankBoard);
  if (QNModel::breakIf(!holder || !board)) return;
  showIcon(*holder, item);
  showRanking(*board, item);
}

void QNAuctionLayer::showIcon(Node& holder, const QNAuctionData* item) {
  // Both children go before the test for an item, so a redraw neither stacks icons nor leaves an
  // old one in an empty slot.
  holder.removeChildByTag(kIcon);
  holder.removeChildByTag(kCount);
  if (!item) return;
  Sprite* icon = QNQualityIcon::CreateIconWithQualityByID(item->cfgId, item->kind);
  QNQualityIcon::AddQualityIconByIdAndType(icon, item->cfgId, item->kind, this);
  QNParts::centre(&holder, icon, kIcon, 1);
  // A single piece shows no number.
  if (item->count <= 1) return;
  // The anchor is the label's lower right corner, so longer numbers grow to the left, into the
  // icon.
  const Vec2 corner{holder.getContentSize().width - 29, 12};
  Label* count = QNParts::label(&holder, std::to_string(item->count), {.size = 20},
                                {.at = corner, .anchor = {1, 0}, .z = 2, .tag = kCount});
  count->setStroke(Stroke{});
}

void QNAuctionLayer::showRanking(Node& board, const QNAuctionData* item) {
  constexpr const char* kPlaces[QNAuctionData::kRanks] = {"highest", "second", "third"};
  // With three ranks of three labels this is 103 + 9 - 1 = 111, so tags 102 to 111 are cleared.
  constexpr int kLastLabel = kFirstRankLabel + kLabelsOfRank * static_cast<int>(QNAuctionData::kRanks) - 1;
  for (int tag = kNoBids; tag <= kLastLabel; ++tag) board.removeChildByTag(tag);
  if (!item) return;
  if (item->ranking.empty()) addParagraph(&board, "ranking text", {}, {213, 165}, {.at = {16, 12}, .tag = kNoBids});
  int tag = kFirstRankLabel;
  // The model keeps at most kRanks bids, so `rank` stays within kPlaces. Each round must use
  // exactly kLabelsOfRank tags, or the clearing above would miss some. The second bid has tags 106
  // to 108, with its name at height 98 and its price at 73.
  for (size_t rank = 0; rank < item->getRankSize(); ++rank) {
    const QNAuctionData::Bid& bid = item->ranking[rank];
    const float y = 160 - 62 * static_cast<float>(rank);
    QNParts::label(&board, say(kPlaces[rank]), {.size = 18, .color = colors::kCyan}, {.at = {16, y}, .tag = tag++});
    QNParts::label(&board, QNShortText::name(bid.bidder), {.size = 18, .color = {255, 132, 0}, .room = 150},
                   {.at = {85, y}, .tag = tag++});
    QNParts::label(&board, std::to_string(bid.price) + say("WardCoin"), {.size = 18, .color = colors::kYellow},
                   {.at = {85, y - 25}, .tag = tag++});
  }
}

void QNAuctionLayer::addPrice(int button) {
  // Button 12003 is index 1. Items that the tables don't know can't be bid on, as findItem returns
  // null for them.
  const int index = button - kFirstBid;
  if (!findItem(index)) return;
  auto* dialog = getChild<QNAuctionTips>(kBidDialog);
  // An open dialog is reused, so pressing another slot's button switches it to that item.
  if (!dialog) dialog = QNParts::add(this, QNAuctionTips::create(), {.at = {370, 175}, .z = 5000, .tag = kBidDialog});
  if (dialog) dialog->initItems(index);
}
