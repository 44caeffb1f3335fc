/*
 * Keeps two sets of named texts, settings and secrets, each in its own Store with its own file. A
 * Store reads its file on first use, answers from memory after that and rewrites the whole file in
 * flush when something has changed. Settings wait for an explicit flush, while secrets::set
 * flushes at once. Numbers and truth values are stored as text and parsed on reading, with the
 * fallback for what doesn't parse.
 */
#include "engine/services/Settings.h"

#include <charconv>
#include <map>
#include <utility>

#include "engine/base/Log.h"
#include "engine/services/Files.h"

namespace engine {
namespace {

// Texts by name in one small file of the writable path, a line each: name=text.
class Store {
 public:
  Store(const char* fileName, bool onlyForUser) : fileName_(fileName), onlyForUser_(onlyForUser) {}

  // The pointer leads into the map and holds until that key is removed or the store reloaded; the
  // getters below copy from it at once.
  const std::string* find(const std::string& key) {
    load();
    const auto found = values_.find(key);
    return found == values_.end() ? nullptr : &found->second;
  }

  void set(const std::string& key, const std::string& value) {
    load();
    // A new key is filled by try_emplace itself. For a known one an equal value ends here, so
    // setting the same again causes no write.
    const auto [place, isNew] = values_.try_emplace(key, value);
    if (!isNew && place->second == value) return;
    place->second = value;
    changed_ = true;
  }

  void remove(const std::string& key) {
    load();
    if (values_.erase(key) > 0) changed_ = true;
  }

  // What can't be written now is tried again with the next flush.
  void flush() {
    // A change implies an earlier load(), so `path_` is set whenever this goes on.
    if (!changed_) return;
    std::string text;
    for (const auto& [key, value] : values_) text += escape(key) + '=' + escape(value) + '\n';
    if (files::writeWhole(path_, text, onlyForUser_)) changed_ = false;
  }

  // Changes that weren't flushed are lost. The next access reads the file again and asks anew for
  // the writable path.
  void reload() {
    values_.clear();
    loaded_ = changed_ = false;
  }

 private:
  void load() {
    if (loaded_) return;
    loaded_ = true;
    path_ = files::getWritablePath() + fileName_;
    const std::string text = files::read(path_).value_or("");
    int damaged = 0;
    for (size_t start = 0; start < text.size();) {
      // The last line may lack its '\n'. With "a=1\nb=2" the second find gives npos, min makes it
      // 7, and `start` becomes 8, which ends the loop.
      const size_t end = std::min(text.find('\n', start), text.size());
      if (!readLine(text.substr(start, end - start))) ++damaged;
      start = end + 1;
    }
    if (damaged > 0) logf("settings: %s is damaged, %d lines left out", path_.c_str(), damaged);
  }

  bool readLine(const std::string& line) {
    // escape() writes '=' as "\e", so the first bare one separates key and text. A raw zero byte
    // is never written either and marks a damaged line. When a key occurs twice, the later line
    // wins.
    const size_t equals = line.find('=');
    if (equals == std::string::npos || line.find('\0') != std::string::npos) return false;
    values_[unescape(line.substr(0, equals))] = unescape(line.substr(equals + 1));
    return true;
  }

  // Keeps every entry on one line with one bare '=': the key "a=b" is written as "a\eb".
  static std::string escape(const std::string& text) {
    std::string result;
    for (const char c : text) {
      switch (c) {
        case '\\':
          result += "\\\\";
          break;
        case '\n':
          result += "\\n";
          break;
        case '=':
          result += "\\e";
          break;
        case '\0':
          result += "\\0";
          break;
        default:
          result += c;
      }
    }
    return result;
  }

  static std::string unescape(const std::string& text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
      // A lone backslash at the very end stays as it is. An unknown pair loses its backslash,
      // which is also how a doubled one becomes single.
      if (text[i] != '\\' || i + 1 == text.size()) {
        result += text[i];
        continue;
      }
      switch (text[++i]) {
        case 'n':
          result += '\n';
          break;
        case 'e':
          result += '=';
          break;
        case '0':
          result += '\0';
          break;
        default:
          result += text[i];
      }
    }
    return result;
  }

  // The pointer is kept, not the text, so the name must outlive the store, as a literal does.
  const char* const fileName_;
  const bool onlyForUser_;
  std::map<std::string, std::string> values_;
  std::string path_;
  bool loaded_ = false;
  bool changed_ = false;
};

Store& settingsStore() {
  static Store store("settings.txt", false);
  return store;
}

Store& secretStore() {
  static Store store("secrets.txt", true);
  return store;
}

}  // namespace

namespace settings {

std::string getText(const std::string& key, const std::string& fallback) {
  const std::string* value = settingsStore().find(key);
  return value ? *value : fallback;
}

int getInt(const std::string& key, int fallback) {
  const std::string* value = settingsStore().find(key);
  if (!value) return fallback;
  int number = 0;
  const auto [end, error] = std::from_chars(value->data(), value->data() + value->size(), number);
  // The whole text must be a number: "12" gives 12, while "12px", "" or a value too big for an int
  // give the fallback.
  return error == std::errc() && end == value->data() + value->size() ? number : fallback;
}

// Accepts 1 and 0 too, so what setInt stored as 1 reads as true.
bool getBool(const std::string& key, bool fallback) {
  const std::string* value = settingsStore().find(key);
  if (!value) return fallback;
  if (*value == "true" || *value == "1") return true;
  if (*value == "false" || *value == "0") return false;
  return fallback;
}

void setText(const std::string& key, const std::string& value) { settingsStore().set(key, value); }
void setInt(const std::string& key, int value) { settingsStore().set(key, std::to_string(value)); }
void setBool(const std::string& key, bool value) { settingsStore().set(key, value ? "true" : "false"); }
void remove(const std::string& key) { settingsStore().remove(key); }
void flush() { settingsStore().flush(); }
void reload() { settingsStore().reload(); }

}  // namespace settings

namespace secrets {

std::string get(const std::string& name) {
  const std::string* value = secretStore().find(name);
  return value ? *value : std::string();
}

void set(const std::string& name, const std::string& value) {
  if (value.empty()) {
    secretStore().remove(name);
  } else {
    secretStore().set(name, value);
  }
  // Runs even if the value was the same, which gives an earlier failed write another try.
  secretStore().flush();
}

void reload() { secretStore().reload(); }

}  // namespace secrets
}  // namespace engine
