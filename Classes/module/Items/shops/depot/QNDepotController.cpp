/*
 * Builds the depot panel around one grid that is refilled for the current page. Tabs and swipes
 * both end in `showPage`, which stores the page and lets `updateItems` redraw the count, the grid
 * and the tabs. The same redraw answers the notice that items have changed, so the page stays
 * while its contents move. The label, the grid and the menu must exist before the first
 * `showPage`.
 */
#include "module/Items/shops/depot/QNDepotController.h"

#include <algorithm>

#include "Hub.h"
#include "engine/base/Notifications.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/common/lists/QNTurnPage.h"
#include "module/common/panel/QNParts.h"

using namespace engine;

namespace {

constexpr int kLayout = 99;
constexpr int kGridZ = 999;
constexpr int kRows = 4, kColumns = 5;
// 8 pages of 4 by 5 cells make 160, the number behind the slash in the capacity label.
constexpr int kMostCells = QNDepotController::kPages * kRows * kColumns;
constexpr float kCell = 110;

}  // namespace

bool QNDepotController::init() {
  if (!load("json/StorageUI.json", Fit::Window, kLayout)) return false;
  addFrame();
  QNParts::label(this, "", {.size = 24, .box = {96, 60}, .align = HAlign::Right},
                 {.at = {510, 130}, .anchor = QNParts::kMiddle, .tag = kCapacity});
  grid_ = QNGridItemsController::create();
  grid_->initData({15, getContentSize().height - 100}, kRows, kColumns, kCell, kCell, 0, PACKAGE_DEPOT);
  addChild(grid_, kGridZ, kGrid);
  QNTurnPage* swipes = QNTurnPage::create(grid_->getBoundingBox(), {this, &QNDepotController::menuTurnPage});
  QNParts::add(this, swipes, {.tag = QNGridItemsController::kTurnPageTag});
  addButtons();
  showPage(0);
  notifications::observe(QNDragBetweenGrideController::kItemsChanged, {this, &QNDepotController::updateItems});

  // While the model counts no cells for the depot, the label reads 0/160 and the cells are asked
  // for.
  if (items().getItemCellsNums(PACKAGE_DEPOT) == 0) items().allCellsQry(PACKAGE_DEPOT);
  return true;
}

void QNDepotController::addButtons() {
  menu_ = QNParts::add(this, QNMenu::create(), {});
  const float width = getContentSize().width;
  QNMenuItem* arrange = QNMenuItem::create("UI/common/button1.png", "UI/common/button2.png", say("arrange Depot"),
                                           [](Node*) { items().arrangePackage(PACKAGE_DEPOT); });
  // The tabs take their height from this button, so without it none are made. Swipes still turn
  // the pages.
  if (!QNParts::add(menu_, arrange, {.at = {width / 2, 35}, .anchor = QNParts::kMiddle, .tag = kArrange})) return;

  const float y = arrange->getBoundingBox().maxY() + 30;
  for (int page = 0; page < kPages; ++page) {
    QNMenuItem* tab = QNMenuItem::create("UI/Package/pageNomal.png", "UI/Package/pageChoose.png", "",
                                         {this, [this, page](Node*) { showPage(page); }});
    QNParts::add(menu_, tab,
                 {.at = {width / 6 + 50 * static_cast<float>(page), y},
                  .anchor = QNParts::kMiddle,
                  .tag = kFirstPageTab + page});
  }
}

void QNDepotController::menuTurnPage() {
  const bool isForward = getChild<QNTurnPage>(QNGridItemsController::kTurnPageTag)->getDirection() == QNTurnPage::Left;
  // A swipe beyond either end stays there: on page 7, the last, a swipe to the left gives 8, which
  // is clamped to 7, and the same page is drawn again.
  showPage(std::clamp(page_ + (isForward ? 1 : -1), 0, kPages - 1));
}

void QNDepotController::showPage(int page) {
  page_ = page;
  updateItems();
}

void QNDepotController::updateItems() {
  const uint32_t open = items().getItemCellsNums(PACKAGE_DEPOT);
  getChild<Label>(kCapacity)->setText(QNFormat::text("%d/%d", open, kMostCells));
  grid_->updateItemIcon(page_, 0);
  for (int page = 0; page < kPages; ++page) {
    auto* tab = menu_->getChild<MenuItem>(kFirstPageTab + page);
    // A tab may be missing, see `addButtons`. Going through all of them also takes the mark off
    // the page shown before.
    if (tab) page == page_ ? tab->selected() : tab->unselected();
  }
}
