/*
 * Checks the bag's traffic in both directions: the exact bytes of what it asks, and what it makes
 * of answers that come early, twice, with numbers out of range or without a body. Requests are
 * read back with getSentBody and getSent. Answers go in through receive and show in getShown, in
 * the counts and in the notices of getHeard, which start afresh with each reading, so the order of
 * these checks matters. One test calls packageMsgProcess itself, because its return value is what
 * counts there.
 */
#include "inventory/BagTest.h"
#include "module/PTControl/QNPTController.h"

using namespace Quen::Msg;

namespace {

using Cells = std::vector<int32_t>;
using Names = std::vector<std::string>;

class BagRequests : public BagTest {};
class BagAnswers : public BagTest {};

}  // namespace

// As they travel, field by field: the server relies on every byte.
TEST_F(BagRequests, SayWhatTheServerExpects) {
  receiveBag(3, {{1, 2, 2001, 4}});
  EXPECT_EQ(getSentBody(CS_MSG_ALL_CELLS_QRY), "8a320608a1f7361001");  // a new bag asks for itself
  EXPECT_EQ(getSentBody(CS_MSG_ARRANGE_PACKAGE), "aa320608a1f7361001");
  EXPECT_EQ(getSentBody(CS_MSG_ALL_CELLS_QRY), "8a320608a1f7361001");  // and again with the second login
  EXPECT_EQ(getSentBody(CS_MSG_ARRANGE_PACKAGE), "aa320608a1f7361001");

  // Each row pairs a call with the hex text of its body. An empty text stands for a request that
  // says nothing beyond its message id.
  const struct {
    int msgId;
    std::function<void()> ask;
    const char* body;
  } requests[] = {
      {CS_MSG_ALL_CELLS_QRY, [&] { bag().allCellsQry(PACKAGE_DEPOT); }, "8a320608a1f7361002"},
      {CS_MSG_USE_ITEM, [&] { bag().useProps(7, kRole); }, "92320608a1f7361007"},
      {CS_MSG_DROP_ITEMS, [&] { bag().dropItems(PACKAGE_BAG, 3, 5); }, "9a320a08a1f736100118032005"},
      {CS_MSG_ACTIVATE_CELLS, [&] { bag().activeCells(53, PACKAGE_BAG); }, "a2320a08a1f736100118012035"},
      {CS_MSG_MOVE_ITEMS_BAG_DEPOT, [&] { bag().moveItemsBagDepot(PACKAGE_BAG, 4, UINT32_MAX, 1); },
       "b2321008a1f7361001180420ffffffff0f2801"},
      {CS_MSG_DRAG_BETWEEN_CELLS, [&] { bag().dragBetweenCells(PACKAGE_BAG, 4, 9); }, "ba320a08a1f736100118042009"},
      {CS_MSG_SELL_PACKAGE_ITEMS, [&] { bag().saleItemsOnTips(1, PACKAGE_BAG, 0, 2); }, "c232080a04080110021000"},
      {CS_MSG_TAKE_OFF_EQUIP, [&] { bag().takeOffEquip(3, kRole); }, "ca320c08a1f736100318ffffffff0f"},
      {CS_MSG_UPGRADE_EQUIP,
       [&] {
         // Position by position the two lists cover every mix: only the first number, only the
         // second, neither, and both. -1 means none.
         bag().upgradeEquip(kRole, 3, {0, -1, -1, 6}, {-1, 5, -1, 7});
       },
       "da321608a1f73610031a0208001a0210051a001a0408061007"},
      {CS_MSG_IMPROVE_EQUIP, [&] { bag().improveEquip(kRole, 2); }, "e2320608a1f7361003"},
      {CS_MSG_COMPOUND_EQUIP, [&] { bag().compoundEquipByGold(kRole, 5); }, "ea320608a1f7361006"},
      {CS_MSG_BUY_ITEMS_FROM_NPC_SHOP, [&] { bag().buyItemsFromNPCShop(1, 2, 2001, 9); }, "8233090801100218d10f2009"},
      {CS_MSG_MYSTERY_ITEM_LIST_QRY, [&] { bag().mysteryItemListQryRqst(2, 1); }, "8a330408021001"},
      {CS_MSG_BUY_MYSTERY_ITEMS, [&] { bag().buyItemsFromMysteryShop(2, 2, 2001, 5); }, "9233090802100218d10f2005"},
      {CS_MSG_ROLE_AND_PET_ALL_EQUIP, [&] { bag().reqAllEquipInfo(); }, ""},
      {CS_MSG_EXIT_MYSTERY_SHOP, [&] { bag().levelMysteryRqst(); }, ""},
  };
  for (const auto& request : requests) {
    request.ask();
    EXPECT_EQ(getSentBody(request.msgId), request.body) << request.msgId;
  }
}

