/*
 * Paints the picture through the mask into a canvas and then draws itself as a plain sprite with
 * the canvas as its texture. `init` brings both parts to the same size and place; `visit` has them
 * painted before the first drawing and again when the renderer's context has changed. In between,
 * the finished texture is reused.
 */
#include "module/viewer/QNMaskSprite.h"

#include <algorithm>

#include "QNModel.h"
#include "engine/draw/Renderer.h"

using namespace engine;

QNMaskSprite* QNMaskSprite::create(Sprite* picture, Sprite* mask) {
  auto* sprite = make<QNMaskSprite>();
  return sprite->init(picture, mask) ? sprite : nullptr;
}

bool QNMaskSprite::init(Sprite* picture, Sprite* mask) {
  if (QNModel::breakIf(!picture || !mask)) return false;
  const Size size = picture->getContentSize();
  // The mask counts with its scale, while a scale set on the picture is replaced below. A mask of
  // 100 x 100 at scale 1.5 gives 150 x 150, so a picture of 300 x 75 is scaled by 0.5 and 2.
  const Size shape{mask->getContentSize().width * mask->getScaleX(), mask->getContentSize().height * mask->getScaleY()};
  if (QNModel::breakIf(size.width <= 0 || size.height <= 0)) return false;
  // Fractions are cut off and each side is kept within 32 to 2048: 150.7 becomes 150, 20 becomes
  // 32.
  const auto side = [](float length) { return std::clamp(static_cast<int>(length), 32, 2048); };
  canvas_ = RenderTexture::create(side(shape.width), side(shape.height));
  if (QNModel::breakIf(!canvas_ || !initWithTexture(canvas_->getTexture()))) return false;
  setFlipY(true);

  picture_ = picture;
  mask_ = mask;
  picture->setScale(shape.width / size.width, shape.height / size.height);
  for (Sprite* part : {mask, picture}) {
    part->setAnchor({0.5f, 0.5f});
    // With the anchor in the middle, half the scaled size puts the lower left corner at the
    // canvas's origin: a part 150 wide stands at 75.
    part->setPosition(part->getContentSize().width * part->getScaleX() / 2,
                      part->getContentSize().height * part->getScaleY() / 2);
  }
  // One and Zero overwrite the target, alpha included, so the mask's alpha reaches the canvas
  // unchanged.
  mask->setBlend({Blend::One, Blend::Zero});
  picture->setBlend({Blend::One, Blend::Zero});
  return true;
}

void QNMaskSprite::visit(Renderer& renderer) {
  if (isVisible() && (!painted_ || paintedIn_ != renderer.getContext())) paint(renderer);
  Sprite::visit(renderer);
}

// First the mask, then the picture wherever there is mask. A sheet's frame is drawn without its empty edges, and the
// bare mask would stay there: the picture gets them back on a canvas of its own.
void QNMaskSprite::paint(Renderer& renderer) {
  // Noted before the work, so a canvas that can't be made is not tried again on every frame.
  painted_ = true;
  paintedIn_ = renderer.getContext();
  const Size size = getContentSize();
  RenderTexture* whole = RenderTexture::create(static_cast<int>(size.width), static_cast<int>(size.height));
  if (QNModel::breakIf(!whole)) return;
  whole->beginWithClear({0, 0, 0, 0});
  picture_->visit(renderer);
  whole->end();

  Sprite* picture = Sprite::createWithTexture(whole->getTexture());
  picture->setFlipY(true);
  picture->setAnchor({0, 0});
  // The picture is multiplied by the alpha the mask has left on the canvas, and the mask's own
  // colour drops out: at alpha 0.5 a value of 200 becomes 100, at 0 nothing is left. This is why
  // the mask must be drawn first.
  picture->setBlend({Blend::DstAlpha, Blend::Zero});
  canvas_->beginWithClear({0, 0, 0, 0});
  mask_->visit(renderer);
  picture->visit(renderer);
  canvas_->end();
}
