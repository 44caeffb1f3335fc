/*
 * Feeds hand-made server messages to the bag model and reads back the lists it derives from them:
 * what is for sale, chosen for smelting or composing, eggs, wearable pieces, and equipment worn by
 * the role, its pets or another player. The bag's cells are unknown at first, so receiveBag has to
 * come before receiveChanges. Messages number the equipment slots from 1, while lists read by
 * index count from 0, so slot 3 is index 2. Where the helpers fill in a piece, its unique id
 * follows from its place: cell + 100 in the bag, master * 10 + slot when worn.
 */
#include "inventory/BagTest.h"
#include "module/PTControl/QNPTController.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

using namespace Quen::Msg;

namespace {

class BagLists : public BagTest {
 protected:
  std::string nameAt(uint32_t n, int type, uint32_t mask = 0) const {
    const auto* row = bag().getItemDictByIndexAndType(n, type, mask);
    return row ? row->getString("name") : "";
  }
};

class Equipment : public BagTest {};

}  // namespace

TEST_F(BagLists, HideWhatIsBeingSold) {
  receiveBag(12, {{0, 2, 2001, 4}, {1, 2, 3111, 2}, {2, 2, 3121, 1}, {3, 1, 10131, 1}});
  EXPECT_TRUE(bag().setFastSaleData(1));
  EXPECT_FALSE(bag().setFastSaleData(1));   // there already
  EXPECT_FALSE(bag().setFastSaleData(12));  // no such cell
  // A chosen cell leaves a blank in the plain lists but is passed over when a mask filters them:
  // with cell 1 chosen, the first gem is the one in cell 2.
  EXPECT_EQ(nameAt(1, PACKAGE_BAG), "");
  EXPECT_EQ(nameAt(1, PACKAGE_BAG_ITEMS), "");
  EXPECT_EQ(nameAt(0, PACKAGE_BAG, ITEM_MASK_GEM), "黄晶石·一");
  EXPECT_EQ(nameAt(0, PACKAGE_FAST_SALE), "赤焰石·一");

  EXPECT_TRUE(bag().setFastSaleData(3));
  uint64_t count = 0, money = 0;
  // Pieces are counted, not cells: two gems at 100 and one sword at 50 make 3 pieces and 250.
  bag().getFastSaleMoneyAndNum(count, money);
  EXPECT_EQ(count, 3u);
  EXPECT_EQ(money, 2 * 100u + 50u);
  // Cells 1 and 3 are chosen already, so these six make eight. They are empty, which doesn't keep
  // them from being chosen.
  for (uint32_t cell = 4; cell < 10; ++cell) EXPECT_TRUE(bag().setFastSaleData(cell));
  EXPECT_FALSE(bag().setFastSaleData(10));  // eight at most
  receiveChanges({{3, 2, 0, 0}});
  EXPECT_FALSE(bag().isInFastSaleData(3));  // sold: what comes there next is not for sale
  EXPECT_EQ(bag().getFastSaleDataNum(), 7u);
  bag().removeFastSaleDataByIndex(4);
  EXPECT_FALSE(bag().isInFastSaleData(4));
  EXPECT_TRUE(bag().isInFastSaleData(5));
  bag().clearFastSaleData();
  EXPECT_EQ(nameAt(1, PACKAGE_BAG), "赤焰石·一");
}

TEST_F(BagLists, SmeltNoMoreThanThereIs) {
  // Two piles of the same pills, since a choice belongs to a cell and not to an item: what is
  // taken from cell 0 must not mark cell 1.
  receiveBag(3, {{0, 2, 2001, 3}, {1, 2, 2001, 1}});
  const GridItemData& pills = *bag().getItemDataByIndexAndType(0, PACKAGE_BAG, 0);
  uint32_t count = 0;
  for (const uint32_t chosen : {1u, 2u, 3u}) {
    // Each call chooses one more pill and writes the number chosen so far to count. At three the
    // pile is used up: the next call is refused and leaves count alone, and the pile itself still
    // holds 3 because choosing takes nothing out.
    EXPECT_TRUE(bag().addItemDataToSmeltData(pills, count));
    EXPECT_EQ(count, chosen);
  }
  EXPECT_FALSE(bag().addItemDataToSmeltData(pills, count));
  EXPECT_EQ(count, 3u);
  EXPECT_EQ(pills.count, 3u);
  EXPECT_FALSE(bag().checkIsInSmeltDataByIndex(bag().getItemDataByIndexAndType(1, PACKAGE_BAG, 0), count));

  bag().reqSmelt();
  EXPECT_EQ(getSentBody(CS_MSG_SMELT), "c232060a0408001003");
  EXPECT_FALSE(bag().checkIsInSmeltDataByIndex(&pills, count));

  bag().addItemDataToSmeltData(pills, count);
  receiveChanges({{0, 2, 3111, 1}});
  const GridItemData* gem = bag().getItemDataByIndexAndType(0, PACKAGE_BAG, 0);
  EXPECT_FALSE(bag().checkIsInSmeltDataByIndex(gem, count)) << "nobody chose what lies there now";
}

