/*
 * Lays out and draws one line of a rich text. Measured units are added from left to right, and the
 * last word can be taken off again for the next line. Then finish turns the units into sprites for
 * faces and underlines, areas for taps and one texture for all the letters, so it must come after
 * the last unit. The letters are put together in memory from white pictures of single characters,
 * which the lines share through one store, and are coloured on the way. Drawing asks for a finer
 * picture when the line is shown larger.
 */
#include "module/common/text/QNRichLine.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Director.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNNameListener.h"

using namespace engine;

namespace {

constexpr const char* kUnderline = "fonts/underLine.png";
constexpr float kWidest = 4096;  // picture that every phone can show
constexpr float kHighest = 256;  // more than the largest letters need; a face may be higher

// What was measured and drawn of single characters, told apart by all that shapes them: text, font, size, outline and
// blur. Colours are not among it, so that a text in all colours costs no more than a white one. When it holds too much
// it begins anew.
class Glyphs {
 public:
  static Glyphs& get() {
    // Never deleted, so it can still be used while other static objects are torn down.
    static Glyphs& glyphs = *new Glyphs;
    return glyphs;
  }

  Size sizeOf(const TextStyle& style) {
    if (sizes_.size() >= kMostSizes) sizes_.clear();
    const auto [entry, isNew] = sizes_.try_emplace(style.key());
    if (isNew) entry->second = text::measure(style);
    return entry->second;
  }

  // White, with the opacity of the letter and what surrounds it. Good until the next call.
  const Image& coverOf(const TextStyle& style, float scale) {
    // Checked before the new picture goes in, so the total may pass the limit by one picture, but
    // the one handed out is never among those thrown away.
    if (pixels_ >= kMostPixels) {
      covers_.clear();
      pixels_ = 0;
    }
    const auto [entry, isNew] = covers_.try_emplace(style.key() + "|" + std::to_string(scale));
    if (isNew) {
      entry->second = text::draw(style, scale);
      pixels_ += entry->second.pixels.size() / 4;
    }
    return entry->second;
  }

 private:
  static constexpr size_t kMostSizes = 4096;
  static constexpr size_t kMostPixels = 1'000'000;
  std::unordered_map<std::string, Size> sizes_;
  std::unordered_map<std::string, Image> covers_;
  size_t pixels_ = 0;
};

// The letter alone. White is the colour in which nothing needs to be told apart.
TextStyle plainStyle(const QNUnitInfo& unit) {
  return {.text = unit.text, .font = QNLabelTTF::kPlainFont, .fontSize = static_cast<float>(unit.fontSize)};
}

TextStyle strokeStyle(const QNUnitInfo& unit) {
  TextStyle style = plainStyle(unit);
  // Only the width shapes the picture. The colour is left out and comes in with stamp, so strokes
  // of one width share an entry.
  if (unit.stroke) style.stroke = Stroke{{}, unit.stroke->width};
  return style;
}

// Of the letter with its stroke; it lies where the letter is.
TextStyle shadowStyle(const QNUnitInfo& unit) {
  TextStyle style = strokeStyle(unit);
  // Full opacity and no offset, because both are applied when the picture is laid down. Shadows
  // that differ only in these share an entry. The unit must have a shadow.
  style.shadow = Shadow{{}, 255, unit.shadow->blur, {}};
  return style;
}

// Lays the cover in one colour on the image and clips it at all four edges. With left = -3 the
// columns start at 3, which lands on column 0 of the image; a cover of 10 at left = 95 in an image
// of 100 stops after 5. A cover wholly outside gives an empty range.
void stamp(Image& image, const Image& cover, Color3 color, unsigned opacity, int left, int top) {
  const int lastX = std::min(cover.width, image.width - left);
  const int lastY = std::min(cover.height, image.height - top);
  for (int y = std::max(0, -top); y < lastY; ++y) {
    const uint8_t* from = &cover.pixels[static_cast<size_t>(y) * static_cast<size_t>(cover.width) * 4];
    uint8_t* to = &image.pixels[static_cast<size_t>(top + y) * static_cast<size_t>(image.width) * 4];
    for (int x = std::max(0, -left); x < lastX; ++x) {
      // Both opacities multiply: 128 in the cover and 125 for the shadow make 62.
      const unsigned alpha = from[x * 4 + 3] * opacity / 255;
      if (alpha > 0) text::layOver(to + static_cast<ptrdiff_t>(left + x) * 4, color, alpha);
    }
  }
}

// The search starts at the parent and goes upwards, so the nearest listener wins.
QNNameListener* findListener(const Node& line) {
  for (Node* node = line.getParent(); node; node = node->getParent()) {
    if (auto* listener = dynamic_cast<QNNameListener*>(node)) return listener;
  }
  return nullptr;
}

}  // namespace

