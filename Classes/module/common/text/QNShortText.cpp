#include "module/common/text/QNShortText.h"

std::string QNShortText::line(const std::string& text, size_t mostCharacters) {
  constexpr size_t kLongestCharacter = 4;  // bytes
  const auto continues = [&text](size_t at) { return at < text.size() && (text[at] & 0xc0) == 0x80; };
  std::string shown;
  size_t at = 0;
  for (size_t count = 0; at < text.size() && count < mostCharacters; ++count) {
    size_t length = 1;
    while (length < kLongestCharacter && continues(at + length)) ++length;
    const bool isControl = static_cast<unsigned char>(text[at]) < ' ';
    shown += isControl ? " " : text.substr(at, length);
    at += length;
  }
  return at < text.size() ? shown + "…" : shown;
}