TEST_F(BagLists, CountEggsOneByOne) {
  receiveBag(3, {{0, 2, 5111, 3}, {1, 2, 5112, 1}, {2, 2, 2001, 5}});
  bag().resetOptimizeEgg();
  // Each egg has an entry of its own: three of 5111 and one of 5112 make four, and the pills don't
  // count.
  EXPECT_EQ(bag().getOwnedEggs().size(), 4u);
  EXPECT_EQ(bag().usePetEgg(5111).size(), 1u);
  // An egg that isn't there leaves the earlier pick as it is. The id after it has 5111 in its low
  // 32 bits, so cutting it short would use up a second egg.
  EXPECT_EQ(bag().usePetEgg(5121).size(), 1u);  // there is none
  EXPECT_EQ(bag().usePetEgg((uint64_t{1} << 32) + 5111).size(), 1u);
  EXPECT_EQ(bag().getOwnedEggs().size(), 3u);
  // Clearing the selection doesn't bring the used egg back, so 5111 counts 3 - 1 = 2.
  bag().clearSelectEggArray();
  EXPECT_EQ(bag().getEegCount(5111), 2u);
  bag().selectPetEgg(2, 0);
  EXPECT_EQ(bag().getOwnedEggs().back()->cfgId, 5111u);
  EXPECT_EQ(bag().getPlayerAndOnlinePkg(PROPS_PET_EGG), 5111u);
  EXPECT_EQ(bag().getPlayerAndOnlinePkg(PROPS_GIFT), 0u);
}

TEST_F(BagLists, KnowWhatItemsAre) {
  EXPECT_EQ(bag().getItemNameById(1, 10131), "粗铁影剑");
  EXPECT_EQ(bag().getItemNameById(4, 2001), "");
  EXPECT_EQ(bag().getItemIconIdDictById(2, 2001), "pill_2.png");
  // Here the id comes first and the kind second, the reverse of the neighbouring calls.
  EXPECT_EQ(bag().getItemDescriptionById(10131, 1), "1级可以佩戴。");
  EXPECT_EQ(bag().getGoldNum(2, 2001), 10u);
  EXPECT_EQ(bag().getColorById(2, 2002), (engine::Color3{0, 255, 255}));
  EXPECT_EQ(bag().getColorById(2, 9), (engine::Color3{255, 255, 255}));
  EXPECT_EQ(QNPackageModel::getColorByQuality(6), (engine::Color3{255, 255, 255}));
  EXPECT_EQ(bag().getSocketColors(20132), (std::array<uint32_t, 3>{1, 2, 0}));
  EXPECT_EQ(bag().getShopItemId(1, 2), 2101u);
  EXPECT_EQ(bag().getShopItemId(9, 0), 0u);
  // The two lists of names differ in these.
  EXPECT_EQ(QNPackageModel::getEquipValue(25), model->getString("Role_BLK"));
  EXPECT_EQ(QNPackageModel::getGemAttrStringByType(25), model->getString("ERAT_PNT"));
  std::string name;
  uint32_t value = 0;
  bag().getGemAttr(3011, name, value);
  EXPECT_EQ(name, "物攻");
  EXPECT_EQ(value, 6u);

  receiveBag(2, {{0, 2, 2001, 1}, {1, 2, 3111, 1}});
  // A gem in the bag carries a props id, and its values stand in another row: 3111 leads to gem
  // row 3011. Pills have no such row.
  EXPECT_FALSE(bag().getGemDictByIndexAndType(0, PACKAGE_BAG));
  ASSERT_TRUE(bag().getGemDictByIndexAndType(1, PACKAGE_BAG));
  EXPECT_EQ(bag().getGemDictByIndexAndType(1, PACKAGE_BAG), bag().getGemDictByCfgID(3011));
}

