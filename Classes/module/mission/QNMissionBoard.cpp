/*
 * Shows the main task and walks the role to where it leads, on a tap or by itself. updateBoard()
 * redraws and then, if the level allows it and nothing must be waited for, either walks once at
 * once or starts a timer for autoFindPath(). Both automatic ways get their task from
 * findTaskToWalkFor() and differ in which status and target they accept. stopNext_ holds back the
 * timer until a tap or a call of stopNextAuto(false).
 */
#include "module/mission/QNMissionBoard.h"

#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "hud/Panels.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/GlobalParam.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/data/OwnRole.h"

using namespace engine;

namespace {

constexpr uint32_t kBoardGuide = 101;
constexpr int kGuideZ = 1000;

const QNMissionData* findMainTask() {
  const auto tasks = hub().missionModel;
  return tasks ? tasks->getMissionDataByMissionId(tasks->getCurrentMainMissionID()) : nullptr;
}

// getTraceId() does more than look up: for an accepted task that leads into a copy it also notes
// that copy's id.
void walkFor(const QNMissionData& task) { hub().runToStageObj(tasks().getTraceId(task.taskId)); }

// A guide is on the screen, or nobody knows yet where the story goes on.
bool mustWait() {
  const QNMainScene* scene = QNMainScene::get();
  return (scene && scene->guideRunning) || tasks().isChanging(tasks().getCurrentMainMissionID());
}

}  // namespace

QNMissionBoard* QNMissionBoard::ofHud() { return hud::find<QNMissionBoard>(panelTags::kMissionBoard); }

bool QNMissionBoard::init(bool isHud) {
  frames::load("gameUI/mainUI.plist");
  Node* plate = addPlate(Sprite::createWithFrame("MissionBottom.png"), isHud, {this, &QNMissionBoard::menuCallBack});
  if (!plate) return false;
  const Size size = getContentSize();
  const Size half{size.width, size.height / 2};
  QNParts::label(plate, "", {.size = 20, .color = kNameColor, .box = half},
                 {{0, size.height}, QNParts::kTopLeft, 1, kNameLine});
  QNParts::label(plate, "", {.size = 20, .box = half}, {.z = 1, .tag = kTargetLine});
  addDecorations(false);
  return true;
}

// The hidden guide overlay and the running light. A tap takes both away until the task changes.
void QNMissionBoard::addDecorations(bool shiftGuide) {
  // Only the HUD's board is decorated. Each part is added only when absent, so updateBoard() may
  // call this every time, and brings back what a tap removed.
  if (!isHud_) return;
  if (!getChildByTag(kGuide)) {
    QNNewGuideLayer* guide = QNNewGuideLayer::create();
    guide->runGuideData(kBoardGuide, getContentBox(), shiftGuide);
    guide->setVisible(false);
    addChild(guide, kGuideZ, kGuide);
  }
  if (getChildByTag(kEffect)) return;
  QNParts::put(this, QNCommonObject::createLoop("taskBoardEffect", "gameUI/Mission", 24),
               {QNParts::middleOf(this) - Vec2{0, 10}, QNParts::kMiddle, 1, kEffect});
}

void QNMissionBoard::showAndHideEffect(bool show) {
  if (Node* effect = getChildByTag(kEffect)) effect->setVisible(show);
}

void QNMissionBoard::updateBoard(float delay) {
  const QNMissionData* task = findMainTask();
  if (!task) return showNothing();
  showTask(say(task->isMain() ? "isMainMission" : "isBranchMission") + task->name, *task);
  addDecorations(true);
  // walkOnce_ is not yet touched here, so a walk asked for while the board must wait is kept for a
  // later update.
  if (!isHud_ || mustWait() || !isNeedFindWayCurrentLev()) return;
  // The wish is used up by this one try, even if no walk comes of it. It has no delay and doesn't
  // look at stopNext_.
  if (std::exchange(walkOnce_, false)) return onceAutoFindPath();
  begainTimeForAuto(delay);
}

