// Grids of the bag and the depot, side by side on panels of the test's own.
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNPropsTips.h"
#include "support/game/Bag.h"

using namespace Quen::Msg;
using engine::Vec2;

namespace {

constexpr uint32_t kPill = 2001, kIron = 2101, kGift = 2201;

class Grids : public WithItems<PlayTest> {
 protected:
  // Pills, iron and the gift land in the cells 0, 1 and 2. The depot is asked for here so that a
  // grid of it can be filled later, and its answer gets time to come in before the requests are
  // forgotten.
  Grids() {
    enterAdvanced([](practice::World& world) { fillBag(world, {{kPill, 7}, {kIron, 20}, {kGift, 1}}); });
    items().allCellsQry(PACKAGE_DEPOT);
    bag = addGrid(PACKAGE_BAG, 700, panelTags::kBag);
    run(0.1);
    forgetSent();
  }

  // Three by three.
  static QNGridItemsController* addGrid(int packageType, float x, int tag) {
    // The plate goes to the town, which keeps it alive with the grid on it; the returned pointer
    // is good for as long as the plate is. The bag's plate at 700 covers x 700 to 1100.
    engine::Node* plate = engine::Node::create();
    plate->setContentSize({400, 400});
    plate->setPosition(x, 100);
    QNGridItemsController* grid = QNGridItemsController::create();
    grid->initData({20, 380}, 3, 3, 110, 110, 0, packageType);
    plate->addChild(grid);
    town()->addChild(plate, 10003, tag);
    return grid;
  }
  static Vec2 at(const QNGridItemsController* grid, int place) { return middleOf(grid->getChildByTag(place)); }
  static engine::Node* ghost() { return town()->getChildByTag(QNGridItemsController::kGhostTag); }

  // Held long enough to count as a long press. The finger is still down on return, so the caller
  // has to release or cancel it.
  void lift(Vec2 from) {
    press(from);
    run(0.35);
  }
  void carry(Vec2 from, Vec2 to) {
    lift(from);
    moveTo(to);
    release();
    run(0.6);
  }

  QNGridItemsController* bag = nullptr;
};

}  // namespace

TEST_F(Grids, MovesWhatIsDraggedAfterALongPress) {
  // Lifted and put back on its own cell: neither a move nor a tap.
  carry(at(bag, 0), at(bag, 0));
  EXPECT_TRUE(sent(CS_MSG_DRAG_BETWEEN_CELLS).empty());
  EXPECT_FALSE(QNPropsTips::getTipsOnMainScene());

  lift(at(bag, 0));
  ASSERT_TRUE(ghost());
  EXPECT_EQ(ghost()->getScale(), 1.5f);
  moveTo(at(bag, 8));
  EXPECT_EQ(ghost()->getPosition(), at(bag, 8));
  release();
  run(0.1);
  EXPECT_FALSE(ghost());
  EXPECT_EQ(cellOf(kPill), 8);
  EXPECT_TRUE(shows(bag->getChildByTag(8), "7"));
}

TEST_F(Grids, ASlowTapOnAWornPieceIsATap) {
  QNGridItemsController* worn = addGrid(PACKAGE_WORN, 100, panelTags::kDepot);
  int chosen = -1;
  worn->onSlotChosen = [&chosen](int slot) {
    chosen = slot;
    return true;
  };
  // The gesture that does nothing in the bag chooses the slot here.
  carry(at(worn, 1), at(worn, 1));
  EXPECT_EQ(chosen, 1);
}

TEST_F(Grids, DropsWhatIsDraggedOutOfThePanel) {
  // This point is on the plate but beside the cells, so the item just goes back. The x of 300
  // further down is left of the plate and means throwing away.
  carry(at(bag, 0), {1090, 110});  // beside the cells
  EXPECT_FALSE(panel<QNChooseNum>());
  carry(at(bag, 0), {300, 300});
  const QNChooseNum* dialog = panel<QNChooseNum>();
  ASSERT_TRUE(dialog);
  // Plus leaves the 7, which is the whole stack, and minus makes it 6, so one pill stays behind.
  tapButton(dialog, QNChooseNum::kPlus);
  EXPECT_EQ(dialog->getChosen(), 7u);
  tapButton(dialog, QNChooseNum::kMinus);
  tapButton(dialog, QNChooseNum::kCommit);
  run(0.1);
  EXPECT_EQ(sent(CS_MSG_DROP_ITEMS).size(), 1u);
  EXPECT_EQ(items().getItemNums(kPill), 1u);
  EXPECT_FALSE(panel<QNChooseNum>());
  EXPECT_TRUE(bag->isOnStage());
}