TEST_F(Equipment, FollowsItsMaster) {
  receivePets({kPet, kPet + 1});
  receiveEquip(kRole, 3, 10131, 2);
  receiveEquip(kPet + 1, 1, 20112);
  receiveEquip(kPet + 1, 3, 10131);
  EXPECT_EQ(bag().getItemCountByMasterId(kPet + 1), 2u);
  EXPECT_EQ(bag().getItemCountByMasterId(kPet), 0u);
  EXPECT_EQ(bag().getCurrentEquip()[2]->uniqueId, kRole * 10 + 3);  // the role's, whoever was told of last
  int32_t master = 0, slot = 0;
  // The master comes back as a position, the role first and then the pets in order, so 2 is the
  // second pet. Slot 0 is slot 1 of the messages, where 20112 is.
  EXPECT_TRUE(bag().getHighQualityEquip(master, slot));
  EXPECT_EQ(master, 2);
  EXPECT_EQ(slot, 0);
  // Raising 20112 to level 1 leaves the pet's sword, still at 0, as the single lowest: position 2,
  // index 2.
  receiveEquip(kPet + 1, 1, 20112, 1);
  EXPECT_TRUE(bag().getMinImproveLevEquip(master, slot));
  EXPECT_EQ(std::pair(master, slot), std::pair(2, 2));

  bag().setCurrentMasterId(kPet + 1);
  bag().resetCurrentArryData();
  EXPECT_EQ(bag().getCurrentEquipPositionById(20112), 0);

  // The first pet leaves: the second keeps what it wears.
  model->getPetsMgr()->byePets(kPet);
  // The answer carries a result and no pet, so byePets has to name the leaving one beforehand.
  // What the second pet wears must stay with its id although it moves up to first place.
  receive(CS_MSG_DESTROY_PET, [](SvrMsgBody& body) { body.mutable_destroypet()->set_mresult(0); });
  EXPECT_EQ(bag().getCurrentMasterId(), kRole);
  EXPECT_EQ(bag().getItemCountByMasterId(kPet + 1), 2u);
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kPet + 1, 1)->cfgId, 20112u);
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kPet, 1), nullptr);
  EXPECT_EQ(bag().getItemByMasterIDAndEquipType(kRole, 7), nullptr);
  receiveEquip(kPet + 1, 1, 20112, 1, 0);  // taken off
  EXPECT_EQ(bag().getItemCountByMasterId(kPet + 1), 1u);
}

TEST_F(Equipment, MayBeToldBeforeThePetThatWearsIt) {
  receiveEquip(kPet, 3, 10431);
  // The piece is kept aside while its pet is unknown and handed over when the list of pets
  // arrives.
  EXPECT_EQ(bag().getItemCountByMasterId(kPet), 0u);
  receivePets({kPet});
  EXPECT_EQ(bag().getItemCountByMasterId(kPet), 1u);
}

TEST_F(Equipment, IsMadeOfSeveralPieces) {
  receiveBag(4, {{0, 1, 10131, 1}, {1, 2, 2001, 5}, {2, 1, 20132, 1}});
  bag().setQualityEquipArray();
  EXPECT_EQ(bag().getCanComposeProgress(), 10u + 25u);
  EXPECT_EQ(bag().getEquipNumsInBag(), 2u);
  EXPECT_EQ(bag().getNextComposeLeveByQuilityId(20132), 60u);
  EXPECT_EQ(bag().getEquipIdAfterCompose(10131), 20132u);
  EXPECT_EQ(bag().getEquipIdAfterUpdate(30133), 0u);
  bag().compoundEquip(kRole, 2);  // three are needed
  // A refused request sends nothing and keeps the pieces chosen; one that is sent, further down,
  // clears the choice.
  EXPECT_EQ(getSent(), std::vector<int>());
  EXPECT_EQ(bag().getQualityEquipNum(), 2u);

  receiveChanges({{3, 1, 10141, 1}});
  bag().getQualityEquipBagArray(1);
  bag().setQualityEquipByIndex(0);
  bag().compoundEquip(kRole, 2);
  EXPECT_EQ(getSentBody(CS_MSG_COMPOUND_EQUIP), "ea321408a1f73610031a0208001a0208031a0208021a00");
  EXPECT_EQ(bag().getQualityEquipNum(), 0u);
}

