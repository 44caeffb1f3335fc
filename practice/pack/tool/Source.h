#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What every converter of the pack needs: reading sources, saying where they are wrong, writing results.
namespace pack {

using Path = std::filesystem::path;

// Prints "file:line: message" and answers false, so that a converter can return it.
bool fail(const Path& file, int line, const std::string& message);

std::optional<std::string> readFile(const Path& file);
bool writeFile(const Path& file, const std::string& bytes);  // makes the folders above it

std::string_view trim(std::string_view text);
std::vector<std::string> split(std::string_view text, char separator);  // parts trimmed
std::string unescape(std::string_view text);                            // \n, \t, \|, \#, \\ and \s for a space

struct Line {
  int number = 0;
  std::string text;  // without the spaces at its end
};

// The lines that say something: no empty ones, none that begin with "#".
std::optional<std::vector<Line>> readLines(const Path& file);

}  // namespace pack
