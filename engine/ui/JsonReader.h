#pragma once

#include <memory>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"

namespace engine {

// Reads one object of a JSON file that people write by hand. Every value has a default; a wrong one is remembered as
// the file's error, with its place, and an unknown key is a log line. All objects of a file share one error.
class JsonReader {
 public:
  using Json = nlohmann::json;

  // The whole file; nothing, with one log line, when it is missing or no JSON object. `//` comments are allowed.
  static std::optional<Json> readFile(const std::string& file, const char* kind);

  JsonReader(const Json& object, const char* kind, const std::string& file);
  JsonReader(const Json& object, const JsonReader& parent, const std::string& place);
  ~JsonReader();  // logs the keys that nobody asked for
  JsonReader(const JsonReader&) = delete;
  JsonReader& operator=(const JsonReader&) = delete;

  bool has(const char* key) const;
  float number(const char* key, float fallback, float lowest = -kLargest, float highest = kLargest);
  int integer(const char* key, int fallback);
  bool flag(const char* key, bool fallback);
  std::string text(const char* key, const std::string& fallback = {});
  Vec2 pair(const char* key, Vec2 fallback);  // [x, y], or one number for both
  Size size(const char* key, Size fallback);
  Color3 color(const char* key, Color3 fallback);  // [r, g, b] or "#rrggbb"
  // One of some words: its place among them.
  int choice(const char* key, const std::vector<const char*>& words, int fallback);
  const Json& list(const char* key);    // empty when there is none
  const Json& object(const char* key);  // the same

  void fail(const std::string& what);  // the first failure counts
  bool ok() const { return error_->empty(); }
  bool logFailure() const;  // true, with one log line, when something was wrong

  static constexpr float kLargest = 1e6f;

 private:
  const Json* find(const char* key);
  std::optional<float> toNumber(const Json& value) const;

  const Json& object_;
  const char* kind_;
  std::string file_;
  std::string place_;
  std::shared_ptr<std::string> error_;
  std::vector<std::string> known_;
};

}  // namespace engine
