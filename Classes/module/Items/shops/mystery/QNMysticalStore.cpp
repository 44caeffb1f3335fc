/*
 * Shows the mystery shop's goods from the inventory model and asks for others, by the hour or at
 * the player's wish. `onEnter` asks for the list, and its arrival leads by notification to
 * `takeNewGoods`, which restarts the countdown and redraws the slots; a purchase redraws them
 * through `updateItemIcon`. The countdown label is also the sign that a list has come: without it
 * `menuUpdateCallback` does nothing. Leaving clears the goods in the model, so it must happen once
 * for each stay.
 */
#include "module/Items/shops/mystery/QNMysticalStore.h"

#include "Hub.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/mystery/QNMysticalTips.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/model/QNSocketController.h"
#include "module/role/vip/QNVipData.h"
#include "module/viewer/QNCountDownLabel.h"
#include "module/viewer/QNGoldAndCopperLayer.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;

namespace {

enum Widgets { kFirstSlot = 1001, kPrice = 20001, kName = 20111 };  // the last two in each slot
constexpr int kLayout = 10;
constexpr int kIcon = 1021;
constexpr int kPriority = 80;
constexpr int kTipsZ = 50, kIconZ = 50000, kStampZ = 51000;

}  // namespace

bool QNMysticalStore::init() {
  if (!load("panelkit/shenmishangdian.json", Fit::Window, kLayout, 1)) return false;
  setButtons({
      {kClose, &QNMysticalStore::close},
      {kRefresh, &QNMysticalStore::menuUpdateCallback},
      {kFirstGoods, kFirstGoods + kGoods - 1, &QNMysticalStore::menuCallback},
  });
  for (const auto& [property, x] : {std::pair{PROPERTY_GOLD, 796.f}, {PROPERTY_COPPER, 656.f}}) {
    QNGoldAndCopperLayer* purse = QNGoldAndCopperLayer::create(property, false, COUNT_POINT, false);
    if (QNParts::add(this, purse, {.at = {x, 90}, .z = 20})) purse->setFontColor(colors::kYellow);
  }
  QNParts::label(this, "", {.size = 24}, {.at = {406, 90}, .z = 2, .tag = kFreeRefreshes});
  // Runs before the list has come. Slots without goods are drawn empty, and the texts get their
  // first values.
  updateItemIcon();
  return setModal(kPriority, kClose);
}

void QNMysticalStore::onEnter() {
  QNPanel::onEnter();
  notifications::observe(QNPackageModel::kMysteryGoodsCame, {this, &QNMysticalStore::takeNewGoods});
  notifications::observe(QNPackageModel::kMysteryGoodsBought, {this, &QNMysticalStore::updateItemIcon});
  notifications::observe(QNVipData::kCountsCame, {this, &QNMysticalStore::changeMenuText});
  // The 0 asks for the goods as they stand, while the 1 in `sendReqMsg` asks for new ones. The
  // observers are set before, so the answer finds them.
  items().mysteryItemListQryRqst(kShopId, 0);
}

void QNMysticalStore::onExit() {
  notifications::ignoreAll(this);
  removeChildByTag(kCountDown);   // it would end late; `onEnter` asks anyway
  if (!isClosing()) leaveShop();  // it gives way to another panel or scene
  QNPanel::onExit();
}

// The shop is left here and not in `onExit`, which skips it for a closing panel. The check keeps a
// second touch on the button from leaving again.
void QNMysticalStore::close() {
  if (isClosing()) return;
  leaveShop();
  QNPanel::close();
}

void QNMysticalStore::leaveShop() {
  if (!hub().packageModel) return;
  // Only the message needs a connection. The goods are cleared in any case, so that old ones
  // aren't shown at the next visit.
  if (hub().socketController->isConnected()) items().levelMysteryRqst();
  items().clearMysteryItemsData();
}

// --- the goods

bool QNMysticalStore::getBuyFlg(int index) {
  // A slot without goods counts as not bought and so gets no stamp.
  const GridItemData* goods = items().getMysteryItemData(static_cast<uint32_t>(index));
  return goods && goods->extra == ItemInCell::kBought;
}

void QNMysticalStore::takeNewGoods() {
  removeChildByTag(kTips);  // it would buy other goods than it shows
  setNextTime(items().getMysteryRefreshHour());
  updateItemIcon();
}

// The hour is a time of day, not a span. The old label goes first, so the tag finds the new one.
void QNMysticalStore::setNextTime(uint32_t hour) {
  removeChildByTag(kCountDown);
  QNCountDownLabel* left = QNCountDownLabel::create(hour, QNCountDownLabel::COUNTDOWN_TIME_OF_DAY);
  if (!QNParts::add(this, left, {.at = {800, 605}, .z = 2, .tag = kCountDown})) return;
  left->timeEndCallback({this, &QNMysticalStore::onHour});
}

