/*
 * Hashes the text in one OpenSSL call and spells each byte as two digits, high half first: 0xA5
 * becomes "a5".
 */
#include "module/login/cipher/QNSha256.h"

#include <openssl/evp.h>

#include <array>

std::string QNSha256::sha_256(std::string_view text) {
  std::array<unsigned char, 32> digest{};
  EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_sha256(), nullptr);
  std::string digits;
  for (const unsigned char byte : digest) {
    digits += "0123456789abcdef"[byte >> 4];
    digits += "0123456789abcdef"[byte & 15];
  }
  return digits;
}
