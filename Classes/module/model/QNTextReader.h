#pragma once

#include <cstdint>
#include <source_location>
#include <string>
#include <string_view>

// Texts by key, read as the type that the caller wants: a row of a table, a dictionary.
// Nothing here fails: what isn't there reads as "", 0 or false.
class QNTextReader {
 public:
  virtual ~QNTextReader() = default;

  virtual std::string getString(std::string_view key) const = 0;
  std::string getCStrWithDefault(std::string_view key, std::string_view fallback) const;  // also for an empty text
  int32_t getInt(std::string_view key) const { return toInt(getString(key)); }
  uint32_t getUInt(std::string_view key) const { return toUInt(getString(key)); }
  float getFloat(std::string_view key) const { return toFloat(getString(key)); }
  double getDouble(std::string_view key) const { return toDouble(getString(key)); }
  virtual bool getBool(std::string_view key) const;  // true unless empty, "0" or "false"

  // The number that a text begins with. What doesn't fit into 32 bits wraps around, so that -1 is all ones.
  static uint32_t toUInt(std::string_view text);
  static int32_t toInt(std::string_view text) { return static_cast<int32_t>(toUInt(text)); }
  static double toDouble(std::string_view text);  // 0 for "nan" and "inf"
  static float toFloat(std::string_view text);    // and for what is too large to become an int later on
};

// Single cells by row and column: what all tables have in common. A missing row is logged with the caller's place.
class QNCellReader {
 public:
  using Place = std::source_location;
  virtual ~QNCellReader() = default;

  std::string getChildDictValueForKey(std::string_view row, std::string_view column,
                                      Place place = Place::current()) const;
  std::string getChildCCStringValueForKey(uint32_t row, std::string_view column, Place place = Place::current()) const;
  uint32_t getChildUintValueForKey(uint32_t row, std::string_view column, Place place = Place::current()) const;
  float getChildFloatValueForKey(uint32_t row, std::string_view column, Place place = Place::current()) const;

 protected:
  virtual const QNTextReader* findRow(std::string_view key) const = 0;  // null when there is none
};
