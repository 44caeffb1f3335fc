// The formation's panel and its manager.

#include "QNMessageBox.h"
#include "module/battle/field/QNBattleObject.h"
#include "module/battle/lineup/FormationInfo.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/power/QNBattlePowerDisplay.h"
#include "practice/server/Formation.h"
#include "support/game/Bag.h"
#include "support/game/Copies.h"

using namespace Quen::Msg;

namespace {

// Tests act as fingers on the panel, then compare three views of the result: the requests that
// reached the practice server, the units the manager holds, and where the figures are drawn.
class LineUp : public WithCopies<WithItems<PlayTest>> {
 protected:
  static constexpr engine::Vec2 kBeside{1130, 160};  // no place
  static constexpr uint32_t kFlag = 2104;            // for the last level
  static void bringFlag(practice::World& world) { practice::stock(world, ITEM_TYPE_PROPS, kFlag, 1); }

  // The role in the middle, the first pet in front of it, two pets on the bench.
  void open(const Preparation& prepare = {}) {
    // The caller's preparation runs after the two places are emptied, so a test can overrule this
    // start, for example with another formation level.
    enterAdvanced([&](practice::World& world) {
      practice::formationOf(world).places[3] = practice::formationOf(world).places[5] = 0;
      if (prepare) prepare(world);
    });
    town()->openLineup();
    skip(0.45);
    // A failed ASSERT returns from open() alone; the test that called it runs on unless it checks
    // for that.
    ASSERT_TRUE(lineUp());
    // Requests from entering and opening are dropped, so sent(603).at(0) is the first placement
    // the test makes itself.
    forgetSent();
  }
  LineUpMgr& manager() const { return *model->getLineupMgr(); }
  // Refused requests count too: three drags that the server turns down still give 3.
  size_t changesSent() { return sent(602).size() + sent(603).size() + sent(604).size() + sent(605).size(); }
  static std::vector<engine::Vec2> places() {
    // Sorting by id makes two lists comparable whatever order the panel keeps its children in.
    // Index 0 belongs to the smallest id, which the test with several fingers relies on being the
    // role's.
    std::map<uint64_t, engine::Vec2> byId;
    for (const DragItem* item : findAll<DragItem>(lineUp())) byId[item->getuId()] = item->getPosition();
    std::vector<engine::Vec2> all;
    for (const auto& [id, place] : byId) all.push_back(place);
    return all;
  }
};

TEST_F(LineUp, PetsArePlacedMovedAndBenchedAndFightFromThere) {
  open();
  // Cells and position indexes agree and start at 0: cell(5) is sent as 5, the role stands at 4
  // and the first pet at 1.
  dragUnit(pet(1), cell(7));
  EXPECT_EQ(sent(603).at(0).addpartnertoformation().partnerid(), pet(1));
  EXPECT_EQ(lineUp()->getItem(pet(1))->getPosition(), (engine::Vec2{599, 172}));
  EXPECT_EQ(lineUp()->getItem(pet(2))->getPosition(), (engine::Vec2{136, 518})) << "it moves up";

  // Placing also works without dragging: one tap picks the figure, the next names the cell. The
  // role and three pets then make 4 of 5.
  tapButton(lineUp()->getItem(pet(2)));
  tapButton(cell(5));
  EXPECT_EQ(sent(603).at(1).addpartnertoformation().positionindex(), 5u);
  EXPECT_TRUE(shows(lineUp(), "4/5"));

  // pet(1) holds cell 7, so this is an exchange: a single 605 request moves the role from 4 to 7,
  // and the pet ends at 4.
  dragUnit(kRole, cell(7));
  EXPECT_EQ(sent(605).at(0).dragbetweenpositions().srcpositionindex(), 4u);
  EXPECT_EQ(manager().getUnitAt(4), pet(1));
  dragUnit(pet(0), kBeside);
  EXPECT_EQ(sent(604).at(0).removepartnerfromformation().positionindex(), 1u);
  EXPECT_TRUE(shows(lineUp()->getItem(pet(0)), "山猫阿虎"));

  startBattle(12006001);
  ASSERT_TRUE(awaitField());
  // The battle finds its own units under kFirstOwn plus the formation index, so the role must be
  // at kFirstOwn + 7. The pet that was taken off must not appear at all.
  for (const auto& [position, id] : {std::pair(7, kRole), std::pair(4, pet(1)), std::pair(5, pet(2))}) {
    EXPECT_EQ(battle()->getChild<QNBattleObject>(Battle::kFirstOwn + position)->getUid(), id);
  }
  EXPECT_FALSE(battle()->getBattleUnitById(pet(0)));
}

TEST_F(LineUp, AFigureStaysWhereItWasPutUntilTheServerSaysOtherwise) {
  open();
  const auto placeOf = [](uint64_t unit) { return lineUp()->getItem(unit)->getPosition(); };
  const engine::Vec2 fifth{829, 176}, seventh{599, 172};
  // The delay outlasts the 0.5 s before the second drag, so pet(1) goes to 5 while its move to 7
  // is still unanswered.
  server.delay(1200);
  dragUnit(pet(1), cell(7));
  EXPECT_EQ(placeOf(pet(1)), seventh);
  skip(0.5);
  dragUnit(pet(1), cell(5));
  const engine::Vec2 ofRole = placeOf(kRole), ofFirst = placeOf(pet(0));
  dragUnit(kRole, cell(1));  // they change places
  // Late answers arrive during these frames. Checking after each step catches a figure that jumps
  // back for one frame, for example pet(1) returning to 7 when the older answer comes in; a check
  // at the end would miss it.
  for (int frame = 0; frame < 150; ++frame) {
    step();
    ASSERT_EQ(placeOf(pet(1)), fifth) << frame;
    ASSERT_EQ(placeOf(kRole), ofFirst) << frame;
    ASSERT_EQ(placeOf(pet(0)), ofRole) << frame;
  }
  EXPECT_EQ(manager().getUnitAt(5), pet(1));
  EXPECT_EQ(manager().getUnitAt(1), kRole);

  // Placing shows at once, but removal waits for the answer. Cell 5 therefore still shows pet(1)
  // when pet(0) is dropped there, and both requests have to be settled before the positions are
  // read.
  dragUnit(pet(1), kBeside);
  EXPECT_EQ(placeOf(pet(1)), fifth) << "who is taken off goes when the server agrees";
  dragUnit(pet(0), cell(5));  // into the place that gets free
  skip(1.4);
  EXPECT_EQ(placeOf(pet(0)), fifth);
  EXPECT_FALSE(lineUp()->getItem(pet(1))->isOnBattle());
  // With 603 ignored, the early placement has nothing to confirm it. The figure must be back on
  // its bench seat within 3.1 s.
  server.ignore(603);
  const engine::Vec2 seat = placeOf(pet(1));
  tapButton(lineUp()->getItem(pet(1)));
  tapButton(cell(7));
  EXPECT_EQ(placeOf(pet(1)), seventh);
  skip(3.1);
  EXPECT_EQ(placeOf(pet(1)), seat) << "nobody has answered";
}

TEST_F(LineUp, FollowsOneFingerWhileOthersRestOnThePanel) {
  open();
  const std::vector<engine::Vec2> before = places();
  // The calls without a number belong to the finger that drags. Finger 1 rests on a free cell and
  // finger 2 on the role; lifting either must neither drop pet(1) nor send a request.
  press(cell(5), 1);
  press(middleOf(lineUp()->getItem(pet(1))));
  press(middleOf(lineUp()->getItem(kRole)), 2);  // it can't take another one meanwhile
  moveTo(cell(7));
  release(1);
  moveTo(kBeside, 2);
  release(2);
  EXPECT_EQ(changesSent(), 0u);
  release();
  run(0.1);
  EXPECT_EQ(manager().getUnitAt(7), pet(1));
  EXPECT_EQ(changesSent(), 1u);
  EXPECT_EQ(lineUp()->getItem(kRole)->getPosition(), before[0]);
}

TEST_F(LineUp, TheHudsPowerFollowsAlsoWhenNoNewValuesCome) {
  open();
  const auto* display = town()->getChild<QNBattlePowerDisplay>(panelTags::kBattlePower);
  const int64_t before = display->getPower();
  const uint32_t ofPet = model->getPropertyInstance()->getU32RoleAtributeById(pet(1), ROLE_POWER);
  // With a pet power of 0 both comparisons below would hold even if the display never changed.
  ASSERT_GT(ofPet, 0u);
  // The parameter is generic because the answers to 603 and 604 are different message types with
  // the same fields. Neither carries new property values, so the display has to follow from the
  // formation alone.
  const auto describe = [this](auto& answer) {
    answer.set_resultcode(0);
    answer.mutable_positioninfo()->set_position(7);
    answer.mutable_positioninfo()->set_masterid(pet(1));
  };
  receive(603, [&](SvrMsgBody& body) { describe(*body.mutable_addpartnertoformation()); });
  EXPECT_EQ(display->getPower(), before + ofPet);
  receive(604, [&](SvrMsgBody& body) { describe(*body.mutable_removepartnerfromformation()); });
  EXPECT_EQ(display->getPower(), before);
}

TEST_F(LineUp, WhatCannotBeSendsNothing) {
  struct Case {
    uint64_t unit;
    engine::Vec2 to;
    const char* says;  // "" for nothing
  };
  // The sent count is not reset between cases, so it must stay 0 through the whole loop. The
  // closing wait lets a notice vanish before the next case reads it.
  const auto check = [this](const Case& one) {
    const std::vector<engine::Vec2> before = places();
    dragUnit(one.unit, one.to);
    EXPECT_EQ(notice(), *one.says ? text(one.says) : "");
    EXPECT_EQ(changesSent(), 0u) << one.says;
    EXPECT_EQ(places(), before) << one.says;
    skip(3.5);
  };
  open();
  // In order: from bench to nowhere, to a closed cell, onto its own cell, the role off the
  // formation, and a bench pet onto the role's and then another pet's cell. The first three stay
  // silent.
  for (const Case& one : {Case{pet(1), kBeside, ""}, Case{pet(1), cell(6), ""}, Case{pet(0), cell(1), ""},
                          Case{kRole, kBeside, "FormationMainRole"}, Case{pet(1), cell(4), "FormationMainRole"},
                          Case{pet(1), cell(1), "lineHold"}}) {
    check(one);
  }
  tapButton(lineUp()->getItem(pet(0))->toWindow({100, 20}) + engine::Vec2{0, 100});
  EXPECT_EQ(changesSent(), 0u) << "a tap on a figure moves nothing";

  open([](practice::World& world) { world.role().set_level(999); });  // the server may know more than the tables
  EXPECT_EQ(ownRole::number(ROLE_FORMATION_UNITS), 5u);
  EXPECT_TRUE(town()->getPlayer());
  // At level 3 two units are allowed, and the role and pet(0) already fill them. Cell 7 is free,
  // so the refusal comes from the number of units.
  open([](practice::World& world) { world.role().set_level(3); });
  ASSERT_EQ(ownRole::number(ROLE_FORMATION_UNITS), 2u);
  check({pet(1), cell(7), "lineUpInvalid"});
}

TEST_F(LineUp, ARefusalOfTheServerLeavesEveryFigureInItsPlace) {
  open();
  // The three drags below need one request kind each: 603 places, 604 removes and 605 moves.
  for (const int id : {603, 604, 605}) {
    server.answer(id, [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x9001); });
  }
  const std::vector<engine::Vec2> before = places();
  for (const auto& [unit, to] : {std::pair(pet(1), cell(7)), std::pair(pet(0), kBeside), std::pair(kRole, cell(7))}) {
    dragUnit(unit, to);
    EXPECT_EQ(places(), before);
    skip(3.5);
  }
  EXPECT_EQ(changesSent(), 3u);
  // The manager must keep the role and pet(0) instead of taking the empty answer for an empty
  // formation.
  receive(CS_MSG_FORMATION_QRY);
  EXPECT_EQ(manager().getRolesOnFormation().size(), 2u) << "an answer without its body changes nothing";
}

