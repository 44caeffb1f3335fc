/*
 * Walks through the bag as a player would and takes pictures on the way: looking at items, selling
 * some, smelting, and merging gems. The role's things are put into the practice server's world by
 * the function given to openBag, and the taps after that go through the game's own buttons. Fixed
 * runs give the panels time to change, while await is used where the outcome has to arrive first.
 * The test parameter is the window's size.
 */
#include "support/game/Bag.h"

#include "Chapter.h"
#include "QNMessageBox.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNEquipsTips.h"
#include "module/Items/tips/QNPropsTips.h"
#include "module/common/dialogs/QNAwardList.h"
#include "support/game/Hud.h"

class BagTour : public WithItems<WithHud<Chapter>> {
 protected:
  void openBag(const Preparation& prepare = {}) {
    enterAdvanced(prepare);
    tapHud(buttonTags::kBag);
  }
};

TEST_P(BagTour, LooksAtItemsAndSellsSome) {
  openBag([](practice::World& world) {
    Quen::Msg::EquipDetail sword = world.things().worn[kRole][3];
    sword.set_confid(30133);
    sword.set_instid(77);
    sword.set_improvelevel(10);
    // Each socket gets the gem's id less 100 as its own config id, so gem 3112 goes in with 3012.
    for (const uint32_t gem : {3112, 3121, 3133}) {
      Quen::Msg::GemDesc& socket = *sword.add_gem();
      socket.set_confid(gem - 100);
      socket.set_propid(gem);
      socket.set_exp(0);
      socket.set_instid(0);
    }
    fillBag(world, {{10121, 1}, {10231, 1}, {2001, 7}, {2101, 400}, {2201, 1}, {3111, 9}, {5132, 1}, {1100001, 1}});
    // Adding the sword needs a reply to write to; this one is not passed on here.
    practice::Reply unheard;
    practice::Packages(world, unheard).add(sword);
  });
  picture("all");
  tapItem(inBag(30133));
  picture("equipment");
  tapItem(inBag(10121));
  tapItem(inBag(2001));
  picture("props");
  tapButton(QNPropsTips::getTipsOnMainScene()->getButton(QNPropsTips::kSale));
  tapButton(panel<QNChooseNum>(), QNChooseNum::kPlus);
  picture("sell");
  tapButton(panel<QNChooseNum>(), QNChooseNum::kCommit);
  // Plus raises the amount from 1 to 2, so 7 - 2 = 5 are left.
  EXPECT_TRUE(await([this] { return items().getItemNums(2001) == 5; }));

  const engine::Size window = GetParam();
  // Asks for tips 10 units from two opposite corners, where a panel placed right at the point
  // would run out of the window.
  QNItemTips::show({window.width - 10, 10}, Quen::Msg::ITEM_TYPE_PROPS, 1100001);
  QNItemTips::show({10, window.height - 10}, Quen::Msg::ITEM_TYPE_EQUIP, 30233);
  picture("edges");
}

TEST_P(BagTour, SmeltsAndMergesGems) {
  log.expect("addItemDataToSmeltData");
  openBag([](practice::World& world) { fillBag(world, {{10121, 1}, {30233, 1}, {2001, 3}, {2101, 40}, {3111, 9}}); });
  tapButton(QNBagController::get(), QNBagController::kSmeltTab);
  run(0.7);
  for (const uint32_t item : {10121, 2001, 2001}) tapItem(inBag(item, ITEM_MASK_CAN_DROP));
  picture("smelt");
  tapItem(inBag(30233, ITEM_MASK_CAN_DROP));
  tapButton(QNBagSmelt::get(), QNBagSmelt::kSmelt);
  // Asserted, since the next lines tap a button in this panel.
  ASSERT_TRUE(await([] { return panel<QNAwardList>() != nullptr; }));
  run(0.4);
  picture("smelted");
  tapButton(panel<QNAwardList>(), QNAwardList::kCloseButton);
  tapButton(QNBagSmelt::get(), QNBagSmelt::kClose);
  run(0.3);

  tapButton(QNBagController::get(), QNBagController::kFirstTab + QNBagController::kGems);
  tapItem(inBag(3111, ITEM_MASK_GEM));
  tapButton(QNPropsTips::getTipsOnMainScene()->getButton(QNPropsTips::kUse));
  run(0.7);
  tapButton(QNGemNewUpgrade::get(), QNGemNewUpgrade::kUpgrade);
  run(1.2);
  picture("gems");
}

CHAPTER(BagTour);
