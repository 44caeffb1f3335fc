#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

// Factors from tables are whole numbers over a common base (`GlobalInitValue::PercentBase`). Calculations with them go
// through here, so that a missing base or a number too large changes nothing for the worse than the one value.
namespace QNPercent {

// The factor as a fraction. Without a base nobody knows what it means: it then leaves things as they are.
inline double fraction(double factor, double base) { return base > 0 ? factor / base : 1; }

// Without the digits behind the point, and as near as the type can hold it.
template <std::integral T>
T whole(double value) {
  if (std::isnan(value)) return 0;
  if (value <= static_cast<double>(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
  if (value >= static_cast<double>(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
  return static_cast<T>(value);
}

// How far a bar is filled, from 0 to 100; empty when there is nothing to reach.
inline int ofBar(int64_t part, int64_t all) {
  return all <= 0 ? 0 : static_cast<int>(std::clamp<int64_t>(part, 0, all) * 100 / all);
}

}  // namespace QNPercent
