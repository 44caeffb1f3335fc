/*
 * Builds a button from the given sprites and writes a name at its left and a level at its right,
 * both looked up by id among the records in m_pOtherPlayers. The first record counts as the player
 * and the later ones as pets, which decides where the name and its colour come from.
 */
#include "module/role/window/QNRoleMenuItem.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

using namespace engine;

QNRoleMenuItem* QNRoleMenuItem::create(uint64_t id, Sprite* normal, Sprite* selected, Sprite* disabled,
                                       Callback<Node*> onTap) {
  auto* item = make<QNRoleMenuItem>();
  // The sprites come first because initWithId lays out its labels by the button's content size.
  return item->initWithSprites(normal, selected, disabled, std::move(onTap)) && item->initWithId(id) ? item : nullptr;
}

bool QNRoleMenuItem::initWithId(uint64_t id) {
  const auto& units = roles().m_pOtherPlayers;
  const auto unit = std::ranges::find(units, id, &QNOtherPlayerBasicInfo::id);
  if (QNModel::breakIf(unit == units.end())) return false;
  const bool isPet = unit != units.begin();
  const std::string name = isPet ? PetsMgr::getPetName(unit->cfgId) : QNShortText::name(unit->name);
  const Color3 color = isPet ? PetsMgr::getPetColorByPetCfgId(unit->cfgId) : colors::kYellow;

  constexpr float kMargin = 14;
  constexpr float kLevelRoom = 70;
  const auto [width, height] = getContentSize();
  // At a width of 300 the name gets 300 - 70 - 35 = 195 points, so it ends at 209, just short of
  // the level, whose room starts at 216.
  QNParts::label(this, name, {.size = 25, .color = color, .room = width - kLevelRoom - 2.5f * kMargin},
                 {{kMargin, height / 2}, QNParts::kLeft, 1});
  QNParts::label(this, "Lv." + std::to_string(unit->level), {.size = 25, .room = kLevelRoom},
                 {{width - kMargin, height / 2}, QNParts::kRight, 1});
  return true;
}
