#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

// Pixels in memory: four bytes each (red, green, blue, opacity, not premultiplied), top row first.
struct Image {
  int width = 0;
  int height = 0;
  std::vector<uint8_t> pixels;

  explicit operator bool() const { return width > 0 && height > 0; }
  // Chosen by content, not by name; empty with a log line when missing or damaged.
  static Image load(const std::string& file);
  static Image decode(const std::string& bytes, const std::string& nameForLog);
  static Size measure(const std::string& file);  // as `load`, but by the file's head alone; 0 × 0 in place of empty
  bool savePng(const std::string& path) const;
};

// A picture on the graphics card. It gets there when it is first drawn, and again after a lost context or `unload`;
// until then it needs no surface.
class Texture : public Ref {
 public:
  static Texture* create(const Image& image);
  // The pixels are asked for whenever they are needed. They must not change.
  static Texture* create(Size size, std::function<Image()> source);

  Size getSize() const { return size_; }
  void setSmooth(bool smooth);  // on by default
  bool isSmooth() const { return smooth_; }
  void unload();  // frees its pixels until it is drawn again
  // For the renderer: uploads it when needed; 0 when there is no surface or the pixels can't be had.
  uint32_t getHandle();

 protected:
  Texture(Size size, std::function<Image()> source) : size_(size), source_(std::move(source)) {}
  ~Texture() override;

 private:
  friend class Renderer;
  friend class RenderTexture;
  friend struct TextureCache;
  void upload();
  void freePixels();
  void countBytes(size_t bytes);  // that its pixels take now
  static void makeRoom();         // those that were shown longest ago go, until the rest fits

  Size size_;
  Size uploadedSize_;  // in pixels: a sharpened text has more of them than its size says
  std::function<Image()> source_;
  Image pixels_;  // read already, not yet uploaded
  uint32_t handle_ = 0;
  uint32_t context_ = 0;    // the one the handle belongs to
  uint32_t lastFrame_ = 0;  // that showed it
  size_t bytes_ = 0;
  bool smooth_ = true;
  bool smoothIsSet_ = false;
  bool failed_ = false;
  bool isTarget_ = false;  // drawn into: its pixels have no other source
};

// All textures by file name or any other key.
namespace textures {
Texture* get(const std::string& file);  // loads when new; null and one log line when missing or damaged
Texture* find(const std::string& key);
Texture* add(const std::string& key, const Image& image);
void remove(const std::string& key);
void removeUnused();  // forgets those that nothing holds
void unloadUnseen();  // frees the pixels of those that the last frame did not show; they come back when drawn
void clear();
// That all pictures may take together; 0: an eighth of the machine's memory, at most 400 MB.
void setRoom(size_t bytes);
// On: `get` only measures a picture, and its pixels are read when it is first drawn. For frames that aren't drawn.
void setDeferred(bool deferred);
}  // namespace textures

}  // namespace engine
