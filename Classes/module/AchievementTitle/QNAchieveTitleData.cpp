/*
 * Takes the server's answers about achievements and titles, and hands them to the achievements
 * panel if one is there. processRsp chooses by message id and reads a part of the body only when
 * it is present. Task progress and the last honor id are stored before the scene or the panel
 * hears of them.
 */
#include "module/AchievementTitle/QNAchieveTitleData.h"

#include "QNMainScene.h"
#include "QNModel.h"
#include "hud/Panels.h"
#include "module/model/CCSvrMsg.h"

using namespace Quen::Msg;

namespace {

// Null and a log line while there is none.
AchievementView* findView() {
  auto* view = dynamic_cast<AchievementView*>(hud::findPanel(panelTags::kAchievements));
  return QNModel::breakIf(!view) ? nullptr : view;
}

void showTitles(const AchieveCompleteHonorInfoRsp& answer) {
  const auto& titles = answer.achievehonorinfolist();
  if (AchievementView* view = findView()) view->updateTitleData({titles.begin(), titles.end()});
}

}  // namespace

void QNAchieveTitleData::processRsp(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  switch (id) {
    // Three ids carry the same part, but only the first counts as asked for and may open the
    // panel. The other two just renew the data.
    case CS_MSG_ACHIEVE_ROLE_TASK_INFO:
    case CS_MSG_ACHIEVE_ROLE_TASK_INFO_RSP:
    case CS_MSG_3107:
      if (body.has_achieveroletaskinforsp())
        takeTasks(body.achieveroletaskinforsp(), id == CS_MSG_ACHIEVE_ROLE_TASK_INFO);
      return;
    case CS_MSG_ACHIEVE_COMPLETE_HONOR_INFO:
    case CS_MSG_ACHIEVE_HONOR_DRESS:
    case CS_MSG_ACHIEVE_HONOR_DROP:
      if (body.has_achievecompletehonorinforsp()) showTitles(body.achievecompletehonorinforsp());
      return;
    case CS_MSG_ACHIEVE_HONOR_COMPLETE:
      if (body.has_achievehonorcompletenotify()) takeHonor(body.achievehonorcompletenotify().uihonorid());
      return;
    default:
      return;
  }
}

void QNAchieveTitleData::takeTasks(const QNAchieveRoleTaskData& tasks, bool wereAskedFor) {
  setRoleTaskData(tasks);
  QNMainScene* scene = QNMainScene::get();
  // The tag is looked up so that an open panel is not opened twice. The view is searched for after
  // this line, so a panel that has just been opened gets the tasks too.
  if (scene && wereAskedFor && !scene->getChildByTag(panelTags::kAchievements)) scene->openAchievement();
  if (AchievementView* view = findView()) view->updateRoleTaskData(tasks);
}

void QNAchieveTitleData::takeHonor(uint32_t id) {
  setHonorId(static_cast<int32_t>(id));
  if (QNMainScene* scene = QNMainScene::get()) scene->lookUpAchieve(id);
}
