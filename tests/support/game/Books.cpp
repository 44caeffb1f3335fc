/*
 * Checks that client and server agree about the role, by writing both down in the same form and
 * comparing. `keepBooks` reads the server's world, `readBooks` the game's own models, and
 * `expectTheBooksToAgree` lists what differs. Both must use the same keys and the same sums, so a
 * new entry has to be added to both.
 */
#include "support/game/Books.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/mission/QNMissionModel.h"
#include "module/role/data/OwnRole.h"
#include "module/role/pets/PetsMgr.h"
#include "practice/server/Formation.h"
#include "practice/server/handlers/Tasks.h"

using namespace Quen::Msg;

namespace {

std::string entry(const char* what, uint64_t id) { return what + std::to_string(id); }

}  // namespace

Books keepBooks(practice::World& world) {
  const RoleQryRsp& role = world.role();
  Books books = {{"gold", role.gold()},           {"copper", role.copper()},
                 {"level", role.level()},         {"experience", role.exp()},
                 {"stamina", role.tili()},        {"insight", role.yueli()},
                 {"potential", role.potential()}, {"smelt points", role.melt()},
                 {"VIP level", role.viplevel()},  {"formation", practice::formationOf(world).level}};
  for (const PackageCell& cell : world.things().bag) {
    const ItemOverview& item = cell.item();
    // An item is either a prop or a piece of equipment, and the id of the part that isn't set
    // reads as 0, so the sum is the id that counts. Stacks in several cells add up: 5 and 3 of one
    // item become a single entry of 8. Empty cells leave no entry.
    if (cell.itemnum() > 0) books[entry("item ", item.props().confid() + item.equip().confid())] += cell.itemnum();
  }
  for (const practice::Pet& pet : world.things().pets) {
    books[entry("stars of ", pet.info.mid())] = pet.info.mstartlevel();
  }
  for (const auto& [unit, pieces] : world.things().worn) {
    // One sum for all that a unit wears: pieces 2001 at level 3 and 3001 at level 0 give 5004. A
    // unit that wears nothing gets no entry, which `readBooks` matches by skipping empty slots.
    for (const auto& [slot, piece] : pieces) books[entry("worn by ", unit)] += piece.confid() + piece.improvelevel();
  }
  for (const uint64_t unit : practice::formationOf(world).places) {
    // 0 marks an empty place. Only who fights is noted, not where.
    if (unit != 0) books[entry("fights: ", unit)] = 1;
  }
  for (const AcceptedTask& task : world.ofRole<practice::TaskBook>().taken) {
    if (tasks().isMainMission(task.taskid())) books[entry("task ", task.taskid())] = task.status();
  }
  return books;
}

namespace {

// As the game shows it.
Books readBooks() {
  Books books = {{"gold", ownRole::number(ROLE_GOLD)},           {"copper", ownRole::number(ROLE_COPPER)},
                 {"level", ownRole::number(ROLE_LEVEL)},         {"experience", ownRole::number(ROLE_EXP)},
                 {"stamina", ownRole::number(ROLE_TILI)},        {"insight", ownRole::number(ROLE_YUELI)},
                 {"potential", ownRole::number(ROLE_POTENTIAL)}, {"smelt points", ownRole::number(ROLE_MELT)},
                 {"VIP level", ownRole::number(ROLE_VIP_LEVEL)}, {"formation", lineUp().getFormationLevel()}};
  for (uint32_t n = 0; const GridItemData* item = items().getItemDataByIndexAndType(n, PACKAGE_BAG_ITEMS, 0); ++n) {
    books[entry("item ", item->cfgId)] += item->count;
  }
  // The role itself wears equipment too, so it stands in the list before the pets.
  std::vector<uint64_t> units = {hub().getRoleId()};
  for (const Quen::QNPetsConfig& pet : pets().getAllPetConfig()) {
    books[entry("stars of ", pet.id)] = pet.starLevel;
    units.push_back(pet.id);
  }
  for (const uint64_t unit : units) {
    for (int slot = EQUIP_NECKLACE; slot <= EQUIP_SHOES; ++slot) {
      const GridItemData* piece = items().getItemByMasterIDAndEquipType(unit, slot);
      if (piece && piece->holdsItem()) books[entry("worn by ", unit)] += piece->cfgId + piece->improveLevel;
    }
  }
  for (const Quen::QNRoleFormation& unit : lineUp().getRolesOnFormation()) books[entry("fights: ", unit.id)] = 1;
  // Only the first main mission is entered, so the books agree only while the server has no second
  // one taken.
  const QNMissionData* task = tasks().getMissionDataByIndexAndType(0, true, MISSION_MAIN);
  if (task) books[entry("task ", task->taskId)] = task->status;
  return books;
}

}  // namespace

void expectTheBooksToAgree(practice::Script& server) {
  Books real;
  server.change([&real](practice::World& world) { real = keepBooks(world); });
  const Books shown = readBooks();
  std::vector<Books::value_type> differences;
  // Needs both sides sorted, which a map is by its keys. A value that differs shows up twice, as
  // gold 5 and gold 7, the smaller first whichever side it is from; an entry that one side lacks
  // shows up once.
  std::ranges::set_symmetric_difference(shown, real, std::back_inserter(differences));
  EXPECT_TRUE(differences.empty()) << testing::PrintToString(differences);
}
