#pragma once

#include <string>

#include "module/common/panel/QNPanel.h"

// A window for the player whom one looks at and for that player's pets: the figure, what it wears and its battle power.
// A pet is asked for when it is first chosen. This edition shows other players on the role's own board instead.
class QNRoleBoardInfo : public QNPanel {
 public:
  enum Tags {
    kLayout = 10,
    kFrame = 11,
    kPowerPlate = 12,
    kPower = 13,
    kUnits = 14,
    kGrid = 15,
    kAttackingRole = 18,
    kStandingRole = 19,
    kPet = 20,
  };

  static QNRoleBoardInfo* create(unsigned kind) { return engine::makeInit<QNRoleBoardInfo>(kind); }
  bool init(unsigned kind);  // false while nobody is looked at
  void onEnter() override;
  void onExit() override;

 private:
  bool addUnits();
  void roleChangeCallBack(engine::Node* item);
  void needUpdate();
  void showRole(const std::string& picture);
  void showPet(const std::string& picture);
  void checkRoleActionIsDone();
  void checkPetActionIsDone();
  void closeCallBack();

  size_t chosen_ = 0;  // among the other players' records
};
