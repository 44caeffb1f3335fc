/*
 * Finds the parts of the role's board by their tags and taps them, each tap followed by enough
 * time for its effect to show. A test starts with `openBoard`, which goes through the HUD; the
 * other helpers look the panel up anew at each call and need it open.
 */
#pragma once

#include "module/Items/grid/QNGridItemsController.h"
#include "module/role/board/QNNewEquipLayer.h"
#include "module/role/board/QNNewEquipUp.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/board/QNNewRoleBoard.h"
#include "module/role/board/QNNewRoleProperty.h"
#include "module/role/board/QNNewXiuLian.h"
#include "support/game/Bag.h"
#include "support/game/Hud.h"

// Adds to `PlayTest` or `Chapter` what a player does on the role's board.
template <class Base>
class WithBoard : public WithItems<WithHud<Base>> {
 protected:
  using Board = QNNewRoleBoard;
  // The order matters: the values 0 to 5 are meant as the child tags that `slot` and `wearable`
  // look up.
  enum Slot { kNecklace, kRing, kWeapon, kCoat, kTrousers, kShoes };

  static QNNewRoleAndEquipController* rolePanel() { return QNNewRoleAndEquipController::get(); }
  // Null while the panel isn't there, so a test can ask whether it is open. `slot` doesn't check
  // this.
  static Board* board() { return rolePanel() ? rolePanel()->getBoard() : nullptr; }
  static QNBoardSide* page() { return rolePanel() ? rolePanel()->getSide() : nullptr; }
  static engine::Node* slot(int index) { return board()->getChildByTag(Board::kGrid)->getChildByTag(index); }
  static engine::Node* wearable(int index) {
    return page()->getChildByTag(QNNewEquipLayer::kGrid)->getChildByTag(index);
  }

  // Tab 0 taps nothing more and leaves the page that the board opens with.
  void openBoard(int tab = 0) {
    this->tapHud(panelTags::kRoleHead);
    if (tab != 0) openPage(tab);
  }
  void openPage(int tab) {
    this->tapButton(board(), tab);
    this->run(0.7);
  }
  void chooseUnit(int index) {
    this->tapButton(board(), Board::kRoleButton + index);
    this->run(0.1);
  }
  void tapOnPage(int button) {  // and waits for the answer
    this->tapButton(page(), button);
    this->run(0.35);
  }
  void tapSocket(int socket) {
    this->tap(widgetOf(page(), QNNewEquipUp::kFirstSocket + socket));
    this->run(1.1);
  }
};
