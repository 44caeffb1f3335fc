/*
 * Cuts pictures out of textures and keeps them by name. A frame knows its rectangle, whether it is
 * stored turned, and how much was trimmed; `draw` turns that into one quad for the renderer.
 * `frames::load` reads a sheet, checks its entries against the picture and enters their names in a
 * cache shared by the functions below it. A count of removals tells `load` whether the names of a
 * sheet it already knows must be entered again.
 */
#include "engine/draw/SpriteFrame.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Number.h"
#include "engine/base/PropertyList.h"
#include "engine/draw/Renderer.h"

namespace engine {

// With the rectangle's own size as the untrimmed size, the trimmed box is the whole frame.
SpriteFrame* SpriteFrame::create(Texture* texture, Rect rect) { return create(texture, rect, false, {}, rect.size); }

SpriteFrame* SpriteFrame::create(Texture* texture, Rect rect, bool rotated, Vec2 offset, Size untrimmed) {
  if (!texture) return nullptr;
  SpriteFrame* frame = make<SpriteFrame>();
  frame->texture_ = texture;
  frame->rect_ = rect;
  frame->rotated_ = rotated;
  frame->offset_ = offset;
  frame->untrimmed_ = untrimmed;
  return frame;
}

// In untrimmed space with y down, while the offset counts y upwards from the middle. A part of 60
// x 40 in a frame of 100 x 100 with offset (5, 10) starts at x = 20 + 5 = 25 and y = 30 - 10 = 20.
Rect SpriteFrame::getTrimmedBox() const {
  return {(untrimmed_.width - rect_.size.width) / 2 + offset_.x,
          (untrimmed_.height - rect_.size.height) / 2 - offset_.y, rect_.size.width, rect_.size.height};
}

// Stretches `part`, a box in untrimmed space, over `target`. Where `part` reaches beyond the
// trimmed box nothing is drawn, and the rest keeps its place.
void SpriteFrame::draw(Renderer& renderer, const Rect& part, const Rect& target, Color4 color, BlendPair blend,
                       bool flipX, bool flipY) const {
  const Size whole = texture_->getSize();
  const Rect trimmed = getTrimmedBox();
  const float left = std::max(part.minX(), trimmed.minX());
  const float right = std::min(part.maxX(), trimmed.maxX());
  const float top = std::max(part.minY(), trimmed.minY());
  const float bottom = std::min(part.maxY(), trimmed.maxY());
  // Past this point `part` has a width and a height, so the divisions below are sound.
  if (left >= right || top >= bottom || color.a == 0) return;

  const auto corner = [&](float x, float y) {
    // From 0 to 1 across the part, y from the bottom. Flips mirror this place and leave the
    // texture coordinates as they are.
    Vec2 place{(x - part.minX()) / part.size.width, (part.maxY() - y) / part.size.height};
    if (flipX) place.x = 1 - place.x;
    if (flipY) place.y = 1 - place.y;
    // From the trimmed picture's top left. For a turned frame of 30 x 40, (0, 0) becomes pixel
    // (40, 0) from the origin: the top right of the 40 x 30 it takes up in the texture.
    const Vec2 inside{x - trimmed.minX(), y - trimmed.minY()};
    // Packers turn a picture clockwise: its top left corner comes to lie at the top right.
    const Vec2 pixel = rect_.origin + (rotated_ ? Vec2{rect_.size.height - inside.y, inside.x} : inside);
    return Vertex{{target.minX() + place.x * target.size.width, target.minY() + place.y * target.size.height},
                  {pixel.x / whole.width, pixel.y / whole.height},
                  color};
  };
  renderer.drawQuad(texture_.get(),
                    {corner(left, bottom), corner(right, bottom), corner(left, top), corner(right, top)}, blend);
}

namespace frames {
namespace {

// Holds its frames even when their names are removed, so `load` can enter them again without
// reading the file.
struct Sheet {
  std::vector<std::pair<std::string, Ptr<SpriteFrame>>> frames;
  unsigned removals = 0;  // as many as there had been when all its names were known
};

struct Cache {
  std::unordered_map<std::string, Ptr<SpriteFrame>> byName;
  std::unordered_map<std::string, Sheet> sheets;
  unsigned removals = 0;  // of names
};

Cache& cache() {
  // Never destroyed, so it can still be used while static objects are torn down at exit.
  static Cache& instance = *new Cache;
  return instance;
}

// Reads up to four numbers out of texts like "{{2,2},{30,40}}"; what is missing stays 0.
struct Numbers {
  float at[4] = {};
  explicit Numbers(std::string_view text) {
    for (float& number : at) {
      // With no digit left the search answers `npos`, which is cut to the length and empties the
      // text.
      text.remove_prefix(std::min(text.find_first_of("0123456789-."), text.size()));
      const std::optional<double> found = takeNumber(text);
      // A number too large for a float ends the reading; it and those after it stay 0.
      if (!found || std::abs(*found) > std::numeric_limits<float>::max()) return;
      number = static_cast<float>(*found);
    }
  }
};

// One frame of a sheet in format 1 or 2 ("frame", "sourceSize") or 3 ("textureRect", "spriteSourceSize").
SpriteFrame* readFrame(const Value& entry, Texture* texture) {
  const bool isThird = static_cast<bool>(entry["textureRect"]);
  const Numbers box(entry[isThird ? "textureRect" : "frame"].text());
  const Numbers offset(entry[isThird ? "spriteOffset" : "offset"].text());
  const Numbers source(entry[isThird ? "spriteSourceSize" : "sourceSize"].text());
  const bool rotated = entry[isThird ? "textureRotated" : "rotated"].toBool();
  const Rect rect(box.at[0], box.at[1], box.at[2], box.at[3]);
  // The rectangle has the picture's upright size, so a turned one takes up width and height
  // exchanged: 30 x 40 at (2, 2) reaches to (42, 32).
  const Size taken = rotated ? Size{rect.size.height, rect.size.width} : rect.size;
  const Size whole = texture->getSize();
  // Numbers that were missing are 0 and fail here by their size.
  const bool fits = rect.minX() >= 0 && rect.minY() >= 0 && taken.width > 0 && taken.height > 0 &&
                    rect.minX() + taken.width <= whole.width && rect.minY() + taken.height <= whole.height;
  if (!fits) return nullptr;
  const bool hasSource = source.at[0] > 0 && source.at[1] > 0;
  return SpriteFrame::create(texture, rect, rotated, {offset.at[0], offset.at[1]},
                             hasSource ? Size{source.at[0], source.at[1]} : rect.size);
}

// The picture stands beside its sheet.
std::string pictureOf(const std::string& sheet, const Value& metadata) {
  std::string name = metadata["realTextureFileName"].text();
  if (name.empty()) name = metadata["textureFileName"].text();
  // Without a name in the metadata, "ui/menu.plist" leads to "ui/menu.png".
  if (name.empty()) return sheet.substr(0, sheet.rfind('.')) + ".png";
  const size_t slash = sheet.rfind('/');
  return slash == std::string::npos ? name : sheet.substr(0, slash + 1) + name;
}

// A name that is taken stays with its frame.
void addNamesOf(Sheet& sheet) {
  for (const auto& [name, frame] : sheet.frames) cache().byName.try_emplace(name, frame);
  sheet.removals = cache().removals;
}

}  // namespace

bool load(const std::string& sheet) {
  if (const auto known = cache().sheets.find(sheet); known != cache().sheets.end()) {
    // Some name has been removed since this sheet's were entered, perhaps one of its own. Those
    // still present are left alone.
    if (known->second.removals != cache().removals) addNamesOf(known->second);
    return true;
  }
  const Value list = readPropertyList(sheet);
  if (!list) return false;
  if (!list["frames"].isDictionary()) {
    logf("sheet %s: has no frames", sheet.c_str());
    return false;
  }
  Texture* texture = textures::get(pictureOf(sheet, list["metadata"]));
  if (!texture) {
    logf("sheet %s: has no picture", sheet.c_str());
    return false;
  }
  // Entered once list and picture are there, so a load that failed before this can be tried again.
  Sheet& read = cache().sheets[sheet];
  int broken = 0;
  for (const auto& [name, entry] : list["frames"].dictionary()) {
    const Ptr<SpriteFrame> frame = readFrame(entry, texture);
    if (!frame) {
      ++broken;
      continue;
    }
    read.frames.emplace_back(name, frame);
    // Aliases share the frame itself, not a copy.
    for (const Value& alias : entry["aliases"].list()) read.frames.emplace_back(alias.text(), frame);
  }
  addNamesOf(read);
  if (broken) logf("sheet %s: %d frames lie outside its picture and are left out", sheet.c_str(), broken);
  return true;
}

SpriteFrame* find(const std::string& name) {
  const auto found = cache().byName.find(name);
  return found == cache().byName.end() ? nullptr : found->second.get();
}

void add(const std::string& name, SpriteFrame* frame) {
  // Replaces a frame of the same name, unlike `load`.
  if (frame) cache().byName[name] = frame;
}

void remove(const std::string& name) {
  // Counts only when a name went, or `load` would enter names again for nothing.
  if (cache().byName.erase(name) > 0) ++cache().removals;
}

void removeSheet(const std::string& sheet) {
  const auto found = cache().sheets.find(sheet);
  if (found == cache().sheets.end()) return;
  for (const auto& [name, frame] : found->second.frames) {
    const auto entry = cache().byName.find(name);
    // The name may belong to another sheet's frame or to one given to `add`; then it stays.
    if (entry != cache().byName.end() && entry->second == frame) cache().byName.erase(entry);
  }
  cache().sheets.erase(found);
  // Lets another loaded sheet with one of these names claim it at its next `load`.
  ++cache().removals;
}

void removeUnused() { textures::unloadUnseen(); }

// The count can stay as it is: no sheet is left to compare with it.
void clear() {
  cache().byName.clear();
  cache().sheets.clear();
}

}  // namespace frames
}  // namespace engine