// --- units

void QNUnitInfo::measure() {
  if (face) {
    size = face->getSize();
    return;
  }
  // The margin is worked out with stroke and shadow, the letter is measured without them. A letter
  // of 12 by 20 with a margin of 3 becomes a unit of 18 by 26.
  TextStyle style = strokeStyle(*this);
  style.shadow = shadow;
  margin = static_cast<float>(text::margin(style));
  const Size letter = Glyphs::get().sizeOf(plainStyle(*this));
  size = {letter.width + 2 * margin, letter.height + 2 * margin};
}

// --- the picture of the letters

struct QNLineInfo::Painting {
  std::vector<QNUnitInfo> letters;
  Size size;
  float foot = 0;
  float scale = 1;

  Size pixels() const { return {std::ceil(size.width * scale), std::ceil(size.height * scale)}; }

  Image draw() const {
    Image image{static_cast<int>(pixels().width), static_cast<int>(pixels().height), {}};
    image.pixels.resize(static_cast<size_t>(image.width) * static_cast<size_t>(image.height) * 4);
    // Later layers cover earlier ones: shadow, stroke, letter. As this goes unit by unit, a shadow
    // may also fall on the letter before it.
    for (const QNUnitInfo& unit : letters) {
      if (unit.shadow)
        put(image, unit, shadowStyle(unit), unit.shadow->color, unit.shadow->opacity, unit.shadow->offset);
      if (unit.stroke) put(image, unit, strokeStyle(unit), unit.stroke->color, 255, {});
      put(image, unit, plainStyle(unit), unit.color, 255, {});
    }
    return image;
  }

 private:
  void put(Image& image, const QNUnitInfo& unit, const TextStyle& style, Color3 color, unsigned opacity,
           Vec2 offset) const {
    const Image& cover = Glyphs::get().coverOf(style, scale);
    // Each cover has its own margin around the letter. Taking it off again makes shadow, stroke
    // and letter coincide although their pictures differ in size.
    const auto border = static_cast<int>(std::lround(static_cast<float>(text::margin(style)) * scale));
    const auto left = static_cast<int>(std::lround((unit.x + unit.margin + offset.x) * scale));
    const auto bottom = static_cast<int>(std::lround((foot + offset.y) * scale));
    // Rows count from the top, the foot from the bottom. With an image of 60 rows, bottom 6, a
    // cover of 44 and a border of 2, the cover starts at row 12 and the letter itself ends 6 above
    // the lower edge.
    stamp(image, cover, color, opacity, left - border, image.height - bottom - cover.height + border);
  }
};

// --- lines

QNLineInfo* QNLineInfo::create(float indent, bool startsRecord) {
  auto* line = make<QNLineInfo>();
  line->startsRecord_ = startsRecord;
  line->setAnchor({0, 0});
  line->setContentSize({indent, 0});
  return line;
}

