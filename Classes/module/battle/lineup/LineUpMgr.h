#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <utility>
#include <vector>

class CCSvrMsg;
namespace Quen {
namespace Msg {
class FormationQryRsp;
}

// Where the role or a pet stands: line * 3 + column, the front line first.
struct QNRoleFormation {
  static constexpr int32_t kBench = -1;
  static constexpr int32_t kPositions = 9;
  uint64_t id = 0;
  int32_t position = kBench;
};

}  // namespace Quen

enum EFormationData : int32_t {
  FORMATION_FRONT_TYPE,
  FORMATION_FRONT_VALUE,
  FORMATION_MIDDLE_VALUE,
  FORMATION_BACK_TYPE,
  FORMATION_BACK_VALUE,
  FORMATION_UPGRADE_COPPER,
  FORMATION_UPGRADE_YUELI,
  FORMATION_UPGRADE_ITEM,
  FORMATION_UPGRADE_ITEM_COUNT,
};

// The formation: who fights and where, on three lines of three places, and who sits on the bench. It is the server's;
// requests change nothing here until their answer comes.
class LineUpMgr {
 public:
  using Units = std::vector<Quen::QNRoleFormation>;  // in the order they came there

  // --- requests
  void FormationQry();
  void FormationUpgrade();
  void PetOnFormation(uint64_t unitId, uint32_t position);
  void PetOffFormation(uint64_t unitId, uint32_t position);
  void DragInFormation(uint32_t from, uint32_t to);

  void processRsp(const CCSvrMsg& message);

  // --- the units
  const Units& getRolesOnFormation() const { return standing_; }  // empty until the server has told
  const Units& getRoleOffFormation() const { return bench_; }
  bool isOnFormation(uint64_t unitId) const;
  uint64_t getUnitAt(int32_t position) const;  // 0: nobody
  const std::set<int32_t>& getOpenedIndex() const { return opened_; }
  bool checkIfLineOpened() const { return !standing_.empty(); }

  // --- the level
  int32_t getFormationLevel() const { return level_; }
  int32_t getFormationAttrByType(EFormationData type) const;  // 0 beyond the table
  static std::string getAddTypeText(int type);
  static std::string getItemTextByFormationLv(int level);  // what leads from there to the next

  // --- news; each is forgotten once it has been asked for
  bool isUpdateNeeded() { return std::exchange(changed_, false); }
  void needUpdate() { changed_ = true; }
  bool isUpgrade() { return std::exchange(upgraded_, false); }

 private:
  void takeFormation(const Quen::Msg::FormationQryRsp& formation);
  void addRoleOnFormation(uint64_t unitId, uint32_t position);
  void addRoleOnBench(uint64_t unitId);
  static void openMenu();

  int32_t level_ = 1;
  bool changed_ = false;
  bool upgraded_ = true;
  std::set<int32_t> opened_;
  Units standing_;
  Units bench_;
};
