/*
 * Shows one activity at a time and rebuilds its children on each turn of a timer. The row shown
 * last is handed back to the helper to get the next one, and a tap opens the activity by the type
 * kept with it.
 */
#include "module/LunBo/QNLunBo.h"

#include "Hub.h"
#include "QNMenuController.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/gameHelper/QNHelperMgr.h"

using namespace engine;

namespace {

constexpr Size kSize{360, 50};
constexpr float kGap = 10;
constexpr float kSecondsEach = 30;

}  // namespace

bool QNLunBo::init() {
  // Before the first showUI(), which already needs an icon.
  QNHelperMgr::loadIcons();
  setContentSize(kSize);
  setTouchPriority(QNMenuController::kHudPriority);
  setTouchEnabled(true);
  showUI();
  schedule(&QNLunBo::showUI, kSecondsEach);
  return true;
}

void QNLunBo::showUI() {
  const QNHelperMgr* helper = hub().getHelperMgr();
  const auto activity = helper ? helper->getGameHelperInfo(row_) : std::nullopt;
  removeAllChildren();
  setVisible(activity.has_value());
  // `row_` keeps its value here, so a later turn goes on from the same place.
  if (!activity) return;
  row_ = activity->row;
  type_ = activity->type;
  QNParts::stretched(this, "gameUI/common/table_nor.png", kSize, {});
  Node* icon = QNParts::picture(this, activity->icon, {});
  if (icon) icon->setScale(kSize.height / icon->getContentSize().height);
  // Measured after scaling. If the icon ends at 50, the text begins at 60 and has 360 - 60 - 10 =
  // 290 of room.
  const float x = kGap + (icon ? icon->getBoundingBox().maxX() : 0);
  QNParts::label(this, activity->hint, {.size = 22, .color = colors::kBrown, .room = kSize.width - x - kGap},
                 {{x, kSize.height / 2}, QNParts::kLeft});
}

void QNLunBo::onTouchEnded(const Touch& touch) {
  if (isTouched(touch)) QNHelperMgr::openActivity(type_);
}
