#pragma once

#include <cstdint>
#include <string>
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
  bool savePng(const std::string& path) const;
};

// A picture on the graphics card. It can be made again after a lost context.
class Texture : public Ref {
 public:
  static Texture* create(const Image& image);
  Size getSize() const { return size_; }
  void setSmooth(bool smooth);  // on by default
  bool isSmooth() const { return smooth_; }
  uint32_t getHandle() const { return handle_; }  // for the renderer

 protected:
  Texture() = default;
  ~Texture() override;

 private:
  friend class Renderer;
  friend class RenderTexture;
  Size size_;
  uint32_t handle_ = 0;
  bool smooth_ = true;
  bool premultiplied_ = true;
  std::string source_;  // the file to load again after a lost context
  Image image_;         // or the drawn pixels
};

// All textures by file name or any other key.
namespace textures {
Texture* get(const std::string& file);  // loads when new; null and one log line when missing or damaged
Texture* find(const std::string& key);
Texture* add(const std::string& key, const Image& image);
void remove(const std::string& key);
void removeUnused();
void clear();
}  // namespace textures

}  // namespace engine
