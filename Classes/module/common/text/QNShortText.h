#pragma once

#include <cstddef>
#include <string>

// Texts of other players where there is room for one line: names, subjects, the words on a banner. Line breaks become
// blanks, and what is too long ends in "…".
namespace QNShortText {

std::string line(const std::string& text, size_t mostCharacters);

// Of a role, a pet or a guild: room for all that a server accepts.
inline std::string name(const std::string& text) { return line(text, 16); }

}  // namespace QNShortText
