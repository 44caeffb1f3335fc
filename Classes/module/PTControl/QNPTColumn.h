#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// One column of a typed table: its name and how to read and write it as text. The text is empty when a row leaves it
// out.
template <class Row>
struct QNPTColumn {
  std::string_view name;
  std::string (*read)(const Row& row);
  void (*write)(Row& row, const std::string& text);
};

// All columns of a row message, in `list`. The build makes them from the schemas in Pt/.
template <class Row>
struct QNPTColumns;

// Numbers are written with their sign: a cell of 4294967286 is "-10", and reads as either.
std::string qnCellText(uint32_t number);
std::string qnCellText(float number);  // six decimals
inline std::string qnCellText(const std::string& text) { return text; }

// The way back, to the type of the second argument.
uint32_t qnCellValue(const std::string& text, uint32_t);
float qnCellValue(const std::string& text, float);
inline const std::string& qnCellValue(const std::string& text, const std::string&) { return text; }