// New goods are free only on time. Later the same request may be one for a refresh that is paid.
void QNMysticalStore::onHour() {
  constexpr int64_t kOnTime = 5;  // seconds
  // At 3 seconds over, new goods are asked for; at 6 just the present list, whose arrival starts
  // the next countdown through `takeNewGoods`.
  if (getChild<QNCountDownLabel>(kCountDown)->getOverTime() <= kOnTime) return sendReqMsg();
  items().mysteryItemListQryRqst(kShopId, 0);
}

void QNMysticalStore::updateItemIcon() {
  for (int index = 0; index < kGoods; ++index) showGoods(index);
  changeMenuText();
}

void QNMysticalStore::showGoods(int index) {
  auto* price = dynamic_cast<Label*>(getLayout()->findObjdectByChildTag(kFirstSlot + index, kPrice));
  auto* name = dynamic_cast<Label*>(getLayout()->findObjdectByChildTag(kFirstSlot + index, kName));
  const QNMenu* menu = getMenu(kFirstGoods + index);
  // A slot that lacks one of its parts in the layout is passed over whole, and the others are
  // still drawn.
  if (QNModel::breakIf(!price || !name || !menu)) return;

  const GridItemData* goods = items().getMysteryItemData(static_cast<uint32_t>(index));
  const QNPackageModel::Row row = goods ? items().getItemDictById(goods->kind, goods->cfgId) : nullptr;
  // Empty slots are written too, with 0 and no name, so that nothing of earlier goods remains.
  price->setText(std::to_string(row ? row->getUInt("buy_price") : 0));
  name->setText(row ? row->getString("name") : "");
  Node* button = menu->getQNMenuItem();
  QNParts::centre(button, row ? QNQualityIcon::CreateIconWithQualityByID(goods->cfgId, goods->kind) : nullptr, kIcon,
                  kIconZ);
  // Its z of 51000 puts the stamp over the icon's 50000 on the same button.
  QNParts::centre(button, getBuyFlg(index) ? Sprite::create("gameUI/mystical/HaveBuy.png") : nullptr, kStamp, kStampZ);
}

void QNMysticalStore::menuCallback(int button) {
  removeChildByTag(kTips);
  // Button 12005 stands for goods 2, the same index that the model and the tips use.
  const int index = button - kFirstGoods;
  QNMysticalTips* tips = QNMysticalTips::create(index, kShopId, getBuyFlg(index));
  // An empty slot has no tips: `create` gives null then, and nothing is left to place.
  if (!QNParts::add(this, tips, {.z = kTipsZ, .tag = kTips})) return;
  const Size size = tips->getContentSize();
  // Puts the middle of the tips at x 736, whatever their width: 300 wide, they start at 586.
  // Vertically they stand in the middle of the layout's height.
  tips->setPosition(736 - size.width / 2, (QNLayout::getDefalutSize().height - size.height) / 2);
}

// --- new goods

void QNMysticalStore::changeMenuText() {
  getChild<Label>(kFreeRefreshes)
      ->setText(QNFormat::text(say("freeRefushCount"), vip().getMysticalShopRefreshesLeft(),
                               vip().getCDbuyCfg(VIP_REFRESH_MYSTERY_SHOP)));
  setText(kRefresh, say(vip().getCanRefreshMysticalShop() ? "freeUpdate" : "update"));
}

void QNMysticalStore::menuUpdateCallback() {
  using namespace Quen::Msg;
  // The price isn't known before the first list and the day's counts, and another list may bring another.
  if (!getChildByTag(kCountDown) || !vip().ensureCounts() || Quen::isPending(CS_MSG_ROLE_USE_COUNT_INFO)) return;
  // Until the list has come, a second touch would spend another refresh on goods that nobody has
  // seen.
  if (Quen::isPending(CS_MSG_MYSTERY_ITEM_LIST_QRY)) return;
  if (vip().getCanRefreshMysticalShop()) {
    vip().updateRefreshMysticalShopCD();
    return sendReqMsg();
  }
  // Free and paid refreshes send the same request. They differ in that this one goes through
  // `check`, which gets the request as its callback.
  hub().payMessage->check(PAY_MYSTERY_SHOP, items().getMysteryRefreshCost(), this, {this, &QNMysticalStore::sendReqMsg},
                          say("pay_refu_mshop"));
}

void QNMysticalStore::sendReqMsg() { items().mysteryItemListQryRqst(kShopId, 1); }
