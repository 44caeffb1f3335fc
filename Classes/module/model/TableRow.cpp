/*
 * Picks the kind of table by the end of the file's name and asks that table for the row.
 */
#include "module/model/TableRow.h"

#include "module/PTControl/QNPTController.h"
#include "module/model/QNPbDictListController.h"

namespace {

template <class Key>
const QNTextReader* findRow(const std::string& file, Key key) {
  // The case of the letters counts: a name ending in ".CFG" would be looked up among the
  // dictionaries.
  if (file.ends_with(".cfg")) {
    const QNPTController* table = QNPTController::getPtInCache(file);
    return table ? table->objectForKey(key) : nullptr;
  }
  const QNPbDictListController* table = QNPbDictListController::getPbdInCache(file);
  return table ? table->getDict(key) : nullptr;
}

}  // namespace

const QNTextReader* tableRow(const std::string& file, uint32_t id) { return findRow(file, id); }
const QNTextReader* tableRow(const std::string& file, std::string_view key) { return findRow(file, key); }
