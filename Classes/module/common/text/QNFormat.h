#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

// Fills texts that come from data files or the server and hold places for values: "%s", "%d", "%u", "%f" with their
// flags, width and precision, and "%%". Such a text is never given to printf: what it asks for too much stays empty,
// what it doesn't know stays as it is written, and values it has no place for are left out.
//   QNFormat::text(say("leftday"), days)
namespace QNFormat {

class Value {
 public:
  template <std::signed_integral T>
  Value(T number) : value_(static_cast<int64_t>(number)) {}
  template <std::unsigned_integral T>
  Value(T number) : value_(static_cast<uint64_t>(number)) {}
  template <std::floating_point T>
  Value(T number) : value_(static_cast<double>(number)) {}
  Value(std::string text) : value_(std::move(text)) {}
  Value(const char* text) : value_(std::string(text ? text : "")) {}

 private:
  friend class Filler;
  std::variant<int64_t, uint64_t, double, std::string> value_;
};

std::string fill(const std::string& format, const std::vector<Value>& values);

std::string toString(double number);  // to six digits, without zeros at the end

template <class... Values>
std::string text(const std::string& format, Values&&... values) {
  return fill(format, {Value(std::forward<Values>(values))...});
}

}  // namespace QNFormat
