/*
 * Lays out a caption with a countdown to its right and hands the caller's callback to that
 * countdown.
 */
#include "module/battle/worldBoss/QNWorldBossTick.h"

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/viewer/QNCountDownLabel.h"

bool QNWorldBossTick::init(double time, int type, const engine::Callback<>& onEnd) {
  const engine::Label* words =
      QNParts::label(this, say("worldBossTick"), {20, colors::kGold}, {.z = 10, .tag = kWords});
  QNCountDownLabel* left = QNCountDownLabel::create(time, type);
  // Placed by the caption's measured width, so a longer text pushes the countdown along: a caption
  // 120 wide puts it at 125.
  if (!QNParts::put(this, left, {.at = {words->getContentSize().width + 5, 0}, .z = 11, .tag = kCountdown}))
    return false;
  left->setColor(colors::kRed);
  left->timeEndCallback(onEnd);
  return true;
}
