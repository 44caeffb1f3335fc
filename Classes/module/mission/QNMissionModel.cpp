/*
 * Keeps the role's tasks in three lists, accepted, acceptable and daily, made from server messages
 * and the rows of the task table. Requests go out through ask(), which remembers the task's
 * status; the lists change only when missionMsgProcess() handles a push. Main tasks also drive the
 * story: they begin guides and decide which menus are open, with a guess by level while no main
 * task is known. The remaining methods derive names, words, walking targets and awards from a
 * task's row and its current status.
 */
#include "module/mission/QNMissionModel.h"

#include <algorithm>
#include <source_location>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/text/QNFormat.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNRoleModel.h"
#include "module/model/TableRow.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/OwnRole.h"

using namespace Quen::Msg;

namespace {

constexpr const char* kTaskTable = "xml/task_attr_config.cfg";
constexpr uint32_t kFirstTask = 101600101;        // of a new role
constexpr uint32_t kSweepGuide = 321;             // begins when its task is accepted, all others when it is handed in
constexpr uint32_t kUnannouncedTask = 103202201;  // its guide waits until another one is shown

// The default argument is evaluated where logMissing() is called, so the logged line is the
// caller's.
void logMissing(const char* what, std::source_location where = std::source_location::current()) {
  QNModel::writeToLogFile("%s == NULL,line = %d file = %s", what, static_cast<int>(where.line()),
                          "Classes/module/mission/QNMissionModel");
}

// Covers only what the table knows. Status and progress of an accepted task come from the server
// and are set by processAcceptedMission() afterwards.
QNMissionData makeMission(uint32_t taskId, const QNTextReader& row) {
  QNMissionData task;
  task.taskId = taskId;
  task.name = row.getString("task_name");
  task.taskType = row.getInt("task_type");
  task.targetType = row.getInt("target_type");
  task.targetParam1 = row.getInt("target_param1");
  return task;
}

// How far the story is for somebody who stands before this task.
uint32_t orderBefore(const QNTextReader& mainTask) {
  // Order 5 gives 4, since the task before it is done. 0 stays 0, because the unsigned subtraction
  // would wrap to the largest number.
  const uint32_t order = mainTask.getUInt("order");
  return order == 0 ? 0 : order - 1;
}

// A task is in a list only once, however often the server names it.
void putLast(std::vector<QNMissionData>& list, QNMissionData task) {
  // A known task is replaced where it stands, so the order of the list doesn't change.
  const auto old = std::ranges::find(list, task.taskId, &QNMissionData::taskId);
  if (old == list.end()) {
    list.push_back(std::move(task));
  } else {
    *old = std::move(task);
  }
}

void putFirst(std::vector<QNMissionData>& list, QNMissionData task) {
  // The old entry is erased first, so the task moves to the front and isn't doubled.
  std::erase_if(list, [&](const QNMissionData& old) { return old.taskId == task.taskId; });
  list.insert(list.begin(), std::move(task));
}

// The pointer leads into the vector and is valid only until that list changes. Don't keep it
// across a server message.
const QNMissionData* findMission(const std::vector<QNMissionData>& list, uint32_t taskId) {
  const auto found = std::ranges::find(list, taskId, &QNMissionData::taskId);
  return found == list.end() ? nullptr : &*found;
}

}  // namespace

// --- requests

// `body` is the request's own part that names the task.
template <class Body>
void QNMissionModel::ask(CltMsg& request, Body& body, int msgId, uint32_t taskId) {
  // Shared by accepting, handing in and aborting. The status noted here is what isChanging() later
  // compares with, so it has to be the one from before the answer. Only one task is remembered; a
  // request for another takes its place.
  body.set_roleid(hub().getRoleId());
  body.set_taskid(taskId);
  Quen::sendMsg(request, msgId);
  changingTask_ = taskId;
  statusBefore_ = getMissionStatusById(taskId);
  request_.sent();
}

