/*
 * Keeps pictures as OpenGL textures that come and go while their Texture objects stay. A texture
 * holds a function that yields its pixels, and `getHandle` uploads them on demand, so a freed or
 * lost picture returns the next time it is drawn. The cache hands out one texture per file, filed
 * under the name asked for and under the full path. One shared byte total covers pixels read for
 * the card and pixels on it, and each upload ends by unloading cached textures that have rested
 * longest when that total exceeds the room.
 */
#include "engine/draw/Texture.h"

#include <GLES2/gl2.h>
#include <SDL_cpuinfo.h>

#include <algorithm>
#include <atomic>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/platform/Application.h"
#include "engine/services/Files.h"

namespace engine {
namespace {

Size sizeOf(const Image& image) { return {static_cast<float>(image.width), static_cast<float>(image.height)}; }

// The card blends and smooths premultiplied colours: no dark or bright fringes around soft edges.
void premultiply(std::vector<uint8_t>& pixels) {
  // The 127 makes the division round to the nearest value: 200 at opacity 128 gives 25727 / 255 =
  // 100. Opaque pixels would come out unchanged and are skipped.
  for (size_t i = 0; i + 3 < pixels.size(); i += 4) {
    const unsigned alpha = pixels[i + 3];
    if (alpha == 255) continue;
    for (size_t c = i; c < i + 3; ++c) pixels[c] = static_cast<uint8_t>((pixels[c] * alpha + 127) / 255);
  }
}

// Half as wide and high, each pixel the middle of four.
Image halved(const Image& image) {
  // Sides don't drop below 1, so a 1 × 8 strip becomes 1 × 4. Of an odd side above 1 the last line
  // is left out: 5 columns give 2, made of columns 0 to 3.
  Image half{std::max(1, image.width / 2), std::max(1, image.height / 2), {}};
  half.pixels.reserve(static_cast<size_t>(half.width) * static_cast<size_t>(half.height) * 4);
  const auto part = [&](int x, int y, int c) {
    // Clamping matters for a side of 1, where x + 1 would lie outside: the one column then counts
    // twice.
    const auto column = static_cast<size_t>(std::min(x, image.width - 1));
    const auto row = static_cast<size_t>(std::min(y, image.height - 1));
    return image.pixels[(row * static_cast<size_t>(image.width) + column) * 4 + static_cast<size_t>(c)];
  };
  for (int y = 0; y < half.height * 2; y += 2) {
    for (int x = 0; x < half.width * 2; x += 2) {
      for (int c = 0; c < 4; ++c) {
        const int sum = part(x, y, c) + part(x + 1, y, c) + part(x, y + 1, c) + part(x + 1, y + 1, c);
        half.pixels.push_back(static_cast<uint8_t>((sum + 2) / 4));
      }
    }
  }
  return half;
}

std::atomic<size_t> bytesTaken{0};  // by the pictures, on the card or read for it
size_t roomSet = 0;

size_t getRoom() {
  constexpr int kMost = 400;  // megabytes
  // SDL reports megabytes, and the shift by 20 makes bytes of them: 2048 MB of memory give a room
  // of 256 MB, 8192 MB stop at 400.
  return roomSet > 0 ? roomSet : static_cast<size_t>(std::min(SDL_GetSystemRAM() / 8, kMost)) << 20;
}

}  // namespace

Texture* Texture::create(const Image& image) {
  if (!image) return nullptr;
  // The function owns a copy for as long as it exists, so the caller's image may go and the pixels
  // can still be uploaded again. `bytesTaken` doesn't include this copy.
  return create(sizeOf(image), [copy = Image(image)] { return copy; });
}

Texture* Texture::create(Size size, std::function<Image()> source) {
  auto* texture = new Texture(size, std::move(source));
  texture->autorelease();
  return texture;
}

Texture::~Texture() { freePixels(); }

void Texture::freePixels() {
  if (handle_) Renderer::get().discardTexture(handle_, context_);
  handle_ = 0;
  pixels_ = {};
  countBytes(0);
}

// An unsigned difference below zero wraps around, and the addition wraps it back: going from 1000
// to 400 bytes lowers the total by 600. Setting `bytes_` directly would make the total drift.
void Texture::countBytes(size_t bytes) { bytesTaken += bytes - std::exchange(bytes_, bytes); }

void Texture::setSmooth(bool smooth) {
  smooth_ = smooth;
  // Only noted here; `getHandle` sets the filter, when a context and a handle exist.
  smoothIsSet_ = false;
}

void Texture::unload() {
  if (isTarget_) return;
  freePixels();
  failed_ = false;
}

uint32_t Texture::getHandle() {
  if (!window::isOpen()) return 0;
  // A handle from an earlier context names nothing in the present one, so it counts as missing.
  if (!handle_ || context_ != Renderer::get().getContext()) upload();
  if (handle_ && !smoothIsSet_) {
    const GLint filter = smooth_ ? GL_LINEAR : GL_NEAREST;
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    smoothIsSet_ = true;
  }
  return handle_;
}

void Texture::upload() {
  const uint32_t context = Renderer::get().getContext();
  // A failure holds for one context: a new one, or `unload`, lets the source be asked again.
  if (failed_ && context_ == context) return;
  context_ = context;
  // Not discarded: `getHandle` comes here either without a handle or with one whose context is
  // gone.
  handle_ = 0;
  countBytes(0);
  // Pixels that `load` has read already are used first. Moving them out leaves `pixels_` empty, so
  // the next upload asks the source.
  Image image = pixels_ ? std::exchange(pixels_, {}) : source_();
  failed_ = !image;  // logged by the source; not asked again each frame
  if (failed_) return;
  premultiply(image.pixels);
  GLint largest = 0;
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
  while (largest > 0 && std::max(image.width, image.height) > largest) image = halved(image);  // coarse, but whole
  // `size_` stays as it was: `getSize` still reports the full size of a picture that was halved to
  // fit the card.
  uploadedSize_ = sizeOf(image);
  glGenTextures(1, &handle_);
  glBindTexture(GL_TEXTURE_2D, handle_);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, image.width, image.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
  // Plain OpenGL ES 2 samples textures whose sides are no powers of two only with clamped edges
  // and without mipmaps.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  smoothIsSet_ = false;
  // Set before `makeRoom`, which would otherwise see an old frame number and might unload this
  // very texture.
  lastFrame_ = Renderer::get().getFrame();
  countBytes(image.pixels.size());
  makeRoom();
}

struct TextureCache {
  std::unordered_map<std::string, Ptr<Texture>> byKey;
  bool deferred = false;

