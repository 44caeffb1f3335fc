// The bag, its tips and the quantity dialog.
#include "QNMessageBox.h"
#include "engine/ui/EditBox.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNEquipsTips.h"
#include "module/Items/tips/QNPropsTips.h"
#include "module/battle/lineup/DragItem.h"
#include "module/battle/lineup/LineUpLayer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/pets/PetsMgr.h"
#include "practice/server/Feature.h"
#include "support/game/Bag.h"

using namespace Quen::Msg;
using engine::Vec2;

namespace {

// The tests rely on how these behave: the pill can be used and the iron can't, the role can wear
// the first sword but not the second, and the egg hatches pet 132.
constexpr uint32_t kPill = 2001, kIron = 2101, kSword = 30133, kOthersSword = 10231, kEgg = 5132;

class Bag : public WithItems<PlayTest> {
 protected:
  // The bag is filled before `prepare` runs, so that can change the pieces in it. What was sent on
  // the way in is forgotten, and a test counts only its own messages.
  void open(Stock stock, const Preparation& prepare = {}) {
    enterAdvanced([&](practice::World& world) {
      fillBag(world, stock);
      if (prepare) prepare(world);
    });
    town()->enterBag();
    run(0.4);
    forgetSent();
  }
  void chooseTab(int type) { tapButton(QNBagController::get(), QNBagController::kFirstTab + type); }
  static QNPropsTips* tips() { return QNPropsTips::getTipsOnMainScene(); }
  static engine::TableView* table() { return findFirst<engine::TableView>(bagList()); }

  // Null when no dialog opens, as for an item that can't be sold.
  QNChooseNum* offer(uint32_t cfgId) {
    tapItem(inBag(cfgId));
    tapButton(tips()->getButton(QNPropsTips::kSale));
    return panel<QNChooseNum>();
  }
  // One gem is enough to make the client ask before the piece is replaced, sold or smelted.
  static void setGem(EquipDetail& piece) {
    GemDesc& gem = *piece.add_gem();
    gem.set_confid(3011);
    gem.set_propid(3111);
    gem.set_exp(0);
    gem.set_instid(0);
  }
};

}  // namespace

TEST_F(Bag, ListsItsItemsUnderTabs) {
  open({{kSword, 1}, {kPill, 7}, {kIron, 1}, {3111, 2}});
  // Single pieces show no number.
  EXPECT_EQ(textsOf(bagList()), (std::vector<std::string>{"7", "2"}));
  EXPECT_EQ(bagList()->countCells(table()), 5);
  chooseTab(QNBagController::kGems);
  bring({{3121, 4}, {2102, 3}});
  // The 3 is missing because 2102 is no gem.
  EXPECT_EQ(textsOf(bagList()), (std::vector<std::string>{"4", "2"}));  // newest first
  chooseTab(QNBagController::kAll);
  // The rings don't stack: three of them and six stacks make nine.
  bring({{10121, 3}});
  EXPECT_EQ(bagList()->countCells(table()), 6);  // of nine items
  tapButton(QNBagController::get(), QNBagController::kClose);
  run(0.3);
  EXPECT_FALSE(QNBagController::get());
}

TEST_F(Bag, DescribesWhatIsTappedButNotWhatIsScrolled) {
  open({{10121, 30}});
  tap(bagList()->getItem(0));
  run(0.4);
  // The tips hold back for a moment, as a second tap could still make it a double one.
  EXPECT_FALSE(QNEquipsTips::getTipsOnMainScene());
  run(0.15);
  EXPECT_TRUE(shows(QNEquipsTips::getTipsOnMainScene(), "粗铁影戒指"));
  tap(Vec2{20, 20});
  EXPECT_FALSE(QNEquipsTips::getTipsOnMainScene());

  // Two flicks are no double tap either.
  const Vec2 from = middleOf(bagList()->getItem(8));
  for (int flick = 0; flick < 2; ++flick) drag(from, from + Vec2{0, 25}, 0.05);
  run(2);
  EXPECT_FALSE(QNEquipsTips::getTipsOnMainScene());
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());

  table()->setOffset(table()->getMinOffset() + Vec2{0, 90});
  tapItem(bagList()->getItem(1));  // its middle has left the view
  EXPECT_FALSE(QNEquipsTips::getTipsOnMainScene());

  const Vec2 before = middleOf(bagList()->getItem(8));
  bring({{10121, 5}});
  // New items don't make a scrolled list jump.
  EXPECT_EQ(middleOf(bagList()->getItem(8)), before);
}

