/*
 * Runs the dialog window in which an NPC, or the daily task, offers a single task with its words,
 * awards and one button. A caller opens the window first and then fills it either from an NPC,
 * where the most urgent task is picked, or from the current daily task. Both ways end in the same
 * display step, which stores the task's id; the button later looks the task up again by that id
 * and accepts, hands in or continues it according to its state at that moment. While a button
 * caption is lit here, the mission board's own light is off, and leaving the scene turns it on
 * again.
 */
#include "module/mission/QNNPCMissionController.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/scene/Director.h"
#include "engine/services/Files.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/mission/QNMissionBoard.h"
#include "module/mission/QNTaskTalk.h"
#include "module/model/QNDictionary.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/scene/QNStageObjectNpc.h"

using namespace engine;

namespace {

constexpr int kLayout = 9999;
constexpr int kExperience = 20004;
constexpr int kCopper = 20006;
// Shown and hidden as one group: visible when the task has a table row, hidden when it has none.
constexpr int kAwardWidgets[] = {4, 5, 6, 20003, kExperience, 20005, kCopper};
constexpr int kNeverShown[] = {10, 20002};
constexpr int kSlots = 3;
constexpr int kLightTag = 1001;
constexpr int kSpeakerZ = 10001;
constexpr int kPriority = 80;
constexpr int kButtonPriority = -127;

// Whether the task can be taken, worked at or handed in at this NPC.
bool isAt(uint32_t npcId, uint32_t taskId) {
  const QNMissionData* task = tasks().getMissionDataByMissionId(taskId);
  if (!task || task->taskType == MISSION_DAILY) return false;
  // Of the main tasks, the current one alone counts; any other main task in the lists is passed
  // over.
  if (task->isMain() && taskId != tasks().getCurrentMainMissionID()) return false;
  if (task->status == MISSION_ACCEPTABLE) return tasks().isAcceptAtThis(npcId, taskId);
  if (!tasks().isCommitAtThis(npcId, taskId, task->status)) return false;
  // A fight has to match twice: the NPC must pass the hand-in check above and also be the one
  // named in the task's trace parameter.
  return task->targetType != TARGET_FIGHT_NPC ||
         tasks().getMissionDictById(taskId)->getUInt("task_trace_param1") == npcId;
}

// Ranks tasks as the mark over the NPC's head does. Of those under way only a fight has anything to be done here.
int urgencyOf(uint32_t taskId) {
  // An id that is in no list ranks 0, so the search in setDialog can start from task 0 and still
  // accept a task under way that also ranks 0.
  const QNMissionData* task = tasks().getMissionDataByMissionId(taskId);
  if (!task) return 0;
  if (task->status == MISSION_DONE) return 3;
  if (task->status == MISSION_ACCEPTABLE) return 2;
  return task->targetType == TARGET_FIGHT_NPC ? 1 : 0;
}

// No NPC's window opens until the guide is over. Without an answer to the hand-in there will be no guide.
void expectGuideAfter(uint32_t taskId) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  scene->guideRunning = true;
  // Captures the id and not the task, since a task's data is good only until the next message and
  // this runs seconds later. A task that is still waiting to be handed in by then means the lists
  // never changed.
  const auto giveUp = [taskId] {
    const QNMissionData* task = tasks().getMissionDataByMissionId(taskId);
    if (task && task->status == MISSION_DONE) QNGuideLayer::renewGuideRunning();
  };
  // The timer runs on the scene because the window has already been removed when the hand-in is
  // sent.
  scene->runAction(actions::sequence({actions::delay(patience::kSeconds), actions::call(giveUp)}));
}

// The widget that is the button's caption.
int captionFor(QN_MIS_STATUS status) {
  switch (status) {
    case MISSION_ACCEPTED:
      return QNNPCMissionController::kWorking;
    case MISSION_ACCEPTABLE:
      return QNNPCMissionController::kAccept;
    case MISSION_DONE:
      return QNNPCMissionController::kHandIn;
    default:
      // Matches none of the three captions, so changeMissionStatus hides them all.
      return kNoTag;
  }
}

Sprite* createIcon(const QNMissionModel::AwardItem& item, Node* window) {
  Sprite* icon = Sprite::createWithFrame(item.icon);
  if (QNModel::breakIf(!icon)) return nullptr;
  QNQualityIcon::AddQualityIconByIdAndType(icon, item.id, item.type, window);
  icon->setScale(0.7213f);
  if (item.count > 1) {
    // Anchored at its lower right, so longer numbers grow to the left: on an icon 100 wide the
    // text ends at x = 96.
    const Vec2 corner{icon->getContentSize().width - 4, 2};
    QNLabelTTF::addShadow(
        QNParts::label(icon, std::to_string(item.count), {.size = 16}, {corner, {1, 0}, QNUIEdit::kAddedZ}));
  }
  return icon;
}

}  // namespace

