/*
 * Plays whole rounds of request and answer with the practice server and checks what the bag and
 * the role's properties say afterwards. A step asks through the model, calls settle() so that the
 * answers come in, and then reads; amounts are compared with those noted before the step. Items
 * are looked up by config id, as the server decides where they lie. server.change alters the
 * server's world, and the model learns of it with a later answer.
 */
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "support/ManagerTest.h"

using namespace Quen::Msg;

namespace {

// A role that lives off its bag: every request is answered by the practice server, and the bag must show the outcome.
class LivingOffTheBag : public ManagerTest {
 protected:
  static constexpr practice::Award kSword{practice::Award::kEquip, 10131, 1};

  LivingOffTheBag() {
    model->getPropertyInstance()->ReqSync(kRole);
    settle();
  }

  QNPackageModel& bag() const { return *model->packageModel; }
  uint32_t own(EROLEATTRIBUTE attribute) const {
    return model->getPropertyInstance()->getU32RoleAtributeById(kRole, attribute);
  }
  // -1 means it isn't there. For PACKAGE_WORN the result is the slot counted from 0, so slot 3
  // gives 2.
  int32_t cellOf(uint32_t cfgId, int package = PACKAGE_BAG) const {
    const GridItemData* cell = bag().getItemDataByIdAndType(cfgId, package);
    return cell ? cell->cellIndex : -1;
  }
  // The item has to be in the bag: a -1 would turn into UINT32_MAX as a cell number.
  void use(uint32_t cfgId) {
    bag().useProps(static_cast<uint32_t>(cellOf(cfgId)), kRole);
    settle();
  }
};

}  // namespace

TEST_F(LivingOffTheBag, OpensWearsAndTakesOff) {
  const uint32_t gold = own(ROLE_GOLD);
  use(2201);  // a gift pack
  EXPECT_EQ(cellOf(2201), -1);
  EXPECT_EQ(own(ROLE_GOLD), gold + 50);

  receiveAward(kSword);
  const int32_t sword = cellOf(10131);
  ASSERT_GE(sword, 0);

  hear({"QNMSG_EQUIPS_CHANGE"});
  use(10131);
  EXPECT_EQ(getHeard().size(), 1u);
  EXPECT_EQ(cellOf(10131), -1);
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kRole, 3)->cfgId, 10131u);
  EXPECT_EQ(cellOf(10131, PACKAGE_WORN), 2);

  const uint32_t copper = own(ROLE_COPPER);
  // This call counts slots from 0 while upgradeEquip and takeOffEquip count from 1; 2 and 3 are
  // the same sword.
  bag().improveEquip(kRole, 2);
  settle();
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kRole, 3)->improveLevel, 1u);
  EXPECT_EQ(own(ROLE_COPPER), copper - 100);

  server.change([](practice::World& world) { world.things().worn[kRole][3].set_improvelevel(10); });
  bag().upgradeEquip(kRole, 3, {cellOf(2101), -1, -1, -1}, {-1, -1, -1, -1});
  settle();
  EXPECT_EQ(getHeard().size(), 1u);
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kRole, 3)->cfgId, 20132u);
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kRole, 3)->improveLevel, 0u);
  EXPECT_EQ(bag().getItemNums(2101), 14u);

  bag().takeOffEquip(3, kRole);
  settle();
  // An empty slot still has its entry, with a config id of 0.
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kRole, 3)->cfgId, 0u);
  EXPECT_GE(cellOf(20132), 0);
}

TEST_F(LivingOffTheBag, BuysAndSells) {
  const uint32_t copper = own(ROLE_COPPER);
  bag().buyItemsFromNPCShop(1, ITEM_TYPE_PROPS, 2001, 10);
  settle();
  EXPECT_EQ(own(ROLE_COPPER), copper - 2000);
  EXPECT_EQ(bag().getItemNums(2001), 15u);  // five were there
  // Eleven at once cost more than is left, and the order is refused whole rather than cut down.
  bag().buyItemsFromNPCShop(1, ITEM_TYPE_PROPS, 2002, 11);
  settle();
  EXPECT_EQ(own(ROLE_COPPER), copper - 2000);  // too dear
  EXPECT_EQ(bag().getItemNums(2002), 0u);

  bag().saleItemsOnTips(static_cast<uint32_t>(cellOf(2001)), PACKAGE_BAG, 0, 15);
  settle();
  EXPECT_EQ(bag().getItemNums(2001), 0u);
  EXPECT_EQ(own(ROLE_COPPER), copper - 2000 + 15 * 50);
}

