/*
 * Turns picture files into RGBA pixels and writes such pixels back as PNG. The size is first read
 * straight from the file's head and checked against a limit; only a file that passes goes to
 * SDL_image, whose result is then converted to four bytes per pixel. Loading and decoding share
 * this path, while measuring stops after the head and so never pays for a decoder. A failure gives
 * an empty image, a zero size or false, and leaves a log line.
 */
#include <SDL_image.h>

#include <algorithm>
#include <memory>
#include <optional>
#include <string_view>

#include "engine/base/Log.h"
#include "engine/draw/Texture.h"
#include "engine/services/Files.h"

namespace engine {
namespace {

constexpr int kMaxSide = 8192;  // more than any phone's texture, and few enough pixels to hold

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

// 64 bits wide, so that an unsigned 32-bit field can't turn negative and slip under the limit: a
// width of 0xffffffff stays 4294967295 and is refused.
struct Dimensions {
  int64_t width = 0;
  int64_t height = 0;
};

// Reads numbers from the head of a picture file; what lies behind the end is 0.
struct Head {
  std::string_view bytes;

  // The size is compared first because substr throws when it starts behind the end.
  bool startsWith(std::string_view magic, size_t at = 0) const {
    return bytes.size() >= at && bytes.substr(at).starts_with(magic);
  }
  // Through unsigned char, since a plain char may be signed and 0xff would then read as -1 and
  // spoil the sums below.
  int64_t byte(size_t at) const { return at < bytes.size() ? static_cast<unsigned char>(bytes[at]) : 0; }
  int64_t big16(size_t at) const { return byte(at) << 8 | byte(at + 1); }
  int64_t big32(size_t at) const { return big16(at) << 16 | big16(at + 2); }
  int64_t little16(size_t at) const { return byte(at + 1) << 8 | byte(at); }
  int64_t little32(size_t at) const { return little16(at + 2) << 16 | little16(at); }
};

// Walks from segment to segment until one describes the frame. Each step moves forward by at least
// one byte, so the loop ends on any input; without a frame the size stays 0 x 0, which checkHead
// reports as damaged.
Dimensions jpegDimensions(const Head& head) {
  size_t at = 2;
  while (at + 9 < head.bytes.size() && head.byte(at) == 0xff) {
    const int64_t marker = head.byte(at + 1);
    // The range c0 to cf holds the frame headers, except for c4, c8 and cc, which have other uses
    // and carry no size.
    const bool isFrame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
    // The height stands before the width. The loop's condition makes sure that the last byte read
    // here, at + 8, exists.
    if (isFrame) return {head.big16(at + 7), head.big16(at + 5)};
    if (marker == 0xff) {
      ++at;  // a fill byte
    } else {
      // The length counts its own two bytes but not the two of the marker: a segment at 2 with
      // length 16 is followed by one at 20.
      at += 2 + static_cast<size_t>(head.big16(at + 2));
    }
  }
  return {};
}

// The three kinds of WebP keep their size in different places. The extended and the lossless kind
// store it less one, so a stored 799 means 800.
Dimensions webpDimensions(const Head& head) {
  if (head.startsWith("VP8X", 12)) {
    return {(head.little32(24) & 0xffffff) + 1, (head.little32(27) & 0xffffff) + 1};
  }
  if (head.startsWith("VP8L", 12)) {
    // Width and height are packed into 14 bits each, the width in the lowest ones.
    const int64_t bits = head.little32(21);
    return {(bits & 0x3fff) + 1, (bits >> 14 & 0x3fff) + 1};
  }
  // The lossy kind stores the size itself; the upper two bits of each number are a scaling hint
  // and are masked off.
  return {head.little16(26) & 0x3fff, head.little16(28) & 0x3fff};
}

// What the file says of its size, before a decoder takes memory for it. Nothing when it is no picture we read.
std::optional<Dimensions> readDimensions(const std::string& bytes) {
  const Head head{bytes};
  if (head.startsWith("\x89PNG\r\n\x1a\n")) return Dimensions{head.big32(16), head.big32(20)};
  if (head.startsWith("\xff\xd8")) return jpegDimensions(head);
  if (head.startsWith("GIF8")) return Dimensions{head.little16(6), head.little16(8)};
  if (head.startsWith("BM")) {
    // A BMP whose rows run from the top has a negative height, so the sign is restored first:
    // 0xfffffe00 is -512 and gives 512. Widening before abs keeps the lowest 32-bit number from
    // overflowing.
    return Dimensions{head.little32(18), std::abs(static_cast<int64_t>(static_cast<int32_t>(head.little32(22))))};
  }
  if (head.startsWith("RIFF") && head.startsWith("WEBP", 8)) return webpDimensions(head);
  return std::nullopt;
}

// Shares the image's memory.
Surface surfaceOver(const Image& image) {
  // The image must outlive the surface, and its pixels must not be resized meanwhile. SDL wants a
  // writable pointer; saving only reads through it, and copyOf passes an image that it may write.
  return {SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(image.pixels.data()), image.width, image.height, 32,
                                             image.width * 4, SDL_PIXELFORMAT_RGBA32),
          SDL_FreeSurface};
}

// In our own form, whatever the file's; written straight into the image, for new memory costs more than the copying.
Image copyOf(SDL_Surface& decoded) {
  Image image{decoded.w, decoded.h, {}};
  if (!image) return {};
  // Must come before surfaceOver, which keeps a pointer to this memory.
  image.pixels.resize(static_cast<size_t>(image.width) * static_cast<size_t>(image.height) * 4);
  const Surface surface = surfaceOver(image);
  // Without this a picture with alpha would be blended onto the empty pixels instead of copied,
  // which would change its half-transparent colours.
  SDL_SetSurfaceBlendMode(&decoded, SDL_BLENDMODE_NONE);
  const bool done = surface && SDL_BlitSurface(&decoded, nullptr, surface.get(), nullptr) == 0;
  return done ? image : Image();
}

std::optional<std::string> readFile(const std::string& file) {
  std::optional<std::string> bytes = files::read(file);
  if (!bytes) logf("picture %s: not found", file.c_str());
  return bytes;
}

// Nothing, and a log line, when the head is not that of a picture which we can hold.
std::optional<Dimensions> checkHead(const std::string& bytes, const std::string& nameForLog) {
  const std::optional<Dimensions> dimensions = readDimensions(bytes);
  if (!dimensions) {
    logf("picture %s: not a picture", nameForLog.c_str());
    return std::nullopt;
  }
  const auto [width, height] = *dimensions;
  if (width < 1 || height < 1) {
    logf("picture %s: damaged (its head is cut off)", nameForLog.c_str());
    return std::nullopt;
  }
  if (width > kMaxSide || height > kMaxSide) {
    logf("picture %s: impossible size of %lld x %lld", nameForLog.c_str(), static_cast<long long>(width),
         static_cast<long long>(height));
    return std::nullopt;
  }
  return dimensions;
}

}  // namespace

