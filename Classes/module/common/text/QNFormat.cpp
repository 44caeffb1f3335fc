#include "module/common/text/QNFormat.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

#include "engine/base/Utf8.h"

namespace QNFormat {

// Walks once through a text and puts the values, in order, into its places.
class Filler {
 public:
  Filler(const std::string& format, const std::vector<Value>& values) : format_(format), values_(values) {}

  std::string run() {
    while (at_ < format_.size()) {
      const size_t percent = std::min(format_.find('%', at_), format_.size());
      out_.append(format_, at_, percent - at_);
      at_ = percent;
      if (at_ < format_.size()) readPlace();
    }
    return std::move(out_);
  }

 private:
  static constexpr int kWidest = 64;  // a file can't ask for megabytes of blanks

  struct Place {
    std::string flags;
    int width = 0;
    int precision = -1;
    char kind = 0;
  };

  void readPlace() {
    size_t end = at_ + 1;
    if (end < format_.size() && format_[end] == '%') {
      out_ += '%';
      at_ += 2;
      return;
    }
    Place place;
    while (isOneOf(end, "-+ 0#")) place.flags += format_[end++];
    place.width = readNumber(end);
    if (isOneOf(end, ".")) place.precision = readNumber(++end);
    while (isOneOf(end, "hlzjtqL")) ++end;  // the length of a value is known here
    if (!isOneOf(end, "sdiuf")) {
      out_ += '%';  // no place for a value: as it is written
      ++at_;
      return;
    }
    place.kind = format_[end];
    at_ = end + 1;
    if (next_ < values_.size()) put(place, values_[next_++]);
  }

  bool isOneOf(size_t at, const char* characters) const {
    return at < format_.size() && std::string_view(characters).find(format_[at]) != std::string_view::npos;
  }

  int readNumber(size_t& at) const {
    int number = 0;
    for (; isOneOf(at, "0123456789"); ++at) number = std::min(number * 10 + (format_[at] - '0'), kWidest);
    return number;
  }

  // The kind that the value has, not the one that the text asks for, decides how it is read.
  void put(const Place& place, const Value& value) {
    if (const auto* text = std::get_if<std::string>(&value.value_)) {
      const size_t most = place.precision >= 0 ? static_cast<size_t>(place.precision) : text->size();
      std::string shown(engine::utf8::firstBytes(*text, most));
      const size_t missing = static_cast<size_t>(place.width) - std::min<size_t>(place.width, shown.size());
      shown.insert(place.flags.find('-') != std::string::npos ? shown.size() : 0, missing, ' ');
      out_ += shown;
      return;
    }
    const bool fraction = place.kind == 'f' || std::holds_alternative<double>(value.value_);
    if (fraction) {
      const double number = std::visit(
          [](const auto& held) -> double {
            if constexpr (std::is_arithmetic_v<std::decay_t<decltype(held)>>) return static_cast<double>(held);
            return 0;
          },
          value.value_);
      // A whole number was asked for: no digits behind the point.
      print(place, "f", place.kind == 'f' || place.kind == 's' ? place.precision : 0, number);
    } else if (const auto* whole = std::get_if<int64_t>(&value.value_)) {
      print(place, "lld", place.kind == 's' ? -1 : place.precision, static_cast<long long>(*whole));
    } else {
      print(place, "llu", place.kind == 's' ? -1 : place.precision,
            static_cast<unsigned long long>(std::get<uint64_t>(value.value_)));
    }
  }

  // The only format that printf sees is made here, of checked parts.
  template <class T>
  void print(const Place& place, const char* conversion, int precision, T number) {
    std::string format = "%" + place.flags;
    if (place.width > 0) format += std::to_string(place.width);
    if (precision >= 0) format += "." + std::to_string(precision);
    format += conversion;
    char buffer[512];
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
#pragma GCC diagnostic ignored "-Wformat-security"
    const int length = std::snprintf(buffer, sizeof(buffer), format.c_str(), number);
#pragma GCC diagnostic pop
    out_.append(buffer, static_cast<size_t>(std::clamp(length, 0, static_cast<int>(sizeof(buffer)) - 1)));
  }

  const std::string& format_;
  const std::vector<Value>& values_;
  size_t at_ = 0;
  size_t next_ = 0;
  std::string out_;
};

std::string toString(double number) { return (std::ostringstream() << number).str(); }

std::string fill(const std::string& format, const std::vector<Value>& values) { return Filler(format, values).run(); }

}  // namespace QNFormat
