/*
 * Shows texts as pictures, and numbers as glyphs cut from a sheet. A change to a label's look ends
 * in redraw, which takes the picture of an equal text if one is still alive and otherwise lays the
 * text out and makes a new one. The pictures are shared by all labels through one table that holds
 * them weakly. Drawing then fits the picture's sharpness and position to the surface's pixels.
 * Number labels use none of this: they draw one quad for each character straight from their
 * texture.
 */
#include "engine/draw/Label.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Text.h"

namespace engine {
namespace {

// The pictures of texts that some label or sprite shows now, by their look.
class SharedTexts {
 public:
  // Null both for an unknown key and for a picture that has died since; such a dead entry stays
  // until add replaces or sweeps it.
  Ptr<SpriteFrame> find(const std::string& key) const {
    const auto found = frames_.find(key);
    return found == frames_.end() ? nullptr : found->second.lock();
  }
  void add(const std::string& key, SpriteFrame* frame) {
    // Dead entries are swept only when the table reaches its limit, which is then set to twice
    // what survived, so sweeps stay rare: 300 living pictures put the next one at 600, 100 put it
    // at 256.
    if (frames_.size() >= limit_) {
      std::erase_if(frames_, [](const auto& entry) { return !entry.second; });
      limit_ = std::max<size_t>(256, frames_.size() * 2);
    }
    frames_[key] = frame;
  }
  // At which a text fits into its box: measured once, as its panel may come again.
  float fittingSize(const std::string& key, const TextStyle& style) {
    // Dropping everything is harmless, as a size can be measured again.
    if (sizes_.size() >= 1024) sizes_.clear();
    const auto [known, isNew] = sizes_.try_emplace(key, style.fontSize);
    if (isNew) known->second = text::fittingSize(style);
    return known->second;
  }
  void clear() {
    frames_.clear();
    sizes_.clear();
  }

