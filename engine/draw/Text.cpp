#include "engine/draw/Text.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <list>
#include <memory>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/services/Files.h"

namespace engine {
namespace text {
namespace {

// Texts come from other players, too: what goes beyond these is left out.
constexpr int kMaxSide = 8192;            // of a text's picture
constexpr float kMostPixels = 2'000'000;  // in it
constexpr size_t kMostCharacters = 10'000;
constexpr float kMinSize = 1;  // of a font
constexpr float kMaxSize = 500;
constexpr unsigned kDots = 9;          // an inch, so that sizes are in eighths of a pixel: 8 points are one
constexpr long kMostFaces = 16;        // of a collection that are looked at
constexpr size_t kMostOpenFonts = 32;  // more than any screen shows; each takes half a megabyte

// Fonts with Chinese glyphs, as most phones and desktops have them; the last one at least has letters.
constexpr const char* kBuiltInFonts[] = {
    "/system/fonts/NotoSansCJK-Regular.ttc",
    "/system/fonts/NotoSansSC-Regular.otf",
    "/system/fonts/DroidSansFallback.ttf",
    "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc",
    "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf",
    "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
    "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
};

using Font = std::unique_ptr<TTF_Font, decltype(&TTF_CloseFont)>;
using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

struct FontFile {
  std::string bytes;       // which open fonts read from
  long face = 0;           // in a collection
  bool isDamaged = false;  // no further size is opened
};

Font openFace(const std::string& bytes, long face, int eighths) {
  SDL_RWops* file = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
  return {TTF_OpenFontIndexDPIRW(file, 1, eighths, face, kDots, kDots), TTF_CloseFont};
}

// A collection shows the same characters as each country writes them, and Japan often comes first.
long findChineseFace(const std::string& bytes) {
  if (!bytes.starts_with("ttcf")) return 0;
  for (long face = 0; face < kMostFaces; ++face) {
    const Font font = openFace(bytes, face, 8);
    if (!font) break;
    const char* name = TTF_FontFaceFamilyName(font.get());
    if (name && std::string_view(name).ends_with(" SC")) return face;
  }
  return 0;
}

struct Fonts {
  using Key = std::tuple<int, int, std::string>;  // size, outline and name

  std::unordered_map<std::string, FontFile> files;
  std::list<std::pair<Key, Font>> open;  // the one used last comes first

  static Fonts& get() {
    static Fonts& fonts = *new Fonts;
    return fonts;
  }

  TTF_Font* find(const Key& key) {
    const auto known = std::ranges::find(open, key, &std::pair<Key, Font>::first);
    if (known == open.end()) return nullptr;
    open.splice(open.begin(), open, known);
    return known->second.get();
  }

  // Once enough are open, the one of that name that has rested longest gets the new size: far quicker than to open
  // one. Null when there is none.
  TTF_Font* reuse(const Key& key) {
    const auto& [eighths, outline, name] = key;
    const auto rested =
        std::find_if(open.rbegin(), open.rend(), [&](const auto& each) { return std::get<2>(each.first) == name; });
    if (open.size() < kMostOpenFonts || rested == open.rend()) return nullptr;
    if (TTF_SetFontSizeDPI(rested->second.get(), eighths, kDots, kDots) != 0) return nullptr;
    TTF_SetFontOutline(rested->second.get(), outline);
    rested->first = key;
    return find(key);
  }

  TTF_Font* add(Key key, Font font) {
    open.emplace_front(std::move(key), std::move(font));
    if (open.size() > kMostOpenFonts) open.pop_back();
    return open.front().second.get();
  }

  // Empty when there is none; said once.
  FontFile& fileOf(const std::string& name) {
    const auto [entry, isNew] = files.try_emplace(name);
    FontFile& file = entry->second;
    if (isNew) {
      file.bytes = name.empty() ? readBuiltIn() : readFile(name);
      file.face = findChineseFace(file.bytes);
    }
    return file;
  }