TEST_F(BagRequests, StayHereWhenTheyMakeNoSense) {
  // Cells 0 to 2 exist, so 3 is the first beyond them. The single check at the end covers all four
  // calls: one that got through would show there.
  receiveBag(3, {});
  bag().saleItemsOnTips(3, PACKAGE_BAG, 0, 1);  // no such cell
  bag().allCellsQry(PACKAGE_WORN);              // no package of the server
  bag().improveEquip(kRole, 6);                 // no such slot
  bag().compoundEquip(kRole, 0);                // without materials
  EXPECT_EQ(getSent(), std::vector<int>());
}

TEST_F(BagAnswers, FillTheCells) {
  // True only when exactly that many cells are free, not when at least or at most so many are.
  // Without cells 0 are free, so 0 fits and 5 doesn't.
  EXPECT_TRUE(bag().bagIsFull(0));
  EXPECT_FALSE(bag().bagIsFull(5));
  receiveChanges({{0, 2, 2001, 1}});  // too early: which cells there are isn't known
  EXPECT_EQ(bag().getItemCellsNums(PACKAGE_BAG), 0u);

  for (int time = 0; time < 2; ++time) {  // the second time they replace the first
    receiveBag(48, {{0, 1, 10131, 1}, {3, 2, 3111, 2}, {47, 2, 2101, 9}});
    EXPECT_EQ(bag().getItemCellsNums(PACKAGE_BAG), 48u);
    EXPECT_EQ(getShown(), Cells({0, 3, 47}));
  }
  const GridItemData* sword = bag().getItemDataByIndexAndType(0, PACKAGE_BAG, 0);
  EXPECT_EQ(sword->uniqueId, 100u);
  EXPECT_EQ(sword->tabMask, ITEM_MASK_EQUIP | ITEM_MASK_CAN_DROP);
  EXPECT_EQ(getShown(ITEM_MASK_GEM), Cells({3}));
  EXPECT_EQ(getShown(ITEM_MASK_MATERIAL), Cells({47}));

  receive(CS_MSG_ACTIVATE_CELLS, [](SvrMsgBody& body) {
    body.mutable_activatecells()->set_resultcode(0);
    body.mutable_activatecells()->set_packagetype(PACKAGE_TYPE_BAG);
    // The index of the last cell, so the bag grows to 53 + 1 = 54.
    body.mutable_activatecells()->set_lastcellindex(53);
  });
  EXPECT_EQ(bag().getItemCellsNums(PACKAGE_BAG), 54u);

  // Chosen while the gem lies in cell 3; sorting moves it to 2, and the choice must not pass to
  // whatever takes its place.
  EXPECT_TRUE(bag().setFastSaleData(3));
  receive(CS_MSG_ARRANGE_PACKAGE, [](SvrMsgBody& body) {
    ArrangePackageRsp& order = *body.mutable_arrangepackage();
    // The new order lists only the three occupied cells. The other 51 count as empty, including 3
    // and 47, where something lay before.
    order.set_numallcells(54);
    order.set_packagetype(PACKAGE_TYPE_BAG);
    fillCell(*order.add_cell(), 0, 1, 10131, 1);
    fillCell(*order.add_cell(), 1, 2, 2101, 9);
    fillCell(*order.add_cell(), 2, 2, 3111, 2);
  });
  EXPECT_EQ(getShown(), Cells({0, 1, 2}));
  EXPECT_EQ(bag().getFastSaleDataNum(), 0u) << "something else lies there now";
  EXPECT_EQ(bag().getItemDataByIndexAndType(1, PACKAGE_BAG, 0)->cfgId, 2101u);
  EXPECT_EQ(bag().getItemDataByIndexAndType(3, PACKAGE_BAG, 0)->count, 0u);
  EXPECT_EQ(bag().getItemDataByIndexAndType(47, PACKAGE_BAG, 0)->cfgId, 0u);
  EXPECT_TRUE(bag().bagIsFull(51));  // exactly 51 cells are free
  EXPECT_FALSE(bag().bagIsFull(50));
  EXPECT_FALSE(bag().bagIsFull(55));
}

