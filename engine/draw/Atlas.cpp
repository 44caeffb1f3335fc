/*
 * Gathers small parts of many textures in one shared texture by copying them on the GPU. A part
 * already copied gets its known place back; a new one is given room on a shelf, a horizontal strip
 * of fixed height, and copied there. An empty answer means the part has no place in this frame.
 * The start of each frame renews the allowance of copies and, once room has run out and enough
 * frames have passed, forgets all places.
 */
#include "engine/draw/Atlas.h"

#include <GLES2/gl2.h>

#include <algorithm>

namespace engine {
namespace {

constexpr int kLargestPart = 256;
constexpr int kCopiesAFrame = 64;
constexpr int kShortestLife = 300;  // frames
constexpr int kShelfStep = 16;

}  // namespace

void Atlas::beginFrame() {
  copiedInFrame_ = 0;
  // The age stops at its limit, so it can't overflow, and a full atlas waits at least that many
  // frames between two clearings.
  age_ = std::min(age_ + 1, kShortestLife);
  if (!full_ || age_ < kShortestLife) return;
  copies_.clear();
  shelves_.clear();
  full_ = false;
  age_ = 0;
}

std::optional<Atlas::Part> Atlas::place(uint32_t texture, Part part) {
  if (part.width <= 0 || part.height <= 0 || part.width > kLargestPart || part.height > kLargestPart) return {};
  std::vector<Copy>& copies = copies_[texture];
  const auto known = std::ranges::find(copies, part, &Copy::source);
  if (known != copies.end()) return known->place;
  if (copiedInFrame_ == kCopiesAFrame) return {};

  const std::optional<Part> room = findRoom(part.width, part.height);
  // Once set, this stays until the next clearing, even if smaller parts still find room.
  full_ = full_ || !room;
  if (!room || !copy(texture, part, *room)) return {};
  copies.push_back({part, *room});
  return room;
}

std::optional<Atlas::Part> Atlas::findRoom(int width, int height) {
  // Rounded up to whole steps so that parts of similar height share shelves: 17 becomes 32, 16
  // stays 16.
  const int wanted = (height + kShelfStep - 1) / kShelfStep * kShelfStep;
  auto shelf = std::ranges::find_if(
      shelves_, [&](const Shelf& one) { return one.height == wanted && one.used + width <= kSide; });
  if (shelf == shelves_.end()) {
    const int top = shelves_.empty() ? 0 : shelves_.back().y + shelves_.back().height;
    if (top + wanted > kSide) return {};
    shelf = shelves_.insert(shelves_.end(), {top, wanted, 0});
  }
  shelf->used += width;
  // The width has just been added, so the part starts at the end less its own width.
  return Part{shelf->used - width, shelf->y, width, height};
}

bool Atlas::copy(uint32_t texture, Part source, Part place) {
  ++copiedInFrame_;
  if (!handle_) {
    glGenFramebuffers(1, &framebuffer_);
    glGenTextures(1, &handle_);
    glBindTexture(GL_TEXTURE_2D, handle_);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, kSide, kSide, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  }
  GLint before = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
  // The copy reads from the bound framebuffer, so the source is attached there for a moment, then
  // detached, and the caller's framebuffer is bound again.
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  const bool readable = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
  if (readable) {
    glBindTexture(GL_TEXTURE_2D, handle_);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, place.x, place.y, source.x, source.y, source.width, source.height);
  }
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, 0, 0);
  glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(before));
  return readable;
}

}  // namespace engine
