#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <utility>

// AES as the Taiwan edition's game server reads it: every block of 16 bytes by itself (ECB), the last one filled up
// with zero bytes. Equal blocks show as equal, so it is for that message only.
class AES {
 public:
  enum ENUM_KeySize_ { BIT128 = 0, BIT192 = 1, BIT256 = 2 };
  enum Result { kDone = 0, kRefused = 1 };
  static constexpr size_t kBlock = 16;
  static constexpr size_t kLongest = 4095;  // bytes

  AES(ENUM_KeySize_ size, std::string key) : size_(size), key_(std::move(key)) {}

  // Both refuse a text that is too long and a key that isn't of its size; `out` stays as it was then.
  [[nodiscard]] Result Encode(std::string_view in, std::string& out) const;
  [[nodiscard]] Result Decode(std::string_view in, std::string& out) const;  // whole blocks only; the filling stays

 private:
  Result run(std::string_view blocks, bool encipher, std::string& out) const;

  ENUM_KeySize_ size_;
  std::string key_;
};