  static std::string readBuiltIn() {
    for (const char* path : kBuiltInFonts) {
      if (std::string bytes = readSystemFile(path); !bytes.empty()) return bytes;
    }
    // Some makers of phones bring their own instead.
    std::string bytes = readSystemFile(findChineseFont({"/system/fonts", "/product/fonts"}));
    if (bytes.empty()) log("text: no font found on this machine");
    return bytes;
  }

  // The machine's own file, no resource.
  static std::string readSystemFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file) return {};
    std::string bytes(static_cast<size_t>(file.tellg()), '\0');
    if (!file.seekg(0).read(bytes.data(), std::ssize(bytes))) return {};
    return bytes;
  }

  static std::string readFile(const std::string& name) {
    auto bytes = files::read(name);
    if (bytes && !bytes->empty()) return std::move(*bytes);
    logf("font %s: not found, the built-in one stands in", name.c_str());
    return {};
  }
};

bool isFontFile(const std::string& font) { return font.ends_with(".ttf"); }

// The name is a file's, or empty for the built-in font. It stays open until some dozen others were asked for.
TTF_Font* openFont(const std::string& name, float size, int outline) {
  Fonts& fonts = Fonts::get();
  const int eighths = static_cast<int>(std::lround(std::clamp(size, kMinSize, kMaxSize) * 8));
  const Fonts::Key key{eighths, outline, name};
  if (TTF_Font* known = fonts.find(key)) return known;
  if (TTF_Font* other = fonts.reuse(key)) return other;

  if (!TTF_WasInit() && TTF_Init() != 0) {
    logf("text: %s", TTF_GetError());
    return nullptr;
  }
  FontFile& file = fonts.fileOf(name);
  Font font(nullptr, TTF_CloseFont);
  if (!file.bytes.empty() && !file.isDamaged) {
    font = openFace(file.bytes, file.face, eighths);
    if (!font) {
      logf("font %s: damaged (%s), the built-in one stands in", name.c_str(), TTF_GetError());
      file.isDamaged = true;
    }
  }
  if (!font) return name.empty() ? nullptr : openFont({}, size, outline);
  TTF_SetFontHinting(font.get(), TTF_HINTING_LIGHT_SUBPIXEL);
  if (outline > 0) TTF_SetFontOutline(font.get(), outline);
  return fonts.add(key, std::move(font));
}

TTF_Font* openFont(const TextStyle& style, float scale = 1, int outline = 0) {
  return openFont(isFontFile(style.font) ? style.font : std::string(), style.fontSize * scale, outline);
}

// --- characters

std::string encode(std::u32string_view characters) {
  std::string text;
  for (const char32_t character : characters) utf8::append(text, character);
  return text;
}

// The text's own lines: "\n", "\r" and both together end one.
std::vector<std::u32string> split(const std::string& text) {
  std::vector<std::u32string> lines(1);
  for (size_t at = 0, count = 0; at < text.size() && count < kMostCharacters; ++count) {
    const char32_t character = utf8::next(text, at);
    if (character == '\r' && at < text.size() && text[at] == '\n') continue;
    if (character == '\n' || character == '\r') {
      lines.emplace_back();
    } else if (character == '\t') {
      lines.back() += U"    ";
    } else if (character >= ' ' && character != 0x7f && character != 0xfeff) {
      lines.back() += character;
    }
  }
  return lines;
}

// --- lines

struct Line {
  std::string text;
  int width = 0;
};

int widthOf(TTF_Font* font, const std::string& text) {
  int width = 0;
  if (!text.empty()) TTF_SizeUTF8(font, text.c_str(), &width, nullptr);
  return width;
}

// Chinese, Japanese and Korean characters and their signs.
bool isWide(char32_t character) { return character >= 0x2e80 && character != utf8::kUnknown; }

bool isClosing(char32_t character) {
  return std::u32string_view(U"，。、！？；：…—·～％）】》〉」』〕”’,.!?;:%)]}").find(character) !=
         std::u32string_view::npos;
}

bool mayBreakBefore(std::u32string_view line, size_t at) {
  if (isClosing(line[at])) return false;
  return line[at] == ' ' || line[at - 1] == ' ' || isWide(line[at]) || isWide(line[at - 1]);
}

Line makeLine(TTF_Font* font, std::u32string_view characters) {
  std::string text = encode(characters);
  const int width = widthOf(font, text);
  return {std::move(text), width};
}

// How many characters from the start fit into the width; one at least.
size_t countFitting(TTF_Font* font, std::u32string_view line, int width) {
  int taken = 0;
  int fitting = 0;
  // No character is narrower than a pixel, so that only so many need to be looked at.
  TTF_MeasureUTF8(font, encode(line.substr(0, static_cast<size_t>(width) + 1)).c_str(), width, &taken, &fitting);
  return static_cast<size_t>(std::max(fitting, 1));
}

Line cutToWidest(TTF_Font* font, std::u32string_view characters) {
  const Line whole = makeLine(font, characters);
  if (whole.width <= kMaxSide) return whole;
  return makeLine(font, characters.substr(0, countFitting(font, characters, kMaxSide)));
}

bool isOfNumber(char32_t character) {
  return std::u32string_view(U"0123456789.,").find(character) != std::u32string_view::npos;
}

// Answers whether all numbers stayed whole: half of one reads like another.
bool wrap(TTF_Font* font, std::u32string_view line, int width, size_t mostLines, std::vector<Line>& lines) {
  const auto add = [&](std::u32string_view part) { lines.push_back(makeLine(font, part)); };
  bool whole = true;
  while (lines.size() < mostLines) {
    const size_t fit = countFitting(font, line, width);
    if (fit >= line.size()) {
      add(line);
      break;
    }
    size_t end = fit;
    while (end > 0 && !mayBreakBefore(line, end)) {
      if (--end == 0) break;
    }
    if (end == 0) {  // one word longer than the line
      end = fit;
      whole = whole && !(isOfNumber(line[end - 1]) && isOfNumber(line[end]));
    }
    std::u32string_view part = line.substr(0, end);
    while (!part.empty() && part.back() == ' ') part.remove_suffix(1);
    add(part);
    line.remove_prefix(end);
    while (!line.empty() && line.front() == ' ') line.remove_prefix(1);
    if (line.empty()) break;
  }
  return whole;
}

// Hinted letters may reach a pixel below what the font says of itself.
int lineHeightOf(TTF_Font* font) {
  int height = 0;
  TTF_SizeUTF8(font, "gjpqy|", nullptr, &height);
  return std::max({height, TTF_FontHeight(font), TTF_FontLineSkip(font)});
}

// A text broken into lines, in its box.
struct Block {
  std::vector<Line> lines;
  float lineHeight = 0;
  float top = 0;  // of the first line
  Size size;
  Rect drawn;  // the part that gets a picture, from the top left
  bool isCut = false;
  bool fits = true;  // with all lines and whole numbers, into a box of that height
};

float alignedAt(HAlign align, float room) {
  return align == HAlign::Left ? 0 : align == HAlign::Right ? room : room / 2;
}
float alignedAt(VAlign align, float room) {
  return align == VAlign::Top ? 0 : align == VAlign::Bottom ? room : room / 2;
}

// The whole points that a stretch covers between 0 and `end`: the first, and how many.
std::pair<float, float> cover(float from, float to, float end) {
  const float first = std::clamp(std::floor(from), 0.0f, end);
  return {first, std::clamp(std::ceil(to), first, end) - first};
}

// Only where the letters are, however large the box is. Finer letters may be a little wider than these.
void findDrawnPart(Block& block, Size letters, HAlign horizontal) {
  const float slack = block.lineHeight / 2;
  const float left = alignedAt(horizontal, block.size.width - letters.width);
  const auto [x, width] = cover(left - slack, left + letters.width + slack, block.size.width);
  const auto [y, height] = cover(block.top - slack, block.top + letters.height + slack, block.size.height);
  block.isCut = width * height > kMostPixels;
  block.drawn = {x, y, width, block.isCut ? std::floor(kMostPixels / width) : height};
}

Block layOut(TTF_Font* font, const TextStyle& style) {
  const auto bounded = [](float side) { return std::min<float>(kMaxSide, side); };
  const int lineHeight = std::max(lineHeightOf(font), 1);
  const auto mostLines = static_cast<size_t>(kMaxSide / lineHeight + 1);
  const int boxWidth = style.box.width > 0 ? static_cast<int>(bounded(style.box.width)) : 0;

  Block block;
  for (const std::u32string& line : split(style.text)) {
    if (block.lines.size() >= mostLines) break;
    if (boxWidth > 0) {
      block.fits = wrap(font, line, boxWidth, mostLines, block.lines) && block.fits;
    } else {
      block.lines.push_back(cutToWidest(font, line));
    }
  }
  block.lineHeight = static_cast<float>(lineHeight);
  const Size letters{static_cast<float>(std::ranges::max(block.lines, {}, &Line::width).width),
                     block.lineHeight * static_cast<float>(block.lines.size())};
  block.size = {bounded(style.box.width > 0 ? style.box.width : letters.width),
                bounded(style.box.height > 0 ? style.box.height : letters.height)};
  block.top = alignedAt(style.vertical, block.size.height - letters.height);
  // Nothing is lost of the empty lines that a text from a table may end with.
  size_t filled = block.lines.size();
  while (style.vertical == VAlign::Top && filled > 1 && block.lines[filled - 1].text.empty()) --filled;
  block.fits = block.fits && (filled == 1 || block.lineHeight * static_cast<float>(filled) <= block.size.height);
  findDrawnPart(block, letters, style.horizontal);
  return block;
}

// --- pictures

// How much each pixel is covered.
struct Mask {
  int width = 0;
  int height = 0;
  std::vector<uint8_t> cover;

