#include "module/LunBo/QNLunBo.h"

#include "Hub.h"
#include "QNMenuController.h"
#include "module/common/panel/QNParts.h"
#include "module/gameHelper/QNHelperMgr.h"

using namespace engine;

namespace {

constexpr Size kSize{360, 50};
constexpr float kSecondsEach = 30;

}  // namespace

bool QNLunBo::init() {
  frames::load("gameUI/mainUI.plist");
  setContentSize(kSize);
  setTouchPriority(QNMenuController::kHudPriority);
  setTouchEnabled(true);
  showNext();
  schedule(&QNLunBo::showNext, kSecondsEach);
  return true;
}

void QNLunBo::showNext() {
  const QNHelperMgr* helper = hub().getHelperMgr();
  const auto activity = helper ? helper->getGameHelperInfo(row_) : std::nullopt;
  removeAllChildren();
  setVisible(activity.has_value());
  if (!activity) return;
  row_ = activity->row;
  type_ = activity->type;
  QNParts::stretched(this, "gameUI/common/grayCommon.png", kSize, {});
  if (Node* icon = QNParts::picture(this, activity->icon, {{6, 0}})) {
    icon->setScale(kSize.height / icon->getContentSize().height);
  }
  QNParts::label(this, activity->hint, {.size = 22, .room = kSize.width - 76},
                 {{66, kSize.height / 2}, QNParts::kLeft});
}

void QNLunBo::onTouchEnded(const Touch& touch) {
  if (isTouched(touch)) QNHelperMgr::openActivity(type_);
}
