// Smelting and merging gems, beside the bag.
#include "QNMessageBox.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/tips/QNPropsTips.h"
#include "module/common/dialogs/QNAwardList.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/role/data/OwnRole.h"
#include "support/game/Bag.h"

using namespace Quen::Msg;

namespace {

constexpr uint32_t kPill = 2001, kSword = 30133, kRuby = 3111, kTopaz = 3121;

class Furnace : public WithItems<PlayTest> {
 protected:
  // The stock goes into the world before the role enters, so the bag already holds it when the
  // panel opens. Forgetting what entering has sent lets the tests count requests from zero.
  void open(void (QNMenuController::*opener)(), Stock stock) {
    enterAdvanced([&](practice::World& world) { fillBag(world, stock); });
    (town()->*opener)();
    run(0.7);
    forgetSent();
  }
  // Looked up anew instead of being kept, because the list moves up when a stack before the cell
  // has gone.
  QNCellItem* smeltable(uint32_t cfgId) const { return inBag(cfgId, ITEM_MASK_CAN_DROP); }
  static QNBagSmelt* smelt() { return QNBagSmelt::get(); }
  static QNGemNewUpgrade* gems() { return QNGemNewUpgrade::get(); }
  static bool hasResult() {
    return widgetOf(gems(), QNGemNewUpgrade::kResultSlot)->getChildByTag(QNGemNewUpgrade::kIcon);
  }
  // Waits for the answer but judges nothing: whether it worked shows in hasResult, in the notice
  // or in what was sent.
  void merge() {
    tapButton(gems(), QNGemNewUpgrade::kUpgrade);
    run(1.2);
  }
};

}  // namespace

// The numbers fit two points for a pill, nine for a sword and an award at ten: two pills make 4,
// which is 40 per cent, the sword makes it 13, and 3 remain once the award is fetched.
TEST_F(Furnace, SmeltsPastTheThresholdAndFetchesTheAwardOnce) {
  open(&QNMenuController::enterSmelt, {{kPill, 3}, {kSword, 1}});
  for (const char* left : {"2", "1"}) {
    tapItem(smeltable(kPill));
    EXPECT_EQ(textsOf(smeltable(kPill)), std::vector<std::string>{left});
  }
  EXPECT_EQ(findFirst<QNProgressBar>(smelt())->getNextCurrentProgress(), 40);
  // The second tap must change nothing; a sword counted twice would make 22 points.
  for (int tap = 0; tap < 2; ++tap) tapItem(smeltable(kSword));  // there is only one
  EXPECT_TRUE(smeltable(kSword)->getChildByTag(QNBagGridItemsCell::kCoverTag));
  EXPECT_EQ(textOf(smelt(), QNBagSmelt::kPoints), "13");

  tapButton(smelt(), QNBagSmelt::kSmelt);
  run(5);
  ASSERT_EQ(sent(CS_MSG_SMELT).size(), 1u);
  EXPECT_EQ(items().getItemNums(kPill), 1u);
  EXPECT_EQ(cellOf(kSword), -1);
  EXPECT_EQ(sent(CS_MSG_MELT_AWARDS).size(), 1u);
  EXPECT_TRUE(shows(panel<QNAwardList>(), "宝石袋"));
  EXPECT_EQ(textOf(smelt(), QNBagSmelt::kPoints), "3");

  tapButton(panel<QNAwardList>(), QNAwardList::kCloseButton);
  // The 3 points left over count on: 3 + 9 = 12 passes ten again. The first request for an award
  // isn't forgotten, hence the 2 below.
  bring({{kSword, 1}});
  run(0.4);
  tapItem(smeltable(kSword));
  tapButton(smelt(), QNBagSmelt::kSmelt);
  run(5);
  EXPECT_EQ(sent(CS_MSG_MELT_AWARDS).size(), 2u);
  EXPECT_TRUE(shows(panel<QNAwardList>(), "宝石袋"));
}

// The taps follow without a pause, though a tap counts after half a second, so the later ones come
// while an earlier one is still pending. 2 + 9 + 2 = 13; without the sword it would be 4.
TEST_F(Furnace, LosesNoPickOfAQuickFinger) {
  open(&QNMenuController::enterSmelt, {{kPill, 3}, {kSword, 1}});
  for (const uint32_t item : {kPill, kSword, kPill}) tap(smeltable(item));
  run(0.6);
  EXPECT_EQ(textOf(smelt(), QNBagSmelt::kPoints), "13");
}