void QNMissionModel::acceptMission(uint32_t taskId) {
  CltMsg request;
  ask(request, *request.mutable_msgbody()->mutable_taskaccept(), CS_MSG_TASK_ACCEPT, taskId);
}

void QNMissionModel::commitMission(uint32_t taskId) {
  CltMsg request;
  ask(request, *request.mutable_msgbody()->mutable_taskcommit(), CS_MSG_TASK_COMMIT, taskId);
}

void QNMissionModel::abortMission(uint32_t taskId) {
  CltMsg request;
  ask(request, *request.mutable_msgbody()->mutable_taskabort(), CS_MSG_TASK_ABORT, taskId);
}

void QNMissionModel::reqMissionList() {
  CltMsg request;
  request.mutable_msgbody()->mutable_allacceptedtasksqry()->set_roleid(hub().getRoleId());
  Quen::sendMsg(request, CS_MSG_DAILY_TASK_QRY);
}

bool QNMissionModel::isChanging(uint32_t taskId) const {
  // True while nothing has come of the request. If a finished task is handed in and leaves the
  // lists, its status turns from MISSION_DONE to MISSION_UNKNOWN and the change is over. It also
  // ends when request_ is no longer pending, as after a refusal.
  return taskId == changingTask_ && getMissionStatusById(taskId) == statusBefore_ && request_.isPending();
}

// --- what the server says

bool QNMissionModel::missionMsgProcess(const CCSvrMsg& message) {
  // The result tells receivePushes() whether to report a change. Some cases return false although
  // they did something, such as a refusal or the daily query.
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  const auto log = [id] { QNModel::writeToLogFile("missionMsgProcess thisMsgId = %d", id); };

  switch (id) {
    case CS_MSG_TASK_ACCEPT: {
      if (!body.has_taskaccept()) return false;
      const uint32_t taskId = body.taskaccept().taskinfo().taskid();
      processAnswer(taskId);
      // The task of the sweep guide moves the story on when it is accepted; for the others this
      // happens when they are handed in.
      if (isGuidedFromAccepting(taskId)) advanceStory(taskId);
      return true;
    }

    case CS_MSG_TASK_COMMIT:
    case CS_MSG_TASK_ABORT:  // answered in the same field
      if (!body.has_taskcommit()) return false;
      log();
      processAnswer(body.taskcommit().taskid());
      // Runs before renewGuideRunning(), since it may bring up the guide whose presence is then
      // checked.
      processCommitMission(body.taskcommit().taskid());
      QNGuideLayer::renewGuideRunning();  // the NPC's window expected a guide, and there may be none
      return true;

    case CS_MSG_COMM_SVR_MSG: {  // a hand-in may have been refused
      // The refused request is known by its message id. The test takes in every id from
      // CS_MSG_TASK_ACCEPT to CS_MSG_TASK_ABORT, so it depends on how these are numbered. Marking
      // it as answered lets isChanging() become false, although the status stayed the same.
      const uint64_t refused = message.message().msghead().msgact();
      if (refused >= CS_MSG_TASK_ACCEPT && refused <= CS_MSG_TASK_ABORT) request_.answered();
      QNGuideLayer::renewGuideRunning();
      return false;
    }

    case CS_MSG_TASK_STATUS_UPDATE:
      for (const AcceptedTask& info : body.taskstatusupdate().taskinfo()) {
        log();
        processAcceptedMissionStatusUpdate(info);
      }
      return body.has_taskstatusupdate();

    case CS_MSG_ACCEPTED_TASK_LIST_UPDATE:
      // The message holds the whole list, so the old one is emptied first, and tasks no longer
      // named disappear.
      acceptedList_.clear();
      for (const AcceptedTask& info : body.acceptedtasklistupdate().taskinfo()) {
        log();
        processAcceptedMission(info);
      }
      // An empty list that has arrived differs from one that hasn't come yet. openMenusByLevel()
      // needs both flags before it may conclude that there is no main task.
      isAcceptedKnown_ |= body.has_acceptedtasklistupdate();
      openMenusByLevel();
      return body.has_acceptedtasklistupdate();

    case CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE:
      acceptableList_.clear();
      for (const uint32_t taskId : body.acceptabletasklistupdate().taskid()) {
        log();
        processAcceptableMission(taskId);
      }
      isAcceptableKnown_ |= body.has_acceptabletasklistupdate();
      openMenusByLevel();
      return body.has_acceptabletasklistupdate();

    case CS_MSG_DAILY_TASK_QRY:
      // Refilled through processAcceptedMission(), which sorts by the table's type: only rows of
      // type MISSION_DAILY end up in this list.
      dailyList_.clear();
      if (body.has_dailytaskqryrsp()) dailyCount = body.dailytaskqryrsp().curcount();
      for (const AcceptedTask& info : body.dailytaskqryrsp().taskinfo()) {
        log();
        processAcceptedMission(info);
      }
      return false;  // only the daily board shows them

    default:
      return false;
  }
}

