#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "Pt/QNPbDict.pb.h"
#include "engine/base/Ref.h"
#include "module/model/QNTableCache.h"
#include "module/model/QNTextReader.h"

class QNDictionary;

// A row of a dictionary table: texts by column, looked for in the order of the file. It belongs to its table.
class QNPbdRow : public QNTextReader {
 public:
  explicit QNPbdRow(const QNPbDict* list) : list_(list) {}

  std::string getString(std::string_view key) const override;
  bool getBool(std::string_view key) const override;  // a column that is there, but empty, is true
  unsigned count() const { return static_cast<unsigned>(list_->elements_size()); }
  std::string getPbDictString() const;  // for people to read

 protected:
  const QNPbElement* find(std::string_view key) const;
  const QNPbDict* list_;
};

// A dictionary table (".pbd"): rows of texts by key, with an element "version" before them. Most static data of the
// game comes this way. Read-only once it is loaded.
class QNPbDictListController : public engine::Ref, public QNPbdRow, public QNCellReader {
 public:
  QNPbDictListController() : QNPbdRow(&file_) {}
  // Null when the file is missing, too short or damaged.
  static engine::Ptr<QNPbDictListController> createWithPdbAndHash(const std::string& path);
  static engine::Ptr<QNPbDictListController> createWithQNDict(const QNDictionary& dictionary);
  static bool writeToFile(const std::string& path, const std::string& bytes);
  bool load(const std::string& path);
  bool isLoaded() const { return !rows_.empty(); }

  const QNPbdRow* getDict(std::string_view key) const;
  const QNPbdRow* getDict(uint32_t key) const { return getDict(std::to_string(key)); }
  const QNPbdRow* objectAtIndex(unsigned index) const;  // 0 is "version", which is no row
  std::string keyAtIndex(unsigned index) const;         // "" beyond the end

  // The tables that are kept from the loading screen on.
  static bool loadPbdInResThread(const std::string& path);
  static const QNPbDictListController* getPbdInCache(const std::string& path);

 private:
  void hashPbdDictElement();
  const QNTextReader* findRow(std::string_view key) const override { return getDict(key); }

  QNPbDict file_;
  std::vector<QNPbdRow> rows_;  // one for each element
  std::unordered_map<std::string_view, unsigned> index_;
};

class QNPbdController : public QNTableCache<QNPbDictListController> {};
