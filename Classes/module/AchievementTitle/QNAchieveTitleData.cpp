#include "module/AchievementTitle/QNAchieveTitleData.h"

#include "QNMainScene.h"

using namespace Quen::Msg;

// The lists of titles (3103 to 3105) would be the panel's alone.
void QNAchieveTitleData::processRsp(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  QNMainScene* scene = QNMainScene::get();
  switch (id) {
    case CS_MSG_ACHIEVE_ROLE_TASK_INFO:
    case CS_MSG_ACHIEVE_ROLE_TASK_INFO_RSP:
    case CS_MSG_3107:
      if (!body.has_achieveroletaskinforsp()) return;
      roleTaskData_ = body.achieveroletaskinforsp();
      if (scene && id == CS_MSG_ACHIEVE_ROLE_TASK_INFO && !scene->getChildByTag(panelTags::kAchievements)) {
        scene->openAchievement();
      }
      return;
    case CS_MSG_ACHIEVE_HONOR_COMPLETE:
      if (!body.has_achievehonorcompletenotify()) return;
      honorId_ = static_cast<int32_t>(body.achievehonorcompletenotify().uihonorid());
      if (scene) scene->lookUpAchieve(body.achievehonorcompletenotify().uihonorid());
      return;
    default:
      return;
  }
}