  static TextureCache& get() {
    static TextureCache& cache = *new TextureCache;  // outlives every static object that holds a texture
    return cache;
  }

  // A file may be known under its name and under its full path.
  void removeUnused() {
    std::unordered_map<const Texture*, int> others;
    // Each entry of the map holds one reference, so what is left after taking them off are the
    // holders outside. A texture under two keys with a count of 3 ends at 1 and stays; with a
    // count of 2 it ends at 0 and both entries go.
    for (const auto& [key, texture] : byKey) others.try_emplace(texture.get(), texture->getRefCount()).first->second--;
    std::erase_if(byKey, [&](const auto& entry) { return others[entry.second.get()] == 0; });
  }

  Texture* load(const std::string& file) const {
    Image image = deferred ? Image() : Image::load(file);
    const Size size = deferred ? Image::measure(file) : sizeOf(image);
    constexpr std::string_view kPacked = ".pvr.ccz";  // a form that isn't read: the plain picture beside it stands in
    // `hero.pvr.ccz` leads to `hero.png`, and `get` then files that texture under the packed name
    // too. The new name lacks the ending, so this goes only one step deep.
    if (size.width == 0)
      return file.ends_with(kPacked) ? textures::get(file.substr(0, file.size() - kPacked.size()) + ".png") : nullptr;
    Texture* texture = Texture::create(size, [file] { return Image::load(file); });
    texture->pixels_ = std::move(image);
    // Pixels count from the moment they are read, before they reach the card; a deferred texture
    // adds 0 here.
    texture->countBytes(texture->pixels_.pixels.size());
    texture->lastFrame_ = Renderer::get().getFrame();  // about to be shown: a purge before that spares it
    return texture;
  }

  void unloadUnseen() {
    const uint32_t frame = Renderer::get().getFrame();
    for (const auto& [key, texture] : byKey) {
      if (texture->lastFrame_ != frame) texture->unload();
    }
  }
};

// Whatever was shown in the last second stays: it may be part of what moves there now.
void Texture::makeRoom() {
  constexpr uint32_t kLastFrames = 60;
  const size_t room = getRoom();
  if (bytesTaken <= room) return;
  const uint32_t frame = Renderer::get().getFrame();
  std::vector<Texture*> resting;
  for (const auto& [key, texture] : TextureCache::get().byKey) {
    // At frame 100 a texture last shown at 39 may go (61 > 60), one shown at 40 stays. If too few
    // have rested that long, the total stays above the room.
    if (texture->bytes_ > 0 && frame - texture->lastFrame_ > kLastFrames) resting.push_back(texture.get());
  }
  std::ranges::sort(resting, {}, &Texture::lastFrame_);
  for (Texture* texture : resting) {
    // The total shrinks with each unload, so it is looked at again before the next one.
    if (bytesTaken > room) texture->unload();
  }
}

namespace textures {

Texture* find(const std::string& key) {
  const auto& all = TextureCache::get().byKey;
  const auto found = all.find(key);
  return found == all.end() ? nullptr : found->second.get();
}

Texture* get(const std::string& file) {
  if (Texture* known = find(file)) return known;
  const std::string path = files::fullPath(file);
  Texture* texture = find(path);
  if (!texture) texture = TextureCache::get().load(file);
  if (!texture) return nullptr;
  TextureCache::get().byKey[file] = texture;
  TextureCache::get().byKey[path] = texture;
  return texture;
}

Texture* add(const std::string& key, const Image& image) {
  Texture* texture = Texture::create(image);
  if (texture) TextureCache::get().byKey[key] = texture;
  return texture;
}

void remove(const std::string& key) {
  // Holding it keeps the object alive while its entries, two for a file known by name and path,
  // are compared with it and erased.
  const Ptr<Texture> gone = find(key);
  if (gone) std::erase_if(TextureCache::get().byKey, [&](const auto& entry) { return entry.second == gone; });
}

void removeUnused() { TextureCache::get().removeUnused(); }

void unloadUnseen() { TextureCache::get().unloadUnseen(); }

// Textures held elsewhere live on, but a later `get` of the same file loads a second one.
void clear() { TextureCache::get().byKey.clear(); }

void setRoom(size_t bytes) { roomSet = bytes; }

void setDeferred(bool deferred) { TextureCache::get().deferred = deferred; }

}  // namespace textures
}  // namespace engine
