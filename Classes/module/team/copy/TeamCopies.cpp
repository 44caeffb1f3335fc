/*
 * Reads the copies and their bosses from the cached tables: find takes a copy's row with its four
 * boss ids, and readBosses follows each id to the boss's row and on to the monster's.
 */
#include "module/team/copy/TeamCopies.h"

#include <algorithm>

#include "Hub.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNPbDictListController.h"

namespace {

const QNPbDictListController* copies() { return QNPbDictListController::getPbdInCache("xml/CopyList_manyp.pbd"); }

}  // namespace

std::optional<TeamCopy> TeamCopy::find(uint32_t id) {
  const QNPbdRow* row = id != 0 && copies() ? copies()->getDict(id) : nullptr;
  if (!row) return std::nullopt;
  // Filled by position, so the order has to stay that of the fields in TeamCopy.
  TeamCopy copy{row->getString("stage_name"), row->getString("icon_name"), row->getUInt("lowest"),
                row->getUInt("highest"), row->getUInt("MaxMultiBattleTime")};
  for (size_t i = 0; i < kBosses; ++i) copy.bossIds[i] = row->getUInt("boss_id" + std::to_string(i + 1));
  return copy;
}

uint32_t TeamCopy::count() {
  // Six keys give five copies; an empty table gives 1 − 1 = 0 instead of wrapping below zero.
  return copies() ? std::max(copies()->count(), 1u) - 1 : 0;
}  // one key is the table's version

std::string TeamCopy::describeLevels() const {
  return std::to_string(lowest) + "~" + std::to_string(highest) + say("Mop_level");
}

std::array<TeamCopy::Boss, TeamCopy::kBosses> TeamCopy::readBosses() const {
  const QNPbDictListController* table = QNPbDictListController::getPbdInCache("xml/Copy_manyp_boss.pbd");
  std::array<Boss, kBosses> bosses;
  for (size_t i = 0; i < kBosses; ++i) {
    const QNPbdRow* row = table ? table->getDict(bossIds[i]) : nullptr;
    const QNTextReader* monster = row ? hub().getMonsterDictById(row->getUInt("monster_id")) : nullptr;
    // A boss missing from either table keeps life 0 and his slot, so the others don't move up.
    if (QNModel::breakIf(!monster)) continue;
    bosses[i] = {bossIds[i], row->getUInt("npc_id"), monster->getUInt("HP"), monster->getString("monsterName"),
                 row->getString("resource_id")};
  }
  return bosses;
}
