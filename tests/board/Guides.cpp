// A player who taps wherever the guide's hand is gets through the bag's and the board's guides.
#include "QNMessageBox.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "support/game/Board.h"
#include "support/game/Teacher.h"

using namespace Quen::Msg;
using practice::World;

namespace {

// The fixture for guides. follow() starts a step, opens the panel and then does what the hand
// asks, so a guide that points at a wrong place or gets stuck shows up as a wrong count or a
// missing result.
class Guides : public WithBoard<PlayTest> {
 protected:
  // Answers how many taps the guide asked for. `twiceAt`: the one that is a double tap.
  int follow(uint32_t step, void (QNMenuController::*opener)(), int twiceAt = -1) {
    model->newGuideModel->setStepIsBegin(step);
    (town()->*opener)();
    int taps = 0;
    // Goes on while a hand or a box turns up within three seconds. The bound of 20 ends a guide
    // that would go round in circles.
    for (; taps < 20 && await([] { return hand() || box(); }, 3); ++taps) {
      run(0.4);
      if (box()) answer(QNMessageBox::kYes);
      // The hand may be away while a box is open, so it is awaited again after the answer. If it
      // stays away the guide is over, and this round is not counted as a tap.
      if (!await([] { return hand() != nullptr; }, 2)) break;
      const engine::Vec2 point = placeOfHand();
      // Taps are counted from 0, so a `twiceAt` of 5 doubles the sixth.
      if (taps == twiceAt) tap(point);
      tap(point);
      run(QNBagSmelt::get() ? 1.6 : 0.6);  // the hand stays on its button until the award has come
    }
    return taps;
  }
};

}  // namespace

TEST_F(Guides, ToStrengthening) {
  enterAdvanced();
  EXPECT_EQ(follow(302, &QNMenuController::roleBoard), 6);
  // The weapon starts at level 3, so the guide has led through three strengthenings.
  EXPECT_EQ(items().getCurrentEquip()[kWeapon]->improveLevel, 6u);
  EXPECT_FALSE(page());
}

TEST_F(Guides, ToGems) {
  enterAdvanced([](World& world) {  // the shoes are still in the bag
    practice::stock(world, ITEM_TYPE_EQUIP, 20162, 1);
    for (PackageCell& cell : world.things().bag) {
      // The level is set on the piece in the bag, since stock() puts in a plain one. The worn
      // shoes are removed below, which leaves their slot free for these.
      if (cell.item().equip().confid() == 20162) cell.mutable_item()->mutable_equip()->set_improvelevel(3);
    }
    world.things().worn[kRole].erase(EQUIP_SHOES);
  });
  follow(221, &QNMenuController::roleBoard, 5);
  EXPECT_EQ(items().getCurrentEquip()[kShoes]->gemPropsIds[0], 3111u);
  EXPECT_FALSE(page());
}

TEST_F(Guides, PointAtNoGemThatFitsNowhere) {
  enterAdvanced([](World& world) { fillBag(world, {{3111, 3}}); });
  model->newGuideModel->setStepIsBegin(225);  // the board has opened a bag without gems, and both were closed
  town()->enterBag();
  tapButton(QNBagController::get(), QNBagController::kFirstTab + QNBagController::kGems);
  run(1);
  EXPECT_FALSE(hand());
}

TEST_F(Guides, ToUpgrading) {
  enterAdvanced([](World& world) { world.things().worn[kRole][kCoat + 1].set_improvelevel(10); });
  follow(502, &QNMenuController::enterEquipsUpgrade);
  EXPECT_EQ(items().getCurrentEquip()[kCoat]->cfgId, 30143u);
}

TEST_F(Guides, ToWashingAndTraining) {
  enterAdvanced([](World& world) { world.role().set_wash(20000); });
  follow(261, &QNMenuController::roleBoard);
  EXPECT_EQ(sent(CS_MSG_WASH).size(), 1u);
  // roleBoard() works as a switch. The board is still open after the first guide, so it is closed
  // here for follow() to open it again.
  town()->roleBoard();
  follow(241, &QNMenuController::roleBoard);
  EXPECT_EQ(sent(CS_MSG_SAVE_TRAIN).size(), 1u);
}