TEST_F(LineUp, AnUpgradeTakesItsPriceAndOpensPlacesUpToTheTop) {
  open(bringFlag);
  tapButton(lineUp(), Quen::LineUpLayer::kUpgrade);
  run(0.1);
  // Level 3 of 4 is reached, and 6 of the first item are left where the next level needs 3. Cells
  // 6 and 8 are still closed.
  EXPECT_TRUE(shows(lineUp(), "阵法等级 3/4") && shows(lineUp(), "6/3"));
  EXPECT_EQ(ownRole::number(ROLE_COPPER), 2'998'000u);
  EXPECT_EQ(manager().getOpenedIndex(), (std::set<int32_t>{0, 1, 2, 3, 4, 5, 7}));
  tapButton(lineUp(), Quen::LineUpLayer::kUpgrade);
  run(0.1);
  EXPECT_EQ(manager().getOpenedIndex().size(), 9u);
  // The second upgrade takes 3 of the 6 and the one flag, which leaves 3 and 0.
  for (const auto& [item, left] : {std::pair{1000011u, 3u}, {kFlag, 0u}}) EXPECT_EQ(items().getItemNums(item), left);
  EXPECT_FALSE(buttonSaying(lineUp(), "升级"));
  EXPECT_FALSE(shows(lineUp(), text("LineupItemName"))) << "there is no next level to pay for";
}

