/*
 * Reads tables from text on disk and keeps them in memory for lookups by key. `table` fills its
 * store through `read` the first time a name is asked for and hands out references from then on.
 * Cells stay text, and `TableRow::number` converts them at each call.
 */
#include "practice/server/Tables.h"

#include <cstdlib>
#include <mutex>

#include "practice/pack/tool/TextTable.h"

namespace practice {

namespace {

uint32_t toNumber(const std::string& text) { return static_cast<uint32_t>(std::strtoll(text.c_str(), nullptr, 10)); }

Table read(const std::string& name) {
  const std::string folder = QUEN_TABLES "/xml/" + name;
  const auto source = pack::readTable(std::filesystem::exists(folder) ? folder : folder + ".txt");
  Table result;
  if (!source) return result;
  for (const pack::Row& written : source->rows) {
    TableRow& row = result.rows.emplace_back();
    row.key = written.cells[0];
    row.id = toNumber(row.key);
    // When a key comes twice, both rows stay in `rows`, but a lookup finds the later one.
    result.places[row.key] = result.rows.size() - 1;
    for (size_t i = 0; i < written.cells.size(); ++i) {
      if (!written.cells[i].empty()) row.cells[source->columns[i]] = written.cells[i];
    }
  }
  return result;
}

}  // namespace

const std::string& TableRow::text(const std::string& column) const {
  static const std::string none;
  const auto found = cells.find(column);
  return found == cells.end() ? none : found->second;
}

uint32_t TableRow::number(const std::string& column) const { return toNumber(text(column)); }

const TableRow& Table::operator[](const std::string& key) const {
  static const TableRow none;
  const auto found = places.find(key);
  return found == places.end() ? none : rows[found->second];
}

const Table& table(const std::string& name) {
  static std::mutex mutex;
  static std::map<std::string, Table> tables;
  // Held through `read`, so two threads can't load the same name at once. The map never moves its
  // entries, so references already given out stay good.
  const std::lock_guard lock(mutex);
  const auto found = tables.find(name);
  return found != tables.end() ? found->second : tables[name] = read(name);
}

}  // namespace practice
