/*
 * Reads typed values out of parsed JSON objects and gathers what is wrong into one error instead
 * of stopping at once. A reader made for a nested object shares its parent's error through a
 * shared pointer, so a failure in one shows in ok() of them all. The getters look their key up
 * with find, which also notes it as known, and return the fallback when the key is missing or its
 * value is wrong. The owner asks logFailure at the end, and the destructor of a reader without
 * failure then reports the keys that were never looked up.
 */
#include "engine/ui/JsonReader.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/base/Log.h"
#include "engine/services/Files.h"

namespace engine {

std::optional<JsonReader::Json> JsonReader::readFile(const std::string& file, const char* kind) {
  const std::optional<std::string> bytes = files::read(file);
  if (!bytes) {
    logf("%s %s: there is no such file", kind, file.c_str());
    return {};
  }
  try {
    // The last two arguments make a syntax error throw, which the catch below relies on, and let
    // comments pass.
    Json json = Json::parse(*bytes, nullptr, true, true);
    if (json.is_object()) return json;
    logf("%s %s: damaged: it isn't an object", kind, file.c_str());
  } catch (const Json::exception& error) {
    // What went wrong names line and column; the part of the text that it quotes may be long or binary.
    std::string what = error.what();
    what = what.substr(what.starts_with('[') ? what.find(']') + 2 : 0, 120);
    // Bytes above 127 are caught whether char is signed or not: they compare either below the
    // space or above the tilde.
    std::ranges::replace_if(
        what, [](char c) { return c < ' ' || c > '~'; }, '?');
    logf("%s %s: damaged: %s", kind, file.c_str(), what.c_str());
  }
  return {};
}

// The object is held by reference and the kind as a bare pointer, so both must outlive the reader.
JsonReader::JsonReader(const Json& object, const char* kind, const std::string& file)
    : object_(object), kind_(kind), file_(file), error_(std::make_shared<std::string>()) {}

// Places join into a path: a reader for "icon" under one at "shop" reports "shop/icon". A value
// that is no object fails here, and the getters then return their fallbacks, for find gives null.
JsonReader::JsonReader(const Json& object, const JsonReader& parent, const std::string& place)
    : object_(object),
      kind_(parent.kind_),
      file_(parent.file_),
      place_(parent.place_.empty() ? place : parent.place_ + "/" + place),
      error_(parent.error_) {
  if (!object.is_object()) fail("isn't an object");
}

JsonReader::~JsonReader() {
  // After a failure the caller may have stopped reading early, and keys it never reached would be
  // reported as unknown.
  if (!ok() || !object_.is_object()) return;
  for (const auto& [key, value] : object_.items()) {
    if (std::ranges::find(known_, key) != known_.end()) continue;
    logf("%s %s: unknown key \"%s\"%s%s", kind_, file_.c_str(), key.substr(0, 60).c_str(), place_.empty() ? "" : " at ",
         place_.c_str());
  }
}

// The text must not be empty when the place is, since ok() tells a failure by the error not being
// empty.
void JsonReader::fail(const std::string& what) {
  if (!ok()) return;
  constexpr size_t kMost = 80;  // of a deep place its end says most
  const std::string place = place_.size() > kMost ? "..." + place_.substr(place_.size() - kMost) : place_;
  *error_ = (place.empty() ? "" : place + ": ") + what;
}

bool JsonReader::logFailure() const {
  if (ok()) return false;
  logf("%s %s: damaged: %s", kind_, file_.c_str(), error_->c_str());
  return true;
}

// The pointer leads into object_ itself, so it is valid only as long as that object stays
// unchanged.
const JsonReader::Json* JsonReader::find(const char* key) {
  if (!object_.is_object()) return nullptr;
  known_.emplace_back(key);
  const auto found = object_.find(key);
  return found == object_.end() ? nullptr : &*found;
}

// This doesn't note the key as known: one that is only tested here still gets the destructor's log
// line.
bool JsonReader::has(const char* key) const { return object_.is_object() && object_.contains(key); }

std::optional<float> JsonReader::toNumber(const Json& value) const {
  if (!value.is_number()) return {};
  const double number = value.get<double>();
  // The limit is checked on the double, before it is narrowed: 1e300 would not fit a float.
  if (!std::isfinite(number) || std::abs(number) > kLargest) return {};
  return static_cast<float>(number);
}

// Both limits are inclusive. The fallback isn't checked against them.
float JsonReader::number(const char* key, float fallback, float lowest, float highest) {
  const Json* value = find(key);
  if (!value) return fallback;
  const std::optional<float> number = toNumber(*value);
  if (number && *number >= lowest && *number <= highest) return *number;
  fail(std::string(key) + " must be a number in its range");
  return fallback;
}

int JsonReader::integer(const char* key, int fallback) {
  const Json* value = find(key);
  if (!value) return fallback;
  // Anything but a number becomes NaN, which fails the comparisons below and so ends in the error.
  // 3.0 passes as 3, while 3.5 differs from its floor and is refused.
  const double number = value->is_number() ? value->get<double>() : std::nan("");
  if (number >= std::numeric_limits<int>::min() && number <= std::numeric_limits<int>::max() &&
      number == std::floor(number)) {
    return static_cast<int>(number);
  }
  fail(std::string(key) + " must be a whole number");
  return fallback;
}

bool JsonReader::flag(const char* key, bool fallback) {
  const Json* value = find(key);
  if (!value) return fallback;
  if (value->is_boolean()) return value->get<bool>();
  fail(std::string(key) + " must be true or false");
  return fallback;
}

std::string JsonReader::text(const char* key, const std::string& fallback) {
  const Json* value = find(key);
  if (!value) return fallback;
  if (value->is_string()) return value->get<std::string>();
  fail(std::string(key) + " must be a text");
  return fallback;
}

Vec2 JsonReader::pair(const char* key, Vec2 fallback) {
  const Json* value = find(key);
  if (!value) return fallback;
  const bool two = value->is_array() && value->size() == 2;
  // A value that isn't a list of two is tried as a single number for both: 5 gives (5, 5), and a
  // list of three is no number and fails.
  const std::optional<float> x = toNumber(two ? (*value)[0] : *value);
  const std::optional<float> y = toNumber(two ? (*value)[1] : *value);
  if (x && y) return {*x, *y};
  fail(std::string(key) + " must be two numbers");
  return fallback;
}

Size JsonReader::size(const char* key, Size fallback) {
  const Vec2 both = pair(key, {fallback.width, fallback.height});
  if (both.x >= 0 && both.y >= 0) return {both.x, both.y};
  fail(std::string(key) + " must not be negative");
  return fallback;
}

Color3 JsonReader::color(const char* key, Color3 fallback) {
  const Json* value = find(key);
  if (!value) return fallback;
  if (value->is_array() && value->size() == 3) {
    const auto isByte = [](const Json& part) {
      return part.is_number() && part.get<double>() >= 0 && part.get<double>() <= 255;
    };
    if (std::ranges::all_of(*value, isByte)) {
      // Fractions are dropped, so 254.9 becomes 254.
      const auto byte = [&](size_t i) { return static_cast<uint8_t>((*value)[i].get<double>()); };
      return {byte(0), byte(1), byte(2)};
    }
  }
  if (value->is_string()) {
    const auto& hex = value->get_ref<const std::string&>();
    // The characters are checked first because stoul would also take a sign or spaces and throws
    // when it finds no digits.
    if (hex.size() == 7 && hex[0] == '#' && hex.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos) {
      const unsigned long all = std::stoul(hex.substr(1), nullptr, 16);
      // The casts keep the lowest byte of each shift: "#ff8000" gives 255, 128 and 0.
      return {static_cast<uint8_t>(all >> 16), static_cast<uint8_t>(all >> 8), static_cast<uint8_t>(all)};
    }
  }
  fail(std::string(key) + " must be [red, green, blue] or \"#rrggbb\"");
  return fallback;
}

// The words are compared exactly, including case. The list gathered on the way is used only for
// the error message.
int JsonReader::choice(const char* key, const std::vector<const char*>& words, int fallback) {
  const Json* value = find(key);
  if (!value) return fallback;
  std::string all;
  for (size_t i = 0; i < words.size(); ++i) {
    if (value->is_string() && value->get_ref<const std::string&>() == words[i]) return static_cast<int>(i);
    all += (i == 0 ? "" : ", ") + std::string(words[i]);
  }
  fail(std::string(key) + " must be one of " + all);
  return fallback;
}

const JsonReader::Json& JsonReader::list(const char* key) {
  // The result is a reference, so the empty list must outlive the call; being static, it does.
  static const Json none = Json::array();
  const Json* value = find(key);
  if (value && value->is_array()) return *value;
  if (value) fail(std::string(key) + " must be a list");
  return none;
}

const JsonReader::Json& JsonReader::object(const char* key) {
  static const Json none = Json::object();
  const Json* value = find(key);
  if (value && value->is_object()) return *value;
  if (value) fail(std::string(key) + " must be an object");
  return none;
}

}  // namespace engine
