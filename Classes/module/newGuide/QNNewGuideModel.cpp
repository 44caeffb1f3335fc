/*
 * Keeps the state of the guides and reminders, which it reads from tables when it is made. A guide
 * has two flags: begun, set by a task, a reminder or the guide before it and taken by the screen
 * that shows it, and done, set when the player has followed it. For reminders it decides whether
 * one is due, from tasks, level, priority, the player's refusal and how often it was shown. It
 * also takes the server's messages on the login award, and holds a few values that screens leave
 * for each other.
 */
#include "module/newGuide/QNNewGuideModel.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/services/Settings.h"
#include "hud/Panels.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/TableRow.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/role/data/OwnRole.h"
#include "module/scene/QNSceneModel.h"
#include "module/scene/QNStageObjectPlayer.h"

using namespace Quen::Msg;

namespace {

constexpr int kMostSteps = 3;
constexpr uint32_t kFriendTask = 101100801;  // its guide makes friends with a player whom one has met

// Any other name, also an empty one, makes an arrow.
QN_NEWGUIDE_ITEM_TYPE typeByName(const std::string& name) {
  if (name == "button") return NEWGUIDE_BUTTON;
  if (name == "tips") return NEWGUIDE_TIPS;
  if (name == "effect") return NEWGUIDE_EFFECT;
  if (name == "messageBox") return NEWGUIDE_MESSAGE_BOX;
  return NEWGUIDE_ARROW;
}

// The instruction stands in the guide's row, not the item's, so all steps of one guide carry the
// same words.
GuideStep readStep(const QNTextReader& item, const std::string& instruction) {
  GuideStep step;
  step.type = typeByName(item.getString("itemType"));
  step.textureName = item.getString("textureName");
  step.buttonText = item.getString("buttonText");
  step.labelText = item.getString("labelText");
  step.titleText = item.getString("titleText");
  step.instruction = instruction;
  step.buttonPos = {item.getFloat("button_positionx"), item.getFloat("button_positiony")};
  step.lastTime = item.getFloat("last_time");
  step.arrowDirect = item.getUInt("arrowDirect");
  return step;
}

// A cell that means yes unless it says no.
bool isNotRefused(const std::string& cell) { return cell != "0" && cell != "false"; }

uint32_t orderOf(const QNTextReader* task) { return task ? task->getUInt("order") : 0; }

}  // namespace

QNNewGuideModel::QNNewGuideModel() {
  loadGuides();
  loadKeepSteps();
}

// --- tables. The first element of each is its version.

void QNNewGuideModel::loadGuides() {
  const auto guides = QNPbDictListController::createWithPdbAndHash("xml/newPlayer_Guide_Steps.pbd");
  const auto items = QNPbDictListController::createWithPdbAndHash("xml/newPlayer_Guide_Items.pbd");
  // Both tables are needed; without one of them there are no guides at all, and the lookups below
  // answer null or false.
  if (QNModel::breakIf(!guides || !items)) return;
  for (unsigned i = 1; i < guides->count(); ++i) {
    const QNTextReader* row = guides->objectAtIndex(i);
    if (!row) continue;
    QNNewGuideData guide;
    guide.guideId = QNTextReader::toUInt(guides->keyAtIndex(i));
    guide.posX = row->getInt("pos_x");
    guide.posY = row->getInt("pos_y");
    for (int number = 1; number <= kMostSteps; ++number) {
      const uint32_t itemId = row->getUInt("ItemID" + std::to_string(number));
      const QNTextReader* item = itemId ? items->getDict(itemId) : nullptr;
      // An empty or unknown item is skipped and the rest close up: with only ItemID1 and ItemID3
      // filled, the guide has steps 0 and 1.
      if (!item) continue;
      guide.steps.push_back(readStep(*item, row->getString("stepInstruction")));
      // Set only along with an item, so a guide without steps can't be found by its task, though
      // it is still listed under its id.
      guide.taskId = row->getUInt("task_Id");
    }
    guideList_.push_back(std::move(guide));
  }
}

