/*
 * Copies a file after parsing it when its extension, matched with exact case, names a JSON or XML
 * format.
 */
#include "Copies.h"

#include <tinyxml2.h>

#include <algorithm>
#include <nlohmann/json.hpp>

namespace pack {
namespace {

bool checkJson(const Path& source, const std::string& text) {
  try {
    // The last argument lets comments pass; they stay in the copy.
    return !nlohmann::json::parse(text, nullptr, true, true).is_discarded();
  } catch (const nlohmann::json::parse_error& error) {
    // Lines are counted up to the byte where parsing stopped, held within the text.
    const auto end = text.begin() + static_cast<std::ptrdiff_t>(std::min(error.byte, text.size()));
    return fail(source, 1 + static_cast<int>(std::count(text.begin(), end, '\n')), error.what());
  }
}

bool checkXml(const Path& source, const std::string& text) {
  tinyxml2::XMLDocument document;
  if (document.Parse(text.data(), text.size()) == tinyxml2::XML_SUCCESS) return true;
  return fail(source, document.ErrorLineNum(), document.ErrorStr());
}

}  // namespace

bool copyChecked(const Path& source, const Path& target) {
  const auto text = readFile(source);
  if (!text) return false;
  const std::string kind = source.extension();
  if ((kind == ".json" || kind == ".ExportJson") && !checkJson(source, *text)) return false;
  if ((kind == ".xml" || kind == ".plist" || kind == ".tmx") && !checkXml(source, *text)) return false;
  // Written after the checks, so a damaged source leaves the target as it was.
  return writeFile(target, *text);
}

}  // namespace pack
