/*
 * Reads the girl pets and the effects of their levels from two tables, giving callers a valid row
 * even for an unknown key.
 */
#include "module/BangPai/girlPet/GirlPets.h"

#include "QNModel.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/TableRow.h"

namespace {

constexpr const char* kGirls = "xml/Beauty.pbd";

const QNTextReader& rowOf(const char* path, uint32_t key) {
  // Static, because callers get a reference to it that has to outlive the call.
  static const QNPbdRow empty(&QNPbDict::default_instance());
  const QNTextReader* row = tableRow(path, key);
  return QNModel::breakIf(!row) ? empty : *row;
}

}  // namespace

// One of the table's keys is its version.
uint32_t girlPets::count() {
  const QNPbDictListController* table = QNPbDictListController::getPbdInCache(kGirls);
  // Without the test, an empty table's 0 - 1 would wrap to a huge count.
  return table && table->count() > 0 ? table->count() - 1 : 0;
}

const QNTextReader& girlPets::row(uint32_t id) { return rowOf(kGirls, id); }

const QNTextReader& girlPets::levelRow(uint32_t level) { return rowOf("xml/BeautyEffect.pbd", level); }
