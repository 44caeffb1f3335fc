/*
 * Keeps the day's activity counts, points and opened boxes as the server reports them, and joins
 * them with the tables that describe activities and boxes. A full answer clears the old state
 * before it is stored, while a notification only overwrites what it names; both then renew the
 * number on the HUD's icon. The tables are read anew on each request, because whether an activity
 * is open depends on the role's level or progress at that moment.
 */
#include "module/gameHelper/QNHelperMgr.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/draw/SpriteFrame.h"
#include "hud/Panels.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/time/QNTime.h"
#include "module/gameHelper/QNGameHelper.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNPbDictListController.h"
#include "module/role/data/OwnRole.h"

using namespace Quen::Msg;

namespace {

using Hud = QNMenuController;

struct Opener {
  uint32_t type;
  void (Hud::*open)();
};
// Some types share a screen, such as equipment and inserting gems. A type that isn't listed here
// opens nothing.
constexpr Opener kOpeners[] = {
    {QNHelperMgr::kTower, &Hud::enterSkyBattle},
    {QNHelperMgr::kEliteCopy, &Hud::enterHighInstance},
    {QNHelperMgr::kArena, &Hud::enterPVP},
    {QNHelperMgr::kWorldBoss, &Hud::enterWolrdBoss},
    {QNHelperMgr::kWorship, &Hud::enterZhaoCaiFu},
    {QNHelperMgr::kEscort, &Hud::enterGirl},
    {QNHelperMgr::kFarm, &Hud::openFarm},
    {QNHelperMgr::kAltar, &Hud::enterRandomAward},
    {QNHelperMgr::kIdentifyGem, &Hud::enterGemIdentify},
    {QNHelperMgr::kImprovePet, &Hud::enterPetOptimize},
    {QNHelperMgr::kEquipment, &Hud::enterGemInsert},
    {QNHelperMgr::kInsertGem, &Hud::enterGemInsert},
    {QNHelperMgr::kMergeGems, &Hud::enterGemCompose},
    {QNHelperMgr::kTrainRole, &Hud::openTrain},
    {QNHelperMgr::kTrainPet, &Hud::openTrain},
    {QNHelperMgr::kTeamCopy, &Hud::reqMutiCopyInfo},
};

bool isOpenToRole(const QNPbdRow& activity) {
  const uint32_t guideStep = activity.getUInt("guild_id");
  // The level counts only without a guide step: with a required level of 30, a role of 29 is
  // refused and one of 30 admitted. Otherwise the finished main tasks decide.
  if (guideStep == 0) return ownRole::number(ROLE_LEVEL) >= activity.getUInt("level");
  return hudButtons().checkIfNeedOpenFunc(tasks().finishedMainOrder, guideStep);
}

bool isWrongBox(uint32_t index, size_t count) {
  if (index >= count) QNModel::writeToLogFile("index erro !!!!!!!!!!!!!!!");
  return index >= count;
}

}  // namespace

// The login has asked for today's counts.
QNHelperMgr::QNHelperMgr() {
  // Both days are noted at the start, so that the first real check doesn't take the current day
  // for a new one.
  isNextDay();
  isNextDayEverywhere();
}

bool QNHelperMgr::isNextDay() {
  const std::string today = QNTime::getDateString();
  // The new day is stored while it is compared, so a change is reported just once; whoever asks
  // first gets the only true.
  return std::exchange(day_, today) != today;
}

// It has a stored day of its own, so asking here doesn't use up the answer of `isNextDay`.
bool QNHelperMgr::isNextDayEverywhere() {
  const std::string today = QNTime::getDateString(kMinutesLate * 60);
  return std::exchange(dayOfLateServers_, today) != today;
}

// --- the server

void QNHelperMgr::reqHelperInfo() { Quen::JustSendTheMsg(CS_MSG_PLAY_ROLE_ACTIVE_INFO); }

void QNHelperMgr::reqHelperAwardBox(uint32_t boxId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_playroleactivetreasureopenrqst()->set_activetreasuretype(boxId);
  Quen::sendMsg(request, CS_MSG_ACTIVE_TREASURE_OPEN);
}

void QNHelperMgr::proccesMsg(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_PLAY_ROLE_ACTIVE_INFO:
      if (body.has_playroleactiveinforsp()) replace(body.playroleactiveinforsp().playroleactiveinfo());
      // This follows `replace`, so the counts are there when the scene is told. The flag is
      // cleared by the first answer, and later ones don't repeat the call.
      if (std::exchange(firstReportPending_, false) && QNMainScene::get()) QNMainScene::get()->setGameHelperBox();
      return;
    case CS_MSG_PLAY_ROLE_ACTIVE_INFO_NOTIFY:
      if (body.has_playroleactiveinfonotify()) store(body.playroleactiveinfonotify().playroleactiveinfo());
      return;
    case CS_MSG_ACTIVE_TREASURE_OPEN:
      // After a refusal the open panel is left as it was.
      if (body.commmsg().result() != 0) {
        return QNModel::writeToLogFile("erro--------------------------------------------------");
      }
      if (auto* panel = hud::find<QNGameHelper>(panelTags::kGameHelper)) {
        panel->changeBoxStatus(body.playroleactivetreasureopenrsp().activetreasureid(), QNGameHelper::kTaken);
      }
      return;
    default:
      return;
  }
}

// What it doesn't name isn't done.
void QNHelperMgr::replace(const PlayRoleActiveInfo& info) {
  completeCounts_.fill(0);
  boxOpened_.fill(false);
  store(info);
}