// The lists are taken together with the changes: an older list left for the town would undo them.
bool QNMissionModel::receivePushes() {
  bool changed = false;
  for (const auto& message :
       hub().pbController->globalRecevieList({CS_MSG_DAILY_TASK_QRY, CS_MSG_TASK_STATUS_UPDATE,
                                              CS_MSG_ACCEPTED_TASK_LIST_UPDATE, CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE})) {
    // `|=` evaluates its right side each time, so every message is processed even after one has
    // reported a change.
    changed |= missionMsgProcess(*message);
  }
  return changed;
}

void QNMissionModel::takeMissingListsAsEmpty() {
  // Lets openMenusByLevel() judge by what is there, without waiting for a list that hasn't come.
  isAcceptedKnown_ = isAcceptableKnown_ = true;
  openMenusByLevel();
}

void QNMissionModel::processAcceptedMission(const AcceptedTask& info) {
  const QNTextReader* row = getMissionDictById(info.taskid());
  if (!row) return logMissing("missionDict");
  QNMissionData task = makeMission(info.taskid(), *row);
  task.progress = info.targetresult1();
  task.status = static_cast<QN_MIS_STATUS>(info.status());
  // Main tasks go to the front whatever their status. Branch tasks are taken only while accepted
  // and not done, daily ones in any status into their own list. Other types are dropped.
  if (task.isMain()) {
    openMenusAtLogin(orderBefore(*row));
    putFirst(acceptedList_, std::move(task));
  } else if (task.taskType == MISSION_BRANCH && task.status == MISSION_ACCEPTED) {
    putLast(acceptedList_, std::move(task));
  } else if (task.taskType == MISSION_DAILY) {
    putLast(dailyList_, std::move(task));
  }
}

void QNMissionModel::processAcceptableMission(uint32_t taskId) {
  const QNTextReader* row = getMissionDictById(taskId);
  if (!row) return;
  QNMissionData task = makeMission(taskId, *row);
  if (task.isMain()) openMenusAtLogin(orderBefore(*row));
  if (taskId == kFirstTask) {
    guides().setStepBegin(taskId);
    // The scene is tested first, so isWelcomed_ is set only when there is a scene to do the
    // welcoming. Later lists that name the first task again don't repeat it.
    if (QNMainScene* scene = QNMainScene::get(); scene && !std::exchange(isWelcomed_, true)) scene->welcomeNewRole();
  }
  if (task.isMain()) {
    putFirst(acceptableList_, std::move(task));
  } else {
    putLast(acceptableList_, std::move(task));
  }
}

