/*
 * Cuts whole frames off the front of the received bytes and moves the unread rest forward to
 * regain space.
 */
#include "module/model/CBuf.h"

#include <cstring>

std::optional<std::string_view> CBuf::takeFrame() {
  const size_t unread = end_ - read_;
  if (unread < 2) return {};
  const char* frame = data_.data() + read_;
  // Unsigned casts keep bytes above 127 from turning negative: 200 and 1 give 200 + 256 = 456.
  const size_t length = static_cast<unsigned char>(frame[0]) | static_cast<unsigned char>(frame[1]) << 8;
  if (unread < length + 2) return {};
  read_ += length + 2;
  return std::string_view(frame + 2, length);
}

void CBuf::ForWard() {
  if (read_ == 0) return;
  std::memmove(data_.data(), data_.data() + read_, end_ - read_);
  end_ -= read_;
  read_ = 0;
}