TEST_F(Grids, OffersLockedCells) {
  bag->updateItemIcon(5, 0);  // the cells 45 to 53, of which three are open
  const auto isLocked = [this](int place) { return bag->getChildByTag(place)->getChildByTag(QNCellItem::kLockTag); };
  EXPECT_FALSE(isLocked(2));
  EXPECT_TRUE(isLocked(3));
  tapItem(bag->getChildByTag(2));
  EXPECT_FALSE(box());
  // Place 5 on page 5 is cell 5 * 9 + 5 = 50. Buying reaches up to it: the cells 48, 49 and 50
  // open, 48 + 3 = 51, and place 6 is the first one still locked.
  tapItem(bag->getChildByTag(5));
  EXPECT_NE(notice().find("6元宝购买3个格子"), std::string::npos) << notice();
  run(0.4);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(items().getItemCellsNums(PACKAGE_BAG), 51u);
  EXPECT_FALSE(isLocked(5));
  EXPECT_TRUE(isLocked(6));
}

TEST_F(Grids, CarriesItemsToTheDepotsPage) {
  QNGridItemsController* depot = addGrid(PACKAGE_DEPOT, 100, panelTags::kDepot);
  depot->updateItemIcon(1, 0);
  // Page 1 of the depot begins at cell 9, so place 2 is cell 11.
  carry(at(bag, 1), at(depot, 2));
  EXPECT_EQ(items().getItemIndexById(kIron, PACKAGE_DEPOT), 11);
  EXPECT_TRUE(shows(depot->getChildByTag(2), "20"));
  carry(at(bag, 0), {600, 600});  // nothing is thrown away while the depot is open
  EXPECT_FALSE(panel<QNChooseNum>());
  carry(at(bag, 2), at(depot, 0));
  EXPECT_EQ(notice(), text("cannotputintodepot"));
  box()->dismiss();

  doubleTap(bag->getChildByTag(0));
  depot->updateItemIcon(0, 0);
  ASSERT_EQ(items().getItemIndexById(kPill, PACKAGE_DEPOT), 0);
  town()->removeChildByTag(panelTags::kBag);
  forgetSent();
  doubleTap(depot->getChildByTag(0));  // 802 would name a cell of the bag
  EXPECT_TRUE(sentIds().empty());
}

TEST_F(Grids, ACellHidesItsItemAndShowsItWithOrWithoutTheCount) {
  auto* cell = bag->getChild<QNCellItem>(0);
  cell->hideCellItem();
  EXPECT_FALSE(cell->getIcon()->isVisible() || shows(cell, "7"));
  cell->showCellItem(false);
  EXPECT_TRUE(cell->getIcon()->isVisible());
  EXPECT_FALSE(shows(cell, "7"));
  cell->showCellItem(true);
  EXPECT_TRUE(shows(cell, "7"));
}

TEST_F(Grids, ATapBesideTheQuantityDialogDropsNothing) {
  carry(at(bag, 0), {300, 300});
  ASSERT_TRUE(panel<QNChooseNum>());
  tap(Vec2{5, 360});
  EXPECT_FALSE(panel<QNChooseNum>());
  EXPECT_TRUE(sent(CS_MSG_DROP_ITEMS).empty());
}

TEST_F(Grids, DropsNothingWhenTheTouchIsCancelled) {
  lift(at(bag, 0));
  // The same place where letting go would ask for the quantity; a cancelled touch must not count
  // as letting go.
  moveTo({300, 300});
  engine::Director::get().touchCancel(0);
  run(0.6);
  EXPECT_FALSE(ghost());
  EXPECT_FALSE(panel<QNChooseNum>());
  tapItem(bag->getChildByTag(0));  // the next finger counts
  EXPECT_TRUE(QNPropsTips::getTipsOnMainScene());
}

TEST_F(Grids, LeavesNoGhostWhenItGoesInMidDrag) {
  lift(at(bag, 0));
  // The Ptr keeps the plate and its grid alive after the town has let go of them, so that they can
  // be added again below. The ghost hangs on the town and not on the plate, so it doesn't vanish
  // along with the plate by itself.
  const engine::Ptr<engine::Node> plate(bag->getParent());
  plate->removeFromParent();
  EXPECT_FALSE(ghost());
  release();

  town()->addChild(plate.get(), 10003, panelTags::kBag);
  // Back on the stage the grid follows the bag again: 7 + 1 = 8.
  bring({{kPill, 1}});
  EXPECT_TRUE(shows(bag->getChildByTag(0), "8"));
}