void QNMissionBoard::StaticAutoFindWay(float delay) {
  if (QNMissionBoard* board = ofHud()) board->updateBoard(delay);
}

void QNMissionBoard::menuCallBack() {
  // Only lifts the stop; the role's present target is not forgotten by this.
  stopNextAuto(false);
  QNGuideLayer::endPause();
  QNMainScene* scene = QNMainScene::get();
  const QNMissionData* task = findMainTask();
  if (QNModel::breakIf(!task || !scene)) return;
  // Otherwise findTaskToWalkFor() would go on returning null and the automatic walks would stay
  // off.
  tasks().isTracingDaily = false;
  // A walk still waiting on the timer is dropped, since the tap now decides what happens.
  unschedule(&QNMissionBoard::autoFindPath);
  // An accepted strengthening task is done in the equipment window, so there is nowhere to walk.
  if (task->status == MISSION_ACCEPTED && task->targetType == TARGET_STRENGTHEN) {
    scene->openEquipSystem(QNNewRoleAndEquipController::kStrengthen);
  } else {
    walkFor(*task);
  }
  removeChildByTag(kGuide);
  removeChildByTag(kEffect);
}

// --- walking by itself

bool QNMissionBoard::isNeedFindWayCurrentLev() {
  // The limit itself is excluded: with a limit of 30, level 29 still walks by itself and level 30
  // doesn't.
  return ownRole::number(ROLE_LEVEL) < globalParam::number("autoFindWayMaxLev");
}

// With true, the flag stays set after the timer and target are cleared, so later updates start no
// timer either. With false, only the flag changes and no walk begins.
void QNMissionBoard::stopNextAuto(bool stop) {
  stopNext_ = stop;
  if (!stop) return;
  unschedule(&QNMissionBoard::autoFindPath);
  hub().runToStageObj(0);
}

void QNMissionBoard::StaticSetStopNext(bool stop) {
  if (QNMissionBoard* board = ofHud()) board->stopNextAuto(stop);
}

void QNMissionBoard::begainTimeForAuto(float delay) {
  // Each update starts the wait anew, so several in a row lead to one walk, with the last delay.
  unschedule(&QNMissionBoard::autoFindPath);
  if (!stopNext_) scheduleOnce(&QNMissionBoard::autoFindPath, delay);
}

// The main task, when its NPC is in this scene and the player isn't about something else.
const QNMissionData* QNMissionBoard::findTaskToWalkFor() {
  if (!hub().missionModel || tasks().isTracingDaily || mustWait()) return nullptr;
  // This comes before the tests below, so the old target is forgotten even when null is returned
  // and no new walk follows.
  hub().runToStageObj(0);
  const QNMissionData* task = findMainTask();
  const QNTextReader* row = task ? tasks().getMissionDictById(task->taskId) : nullptr;
  if (!row) return nullptr;
  // An accepted task that isn't done yet is judged by the NPC who gave it, not by the one who
  // takes it back.
  const uint32_t npcId = row->getUInt(task->status == MISSION_DONE ? "id_npc_to_commit_task" : "id_npc_to_accept_task");
  return QNMissionModel::getSceneOf(npcId) == static_cast<uint32_t>(hub().getNextSceneId()) ? task : nullptr;
}

void QNMissionBoard::autoFindPath() {
  const QNMissionData* task = findTaskToWalkFor();
  if (!task) return;
  const bool leadsToNpc = task->targetType == TARGET_TALK || task->targetType == TARGET_FIGHT_NPC;
  // Offered and finished tasks lead to an NPC anyway. An accepted one is walked for only if its
  // target is a talk or a fight with an NPC; others wait for a tap.
  if (task->status != MISSION_ACCEPTED || leadsToNpc) walkFor(*task);
}

void QNMissionBoard::onceAutoFindPath() {
  const QNMissionData* task = findTaskToWalkFor();
  // Covers accepted tasks that lead into a copy, which walkOnceToCopy() asks for.
  if (task && task->status == MISSION_ACCEPTED && task->leadsIntoCopy()) walkFor(*task);
}