void QNNewGuideModel::loadKeepSteps() {
  const auto table = QNPbDictListController::createWithPdbAndHash("xml/newPlayer_ongoing_Guide.pbd");
  if (QNModel::breakIf(!table)) return;
  for (unsigned i = 1; i < table->count(); ++i) {
    const QNTextReader* row = table->objectAtIndex(i);
    if (!row) continue;
    KeepGuideStep step;
    step.keepId = QNTextReader::toUInt(table->keyAtIndex(i));
    step.taskId = row->getUInt("task_id");
    step.delTime = row->getUInt("del_time");
    step.priority = row->getUInt("Priority");
    // Where the table gives no highest level, 100 is taken.
    step.maxLev = QNTextReader::toUInt(row->getCStrWithDefault("max_lev", "100"));
    step.newplayId = row->getUInt("newplay_id");
    step.num = row->getUInt("num");
    step.haveRemind = isNotRefused(row->getString("have_remind"));
    step.haveClose = isNotRefused(row->getString("have_close"));
    step.iconName = row->getString("iconName");
    step.text1 = row->getString("text1");
    step.text2 = row->getString("text2");
    keepSteps_.push_back(std::move(step));
  }
}

// --- guides

const QNNewGuideData* QNNewGuideModel::getStepData(uint32_t guideId) const {
  // The pointer leads into the list itself, so it holds only as long as nothing is added to the
  // list.
  const auto found = std::ranges::find(guideList_, guideId, &QNNewGuideData::guideId);
  return found == guideList_.end() ? nullptr : &*found;
}

QNNewGuideData* QNNewGuideModel::find(uint32_t guideId) {
  // Shares the search with the const version. Casting the const away is allowed because this
  // method runs on an object that isn't const.
  return const_cast<QNNewGuideData*>(std::as_const(*this).getStepData(guideId));
}

// Begins the first guide with that task and no other. The friend's guide needs the name of a
// player met, and without one it isn't begun.
void QNNewGuideModel::setStepBegin(uint32_t taskId) {
  if (taskId == kFriendTask && hub().sceneModel->getOtherPlayerName().empty()) return;
  const auto found = std::ranges::find(guideList_, taskId, &QNNewGuideData::taskId);
  if (found != guideList_.end()) found->isBegin = true;
}

void QNNewGuideModel::setStepIsBegin(uint32_t guideId) {
  // An unknown id is ignored, so callers may pass one that has no guide.
  if (QNNewGuideData* guide = find(guideId)) guide->isBegin = true;
}

void QNNewGuideModel::setOneStepNextBegin(uint32_t guideId) {
  // Guides run in chains within a hundred: 101 is followed by 102, while 199 ends its chain and
  // doesn't run on into 200. If the next id isn't in the table, nothing begins.
  if (guideId % 100 != 99) setStepIsBegin(guideId + 1);
}

// Reading takes the flag away: the first caller gets true and a second one false. So ask only
// where the guide will really be shown.
bool QNNewGuideModel::getIsBegin(uint32_t guideId) {
  QNNewGuideData* guide = find(guideId);
  return guide && std::exchange(guide->isBegin, false);
}

void QNNewGuideModel::setIsEnd(uint32_t guideId) {
  // Ends only the waiting to be shown; whether the player has done it is the other flag, `isDone`.
  if (QNNewGuideData* guide = find(guideId)) guide->isBegin = false;
}

void QNNewGuideModel::setNewGuideDone(uint32_t guideId, bool done) {
  // The overlay polls this flag in `update` and clears it again itself, except for guides that end
  // by a tap.
  if (QNNewGuideData* guide = find(guideId)) guide->isDone = done;
}

bool QNNewGuideModel::checkIfNewGuideTouched(uint32_t guideId) const {
  const QNNewGuideData* guide = getStepData(guideId);
  return guide && guide->isDone;
}

bool QNNewGuideModel::isOpenGuide(uint32_t taskId) const {
  return std::ranges::find(guideList_, taskId, &QNNewGuideData::taskId) != guideList_.end();
}