  Mask(int w, int h) : width(w), height(h), cover(static_cast<size_t>(w) * static_cast<size_t>(h)) {}
  uint8_t at(int x, int y) const {
    return x < 0 || y < 0 || x >= width || y >= height ? uint8_t{0} : cover[index(x, y)];
  }
  size_t index(int x, int y) const {
    return static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x);
  }

  void add(const SDL_Surface& glyphs, int left, int top) {
    for (int y = std::max(0, -top); y < glyphs.h && top + y < height; ++y) {
      const auto* row = reinterpret_cast<const uint32_t*>(static_cast<const uint8_t*>(glyphs.pixels) +
                                                          static_cast<ptrdiff_t>(y) * glyphs.pitch);
      for (int x = std::max(0, -left); x < glyphs.w && left + x < width; ++x) {
        uint8_t& pixel = cover[index(left + x, top + y)];
        pixel = std::max(pixel, static_cast<uint8_t>(row[x] >> 24));
      }
    }
  }

  // One step of a soft blur: each pixel takes half of its neighbours on one axis.
  void blur(int dx, int dy) {
    Mask before = *this;
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        cover[index(x, y)] =
            static_cast<uint8_t>((before.at(x - dx, y - dy) + 2 * before.at(x, y) + before.at(x + dx, y + dy) + 2) / 4);
      }
    }
  }
};