 private:
  std::unordered_map<std::string, Weak<SpriteFrame>> frames_;
  std::unordered_map<std::string, float> sizes_;
  size_t limit_ = 256;
};

SharedTexts& sharedTexts() {
  // Never destroyed, so it is still there for whatever runs while the program's statics are torn
  // down.
  static SharedTexts& texts = *new SharedTexts;
  return texts;
}

}  // namespace

Label* Label::create(const std::string& text, const std::string& font, float size) {
  // The alignment is given here because the longer form would default to the left.
  return create(text, font, size, {}, HAlign::Center);
}

Label* Label::create(const std::string& text, const std::string& font, float size, Size box, HAlign horizontal,
                     VAlign vertical) {
  Label* label = make<Label>();
  return label->initWithText(text, font, size, box, horizontal, vertical) ? label : nullptr;
}

Label::Label() = default;

bool Label::initWithText(const std::string& text, const std::string& font, float size, Size box, HAlign horizontal,
                         VAlign vertical) {
  // The fields are set directly instead of by the setters, so that the text is laid out once and
  // not after each of them.
  text_ = text;
  font_ = font;
  fontSize_ = size;
  box_ = box;
  horizontal_ = horizontal;
  vertical_ = vertical;
  redraw();
  return true;
}

void Label::setText(const std::string& text) {
  if (text_ == text) return;
  text_ = text;
  redraw();
}

void Label::setFont(const std::string& font) {
  if (font_ == font) return;
  font_ = font;
  redraw();
}

void Label::setFontSize(float size) {
  if (fontSize_ == size) return;
  fontSize_ = size;
  redraw();
}

void Label::setBox(Size box) {
  if (box_ == box) return;
  box_ = box;
  redraw();
}

void Label::setAlign(HAlign horizontal, VAlign vertical) {
  if (horizontal_ == horizontal && vertical_ == vertical) return;
  horizontal_ = horizontal;
  vertical_ = vertical;
  redraw();
}

void Label::setShadow(std::optional<Shadow> shadow) {
  // Not compared with the old value, unlike in the other setters, so each call goes through
  // redraw.
  shadow_ = shadow;
  redraw();
}

void Label::setStroke(std::optional<Stroke> stroke) {
  stroke_ = stroke;
  redraw();
}

void Label::setColor(Color3 color) {
  if (getColor() == color) return;
  // The new colour must be in place before redraw, which reads it back by getColor. A plain text
  // needs no new picture, as its colour is applied while drawing.
  Sprite::setColor(color);
  if (shadow_ || stroke_) redraw();
}

Size Label::measure(const std::string& text, const std::string& font, float size) {
  return text::measure({.text = text, .font = font, .fontSize = size});
}

void Label::clearFonts() {
  sharedTexts().clear();
  text::clearFonts();
}

void Label::redraw() {
  TextStyle style{text_, font_, fontSize_, box_, horizontal_, vertical_, shadow_, stroke_, getColor()};
  if (text_.empty()) {
    // An empty text has no picture, but keeps the size of its box for the layout around it.
    Sprite::setFrame(nullptr);
    setContentSize(box_);
    return;
  }
  // Made before the font size may shrink below, so that the same request finds its picture and its
  // measured size again.
  const std::string key = style.key();
  Ptr<SpriteFrame> frame = sharedTexts().find(key);
  if (!frame) {
    if (box_.width > 0 && box_.height > 0) style.fontSize = sharedTexts().fittingSize(key, style);
    const auto [size, picture] = text::extentOf(style);
    const auto texture = Ptr<Texture>::adopt(new TextTexture(style, picture.size));
    // From the label's centre to the picture's, with y turned upwards. A label of 100 x 20 whose
    // picture reaches from (-2, -2) to (108, 28) has the picture's middle at (53, 13) and gets (3,
    // -3): three to the right and three down.
    const Vec2 offset{picture.midX() - size.width / 2, size.height / 2 - picture.midY()};
    frame = SpriteFrame::create(texture.get(), {{}, picture.size}, false, offset, size);
    sharedTexts().add(key, frame.get());
  }
  Sprite::setFrame(frame.get());
}

// Letters are sharp when one pixel of their picture is one on the surface: the picture is made as fine as it is shown,
// once a growing label has come to rest, and upright labels are moved onto whole pixels.
void Label::draw(Renderer& renderer) {
  // Null when there is no text or when the sprite was given some other texture; it is then drawn
  // as a plain sprite.
  auto* texture = dynamic_cast<TextTexture*>(getTexture());
  // With a shadow or stroke the colour is already in the texture and must not be multiplied in a
  // second time.
  const Color3 tint = shadow_ || stroke_ ? Color3{} : getColor();
  if (!texture) return drawTinted(renderer, tint);

  const Transform transform = renderer.getTransform();
  // The longer of the two transformed axes, so that a rotated label counts in full and an unevenly
  // stretched one is fine enough for its larger side.
  const float scale = std::max(std::hypot(transform.a, transform.b), std::hypot(transform.c, transform.d));
  // At scales of 1, 1.2, 1.4 and 1.4 in successive frames, the picture is made finer in the first
  // and the last; between them the old one is stretched.
  if (shownScale_ == 0 || shownScale_ == scale) texture->sharpenTo(scale);
  shownScale_ = scale;

  // Within two percent of the picture's own scale: at 2, a side of 1.97 passes and 1.95 does not.
  // A mirrored or zero side fails as well, so the divisions below have positive divisors.
  const auto fits = [&](float side) { return std::abs(side / texture->getScale() - 1) < 0.02f; };
  if (transform.b != 0 || transform.c != 0 || !fits(transform.a) || !fits(transform.d)) {
    return drawTinted(renderer, tint);
  }
  const Rect part = getFrame()->getTrimmedBox();
  // The frame's box counts from the top, the label from the bottom; this is the picture's lower
  // left corner in the label.
  const Vec2 corner{part.minX(), getFrame()->getSize().height - part.maxY()};
  const Vec2 place = transform.apply(corner);
  // Stretches the picture to a whole number of pixels: 50.3 points at scale 2 are 100.6 pixels and
  // become 101, a factor of about 1.004.
  const float growX = std::round(part.size.width * texture->getScale()) / (part.size.width * transform.a);
  const float growY = std::round(part.size.height * texture->getScale()) / (part.size.height * transform.d);
  // The shift is chosen so that the corner lands exactly on its rounded place. With a scale of 2,
  // an origin at 10.3 and the corner at 0, it is (10 - 10.3) / 2 = -0.15.
  renderer.pushTransform({growX, 0, 0, growY, (std::round(place.x) - transform.tx) / transform.a - growX * corner.x,
                          (std::round(place.y) - transform.ty) / transform.d - growY * corner.y});
  drawTinted(renderer, tint);
  renderer.popTransform();
}

NumberLabel* NumberLabel::create(const std::string& text, const std::string& file, int glyphWidth, int glyphHeight,
                                 char first) {
  Texture* texture = textures::get(file);
  if (!texture) return nullptr;
  // Drawing divides by both sides, so zero must not get through.
  if (glyphWidth < 1 || glyphHeight < 1) {
    logf("number label %s: impossible glyph size of %d x %d", file.c_str(), glyphWidth, glyphHeight);
    return nullptr;
  }
  NumberLabel* label = make<NumberLabel>();
  label->texture_ = texture;
  label->glyphWidth_ = glyphWidth;
  label->glyphHeight_ = glyphHeight;
  label->first_ = first;
  label->setText(text);
  return label;
}

void NumberLabel::setText(const std::string& text) {
  text_ = text;
  // One cell for each byte of the text, whether or not it has a glyph.
  setContentSize({static_cast<float>(text.size()) * static_cast<float>(glyphWidth_), static_cast<float>(glyphHeight_)});
}

void NumberLabel::draw(Renderer& renderer) {
  const auto width = static_cast<float>(glyphWidth_);
  const auto height = static_cast<float>(glyphHeight_);
  const Size whole = texture_->getSize();
  // Only whole cells count; a remainder at the sheet's right or lower edge is ignored.
  const int columns = static_cast<int>(whole.width) / glyphWidth_;
  const int rows = static_cast<int>(whole.height) / glyphHeight_;
  const Color3 tint = getColor();
  const Color4 color{tint.r, tint.g, tint.b, getOpacity()};
  for (size_t i = 0; i < text_.size(); ++i) {
    // On a sheet of 160 x 32 with glyphs of 16 x 32 that starts at '0', '7' is glyph 7 and spans
    // 0.7 to 0.8 of the width. ':' would be glyph 10 of ten and is skipped, leaving a gap, since
    // the position follows the index in the text.
    const int glyph = static_cast<unsigned char>(text_[i]) - static_cast<unsigned char>(first_);
    if (glyph < 0 || columns == 0 || glyph >= columns * rows) continue;
    const float left = static_cast<float>(i) * width;
    const float u = static_cast<float>(glyph % columns) * width / whole.width;
    const float v = static_cast<float>(glyph / columns) * height / whole.height;
    const float right = u + width / whole.width;
    const float bottom = v + height / whole.height;
    // The lower corners take the larger v, because the texture counts from its top and the label
    // from its bottom.
    renderer.drawQuad(texture_.get(), {{{{left, 0}, {u, bottom}, color},
                                        {{left + width, 0}, {right, bottom}, color},
                                        {{left, height}, {u, v}, color},
                                        {{left + width, height}, {right, v}, color}}});
  }
}

}  // namespace engine
