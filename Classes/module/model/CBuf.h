#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <string_view>

// The bytes received and not yet cut into frames. A frame is a 16-bit little-endian length and that many bytes
// of message; the buffer holds nearly two of the longest, so there is room after every `ForWard`.
class CBuf {
 public:
  void clear() { read_ = end_ = 0; }

  char* space() { return data_.data() + end_; }
  size_t getSpaceSize() const { return data_.size() - end_; }
  void add(size_t count) { end_ += count; }  // so many bytes were written into the space

  // The message bytes of the next whole frame; nothing while it is incomplete. They stay until `ForWard`.
  std::optional<std::string_view> takeFrame();
  void ForWard();  // moves what is left to the front

 private:
  std::array<char, 131070> data_;
  size_t read_ = 0;
  size_t end_ = 0;
};
