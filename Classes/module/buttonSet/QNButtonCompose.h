#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/scene/Layer.h"

// What pops out of a group's button on the HUD: a plate with more buttons, four to a row. A tap on one does what the
// HUD's button with that tag does; a tap beside the plate closes it and goes on to whatever lies there.
class QNButtonCompose : public engine::Layer {
 public:
  static constexpr int kPlateTag = 10000;  // each button is in a menu with its tag

  // `menuKind`: the QN_MENU_POS of the group's button. Null when none of the tags has a picture.
  static QNButtonCompose* create(std::span<const uint32_t> tags, int menuKind);
  bool init(std::span<const uint32_t> tags, int menuKind);
  static std::string getIconNameByTag(uint32_t tag);  // "" for none
  engine::Node* getButton(int tag) const;
  bool onTouchBegan(const engine::Touch& touch) override;

 private:
  bool addPlate(bool inColumn);
  void addButton(uint32_t tag, engine::Vec2 position, bool inColumn);
  void menuCallBack(engine::Node* button);
  void close() { removeFromParent(); }

  bool used_ = false;  // it has done its work and goes
};
