#pragma once

#include <optional>
#include <string_view>

namespace engine {

// Takes the decimal number with which a text begins, like "-1.5e3", off it. Nothing when there is none or it is too
// large. The machine's language has no say, and "nan" and "inf" are no numbers.
std::optional<double> takeNumber(std::string_view& text);

}  // namespace engine
