/*
 * Reads a table from one file or from a folder of parts and merges them into one set of columns
 * and rows. The parts share the key set and the growing list of columns, so a key may occur only
 * once in all of them, and their order decides the order of columns and rows.
 */
#include "TextTable.h"

#include <algorithm>
#include <set>

namespace pack {
namespace {

// Where each of a part's columns stands in the table, which gets those that it lacks.
std::vector<size_t> placeColumns(const std::vector<std::string>& names, Table& table) {
  // With columns key, a, b in the table, a part with key, b, c gets the places 0, 2, 3, and c is
  // added at the end.
  std::vector<size_t> places;
  for (const std::string& name : names) {
    const auto found = std::ranges::find(table.columns, name);
    places.push_back(static_cast<size_t>(found - table.columns.begin()));
    if (found == table.columns.end()) table.columns.push_back(name);
  }
  return places;
}

bool readPart(const Path& part, Table& table, std::set<std::string>& keys) {
  const auto lines = readLines(part);
  if (!lines) return false;
  char separator = '|';
  std::vector<size_t> places;
  for (const Line& line : *lines) {
    // Only counts before the column names; after them such a line is a row. A later part's version
    // replaces an earlier one.
    if (places.empty() && line.text.starts_with("version ")) {
      table.version = trim(std::string_view(line.text).substr(8));
    } else if (places.empty()) {
      separator = line.text.find('|') == std::string::npos ? '\t' : '|';
      const std::vector<std::string> head = split(line.text, separator);
      const std::set<std::string> names(head.begin(), head.end());
      if (names.size() != head.size() || names.contains("")) {
        return fail(part, line.number, "a column has no name, or two have the same");
      }
      places = placeColumns(head, table);
      if (places[0] != 0) return fail(part, line.number, "the first column must be " + table.columns[0]);
    } else {
      const std::vector<std::string> cells = split(line.text, separator);
      // Fewer cells are fine and leave the rest empty: readLines cuts tabs at the end of a line,
      // and with them a row's last empty cells.
      if (cells.size() > places.size()) {
        return fail(part, line.number,
                    std::to_string(cells.size()) + " cells for " + std::to_string(places.size()) + " columns");
      }
      Row row{part, line.number, std::vector<std::string>(table.columns.size())};
      for (size_t i = 0; i < cells.size(); ++i) row.cells[places[i]] = textOf(cells[i]);
      if (row.cells[0].empty() || !keys.insert(row.cells[0]).second) {
        return fail(part, line.number, "the row's key \"" + row.cells[0] + "\" is empty or there already");
      }
      table.rows.push_back(std::move(row));
    }
  }
  return !places.empty() || fail(part, 1, "no line with the columns' names");
}

}  // namespace

std::vector<Path> partsOf(const Path& source) {
  if (!std::filesystem::is_directory(source)) return {source};
  std::vector<Path> parts(std::filesystem::directory_iterator(source), {});
  // The iterator's order is unspecified; sorting makes the result the same everywhere.
  std::ranges::sort(parts);
  return parts;
}

std::optional<Table> readTable(const Path& source) {
  Table table;
  std::set<std::string> keys;
  for (const Path& part : partsOf(source)) {
    if (!readPart(part, table, keys)) return std::nullopt;
  }
  // Rows read before a later part brought new columns are still too short.
  for (Row& row : table.rows) row.cells.resize(table.columns.size());
  return table;
}

std::string textOf(const std::string& cell) {
  // Quotes keep the spaces at the ends.
  const bool quoted = cell.size() > 1 && cell.front() == '"' && cell.back() == '"';
  return unescape(quoted ? std::string_view(cell).substr(1, cell.size() - 2) : std::string_view(cell));
}

}  // namespace pack
