/*
 * Shows the cells chosen for selling over a parent panel and carries out the sale. The choice
 * lives in the items model, so the static `saleItems` works for other panels too and needs only a
 * node to tie the question to. From there the sale reaches `continueSaleItems` at once, or after
 * the player has agreed to lose gems.
 */
#include "module/Items/shops/depot/QNFastSaleLayer.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"

using namespace engine;

namespace {

constexpr uint32_t kShopId = 1;
constexpr int kPriority = 89;

bool isAnyGemChosen() {
  for (uint32_t n = 0; n < items().getFastSaleDataNum(); ++n) {
    const GridItemData* item = items().getItemDataByIndexAndType(n, PACKAGE_FAST_SALE, 0);
    if (item && item->hasGem()) return true;
  }
  return false;
}

}  // namespace

void QNFastSaleLayer::initData() {
  // The parent's height places the grid, so the layer must have been added already. A second call
  // ends here, because the grid exists.
  if (QNModel::breakIf(!getParent() || grid_)) return;
  setContentSize({410, 272});
  setPosition(0, 0);
  grid_ = QNGridItemsController::create();
  grid_->initData({30, getParent()->getContentSize().height - 150}, 2, 4, 110, 110, 0, PACKAGE_FAST_SALE);
  addChild(grid_);
  const Rect cells = grid_->getBoundingBox();
  const float y = cells.minY() - 80;
  addButton("sale", kSale, {cells.midX() - 180, y}, {this, [this](Node*) { saleItems(this); }});
  addButton("cancel", kClose, {cells.midX() + 30, y}, {this, [this](Node*) { removeFromParent(); }});
  setTouchPriority(kPriority);
  setTouchEnabled(true);
}

void QNFastSaleLayer::addButton(const char* textKey, int tag, Vec2 position, Callback<Node*> onTap) {
  QNParts::button(this, {"UI/common/button1.png", "UI/common/button2.png", say(textKey)}, std::move(onTap),
                  {.at = position, .tag = tag});
}

void QNFastSaleLayer::updateItems() {
  if (grid_) grid_->redraw();
}

void QNFastSaleLayer::saleItems(Node* asker) {
  QNMainScene* scene = QNMainScene::get();
  // With no gem among the items, or no main scene to put the question, the sale goes straight on.
  if (!scene || !isAnyGemChosen()) return continueSaleItems();
  scene->showQryDestoryEquips({asker, &continueSaleItems}, {});
}

void QNFastSaleLayer::continueSaleItems() {
  // Counted again, because the choice may have been emptied while the question stood open.
  if (items().getFastSaleDataNum() == 0) return;
  items().saleItems(kShopId);
  // `saleItems` is given only the shop, so the choice has to last until that call is done.
  items().clearFastSaleData();
  QNDragBetweenGrideController::renewItemPanels();
}
