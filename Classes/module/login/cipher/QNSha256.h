#pragma once

#include <string>
#include <string_view>

// The SHA-256 digest of a text, as 64 lower-case hexadecimal digits. It signs the requests to the account platform.
class QNSha256 {
 public:
  static std::string sha_256(std::string_view text);
};