void QNMissionModel::processAcceptedMissionStatusUpdate(const AcceptedTask& info) {
  const QNTextReader* row = getMissionDictById(info.taskid());
  if (!row) return;
  // Changes only tasks already listed; an id that isn't in the list has no effect. The table's
  // type decides which list is searched.
  for (QNMissionData& task : row->getInt("task_type") == MISSION_DAILY ? dailyList_ : acceptedList_) {
    if (task.taskId != info.taskid()) continue;
    task.status = static_cast<QN_MIS_STATUS>(info.status());
    task.progress = info.targetresult1();
  }
  // Finished tasks that aren't main ones move behind the rest. The partition is stable, so within
  // both groups the order stays as it was.
  std::ranges::stable_partition(acceptedList_,
                                [](const QNMissionData& task) { return task.isMain() || task.status < MISSION_DONE; });
}

// The new lists are still on their way; that of the day comes only when asked for.
void QNMissionModel::processAnswer(uint32_t taskId) {
  // The wait starts again with the answer, so isChanging() can hold until the pushed lists bring
  // the new status.
  request_.sent();
  const QNTextReader* row = getMissionDictById(taskId);
  if (row && row->getInt("task_type") == MISSION_DAILY) reqMissionList();
}

void QNMissionModel::processCommitMission(uint32_t taskId) {
  // The task of the sweep guide is left out, because its story step was already taken when it was
  // accepted.
  if (isMainMission(taskId) && !isGuidedFromAccepting(taskId)) advanceStory(taskId);
}

// --- how the story opens the game

// The first main task after the login tells how far the role is: the task before it is done.
void QNMissionModel::openMenusAtLogin(uint32_t finishedOrder) {
  QNMenuManager& menus = hudButtons();
  // On the first login the menus are set from this order. Afterwards only a guess made by
  // openMenusByLevel() is corrected, and once: std::exchange clears the flag. In other cases the
  // call does nothing, so each list may make it.
  if (menus.checkIfIsFirstLogin()) {
    finishedMainOrder = finishedOrder;
    menus.setOpenMenuArray(finishedMainOrder);
  } else if (std::exchange(isOrderGuessed_, false)) {
    finishedMainOrder = finishedOrder;
    menus.correctOpenMenus(finishedMainOrder);
  }
}

// A role without a main task has done them all, waits for the level of the next one, or has one that the table lacks.
// It can't be beyond the first that its level doesn't allow.
void QNMissionModel::openMenusByLevel() {
  // The table is fetched only when both lists are known and neither has a main task.
  const bool hasNone = isAcceptedKnown_ && isAcceptableKnown_ && getCurrentMainMissionID() == 0;
  const QNPTController* table = hasNone ? QNPTController::getPtInCache(kTaskTable) : nullptr;
  if (!table || !hudButtons().getIsFirstLogin()) return;
  // The role's attributes may come after its tasks.
  const uint32_t level = std::max<uint32_t>(ownRole::number(ROLE_LEVEL), hub().roleModel->getRoleData().level());
  // `last` is the highest order among the main tasks, `allowed` the order before the first one
  // that needs a higher level. With orders 1 to 5 and a role at level 20, where only order 4 asks
  // for 25, `last` is 5 and `allowed` is 3, so 3 counts as finished. If the level suffices for
  // all, `allowed` stays at UINT32_MAX and `last` decides.
  uint32_t last = 0;
  uint32_t allowed = UINT32_MAX;
  for (unsigned i = 0; i < table->count(); ++i) {
    const QNTextReader& task = *table->objectAtIndex(i);
    if (task.getInt("task_type") != MISSION_MAIN) continue;
    last = std::max(last, task.getUInt("order"));
    if (task.getUInt("lowest_role_level") > level) allowed = std::min(allowed, orderBefore(task));
  }
  openMenusAtLogin(std::min(last, allowed));
  // Set after the call, because openMenusAtLogin() would take a flag set earlier for an old guess
  // to correct. The next main task that arrives then replaces this order.
  isOrderGuessed_ = true;
}

bool QNMissionModel::isGuidedFromAccepting(uint32_t taskId) {
  const QNNewGuideData* guide = guides().getStepData(kSweepGuide);
  // Without data for that guide no task counts as its own, and all main tasks move the story on
  // when handed in.
  return guide && guide->taskId == taskId;
}