void QNHelperMgr::store(const PlayRoleActiveInfo& info) {
  // The server sends the whole sum, not an increase, so it replaces the old one.
  activeTotal_ = info.activetotal();
  for (const PlayRoleActiveItem& item : info.playroleactive()) setCompleteCount(item.activetype(), item.activecount());
  for (const PlayRoleActiveTreasrueItem& box : info.playroleactivetreasure()) {
    // The server counts boxes from 1. An id of 0 would wrap round to the largest index, which
    // `setBoxStatus` refuses.
    setBoxStatus(box.activetreasureid() - 1, box.activetreasureisopen());
  }
  showWaitingBoxes();
}

void QNHelperMgr::showWaitingBoxes() const {
  int waiting = 0;
  uint32_t index = 0;
  for (const Box& box : getBoxes()) {
    // A box waits when its threshold is reached and it hasn't been opened: with 70 points,
    // thresholds 30, 60 and 90 and the first one opened, one is waiting.
    if (box.threshold <= activeTotal_ && !getBoxStatusByIndex(index)) ++waiting;
    ++index;
  }
  QNLayout::setOnMenuIconNum(featureSteps::kGameHelper, waiting);
}

// --- the tables

std::vector<QNHelperMgr::Activity> QNHelperMgr::getActivities() {
  const auto* table = QNPbDictListController::getPbdInCache("xml/active_config.pbd");
  std::vector<Activity> activities;
  // The keys run from 1 to `count() - 1`. The first row without an icon ends the list, even if
  // others follow it.
  for (uint32_t key = 1; table && key < table->count(); ++key) {
    const QNPbdRow* row = table->getDict(key);
    if (QNModel::breakIf(!row || row->getString("icon").empty())) break;
    activities.push_back({key, row->getUInt("type"), row->getUInt("maxCount"), row->getUInt("ativityDegree"),
                          row->getString("icon"), row->getString("lunbowenzi"), isOpenToRole(*row)});
  }
  return activities;
}

std::vector<QNHelperMgr::Box> QNHelperMgr::getBoxes() {
  const auto* table = QNPbDictListController::getPbdInCache("xml/active_award.pbd");
  std::vector<Box> boxes;
  for (uint32_t key = 1; table && key < table->count(); ++key) {
    const QNPbdRow* row = table->getDict(key);
    if (QNModel::breakIf(!row || row->getString("active_num").empty())) break;
    boxes.push_back({row->getUInt("active_num"), row->getUInt("AwardID")});
  }
  return boxes;
}

void QNHelperMgr::loadIcons() {
  engine::frames::load("gameUI/mainUI.plist");
  engine::frames::load("gameUI/everyDay/EveryDay.plist");
}

void QNHelperMgr::openActivity(uint32_t type) {
  // The scene is itself the HUD's controller, so the method is called on it; without a scene
  // nothing happens.
  const auto* opener = std::ranges::find(kOpeners, type, &Opener::type);
  QNMainScene* scene = QNMainScene::get();
  if (scene && opener != std::end(kOpeners)) (scene->*opener->open)();
}

// --- today

uint32_t QNHelperMgr::getCompleteCountByType(uint32_t type) const {
  // A type below `kFirstType` wraps round to a large index, so one comparison catches both ends.
  // An unknown type gets the highest count, which no maximum exceeds.
  const uint32_t index = type - kFirstType;
  return index < completeCounts_.size() ? completeCounts_[index] : UINT32_MAX;
}

void QNHelperMgr::setCompleteCount(uint32_t type, uint32_t count) {
  if (const uint32_t index = type - kFirstType; index < completeCounts_.size()) completeCounts_[index] = count;
}

uint32_t QNHelperMgr::getCompleteNum() const {
  // Only open activities are counted, so that the number can be compared with
  // `getEnableCompleteNum`.
  const auto isCounted = [this](const Activity& activity) { return activity.isOpen && isDone(activity); };
  return static_cast<uint32_t>(std::ranges::count_if(getActivities(), isCounted));
}

uint32_t QNHelperMgr::getEnableCompleteNum() {
  return static_cast<uint32_t>(std::ranges::count_if(getActivities(), &Activity::isOpen));
}

bool QNHelperMgr::getBoxStatusByIndex(uint32_t index) const {
  // A box beyond the array counts as opened, so it is never offered as waiting.
  return isWrongBox(index, boxOpened_.size()) || boxOpened_[index];
}

void QNHelperMgr::setBoxStatus(uint32_t index, bool opened) {
  if (!isWrongBox(index, boxOpened_.size())) boxOpened_[index] = opened;
}

// Goes round the open activities that are still to do, one per call: with rows 2, 5 and 9, a last
// row of 5 gives 9, and 9 gives 2 again. The search needs rising rows, which `getActivities`
// delivers and the erasing keeps.
std::optional<QNHelperMgr::Activity> QNHelperMgr::getGameHelperInfo(uint32_t lastRow) const {
  // Equal numbers mean that all is done. Past this point at least one activity is left, so `front`
  // has something to return.
  if (getEnableCompleteNum() == getCompleteNum()) return std::nullopt;
  std::vector<Activity> toDo = getActivities();
  std::erase_if(toDo, [this](const Activity& activity) { return !activity.isOpen || isDone(activity); });
  const auto next = std::ranges::upper_bound(toDo, lastRow, {}, &Activity::row);
  return next != toDo.end() ? *next : toDo.front();
}
