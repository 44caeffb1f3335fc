#pragma once

#include <cstdint>
#include <string>

#include "module/battle/instance/QNInstanceMgr.h"

namespace engine {
class Node;
class Sprite;
}  // namespace engine

// What the arena, the tower, the world boss and the escort have in common.
namespace contests {

void fight(EBattleType type, uint32_t copyId);  // the battle's scene comes over the town

engine::Sprite* roundHead(const std::string& frame);      // null when a picture is missing
void setBoxOpening(engine::Node* box, bool on, int tag);  // a treasure box that waits rattles and shines

}  // namespace contests
