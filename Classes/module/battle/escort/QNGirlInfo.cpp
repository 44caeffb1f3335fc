/*
 * Moves one escort girl by the clock. Her place is worked out afresh on each step from the start
 * of the escort and the minutes in the table, so errors don't add up and an escort that is already
 * under way starts in the right spot. `walkOn` repeats until the end is reached, and `removeIt`
 * then reports the arrival and takes her away. `turnOver` replaces this course with a last run of
 * its own.
 */
#include "module/battle/escort/QNGirlInfo.h"

#include <algorithm>

#include "Hub.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNCommonObject.h"

using namespace engine;

namespace {

constexpr int kPriority = -122;
constexpr Size kSize{80, 100};
constexpr float kStartX = 30;
constexpr float kEndX = 1160 - kSize.width + 35;
constexpr float kStep = 1;  // seconds, as fine as the server's clock
constexpr float kHurry = 5;

}  // namespace

bool QNGirlInfo::init(const Escort& escort, float y) {
  info = escort;
  setContentSize(kSize);
  setScale(0.65f);
  QNParts::picture(this, "ply_could.png", {.at = {-21, -33}, .z = 200, .tag = kCloud});
  QNParts::put(this,
               QNCommonObject::createLoop(escorts().getStringByIDAndType(getGirl(), GIRL_FIGURE), "stageObject", 8),
               {{40, -18}, QNParts::kFoot, 15000, kFigure});
  setPosition(findX(), y);
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  schedule(&QNGirlInfo::walkOn, kStep);
  return true;
}

int QNGirlInfo::getGirl() const { return escorts().getIndexOf(info.mbeautyid()); }

float QNGirlInfo::findX() const {
  const double duration = 60.0 * escorts().getNumber(getGirl(), GIRL_MINUTES);
  const auto elapsed = static_cast<double>(QNEscortGirlData::getNoDelayTime() - info.mstarttime());
  // A girl without a duration counts as arrived. With 30 minutes and 900 seconds gone the way is
  // 0.5, which puts her at 30 + 1085 * 0.5 = 572.5.
  const double way = duration > 0 ? std::clamp(elapsed / duration, 0.0, 1.0) : 1;
  return kStartX + (kEndX - kStartX) * static_cast<float>(way);
}

void QNGirlInfo::walkOn() {
  const float x = findX();
  if (x >= kEndX) return removeIt();
  // The last glide may not be quite over; two at once would both move her.
  stopAllActions();
  runAction(actions::moveTo(kStep, {x, getPosition().y}));
}

void QNGirlInfo::removeIt() {
  // The callback comes first, while she is still in the scene.
  onArrival();
  removeFromParent();
}

void QNGirlInfo::turnOver() {
  // Otherwise the next step would stop the run to the end.
  unschedule(&QNGirlInfo::walkOn);
  setTouchEnabled(false);
  stopAllActions();
  for (const Ptr<Node>& part : getChildren()) part->runAction(actions::fadeOut(kHurry));
  runAction(actions::sequence(
      {actions::moveTo(kHurry, {kEndX + 5, getPosition().y}), actions::delay(1), actions::removeSelf()}));
}

bool QNGirlInfo::onTouchBegan(const Touch& touch) {
  if (!isTouched(touch)) return false;
  onTap();
  return true;
}
