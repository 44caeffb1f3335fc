#pragma once

#include <cstdint>

#include "engine/ui/MenuItem.h"

// The button of another player, or of one of that player's pets, in the role window: name and level.
class QNRoleMenuItem : public engine::MenuItemSprite {
 public:
  // Null for somebody who isn't being looked at, and without the normal picture.
  static QNRoleMenuItem* create(uint64_t id, engine::Sprite* normal, engine::Sprite* selected, engine::Sprite* disabled,
                                engine::Callback<engine::Node*> onTap);

 private:
  bool initWithId(uint64_t id);
};
