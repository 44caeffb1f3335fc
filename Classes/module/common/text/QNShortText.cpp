/*
 * Shortens a text by characters instead of bytes, so no letter is split.
 */
#include "module/common/text/QNShortText.h"

#include "engine/base/Utf8.h"

std::string QNShortText::line(const std::string& text, size_t mostCharacters) {
  std::string shown;
  size_t at = 0;
  for (size_t count = 0; at < text.size() && count < mostCharacters; ++count) {
    const char32_t character = engine::utf8::next(text, at);
    engine::utf8::append(shown, character < ' ' ? ' ' : character);
  }
  // The sign comes on top of the limit: "abcdef" with 4 gives "abcd…".
  return at < text.size() ? shown + "…" : shown;
}
