/*
 * Runs a shop of two pages that are built once and then shown in turn. `showPage` does the
 * switching by the chosen tab, whether the player tapped it or a thing was chosen for sale in the
 * grid. The things to sell are collected in the items model, and the choice is dropped on turning
 * to buying, on closing and on leaving the scene. A sale goes through a box that asks first and
 * then through `QNFastSaleLayer::saleItems`.
 */
#include "module/Items/shops/depot/QNNPCShopController.h"

#include "Hub.h"
#include "QNMessageBox.h"
#include "engine/base/Notifications.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/Items/shops/depot/QNFastSaleLayer.h"
#include "module/Items/shops/depot/QNTableLayer.h"
#include "module/common/panel/QNParts.h"

using namespace engine;

namespace {

enum Page { kBuying, kSelling };
constexpr int kPriority = 89;
constexpr int kPageZ = 999;

}  // namespace

bool QNNPCShopController::init(uint32_t shopId) {
  // Both pages come before the tabs, since `showPage` uses them and the goods grid without testing
  // for null.
  if (!load("json/Shop_Base.json") || !addBuyPage(shopId) || !addSellPage()) return false;
  addFrame();
  tabs_ = QNParts::add(this, QNTableLayer::create(), {.at = {15, 570}});
  if (!tabs_->initData({say("shop buy"), say("fast sale")},
                       {.normal = "UI/common/table1.png", .selected = "UI/common/table2.png", .gap = 5},
                       {this, &QNNPCShopController::showPage})) {
    return false;
  }
  showPage();
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

bool QNNPCShopController::addBuyPage(uint32_t shopId) {
  if (!QNParts::add(this, QNUIEdit::create("json/Shop_BuyUI.json"), {.tag = kBuyPage})) return false;
  QNGridItemsController* grid = QNGridItemsController::create();
  grid->shopId = shopId;
  grid->initData({15, getContentSize().height - 165}, 3, 2, 270, 125, 10, 5, 0, PACKAGE_NPC_SHOP);
  // This grid is a child of the shop and not of the buying page, so `showPage` has to hide it by
  // itself. The grid for selling goes with its page.
  addChild(grid, kPageZ);
  goods_ = grid;
  return true;
}

bool QNNPCShopController::addSellPage() {
  Node* page = QNParts::add(this, QNUIEdit::create("json/Shop_SellUI.json"), {.z = kPageZ, .tag = kSellPage});
  if (!page) return false;
  QNGridItemsController* grid = QNGridItemsController::create();
  grid->initData({30, getContentSize().height - 190}, 2, 4, 110, 110, 52, 28, 0, PACKAGE_FAST_SALE);
  page->addChild(grid, 2);
  QNMenu* sale =
      QNMenu::createWithMenuItem("UI/common/button9.png", "", say("sale"), {this, &QNNPCShopController::askToSell});
  QNParts::add(page, sale, {.at = {315, 20}, .anchor = QNParts::kFoot, .tag = kSale});
  QNParts::label(page, say("shop message"), {.size = 18, .box = {450, 88}}, {.at = {100, 90}, .z = 1});
  return true;
}

void QNNPCShopController::onEnter() {
  QNBagNeighbour::onEnter();
  // Paired with `ignoreAll` in `onExit`, so the shop listens only while it is on the scene.
  notifications::observe(QNGridItemsController::kChosenForSale, {this, &QNNPCShopController::fastSale});
}

// However the shop goes, nothing stays hidden in the bag.
void QNNPCShopController::onExit() {
  notifications::ignoreAll(this);
  // The model is tested here because the panel may leave the scene when there is no model any
  // more.
  if (const auto& items = hub().packageModel) items->clearFastSaleData();
  QNBagNeighbour::onExit();
}

void QNNPCShopController::close() {
  // Emptied before the base class redraws the item panels, so that the bag already shows the
  // things that were set aside.
  items().clearFastSaleData();
  QNBagNeighbour::close();
}

void QNNPCShopController::fastSale() {
  // `setChooseIndex` doesn't call back, so the page has to be turned by hand.
  tabs_->setChooseIndex(kSelling);
  showPage();
}

void QNNPCShopController::showPage() {
  const bool isBuying = tabs_->getChooseIndex() == kBuying;
  // `init` passes here as well with the first tab chosen, so a new shop starts with nothing set
  // aside.
  if (isBuying) items().clearFastSaleData();
  goods_->setVisible(isBuying);
  getChildByTag(kBuyPage)->setVisible(isBuying);
  getChildByTag(kSellPage)->setVisible(!isBuying);
  QNDragBetweenGrideController::renewItemPanels();
}

void QNNPCShopController::askToSell() {
  uint64_t count = 0, copper = 0;
  items().getFastSaleMoneyAndNum(count, copper);
  const std::string text = count == 0 ? say("no item")
                                      : QNFormat::text("%s%d%s\r%s%d%s\r%s", say("sale"), count, say("items num"),
                                                       say("can get"), copper, say("get coin"), say("sale tips"));
  QNMessageBox* box = QNMessageBox::create(say("commit fast sale"), text);
  if (QNModel::breakIf(!box)) return;
  // With nothing chosen the box only informs. Otherwise a yes leads to `saleItems`, which may ask
  // a second time if an item carries gems.
  if (count == 0) {
    box->setOkCallback({});
  } else {
    box->setYesNoCallback({this, [this] { QNFastSaleLayer::saleItems(this); }}, {});
  }
  // In the middle of the shop, not of the window, where the bag would cover half of it.
  QNLayout::AddLayerSetMidAndPop(this, box, kNoTag, QNLayout::kMiddle, QNLayout::kTopZ, QNPOP_WINDOW);
}
