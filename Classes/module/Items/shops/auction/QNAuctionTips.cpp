/*
 * Lets the player choose an amount for one item and sends the bid. It works on its own copy of the
 * item, against which followItem compares the model's newer data. The amount is what the player
 * adds to a standing best bid, so the bid that is sent is the sum of both. Typing and the plus and
 * minus buttons all end in updatePrice, which holds the amount at or above the floor; commit makes
 * the final checks.
 */
#include "module/Items/shops/auction/QNAuctionTips.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/role/data/OwnRole.h"
#include "module/viewer/QNMarketDialog.h"

using namespace engine;

namespace {

enum Widgets {
  kTitle = 11001,
  kStartingPrice = 20002,
  kCurrentPrice = 20004,
  kLeastRaise = 20006,
  kMinimumCaption = 20007,
  kMinimum = 20008,
};
constexpr int kLayout = 17;
constexpr int kStandingLine = 30;
constexpr int kPriority = -127;  // before the icons that it covers

uint64_t getCopper() { return ownRole::number(ROLE_COPPER); }
std::string inCopper(uint64_t amount) { return std::to_string(amount) + say("copper"); }

}  // namespace

bool QNAuctionTips::init() {
  if (!load("panelkit/heishijiajia.json", Fit::Parent, kLayout)) return false;
  setButtons({
      {kPlus, &QNAuctionTips::addPrice},
      {kMinus, &QNAuctionTips::reducePrice},
      {kCommit, &QNAuctionTips::commit},
      {kCancel, &QNAuctionTips::remove},
  });
  box_ = QNParts::editBox(this, "gameUI/login/nicename_box.png", {94, 35}, 11, {.at = {158, 107}, .tag = kEditBox});
  box_->setFontColor(colors::kCream);
  box_->setFontSize(18);
  box_->setPlaceholder(say("inputPrice"));
  box_->setDigitsOnly(true);
  box_->setShrinking(true);  // a price is seen to its last digit
  box_->setEvents(this);
  box_->setTouchPriority(QNMenu::kPriority);
  return setModal(kPriority, kCancel);
}

void QNAuctionTips::initItems(int index) {
  const QNAuctionData* item = hub().auctionModel->getDataByIndex(index);
  if (!item) return remove();
  box_->close();
  index_ = index;
  item_ = *item;
  // Must be set, like item_, before the calls at the end, since showStandingBid and getFloor read
  // both.
  standing_ = item_.getStandingBid(ownRole::name());
  setText(kTitle, items().getItemNameById(item_.kind, item_.cfgId));
  setText(kStartingPrice, inCopper(item_.startingPrice));
  setText(kCurrentPrice, inCopper(item_.currentPrice));
  setText(kLeastRaise, inCopper(item_.leastRaise));
  setText(kMinimum, inCopper(item_.getMinimum()));
  showStandingBid();
  updatePrice(getFloor());
}

// Another id at the same index means that the auction has moved on, so the dialog closes. An
// unchanged item leaves the entered amount alone; a changed one starts again from the new floor.
void QNAuctionTips::followItem() {
  const QNAuctionData* item = hub().auctionModel->getDataByIndex(index_);
  if (!item || item->cfgId != item_.cfgId) return remove();
  if (*item != item_) initItems(index_);
}

// The best bidder sees the own bid in place of the minimum.
void QNAuctionTips::showStandingBid() {
  setShown(kMinimumCaption, standing_ == 0);
  setShown(kMinimum, standing_ == 0);
  removeChildByTag(kStandingLine);
  if (standing_ == 0) return;
  Node* line = QNParts::add(this, Node::create(), {.at = {23, 160}, .tag = kStandingLine});
  float x = 0;
  const auto append = [&](const std::string& text, Color3 color) {
    // Each part begins where the one before ended, whatever the length of the number or the
    // language's words.
    x += QNParts::label(line, text, {.size = 22, .color = color}, {.at = {x, 0}})->getContentSize().width;
  };
  constexpr Color3 kBlue{0, 57, 82};
  append(say("autionAddto"), kBlue);
  append(inCopper(standing_), colors::kDarkRed);
  append(say("continueAddPrice"), kBlue);
}

// --- the amount

uint64_t QNAuctionTips::getFloor() const {
  // With a standing bid of 1000 and a minimum of 1050, only 50 more is needed; without one it is
  // the full 1050. The std::min keeps the unsigned difference from wrapping below 0.
  const uint64_t minimum = item_.getMinimum();
  return minimum - std::min<uint64_t>(standing_, minimum);
}

void QNAuctionTips::updatePrice(uint64_t amount) {
  amount_ = std::max(amount, getFloor());
  box_->setText(std::to_string(amount_));
}

void QNAuctionTips::onEditEnded(EditBox* box) {
  // An empty box reads as 0. The amount is cut to the player's copper first and raised to the
  // floor afterwards, so it can exceed the copper: 500 typed with 30 copper and a floor of 50
  // gives 50. commit deals with that case.
  updatePrice(std::min<uint64_t>(std::strtoull(box->getText().c_str(), nullptr, 10), getCopper()));
}

void QNAuctionTips::addPrice() {
  box_->close();
  // A step that the player couldn't pay for is ignored, not shortened.
  if (amount_ + item_.leastRaise <= getCopper()) updatePrice(amount_ + item_.leastRaise);
}

void QNAuctionTips::reducePrice() {
  box_->close();
  // Stops at 0 instead of wrapping to a huge number; updatePrice then lifts it to the floor.
  updatePrice(amount_ - std::min<uint64_t>(item_.leastRaise, amount_));
}

void QNAuctionTips::commit() {
  box_->close();
  if (hub().auctionModel->isOver()) return notice::show("isEnd");
  if (getCopper() < amount_) return hub().marketDialog->offerCopper(this, true, true);
  // Spending the last copper is allowed only when the amount is exactly the floor.
  if (amount_ > getFloor() && amount_ == getCopper()) return notice::show("cantAddPrice");
  const uint64_t bid = amount_ + standing_;
  // The request carries 32 bits, and the cast below would cut a larger sum to a much smaller bid.
  if (bid > std::numeric_limits<uint32_t>::max()) return notice::show("cantAuctionPrice");
  hub().auctionModel->increaseBidPriceRqst(item_.kind, item_.cfgId, static_cast<uint32_t>(bid));
  remove();
}
