#pragma once

#include <string>

#include "engine/draw/Blend.h"
#include "engine/draw/Texture.h"

namespace engine {

class Renderer;

// A named part of a texture, as sprite packers cut it: trimmed, perhaps turned, placed inside its untrimmed size.
class SpriteFrame : public Ref {
 public:
  static SpriteFrame* create(Texture* texture, Rect rect);
  static SpriteFrame* create(Texture* texture, Rect rect, bool rotated, Vec2 offset, Size untrimmed);

  Texture* getTexture() const { return texture_.get(); }
  const Rect& getRect() const { return rect_; }  // in the texture, from its top left, size as seen upright
  Vec2 getOffset() const { return offset_; }     // of the trimmed part's middle from the untrimmed one's
  Size getSize() const { return untrimmed_; }
  Rect getTrimmedBox() const;  // where the trimmed part lies in the untrimmed picture, from its top left

  // Draws a part of the untrimmed picture (from its top left) into a rectangle of the current space.
  void draw(Renderer& renderer, const Rect& part, const Rect& target, Color4 color, BlendPair blend, bool flipX = false,
            bool flipY = false) const;

 private:
  Ptr<Texture> texture_;
  Rect rect_;
  bool rotated_ = false;
  Vec2 offset_;
  Size untrimmed_;
};

// All frames by name, in one cache.
namespace frames {
bool load(const std::string& sheet);         // a property list; again is harmless; false and a log line when it can't
SpriteFrame* find(const std::string& name);  // null when there is none, silently
void add(const std::string& name, SpriteFrame* frame);
void remove(const std::string& name);
void removeSheet(const std::string& sheet);  // its names go; sprites keep what they show
void removeUnused();                         // drops pixels that nothing shows, never names
void clear();
}  // namespace frames

}  // namespace engine
