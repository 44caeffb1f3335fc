#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "Pt/QNPbDict.pb.h"
#include "engine/base/PropertyList.h"
#include "engine/base/Ref.h"
#include "module/model/QNTableCache.h"
#include "module/model/QNTextReader.h"

// Texts and further dictionaries by key, in the order of the file they come from: a dictionary table (".pbd") or an
// XML property list. A list inside a property list is a dictionary with the keys "0", "1" and so on.
class QNDictionary : public engine::Ref, public QNTextReader, public QNCellReader {
 public:
  // Both are null, with a log line, when the file is missing or damaged.
  static engine::Ptr<QNDictionary> createWithPbd(const std::string& path);
  // A property list; or, where that doesn't exist, the dictionary table beside it that ends in ".pbd".
  static engine::Ptr<QNDictionary> createWithContentsOfFile(const std::string& path);
  bool load(const std::string& path);  // a dictionary table
  bool isLoaded() const { return !entries_.empty(); }

  std::string getString(std::string_view key) const override;
  const std::string* findText(std::string_view key) const;  // null when there is none
  const QNDictionary* getDict(std::string_view key) const;  // null, with a log line, when the key is missing
  const QNDictionary* getDict(uint32_t key) const { return getDict(std::to_string(key)); }
  unsigned count() const { return static_cast<unsigned>(entries_.size()); }
  std::string keyAtIndex(unsigned index) const;             // "" beyond the end
  const QNDictionary* objectAtIndex(unsigned index) const;  // null beyond the end and for a text

  // For people to read.
  std::string toString() const;
  void dumpInfo() const;  // into the log

  // The dictionaries that are kept from the loading screen on.
  static bool loadPbdInResThread(const std::string& path);
  static const QNDictionary* getDictInCache(const std::string& path);

 private:
  struct Entry {
    std::string key;
    std::string text;
    engine::Ptr<QNDictionary> child;
  };

  void fill(const QNPbDict& list);
  void fill(const engine::Value& value);
  void add(Entry entry);
  const Entry* find(std::string_view key) const;
  const QNTextReader* findRow(std::string_view key) const override;

  std::vector<Entry> entries_;
  std::unordered_map<std::string, unsigned> index_;
};

class QNDictionaryController : public QNTableCache<QNDictionary> {};