void QNLineInfo::addToLine(QNUnitInfo unit) {
  // Margin below and height above it are maximised apart, so that all letters stand on one foot.
  // Units 20 and 18 high with margins 1 and 4 give foot 4 and head 19, a line of 23. The unit's x
  // is taken as it comes and must be set before.
  foot_ = std::max(foot_, unit.margin);
  head_ = std::max(head_, unit.size.height - unit.margin);
  setContentSize({getContentSize().width + unit.size.width + kGap, foot_ + head_});
  units_.push_back(std::move(unit));
}

std::vector<QNUnitInfo> QNLineInfo::takeLastWord() {
  const auto last = std::find_if(units_.rbegin(), units_.rend(),
                                 [](const QNUnitInfo& unit) { return text::mayBeginLine(unit.text); });
  // If no unit may begin a line, or only the very first, nothing is taken: the line would be left
  // empty.
  if (last == units_.rend() || std::next(last) == units_.rend()) return {};
  std::vector<QNUnitInfo> word(std::next(last).base(), units_.end());
  // The base of the iterator after `last` points at the unit that `last` itself means, so this
  // unit goes with the word.
  std::vector<QNUnitInfo> rest(units_.begin(), std::next(last).base());
  units_.clear();
  // A maximum can't be lowered by taking units away, so the line is built again from the rest,
  // starting at the indent. The units handed back keep their old x.
  foot_ = head_ = 0;
  setContentSize({rest.front().x, 0});
  for (QNUnitInfo& unit : rest) addToLine(std::move(unit));
  return word;
}

// To be called once: a second call would add the faces, underlines and tap areas again.
void QNLineInfo::finish() {
  addFaces();
  addUnderlines();
  addAndUpdateClickRect();
  setTouchEnabled(!clickRects_.empty());
  painting_ = std::make_shared<Painting>();
  std::ranges::copy_if(units_, std::back_inserter(painting_->letters),
                       [](const QNUnitInfo& unit) { return !unit.face; });
  const Size size = getContentSize();
  if (size.width > kWidest) log("rich text: a line is too wide, its end is left out");
  painting_->size = {std::min(size.width, kWidest), std::min(size.height, kHighest)};
  painting_->foot = foot_;
  if (painting_->letters.empty()) return;
  // The painter shares the painting with the line, so a scale that draw changes later holds for
  // the next painting too.
  texture_ = Texture::create(painting_->size, [painting = painting_] { return painting->draw(); });
}

void QNLineInfo::addFaces() {
  for (const QNUnitInfo& unit : units_) {
    if (!unit.face) continue;
    Sprite* face = Sprite::createWithFrame(unit.face.get());
    face->setAnchor({0, 0});
    face->setPosition(unit.x, foot_);
    addChild(face);
  }
}

// One below all neighbours of a colour.
void QNLineInfo::addUnderlines() {
  for (size_t first = 0; first < units_.size(); ++first) {
    if (!units_[first].underline) continue;
    size_t last = first;
    // If units 2 to 5 are red and 6 is blue, one sprite spans 2 to 5 and the loop goes on at 6.
    while (last + 1 < units_.size() && units_[last + 1].underline && units_[last + 1].color == units_[first].color)
      ++last;
    Sprite* line = Sprite::create(kUnderline);
    if (!line) return;
    const float length = units_[last].x + units_[last].size.width - units_[first].x;
    line->setAnchor({0, 0});
    line->setPosition(units_[first].x, foot_);
    line->setScaleX(length / line->getContentSize().width);
    line->setColor(units_[first].color);
    addChild(line);
    first = last;
  }
}

// A span that begins the line can't be tapped: only what follows other text is a name in it.
void QNLineInfo::addAndUpdateClickRect() {
  // True while the newest area still grows. A span at the start of the line never opens one, so
  // its later units, having the same id as their neighbour, don't either. The areas take the
  // height of the line, which must be final by now.
  bool open = false;
  for (size_t i = 0; i < units_.size(); ++i) {
    const QNUnitInfo& unit = units_[i];
    if (!unit.clickId) {
      open = false;
      continue;
    }
    const bool begins =
        i > 0 && unit.isClickable() && (!units_[i - 1].isClickable() || units_[i - 1].clickId != unit.clickId);
    if (begins) {
      clickRects_.push_back({{unit.x, 0, unit.size.width, getContentSize().height}, *unit.clickId});
      open = true;
    }
    if (open) clickRects_.back().rect.size.width += unit.size.width + kGap;
  }
}

