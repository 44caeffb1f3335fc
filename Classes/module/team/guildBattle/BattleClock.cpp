/*
 * Puts a countdown on a panel under the place's tag, by which it is taken off again at its end,
 * before onEnd is called.
 */
#include "module/team/guildBattle/BattleClock.h"

#include <utility>

#include "module/common/text/Colors.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;

void addBattleClock(Node* panel, uint32_t seconds, const QNParts::Place& place, Callback<> onEnd) {
  // The decimal divisor keeps part hours: 5400 seconds are 1.5.
  QNCountDownLabel* left = QNCountDownLabel::create(seconds / 3600.0, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::put(panel, left, place)) return;
  left->setColor(colors::kRed);
  QNParts::picture(left, "json/GVG/clock.png", {{40, 12}, QNParts::kMiddle, -1});
  left->timeEndCallback({panel, [panel, tag = place.tag, onEnd = std::move(onEnd)] {
                           panel->removeChildByTag(tag);
                           onEnd();
                         }});
}
