#pragma once

#include "Drawing.h"

namespace pack {

// A number such as "w/2-sin(t*360)*4"; nothing when it is none.
std::optional<double> calculate(const std::string& formula, const Meanings& meanings);

}  // namespace pack
