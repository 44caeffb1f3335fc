#pragma once

#include <optional>
#include <string>
#include <string_view>

// Any bytes as letters, digits, "+" and "/", filled up with "=" (RFC 4648). Nothing in this edition uses it.
class CBase64 {
 public:
  static std::string Base64Encode(std::string_view bytes);
  static std::optional<std::string> Base64Decode(std::string_view text);  // nothing for what is no such text
};
