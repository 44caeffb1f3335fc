/*
 * Cuts a frame along two lines on each axis and draws the nine parts to fill the node's size:
 * corners keep their size, edges stretch along one axis, the middle along both. The various ways
 * to create one end in the same function, which needs a frame and returns null without one. The
 * cuts are worked out anew at each draw, so a new size or new insets need no further call.
 */
#include "engine/draw/NineSlice.h"

#include <algorithm>
#include <array>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"

namespace engine {
namespace {

// Where the four lines between the three parts stand, on one axis: in the picture, and stretched to `length`.
struct Cuts {
  std::array<float, 4> picture;
  std::array<float, 4> shown;

  // A picture of 30 with a start and middle of 10 each, shown at 100, is cut at 0, 10, 20, 30 and
  // shown at 0, 10, 90, 100.
  Cuts(float original, float start, float middle, float length) {
    const float end = original - start - middle;
    const float borders = start + end;
    // Too small for its borders: they share what there is.
    const float shrink = borders > length && borders > 0 ? length / borders : 1;
    // At a length of 10 the same borders shrink by half and stand at 0, 5, 5, 10: the middle
    // vanishes, and the lines never cross.
    picture = {0, start, start + middle, original};
    shown = {0, start * shrink, length - end * shrink, length};
  }
};

}  // namespace

NineSlice* NineSlice::create(const std::string& file, Rect insets) {
  Texture* texture = textures::get(file);
  return texture ? createWithFrame(SpriteFrame::create(texture, {{}, texture->getSize()}), insets) : nullptr;
}

NineSlice* NineSlice::create(const std::string& file, Rect source, Rect insets) {
  Texture* texture = textures::get(file);
  return texture ? createWithFrame(SpriteFrame::create(texture, source), insets) : nullptr;
}

NineSlice* NineSlice::createWithFrame(const std::string& name, Rect insets) {
  SpriteFrame* frame = frames::find(name);
  if (!frame) {
    logf("nine-slice picture: there is no frame %s", name.c_str());
    return nullptr;
  }
  return createWithFrame(frame, insets);
}

NineSlice* NineSlice::createWithFrame(SpriteFrame* frame, Rect insets) {
  if (!frame) {
    log("nine-slice picture: no frame given");
    return nullptr;
  }
  NineSlice* picture = make<NineSlice>();
  picture->frame_ = frame;
  // Must be known before setInsets, which clamps to it and takes its thirds from it.
  picture->original_ = frame->getSize();
  picture->setInsets(insets);
  picture->setContentSize(frame->getSize());
  return picture;
}

NineSlice::NineSlice() = default;

void NineSlice::setInsets(Rect insets) {
  if (insets.size.width <= 0 || insets.size.height <= 0) {
    insets = {original_.width / 3, original_.height / 3, original_.width / 3, original_.height / 3};
  }
  // The near edges are clamped first and then bound the far ones, so the middle can't become
  // negative. In a picture 30 wide, insets from 20 with a width of 50 end at 30 and keep 10.
  const float left = std::clamp(insets.minX(), 0.0f, original_.width);
  const float top = std::clamp(insets.minY(), 0.0f, original_.height);
  insets_ = {left, top, std::clamp(insets.maxX(), left, original_.width) - left,
             std::clamp(insets.maxY(), top, original_.height) - top};
}

void NineSlice::draw(Renderer& renderer) {
  if (!frame_) return;
  const Size size = getContentSize();
  const Cuts x(original_.width, insets_.minX(), insets_.size.width, size.width);
  const Cuts y(original_.height, insets_.minY(), insets_.size.height, size.height);  // from the top
  const Color3 tint = getColor();
  for (size_t row = 0; row < 3; ++row) {
    for (size_t column = 0; column < 3; ++column) {
      const Rect part{x.picture[column], y.picture[row], x.picture[column + 1] - x.picture[column],
                      y.picture[row + 1] - y.picture[row]};
      // Rows count from the top, the node from its bottom: at a height of 100 and a top border of
      // 10, row 0 is drawn at y = 90.
      const Rect target{x.shown[column], size.height - y.shown[row + 1], x.shown[column + 1] - x.shown[column],
                        y.shown[row + 1] - y.shown[row]};
      frame_->draw(renderer, part, target, {tint.r, tint.g, tint.b, getOpacity()}, {});
    }
  }
}

}  // namespace engine
