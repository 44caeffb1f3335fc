/*
 * Shared ground for reading, splitting and writing text. Failures of files are printed where they
 * happen and passed up as false or nothing, so callers only need to return. Escapes are left alone
 * while a line is split and resolved later by unescape; the other order would lose which
 * separators were escaped.
 */
#include "Source.h"

#include <cstdio>
#include <fstream>
#include <sstream>

namespace pack {

bool fail(const Path& file, int line, const std::string& message) {
  std::fprintf(stderr, "%s:%d: %s\n", file.c_str(), line, message.c_str());
  return false;
}

std::optional<std::string> readFile(const Path& file) {
  std::ifstream in(file, std::ios::binary);
  std::ostringstream bytes;
  // Streaming a buffer without a single character sets the fail bit, so an empty file ends up here
  // too.
  if (!in || !(bytes << in.rdbuf())) {
    fail(file, 0, "can't be read or is empty");
    return std::nullopt;
  }
  return bytes.str();
}

bool writeFile(const Path& file, const std::string& bytes) {
  std::error_code ignored;
  // The error can be ignored: without its folder the file doesn't open, and that is reported
  // below.
  std::filesystem::create_directories(file.parent_path(), ignored);
  std::ofstream out(file, std::ios::binary | std::ios::trunc);
  out.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  // Closing flushes what is still buffered, so the check below also sees a write that fails late.
  out.close();
  return out ? true : fail(file, 0, "can't be written");
}

std::string_view trim(std::string_view text) {
  const auto first = text.find_first_not_of(" \t\r\n");
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

// "a\|b|c" gives "a\|b" and "c", with the backslash still in place. An empty text gives one empty
// part.
std::vector<std::string> split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  size_t begin = 0;
  for (size_t i = 0; i <= text.size(); ++i) {
    if (i < text.size() && text[i] == '\\') {
      ++i;  // an escaped separator separates nothing
      continue;
    }
    if (i < text.size() && text[i] != separator) continue;
    parts.emplace_back(trim(text.substr(begin, i - begin)));
    begin = i + 1;
  }
  return parts;
}

std::string unescape(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\\' || i + 1 == text.size()) {
      plain += text[i];
      continue;
    }
    const char code = text[++i];
    plain += code == 'n' ? '\n' : code == 't' ? '\t' : code == 's' ? ' ' : code;
  }
  return plain;
}

std::optional<std::vector<Line>> readLines(const Path& file) {
  const auto text = readFile(file);
  if (!text) return std::nullopt;
  std::vector<Line> lines;
  std::istringstream in(*text);
  std::string line;
  for (int number = 1; std::getline(in, line); ++number) {
    const auto words = trim(line);
    if (words.empty() || words.front() == '#') continue;
    // Only the end is cut, with the "\r" of Windows lines, because an indent can carry meaning.
    line.erase(line.find_last_not_of(" \t\r") + 1);
    lines.push_back({number, line});
  }
  return lines;
}

}  // namespace pack
