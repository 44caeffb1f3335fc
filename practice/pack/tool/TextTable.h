#pragma once

#include "Source.h"

// The tables of the pack as they are written. The practice server reads them too.
namespace pack {

struct Row {
  Path file;
  int line = 0;
  std::vector<std::string> cells;  // one a column
};

struct Table {
  std::string version = "1";
  std::vector<std::string> columns;
  std::vector<Row> rows;
};

// The file itself or, of a folder, its files by their names.
std::vector<Path> partsOf(const Path& source);

// Each part has a head of its own; the table has the columns of all.
std::optional<Table> readTable(const Path& source);

std::string textOf(const std::string& cell);  // without its escapes and quotes

}  // namespace pack
