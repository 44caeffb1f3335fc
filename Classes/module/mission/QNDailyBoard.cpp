/*
 * Shows the first task of the daily list with the day's count, and opens the NPC window for it on
 * a tap. init() lays out two empty labels; updateBoard() hands the name and task to the base
 * class, or shows nothing when there is no such task. updateHudBoard() does this for the board on
 * the HUD.
 */
#include "module/mission/QNDailyBoard.h"

#include "Hub.h"
#include "hud/Panels.h"
#include "module/common/panel/QNParts.h"
#include "module/mission/QNMissionModel.h"
#include "module/mission/QNNPCMissionController.h"

using namespace engine;

namespace {

constexpr float kLineX = 74;  // right of the scroll
constexpr float kMargin = 6;

}  // namespace

bool QNDailyBoard::init(bool isHud) {
  Node* plate = addPlate(Sprite::create("gameUI/Mission/dailyMission.png"), isHud, {this, &QNDailyBoard::menuCallBack});
  if (!plate) return false;
  const float top = getContentSize().height - 10;
  QNParts::label(plate, "", {.size = 20, .color = kNameColor}, {{kLineX, top}, QNParts::kTopLeft, 1, kNameLine});
  QNParts::label(plate, "", {.size = 20}, {{kLineX, kMargin}, QNParts::kCorner, 1, kTargetLine});
  setPlacedByAnchor(true);
  return true;
}

void QNDailyBoard::updateBoard() {
  const auto tasks = hub().missionModel;
  // Without a daily task the id is 0, for which no task is found, so that case ends in
  // showNothing() too.
  const QNMissionData* task = tasks ? tasks->getMissionDataByMissionId(tasks->getCurrentDailyMission()) : nullptr;
  if (!task) return showNothing();
  showTask(tasks->withDailyCount(task->name), *task, getContentSize().width - kLineX - kMargin);
}

void QNDailyBoard::updateHudBoard() {
  if (auto* board = hud::find<QNDailyBoard>(panelTags::kDailyBoard)) board->updateBoard();
}

void QNDailyBoard::menuCallBack() {
  const uint32_t taskId = tasks().getCurrentDailyMission();
  // A tap is ignored while a request for this task is unsettled, as its status is about to change.
  if (taskId == 0 || tasks().isChanging(taskId)) return;
  if (QNNPCMissionController* window = QNNPCMissionController::open()) window->setDailyInfo();
}
