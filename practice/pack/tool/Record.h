#pragma once

#include <set>

#include "Source.h"

// A list makes many files. Its record names them, one a line, so that the build has one file to look at.
namespace pack {

bool writeRecord(const Path& record, const std::set<std::string>& names);

// Fails when a file comes from two sources, and deletes what lies in the pack but in no record any more.
bool tidyPack(const Path& root, const Path& stamp, const std::vector<Path>& records);

}  // namespace pack