TEST_F(Bag, UsesWhatIsTappedTwice) {
  open({{kOthersSword, 1}, {kSword, 1}, {kPill, 7}, {kIron, 3}});
  // Noted beforehand, since using the pill and the sword changes what lies where. The final
  // comparison also proves that neither the iron nor the other sword was sent.
  const std::vector<int32_t> cells = {cellOf(kPill), cellOf(kSword)};
  doubleTap(inBag(kPill));
  doubleTap(inBag(kIron));  // is not for using
  EXPECT_EQ(items().getItemNums(kPill), 6u);
  EXPECT_FALSE(tips());

  chooseTab(QNBagController::kEquipment);
  doubleTap(inBag(kOthersSword, ITEM_MASK_EQUIP));
  EXPECT_EQ(notice(), text("cant put on"));
  skip(4);
  doubleTap(inBag(kSword, ITEM_MASK_EQUIP));
  std::vector<int32_t> used;
  for (const CltMsgBody& body : sent(CS_MSG_USE_ITEM)) used.push_back(static_cast<int32_t>(body.useitem().cellindex()));
  EXPECT_EQ(used, cells);
  EXPECT_EQ(items().getItemByMasterIDAndEquipType(kRole, 3)->cfgId, kSword);
  EXPECT_EQ(log.heard("qnChangeEquip"), 1u);
}

TEST_F(Bag, AHurriedDoubleTapSwallowsNoOtherPill) {
  open({{kPill, 1}, {2002, 3}});
  // A fixed place on the screen: once the single pill is gone, the next stack moves under it.
  const Vec2 first = middleOf(inBag(kPill));
  const auto tapTwice = [&](double between) {
    tap(first);
    run(between);
    tap(first);
  };
  tapTwice(0);
  run(0.3);
  tapTwice(0.15);  // the second of them when the others have long moved up
  run(0.6);
  // Taps that follow too soon on the same place are not taken as meant for the stack that has
  // moved there.
  EXPECT_EQ(sent(CS_MSG_USE_ITEM).size(), 1u);
  tapTwice(0);
  run(0.1);
  // After a rest the same place works again, and one of three is used.
  EXPECT_EQ(items().getItemNums(2002), 2u);
}

TEST_F(Bag, NobodyActsOnAPieceThatIsOnItsWay) {
  constexpr uint32_t kWorn = 20132;
  open({{kSword, 1}});
  // Long enough for all the taps below to fall before the answer.
  server.delay(3500);
  const auto sell = [this](uint32_t cfgId) {
    tapItem(inBag(cfgId));
    ASSERT_TRUE(QNEquipsTips::getTipsOnMainScene()) << "it can still be looked at";
    tapButton(QNEquipsTips::getTipsOnMainScene()->getButton(QNEquipsTips::kSell));
    // No dialog may come up for a piece that is on its way, so its absence is no failure here.
    if (panel<QNChooseNum>()) tapButton(panel<QNChooseNum>(), QNChooseNum::kCommit);
  };
  for (int time = 0; time < 2; ++time) doubleTap(inBag(kSword));  // the second would take it off again
  sell(kSword);
  EXPECT_EQ(sentIds(), std::vector<int>{CS_MSG_USE_ITEM});
  // The sword that was worn comes back into the bag, which shows that the exchange has been
  // answered.
  ASSERT_TRUE(await([&] { return cellOf(kWorn) >= 0; }, 5));
  run(0.4);
  sell(kWorn);
  EXPECT_EQ(sent(CS_MSG_SELL_PACKAGE_ITEMS).size(), 1u);
  sell(kWorn);
  doubleTap(inBag(kWorn));
  // One use and one sale: the second sale and the double tap met a piece already being sold.
  EXPECT_EQ(sentIds().size(), 2u);
}

