/*
 * Feeds data piece by piece to an OpenSSL digest context and turns the result into text. The
 * static functions do the whole round for one file or string with a context of their own. After
 * Final, ClearData must run before more data is added.
 */
#include "module/common/update/MD5Checksum.h"

#include <openssl/evp.h>

#include <array>
#include <fstream>

struct CMD5Checksum::State {
  EVP_MD_CTX* context = EVP_MD_CTX_new();
  ~State() { EVP_MD_CTX_free(context); }
};

CMD5Checksum::CMD5Checksum() : state_(std::make_unique<State>()) { ClearData(); }
CMD5Checksum::~CMD5Checksum() = default;

void CMD5Checksum::ClearData() { EVP_DigestInit_ex(state_->context, EVP_md5(), nullptr); }

void CMD5Checksum::Update(const void* data, size_t length) { EVP_DigestUpdate(state_->context, data, length); }

std::string CMD5Checksum::Final() {
  std::array<unsigned char, 16> digest{};
  EVP_DigestFinal_ex(state_->context, digest.data(), nullptr);
  std::string text;
  for (const unsigned char byte : digest) {
    text += "0123456789ABCDEF"[byte >> 4];
    text += "0123456789ABCDEF"[byte & 15];
  }
  return text;
}

std::string CMD5Checksum::GetMD5(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) return "";
  CMD5Checksum checksum;
  std::array<char, 65536> block;
  while (file.read(block.data(), block.size()), file.gcount() > 0) checksum.Update(block.data(), file.gcount());
  // The last short read sets the fail and end bits too, so only the bad bit tells a real read
  // error.
  return file.bad() ? "" : checksum.Final();
}

std::string CMD5Checksum::GetMD5OfString(const std::string& text) {
  CMD5Checksum checksum;
  checksum.Update(text.data(), text.size());
  return checksum.Final();
}
