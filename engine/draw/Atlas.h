#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

namespace engine {

// One large texture on the card with copies of small parts of many others, so that a crowd of pictures from different
// sheets takes one draw call instead of one each. The renderer's own; its surface must be open.
class Atlas {
 public:
  static constexpr int kSide = 2048;

  struct Part {  // in pixels of its texture
    int x = 0, y = 0, width = 0, height = 0;
    friend bool operator==(const Part&, const Part&) = default;
  };

  // Before a frame's first `place`. A full atlas starts anew, but not so often that copying would cost more than it
  // saves.
  void beginFrame();
  // Where the copy of that part stands; made now when it is new. Nothing when it is too large, or there is no room or
  // time for it in this frame.
  std::optional<Part> place(uint32_t texture, Part part);
  void forget(uint32_t texture) { copies_.erase(texture); }  // its handle may come to mean another
  uint32_t getHandle() const { return handle_; }

 private:
  struct Copy {
    Part source, place;
  };
  struct Shelf {
    int y = 0, height = 0, used = 0;
  };

  std::optional<Part> findRoom(int width, int height);
  bool copy(uint32_t texture, Part source, Part place);

  std::unordered_map<uint32_t, std::vector<Copy>> copies_;  // by texture
  std::vector<Shelf> shelves_;
  uint32_t handle_ = 0;
  uint32_t framebuffer_ = 0;
  int copiedInFrame_ = 0;
  int age_ = 0;  // frames since it was empty
  bool full_ = false;
};

}  // namespace engine