// Replaces a dialog that is already open, so the scene holds one at a time. Returns null without a
// main scene or when no window could be created; callers must check before filling it.
QNNPCMissionController* QNNPCMissionController::open() {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return nullptr;
  scene->removeChildByTag(panelTags::kNpcDialog);
  QNNPCMissionController* window = create();
  if (window) window->showOn(scene, panelTags::kNpcDialog);
  return window;
}

bool QNNPCMissionController::init() {
  const QNMainScene* scene = QNMainScene::get();
  if (scene && scene->getChildByTag(panelTags::kStory)) {
    QNModel::writeToLogFile("remove missionControllerScene when tasktalk visible");
    return false;
  }
  frames::load("items.plist");
  frames::load("Equip.plist");
  if (!load("panelkit/NPCduihua.json", Fit::Window, kLayout)) return false;
  setButtons({{kAction, &QNNPCMissionController::processMissionCallback}}, kButtonPriority);
  for (const int tag : kNeverShown) setShown(tag, false);
  npcWords_ = QNParts::label(
      this, "",
      {.size = 24, .color = {216, 216, 216}, .box = {545, 80}, .align = HAlign::Left, .alignVertical = VAlign::Top},
      {{196, 200}, QNParts::kCorner, kSpeakerZ});
  // Starts with no task: button, awards and captions hidden. It has to follow the creation of
  // npcWords_, which showTask writes to.
  showTask(0, "");
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

// A window that leaves no room beside it closes with any touch that its buttons leave over.
bool QNNPCMissionController::onTouchBegan(const Touch& touch) {
  const bool isInside = isTouched(touch);
  if (isInside) QNModel::writeToLogFile("ccTouchBegan::ccTouchBegan true");
  if (!isInside || !hasRoomBeside()) close();
  return isInside;
}

// One side with a finger's width free is enough. With a rate of 1 and a 960 x 640 screen, a box
// from (40, 30) to (920, 600) leaves less than 50 on all four sides, so the answer is false;
// moving its left edge to 50 makes it true.
bool QNNPCMissionController::hasRoomBeside() const {
  const Rect box = getBoundingBox();
  const Size screen = Director::get().getWindowSize();
  const float finger = 50 * QNLayout::getRate();
  return box.minX() >= finger || box.minY() >= finger || box.maxX() <= screen.width - finger ||
         box.maxY() <= screen.height - finger;
}

// Gives the light back to the board, undoing what changeMissionStatus did.
void QNNPCMissionController::onExit() {
  if (QNMissionBoard* board = QNMissionBoard::ofHud()) board->showAndHideEffect(true);
  QNPanel::onExit();
}

// --- what it shows

void QNNPCMissionController::setDialog(QNStageObjectNpc* npc) {
  if (QNModel::breakIf(!npc) || !showNpc(npc->uniqueId)) return;
  npc->putMainMissionsFirst();
  uint32_t shown = 0;
  for (const uint32_t taskId : npc->getMissions()) {
    // Ranks of 2, 3, 3, 1 select the third task. If no task passes, the NPC's default words from
    // showNpc stay and the button remains hidden.
    if (isAt(npc->uniqueId, taskId) && urgencyOf(taskId) >= urgencyOf(shown)) shown = taskId;  // of equals the later
  }
  if (shown != 0) showTask(shown, tasks().getMissionWords(shown));
}

void QNNPCMissionController::setDailyInfo() {
  const uint32_t taskId = tasks().getCurrentDailyMission();
  const QNTextReader* row = taskId ? tasks().getMissionDictById(taskId) : nullptr;
  if (!row) return;
  const bool isDone = tasks().getMissionStatusById(taskId) == MISSION_DONE;
  // A daily task under way still shows the NPC and words for accepting it; those for handing in
  // appear once it is done.
  showNpc(row->getUInt(isDone ? "id_npc_to_commit_task" : "id_npc_to_accept_task"));
  // Must come after showNpc, which writes the NPC's name into the same widget.
  setText(kName, tasks().withDailyCount(say("daily")));
  showTask(taskId, row->getString(isDone ? "npc_words_commit_task" : "npc_words_accept_task"));
}

bool QNNPCMissionController::showNpc(uint32_t npcId) {
  // Two lookups: the scene's object row gives the name and the kind, and the kind gives the
  // default words and portrait. An id of 1234567 belongs to scene 12. Both must succeed before
  // anything is drawn, so a false result leaves the window as it was.
  const QNDictionary* kind = QNMissionModel::getKindOfNpc(npcId, QNMissionModel::getSceneOf(npcId));
  if (!kind) return false;
  const uint32_t npcKind = kind->getUInt("objIdByType");
  const QNDictionary* npcs = tasks().getNpcDicList();
  const QNDictionary* npc = npcs ? npcs->getDict(npcKind) : nullptr;
  if (!npc) {
    QNModel::writeToLogFile("dictNPCObject == NULL");
    return false;
  }
  setText(kName, kind->getString("name"));
  npcWords_->setText(npc->getString("defaultText"));

  std::string portrait = tasks().getNpcIcon(npcKind);
  if (portrait.empty() || !files::exists(portrait)) portrait = "gameUI/npcIcon/yaoji.png";
  if (Widget* name = getWidget(kName)) {
    // The portrait stands with its foot on the middle of the name widget's upper edge.
    const Rect box = name->getContentBox();
    QNParts::picture(name, portrait, {{box.midX(), box.maxY()}, QNParts::kFoot, kSpeakerZ});
  }
  return true;
}

// Task 0 leaves only the words.
void QNNPCMissionController::showTask(uint32_t taskId, const std::string& words) {
  // processMissionCallback acts on this id, so it must always be the task on display.
  shownTaskId_ = taskId;
  npcWords_->setText(words);
  setShown(kAction, taskId != 0);
  updateAward(taskId);
  changeMissionStatus(taskId != 0 ? tasks().getMissionStatusById(taskId) : MISSION_UNKNOWN);
}

void QNNPCMissionController::updateAward(uint32_t taskId) {
  const QNTextReader* row = taskId ? tasks().getMissionDictById(taskId) : nullptr;
  for (const int tag : kAwardWidgets) setShown(tag, row != nullptr);
  // Clears all slots first, so that a task with fewer awards doesn't keep those of the task shown
  // before.
  for (int slot = 0; slot < kSlots; ++slot) setShown(kFirstSlot + slot, false);
  if (!row) return;
  setText(kCopper, row->getString("award_copper_coin"));
  setText(kExperience, row->getString("award_exp"));
  int slot = kFirstSlot;
  for (const QNMissionModel::AwardItem& item : tasks().getAwardItems(taskId)) {
    // The model may return four items but there are three slots; a fourth is dropped.
    if (slot == kFirstSlot + kSlots) break;
    put(slot, createIcon(item, this), kItemIcon);
    setShown(slot++, true);
  }
}

void QNNPCMissionController::changeMissionStatus(QN_MIS_STATUS status) {
  const int shown = captionFor(status);
  for (const int tag : {kWorking, kAccept, kHandIn}) setShown(tag, tag == shown);
  Widget* caption = shown == kNoTag ? nullptr : getWidget(shown);
  // Without a caption there is nothing to light, and the board keeps its own. A caption that is
  // already lit isn't given a second light.
  if (!caption || caption->getChildByTag(kLightTag)) return;
  // The light moves from the board to the button.
  if (QNMissionBoard* board = QNMissionBoard::ofHud()) board->showAndHideEffect(false);
  QNParts::put(caption, QNCommonObject::createLoop("taskBoardEffect", "gameUI/Mission", 24),
               {{0, -10}, QNParts::kMiddle, QNUIEdit::kAddedZ, kLightTag});
}

// --- the button

void QNNPCMissionController::processMissionCallback() {
  remove();  // first, because arriving at an NPC does nothing while a panel is open
  const QNMissionData* task = tasks().getMissionDataByMissionId(shownTaskId_);
  // A request that still waits for its answer blocks another one for the same task, for instance
  // when the window is reopened and pressed again.
  if (!task || tasks().isChanging(shownTaskId_)) return;
  if (task->status == MISSION_ACCEPTED) return goOnWith(*task);

  // Depends on the task's state, so it is read for the step about to be taken. The requests below
  // leave the lists alone, which keeps the task pointer usable after them.
  const uint32_t talkId = tasks().getTalkID(shownTaskId_);
  if (task->status == MISSION_ACCEPTABLE) {
    tasks().acceptMission(shownTaskId_);
    QNMissionBoard* board = QNMissionBoard::ofHud();
    // The walk starts at once only when no story is to be told for this step.
    if (board && talkId == 0 && task->isMain() && task->leadsIntoCopy()) board->walkOnceToCopy();
  } else if (task->status == MISSION_DONE) {
    tasks().commitMission(shownTaskId_);
    if (guides().isOpenGuide(shownTaskId_)) expectGuideAfter(shownTaskId_);
  }
  if (talkId != 0) QNTaskTalk::showInTown(talkId);
}

void QNNPCMissionController::goOnWith(const QNMissionData& task) {
  // Fights start right here, daily or not. Other tasks that aren't daily need nothing more than
  // the closed window.
  if (task.targetType == TARGET_FIGHT_NPC) {
    const QNTextReader* row = tasks().getMissionDictById(task.taskId);
    if (QNModel::breakIf(!row)) return;
    return instances().fight(BATTLE_DIALOG, row->getUInt("target_param2"));
  }
  if (task.taskType != MISSION_DAILY) return;
  tasks().isTracingDaily = true;
  // A target of 0 starts no walk.
  if (const uint32_t target = tasks().getTraceId(task.taskId)) hub().runToStageObj(target);
}
