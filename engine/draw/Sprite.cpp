/*
 * Shows a sprite frame as a node. The creating functions make a sprite and run one of the `init`
 * methods on it, answering null if that fails; files, textures and rectangles are first wrapped in
 * a `SpriteFrame`. Changes of picture go through `setFrame(SpriteFrame*)`, which keeps the frame
 * and the content size in step. Drawing works out where the trimmed part lies in the node and
 * leaves texture coordinates to the frame.
 */
#include "engine/draw/Sprite.h"

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"

namespace engine {
namespace {

// A new sprite as `init` makes it; null when that fails.
template <class Init>
Sprite* makeWith(Init init) {
  Sprite* sprite = make<Sprite>();
  return init(*sprite) ? sprite : nullptr;
}

}  // namespace

Sprite* Sprite::create() { return make<Sprite>(); }

Sprite* Sprite::create(const std::string& file) {
  return makeWith([&](Sprite& sprite) { return sprite.initWithFile(file); });
}

Sprite* Sprite::createWithFrame(const std::string& name) {
  return makeWith([&](Sprite& sprite) { return sprite.initWithFrame(name); });
}

Sprite* Sprite::createWithFrame(SpriteFrame* frame) {
  return makeWith([&](Sprite& sprite) { return sprite.initWithFrame(frame); });
}

Sprite* Sprite::createWithTexture(Texture* texture) {
  return makeWith([&](Sprite& sprite) { return sprite.initWithTexture(texture); });
}

Sprite* Sprite::createWithTexture(Texture* texture, Rect rect) {
  return makeWith([&](Sprite& sprite) { return sprite.initWithTexture(texture, rect); });
}

Sprite::Sprite() { Node::setAnchor({0.5f, 0.5f}); }

bool Sprite::initWithFile(const std::string& file) {
  Texture* texture = textures::get(file);  // logs what is wrong
  return texture && initWithTexture(texture);
}

bool Sprite::initWithFrame(const std::string& name) { return setFrame(name); }

bool Sprite::initWithFrame(SpriteFrame* frame) {
  if (!frame) {
    log("sprite: no frame given");
    return false;
  }
  setFrame(frame);
  return true;
}

bool Sprite::initWithTexture(Texture* texture) {
  // A null texture is passed on with an empty rectangle, so that the other overload logs it.
  return initWithTexture(texture, texture ? Rect{{}, texture->getSize()} : Rect{});
}

bool Sprite::initWithTexture(Texture* texture, Rect rect) {
  if (!texture) {
    log("sprite: no texture given");
    return false;
  }
  setFrame(SpriteFrame::create(texture, rect));
  return true;
}

// The same frame again changes nothing, not even a content size set from elsewhere since. Null
// empties the sprite and makes its size zero.
void Sprite::setFrame(SpriteFrame* frame) {
  if (frame_ == frame) return;
  frame_ = frame;
  setContentSize(frame ? frame->getSize() : Size{});
}

bool Sprite::setFrame(const std::string& name) {
  SpriteFrame* frame = frames::find(name);
  if (!frame) {
    logf("sprite: there is no frame %s", name.c_str());
    return false;
  }
  setFrame(frame);
  return true;
}

void Sprite::setTexture(Texture* texture) {
  setFrame(texture ? SpriteFrame::create(texture, {{}, texture->getSize()}) : nullptr);
}

Texture* Sprite::getTexture() const { return frame_ ? frame_->getTexture() : nullptr; }

// Makes a plain frame of the same texture: trimming, offset and turning of the old one are gone.
void Sprite::setTextureRect(Rect rect) {
  if (frame_) setFrame(SpriteFrame::create(frame_->getTexture(), rect));
}

Rect Sprite::getTextureRect() const { return frame_ ? frame_->getRect() : Rect{}; }

// The setting belongs to the texture, so whatever else shows that texture changes with it.
void Sprite::setSmooth(bool smooth) {
  if (frame_) frame_->getTexture()->setSmooth(smooth);
}

void Sprite::draw(Renderer& renderer) { drawTinted(renderer, getColor()); }

void Sprite::drawTinted(Renderer& renderer, Color3 tint) const {
  if (!frame_) return;
  const Rect part = frame_->getTrimmedBox();
  const Size size = frame_->getSize();
  // The trimmed box counts y from the top, the node from the bottom. In a frame 100 high, a part
  // from 10 to 40 starts at 100 - 40 = 60, or at 10 when flipped. This mirrors the place; the
  // flags passed on mirror the picture within it.
  const Rect target{flipX_ ? size.width - part.maxX() : part.minX(), flipY_ ? part.minY() : size.height - part.maxY(),
                    part.size.width, part.size.height};
  frame_->draw(renderer, part, target, {tint.r, tint.g, tint.b, getOpacity()}, blend_, flipX_, flipY_);
}

SpriteBatch* SpriteBatch::create(const std::string& file) {
  Texture* texture = textures::get(file);
  return texture ? createWithTexture(texture) : nullptr;
}

SpriteBatch* SpriteBatch::createWithTexture(Texture* texture) {
  if (!texture) {
    log("sprite batch: no texture given");
    return nullptr;
  }
  SpriteBatch* batch = make<SpriteBatch>();
  batch->texture_ = texture;
  return batch;
}

}  // namespace engine