TEST_F(LineUp, ASecondTapBeforeTheAnswerBuysNoSecondLevel) {
  open();
  // While the server is stalled, the level is still 2 at both taps. One step to 3 is all that may
  // come of them.
  server.stall();
  for (int tap = 0; tap < 2; ++tap) tapButton(lineUp(), Quen::LineUpLayer::kUpgrade);
  server.resume();
  run(0.1);
  EXPECT_EQ(manager().getFormationLevel(), 3);
}

TEST_F(LineUp, ItsCardUpgradesToo) {
  // The panel stays closed here, so the card has to work with the manager on its own.
  enterAdvanced();
  FormationInfo* card = FormationInfo::create();
  town()->addChild(card, QNLayout::kTopZ);
  tapButton(buttonSaying(card, "升级"));
  EXPECT_EQ(manager().getFormationLevel(), 3);
}

TEST_F(LineUp, AnUpgradeThatIsOutOfReachSaysWhy) {
  // Each preparation spoils one condition. The last one brings the flag, so that level 29 is what
  // stands in the way and the box names level 30.
  const std::pair<Preparation, std::string> cases[] = {
      {[](practice::World& world) { world.things().bag.resize(1); }, text("lessItem")},
      {[](practice::World& world) {
         practice::formationOf(world).level = 3;
         fillBag(world, {{1000011, 3}});  // and none of the second item
       },
       text("lessItem")},
      {[](practice::World& world) { world.role().set_copper(1999); }, text("lessCoin")},
      {[](practice::World& world) {
         practice::formationOf(world).level = 3, world.role().set_level(29);
         bringFlag(world);
       },
       "30级"},
  };
  for (const auto& [prepare, words] : cases) {
    open(prepare);
    tapButton(lineUp(), Quen::LineUpLayer::kUpgrade);
    EXPECT_TRUE(shows(box(), words)) << words;
    EXPECT_EQ(changesSent(), 0u);
  }
}

