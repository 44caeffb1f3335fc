#include "engine/draw/Text.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <memory>
#include <unordered_map>
#include <utility>

#include "engine/base/Log.h"
#include "engine/services/Files.h"

namespace engine {
namespace text {
namespace {

constexpr int kMaxSide = 8192;  // of a text's picture
constexpr float kMinSize = 1;   // of a font
constexpr float kMaxSize = 500;

// Fonts with Chinese glyphs, as phones and desktops have them; the last one at least has letters.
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

struct Fonts {
  std::unordered_map<std::string, std::string> files;      // the bytes, which open fonts read from
  std::map<std::tuple<std::string, int, int>, Font> open;  // by name, size and outline

  static Fonts& get() {
    static Fonts& fonts = *new Fonts;
    return fonts;
  }

  // Empty when there is none; said once.
  const std::string& bytesOf(const std::string& name) {
    const auto [entry, isNew] = files.try_emplace(name);
    if (isNew) entry->second = name.empty() ? readBuiltIn() : readFile(name);
    return entry->second;
  }

  static std::string readBuiltIn() {
    for (const char* path : kBuiltInFonts) {
      if (auto bytes = files::exists(path) ? files::read(path) : std::nullopt) return std::move(*bytes);
    }
    log("text: no font found on this machine");
    return {};
  }

