#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The one place that takes UTF-8 apart. Bytes that are part of no valid character count as one unknown character each.
namespace engine::utf8 {

inline constexpr char32_t kUnknown = 0xFFFD;

inline bool continues(char byte) { return (byte & 0xC0) == 0x80; }

// Reads the character at a place before the text's end and moves on.
inline char32_t next(std::string_view text, size_t& at) {
  const auto lead = static_cast<unsigned char>(text[at++]);
  if (lead < 0x80) return lead;
  const size_t more = lead < 0xC0 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : lead < 0xF8 ? 3 : 0;
  if (more == 0 || more > text.size() - at) return kUnknown;
  char32_t character = lead & (0x3Fu >> more);
  for (const char byte : text.substr(at, more)) {
    if (!continues(byte)) return kUnknown;
    character = character << 6 | (byte & 0x3F);
  }
  const char32_t least = more == 1 ? 0x80 : more == 2 ? 0x800 : 0x10000;
  const bool isHalf = character >= 0xD800 && character < 0xE000;  // of a pair in UTF-16
  if (character < least || character > 0x10FFFF || isHalf) return kUnknown;
  at += more;
  return character;
}

inline void append(std::string& text, char32_t character) {
  if (character < 0x80) {
    text += static_cast<char>(character);
    return;
  }
  const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
  text += static_cast<char>((0xFF00 >> (more + 1) & 0xFF) | character >> 6 * more);
  for (int shift = more - 1; shift >= 0; --shift) text += static_cast<char>(0x80 | (character >> 6 * shift & 0x3F));
}

// As many of the first bytes as hold whole characters.
inline std::string_view firstBytes(std::string_view text, size_t most) {
  if (most >= text.size()) return text;
  while (most > 0 && continues(text[most])) --most;
  return text.substr(0, most);
}

}  // namespace engine::utf8