TEST_F(Equipment, IsFoundByItsUniqueIdWithItsCompoundPoints) {
  receiveBag(4, {{0, 1, 10131, 1}});
  receiveEquip(kRole, 3, 10131);
  const uint64_t inBag = 100, worn = kRole * 10 + 3;
  EXPECT_FALSE(bag().getItemDataByUniquedIdAndType(inBag, PACKAGE_BAG_ITEMS));
  bag().getItemDataByUniquedIdAndType(inBag, PACKAGE_BAG)->compoundPoint = 20;
  bag().getItemDataByUniquedIdAndType(worn, PACKAGE_WORN)->compoundPoint = 30;
  // Points are looked up among worn pieces: the one in the bag has 20 and still gives 0.
  EXPECT_EQ(bag().getCurrentComposeLevelByID(worn), 30u);
  EXPECT_EQ(bag().getCurrentComposeLevelByID(inBag), 0u);

  bag().setQualityEquipArray();
  ASSERT_EQ(bag().getQualityEquipNum(), 1u);
  bag().clearQualityEquipData();
  EXPECT_EQ(bag().getQualityEquipNum(), 0u);
}

TEST_F(Equipment, KnowsAnEmptySlotFromAPiece) {
  // An empty slot has a count of 1 as well, so the count can't tell whether something is worn; the
  // missing row can.
  EXPECT_EQ(bag().getItemDataByIndexAndType(0, PACKAGE_WORN, 0)->count, 1u);
  EXPECT_EQ(bag().getItemDictByIndexAndType(0, PACKAGE_WORN, 0), nullptr);
  int32_t master = 0, slot = 0;
  EXPECT_FALSE(bag().getHighQualityEquip(master, slot));
  EXPECT_EQ(master, -1);

  receive(CS_MSG_ROLE_AND_PET_ALL_EQUIP, [](SvrMsgBody& body) {
    AllBodyEquipsQryRsp& own = *body.mutable_roleandpetallequipinfo()->add_roleandpetallequipinfo();
    own.set_masterid(kRole);
    // These pieces are sent without a slot number, so each is placed by its config id: the unknown
    // one is dropped and the shoes land at index 5.
    fillEquip(*own.add_item(), 1, 5);  // no such thing
    fillEquip(*own.add_item(), 10161, 6);
    for (uint32_t gem = 1; gem <= 4; ++gem) {
      GemDesc& one = *own.mutable_item(1)->add_gem();
      one.set_confid(3010 + gem);
      one.set_exp(gem);
      one.set_instid(gem);
      one.set_propid(3110 + gem);
    }
  });
  const GridItemData& shoes = *bag().getItemDataByIndexAndType(5, PACKAGE_WORN, 0);
  EXPECT_EQ(shoes.uniqueId, 6u);
  EXPECT_EQ(shoes.gemPropsIds, (std::array<uint32_t, 3>{3111, 3112, 3113}));
  EXPECT_TRUE(bag().qryHaveGemByIndex(5, PACKAGE_WORN, 0));
  EXPECT_FALSE(bag().qryHaveGemByIndex(4, PACKAGE_WORN, 0));

  receiveBag(2, {{0, 1, 20162, 1}, {1, 1, 10131, 1}});  // other shoes and a sword
  // Asks whether the piece the role wears in the same slot has gems. The shoes do; nothing is worn
  // where the sword would go.
  EXPECT_TRUE(bag().qryTypeHaveGemByIndex(*bag().getItemDataByIndexAndType(0, PACKAGE_BAG, 0), kRole));
  EXPECT_FALSE(bag().qryTypeHaveGemByIndex(*bag().getItemDataByIndexAndType(1, PACKAGE_BAG, 0), kRole));
}

