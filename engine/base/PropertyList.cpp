/*
 * Turns XML property lists into a tree of values and reads that tree. A file's bytes go to the
 * parser, the optional outer element is stepped over, and the rest is converted recursively,
 * dictionaries and arrays calling back into the same reader. Numbers and truth values stay text
 * until somebody asks for them, and a failed lookup or conversion ends in a shared empty value or
 * the caller's fallback.
 */
#include "engine/base/PropertyList.h"

#include <tinyxml2.h>

#include <charconv>
#include <cmath>
#include <limits>

#include "engine/base/Log.h"
#include "engine/base/Number.h"
#include "engine/services/Files.h"

namespace engine {
namespace {

// Drops what std::from_chars would refuse at the front, white space and a plus sign. What trails
// may stay, since the number parsers stop there by themselves.
std::string_view trimmed(std::string_view text) {
  const size_t first = text.find_first_not_of(" \t\r\n");
  if (first == std::string_view::npos) return {};
  text.remove_prefix(first);
  if (text.starts_with('+')) text.remove_prefix(1);
  return text;
}

// Joins the text directly inside the element, since a comment can split it into several nodes.
// Text of nested elements is left out.
std::string textOf(const tinyxml2::XMLElement& element) {
  std::string text;
  for (const auto* node = element.FirstChild(); node; node = node->NextSibling()) {
    if (const auto* part = node->ToText()) text += part->Value();
  }
  return text;
}

Value read(const tinyxml2::XMLElement& element);

Value readDictionary(const tinyxml2::XMLElement& element) {
  Value::Dictionary dictionary;
  const auto* key = element.FirstChildElement();
  while (key) {
    const auto* value = key->NextSiblingElement();
    if (std::string_view(key->Name()) != "key" || !value) {
      // Moves on by one element, not two, so a stray element before a key doesn't shift the pairs
      // after it. A last key without a value ends the loop here.
      key = value;  // something without a name: nobody could ask for it
      continue;
    }
    dictionary.set(textOf(*key), read(*value));
    key = value->NextSiblingElement();
  }
  return dictionary;
}

Value read(const tinyxml2::XMLElement& element) {
  const std::string_view kind = element.Name();
  if (kind == "dict") return readDictionary(element);
  if (kind == "array") {
    Value::List list;
    for (const auto* item = element.FirstChildElement(); item; item = item->NextSiblingElement()) {
      list.push_back(read(*item));
    }
    return list;
  }
  if (kind == "true" || kind == "false") return std::string(kind);
  return textOf(element);
}

// Failed lookups return a reference to this, so it has to outlast the call.
const Value kNothing;

}  // namespace

const std::string& Value::text() const {
  static const std::string empty;
  const auto* text = std::get_if<std::string>(&data_);
  return text ? *text : empty;
}

int Value::toInt(int fallback) const {
  const std::string_view digits = trimmed(text());
  int number = 0;
  const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  // Trailing characters are accepted, so "12.7" gives 12; a number too large for an int gives the
  // fallback.
  return result.ec == std::errc() ? number : fallback;
}

float Value::toFloat(float fallback) const {
  std::string_view digits = trimmed(text());
  const std::optional<double> number = takeNumber(digits);
  // The range is checked before the cast, as a double like 1e39 fits no float.
  return number && std::abs(*number) <= std::numeric_limits<float>::max() ? static_cast<float>(*number) : fallback;
}

bool Value::toBool(bool fallback) const {
  const std::string& word = text();
  if (word == "true") return true;
  if (word == "false") return false;
  // The fallback travels as 1 or 0 and comes back when the text is no number. "2" counts as true.
  return toInt(fallback ? 1 : 0) != 0;
}

const Value::List& Value::list() const {
  static const List empty;
  const auto* list = std::get_if<List>(&data_);
  return list ? *list : empty;
}

const Value::Dictionary& Value::dictionary() const {
  static const Dictionary empty;
  const auto* dictionary = std::get_if<Dictionary>(&data_);
  return dictionary ? *dictionary : empty;
}

const Value& Value::operator[](const std::string& key) const {
  const Value* value = dictionary().find(key);
  return value ? *value : kNothing;
}

const Value& Value::operator[](size_t index) const {
  const List& items = list();
  return index < items.size() ? items[index] : kNothing;
}

Value parsePropertyList(std::string_view xml, std::string_view nameForLog) {
  const std::string name(nameForLog.empty() ? "property list" : nameForLog);
  tinyxml2::XMLDocument document;
  if (document.Parse(xml.data(), xml.size()) != tinyxml2::XML_SUCCESS) {
    logf("%s: damaged property list, line %d", name.c_str(), document.ErrorLineNum());
    return {};
  }
  const auto* root = document.RootElement();
  // A bare dictionary or array as the root is read just as well.
  if (root && std::string_view(root->Name()) == "plist") root = root->FirstChildElement();
  if (!root) {
    logf("%s: empty property list", name.c_str());
    return {};
  }
  return read(*root);
}

Value readPropertyList(const std::string& file) {
  const auto bytes = files::read(file);
  if (!bytes) {
    logf("%s: property list not found", file.c_str());
    return {};
  }
  return parsePropertyList(*bytes, file);
}

}  // namespace engine
