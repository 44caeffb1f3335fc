/*
 * Shows a text as a picture seen through its letters. A new text is measured and gets an empty
 * canvas, and two children are made or updated: the black shadow label and the sprite that shows
 * the canvas. The painting waits for the next visit, which brings a renderer. A canvas still held
 * in canvas_ therefore means that painting is due, and paint gives it up. From then on the number
 * of the surface tells visit when all this must be done again.
 */
#include "module/common/text/QNGradualFont.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/draw/Renderer.h"
#include "module/common/panel/QNLayout.h"

using namespace engine;

QNGradualFont* QNGradualFont::create(const std::string& fill, const std::string& text, const std::string& font,
                                     float size, float shadowOffset) {
  auto* label = make<QNGradualFont>();
  return label->initData(fill, text, font, size, shadowOffset) ? label : nullptr;
}

QNGradualFont* QNGradualFont::createTitle(const std::string& text) {
  return create(kFill, text, QNLabelTTF::kArtFont, 52, 1);
}

bool QNGradualFont::initData(const std::string& fill, const std::string& text, const std::string& font, float size,
                             float shadowOffset) {
  fill_ = fill;
  text_ = text;
  font_ = font;
  size_ = static_cast<int>(size);
  shadowOffset_ = static_cast<int>(shadowOffset);
  return redraw();
}

void QNGradualFont::setString(const std::string& text) {
  if (text == text_) return;
  text_ = text;
  redraw();
}

Sprite* QNGradualFont::getSprite() const { return getChild<Sprite>(kTextTag); }

void QNGradualFont::closeShaDow() {
  if (Node* shadow = getChildByTag(kShadowTag)) shadow->setVisible(false);
}

void QNGradualFont::setAnchor(Vec2 anchor) {
  // Text and shadow must turn about the same point. Since redraw reuses both children, the anchor
  // outlives a change of text.
  for (const int tag : {kTextTag, kShadowTag}) {
    if (Node* part = getChildByTag(tag)) part->setAnchor(anchor);
  }
}

// Makes an empty canvas at the resolution of the window; `paint` fills it when the title is first shown.
bool QNGradualFont::redraw() {
  const Size size = Label::measure(text_, font_, static_cast<float>(size_));
  setContentSize(size);
  constexpr float kSmallest = 32;
  // Canvas pixels for each unit of the layout. At a rate of 2 a title of 200 by 60 gets 400 by 120
  // pixels, and its sprite is scaled by 1/2 to measure 200 by 60 again.
  const float fineness = std::max(1.0f, QNLayout::getRate());
  constexpr Size kLargest{4096, 512};  // a title is a line or two
  // A text beyond the limit is cut off, not shrunk, because the scale of the sprite stays the
  // same.
  const Size pixels{std::min(size.width * fineness, kLargest.width), std::min(size.height * fineness, kLargest.height)};
  canvas_ = RenderTexture::create(static_cast<int>(std::max(pixels.width, kSmallest)),
                                  static_cast<int>(std::max(pixels.height, kSmallest)));
  if (!canvas_) return false;

  if (auto* shadow = getChild<Label>(kShadowTag)) {
    shadow->setText(text_);
  } else {
    shadow = Label::create(text_, font_, static_cast<float>(size_));
    shadow->setColor({0, 0, 0});
    shadow->setOpacity(200);
    shadow->setPosition(static_cast<float>(shadowOffset_), static_cast<float>(-shadowOffset_));
    addChild(shadow, -1, kShadowTag);
  }

  // Only the measured part is shown: of a canvas widened to 32 for a text of 10 pixels, the first
  // 10.
  const Rect cut{0, 0, std::floor(pixels.width), std::floor(pixels.height)};
  Sprite* letters = getSprite();
  if (letters) {
    letters->setTexture(canvas_->getTexture());
    letters->setTextureRect(cut);
  } else {
    letters = Sprite::createWithTexture(canvas_->getTexture(), cut);
    letters->setFlipY(true);
    addChild(letters, 0, kTextTag);
  }
  // paint reads the fineness back from this scale, so it must not be changed from outside before
  // the painting.
  letters->setScale(1 / fineness);
  return true;
}

void QNGradualFont::visit(Renderer& renderer) {
  if (!canvas_ && paintedIn_ != renderer.getContext()) redraw();  // its picture was lost with the surface
  if (canvas_ && isVisible()) paint(renderer);
  Node::visit(renderer);
}

// First the letters, then the fill wherever there are letters.
void QNGradualFont::paint(Renderer& renderer) {
  // Taking the canvas out of the member marks the painting as done, and the local pointer keeps it
  // alive until the end.
  const Ptr<RenderTexture> canvas = std::exchange(canvas_, nullptr);
  paintedIn_ = renderer.getContext();
  const float fineness = 1 / getSprite()->getScale();
  Label* letters = Label::create(text_, font_, static_cast<float>(size_));
  letters->setAnchor({0, 0});
  letters->setScale(fineness);
  // The letters replace what is on the canvas, so their opacity arrives there unmixed for the fill
  // to use.
  letters->setBlend({Blend::One, Blend::Zero});
  canvas->beginWithClear({0, 0, 0, 0});
  letters->visit(renderer);
  if (Sprite* fill = Sprite::create(fill_)) {
    const Size size = getContentSize() * fineness;
    fill->setAnchor({0, 0});
    // Stretches the picture over the whole text: one of 100 by 50 on 400 by 120 pixels is scaled
    // by 4 and 2.4.
    fill->setScale(size.width / fill->getContentSize().width, size.height / fill->getContentSize().height);
    // The result is the fill times the opacity already on the canvas: nothing between the letters,
    // about half the fill where an edge has 128 of 255.
    fill->setBlend({Blend::DstAlpha, Blend::Zero});
    fill->visit(renderer);
  }
  canvas->end();
}
