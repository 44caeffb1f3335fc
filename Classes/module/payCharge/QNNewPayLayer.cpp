/*
 * Shows the recharge products in a table beside pages that describe the VIP levels, and takes an
 * order from the press to the payment. init adds the table before the products and the bar before
 * the VIP data, as each second step fills what the first made. A press on buy sends a product id;
 * openAndroidAct gets a result and asks the player, whose answer either pays the order or cancels
 * it. While on stage, the window listens for changes of the VIP level.
 */
#include "module/payCharge/QNNewPayLayer.h"

#include <algorithm>

#include "Hub.h"
#include "News.h"
#include "QNMessageBox.h"
#include "engine/base/Notifications.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/widgets/QNPercent.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/role/data/OwnRole.h"
#include "module/role/vip/QNVipData.h"

using namespace engine;

namespace {

constexpr int kPriority = 80;
constexpr int kBuyPriority = -50;
constexpr float kRoomForButton = 108;  // up to the margin of its row
constexpr uint32_t kHundredthsPerIngot = 10;
// The rows of "xml/VIP_cdbuy.pbd" that a page shows.
constexpr uint32_t kPrivileges[] = {100101, 100103, 100104, 100105, 100106, 100107, 100108};

enum CellTags { kBackground = 2001, kFrame, kIcon, kName, kPrice };

}  // namespace

bool QNNewPayLayer::init() {
  if (!load("panelkit/VIP.json", Fit::Window, kLayout)) return false;
  QNAward::loadIcons();
  setButtons({{kClose, &QNNewPayLayer::remove}, {kPreviousPage, kNextPage, &QNNewPayLayer::turnPage}});
  // page_ stays within 0 and kTopLevel from here on; turnPage clamps it again, so going further at
  // either end keeps the same page.
  page_ = std::clamp(vip().getVipLevel(), 0, QNVipData::kTopLevel);
  addTable();
  takeProducts();
  addBar();
  reloadVipData();
  return setModal(kPriority, kClose);
}

void QNNewPayLayer::onEnter() {
  QNPanel::onEnter();
  notifications::observe(news::kVipLevel, {this, &QNNewPayLayer::reloadVipData});
}

void QNNewPayLayer::onExit() {
  // The observer added in onEnter ends with the window's time on stage; otherwise the news could
  // reach a window that is gone.
  notifications::ignoreAll(this);
  QNPanel::onExit();
}

// --- products

void QNNewPayLayer::addTable() {
  TableView* table = QNParts::add(this, TableView::create(Size{540, 557}), {.at = {92, 60}, .z = 100, .tag = kTable});
  table->setOrder(TableView::Order::TopDown);
  table->setSource(this);
}

void QNNewPayLayer::takeProducts() {
  // The list is taken once. Rows and buttons then keep their indices, even if the manager's list
  // changes.
  if (!products_.empty()) return;
  products_ = hub().getPayDataMgr()->getProducts();
  getChild<TableView>(kTable)->reload();
}

TableCell* QNNewPayLayer::makeCell(TableView* table, int index) {
  TableCell* cell = table->takeReusableCell();
  if (!cell) {
    cell = TableCell::create();
    buildCell(cell);
  }
  const Quen::Msg::ChargeProductInfo& product = products_[static_cast<size_t>(index)]->message();
  if (auto* name = cell->getChild<Label>(kName)) name->setText(product.skuname());
  if (auto* price = cell->getChild<Label>(kPrice)) {
    // The price comes in hundredths: 648 is shown as 6.48.
    price->setText(QNFormat::text("%s%.2f%s", say("RMB"), product.skuprice() / 100.0, say("yuan")));
  }
  // The menu keeps its own tag, by which it is found again when the cell is reused. Its item
  // carries the row: row 3 gets kFirstBuyButton + 3, and buy subtracts the base again.
  if (auto* menu = cell->getChild<QNMenu>(kFirstBuyButton)) menu->getQNMenuItem()->setTag(kFirstBuyButton + index);
  return cell;
}