  static std::string readFile(const std::string& name) {
    auto bytes = files::read(name);
    if (bytes && !bytes->empty()) return std::move(*bytes);
    logf("font %s: not found, the built-in one stands in", name.c_str());
    return {};
  }
};

bool isFontFile(const std::string& font) { return font.ends_with(".ttf"); }

// The name is a file's, or empty for the built-in font.
TTF_Font* openFont(const std::string& name, float size, int outline) {
  Fonts& fonts = Fonts::get();
  // Eighths of a pixel: at 9 dots an inch, 8 points are one pixel.
  const int eighths = static_cast<int>(std::lround(std::clamp(size, kMinSize, kMaxSize) * 8));
  const auto key = std::make_tuple(name, eighths, outline);
  if (const auto known = fonts.open.find(key); known != fonts.open.end()) return known->second.get();

  if (!TTF_WasInit() && TTF_Init() != 0) {
    logf("text: %s", TTF_GetError());
    return nullptr;
  }
  const std::string& bytes = fonts.bytesOf(name);
  TTF_Font* font = nullptr;
  if (!bytes.empty()) {
    font = TTF_OpenFontDPIRW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, eighths, 9, 9);
    if (!font) {
      logf("font %s: damaged (%s), the built-in one stands in", name.c_str(), TTF_GetError());
      fonts.files[name].clear();
    }
  }
  if (!font) return name.empty() ? nullptr : openFont({}, size, outline);
  TTF_SetFontHinting(font, TTF_HINTING_LIGHT_SUBPIXEL);
  if (outline > 0) TTF_SetFontOutline(font, outline);
  fonts.open.emplace(key, Font(font, TTF_CloseFont));
  return font;
}

TTF_Font* openFont(const TextStyle& style, float scale = 1, int outline = 0) {
  return openFont(isFontFile(style.font) ? style.font : std::string(), style.fontSize * scale, outline);
}

// --- characters

constexpr char32_t kUnknown = 0xfffd;

// Reads one character and moves on; damaged bytes count as one unknown character each.
char32_t next(const std::string& text, size_t& at) {
  const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
  const unsigned first = byte(at++);
  if (first < 0x80) return first;
  const int more = first >= 0xf0 && first < 0xf5 ? 3 : first >= 0xe0 ? 2 : first >= 0xc2 ? 1 : 0;
  if (more == 0 || first >= 0xf5) return kUnknown;
  char32_t character = first & (0x3fu >> more);
  for (int i = 0; i < more; ++i) {
    if ((byte(at + static_cast<size_t>(i)) & 0xc0) != 0x80) return kUnknown;
    character = character << 6 | (byte(at + static_cast<size_t>(i)) & 0x3f);
  }
  at += static_cast<size_t>(more);
  return character;
}

void append(std::string& text, char32_t character) {
  const auto add = [&](char32_t byte) { text += static_cast<char>(byte); };
  if (character < 0x80) return add(character);
  if (character < 0x800) {
    add(0xc0 | character >> 6);
  } else if (character < 0x10000) {
    add(0xe0 | character >> 12);
    add(0x80 | (character >> 6 & 0x3f));
  } else {
    add(0xf0 | character >> 18);
    add(0x80 | (character >> 12 & 0x3f));
    add(0x80 | (character >> 6 & 0x3f));
  }
  add(0x80 | (character & 0x3f));
}

std::string encode(std::u32string_view characters) {
  std::string text;
  for (const char32_t character : characters) append(text, character);
  return text;
}

// The text's own lines: "\n", "\r" and both together end one.
std::vector<std::u32string> split(const std::string& text) {
  std::vector<std::u32string> lines(1);
  for (size_t at = 0; at < text.size();) {
    const char32_t character = next(text, at);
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
bool isWide(char32_t character) { return character >= 0x2e80 && character != kUnknown; }

bool isClosing(char32_t character) {
  return std::u32string_view(U"，。、！？；：…—·～％）】》〉」』〕”’,.!?;:%)]}").find(character) !=
         std::u32string_view::npos;
}

bool mayBreakBefore(std::u32string_view line, size_t at) {
  if (isClosing(line[at])) return false;
  return line[at] == ' ' || line[at - 1] == ' ' || isWide(line[at]) || isWide(line[at - 1]);
}

void wrap(TTF_Font* font, std::u32string_view line, int width, std::vector<Line>& lines) {
  const auto add = [&](std::u32string_view part) {
    std::string text = encode(part);
    const int taken = widthOf(font, text);
    lines.push_back({std::move(text), taken});
  };
  while (true) {
    int taken = 0;
    int fitting = 0;
    // No character is narrower than a pixel, so that only so many need to be looked at.
    const std::u32string_view ahead = line.substr(0, static_cast<size_t>(width) + 1);
    TTF_MeasureUTF8(font, encode(ahead).c_str(), width, &taken, &fitting);
    const size_t fit = std::max<size_t>(1, static_cast<size_t>(std::max(fitting, 0)));
    if (fit >= line.size()) return add(line);
    size_t end = fit;
    while (end > 0 && !mayBreakBefore(line, end)) {
      if (--end == 0) break;
    }
    if (end == 0) end = fit;  // one word longer than the line
    std::u32string_view part = line.substr(0, end);
    while (!part.empty() && part.back() == ' ') part.remove_suffix(1);
    add(part);
    line.remove_prefix(end);
    while (!line.empty() && line.front() == ' ') line.remove_prefix(1);
    if (line.empty()) return;
  }
}

// Hinted letters may reach a pixel below what the font says of itself.
int lineHeightOf(TTF_Font* font) {
  int height = 0;
  TTF_SizeUTF8(font, "gjpqy|", nullptr, &height);
  return std::max({height, TTF_FontHeight(font), TTF_FontLineSkip(font)});
}

std::vector<Line> layOut(TTF_Font* font, const TextStyle& style) {
  std::vector<Line> lines;
  const int width = static_cast<int>(style.box.width);
  for (const std::u32string& line : split(style.text)) {
    if (width > 0) {
      wrap(font, line, width, lines);
    } else {
      std::string text = encode(line);
      const int taken = widthOf(font, text);
      lines.push_back({std::move(text), taken});
    }
  }
  return lines;
}

Size sizeOf(TTF_Font* font, const TextStyle& style, const std::vector<Line>& lines) {
  int width = 0;
  for (const Line& line : lines) width = std::max(width, line.width);
  const Size text{static_cast<float>(width), static_cast<float>(lineHeightOf(font) * static_cast<int>(lines.size()))};
  const Size size{style.box.width > 0 ? style.box.width : text.width,
                  style.box.height > 0 ? style.box.height : text.height};
  return {std::min<float>(size.width, kMaxSide), std::min<float>(size.height, kMaxSide)};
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

Mask drawLines(const TextStyle& style, const std::vector<Line>& lines, float lineHeight, Size size, float scale,
               int border, int outline) {
  Mask mask(static_cast<int>(std::lround(size.width * scale)) + 2 * border,
            static_cast<int>(std::lround(size.height * scale)) + 2 * border);
  TTF_Font* font = openFont(style, scale, outline);
  if (!font) return mask;
  // The finer font's lines are not exactly as high: they stand in the middle of their place.
  const float settle = (lineHeight * scale - static_cast<float>(lineHeightOf(font) - 2 * outline)) / 2;
  const float spare = size.height - lineHeight * static_cast<float>(lines.size());
  float top = style.vertical == VAlign::Top ? 0 : style.vertical == VAlign::Bottom ? spare : spare / 2;
  for (const Line& line : lines) {
    if (!line.text.empty() && top < size.height && top + lineHeight > 0) {
      const Surface glyphs(TTF_RenderUTF8_Blended(font, line.text.c_str(), {255, 255, 255, 255}), SDL_FreeSurface);
      if (glyphs) {
        const float room = size.width * scale - static_cast<float>(glyphs->w - 2 * outline);
        const float left = style.horizontal == HAlign::Left ? 0 : style.horizontal == HAlign::Right ? room : room / 2;
        mask.add(*glyphs, static_cast<int>(std::floor(left)) + border - outline,
                 static_cast<int>(std::lround(top * scale + settle)) + border - outline);
      }
    }
    top += lineHeight;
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
  return sizeOf(font, style, layOut(font, style));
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
  const std::vector<Line> lines = layOut(font, style);
  const Size size = sizeOf(font, style, lines);
  const auto lineHeight = static_cast<float>(lineHeightOf(font));
  const int border = static_cast<int>(std::lround(static_cast<float>(margin(style)) * scale));
  const Mask letters = drawLines(style, lines, lineHeight, size, scale, border, 0);
  Image image{letters.width, letters.height, {}};
  if (!image) return {};
  image.pixels.resize(letters.cover.size() * 4);
  if (!style.shadow && !style.stroke) {
    layOver(image, letters, {});
    return image;
  }
  Mask all = letters;
  const int outline = outlineOf(style, scale);
  if (outline > 0) all = drawLines(style, lines, lineHeight, size, scale, border, outline);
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
  return character.empty() || !isClosing(next(std::string(character), at));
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

namespace {

Size withMargin(const TextStyle& style) {
  const Size size = text::measure(style);
  const auto margin = static_cast<float>(2 * text::margin(style));
  return {size.width + margin, size.height + margin};
}

}  // namespace

TextTexture::TextTexture(TextStyle style)
    : Texture(withMargin(style), [this] { return text::draw(style_, scale_); }), style_(std::move(style)) {}

void TextTexture::sharpenTo(float scale) {
  const float longest = std::max({getSize().width, getSize().height, 1.0f});
  const float wanted = std::min({scale, 3.0f, static_cast<float>(text::kMaxSide) / longest});
  if (wanted < scale_ * 1.02f) return;
  scale_ = wanted;
  unload();
}

}  // namespace engine
