#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Ref.h"
#include "pb/role.pb.h"

class QNTextReader;

// The logged-in role as the login told it, and how roles of any job, sex and level look.
// A picture name is empty where the role table doesn't know such a role.
class QNRoleModel : public engine::Ref {
 public:
  // Cleared when the player backs out of creating a role: the login screen then asks the center server anew.
  bool centerLinkValid = true;

  void setRoleData(const Quen::Msg::RoleQryRsp& role) { role_ = role; }
  const Quen::Msg::RoleQryRsp& getRoleData() const { return role_; }

  std::string getRolePicId(uint32_t job, bool male, uint32_t level) const;
  std::string getBattlePicNameById(uint32_t job, bool male, uint32_t level) const;
  float getOffY(uint32_t job, bool male, uint32_t level) const { return readOffset("roleOffY", job, male, level); }
  float getNameOffY(uint32_t job, bool male, uint32_t level) const {
    return readOffset("roleNameOffY", job, male, level);
  }
  float getBattleOffY(uint32_t job, bool male, uint32_t level) const {
    return readOffset("roleBattleOffY", job, male, level);
  }

  // The same for the logged-in role, at any level.
  std::string getPicName() const { return getRolePicId(role_.job(), isMale(), getOwnLevel()); }
  std::string getBattlePicName() const { return getBattlePicNameById(role_.job(), isMale(), getOwnLevel()); }
  float getCurrRoleOffY() const { return getOffY(role_.job(), isMale(), getOwnLevel()); }
  float getCurrRoleNameOffY() const { return getNameOffY(role_.job(), isMale(), getOwnLevel()); }
  float getCurrBattleOffY() const { return getBattleOffY(role_.job(), isMale(), getOwnLevel()); }

  // This level or, where the server knows more of them than the role table, the highest of the table.
  static uint32_t getKnownLevel(uint32_t level);

 private:
  bool isMale() const { return role_.sex() == 1; }
  uint32_t getOwnLevel() const { return getKnownLevel(role_.level()); }
  static const QNTextReader* findRow(uint32_t job, bool male, uint32_t level);
  static float readOffset(const char* column, uint32_t job, bool male, uint32_t level);

  Quen::Msg::RoleQryRsp role_;
};
