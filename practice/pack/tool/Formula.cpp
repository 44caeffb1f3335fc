/*
 * Works out arithmetic by recursive descent: comparison() calls sum(), sum() calls product() and
 * product() calls value(), which goes back to comparison() for brackets and function arguments.
 * They all move one shared position through the text. A mistake sets a flag that stays set while
 * reading goes on, and calculate() then gives nothing instead of a number.
 */
#include "Formula.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

namespace pack {
namespace {

// Reads a formula from left to right, one function for each rank of operators.
class Reader {
 public:
  Reader(const std::string& formula, const Meanings& meanings) : at_(formula.c_str()), meanings_(meanings) {}

  std::optional<double> read() {
    const double result = comparison();
    // Leftover characters spoil the result, so "2+3)" and "1<2<3" give nothing, and so does "2
    // +3", because spaces are not skipped.
    return wrong_ || *at_ != '\0' ? std::nullopt : std::optional(result);
  }

 private:
  bool take(char letter) {
    if (*at_ != letter) return false;
    ++at_;
    return true;
  }

  double comparison() {
    const double left = sum();
    if (take('<')) return left < sum() ? 1 : 0;
    if (take('>')) return left > sum() ? 1 : 0;
    if (take('~')) return std::abs(left - sum()) < 0.001 ? 1 : 0;
    return left;
  }

  double sum() {
    double result = product();
    while (*at_ == '+' || *at_ == '-') result += *at_++ == '+' ? product() : -product();
    return result;
  }

  double product() {
    double result = value();
    while (*at_ == '*' || *at_ == '/' || *at_ == '%') {
      const char kind = *at_++;
      const double right = value();
      if (kind == '*') {
        result *= right;
      } else {
        wrong_ |= right == 0;
        // The remainder takes the sign of the right side: -1%4 is -1 - 4 * floor(-0.25) = 3, where
        // std::fmod would give -1.
        if (!wrong_) result = kind == '/' ? result / right : result - right * std::floor(result / right);
      }
    }
    return result;
  }

  double value() {
    if (take('-')) return -value();
    if (take('(')) {
      const double result = comparison();
      wrong_ |= !take(')');
      return result;
    }
    if (std::isdigit(static_cast<unsigned char>(*at_)) || *at_ == '.') {
      char* end = nullptr;
      const double result = std::strtod(at_, &end);
      // A lone "." is no number and moves nothing, so it stays unread and read() refuses the
      // formula.
      at_ = end;
      return result;
    }
    std::string name;
    while (std::isalnum(static_cast<unsigned char>(*at_)) || *at_ == '_') name += *at_++;
    if (take('(')) return call(name);
    const auto known = meanings_.find(name);
    if (known != meanings_.end() && known->second.number) return *known->second.number;
    wrong_ = true;
    return 0;
  }

  double call(const std::string& name) {
    std::vector<double> given;
    do given.push_back(comparison());
    while (take(','));
    wrong_ |= !take(')');
    const double first = given[0], second = given.size() > 1 ? given[1] : 0;
    // Angles are given in degrees: sin(90) is 1.
    const double angle = first * std::numbers::pi / 180;
    if (name == "sin") return std::sin(angle);
    if (name == "cos") return std::cos(angle);
    if (name == "abs") return std::abs(first);
    if (name == "floor") return std::floor(first);
    if (name == "sqrt") return std::sqrt(std::max(0.0, first));
    if (name == "min") return std::min(first, second);
    if (name == "max") return std::max(first, second);
    if (name == "rnd") return chance(first + second * 131.7);
    // Both choices are worked out before this point, so "if(1,2,1/0)" gives nothing although the
    // division is not the one chosen.
    if (name == "if" && given.size() == 3) return first != 0 ? second : given[2];
    wrong_ = true;
    return 0;
  }

  const char* at_;
  const Meanings& meanings_;
  bool wrong_ = false;
};

}  // namespace

std::optional<double> calculate(const std::string& formula, const Meanings& meanings) {
  return formula.empty() ? std::nullopt : Reader(formula, meanings).read();
}

}  // namespace pack