void QNMissionModel::advanceStory(uint32_t taskId) {
  const QNTextReader* row = getMissionDictById(taskId);
  if (!row || row->getInt("task_type") != MISSION_MAIN) return;
  // The step is begun for kUnannouncedTask as well; only showing the guide is left out below.
  guides().setStepBegin(taskId);
  // An answer that comes late takes nothing back.
  finishedMainOrder = std::max(finishedMainOrder, row->getUInt("order"));
  if (taskId != kUnannouncedTask) QNGuideLayer::showBegunGuide();
}

// --- the lists

const QNMissionData* QNMissionModel::getMissionDataByMissionId(uint32_t taskId) const {
  // The order matters if two lists name the same task: the accepted entry wins over the offered
  // one, and with it its status and progress.
  for (const List* list : {&acceptedList_, &acceptableList_, &dailyList_}) {
    if (const QNMissionData* task = findMission(*list, taskId)) return task;
  }
  return nullptr;
}

QN_MIS_STATUS QNMissionModel::getMissionStatusById(uint32_t taskId) const {
  const QNMissionData* task = getMissionDataByMissionId(taskId);
  // MISSION_UNKNOWN means that the task is in none of the lists.
  return task ? task->status : MISSION_UNKNOWN;
}

uint32_t QNMissionModel::getMissionListCount(bool accepted, int taskType) const {
  return static_cast<uint32_t>(std::ranges::count_if(listOf(accepted), [taskType](const QNMissionData& task) {
    return taskType == MISSION_ANY || task.taskType == taskType;
  }));
}

const QNMissionData* QNMissionModel::getMissionDataByIndex(uint32_t index, bool accepted) const {
  return getMissionDataByIndexAndType(index, accepted, MISSION_ANY);
}

const QNMissionData* QNMissionModel::getMissionDataByIndexAndType(uint32_t index, bool accepted, int taskType) const {
  for (const QNMissionData& task : listOf(accepted)) {
    if (taskType != MISSION_ANY && task.taskType != taskType) continue;
    // The index counts only tasks that passed the type filter. In a list of main, branch, branch,
    // index 1 with MISSION_BRANCH gives the third entry. An index past the end gives null.
    if (index-- == 0) return &task;
  }
  return nullptr;
}

uint32_t QNMissionModel::getCurrentMainMissionID() const {
  // An accepted main task comes before an offered one. 0 means that there is neither.
  for (const bool accepted : {true, false}) {
    if (const QNMissionData* task = getMissionDataByIndexAndType(0, accepted, MISSION_MAIN)) return task->taskId;
  }
  return 0;
}

uint32_t QNMissionModel::getCurrentDailyMission() const { return dailyList_.empty() ? 0 : dailyList_.front().taskId; }

// --- tables

const QNTextReader* QNMissionModel::getMissionDictById(uint32_t taskId) const { return tableRow(kTaskTable, taskId); }

bool QNMissionModel::isMainMission(uint32_t taskId) const {
  const QNTextReader* row = getMissionDictById(taskId);
  return row && row->getInt("task_type") == MISSION_MAIN;
}

bool QNMissionModel::isAcceptAtThis(uint32_t npcId, uint32_t taskId) const {
  const QNTextReader* row = getMissionDictById(taskId);
  return row && row->getUInt("id_npc_to_accept_task") == npcId;
}

bool QNMissionModel::isCommitAtThis(uint32_t npcId, uint32_t taskId, QN_MIS_STATUS status) const {
  const QNTextReader* row = getMissionDictById(taskId);
  // The status is the caller's and isn't looked up. An offered task can't be handed in, so it is
  // refused even if the NPC fits.
  return status != MISSION_ACCEPTABLE && row && row->getUInt("id_npc_to_commit_task") == npcId;
}

