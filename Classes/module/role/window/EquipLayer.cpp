/*
 * Builds a fixed pane once, with four captions about the current unit above a grid of wearable
 * equipment. It does not follow later changes: the values are read in init, and another unit needs
 * a new pane.
 */
#include "module/role/window/EquipLayer.h"

#include <utility>

#include "Hub.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

bool EquipLayer::init() {
  frames::load("UI/RoleBoard/RoleBoard.plist");
  const Sprite* background = QNParts::picture(this, "UI/RoleBoard/BgDetail.png", {});
  if (!background) return false;
  setContentSize(background->getContentSize());
  QNParts::picture(this, "BGRoleEquip.png", {{20, 445}});
  addCaptions();

  // Called for its effect on the item data, as the result is dropped; it comes before the grid for
  // the wearable items is set up.
  items().getEquipUniqueIdArray();
  QNGridItemsController* grid = QNGridItemsController::create();
  grid->initData({20, 421}, 3, 4, 110, 110, 0, PACKAGE_WEARABLE);
  addChild(grid, 1, kGrid);
  return true;
}

void EquipLayer::addCaptions() {
  const uint64_t unit = roles().getCurrentInstanceId();
  const std::pair<const char*, std::string> lines[] = {
      {"Role_HP", roles().getRoleAtributeById(unit, ROLE_HP_MAX)},
      {"Role_Job", roles().getRoleAtributeById(unit, ROLE_JOB_NAME)},
      {"Pet_ZhiZhi", roles().getRoleAtributeById(unit, ROLE_GROWTH)},
      {"Skill_Uniqued", QNRolePropertyMgr::getSkillAtrribute(roles().getUniqueId(unit), SKILL_NAME)},
  };
  // Fills two columns row by row: index 3 lands at (254, 485), with its value 76 further right at
  // 330. An empty value shows as a dash.
  for (int i = 0; const auto& [key, value] : lines) {
    const Vec2 place{i % 2 == 0 ? 44.0f : 254.0f, i < 2 ? 545.0f : 485.0f};
    QNParts::label(this, say(key), {.color = colors::kOldGold}, {place, QNParts::kLeft, 1});
    QNParts::label(this, value.empty() ? "-" : value, {.room = 120}, {place + Vec2{76, 0}, QNParts::kLeft, 1});
    ++i;
  }
}