TEST_F(Furnace, WhatMovesUpUnderTheFingerIsNotPicked) {
  constexpr uint32_t kBurnt = 10121, kWaste = 10131;
  open(&QNMenuController::enterSmelt, {{kBurnt, 1}, {kWaste, 1}, {kSword, 1}, {kPill, 3}});
  const auto isPicked = [this](uint32_t cfgId) {
    return smeltable(cfgId)->getChildByTag(QNBagGridItemsCell::kCoverTag) != nullptr;
  };
  // Measured before anything moves. Once the first stack is burnt, the waste lies at ofBurnt and
  // the sword at ofWaste.
  const engine::Vec2 ofBurnt = middleOf(smeltable(kBurnt)), ofWaste = middleOf(smeltable(kWaste));
  tapItem(smeltable(kBurnt));
  tapButton(smelt(), QNBagSmelt::kSmelt);
  ASSERT_EQ(cellOf(kBurnt), -1);
  tap(ofWaste);  // where the sword lies now
  run(0.1);
  tap(ofBurnt);
  run(0.6);
  EXPECT_TRUE(isPicked(kWaste));
  EXPECT_FALSE(isPicked(kSword));
  tap(ofWaste);
  run(0.6);
  EXPECT_TRUE(isPicked(kSword)) << "by now the player has seen it";
}

// A touch soon after the list has moved means what lay there before. The finger goes to place 14,
// and what was there is now item 13, so that is where the cover must be.
TEST_F(Furnace, AScrolledListIsPickedFromWhereItIsNow) {
  open(&QNMenuController::enterSmelt, {{10121, 1}, {10131, 30}});
  auto* table = findFirst<engine::TableView>(bagList());
  tapItem(smeltable(10121));
  tapButton(smelt(), QNBagSmelt::kSmelt);
  ASSERT_EQ(cellOf(10121), -1);
  table->setOffset(table->getOffset() + engine::Vec2{0, 260});
  const engine::Node* place = bagList()->getItem(14);
  tap(place);
  run(0.6);
  EXPECT_TRUE(bagList()->getItem(13)->getChildByTag(QNBagGridItemsCell::kCoverTag)) << "it has moved up";
}

TEST_F(Furnace, AsksBeforeItClosesOverPicksAndOpensAgain) {
  open(&QNMenuController::enterSmelt, {{kPill, 3}});
  tapButton(smelt(), QNBagSmelt::kSmelt);
  EXPECT_EQ(notice(), text("smeltnoTips"));
  box()->dismiss();
  tapItem(smeltable(kPill));
  tapButton(QNBagController::get(), QNBagController::kFirstTab);  // rests meanwhile
  tapButton(smelt(), QNBagSmelt::kClose);
  run(0.4);
  answer(QNMessageBox::kYes);
  run(0.3);
  EXPECT_FALSE(smelt());
  EXPECT_TRUE(shows(inBag(kPill), "3"));
  EXPECT_NEAR(middleOf(QNBagController::get()).x, 640, 1);

  // The second call comes while the panel is still opening and must not add another.
  QNBagController::get()->setBagType(QNBagController::kSmelting);
  run(0.1);
  QNBagController::get()->setBagType(QNBagController::kSmelting);
  run(0.8);
  EXPECT_EQ(findAll<QNBagSmelt>(stage()).size(), 1u);
  EXPECT_TRUE(sentIds().empty());
}

// The close comes 0.3 seconds after the tap, before the pick counts, so no question is asked. The
// pick would fall due while the panel closes, and the count must stay at 3.
TEST_F(Furnace, TakesNoPickWhileItCloses) {
  open(&QNMenuController::enterSmelt, {{kPill, 3}});
  tap(smeltable(kPill));  // which counts after half a second
  skip(0.3);
  tapButton(smelt(), QNBagSmelt::kClose);
  run(0.5);
  EXPECT_FALSE(smelt());
  EXPECT_TRUE(shows(inBag(kPill), "3"));
}