// True when the guide's task lies before the given one. With task 0 the last finished main task
// counts instead, and being equal is enough: a guide whose task has order 5 is open once order 5
// is finished, but for a given task only from order 6 on.
bool QNNewGuideModel::isTaskOpen(uint32_t guideId, uint32_t taskId) const {
  const QNNewGuideData* guide = getStepData(guideId);
  if (!guide) return false;
  const QNTextReader* guideTask = tasks().getMissionDictById(guide->taskId);
  const QNTextReader* task = tasks().getMissionDictById(taskId);
  if (guideTask && taskId == 0) return orderOf(guideTask) <= tasks().finishedMainOrder;
  if (QNModel::breakIf(!guideTask || !task)) return false;
  return orderOf(guideTask) < orderOf(task);
}

// --- reminders

const KeepGuideStep* QNNewGuideModel::getKeepStep(uint32_t keepId) {
  // Tries again if the table gave nothing when the model was made.
  if (keepSteps_.empty()) loadKeepSteps();
  const auto found = std::ranges::find(keepSteps_, keepId, &KeepGuideStep::keepId);
  return found == keepSteps_.end() ? nullptr : &*found;
}

// The priority of the reminder on the main scene, or 0 when none is there. As a new one must be
// strictly higher, a row with priority 0 is never due.
uint32_t QNNewGuideModel::getOpenPriority() {
  const engine::Node* scene = hub().getMainScene();
  const auto* open = scene ? scene->getChild<QNKeepGuideLayer>(panelTags::kReminder) : nullptr;
  const KeepGuideStep* step = open ? getKeepStep(open->getKeepId()) : nullptr;
  return step ? step->priority : 0;
}

bool QNNewGuideModel::checkKeepGuideIsNeedbegain(uint32_t keepId) {
  const KeepGuideStep* step = getKeepStep(keepId);
  if (!step) return false;
  const uint32_t level = ownRole::number(ROLE_LEVEL);
  const uint32_t openPriority = getOpenPriority();
  const QNTextReader* dueTask = tasks().getMissionDictById(step->taskId);
  const QNTextReader* currentTask = tasks().getMissionDictById(tasks().getCurrentMainMissionID());
  // A row whose task isn't known gets order 0, so its task never holds it back.
  const uint32_t dueOrder = orderOf(dueTask);
  // Between two main tasks there is no current one, so the place after the last finished one
  // counts: after order 40 that is 41.
  const uint32_t currentOrder = currentTask ? orderOf(currentTask) : tasks().finishedMainOrder + 1;
  const bool isRefused = engine::settings::getBool(getNotAgainKey(keepId));
  // Looked up with `find`, since the index operator would add an entry just for asking.
  const auto shown = keepShownCount_.find(keepId);
  const uint32_t shownCount = shown == keepShownCount_.end() ? 0 : shown->second;
  QNModel::writeToLogFile(
      "selfLev = %d, funcOrder =%d,currentOrder = %d,uNowPro = %d,selfPro = %d,bValue = %d,uCurrentTime = %d ", level,
      dueOrder, currentOrder, openPriority, step->priority, isRefused, shownCount);
  // The highest level itself still counts, and an open reminder gives way only to a higher
  // priority, not to an equal one. A limit of 0 means no limit; with 3 it is due while it has been
  // shown 0, 1 or 2 times.
  return currentOrder >= dueOrder && step->maxLev >= level && openPriority < step->priority && !isRefused &&
         (step->num == 0 || shownCount < step->num);
}

// True when the upgrade can be paid at once. No row for the level means no, and the role must be
// at least level 5. One scroll must be there even if the row asks for none.
bool QNNewGuideModel::checkIfNeedGuideUpgradeLine() const {
  constexpr uint32_t kScroll = 1000011;
  const QNTextReader* next =
      tableRow("xml/formation_attr_config.pbd", static_cast<uint32_t>(lineUp().getFormationLevel()));
  const uint32_t scrolls = items().getItemNums(kScroll);
  return next && ownRole::number(ROLE_LEVEL) > 4 &&
         ownRole::number(ROLE_YUELI) >= next->getUInt("cost_yueli_to_upgrade") && scrolls > 0 &&
         scrolls >= next->getUInt("num_cost_props1_to_upgrade");
}