Mask drawLines(const TextStyle& style, const Block& block, float scale, int border, int outline) {
  const auto pixels = [scale](float points) { return static_cast<int>(std::lround(points * scale)); };
  const Rect& drawn = block.drawn;
  Mask mask(pixels(drawn.size.width) + 2 * border, pixels(drawn.size.height) + 2 * border);
  TTF_Font* font = openFont(style, scale, outline);
  if (!font) return mask;
  // The finer font's lines are not exactly as high: they stand in the middle of their place.
  const float settle = (block.lineHeight * scale - static_cast<float>(lineHeightOf(font) - 2 * outline)) / 2;
  float top = block.top;
  for (const Line& line : block.lines) {
    if (!line.text.empty() && top < drawn.maxY() && top + block.lineHeight > drawn.minY()) {
      const Surface glyphs(TTF_RenderUTF8_Blended(font, line.text.c_str(), {255, 255, 255, 255}), SDL_FreeSurface);
      if (glyphs) {
        const float room = block.size.width * scale - static_cast<float>(glyphs->w - 2 * outline);
        mask.add(
            *glyphs,
            static_cast<int>(std::floor(alignedAt(style.horizontal, room))) - pixels(drawn.minX()) + border - outline,
            static_cast<int>(std::lround(top * scale + settle)) - pixels(drawn.minY()) + border - outline);
      }
    }
    top += block.lineHeight;
  }
  return mask;
}