void QNNewPayLayer::buildCell(Node* cell) {
  using namespace QNParts;
  NineSlice* background = add(cell, NineSlice::create("gameUI/common/table_nor.png"), {.tag = kBackground});
  if (!background) return;
  const float height = background->getOriginalSize().height;
  background->setPreferredSize({537, height});
  Sprite* frame = picture(cell, "gameUI/common/itemFrame.png", {{30, height / 2}, kLeft, 0, kFrame});
  picture(frame, "goldIcon.png", {middleOf(frame), kMiddle, 0, kIcon});
  label(cell, "", {22, colors::kDarkRed, {176, 30}}, {{233, 82}, kMiddle, 0, kName});
  picture(cell, "gameUI/market/yuanbaodi.png", {{240, 40}, kMiddle});
  label(cell, "", {20, colors::kYellow, {160, 30}}, {{230, 41}, kMiddle, 0, kPrice});

  QNMenu* menu = button(cell, {"panelkit/public/luseanniu.png", "", say("Farmgoumai"), 24, kBuyPriority},
                        {this, &QNNewPayLayer::buy}, {{415, height / 2}, kLeft, 0, kFirstBuyButton});
  if (!menu) return;
  menu->setTouchEffectEnable(false);
  QNMenuItem* item = menu->getQNMenuItem();
  item->setTextColor(colors::kCream);
  // Only shrinks: an item 144 wide is scaled to 0.75, and one 90 wide stays at 1.
  item->setScale(std::min(1.0f, kRoomForButton / item->getContentSize().width));
}

// --- VIP

void QNNewPayLayer::addBar() {
  QNProgressBar* bar = QNProgressBar::create();
  if (!bar->initLayer("gameUI/vip/vip_procur.png", "gameUI/vip/vip_probg.png")) return;
  bar_ = QNParts::add(getWidget(kBarHolder), bar, {.at = {110, 8}, .z = 9, .tag = kBar});
}

void QNNewPayLayer::reloadVipData() {
  const uint32_t recharged = ownRole::number(ROLE_RECHARGE);
  const bool atTop = page_ == QNVipData::kTopLevel;
  // The top page has no next level to ask for. 0 then stands for no goal: the text is left empty
  // and the bar full, and ofBar isn't called with a goal of 0.
  const uint32_t needed = atTop ? 0 : vip().getMoneyByVipLevel(static_cast<uint32_t>(page_ + 1));
  setNumber(kVipLevel, page_);
  setNumber(kRecharged, recharged / kHundredthsPerIngot);
  // Both sums are divided by 10 for display, while the bar uses them undivided: 300 of 1000 reads
  // 30 and /100.
  setText(kNeeded, needed == 0 ? "" : "/" + std::to_string(needed / kHundredthsPerIngot));
  if (bar_) bar_->setCurrentProgress(needed == 0 ? 100 : QNPercent::ofBar(recharged, needed));
  reloadPrivilegeData();
}

void QNNewPayLayer::reloadPrivilegeData() {
  setText(kDescription, vip().getDescriptionByVipLevel(static_cast<uint32_t>(page_)));
  setNumber(kPageNumber, page_);
  const auto limits = QNPbDictListController::createWithPdbAndHash("xml/VIP_cdbuy.pbd");
  // Without the table the lines keep the text they had.
  if (QNModel::breakIf(!limits)) return;
  for (int line = 0; const uint32_t row : kPrivileges) {
    setText(kFirstPrivilege + line, limits->getChildCCStringValueForKey(row, "Direction"));
    setText(kFirstPrivilegeValue + line, limits->getChildCCStringValueForKey(row, "VIP" + std::to_string(page_)));
    ++line;
  }
}

void QNNewPayLayer::turnPage(int buttonTag) {
  page_ = std::clamp(page_ + (buttonTag == kNextPage ? 1 : -1), 0, QNVipData::kTopLevel);
  reloadPrivilegeData();
}

// --- buying

// By its id: the manager's list may have changed since the rows were made.
void QNNewPayLayer::buy(Node* button) {
  const auto index = static_cast<size_t>(button->getTag() - kFirstBuyButton);
  hub().getPayDataMgr()->reqOrder(products_[index]->message().productid());
}

void QNNewPayLayer::openAndroidAct(uint32_t result) {
  removeChildByTag(kQuestion);  // it was about an order that this one replaces
  // A result other than 0, or a box that couldn't be made, ends in the notice.
  QNMessageBox* box = result == 0 ? QNParts::tipsBox(this, say("buyornot"), kQuestion) : nullptr;
  if (!box) return notice::show("ordererror", this);
  box->setYesNoCallback({this, &QNNewPayLayer::yesPayCallBack}, {this, &QNNewPayLayer::noPayCallBack});
  // Closing the box without an answer counts as a no.
  box->setCloseCallBack({this, &QNNewPayLayer::noPayCallBack});
}

void QNNewPayLayer::yesPayCallBack() {
  // The window goes only when payOrder returns true; on false it stays open.
  if (hub().getPayDataMgr()->payOrder()) remove();
}

void QNNewPayLayer::noPayCallBack() {
  hub().getPayDataMgr()->cancelUnlessPaying();
  removeChildByTag(kQuestion);
}