TEST_F(LineUp, ShowsTheFirstItemThatAnUpgradeLacks) {
  // Needed are 3 of the first item and 1 of the second. With 3 and 1 nothing lacks and the first
  // is shown; with 3 and 0 the second is, as 0/1; with 2 and 0 both lack and the first wins, as
  // 2/3.
  const std::tuple<uint32_t, uint32_t, const char*> cases[] = {{3, 1, "3/3"}, {3, 0, "0/1"}, {2, 0, "2/3"}};
  for (const auto& [first, second, shown] : cases) {
    open([first, second](practice::World& world) {
      practice::formationOf(world).level = 3;
      fillBag(world, {{1000011, first}, {kFlag, second}});
    });
    EXPECT_TRUE(shows(lineUp(), shown)) << shown;
  }
}

TEST_F(LineUp, APetWithoutPicturesCanStillBePlaced) {
  // The picture lists are emptied before open(), so that entering and building the panel already
  // meet them that way.
  write("battleObject/qingyi.plist", "");
  write("gameUI/role/roleHead/roleHeadIcon.plist", "");
  ASSERT_NO_FATAL_FAILURE(open());
  dragUnit(pet(1), cell(7));
  EXPECT_EQ(manager().getUnitAt(7), pet(1));
  dragUnit(pet(1), kBeside);
  EXPECT_EQ(manager().getUnitAt(7), 0u);
}

}  // namespace
