#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Ref.h"
#include "module/model/QNTableCache.h"
#include "module/model/QNTextReader.h"

// A row of a typed table, read by the names of its columns (see the schemas in Pt/). It belongs to its table and is
// good for as long as somebody holds that.
class QNPTDelegateGetCCString : public QNTextReader {};

// The rows of one typed table, whatever its schema is.
class QNPTDelegateGetItem {
 public:
  virtual ~QNPTDelegateGetItem() = default;

  virtual unsigned count() const = 0;
  virtual const QNPTDelegateGetCCString* objectAtIndex(unsigned index) const = 0;  // in the order of the file
  virtual uint32_t idAtIndex(unsigned index) const = 0;
  virtual const QNPTDelegateGetCCString* objectForId(uint32_t id) const = 0;  // of several the first, else null
};

// A typed table (".cfg"). Which of the fifteen it is follows from its file's name. Read-only once it is loaded; without
// its file, or under any other name, it has no rows.
class QNPTController : public engine::Ref, public QNCellReader {
 public:
  static engine::Ptr<QNPTController> create(const std::string& path);  // null when the file can't be read
  // The same table written as a property list, "xml/Monster.xml": a dictionary of cells for each row.
  static engine::Ptr<QNPTController> createWithDict(const std::string& path);
  bool load(const std::string& path);
  bool isLoaded() const { return table_ != nullptr; }

  // The row with this id, written as it is in the file: a decimal number without leading zeros.
  const QNPTDelegateGetCCString* objectForKey(std::string_view key) const;
  const QNPTDelegateGetCCString* objectForKey(uint32_t id) const { return table_ ? table_->objectForId(id) : nullptr; }
  unsigned count() const { return table_ ? table_->count() : 0; }
  std::string keyAtIndex(unsigned index) const;  // "" beyond the end
  const QNPTDelegateGetCCString* objectAtIndex(unsigned index) const;

  // The tables that are kept from the loading screen on.
  static bool loadPtInResThread(const std::string& path);
  static const QNPTController* getPtInCache(const std::string& path);

 private:
  struct Kind;
  static const Kind* kindOf(const std::string& path, const char* ending);
  const QNTextReader* findRow(std::string_view key) const override;  // the key is read as a number

  std::unique_ptr<QNPTDelegateGetItem> table_;
  const Kind* kind_ = nullptr;
};

class QNPTCache : public QNTableCache<QNPTController> {};
