#pragma once

#include <string>

namespace engine {
class Node;
class Sprite;
}  // namespace engine

// Pictures that the arena, the world boss and the escort have in common.
namespace contests {

engine::Sprite* roundHead(const std::string& frame);  // null when a picture is missing

// A treasure box that waits to be taken rattles and shines. The effect is its child with that tag.
void playOpenBoxAni(engine::Node* box, int tag);
void stopOpenBoxAni(engine::Node* box, int tag);

}  // namespace contests
