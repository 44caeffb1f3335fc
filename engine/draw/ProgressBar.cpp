/*
 * Draws a cut-out of a sprite's frame whose size follows the percentage. The sprite itself is not
 * drawn; it lends its frame, colour, opacity, blending and flips, which is why colour and opacity
 * set on the bar are passed on to it. Each axis is first turned into a span of fractions, then
 * into a place in the node and the matching part of the picture.
 */
#include "engine/draw/ProgressBar.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"

namespace engine {
namespace {

struct Span {
  float from = 0;
  float to = 1;
};

// The shown part of one axis: it grows around the middle point and is pushed back at the picture's edges.
Span shownPart(float fraction, float middle, float rate) {
  // A rate of 0 always shows the whole axis, a rate of 1 just the fraction. At 0.4 and rate 1, a
  // middle of 0.5 gives 0.3 to 0.7; a middle of 0 would start at -0.2 and is pushed to 0 to 0.4.
  const float length = 1 - rate + fraction * rate;
  // The inner max keeps the upper bound from falling below the lower one, which clamp does not
  // allow.
  const float from = std::clamp(middle - length / 2, 0.0f, std::max(0.0f, 1 - length));
  return {from, from + length};
}

}  // namespace

ProgressBar* ProgressBar::create(Sprite* sprite) {
  if (!sprite) {
    log("progress bar: no sprite given");
    return nullptr;
  }
  ProgressBar* bar = make<ProgressBar>();
  bar->setAnchor({0.5f, 0.5f});
  bar->setSprite(sprite);
  return bar;
}

// NaN is caught first because clamp would let it through.
void ProgressBar::setPercent(float percent) { percent_ = std::isnan(percent) ? 0 : std::clamp(percent, 0.0f, 100.0f); }

void ProgressBar::setSprite(Sprite* sprite) {
  sprite_ = sprite;
  // The size is taken over once; if the sprite's size changes later, it has to be set again.
  setContentSize(sprite ? sprite->getContentSize() : Size{});
}

void ProgressBar::setColor(Color3 color) {
  Node::setColor(color);
  if (sprite_) sprite_->setColor(color);
}

void ProgressBar::setOpacity(uint8_t opacity) {
  Node::setOpacity(opacity);
  if (sprite_) sprite_->setOpacity(opacity);
}

void ProgressBar::draw(Renderer& renderer) {
  const SpriteFrame* frame = sprite_ ? sprite_->getFrame() : nullptr;
  if (!frame || percent_ <= 0) return;
  const Span x = shownPart(percent_ / 100, middle_.x, changeRate_.x);
  const Span y = shownPart(percent_ / 100, middle_.y, changeRate_.y);
  const Size size = frame->getSize();
  // For a picture 100 wide and a span of 0 to 0.4 this covers 0 to 40. With a horizontal flip the
  // part must then come from 60 to 100, as that is what the mirrored picture shows there.
  const Rect target{x.from * size.width, y.from * size.height, (x.to - x.from) * size.width,
                    (y.to - y.from) * size.height};
  // The picture counts from its top, and is mirrored by the sprite's flips.
  const Rect part{sprite_->isFlipX() ? size.width - target.maxX() : target.minX(),
                  sprite_->isFlipY() ? target.minY() : size.height - target.maxY(), target.size.width,
                  target.size.height};
  const Color3 tint = sprite_->getColor();
  frame->draw(renderer, part, target, {tint.r, tint.g, tint.b, sprite_->getOpacity()}, sprite_->getBlend(),
              sprite_->isFlipX(), sprite_->isFlipY());
}

}  // namespace engine
