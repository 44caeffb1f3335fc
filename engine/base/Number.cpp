/*
 * Reads a leading number with the C library's parser under a fixed locale.
 */
#include "engine/base/Number.h"

#include <algorithm>
#include <clocale>
#include <cmath>
#include <cstdlib>
#include <string>

namespace engine {

// The phone's standard library has no `from_chars` for floating point.
std::optional<double> takeNumber(std::string_view& text) {
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  // The copy gives strtod_l its closing zero, and the filter keeps letters out: "0x10" yields 0
  // and leaves "x10", while "3em" yields 3 and leaves "em".
  const std::string digits(text.substr(0, std::min(text.find_first_not_of("0123456789+-.eE"), text.size())));
  char* end = nullptr;
  const double number = strtod_l(digits.c_str(), &end, plain);
  if (end == digits.c_str() || !std::isfinite(number)) return std::nullopt;
  text.remove_prefix(static_cast<size_t>(end - digits.c_str()));
  return number;
}

}  // namespace engine