TEST_F(Furnace, OpensFromTheTipsAndGivesTheWholeBagBack) {
  constexpr uint32_t kPouch = 320010;  // can't be smelted
  open(&QNMenuController::enterBag, {{kPill, 3}, {kPouch, 2}});
  tapItem(inBag(kPill));
  tapButton(QNPropsTips::getTipsOnMainScene()->getButton(QNPropsTips::kSmelt));
  run(0.7);
  ASSERT_TRUE(smelt());
  // The pouch is left out while the furnace is open and is back at once when it closes.
  EXPECT_EQ(textsOf(bagList()), std::vector<std::string>{"3"});
  tapButton(smelt(), QNBagSmelt::kClose);
  EXPECT_EQ(textsOf(bagList()), (std::vector<std::string>{"3", "2"}));
}

TEST_F(Furnace, IsLockedForANewRole) {
  enterNew();
  town()->enterBag();
  run(0.4);
  EXPECT_FALSE(buttonOf(QNBagController::get(), QNBagController::kSmeltTab)->isEnabled());
}

TEST_F(Furnace, ForgetsThePicksAfterARefusal) {
  open(&QNMenuController::enterSmelt, {{kPill, 3}});
  server.answer(CS_MSG_SMELT, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  tapItem(smeltable(kPill));
  tapButton(smelt(), QNBagSmelt::kSmelt);
  run(3.2);
  EXPECT_TRUE(shows(smeltable(kPill), "3"));
  EXPECT_EQ(textOf(smelt(), QNBagSmelt::kPoints), "0");
}

TEST_F(Furnace, MergesGemsWhileThereAreEnough) {
  open(&QNMenuController::enterGemIdentify, {{kPill, 3}, {kRuby, 5}});
  const uint32_t copper = ownRole::number(ROLE_COPPER);
  doubleTap(inBag(kPill));
  merge();
  EXPECT_TRUE(sentIds().empty());

  // Three of five rubies go into one gem of the next level for 300 copper. The two left are too
  // few, which the player is told without a second request.
  doubleTap(inBag(kRuby));
  merge();
  EXPECT_TRUE(hasResult());
  EXPECT_EQ(items().getItemNums(3112), 1u);
  EXPECT_EQ(textOf(gems(), QNGemNewUpgrade::kOwned), "2");
  EXPECT_EQ(ownRole::number(ROLE_COPPER), copper - 300);
  merge();
  EXPECT_EQ(notice(), "赤焰石·一的数量不足。");
  EXPECT_EQ(sent(CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE).size(), 1u);
}

TEST_F(Furnace, MergesNothingWhileTheFirstStackIsTooSmall) {
  // 102 rubies make a stack of 99 and one of 3. The server then takes 97 from the first, so 2 and
  // 3 remain: enough together, but the panel goes by the first stack even when index 1 is set.
  open(&QNMenuController::enterGemIdentify, {{kRuby, 99 + 3}});
  server.act([](practice::World& world, practice::Reply& reply) {
    practice::Packages packages(world, reply);
    packages.take(world.things().bag, 0, 99 - 2);
    packages.tell();
  });
  run(0.1);
  gems()->setItemIndex(1);
  EXPECT_EQ(textOf(gems(), QNGemNewUpgrade::kOwned), "2");
  merge();
  EXPECT_EQ(notice(), "赤焰石·一的数量不足。");
  EXPECT_TRUE(sent(CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE).empty());
}

TEST_F(Furnace, MergesAgainAfterARefusalButNotAnotherGemInTheCell) {
  open(&QNMenuController::enterGemIdentify, {{3113, 3}});
  doubleTap(inBag(3113));
  // Both taps must reach the server: a refusal may not leave the button waiting for an answer.
  for (int time = 0; time < 2; ++time) {  // the highest level
    merge();
    box()->dismiss();
  }
  EXPECT_EQ(sent(CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE).size(), 2u);
  EXPECT_FALSE(hasResult());

  // The topaz come in the same message that takes the chosen gems away, so they can fall into the
  // emptied cell. Merging must not take them for the old choice; the six stay until they are
  // chosen themselves.
  server.act([](practice::World& world, practice::Reply& reply) {
    practice::Packages packages(world, reply);
    packages.take(3113, 3);
    packages.add(ITEM_TYPE_PROPS, kTopaz, 6);
    packages.tell();
  });
  merge();
  EXPECT_EQ(items().getItemNums(kTopaz), 6u);
  doubleTap(inBag(kTopaz));
  EXPECT_EQ(textOf(gems(), QNGemNewUpgrade::kOwned), "6");
  merge();
  EXPECT_EQ(items().getItemNums(3122), 1u);
}