TEST_F(Guides, AskForNoMoreWashesThanThereIsDewFor) {
  const struct {
    uint32_t step, dew;
    int taps;
    size_t washes;
  } lessons[] = {{90261, 1, 2, 1}, {90261, 2, 3, 2}, {261, 1, 3, 1}};  // the last one ends at the close button
  for (const auto& lesson : lessons) {
    SCOPED_TRACE(testing::Message() << lesson.step << " with " << lesson.dew);
    enterAdvanced([&](World& world) {
      world.role().set_wash(20000);
      fillBag(world, {{2102, lesson.dew}});
    });
    EXPECT_EQ(follow(lesson.step, &QNMenuController::roleBoard), lesson.taps);
    EXPECT_EQ(sent(CS_MSG_WASH).size(), lesson.washes);
  }
}

TEST_F(Guides, StayAtTrainingUntilItIsPaid) {
  enterAdvanced([](World& world) { world.role().set_wash(20000); });
  model->newGuideModel->setStepIsBegin(242);
  town()->openTrain();
  ASSERT_TRUE(await([] { return hand() != nullptr; }, 3));
  // The hand is a child of the button it points at. Keeping that parent lets the test see below
  // that the hand has not moved on while the price is still being asked.
  const engine::Node* train = hand()->getParent();
  tapButton(train);
  run(1);
  ASSERT_TRUE(box());
  ASSERT_TRUE(hand());
  EXPECT_EQ(hand()->getParent(), train);
}

