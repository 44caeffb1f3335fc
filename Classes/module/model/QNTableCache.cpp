/*
 * Reads a table file whole and tests it in order of cost, so `parse` never gets fewer than 10
 * bytes.
 */
#include "module/model/QNTableCache.h"

#include "QNModel.h"

bool qnReadTable(const std::string& path, const std::function<bool(const std::string& bytes)>& parse) {
  constexpr size_t kSmallest = 10;  // bytes
  const auto bytes = engine::files::read(path);
  if (bytes && bytes->size() >= kSmallest && parse(*bytes)) return true;
  QNModel::writeToLogFile("initWithPdb :%s load error", path.c_str());
  return false;
}
