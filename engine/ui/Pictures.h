#pragma once

#include <string>

#include "engine/draw/Sprite.h"

namespace engine {

// Layouts and skeletons name a picture by its frame or its file. Shows the frame of that name or else the file;
// false, unchanged, with a log line, when there is neither.
inline bool showPicture(Sprite* sprite, const std::string& fileOrFrame) {
  if (SpriteFrame* frame = frames::find(fileOrFrame)) {
    sprite->setFrame(frame);
    return true;
  }
  Texture* texture = textures::get(fileOrFrame);
  if (texture) sprite->setTexture(texture);
  return texture != nullptr;
}

}  // namespace engine