void QNNewGuideModel::insertKeepInfoToMap(uint32_t keepId) {
  // A new id starts from 0, so the first showing gives 1.
  const uint32_t count = ++keepShownCount_[keepId];
  QNModel::writeToLogFile("insertKeepInfoToMap  key = %d,uValue = %d ", keepId, count);
}

// The choice is stored under this key, for example KeepGuide_NotAgain_121, so another format would
// forget what players have chosen.
std::string QNNewGuideModel::getNotAgainKey(uint32_t keepId) { return "KeepGuide_NotAgain_" + std::to_string(keepId); }

// --- login award

void QNNewGuideModel::sendInitMsg() { Quen::JustSendTheMsg(CS_MSG_LOGIN_AWARD_INFO); }

// Takes a message only if both its id and its body fit, and leaves at any other. An open award
// panel is just refreshed.
void QNNewGuideModel::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  const int id = message.getMsgId();
  if (id == CS_MSG_LOGIN_AWARD_INFO && body.has_playroleloginawardinforsp()) {
    loginDays_ = body.playroleloginawardinforsp().seriesdays();
    setAwardDays(body.playroleloginawardinforsp().awardgetday());
  } else if (id == CS_MSG_LOGIN_AWARD_GET && body.has_playrolelogingetawardrsp()) {
    setAwardDays(body.playrolelogingetawardrsp().getawarddaynum());
  } else {
    return;
  }
  if (auto* panel = hud::find<QNLoginAward>(panelTags::kLoginAward)) return panel->updateUI();
  // Only the general information may open the panel; the answer to taking an award doesn't, even
  // if the panel was closed meanwhile.
  QNMainScene* scene = id == CS_MSG_LOGIN_AWARD_INFO ? QNMainScene::get() : nullptr;
  if (!scene) return;
  // A busy server may tell it late. Behind the award nobody is met, and it would end the introduction of a feature.
  const QNStageObjectPlayer* player = scene->getPlayer();
  const bool isBusy = scene->getOpenedViewerTag() || scene->guideStep || (player && player->isWalking());
  isBusy ? scene->enterLoginAwardWhenIdle() : scene->enterLoginAward();
}

uint32_t QNNewGuideModel::getNoReceiveAwardDays() const {
  // Days beyond the award's length don't count. As long as that cap isn't reached, 5 login days
  // with 3 awards taken leave 2. The comparison comes before the subtraction, which would wrap
  // round to a huge number if more were taken than are due.
  const int32_t last = std::min(loginDays_, QNLoginAward::kDays);
  const uint32_t days = awardDays_ < last ? static_cast<uint32_t>(last) - static_cast<uint32_t>(awardDays_) : 0;
  QNModel::writeToLogFile("unsigned int QNNewGuideModel::getNoReceiveAwardDays() = %u", days);
  return days;
}

// --- what screens leave for each other

int32_t QNNewGuideModel::getPublicIntParam(int32_t index) const {
  // An index outside the array gives -1, which looks the same as a stored -1.
  return index >= 0 && index < static_cast<int32_t>(std::size(intParams_)) ? intParams_[index] : -1;
}

void QNNewGuideModel::setPublicIntParam(int32_t value, int32_t index) {
  // A value for an index outside the array is dropped without a word.
  if (index >= 0 && index < static_cast<int32_t>(std::size(intParams_))) intParams_[index] = value;
}

bool QNNewGuideModel::getPublicBoolParam(int32_t index) const {
  // Outside the array it is false, just like a flag that isn't set.
  return index >= 0 && index < static_cast<int32_t>(std::size(boolParams_)) && boolParams_[index];
}

void QNNewGuideModel::setPublicBoolParam(bool value, int32_t index) {
  if (index >= 0 && index < static_cast<int32_t>(std::size(boolParams_))) boolParams_[index] = value;
}

// Answers true once for each time it was set, as reading clears it.
bool QNNewGuideModel::getGetPetLineUp() { return std::exchange(getpetLineUp_, false); }
