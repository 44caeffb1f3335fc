/*
 * Keeps the pack in step with the records: a list's file names are written down one a line, and a
 * later pass over the records finds names claimed twice and removes files that none of them names.
 */
#include "Record.h"

#include <map>

namespace pack {

bool writeRecord(const Path& record, const std::set<std::string>& names) {
  std::string text;
  for (const std::string& name : names) text += name + "\n";
  return writeFile(record, text);
}

bool tidyPack(const Path& root, const Path& stamp, const std::vector<Path>& records) {
  std::map<std::string, std::string> owners;
  for (const Path& record : records) {
    const auto lines = readLines(record);
    if (!lines) return false;
    for (const Line& line : *lines) {
      const auto [owner, isNew] = owners.emplace(line.text, record.stem());
      if (!isNew) return fail(record.stem(), 0, line.text + " comes from " + owner->second + " too");
    }
  }
  // Paths are gathered first and deleted afterwards, so that the walk isn't disturbed by
  // directories changing under it.
  std::error_code error;
  std::vector<Path> old;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(root, error)) {
    if (entry.is_regular_file() && !owners.contains(entry.path().lexically_relative(root))) old.push_back(entry);
  }
  for (const Path& file : old) std::filesystem::remove(file, error);
  return writeFile(stamp, std::to_string(owners.size()) + " files\n");
}

}  // namespace pack
