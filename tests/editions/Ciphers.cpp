/*
 * Checks the AES, SHA-256 and Base64 code against published results, and then its refusal of
 * malformed input. Small helpers give the three the same form, text in and text out, so that one
 * table can hold their cases. The AES and Base64 helpers also turn their result back and compare
 * it with what went in.
 */
#include <gtest/gtest.h>

#include "module/login/cipher/AES.h"
#include "module/login/cipher/CBase64.h"
#include "module/login/cipher/QNSha256.h"

namespace {

std::string bytes(const std::string& digits) {
  std::string all;
  for (size_t i = 0; i < digits.size(); i += 2) all += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
  return all;
}

const std::string kKey = bytes("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f");
const std::string kBlock = bytes("00112233445566778899aabbccddeeff");

template <AES::ENUM_KeySize_ size>
std::string aes(const std::string& plain) {
  // The key's length follows from the enumerator's number: 0, 1 and 2 give 16, 24 and 32 bytes.
  const AES cipher(size, kKey.substr(0, 16 + 8 * size));
  // Stays as it is when Encode refuses, which is how the table expects "refused" for 4096 bytes.
  std::string blocks = "refused";
  std::string back;
  if (cipher.Encode(plain, blocks) != AES::kDone) return blocks;
  EXPECT_EQ(cipher.Decode(blocks, back), AES::kDone);
  // Decode leaves the zeros that filled the last block: 17 bytes become 32, so 15 zeros follow the
  // text.
  EXPECT_EQ(back, plain + std::string(blocks.size() - plain.size(), '\0'));
  return blocks;
}

std::string sha(const std::string& text) { return QNSha256::sha_256(text); }

std::string base64(const std::string& plain) {
  const std::string text = CBase64::Base64Encode(plain);
  EXPECT_EQ(CBase64::Base64Decode(text), plain);
  return text;
}

// FIPS 180-4, FIPS 197 and RFC 4648.
TEST(Ciphers, GiveThePublishedResults) {
  const std::string enciphered = bytes("69c4e0d86a7b0430d8cdb78070b4c55a");
  // The size is a template argument so that each AES variant is a plain function and fits the
  // pointer. Two equal blocks give the same result twice, as blocks aren't chained.
  const struct {
    std::string (*make)(const std::string&);
    std::string from, to;
  } cases[] = {
      {sha, "", "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"},
      {sha, "abc", "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
      {sha, "abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq",
       "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1"},
      {aes<AES::BIT128>, kBlock, enciphered},
      {aes<AES::BIT192>, kBlock, bytes("dda97ca4864cdfe06eaf70a0ec0d7191")},
      {aes<AES::BIT256>, kBlock, bytes("8ea2b7ca516745bfeafc49904b496089")},
      {aes<AES::BIT128>, "", ""},
      {aes<AES::BIT128>, kBlock + kBlock, enciphered + enciphered},
      {aes<AES::BIT128>, kBlock + '\0', enciphered + bytes("c6a13b37878f5b826f4f8162a1c8d879")},
      {aes<AES::BIT128>, std::string(4096, 'x'), "refused"},
      {base64, "", ""},
      {base64, "f", "Zg=="},
      {base64, "fo", "Zm8="},
      {base64, "foobar", "Zm9vYmFy"},
  };
  for (const auto& [make, from, to] : cases) EXPECT_EQ(make(from), to) << from.substr(0, 60);
}

TEST(Ciphers, RefuseWhatIsBroken) {
  std::string out;
  // Seventeen bytes aren't whole blocks. The key of five bytes in the next line is reported by
  // Encode, since a constructor returns nothing.
  EXPECT_EQ(AES(AES::BIT128, kKey.substr(0, 16)).Decode(kBlock + "x", out), AES::kRefused);
  EXPECT_EQ(AES(AES::BIT128, "short").Encode(kBlock, out), AES::kRefused);
  // In turn: a foreign character, a length that isn't a multiple of four, a space, padding before
  // the end, and nothing but padding.
  for (const char* text : {"Zm9v!mFy", "Zm9", " Zg=", "Z=g=", "===="})
    EXPECT_FALSE(CBase64::Base64Decode(text)) << text;
}

}  // namespace