std::string QNMissionModel::getMissionWords(uint32_t taskId) const {
  const QNTextReader* row = getMissionDictById(taskId);
  if (!row) return {};
  // The status in the lists picks the column, so a task that is in none of them has no words.
  switch (getMissionStatusById(taskId)) {
    case MISSION_ACCEPTED:
      return row->getString("npc_words_during_task");
    case MISSION_DONE:
      return row->getString("npc_words_commit_task");
    case MISSION_ACCEPTABLE:
      return row->getString("npc_words_accept_task");
    default:
      return {};
  }
}

uint32_t QNMissionModel::getTalkID(uint32_t taskId) const {
  const QNTextReader* row = getMissionDictById(taskId);
  if (!row) return 0;
  // Talks exist before accepting and after finishing. A task under way has none and gives 0.
  switch (getMissionStatusById(taskId)) {
    case MISSION_DONE:
      return row->getUInt("task_after_talk");
    case MISSION_ACCEPTABLE:
      return row->getUInt("task_before_talk");
    default:
      return 0;
  }
}

// Each status has its own column: an offered task uses task_trace_param1, an accepted one
// task_trace_param2 and a finished one task_trace_param3. 0 means nowhere to go. The accepted case
// also stores the copy the task leads into, so calling this isn't free of effects.
uint32_t QNMissionModel::getTraceId(uint32_t taskId) {
  const QNTextReader* row = getMissionDictById(taskId);
  if (!row) return 0;
  switch (getMissionStatusById(taskId)) {
    case MISSION_DONE:
      return row->getUInt("task_trace_param3");
    case MISSION_ACCEPTABLE:
      return row->getUInt("task_trace_param1");
    case MISSION_ACCEPTED:
      break;
    default:
      return 0;
  }
  // Tested as text, so a task without a copy doesn't overwrite the id remembered from an earlier
  // one. Main and daily tasks remember theirs separately.
  if (!row->getString("task_trace_param2_2").empty()) {
    const uint32_t copyId = row->getUInt("task_trace_param2_2");
    const int taskType = row->getInt("task_type");
    if (taskType == MISSION_MAIN) setCurrentInstanceId(copyId);
    if (taskType == MISSION_DAILY) dailyInstanceId = copyId;
  }
  return row->getUInt("task_trace_param2");
}

std::string QNMissionModel::getMisContentByID(uint32_t taskId) const {
  const QNMissionData* task = getMissionDataByMissionId(taskId);
  const QNTextReader* row = getMissionDictById(taskId);
  if (!task || !row) return {};

  const bool isOffered = task->status == MISSION_ACCEPTABLE;
  const std::string npcName = getNpcNameOf(*task);
  // This applies to every kind of target: if the NPC's name can't be found, the result is empty,
  // even for a task whose words wouldn't name the NPC.
  if (npcName.empty()) return {};

  const std::string talk = say("about") + npcName + say("talk");
  const auto count = [&](const char* verb, const std::string& what) {
    // With a progress of 3 and a target_param3 of 10, the text ends in " 3/10".
    return say(verb) + what + " " + std::to_string(task->progress) + "/" + row->getString("target_param3");
  };
  // For an offered task the target doesn't matter yet; the player first has to talk to the NPC who
  // gives it.
  if (isOffered) return talk;
  switch (task->targetType) {
    case TARGET_TALK:
    case TARGET_FIGHT_NPC:
      return talk;
    case TARGET_COPY: {
      // Once the copy is passed, the NPC who takes the task back is named instead.
      if (task->status == MISSION_DONE) return talk;
      const auto copy = tables().getComCopyDataById(row->getUInt("target_param1"));
      return say("pass through") + (copy ? copy->text : "");
    }
    case TARGET_COLLECT: {
      const auto* item = items().getItemDictById(ITEM_TYPE_PROPS, row->getUInt("target_param2"));
      return item ? count("collect", item->getString("name")) : "";
    }
    case TARGET_BEAT: {
      const QNTextReader* monster = hub().getMonsterDictById(row->getUInt("target_param2"));
      return monster ? count("beat", monster->getString("monsterName")) : "";
    }
    case TARGET_LEVEL:
      return QNFormat::text(say("reachToLevel"), task->targetParam1);
    case TARGET_STRENGTHEN:
      return QNFormat::text(say("qianghuajia"), task->targetParam1);
    default:
      return {};
  }
}

