#pragma once

#include <functional>
#include <string>
#include <unordered_map>

#include "engine/base/Ref.h"
#include "engine/services/Files.h"

// Hands the whole file of a table to `parse`. False, with a log line, when it is missing, too short for a table, or
// `parse` refuses it.
bool qnReadTable(const std::string& path, const std::function<bool(const std::string& bytes)>& parse);

// Tables that are loaded once and kept, found by the name that they were added with. The worker thread fills a cache
// while the loading screen runs; the game reads it only afterwards, so there is no lock.
//
// A table whose file could not be read stays, empty, because others may hold it; the next `add` tries it again.
template <class Table>
class QNTableCache : public engine::Ref {
 public:
  // False when the file is missing or damaged.
  bool add(const std::string& name) {
    engine::Ptr<Table>& table = tables_[name];
    if (!table) table = engine::Ptr<Table>::adopt(new Table);
    return table->isLoaded() || table->load(engine::files::fullPath(name));
  }

  Table* get(const std::string& name) const {
    const auto found = tables_.find(name);
    return found == tables_.end() ? nullptr : found->second.get();
  }

  size_t count() const { return tables_.size(); }

 private:
  std::unordered_map<std::string, engine::Ptr<Table>> tables_;
};