TEST_F(Guides, WaitForWhatCanBeTrainedAndSaved) {
  // 19000 is below the 20000 that training needs, so the hand has to stay away until the message
  // further down raises the aptitude.
  enterAdvanced([](World& world) { world.role().set_wash(19000); });
  model->newGuideModel->setStepIsBegin(242);
  town()->openTrain();
  run(2);
  EXPECT_FALSE(hand()) << "it would be refused";
  const auto standsAt = [](int button) { return hand() && hand()->getParent() == buttonOf(page(), button); };
  // The question comes up at the first training and not after it has been answered with "don't ask
  // again", so the box is optional here.
  const auto train = [&] {
    tapOnPage(QNNewXiuLian::kTrain);
    if (box()) answer(QNMessageBox::kNo);  // "yes, and don't ask again"
    run(1);
  };

  receive(CS_MSG_WASH, [](SvrMsgBody& body) { body.mutable_wash()->set_wash(20000); });
  run(1);
  EXPECT_TRUE(standsAt(QNNewXiuLian::kTrain));
  server.answer(CS_MSG_TRAIN, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  train();
  EXPECT_FALSE(hand()) << "nothing to be saved";
  if (box()) box()->dismiss();
  server.answer(CS_MSG_TRAIN, [](auto&, auto&, practice::Reply& reply) {
    // Three amounts of 5 give the roll something to save. Just then may the hand go on to the save
    // button.
    for (const ERoleAttrType type : {ROLE_ATTR_STR, ROLE_ATTR_STA, ROLE_ATTR_SPI}) {
      OneAttr& amount = *reply.add().mutable_train()->add_attrs();
      amount.set_attrtype(type);
      amount.set_attrvalue(5);
    }
  });
  train();
  EXPECT_TRUE(standsAt(QNNewXiuLian::kSave));
}

TEST_F(Guides, ToSmelting) {
  const Stock aStack = {{1100001, 2}}, twoPieces = {{30133, 1}, {20132, 1}}, one = {{1100001, 1}};
  // Three kinds of stock: a stack of two, two single pieces, and one item alone. The guide must
  // reach the award with each of them and ask for it exactly once.
  for (const auto& things : {aStack, twoPieces, one}) {
    SCOPED_TRACE(testing::PrintToString(things));
    enterAdvanced([&](World& world) {
      fillBag(world, things);
      world.role().set_melt(5);
    });
    forgetSent();
    follow(332, &QNMenuController::enterBag);
    EXPECT_EQ(sent(CS_MSG_MELT_AWARDS).size(), 1u);
    EXPECT_FALSE(QNBagSmelt::get());
  }
}

TEST_F(Guides, LeaveTheItemsThatAreToBeSmelted) {
  enterAdvanced([](World& world) { fillBag(world, {{2001, 1}, {3111, 3}}); });
  const std::pair<uint32_t, void (QNMenuController::*)()> lessons[] = {
      {2011, &QNMenuController::enterGemCompose},
      {92011, &QNMenuController::enterGemCompose},
      {2031, &QNMenuController::enterBag},
  };
  for (const auto& [step, opener] : lessons) {
    SCOPED_TRACE(step);
    // The step reads the gem's cell from this parameter, so it is set before the step begins.
    model->newGuideModel->setPublicIntParam(cellOf(3111), 0);
    model->newGuideModel->setStepIsBegin(step);
    (town()->*opener)();
    run(1);
    EXPECT_TRUE(hand());
    tapButton(QNBagController::get(), QNBagController::kSmeltTab);
    run(1);
    // On the smelting tab the hand must leave, and an item must still go into the furnace when
    // tapped. Back at the gems the hand has to return, since the guide was interrupted and not
    // finished.
    EXPECT_FALSE(hand());
    tapItem(inBag(2001, ITEM_MASK_CAN_DROP));
    EXPECT_TRUE(items().hasSmeltData());
    QNBagSmelt::get()->close();
    run(0.5);
    tapButton(QNBagController::get(), QNBagController::kFirstTab + QNBagController::kGems);
    run(1);
    EXPECT_TRUE(hand());
    town()->closeAllLayerOnMainScene();
  }
}

TEST_F(Guides, AskForNoMoreItemsOnceAnyHasBeenSmelted) {
  enterAdvanced([](World& world) { fillBag(world, {{2001, 1}, {2002, 1}, {2101, 1}, {2102, 1}, {2103, 1}}); });
  model->newGuideModel->setStepIsBegin(333);
  town()->enterSmelt();
  run(1);
  EXPECT_TRUE(shows(bagList(), "投进熔炉"));
  // Any item counts for the guide, so its text must move on although the fifth was tapped.
  tapItem(bagList()->getItem(4));  // not where the hand is
  EXPECT_TRUE(shows(bagList(), "再投一块"));
  tapButton(QNBagSmelt::get(), QNBagSmelt::kSmelt);
  run(1);
  EXPECT_FALSE(hand());
}

TEST_F(Guides, AreOverWhenTheFurnaceIsLeft) {
  enterAdvanced([](World& world) { fillBag(world, {{30133, 1}, {20132, 1}}); });
  model->newGuideModel->setStepIsBegin(333);
  town()->enterSmelt();
  run(1);
  tapItem(bagList()->getItem(0));
  EXPECT_TRUE(shows(bagList(), "再投一块"));
  // Leaving with one item in the furnace ends the guide. Two items put in after coming back must
  // not call up the hand again.
  QNBagSmelt::get()->close();
  run(1);
  town()->enterSmelt();
  run(1);
  for (const int position : {0, 1}) tapItem(bagList()->getItem(position));
  run(1);
  EXPECT_FALSE(hand());
}

TEST_F(Guides, LeaveTheFurnaceOnceItBurns) {
  enterAdvanced([](World& world) { fillBag(world, {{30133, 1}, {20132, 1}}); });
  model->newGuideModel->setStepIsBegin(335);
  town()->enterSmelt();
  run(1);
  // Used twice: the first smelting is refused, and the second has to find the items and the hand
  // as before. The ASSERT inside leaves just this lambda, not the whole test.
  const auto smelt = [&] {
    for (const int position : {0, 1}) tapItem(bagList()->getItem(position));
    run(1);
    ASSERT_TRUE(hand());
    EXPECT_EQ(hand()->getParent(), buttonOf(QNBagSmelt::get(), QNBagSmelt::kSmelt));
    tapButton(hand()->getParent());
    EXPECT_FALSE(hand());
  };
  server.answer(CS_MSG_SMELT, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  smelt();
  run(4);
  if (box()) box()->dismiss();
  smelt();
}

TEST_F(Guides, ToMergingGems) {
  enterAdvanced([](World& world) { fillBag(world, {{2001, 1}, {3111, 3}}); });
  EXPECT_EQ(follow(2011, &QNMenuController::enterGemCompose), 4);
  // The three gems 3111 have become one 3112, and the item 2001 in the same bag has not led the
  // hand astray.
  EXPECT_EQ(items().getItemNums(3112), 1u);
  EXPECT_FALSE(QNGemNewUpgrade::get());
}
