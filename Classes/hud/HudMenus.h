#pragma once

#include <vector>

#include "engine/ui/MenuItem.h"
#include "module/common/hud/QNMenuManager.h"

class QNMenu;
class QNMenuController;

// Builds the HUD's three menus from the menu manager's lists, and folds the bottom bar and the right column away: on
// the corner button's demand, or when they haven't been used for a while. The menus themselves are children of the HUD.
class HudMenus : public engine::Node {
 public:
  static constexpr float kCell = 97;      // the side of a button
  static constexpr int kToggleTag = 100;  // in its menu
  static constexpr int kAnimation = 999;

  static HudMenus* create(QNMenuController& hud) { return engine::make<HudMenus>(hud); }
  explicit HudMenus(QNMenuController& hud) : hud_(hud) {}

  void buildAll();
  void buildTop();
  void buildBottom();
  void buildRight();
  QNMenu* getMenu(QN_MENU_POS position) const;
  engine::Node* findButton(int tag) const;
  void showNumber(engine::Node* button);  // what the menu manager counts for it

  void closeGroups();  // those of the right column
  void toggle();
  void keepShown();  // the time until they fold begins anew
  bool isMoving() const;

 private:
  void addToggle();
  QNMenu* createMenu(QN_MENU_POS position);
  void fillBar(int tag, QNMenu* menu, engine::Size size, engine::Vec2 corner);
  void tapped(engine::Node* button);
  void foldWhenIdle();
  void animate(int barTag);
  void setMenusEnabled(bool enabled);
  void animationEnded();

  QNMenuController& hud_;  // its parent
  engine::Ptr<engine::MenuToggle> toggle_;
};
