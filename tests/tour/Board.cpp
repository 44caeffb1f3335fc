/*
 * Walks through the role board: equipment and strengthening, a pet's cultivation, and the board of
 * another player. The tests open the board, turn its pages by tab and tap the controls of the open
 * page, so each tap relies on the page chosen before it.
 */
#include "support/game/Board.h"

#include "Chapter.h"
#include "QNMessageBox.h"
#include "module/role/data/QNRolePropertyMgr.h"

class BoardTour : public WithBoard<Chapter> {};

TEST_P(BoardTour, DressesAndStrengthensTheRole) {
  enterAdvanced();
  openBoard();
  picture("role");
  openPage(Board::kEquipmentTab);
  picture("equipment");
  openPage(Board::kStrengthenTab);
  tapItem(slot(kTrousers));
  tapOnPage(QNNewEquipUp::kStrengthen);
  picture("strengthen");
  tapSocket(0);
  picture("bag");
  doubleTap(inBag(3111, ITEM_MASK_GEM));
  // Four taps, for levels 6 to 9, after the one made before the gem was set.
  for (int level = 6; level < 10; ++level) tapOnPage(QNNewEquipUp::kStrengthen);
  run(1);
  picture("upgrade");
}

TEST_P(BoardTour, CultivatesAPet) {
  enterAdvanced([](practice::World& world) { world.things().pets[1].unit.set_wash(20000); });
  openBoard(Board::kAttributesTab);
  chooseUnit(2);
  picture("attributes");
  openPage(Board::kCultivationTab);
  for (const int button : {QNMessageBox::kYes, QNMessageBox::kNo}) {
    // The second round saves the result of the first before it trains again, and then answers No.
    if (button == QNMessageBox::kNo) tapOnPage(QNNewXiuLian::kSave);
    tapOnPage(QNNewXiuLian::kTrain);
    answer(button);
  }
  run(0.3);
  picture("cultivation");
}

TEST_P(BoardTour, LooksAtAnotherPlayer) {
  enterAdvanced();
  model->getPropertyInstance()->reqOtherPlayerInfo("云中鹤");
  run(0.8);
  picture("other");
}

CHAPTER(BoardTour);
