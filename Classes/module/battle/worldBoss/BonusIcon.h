#pragma once

#include <cstdint>

namespace engine {
class Node;
struct Touch;
}  // namespace engine

// The icon that shows that a bonus to the attack has been bought, on the world boss's map and in a team's copy.
// A null icon is left alone.
namespace bonusIcon {

void lightUp(engine::Node* icon);
void showTip(engine::Node* icon, uint32_t buffRow, uint32_t percent);  // a row of "xml/buff_External.pbd"
void hideTip(engine::Node* icon, const engine::Touch& touch);          // unless the touch is on the icon

}  // namespace bonusIcon