void layOver(Image& image, const Mask& mask, Color3 color, unsigned opacity = 255, int dx = 0, int dy = 0) {
  for (int y = 0; y < image.height; ++y) {
    for (int x = 0; x < image.width; ++x) {
      text::layOver(&image.pixels[mask.index(x, y) * 4], color, mask.at(x - dx, y - dy) * opacity / 255);
    }
  }
}

int outlineOf(const TextStyle& style, float scale) {
  if (!style.stroke || style.stroke->width <= 0) return 0;
  return std::clamp(static_cast<int>(std::lround(style.stroke->width * scale)), 1, 64);
}

}  // namespace

Size measure(const TextStyle& style) {
  TTF_Font* font = openFont(style);
  if (!font || style.text.empty()) return style.box;
  return layOut(font, style).size;
}

Extent extentOf(const TextStyle& style) {
  TTF_Font* font = openFont(style);
  if (!font) return {style.box, {}};
  const Block block = layOut(font, style);
  if (block.isCut) logf("text: %zu bytes take too much room, the end is left out", style.text.size());
  const auto around = static_cast<float>(margin(style));
  const Rect& drawn = block.drawn;
  return {block.size,
          {drawn.origin - Vec2{around, around}, {drawn.size.width + 2 * around, drawn.size.height + 2 * around}}};
}

// The sizes are tried with the font at hand, in boxes that are so much larger: each other font would first read all the
// characters again. Only the one that seems right has to prove it.
float fittingSize(const TextStyle& style) {
  const auto fits = [](TTF_Font* font, const TextStyle& tried) { return !font || layOut(font, tried).fits; };
  TTF_Font* font = openFont(style);
  if (fits(font, style)) return style.fontSize;
  TextStyle smaller = style;
  while (smaller.fontSize - 1 >= style.fontSize / 2) {
    --smaller.fontSize;
    TextStyle inLargerBox = style;
    inLargerBox.box = style.box * (style.fontSize / smaller.fontSize);
    if (fits(font, inLargerBox) && fits(openFont(smaller), smaller)) break;
  }
  return smaller.fontSize;
}

int margin(const TextStyle& style) {
  float margin = static_cast<float>(outlineOf(style, 1));
  if (style.shadow) {
    margin += std::max(std::abs(style.shadow->offset.x), std::abs(style.shadow->offset.y)) + style.shadow->blur;
  }
  return static_cast<int>(std::ceil(std::min(margin, 256.0f)));
}

Image draw(const TextStyle& style, float scale) {
  TTF_Font* font = openFont(style);
  if (!font) return {};
  const Block block = layOut(font, style);
  const int border = static_cast<int>(std::lround(static_cast<float>(margin(style)) * scale));
  const Mask letters = drawLines(style, block, scale, border, 0);
  Image image{letters.width, letters.height, {}};
  if (!image) return {};
  image.pixels.resize(letters.cover.size() * 4);
  if (!style.shadow && !style.stroke) {
    layOver(image, letters, {});
    return image;
  }
  Mask all = letters;
  const int outline = outlineOf(style, scale);
  if (outline > 0) all = drawLines(style, block, scale, border, outline);
  if (style.shadow) {
    Mask soft = all;
    for (int i = static_cast<int>(std::lround(std::min(style.shadow->blur, 16.0f) * scale)); i > 0; --i) {
      soft.blur(1, 0);
      soft.blur(0, 1);
    }
    layOver(image, soft, style.shadow->color, style.shadow->opacity,
            static_cast<int>(std::lround(style.shadow->offset.x * scale)),
            static_cast<int>(std::lround(-style.shadow->offset.y * scale)));
  }
  if (outline > 0) layOver(image, all, style.stroke->color);
  layOver(image, letters, style.color);
  return image;
}

