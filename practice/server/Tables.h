#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The tables of the practice pack, so that the server asks the prices and gives the things that the game shows.
//   const uint32_t price = table("props_attr_config.cfg")[2001].number("buy_price");
namespace practice {

// What a row lacks reads as 0 or "".
struct TableRow {
  uint32_t id = 0;  // the key, where that is a number
  std::string key;
  std::map<std::string, std::string> cells;

  explicit operator bool() const { return !key.empty(); }  // false for a row that isn't there
  const std::string& text(const std::string& column) const;
  uint32_t number(const std::string& column) const;
  uint32_t number(const std::string& column, size_t n) const { return number(column + std::to_string(n)); }  // "ID", 2
};

struct Table {
  std::vector<TableRow> rows;
  std::map<std::string, size_t> places;  // in `rows`, by key

  const TableRow& operator[](const std::string& key) const;
  const TableRow& operator[](uint32_t id) const { return (*this)[std::to_string(id)]; }
  auto begin() const { return rows.begin(); }
  auto end() const { return rows.end(); }
};

// By its name below "xml/". Read once; any thread.
const Table& table(const std::string& name);
inline uint32_t globalParam(const std::string& name) { return table("GlobalParam.pbd")[name].number("value"); }

}  // namespace practice