TEST_F(Bag, APieceThatStaysCanBeUsedAgain) {
  open({{kSword, 1}});
  const auto tries = [this] { return sent(CS_MSG_USE_ITEM).size(); };
  // A refusal frees the piece at once, so both attempts in the loop reach the server.
  server.answer(CS_MSG_USE_ITEM, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  for (size_t time = 1; time <= 2; ++time) {
    doubleTap(inBag(kSword));
    EXPECT_EQ(tries(), time);
    box()->dismiss();
  }
  server.ignore(CS_MSG_USE_ITEM);
  doubleTap(inBag(kSword));
  skip(13);
  // Without an answer the piece is still held after 13 seconds, and this attempt sends nothing. A
  // second later the next one does.
  doubleTap(inBag(kSword));
  EXPECT_EQ(tries(), 3u);
  skip(1);
  doubleTap(inBag(kSword));
  EXPECT_EQ(tries(), 4u) << "nobody has answered";
}

TEST_F(Bag, AsksBeforeAPieceWithGemsIsReplaced) {
  // The gem sits in the worn weapon, not in the one from the bag: what would be taken off decides
  // whether to ask.
  open({{kSword, 1}}, [](practice::World& world) { setGem(world.things().worn[kRole][EQUIP_WEAPON]); });
  doubleTap(inBag(kSword));
  answer(QNMessageBox::kNo);
  EXPECT_TRUE(sent(CS_MSG_USE_ITEM).empty());

  // The button in the tips must ask just as the double tap did.
  tapItem(inBag(kSword));
  tapButton(QNEquipsTips::getTipsOnMainScene()->getButton(QNEquipsTips::kPutOn));
  run(0.4);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(sent(CS_MSG_USE_ITEM).size(), 1u);
  EXPECT_FALSE(QNEquipsTips::getTipsOnMainScene());

  // The old sword, with its gem and its three levels.
  run(0.4);
  tapItem(inBag(20132));
  EXPECT_TRUE(shows(QNEquipsTips::getTipsOnMainScene(), "赤焰石·一"));
  EXPECT_TRUE(shows(QNEquipsTips::getTipsOnMainScene(), "[物攻]+6"));
  EXPECT_TRUE(shows(QNEquipsTips::getTipsOnMainScene(), "+3"));
}

TEST_F(Bag, HatchesAnEggWhileThereIsRoomForAPet) {
  open({{5121, 1}, {kEgg, 1}, {5221, 1}});
  doubleTap(inBag(5121));
  // This pet is already with the role. The client says so itself and sends nothing, as the count
  // at the end shows.
  EXPECT_EQ(notice(), text("haveRecruited"));
  skip(4);
  doubleTap(inBag(kEgg));
  EXPECT_TRUE(model->getPetsMgr()->hasRecruit(132));
  EXPECT_NE(notice().find("石敢当"), std::string::npos);
  box()->dismiss();
  doubleTap(inBag(5221));
  // The egg before took the last free place.
  EXPECT_EQ(notice(), text("recruitNum"));
  EXPECT_EQ(sent(CS_MSG_USE_ITEM).size(), 1u);
}

TEST_F(Bag, AnEggsPetIsWelcomedWhenItHasCome) {
  open({{kEgg, 2}});
  const auto isWelcomed = [this] { return shows(stage(), text("recruitSucced")); };
  server.answer(CS_MSG_USE_ITEM, [](auto&, auto&, practice::Reply& reply) { reply.refuse(1); });
  doubleTap(inBag(kEgg));
  EXPECT_FALSE(isWelcomed());
  skip(4);

  // Puts the server's regular handler back in place of the refusal.
  server.answer(CS_MSG_USE_ITEM, practice::gameServer().at(CS_MSG_USE_ITEM));
  server.delay(1500);
  for (int time = 0; time < 2; ++time) doubleTap(inBag(kEgg));
  // The pet is not announced on sending, only when the answer has brought it.
  EXPECT_FALSE(isWelcomed());
  ASSERT_TRUE(await(isWelcomed, 3));
  // One is the refused attempt, the other the first of the two double taps; the last was ignored
  // while the egg was on its way.
  EXPECT_EQ(sent(CS_MSG_USE_ITEM).size(), 2u);
  answer(QNMessageBox::kOk);
  ASSERT_TRUE(panel<Quen::LineUpLayer>());
  EXPECT_TRUE(shows(panel<Quen::LineUpLayer>()->getItem(model->getPetsMgr()->getPetIdByOcc(0, 132)), "LV60"));
}

TEST_F(Bag, SellsThreeOfSeven) {
  open({{kPill, 7}, {2201, 1}});
  const uint32_t copper = ownRole::number(ROLE_COPPER);
  const QNChooseNum* dialog = offer(kPill);
  // The taps end at 3, which leaves 4 of the 7 pills and brings 150 copper, 50 for each.
  for (const int button : {QNChooseNum::kMinus, QNChooseNum::kPlus, QNChooseNum::kPlus}) tapButton(dialog, button);
  tapButton(dialog, QNChooseNum::kCommit);
  run(0.1);
  ASSERT_EQ(sent(CS_MSG_SELL_PACKAGE_ITEMS).size(), 1u);
  EXPECT_EQ(items().getItemNums(kPill), 4u);
  EXPECT_EQ(ownRole::number(ROLE_COPPER), copper + 150);
  EXPECT_FALSE(tips());

  EXPECT_FALSE(offer(2201));
  EXPECT_EQ(notice(), text("cant sell item"));
}

TEST_F(Bag, SellsAPieceWithGemsOnlyAfterAWarning) {
  // The sword is the only item, so it lies in the first cell.
  open({{kSword, 1}}, [](practice::World& world) { setGem(*world.things().bag[0].mutable_item()->mutable_equip()); });
  // No comes first, so the piece is still there to be sold in the second round.
  for (const int button : {QNMessageBox::kNo, QNMessageBox::kYes}) {
    tapItem(inBag(kSword));
    tapButton(QNEquipsTips::getTipsOnMainScene()->getButton(QNEquipsTips::kSell));
    tapButton(panel<QNChooseNum>(), QNChooseNum::kCommit);
    run(0.4);
    answer(button);
    EXPECT_EQ(cellOf(kSword) == -1, button == QNMessageBox::kYes);
    // Closes what a No has left open, so the next round begins from the bare bag.
    tap(Vec2{20, 20});
    EXPECT_FALSE(panel<QNChooseNum>());
  }
}

TEST_F(Bag, SmeltsAPieceWithGemsOnlyAfterAWarning) {
  open({{kSword, 1}}, [](practice::World& world) { setGem(*world.things().bag[0].mutable_item()->mutable_equip()); });
  tapButton(QNBagController::get(), QNBagController::kSmeltTab);
  run(0.7);
  // Chosen once, before the loop: a No must keep the piece selected for the second try.
  tapItem(inBag(kSword, ITEM_MASK_CAN_DROP));
  for (const int button : {QNMessageBox::kNo, QNMessageBox::kYes}) {
    tapButton(QNBagSmelt::get(), QNBagSmelt::kSmelt);
    answer(button);
    EXPECT_EQ(cellOf(kSword) == -1, button == QNMessageBox::kYes);
  }
}

TEST_F(Bag, KeepsATypedNumberWithinTheStack) {
  open({{kPill, 7}});
  const QNChooseNum* dialog = offer(kPill);
  auto* field = dialog->getChild<engine::EditBox>(QNChooseNum::kEditBox);
  // Everything ends between 1 and the 7 of the stack. The longest number doesn't fit in 32 bits
  // and must still give 7, not a wrapped value; text without a number gives 1.
  const std::pair<const char*, uint32_t> cases[] = {{"5", 5},  {"0", 1},           {"99", 7},
                                                    {"-5", 1}, {"99999999999", 7}, {"abc", 1}};
  for (const auto& [typed, chosen] : cases) {
    tap(field);
    field->setText("");
    type(typed);
    field->pressReturn();
    EXPECT_EQ(dialog->getChosen(), chosen) << typed;
    // The field itself is rewritten, so it shows what would be sold.
    EXPECT_EQ(field->getText(), std::to_string(chosen));
  }
}

TEST_F(Bag, SellsNothingWhenTheCellHasChanged) {
  open({{kPill, 7}});
  const QNChooseNum* dialog = offer(kPill);
  server.act([](practice::World& world, practice::Reply& reply) {
    practice::Packages packages(world, reply);
    packages.take(kPill, 7);
    packages.add(ITEM_TYPE_PROPS, 3113, 9);
    packages.tell();
  });
  run(0.1);
  // The test means something only if the new item took the very cell that the dialog was opened
  // for.
  ASSERT_EQ(cellOf(3113), 0);
  tapButton(dialog, QNChooseNum::kCommit);
  EXPECT_TRUE(sent(CS_MSG_SELL_PACKAGE_ITEMS).empty());
  EXPECT_FALSE(tips());
}

TEST_F(Bag, SellsNoOtherPieceOfTheSameKind) {
  open({{kSword, 1}});
  tapItem(inBag(kSword));
  tapButton(QNEquipsTips::getTipsOnMainScene()->getButton(QNEquipsTips::kSell));
  server.act([](practice::World& world, practice::Reply& reply) {
    practice::Packages packages(world, reply);
    packages.take(world.things().bag, 0, 1);
    // The same kind in the same cell: neither the cell nor the kind tells the two swords apart,
    // and still the new one must not be sold.
    packages.add(ITEM_TYPE_EQUIP, kSword, 1);
    packages.tell();
  });
  run(0.1);
  ASSERT_EQ(cellOf(kSword), 0);
  tapButton(panel<QNChooseNum>(), QNChooseNum::kCommit);
  EXPECT_TRUE(sent(CS_MSG_SELL_PACKAGE_ITEMS).empty());
}

TEST_F(Bag, PlacesTipsWhereThereIsRoom) {
  open({{kPill, 7}, {kIron, 2}, {kSword, 1}});
  const std::pair<Vec2, Vec2> cases[] = {
      {{100, 600}, {100, 191}}, {{1200, 600}, {795, 191}}, {{100, 50}, {100, 50}}, {{100, 360}, {100, 0}}};
  for (const auto& [touch, corner] : cases) {
    QNPropsTips::create()->initData(touch, kPill);
    EXPECT_EQ(tips()->getPosition(), corner);
    // Opened by kind alone, without a cell, they have nothing that could be used.
    EXPECT_FALSE(tips()->getButton(QNPropsTips::kUse));
  }
  // New tips replace the old ones: four were created and one remains.
  EXPECT_EQ(findAll<QNPropsTips>(stage()).size(), 1u);

  QNPropsTips::create()->initData({100, 600}, static_cast<uint32_t>(cellOf(kPill)), PACKAGE_BAG, 0);
  bring({{kPill, 2}});
  // The open tips read the stack again, now 7 + 2.
  tips()->updateNum();
  EXPECT_TRUE(shows(tips(), "9"));
  tips()->updateTips(static_cast<uint32_t>(cellOf(kIron)), PACKAGE_BAG, 0);
  EXPECT_TRUE(shows(tips(), "精铁"));
  // The same tips now describe the iron, and the button stays but is disabled.
  EXPECT_FALSE(tips()->getButton(QNPropsTips::kUse)->isEnabled());

  QNItemTips::show({100, 600}, PickedItem(static_cast<uint32_t>(cellOf(kSword)), PACKAGE_BAG));
  QNEquipsTips::getTipsOnMainScene()->menuDropCallback();
  run(0.1);
  EXPECT_EQ(cellOf(kSword), -1);
}