TEST_F(LivingOffTheBag, MovesSortsAndDrops) {
  const uint32_t iron = static_cast<uint32_t>(cellOf(2101));
  bag().dragBetweenCells(PACKAGE_BAG, iron, 40);
  settle();
  EXPECT_EQ(cellOf(2101), 40);

  // The depot has to be asked for first, so that its cells are known when the move changes one.
  // UINT32_MAX leaves the choice of the target cell to the server.
  bag().allCellsQry(PACKAGE_DEPOT);
  bag().moveItemsBagDepot(PACKAGE_BAG, 40, UINT32_MAX, 1);
  settle();
  EXPECT_EQ(cellOf(2101), -1);
  EXPECT_EQ(cellOf(2101, PACKAGE_DEPOT), 0);
  EXPECT_EQ(bag().getItemNumById(2101), 20u);

  // Nothing is awaited between these three, so they rely on being handled in order: the drop names
  // cell 47, which is filled by the move before it, and 20 - 5 = 15 remain.
  bag().moveItemsBagDepot(PACKAGE_DEPOT, 0, 47, 1);
  bag().dropItems(PACKAGE_BAG, 47, 5);
  bag().arrangePackage(PACKAGE_BAG);
  settle();
  EXPECT_EQ(bag().getItemNums(2101), 15u);
  EXPECT_EQ(cellOf(2101), 1);  // after the pills
  EXPECT_EQ(bag().getShowBagNum(0), 5u);

  const uint32_t gold = own(ROLE_GOLD);
  bag().activeCells(49, PACKAGE_BAG);
  settle();
  EXPECT_EQ(bag().getItemCellsNums(PACKAGE_BAG), 50u);
  EXPECT_EQ(own(ROLE_GOLD), gold - 4);
}

TEST_F(LivingOffTheBag, SwallowsPillsAndSmelts) {
  server.change([](practice::World& world) { world.roles.all.front().set_tili(10); });
  use(2001);
  EXPECT_EQ(own(ROLE_TILI), 30u);
  uint32_t count = 0;
  bag().addItemDataToSmeltData(*bag().getItemDataByIdAndType(2001, PACKAGE_BAG), count);
  bag().reqSmelt();
  settle();
  // Of five pills one was swallowed and one smelted.
  EXPECT_EQ(bag().getItemNums(2001), 3u);
  EXPECT_EQ(own(ROLE_MELT), 2u);

  // With enough of them comes an award.
  server.change([](practice::World& world) { world.roles.all.front().set_melt(12); });
  for (int time = 0; time < 2; ++time) Quen::JustSendTheMsg(CS_MSG_MELT_AWARDS);  // too few for a second one
  settle();
  // The one award took 10 of the 12.
  EXPECT_EQ(own(ROLE_MELT), 2u);
  EXPECT_EQ(bag().getItemNums(320010), 1u);
}

TEST_F(LivingOffTheBag, FindsBargainsInTheMysteryShop) {
  bag().mysteryItemListQryRqst(2, 0);
  settle();
  const GridItemData* offered = bag().getMysteryItemData(0);
  ASSERT_TRUE(offered);
  // A copy, since the answer to the purchase may change the cell that offered points to.
  const ItemInCell goods = *offered;
  const uint32_t before = bag().getItemNums(goods.cfgId);
  for (int time = 0; time < 2; ++time) bag().buyItemsFromMysteryShop(2, goods.kind, goods.cfgId, 0);  // then sold out
  settle();
  EXPECT_EQ(bag().getItemNums(goods.cfgId), before + goods.count);
}

TEST_F(LivingOffTheBag, LeavesNothingToTheNextRole) {
  receiveAward(kSword);
  use(10131);
  createRole("小雪", 2, 2);
  logIn(kRole + 1);
  // Checked before settle(): the old role's cells go at login, not when the new bag comes in.
  EXPECT_EQ(bag().getItemCellsNums(PACKAGE_BAG), 0u);
  bag().reqAllEquipInfo();
  settle();
  EXPECT_EQ(bag().getItemCountByMasterId(kRole + 1), 0u);
  EXPECT_EQ(bag().getItemCountByMasterId(kRole), 0u);
  EXPECT_EQ(cellOf(10141), -1);
  EXPECT_GE(cellOf(2201), 0);  // has its own

  logIn(kRole);
  bag().reqAllEquipInfo();
  settle();
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kRole, 3)->cfgId, 10131u);
}
