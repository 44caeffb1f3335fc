/*
 * Works out the time left from the server's clock on every frame instead of adding up frame times,
 * so a slow frame costs no accuracy. At zero it calls back once and removes itself.
 */
#include "module/battle/worldBoss/QNTimerController.h"

#include <algorithm>

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/time/QNTime.h"

using namespace engine;

namespace {

constexpr Color3 kColor = colors::kCream;
constexpr int64_t kLead = 2;

}  // namespace

bool QNTimerController::init(Mode mode, int64_t end, const std::string& name) {
  end_ = end;
  setAnchor({0, 0});
  Label* time = QNParts::label(this, "", {mode == kPlain ? 18.0f : 40.0f, kColor}, {.tag = kTime});
  if (mode != kPlain) {
    Label* title = QNParts::label(this, mode == kUntilStart ? say("timerStart") + name : say("timerEnd"), {22, kColor},
                                  {.tag = kTitle});
    time->setPosition(title->getContentSize().width / 4, -1.5f * title->getContentSize().height);
    for (Label* onMap : {title, time}) onMap->setStroke(Stroke{{40, 20, 10}, 2});
  }
  setTimer(getCountDownTime());
  // Even an end that is already past calls back only from `update`, which leaves the caller time
  // to set the callback after `create`.
  scheduleUpdate();
  return true;
}

int64_t QNTimerController::getCountDownTime() const {
  // An end 32 seconds ahead gives 30; once past, it stays at 0.
  return std::max<int64_t>(0, end_ - QNTime::getServerTime() - kLead);
}

void QNTimerController::setTimer(int64_t seconds) {
  shown_ = seconds;
  // Minutes do not roll over into hours: 3700 seconds show as "61 : 40".
  getChild<Label>(kTime)->setText(QNFormat::text("%02d : %02d", seconds / 60, seconds % 60));
}

void QNTimerController::update(float /*seconds*/) {
  const int64_t left = getCountDownTime();
  if (left != shown_) setTimer(left);
  if (left > 0) return;
  // Stopped before the call so that it cannot come twice; the removal is last, as it may destroy
  // this object.
  unscheduleUpdate();
  onEnd_();
  removeFromParent();
}
