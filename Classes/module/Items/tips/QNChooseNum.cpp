/*
 * Asks how many of an item to buy, sell or drop, and then does it. `createOn` hangs an empty
 * dialog on its parent, and `initData` has to follow: it loads the layout, places the dialog by
 * that parent and sets the first number. Typed numbers and the first one go through `choose`,
 * which keeps `chosen_` between 1 and `maximum_`. On commit the package type leads to `buyInShop`,
 * to `buyInMall` or to a sale or drop, which may first ask about gems.
 */
#include "module/Items/tips/QNChooseNum.h"

#include <algorithm>
#include <charconv>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/mall/MarketModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace itemUse;

namespace {

enum Widgets {
  kLayout = 10,
  kIconHolder = 98,
  kIcon = 99,
  kTitle = 11001,
  kName = 20001,
  kPrice = 20003,
  kStackLimit = 20005,
  kPrompt = 20006,
  kNumberSample = 20010,  // where the edit box goes
};

constexpr int kPriority = -130;
constexpr uint32_t kRoomForMall = 5;  // free cells

// Has the same signature as `continueDrop`, so that `menuCommitCallback` can pick either as the
// ending.
void continueSale(const PickedItem& item, uint32_t count) {
  items().saleItemsOnTips(item.index, item.packageType, item.mask, count);
}

void continueDrop(const PickedItem& item, uint32_t count) {
  items().dropItems(item.packageType, static_cast<uint32_t>(item.find()->cellIndex), count);
}

void chooseYesCallback() { QNMainScene::get()->openPayCharge(); }

}  // namespace

// --- building

QNChooseNum* QNChooseNum::createOn(Node* parent, int tag, int z) {
  QNChooseNum* dialog = create();
  // A dialog that already has this tag gives way, so a parent has one at most.
  parent->removeChildByTag(tag);
  parent->addChild(dialog, z, tag);
  return dialog;
}

void QNChooseNum::initData(int packageType, QNCHOOSETYPE chooseType, uint32_t maximum, uint32_t index, uint32_t shopId,
                           uint32_t mask) {
  chooseType_ = chooseType;
  // A maximum of 0 stands for no limit. `choose` relies on `maximum_` being at least 1.
  maximum_ = maximum == 0 ? UINT32_MAX : maximum;
  item_ = PickedItem::at(index, packageType, mask, shopId);
  // The mall's goods lie in no package. For them `mask` carries the kind and `shopId` the item's
  // id, which go straight into the item.
  if (isMall()) {
    item_.kind = static_cast<int>(mask);
    item_.cfgId = shopId;
  }
  // Without its layout the dialog takes itself off the parent, so the caller has nothing to tidy
  // up.
  if (!load("panelkit/xiaohui.json", Fit::Parent, kLayout)) return remove();
  // Before the buttons, which have the same priority and must be asked first.
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  setButtons({{kCommit, &QNChooseNum::menuCommitCallback},
              {kCancel, &QNChooseNum::menuCancelCallback},
              {kPlus, &QNChooseNum::menuPlusCallback},
              {kMinus, &QNChooseNum::menuReduceCallback}},
             kPriority);
  placeBesideParent();
  showItem();
  addEditBox();

  // The mystery shop sells its goods whole, so the number starts at the maximum and can't be
  // lowered with the button. A drop also starts with all, a purchase or sale with 1. A drop whose
  // `maximum` is 0 starts at 1 too, as `choose` raises it.
  const bool isWholeStack = packageType == PACKAGE_MYSTERY_SHOP;
  setShown(kMinus, !isWholeStack && !(isDrop() && maximum == 1));
  choose(isWholeStack || isDrop() ? maximum : 1);
}

// The price of one piece, or 0 when the item has no row.
uint32_t QNChooseNum::getPrice() const {
  if (isMall()) return MarketModel::getInstance()->getClickItemPrice();
  const QNTextReader* row = item_.getRow();
  return row ? row->getUInt(chooseType_ == CHOOSE_BUY ? "buy_price" : "sell_price") : 0;
}

void QNChooseNum::showItem() {
  const bool sells = chooseType_ == CHOOSE_SELL;
  setText(kTitle, say(isDrop() ? "commit_drop" : sells ? "commit_sale" : "commit_buy"));
  setText(kPrompt, say(isDrop() ? "drop_num" : sells ? "sell nums" : "buy nums"));
  const QNTextReader* row = item_.getRow();
  Sprite* icon = row ? QNQualityIcon::CreateIconWithQualityByID(item_.cfgId, item_.kind) : nullptr;
  // An icon is made only from a row, so this check covers the uses of `row` below as well.
  if (!icon) return;
  icon->setScale(QNAward::kSmall);
  put(kIconHolder, icon, kIcon);
  setText(kName, row->getString("name"), getRoomToEdge(kName));
  setNumber(kPrice, getPrice());
  setText(kStackLimit, row->getCStrWithDefault("max_num_pile", "1"));
}

void QNChooseNum::addEditBox() {
  setShown(kNumberSample, false);
  EditBox* box = QNParts::editBox(this, "gameUI/login/nicename_box.png", {70, 35}, 11,
                                  {{205, 120}, QNParts::kMiddle, 1, kEditBox});
  box->setFontSize(20);
  box->setFontColor(colors::kCream);
  box->setPlaceholder(say("inputNum"));
  box->setEvents(this);
  box->setTouchPriority(kPriority - 1);
}

