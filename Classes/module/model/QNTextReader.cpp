/*
 * Turns texts into numbers and flags, and fetches single cells of a table by row and column. A
 * cell getter asks the subclass for the row, takes the cell's text from it and hands that to the
 * static converters, so a missing row ends as an empty text and that as 0.
 */
#include "module/model/QNTextReader.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "QNModel.h"
#include "engine/base/Number.h"

namespace {

// A number may stand behind blanks and a plus. Read the same whatever the machine's language is.
std::string_view beginOfNumber(std::string_view text) {
  // For a text of blanks alone the search gives npos; the minimum turns that into the full length,
  // which leaves an empty text.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()));
  // from_chars takes no plus. In "+-5" the plus stays, so that it reads as 0 and not as -5.
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  return text;
}

}  // namespace

std::string QNTextReader::getCStrWithDefault(std::string_view key, std::string_view fallback) const {
  std::string text = getString(key);
  return text.empty() ? std::string(fallback) : text;
}

bool QNTextReader::getBool(std::string_view key) const {
  const std::string text = getString(key);
  return !text.empty() && text != "0" && text != "false";
}

uint32_t QNTextReader::toUInt(std::string_view text) {
  text = beginOfNumber(text);
  int64_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // Out of range, from_chars leaves number at 0, so the nearest limit is put in. The cast then
  // keeps the low 32 bits: a huge positive text gives 4294967295, a huge negative one 0, while
  // "4294967297" still fits into 64 bits and gives 1.
  if (error == std::errc::result_out_of_range) {
    number = text.front() == '-' ? std::numeric_limits<int64_t>::min() : std::numeric_limits<int64_t>::max();
  }
  return static_cast<uint32_t>(number);
}

double QNTextReader::toDouble(std::string_view text) {
  text = beginOfNumber(text);
  return engine::takeNumber(text).value_or(0);
}

float QNTextReader::toFloat(std::string_view text) {
  constexpr double kLargest = 1e9;
  const double number = toDouble(text);
  if (std::abs(number) <= kLargest) return static_cast<float>(number);
  QNModel::writeToLogFile("table: %g is too large for a measure, 0 stands in", number);
  return 0;
}

std::string QNCellReader::getChildDictValueForKey(std::string_view row, std::string_view column, Place place) const {
  const QNTextReader* found = findRow(row);
  return QNModel::breakIf(!found, place) ? std::string() : found->getString(column);
}

std::string QNCellReader::getChildCCStringValueForKey(uint32_t row, std::string_view column, Place place) const {
  return getChildDictValueForKey(std::to_string(row), column, place);
}

uint32_t QNCellReader::getChildUintValueForKey(uint32_t row, std::string_view column, Place place) const {
  return QNTextReader::toUInt(getChildCCStringValueForKey(row, column, place));
}

float QNCellReader::getChildFloatValueForKey(uint32_t row, std::string_view column, Place place) const {
  return QNTextReader::toFloat(getChildCCStringValueForKey(row, column, place));
}