TEST_F(Equipment, GrowsStronger) {
  receiveEquip(kRole, 3, 10131, 0);
  receiveEquip(kRole, 4, 10141, 4);
  const uint64_t sword = kRole * 10 + 3, coat = kRole * 10 + 4;
  EXPECT_EQ(bag().getImproveDictByUniquedId(PACKAGE_WORN, sword, false), nullptr);
  EXPECT_EQ(bag().getImproveDictByUniquedId(PACKAGE_WORN, sword, true)->getUInt("id"), 10013u);
  EXPECT_EQ(bag().getImproveDictByUniquedId(PACKAGE_WORN, coat, false)->getUInt("id"), 10044u);
  EXPECT_EQ(bag().getImproveDictAfterCompose(PACKAGE_WORN, coat, 20142)->getUInt("id"), 100034u);  // 3.2: level 3
  EXPECT_EQ(bag().getImproveDictAfterCompose(PACKAGE_WORN, 0, 20142), nullptr);
}

TEST_F(Equipment, FitsJobAndLevel) {
  // Job and level decide what fits, so the role's properties must have arrived before the bag is
  // read.
  model->getPropertyInstance()->ReqSync(kRole);  // job 1, level 1
  settle();
  receiveBag(5, {{0, 1, 10131, 1}, {1, 1, 10231, 1}, {2, 1, 20132, 1}, {3, 2, 2001, 1}, {4, 1, 10161, 1}});
  EXPECT_EQ(bag().getEquipUniqueIdArray(), (std::vector<uint64_t>{100, 104}));
  // Index 1 is the second wearable piece, from cell 4, not what lies in cell 1.
  EXPECT_EQ(bag().getItemDataByIndexAndType(1, PACKAGE_WEARABLE, 0)->cfgId, 10161u);
  EXPECT_EQ(bag().getItemDataByIndexAndType(2, PACKAGE_WEARABLE, 0), nullptr);
  receiveChanges({{0, 1, 10131, 0}});  // sold
  EXPECT_EQ(bag().getEquipUniqueIdArray(), (std::vector<uint64_t>{104}));
}

TEST_F(Equipment, IsListedWhileItIsAmongTheFirstSixteen) {
  model->getPropertyInstance()->ReqSync(kRole);
  settle();
  std::vector<Stack> pieces;
  std::vector<uint64_t> first;
  for (uint32_t cell = 0; cell < 18; ++cell) {
    pieces.push_back({cell, 1, cell < 16 ? 10121u : 10111u, 1});  // the last two are the best
    if (cell < 16) first.push_back(cell + 100);
  }
  receiveBag(20, pieces);
  // The list is filled in cell order up to sixteen. Cells 16 and 17 hold better pieces and are
  // still left out, so the ids are 100 to 115.
  EXPECT_EQ(bag().getEquipUniqueIdArray(), first);
}

TEST_F(Equipment, OfAnotherPlayerLeavesTheOwnAlone) {
  receiveEquip(kRole, 3, 10131);
  for (const uint32_t cfgId : {10231u, 10241u}) {  // one player after the other
    OthPlyEquipsQryRsp other;
    fillEquip(*other.add_roleequip(), cfgId, cfgId);
    bag().setOtherRoleEquip(other);
  }
  EXPECT_EQ(bag().getIdByIndex(3, PACKAGE_OTHER_PLAYER), 10241u);
  EXPECT_EQ(bag().getIdByIndex(2, PACKAGE_OTHER_PLAYER), 0u);
  OthPetEquipsQryRsp pet;
  fillEquip(*pet.add_petequip(), 10131, 9);
  bag().setOtherPlayerEquipByIndex(9, pet);  // there are eight pets at most
  // The refused position leaves the other player's role on show; the accepted one switches the
  // list to that pet, whose piece has unique id 9.
  EXPECT_EQ(bag().getIdByIndex(2, PACKAGE_OTHER_PLAYER), 0u);
  bag().setOtherPlayerEquipByIndex(8, pet);
  EXPECT_EQ(bag().getIdByIndex(2, PACKAGE_OTHER_PLAYER), 9u);
  bag().initAllOtherPlayerEquipList();
  EXPECT_EQ(bag().getItemDataByIndexAndType(2, PACKAGE_OTHER_PLAYER, 0), nullptr);
  EXPECT_EQ(bag().getIdByIndex(2, PACKAGE_WORN), kRole * 10 + 3);
}
