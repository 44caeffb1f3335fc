/*
 * Checks the role's escort five times a second and shows a caption with a countdown while it runs.
 * `follow` hands over the time left only when the line goes from hidden to visible; from then on
 * the label counts by itself. When it runs out, `escortOver` sends the request that ends the
 * escort and hides the line.
 */
#include "module/battle/escort/QNShowGirlTime.h"

#include "Hub.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;

namespace {

constexpr float kFontSize = 24;
constexpr float kGap = 5;

}  // namespace

bool QNShowGirlTime::init() {
  const Size words =
      QNParts::label(this, say("escort_girl") + say("Mop_last_time"), {kFontSize}, {.tag = kWords})->getContentSize();
  QNCountDownLabel* left = QNCountDownLabel::create(0, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::put(this, left, {.at = {words.width + kGap, 0}, .tag = kCountdown})) return false;
  left->setColor(colors::kRed);
  left->setFontSize(kFontSize);
  left->timeEndCallback({this, &QNShowGirlTime::escortOver});
  // A sample text gives the width, so the layout doesn't depend on the time shown.
  const Size time = Label::measure("00:00:00", QNLabelTTF::kPlainFont, kFontSize);
  setContentSize({words.width + kGap + time.width, words.height});
  setVisible(false);
  schedule(&QNShowGirlTime::follow, 0.2f);
  return true;
}

void QNShowGirlTime::follow() {
  if (!escorts().isEscorting()) return setVisible(false);
  // With less than a second left it stays hidden, so it doesn't reappear while the end is being
  // settled.
  if (isVisible() || escorts().getOwnSecondsLeft() < 1) return;
  // The label takes hours: 5400 seconds are passed as 1.5.
  getChild<QNCountDownLabel>(kCountdown)->setTime(static_cast<double>(escorts().getOwnSecondsLeft()) / 3600);
  setVisible(true);
}

// The countdown also runs out while it is hidden.
void QNShowGirlTime::escortOver() {
  if (!isVisible()) return;
  escorts().escortOverReq();
  setVisible(false);
}