// --- touch

void QNLineInfo::registerWithTouchDispatcher() { Director::get().getTouchDispatcher().add(this, kPriority, true); }

// "1:NAME" is a player's name; other kinds mean nothing.
std::string QNLineInfo::getNameAt(Vec2 windowPoint) const {
  // An empty result stands for a miss as well as for an id of another kind: "1:Anna" gives "Anna",
  // "2:Anna" gives nothing.
  if (!canBeSeenAt(windowPoint)) return "";
  const Vec2 point = toNode(windowPoint);
  const auto hit =
      std::ranges::find_if(clickRects_, [&](const QNClicIdRect& each) { return each.rect.contains(point); });
  return hit != clickRects_.end() && hit->id.starts_with("1:") ? hit->id.substr(2) : "";
}

// A touch is claimed only if a name and someone to tell are there.
bool QNLineInfo::onTouchBegan(const Touch& touch) { return !getNameAt(touch.location).empty() && findListener(*this); }

// On release, so that a chat can be scrolled by a name.
void QNLineInfo::onTouchEnded(const Touch& touch) {
  // The name is looked up again, so the one under the finger at release counts, and sliding off
  // the names calls the tap off.
  const std::string name = getNameAt(touch.location);
  QNNameListener* listener = findListener(*this);
  if (!name.empty() && listener) listener->onNameTapped(name, touch.location);
}

// --- drawing

// Sharp like a label: as fine as it is shown, once a growing panel has come to rest, and on whole pixels.
void QNLineInfo::draw(Renderer& renderer) {
  if (!texture_ || renderer.isHidden(getContentBox())) return;
  constexpr float kFinest = 3;
  const Transform transform = renderer.getTransform();
  // The lengths of the transformed axes give the scale even when the line is turned.
  const float shown = std::max(std::hypot(transform.a, transform.b), std::hypot(transform.c, transform.d));
  const float wanted = std::clamp(shown, 1.0f, std::min(kFinest, kWidest / std::max(painting_->size.width, 1.0f)));
  // The picture only ever gets finer. The scale must be the same in two draws running, or this
  // must be the first draw, or else an animation would cause a repaint at each step.
  if (wanted > painting_->scale && (shownScale_ == 0 || shownScale_ == shown)) {
    painting_->scale = wanted;
    texture_->unload();
  }
  shownScale_ = shown;

  const Size pixels = painting_->pixels();
  // Taken from the rounded pixels, so the picture isn't squeezed: 33.2 units at scale 1.5 need 50
  // pixels and are drawn 33.33 wide.
  const Size size = pixels * (1 / painting_->scale);
  Vec2 corner;
  if (transform.b == 0 && transform.c == 0 && transform.a != 0 && transform.d != 0) {
    // The shift is divided by the scale because it is applied before the transform: tx = 10.3 with
    // a = 2 gives -0.15, which moves the line to 10 on the screen. A turned line is left where it
    // is.
    corner = {(std::round(transform.tx) - transform.tx) / transform.a,
              (std::round(transform.ty) - transform.ty) / transform.d};
  }
  const Color4 white{255, 255, 255, getOpacity()};
  const Vec2 end = corner + Vec2{size.width, size.height};
  renderer.drawQuad(texture_.get(), {{{corner, {0, 1}, white},
                                      {{end.x, corner.y}, {1, 1}, white},
                                      {{corner.x, end.y}, {0, 0}, white},
                                      {end, {1, 0}, white}}});
}
