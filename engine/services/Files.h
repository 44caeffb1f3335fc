#pragma once

#include <optional>
#include <string>
#include <vector>

namespace engine {

// The game's files, found through ordered search paths. Names come from downloaded files too, so only regular files
// count, and none outside the search paths and the writable path. Any thread.
namespace files {

void setSearchPaths(std::vector<std::string> paths);  // forgets what was found
std::vector<std::string> getSearchPaths();
// Where the name is; always the same text for the same name, the name itself when it isn't found.
std::string fullPath(const std::string& name);
bool exists(const std::string& name);
std::optional<std::string> read(const std::string& name);  // whole, as bytes; nothing when it can't be read

std::string getWritablePath();  // ends in "/"
void setWritablePath(std::string path);

// Writes a whole file so that a crash leaves the old or the new one. Parent folders must exist.
bool writeWhole(const std::string& path, const std::string& bytes, bool onlyForUser = false);

}  // namespace files
}  // namespace engine
