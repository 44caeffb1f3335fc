/*
 * Shows the level gifts in a table and keeps the rows it draws in rows_, a copy made from the gift
 * data. Opening the window asks the server for fresh data; when an answer comes, the gift data
 * calls updateView, which rebuilds rows_ and reloads the table. Both steps belong together, since
 * the cells are filled by index into rows_.
 */
#include "module/openServerSale/QNLevelGift.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/time/QNTime.h"
#include "module/openServerSale/QNLevelGiftData.h"
#include "module/openServerSale/QNLevelGiftTableView.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;

namespace {

constexpr int kPriority = 80;
constexpr int kTablePriority = 70;
constexpr int kTimeLeftLabel = 20112;

}  // namespace

bool QNLevelGift::init() {
  QNAward::loadIcons();
  if (!load("panelkit/dengjilibao.json", Fit::Window, 0)) return false;
  setButtons({{kClose, &QNLevelGift::close}});
  prepareContent();
  TableView* table = TableView::create(this, Size{810, 486});
  table->setOrder(TableView::Order::TopDown);
  table->setTouchPriority(kTablePriority);
  QNParts::put(this, table, {{340, 38}, QNParts::kCorner, 2, kTable});
  return setModal(kPriority, kClose);
}

void QNLevelGift::onEnter() {
  QNPanel::onEnter();
  levelGifts().reqQryLevelGift();
}

void QNLevelGift::onExit() {
  QNPanel::onExit();
  // The icon is touched only if the main scene is still on stage and the gift data exist, as the
  // window may leave together with its scene.
  QNMainScene* scene = QNMainScene::get();
  if (scene && scene->isOnStage() && hub().getLevelGiftData()) scene->changeLevelGiftIcon();
}

void QNLevelGift::updateView() {
  prepareContent();
  getChild<TableView>(kTable)->reload();
}

void QNLevelGift::prepareContent() {
  rows_ = levelGifts().getGifts();
  // The partition returns the part that can't be taken, and only that is reversed. At level 20,
  // with gifts for 10 (taken), 20, 30 and 40, the rows become 20, 40, 30, 10.
  std::ranges::reverse(std::ranges::stable_partition(rows_, QNLevelGiftData::canTake));  // the others, highest first
  showTimeLeft();
}

void QNLevelGift::showTimeLeft() {
  setShown(kTimeLeftLabel, !levelGifts().isTimeOver());
  if (levelGifts().isTimeOver()) return removeChildByTag(kCountDown);
  const double hours = static_cast<double>(levelGifts().getEndTime() - QNTime::getServerTime()) / 3600;
  // A label that is already running only gets the new time in hours, 5400 seconds being 1.5; a
  // second one would lie over it.
  if (auto* running = getChild<QNCountDownLabel>(kCountDown)) return running->setTime(hours);
  QNCountDownLabel* countDown = QNCountDownLabel::create(hours, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::put(this, countDown, {{1003, 543}, QNParts::kCorner, 2, kCountDown})) return;
  countDown->setColor({239, 35, 35});
  countDown->setFontSize(18);
  countDown->timeEndCallback({this, &QNLevelGift::updateView});
}

Size QNLevelGift::getCellSize(TableView* /*table*/, int /*index*/) { return QNLevelGiftTableView::kSize; }

TableCell* QNLevelGift::makeCell(TableView* table, int index) {
  auto* row = static_cast<QNLevelGiftTableView*>(table->takeReusableCell());
  if (!row) row = QNLevelGiftTableView::create();
  row->updateView(rows_[static_cast<size_t>(index)]);
  return row;
}
