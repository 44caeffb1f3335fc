/*
 * Looks up how a role appears in the role table, whose row keys are put together from level, job
 * and sex. Pictures and offsets come through `findRow`; `getKnownLevel` first brings a level down
 * to one that the table has.
 */
#include "module/model/QNRoleModel.h"

#include <algorithm>

#include "Hub.h"
#include "module/PTControl/QNPTController.h"

uint32_t QNRoleModel::getKnownLevel(uint32_t level) {
  const QNPTController* table = hub().getRoleDict();
  uint32_t highest = 0;
  for (unsigned i = 0; table && i < table->count(); ++i) {
    // Dividing drops job and sex: key 4531 gives level 45.
    highest = std::max(highest, QNTextReader::toUInt(table->keyAtIndex(i)) / 100);
  }
  return std::min(level, highest);
}

const QNTextReader* QNRoleModel::findRow(uint32_t job, bool male, uint32_t level) {
  const QNPTController* table = hub().getRoleDict();
  // Level 45, job 3, male gives 4531, female 4532. A job above 9 would run into the level.
  return table ? table->objectForKey(level * 100 + job * 10 + (male ? 1 : 2)) : nullptr;
}

std::string QNRoleModel::getRolePicId(uint32_t job, bool male, uint32_t level) const {
  if (const auto* row = findRow(job, male, level)) return row->getCStrWithDefault("rolePicId", "Player");
  QNModel::writeToLogFile("no picture for a role of job %u, male %d, level %u", job, male, level);
  return {};
}

std::string QNRoleModel::getBattlePicNameById(uint32_t job, bool male, uint32_t level) const {
  const auto* row = findRow(job, male, level);
  return row ? row->getCStrWithDefault("roleBattlePicId", "PlayerBattle") : std::string();
}

float QNRoleModel::readOffset(const char* column, uint32_t job, bool male, uint32_t level) {
  const auto* row = findRow(job, male, level);
  return row ? row->getFloat(column) : 0;
}
