// The instance manager: chapters, their copies, and the elite copies.

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/TableRow.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/vip/QNVipData.h"

using namespace Quen::Msg;

namespace {

constexpr int kDropColumns = 5;
constexpr uint32_t kEliteReminder = 107;

const QNTextReader* rowOfCopy(uint32_t copyId) { return tableRow("xml/CommCopy.cfg", copyId); }

}  // namespace

void QNInstanceMgr::EnterCopyList(uint32_t chapterId) {
  // The row is looked up once and kept beside the id. The id is stored even when the table has no
  // such chapter.
  chapter_ = tables().getCopyListDataById(chapterId);
  chapterId_ = chapterId;
}

std::string QNInstanceMgr::getCopyListAttr(uint32_t chapterId, ECopyListAttr attribute) {
  const auto chapter = tables().getCopyListDataById(chapterId);
  // An unknown chapter gives an empty text, while a known one without a neighbour gives whatever
  // number its row holds.
  if (!chapter) return "";
  switch (attribute) {
    case COPY_LIST_PREVIOUS:
      return std::to_string(chapter->preList);
    case COPY_LIST_NEXT:
      return std::to_string(chapter->nextList);
    case COPY_LIST_TEXT:
      return chapter->text;
    case COPY_LIST_BACKGROUND:
      return chapter->bgImage;
  }
  return "";
}

uint32_t QNInstanceMgr::getMaxCopyId() { return roles().getMaxCopyId(); }

uint32_t QNInstanceMgr::getCopyTypeByCopyId(uint32_t copyId) {
  // Id 0 stands for no copy and isn't looked up. It gives type 0, the same as a copy without a
  // row.
  const QNTextReader* row = copyId ? rowOfCopy(copyId) : nullptr;
  return row ? row->getUInt("CopyType") : 0;
}

std::optional<Quen::ComCopyData> QNInstanceMgr::getComCopyById(uint32_t copyId) {
  return tables().getComCopyDataById(copyId);
}

std::string QNInstanceMgr::getComCopyAttr(uint32_t copyId, EComCopyAttr attribute) {
  const auto copy = getComCopyById(copyId);
  // An unknown copy gives an empty text for every attribute, also for those that are numbers.
  if (!copy) return "";
  switch (attribute) {
    case COPY_NAME:
      return copy->text;
    case COPY_PRE_ID:
      return std::to_string(copy->preId);
    case COPY_LEVEL:
    case COPY_EXP:
      return "0";
    case COPY_TASK_ID:
      return std::to_string(copy->taskId);
    case COPY_BACKGROUND:
      return copy->bgImage;
    case COPY_IMAGE:
      return copy->itemImage;
    case COPY_TILI:
      return std::to_string(copy->useTili);
    case COPY_POS_X:
      return std::to_string(copy->posX);
    case COPY_POS_Y:
      return std::to_string(copy->posY);
  }
  return "";
}

std::vector<uint32_t> QNInstanceMgr::getCopyDrops(uint32_t copyId) {
  std::vector<uint32_t> drops;
  const QNTextReader* row = rowOfCopy(copyId);
  // Reads predropID1 to predropID5 and leaves out zeros, so the list can be shorter than five and
  // its positions don't match the columns. Without a row the loop doesn't start.
  for (int n = 1; row && n <= kDropColumns; ++n) {
    if (const uint32_t item = row->getUInt("predropID" + std::to_string(n))) drops.push_back(item);
  }
  return drops;
}

std::map<uint32_t, uint32_t> QNInstanceMgr::getMonsterIdsByCopyId(uint32_t copyId) {
  std::map<uint32_t, uint32_t> counts;
  const auto copy = getComCopyById(copyId);
  if (!copy) return counts;
  for (const Quen::ScenePosData& place : copy->scenes) {
    const auto scene = tables().getCopySceneDataById(place.sceneId);
    if (!scene) continue;
    // Counts over all scenes of the copy: scenes with the monsters 7, 7, 9 and 7 give 7 three
    // times and 9 once. The map puts them in order of id, not of appearance.
    for (const uint32_t monsterId : scene->monsterIds) ++counts[monsterId];
  }
  return counts;
}

std::string QNInstanceMgr::getMonsterFrameName(uint32_t sceneId) {
  const auto scene = tables().getCopySceneDataById(sceneId);
  // The list has to be tested for emptiness before front() is called on it.
  if (!scene || scene->monsterIds.empty()) return "";
  // The scene's first monster lends its picture to the whole scene.
  const auto monster = tables().getMonsterDataById(scene->monsterIds.front());
  return monster ? monster->image : "";
}

// --- elite copies

void QNInstanceMgr::syncHInstance(uint32_t chapterId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_highcopylist()->set_copylistid(static_cast<int32_t>(chapterId));
  Quen::sendMsg(request, CS_MSG_CAN_MOP_BAT_LIST);
}

void QNInstanceMgr::resetHighInstance() {
  CltMsg request;
  // Resets the fixed elite list, whereas the other two requests name a chapter.
  request.mutable_msgbody()->mutable_resethighcopylist()->set_copylistid(kEliteList);
  Quen::sendMsg(request, CS_MSG_HIGH_COPY_RESET);
}

void QNInstanceMgr::MopHighInstance(uint32_t chapterId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_starthighmop()->set_copylistid(static_cast<int32_t>(chapterId));
  Quen::sendMsg(request, CS_MSG_HIGH_MOP);
}

// Only a reset and a list of open copies reach the news at the end; other messages, and a list
// answer without its list, return before it. The data is updated first, so whoever hears the news
// finds the new state.
void QNInstanceMgr::processCopies(const CCSvrMsg& message) {
  if (message.getMsgId() == CS_MSG_HIGH_COPY_RESET) {
    vip().updateResetHinstanceCD();
  } else if (message.getMsgId() == CS_MSG_CAN_MOP_BAT_LIST && message.getBody().has_canmopbatlist()) {
    takeOpenCopies(message.getBody().canmopbatlist());
  } else {
    return;
  }
  engine::notifications::post(news::kEliteCopies);
}

void QNInstanceMgr::takeOpenCopies(const CanMopBatListRsp& list) {
  // The new list replaces the old one entirely, even when it is shorter and the method returns
  // below.
  openCopies_ = {list.battleid().begin(), list.battleid().end()};
  // Without an earlier count there is nothing to compare with, so the first list goes on to be
  // noted but brings no reminder.
  const bool isFirst = !seenOpenCopies_;
  // Only a longer list counts as news: after 4 seen copies, a list of 4 or 3 ends here and one of
  // 5 goes on.
  if (!isFirst && openCopies_.size() <= *seenOpenCopies_) return;
  keepHightNumEnterCopyScene();
  // Outside the town the reminder is dropped, not put off, though the count has been dealt with
  // above.
  if (QNMainScene* town = QNMainScene::get(); town && !isFirst) {
    QNGuideLayer::createGuideByType(kEliteReminder, 0, town, {town, &QNMainScene::enterHighInstance});
  }
}