std::vector<QNMissionModel::AwardItem> QNMissionModel::getAwardItems(uint32_t taskId) const {
  constexpr int kColumns = 4;
  std::vector<AwardItem> items;
  const QNTextReader* row = getMissionDictById(taskId);
  // The columns are numbered from 1, as in id_award_item1 to id_award_item4. A missing row ends
  // the loop before its first round and the list stays empty.
  for (int i = 1; row && i <= kColumns; ++i) {
    const std::string n = std::to_string(i);
    const int type = row->getInt("type_award_item" + n);
    const uint32_t id = row->getUInt("id_award_item" + n);
    if (id == 0) continue;
    const QNTextReader* item = hub().packageModel->getItemDictById(type, id);
    if (!item) logMissing("dicAward");
    // An award without a table entry or an icon is left out, so the result can be shorter than the
    // filled columns.
    if (!item || item->getString("icon_id").empty()) continue;
    // Equipment for another occupation is skipped. Items of other types aren't compared with the
    // role's job.
    if (type == ITEM_TYPE_EQUIP && item->getUInt("occupation") != ownRole::number(ROLE_JOB)) continue;
    items.push_back({type, id, row->getUInt("num_award_item" + n), item->getString("icon_id")});
  }
  return items;
}

std::string QNMissionModel::withDailyCount(const std::string& name) const {
  // A count of 3 gives the name followed by "(3/10)"; the ten is fixed here and doesn't come from
  // the server.
  return QNFormat::text("%s(%d/10)", name, dailyCount);
}

// --- NPCs

std::string QNMissionModel::getNpcNameOf(const QNMissionData& task) const {
  const QNTextReader* row = getMissionDictById(task.taskId);
  if (!row) return {};
  const bool isOffered = task.status == MISSION_ACCEPTABLE;
  const uint32_t npcId = row->getUInt(isOffered ? "id_npc_to_accept_task" : "id_npc_to_commit_task");
  // For a fight with an NPC the scene is found through target_param1, while the name is still that
  // of the NPC who gives the task or takes it back.
  const uint32_t placeId = task.targetType == TARGET_FIGHT_NPC ? row->getUInt("target_param1") : npcId;
  const QNDictionary* kind = getKindOfNpc(npcId, getSceneOf(placeId));
  return kind ? kind->getString("name") : "";
}

// Goes through three tables: the scene by its id, the NPC's object in that scene, and the kind
// that the object names. Each step runs only if the one before succeeded, and the log names the
// first that failed.
const QNDictionary* QNMissionModel::getKindOfNpc(uint32_t npcId, uint32_t sceneId) {
  const QNDictionary* scene = hub().getStageDicByKey(static_cast<int>(sceneId));
  const QNDictionary* object = scene ? scene->getDict(npcId) : nullptr;
  const QNDictionary* kind = object ? hub().getStageObjListDict(object->getString("stageObjId")) : nullptr;
  if (!kind) logMissing(!scene ? "dicScen" : !object ? "dictStageObject" : "dicScenList");
  return kind;
}

const QNDictionary* QNMissionModel::getNpcDicList() const {
  return QNDictionary::getDictInCache("xml/objEventNpcList.pbd");
}

std::string QNMissionModel::getNpcIcon(uint32_t npcKind) const {
  const QNDictionary* npcs = getNpcDicList();
  const QNDictionary* npc = npcs ? npcs->getDict(npcKind) : nullptr;
  const std::string icon = npc ? npc->getString("npc_Icon") : "";
  // The folder is added only to a real name, so an empty result still means that there is no icon.
  return icon.empty() ? icon : "gameUI/npcIcon/" + icon;
}