bool mayBeginLine(std::string_view character) {
  size_t at = 0;
  return character.empty() || !isClosing(utf8::next(character, at));
}

std::string findChineseFont(const std::vector<std::string>& folders) {
  std::vector<std::tuple<bool, uintmax_t, std::string>> files;  // without serifs, size and path
  std::error_code error;
  for (const std::string& folder : folders) {
    for (std::filesystem::directory_iterator file(folder, error), end; file != end; file.increment(error)) {
      const std::string name = file->path().filename();
      files.emplace_back(name.find("Serif") == std::string::npos, file->file_size(error), file->path());
    }
  }
  std::ranges::sort(files, std::greater());
  for (const auto& [isPlain, size, path] : files) {
    const Font font(TTF_OpenFont(path.c_str(), 16), TTF_CloseFont);
    if (font && TTF_GlyphIsProvided32(font.get(), U'中') && TTF_GlyphIsProvided32(font.get(), U'直')) return path;
  }
  return {};
}

void clearFonts() {
  Fonts::get().open.clear();
  Fonts::get().files.clear();
}

void layOver(uint8_t* pixel, Color3 color, unsigned alpha) {
  if (alpha == 0) return;
  const unsigned below = pixel[3] * (255 - alpha) / 255;
  const unsigned total = alpha + below;
  const auto mix = [&](uint8_t top, uint8_t bottom) {
    return static_cast<uint8_t>((top * alpha + bottom * below + total / 2) / total);
  };
  pixel[0] = mix(color.r, pixel[0]);
  pixel[1] = mix(color.g, pixel[1]);
  pixel[2] = mix(color.b, pixel[2]);
  pixel[3] = static_cast<uint8_t>(total);
}

}  // namespace text

std::string TextStyle::key() const {
  char look[256];
  std::snprintf(look, sizeof(look), "%g|%g|%g|%d|%d|", fontSize, box.width, box.height, static_cast<int>(horizontal),
                static_cast<int>(vertical));
  std::string key = look;
  if (shadow) {
    std::snprintf(look, sizeof(look), "s%g,%g,%d,%g,%d,%d,%d|", shadow->offset.x, shadow->offset.y, shadow->opacity,
                  shadow->blur, shadow->color.r, shadow->color.g, shadow->color.b);
    key += look;
  }
  if (stroke) {
    std::snprintf(look, sizeof(look), "k%g,%d,%d,%d|", stroke->width, stroke->color.r, stroke->color.g,
                  stroke->color.b);
    key += look;
  }
  if (shadow || stroke) {
    std::snprintf(look, sizeof(look), "c%d,%d,%d|", color.r, color.g, color.b);
    key += look;
  }
  return key + font + "|" + text;
}

TextTexture::TextTexture(TextStyle style, Size size)
    : Texture(size, [this] { return text::draw(style_, scale_); }), style_(std::move(style)) {}

void TextTexture::sharpenTo(float scale) {
  const float longest = std::max({getSize().width, getSize().height, 1.0f});
  const float area = std::max(getSize().width * getSize().height, 1.0f);
  const float wanted =
      std::min({scale, 3.0f, static_cast<float>(text::kMaxSide) / longest, std::sqrt(text::kMostPixels / area)});
  if (wanted < scale_ * 1.02f) return;
  scale_ = wanted;
  unload();
}

}  // namespace engine