// Left of its parent or right of it, where there is room; the mall has it in its middle.
void QNChooseNum::placeBesideParent() {
  Node* parent = getParent();
  if (!parent) return;
  if (isMall()) return QNLayout::setMidByAnchorPoint(this);
  // Window coordinates are divided by the rate to compare them with sizes in the layout's units.
  const float rate = QNLayout::getRate();
  const float left = parent->toWindow({0, 0}).x / rate;
  const float room = Director::get().getWindowSize().width / rate - left;
  const float width = getContentSize().width;
  // With the parent's left edge at 300, a dialog 250 wide goes to its left, at -250. With that
  // edge at 100 in a window of 960 it goes to the right: beside a parent 400 wide at 400, but at
  // 610 for one 700 wide, where it overlaps the parent to stay inside the window.
  setPosition(left > width ? -width : std::min(parent->getContentSize().width, room - width), 0);
  // There it lies over whatever stands beside its panel.
  while (parent->getParent() && parent->getParent() != QNMainScene::get()) parent = parent->getParent();
  parent->bringToFront();
}

bool QNChooseNum::onTouchBegan(const Touch& touch) {
  if (isTouched(touch)) return true;
  remove();
  return false;
}

// --- the number

void QNChooseNum::onEditEnded(EditBox* box) {
  // Text that doesn't start with a digit leaves the number 0, which `choose` makes 1; "12a" gives
  // 12. A number too large for 64 bits also leaves 0, so it is replaced by the largest and ends at
  // the maximum.
  const std::string& typed = box->getText();
  uint64_t number = 0;
  const auto result = std::from_chars(typed.data(), typed.data() + typed.size(), number);
  choose(result.ec == std::errc::result_out_of_range ? UINT64_MAX : number);
}

void QNChooseNum::choose(uint64_t number) {
  // Clamped before the cast: 4294967297 would be cut to 1 in 32 bits, but so it becomes the
  // maximum.
  chosen_ = static_cast<uint32_t>(std::clamp<uint64_t>(number, 1, maximum_));
  updateNum();
}

void QNChooseNum::updateNum() {
  if (auto* box = getChild<EditBox>(kEditBox)) box->setText(std::to_string(chosen_));
}

// --- doing it

void QNChooseNum::menuCommitCallback() {
  const int package = item_.packageType;
  if (package == PACKAGE_NPC_SHOP || package == PACKAGE_MYSTERY_SHOP) return buyInShop();
  if (isMall()) return buyInMall();
  if (package == PACKAGE_FAST_SALE || (package == PACKAGE_DEPOT && chooseType_ == CHOOSE_SELL)) return;
  // The item may have left its cell while the dialog was open, and then there is nothing to do but
  // close.
  if (!item_.find()) return finish();
  const auto ending = chooseType_ == CHOOSE_SELL && package == PACKAGE_BAG ? continueSale : continueDrop;
  // A touch on the question is one outside the dialog, which therefore may be gone when the answer comes.
  const Callback<> done(this, &QNChooseNum::finish);
  // Item and number go along as copies, so the ending reads nothing from the dialog.
  confirmGemLoss(item_, item_.find()->hasGem(), [ending, item = item_, count = chosen_, done] {
    ending(item, count);
    done();
  });
}

// The tips that opened it have done their work too.
void QNChooseNum::finish() {
  // After a drop by dragging, the dialog goes alone and its parent stays. Otherwise the parent is
  // removed and takes the dialog with it.
  if (chooseType_ == CHOOSE_DROP_DRAGGED || !getParent()) return remove();
  getParent()->removeFromParent();
}

void QNChooseNum::buyInShop() {
  if (ownRole::number(ROLE_COPPER) < getPrice()) return offerCopper();
  // Looks again at what the shop has in that place. If other goods have come since the dialog
  // opened, the ids differ and nothing is bought.
  const uint32_t onOffer = PickedItem::at(item_.index, item_.packageType, 0, item_.shopId).cfgId;
  if (onOffer == 0 || onOffer != item_.cfgId) return remove();
  if (item_.packageType == PACKAGE_NPC_SHOP) {
    items().buyItemsFromNPCShop(item_.shopId, item_.kind, item_.cfgId, chosen_);
  } else {
    // No number is sent, since these goods are sold whole.
    items().buyItemsFromMysteryShop(item_.shopId, item_.kind, item_.cfgId, item_.index);
  }
  remove();
}

void QNChooseNum::buyInMall() {
  QNMainScene* scene = QNMainScene::get();
  const MarketModel& mall = *MarketModel::getInstance();
  // Multiplied in 64 bits: 999 pieces at 5000000 come to 4995000000, more than 32 bits hold.
  if (ownRole::number(ROLE_GOLD) < uint64_t{getPrice()} * chosen_) {
    // The question belongs to the scene, because the dialog is removed below while the question is
    // still open.
    QNMessageBox* box = QNParts::questionBox(scene, say("isCharge"), {scene, &chooseYesCallback});
    if (box) box->setYesNoButtonText(say("yes"), say("no"));
  } else if (items().bagIsFull(kRoomForMall)) {
    QNParts::tipsBox(scene, say("bag full"));
  } else if (item_.packageType == kMallSpecialOffer) {
    mall.reqBuySpe(chosen_);
  } else {
    mall.reqBuy(chosen_);
  }
  remove();
}