TEST_F(BagAnswers, TellGainsFromLosses) {
  receiveBag(10, {{2, 2, 2001, 4}, {5, 2, 2101, 9}});

  // Cell 2 grows from 4 to 5 and cell 7 is filled, so both are gains. Within this message the
  // later cell counts as newer, hence 7 before 2.
  receiveChanges({{2, 2, 2001, 5}, {7, 2, 3111, 1}});
  EXPECT_EQ(getHeard(), Names({"QNMSG_AUTOPATH", "QNMSG_BAGCHANGE"}));
  ASSERT_EQ(bag().gainedItems.size(), 2u);
  EXPECT_EQ(bag().gainedItems[0]->cfgId, 2001u);
  EXPECT_EQ(bag().gainedItems[1]->cfgId, 3111u);
  EXPECT_EQ(getShown(), Cells({7, 2, 5}));  // the newest first

  receiveChanges({{2, 2, 2001, 6}});
  EXPECT_EQ(getHeard(), Names({"QNMSG_AUTOPATH", "QNMSG_BAGCHANGE"}));
  EXPECT_EQ(bag().gainedItems.size(), 2u) << "it waits already";
  // Cell 7 grows while cell 5 shrinks from 9 to 8; this mixture brings the change notice without
  // QNMSG_AUTOPATH.
  receiveChanges({{7, 2, 3111, 2}, {5, 2, 2101, 8}});
  EXPECT_EQ(getHeard(), Names({"QNMSG_BAGCHANGE"}));
  EXPECT_EQ(bag().gainedItems.size(), 2u);

  receiveChanges({{2, 2, 0, 0}});
  EXPECT_EQ(getShown(), Cells({7, 5}));
  // An emptied cell loses its place in the order and counts as new when it is filled again, so 2
  // moves to the front.
  receiveChanges({{2, 2, 2002, 1}});
  EXPECT_EQ(getShown(), Cells({2, 7, 5}));
}

// A cell that was emptied under the item's name is still empty, and what comes next into it shows.
TEST_F(BagAnswers, ForgetWhatLayInAnEmptiedCell) {
  receiveBag(10, {{2, 2, 2201, 1}});
  receiveChanges({{2, 2, 2201, 0}});
  const GridItemData& cell = *bag().getItemDataByIndexAndType(2, PACKAGE_BAG, 0);
  EXPECT_EQ(getShown(), Cells());
  EXPECT_EQ(cell.cfgId, 0u);
  EXPECT_NE(cell.propsType, PROPS_GIFT) << "it would be offered again";
  receiveChanges({{2, 2, 2001, 3}});
  EXPECT_EQ(getShown(), Cells({2}));
}

TEST_F(BagAnswers, WithImpossibleNumbersDoNoHarm) {
  receiveBag(10, {{2, 2, 2001, 4}});
  // Ten cells end at 9, so 10 is just outside. The last entry has a count of 7 but no item, as
  // fillCell stops at config id 0, and cell 3 must stay empty.
  receiveChanges({{10, 2, 2001, 1}, {UINT32_MAX, 2, 2001, 1}, {3, 5, 0, 7}});
  receive(CS_MSG_ACTIVATE_CELLS, [](SvrMsgBody& body) {
    body.mutable_activatecells()->set_resultcode(0);
    body.mutable_activatecells()->set_packagetype(PACKAGE_TYPE_BAG);
    // One more than this wraps round to 0 in 32 bits, so it can't serve as a number of cells; the
    // bag keeps its ten.
    body.mutable_activatecells()->set_lastcellindex(UINT32_MAX);
  });
  receiveEquip(123456, 1, 10131);  // of a stranger
  receiveEquip(kRole, 1, 1);       // no such thing
  EXPECT_EQ(bag().getItemCellsNums(PACKAGE_BAG), 10u);
  EXPECT_EQ(getShown(), Cells({2}));

  // The list of eggs has one entry per egg, so a count like this has to be capped before the list
  // is built.
  receiveChanges({{2, 2, 5111, UINT32_MAX}});
  bag().resetOptimizeEgg();
  EXPECT_LT(bag().getOwnedEggs().size(), 10000u);

  receive(CS_MSG_ARRANGE_PACKAGE, [](SvrMsgBody& body) {
    ArrangePackageRsp& order = *body.mutable_arrangepackage();
    order.set_numallcells(UINT32_MAX);
    order.set_packagetype(PACKAGE_TYPE_BAG);
    fillCell(*order.add_cell(), 4000, 2, 2001, 1);
    fillCell(*order.add_cell(), 1, 2, 2001, 1);
    fillCell(*order.add_cell(), 1, 2, 2001, 1);
  });
  EXPECT_EQ(getShown(), Cells({1}));
}

