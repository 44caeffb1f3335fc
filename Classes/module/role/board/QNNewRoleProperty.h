#pragma once

#include "module/role/board/QNBoardSide.h"

// The page with all fighting values of the unit on the board, and its usual and its ultimate skill.
class QNNewRoleProperty : public QNBoardSide {
 public:
  static constexpr int kFirstName = 30000;  // labels on the layout, one of each for a line
  static constexpr int kFirstValue = 40000;
  enum Tags { kSkillIcon = 16, kUltimateIcon = 17, kSkillName = 20003, kUltimateName = 20005 };

  static QNNewRoleProperty* create() { return engine::makeInit<QNNewRoleProperty>(); }
  bool init();
  void updateData();
  void onUnitChanged() override { updateData(); }

 private:
  void showSkill(uint32_t skillId, int holder, int iconTag, int nameTag);
};
