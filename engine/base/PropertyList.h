#pragma once

#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/OrderedMap.h"

namespace engine {

// One value of a property list: a text, a list or a dictionary. Reading what isn't there gives an empty value,
// so that a chain of lookups never fails.
class Value {
 public:
  using List = std::vector<Value>;
  using Dictionary = OrderedMap<std::string, Value>;

  Value() = default;
  Value(std::string text) : data_(std::move(text)) {}
  Value(List list) : data_(std::move(list)) {}
  Value(Dictionary dictionary) : data_(std::move(dictionary)) {}

  bool isText() const { return std::holds_alternative<std::string>(data_); }
  bool isDictionary() const { return std::holds_alternative<Dictionary>(data_); }
  explicit operator bool() const { return !std::holds_alternative<std::monostate>(data_); }

  const std::string& text() const;  // "" for anything but a text
  int toInt(int fallback = 0) const;
  float toFloat(float fallback = 0) const;
  bool toBool(bool fallback = false) const;  // property lists say true, games also write 1
  const List& list() const;
  const Dictionary& dictionary() const;
  const Value& operator[](const std::string& key) const;
  const Value& operator[](size_t index) const;

 private:
  std::variant<std::monostate, std::string, List, Dictionary> data_;
};

// Reads an XML property list; an empty value and one log line when it is damaged.
Value parsePropertyList(std::string_view xml, std::string_view nameForLog = {});
// The same from a file, found through the search paths.
Value readPropertyList(const std::string& file);

}  // namespace engine
