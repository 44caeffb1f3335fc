#pragma once

#include <string>
#include <unordered_map>

#include "engine/base/Ref.h"
#include "engine/services/Files.h"

// Tables that are loaded once and kept, found by their name or their full path. The worker thread fills a cache
// while the loading screen runs; the game reads it only afterwards, so there is no lock.
//
// A table whose file could not be read stays, empty, because others may hold it; the next `add` tries it again.
template <class Table>
class QNTableCache : public engine::Ref {
 public:
  // False when the file is missing or damaged.
  bool add(const std::string& name) {
    const std::string path = engine::files::fullPath(name);
    engine::Ptr<Table>& table = tables_[path];
    if (!table) table = engine::Ptr<Table>::adopt(new Table);
    names_[name] = table;
    return table->isLoaded() || table->load(path);
  }

  Table* get(const std::string& name) const {
    if (const auto found = names_.find(name); found != names_.end()) return found->second.get();
    const auto found = tables_.find(name);
    return found == tables_.end() ? nullptr : found->second.get();
  }

  size_t count() const { return tables_.size(); }

 private:
  std::unordered_map<std::string, engine::Ptr<Table>> tables_;  // by full path
  std::unordered_map<std::string, engine::Ptr<Table>> names_;   // by the name last given for it
};
