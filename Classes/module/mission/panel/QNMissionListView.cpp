/*
 * Fills a table with the ids of the tasks that match the chosen tabs and passes the selected one
 * to the details view. `updateListView` collects the ids, reloads the table and selects the
 * topmost row; a tap takes the same path through `updateMissionDetailView`. Cells look their task
 * up again by id when filled, so no task pointers are kept between calls.
 */
#include "module/mission/panel/QNMissionListView.h"

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNRichText.h"
#include "module/mission/QNMissionModel.h"
#include "module/mission/panel/QNMissionDetailView.h"

using namespace engine;

namespace {

constexpr const char* kLine = "UI/Mission/line.png";
constexpr int kTextTag = 1;

std::string describe(const QNMissionData& task) {
  const char* color = task.status == MISSION_ACCEPTED ? "ffbb00" : task.status == MISSION_DONE ? "22cd00" : "f3e5ca";
  return QNFormat::text("#2f1f15%d%s %s #%s#l%s#l", QNMissionModel::getMissionLevel(task.taskId), say("missionLevel"),
                        say(task.isMain() ? "isMainMission" : "isBranchMission"), color, task.name);
}

}  // namespace

bool QNMissionListView::init(QNMissionDetailView* details) {
  details_ = details;
  setContentSize({333, 402});
  // Rows are as high as their picture; without it the default of 56 stays.
  if (const Sprite* line = Sprite::create(kLine)) rowSize_.height = line->getContentSize().height;
  table_ = TableView::create(this, Size{330, 400});
  table_->setEvents(this);
  addChild(table_);
  return true;
}

void QNMissionListView::updateListView(bool acceptableShown, int typeFilter) {
  taskIds_.clear();
  for (uint32_t i = 0; i < kMostRows; ++i) {
    const QNMissionData* task = tasks().getMissionDataByIndexAndType(i, !acceptableShown, typeFilter);
    // Indexes past the end of the model's list yield null and are skipped, so fewer than 20 rows
    // are normal.
    if (task) taskIds_.push_back(task->taskId);
  }
  table_->reload();
  table_->setOffset(table_->getMinOffset());
  // The highest index is at the top: with four rows this selects 3. An empty list gives -1, which
  // clears the selection.
  updateMissionDetailView(countCells(table_) - 1);  // the topmost
}

void QNMissionListView::updateMissionDetailView(int index) {
  const bool isRow = index >= 0 && index < countCells(table_);
  // Any index outside the list removes the highlight and sends id 0 to the details, which empties
  // them.
  table_->highlight(isRow ? index : -1);
  if (const Ptr<QNMissionDetailView> details = details_.lock()) {
    details->updateMissionDetailView(isRow ? taskIds_[static_cast<size_t>(index)] : 0);
  }
}

QNTableViewCell* QNMissionListView::createCell(TableView* /*table*/, int /*index*/) {
  QNTableViewCell* cell =
      QNTableViewCell::create(rowSize_, Sprite::create(kLine), Sprite::create("UI/Mission/mission_click.png"));
  QNParts::richText(cell, "", 24, {300, 50}, {{35, 2}, QNParts::kCorner, QNTableViewCell::kBackgroundZ + 1, kTextTag});
  return cell;
}

void QNMissionListView::fillCell(QNTableViewCell* cell, int index) {
  const QNMissionData* task = tasks().getMissionDataByMissionId(taskIds_[static_cast<size_t>(index)]);
  if (auto* text = cell->getChild<QNRichText>(kTextTag)) text->fitString(task ? describe(*task) : "");
}
