/*
 * Enciphers and deciphers text block by block through OpenSSL. Both public calls check the length,
 * then hand whole blocks to one shared routine, which picks the cipher by key size and writes the
 * caller's string only after everything has worked.
 */
#include "module/login/cipher/AES.h"

#include <openssl/evp.h>

#include <memory>

AES::Result AES::Encode(std::string_view in, std::string& out) const {
  if (in.size() > kLongest) return kRefused;
  std::string blocks(in);
  // Rounds up to whole blocks and fills with zero bytes: 17 bytes become 32, 16 stay 16.
  blocks.resize((in.size() + kBlock - 1) / kBlock * kBlock);
  return run(blocks, true, out);
}

AES::Result AES::Decode(std::string_view in, std::string& out) const {
  if (in.size() > kLongest || in.size() % kBlock != 0) return kRefused;
  return run(in, false, out);
}

AES::Result AES::run(std::string_view blocks, bool encipher, std::string& out) const {
  const EVP_CIPHER* cipher = size_ == BIT128   ? EVP_aes_128_ecb()
                             : size_ == BIT192 ? EVP_aes_192_ecb()
                                               : EVP_aes_256_ecb();
  if (std::ssize(key_) != EVP_CIPHER_key_length(cipher)) return kRefused;

  const auto bytesOf = [](std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); };
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                EVP_CIPHER_CTX_free);
  std::string result(blocks.size(), '\0');
  int written = 0;
  // Padding is off, so the update call alone yields the whole result and no final call is needed;
  // with it on, deciphering would hold back the last block and fail the count check below.
  const bool done = context && EVP_CipherInit_ex(context.get(), cipher, nullptr, bytesOf(key_), nullptr, encipher) &&
                    EVP_CIPHER_CTX_set_padding(context.get(), 0) &&
                    EVP_CipherUpdate(context.get(), reinterpret_cast<unsigned char*>(result.data()), &written,
                                     bytesOf(blocks), static_cast<int>(blocks.size()));
  if (!done || written != std::ssize(result)) return kRefused;
  out = std::move(result);
  return kDone;
}
