#pragma once

#include "QNMessageBox.h"
#include "module/role/data/OwnRole.h"
#include "support/game/Fighting.h"
#include "support/game/Hud.h"

// The advanced role in the town, ready to tap the HUD and to fight.
class ContestTest : public Fighting<WithHud<>> {
 protected:
  static uint32_t gold() { return ownRole::number(ROLE_GOLD); }
  static uint32_t copper() { return ownRole::number(ROLE_COPPER); }

  // What a notice says; it is taken away.
  static std::string readNotice() {
    const std::string said = notice();
    if (box()) box()->dismiss();
    return said;
  }
};