Image Image::load(const std::string& file) {
  const std::optional<std::string> bytes = readFile(file);
  return bytes ? decode(*bytes, file) : Image();
}

Size Image::measure(const std::string& file) {
  const std::optional<std::string> bytes = readFile(file);
  const Dimensions size = bytes ? checkHead(*bytes, file).value_or(Dimensions()) : Dimensions();
  return {static_cast<float>(size.width), static_cast<float>(size.height)};
}

Image Image::decode(const std::string& bytes, const std::string& nameForLog) {
  if (!checkHead(bytes, nameForLog)) return {};
  // The stream reads from the string's own memory, so the bytes must stay until decoding is over.
  SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
  // The 1 hands the stream to SDL_image, which closes it on failure too.
  const Surface decoded(IMG_Load_RW(stream, 1), SDL_FreeSurface);
  Image image;
  // The size is checked again because the decoder may find another one than the head told.
  if (decoded && decoded->w <= kMaxSide && decoded->h <= kMaxSide) image = copyOf(*decoded);
  if (!image) logf("picture %s: damaged (%s)", nameForLog.c_str(), SDL_GetError());
  return image;
}

bool Image::savePng(const std::string& path) const {
  if (!*this) {
    logf("picture %s: nothing to save", path.c_str());
    return false;
  }
  const Surface surface = surfaceOver(*this);
  if (surface && IMG_SavePNG(surface.get(), path.c_str()) == 0) return true;
  logf("picture %s: can't be written (%s)", path.c_str(), SDL_GetError());
  return false;
}

}  // namespace engine