// Which answers let the item screens be drawn again. Without its body none of them changes anything.
TEST_F(BagAnswers, SayWhatHasChanged) {
  // Calls the model directly to get at the return value. With an empty fill the body isn't created
  // at all, which differs from a body with nothing set.
  const auto answer = [this](int msgId, const std::function<void(SvrMsgBody&)>& fill) {
    SvrMsg message;
    message.mutable_msghead()->set_msgid(msgId);
    message.mutable_msghead()->set_msgact(static_cast<uint64_t>(msgId));
    if (fill) fill(*message.mutable_msgbody());
    return bag().packageMsgProcess(CCSvrMsg(message));
  };
  for (int msgId = CS_MSG_ALL_CELLS_QRY; msgId <= CS_MSG_MELT_AWARDS; ++msgId) EXPECT_FALSE(answer(msgId, {})) << msgId;
  EXPECT_EQ(getHeard(), Names({"QNMSG_EQUIPS_CHANGE", "QNMSG_EQUIPS_CHANGE"}));  // 813 and 815

  const auto bought = [](SvrMsgBody& body) { body.mutable_buyitemsfromnpcshop()->set_resultcode(0); };
  const auto sold = [](SvrMsgBody& body) { body.mutable_sellpackageitems()->set_resultcode(0); };
  EXPECT_TRUE(answer(CS_MSG_BUY_ITEMS_FROM_NPC_SHOP, bought));
  // The result of a sale is read from the field of a purchase, so the same answer with its own
  // field filled changes nothing.
  EXPECT_TRUE(answer(CS_MSG_SELL_PACKAGE_ITEMS, bought));
  EXPECT_FALSE(answer(CS_MSG_SELL_PACKAGE_ITEMS, sold));
  EXPECT_FALSE(answer(CS_MSG_LOAD_GEM, [](SvrMsgBody& body) { body.mutable_loadgem(); }));

  // Only what may have changed what somebody wears.
  receiveBag(4, {{0, 2, 2001, 4}, {1, 1, 10131, 1}});
  const auto used = [](SvrMsgBody& body) { body.mutable_useitem()->set_resultcode(0); };
  // Pills for the role change nothing that is worn, a sword does, and whatever goes to a pet
  // might.
  const struct {
    uint32_t cell;
    uint64_t master;
    size_t heard;
  } uses[] = {{0, kRole, 0}, {1, kRole, 1}, {0, kPet, 1}};
  for (const auto& one : uses) {
    // The answer has only a result code, so what was asked is remembered from here. The first
    // answer uses that up, which is why the second brings no further notice.
    bag().useProps(one.cell, one.master);
    EXPECT_TRUE(answer(CS_MSG_USE_ITEM, used));
    EXPECT_TRUE(answer(CS_MSG_USE_ITEM, used));
    EXPECT_EQ(getHeard().size(), one.heard) << one.cell;
  }
}

TEST_F(BagAnswers, FillTheMysteryShop) {
  // The second list replaces the first, so there is still nothing at index 1.
  for (int time = 0; time < 2; ++time) {
    receive(CS_MSG_MYSTERY_ITEM_LIST_QRY, [](SvrMsgBody& body) {
      MysteryItemListQryRsp& shop = *body.mutable_mysteryitemlistqry();
      shop.set_shopid(2);
      shop.set_nextrefreshtime(21);
      shop.set_refreshgoldcost(20);
      MysteryItemInfo& goods = *shop.add_item();
      goods.set_itemtype(ITEM_TYPE_PROPS);
      goods.set_itemconfid(2001);
      goods.set_itemnum(3);
      goods.set_buystate(1);
    });
  }
  EXPECT_EQ(bag().getMysteryItemId(0), 2001u);
  EXPECT_EQ(bag().getMysteryItemNumId(0), 3u);
  // extra holds the buystate of the answer.
  EXPECT_EQ(bag().getMysteryItemData(0)->extra, 1u);
  EXPECT_EQ(bag().getMysteryItemData(1), nullptr);
  int32_t kind = 0;
  const auto* row = bag().getShopDictByShopIdAndIndex(PACKAGE_MYSTERY_SHOP, 2, 0, kind);
  EXPECT_EQ(row->getString("name"), "聚灵丹");
  EXPECT_EQ(kind, ITEM_TYPE_PROPS);
}
