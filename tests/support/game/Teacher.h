#pragma once

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/common/widgets/QNCommonObject.h"
#include "support/game/Looking.h"

// The hand with which the teacher points; null while none is to be seen.
inline engine::Node* hand() {
  for (QNCommonObject* object : findAll<QNCommonObject>(engine::Director::get().getRunningScene())) {
    if (object->getPicId() == "talkhand" && object->isShown()) return object;
  }
  return nullptr;
}

// Where it points, in the window.
inline engine::Vec2 placeOfHand() { return hand()->getParent()->toWindow(hand()->getPosition()); }
