// The book of pets. The advanced role has 121 (job 3), 131 (job 2) and 141 (job 4).
#include "Hub.h"
#include "engine/ui/TableView.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/pets/QNXianyuanPanes.h"
#include "module/role/pets/QNXianyuanTableCell.h"
#include "module/role/pets/QNXianyuanlu.h"
#include "practice/server/Units.h"
#include "support/game/Teacher.h"
#include "support/game/Trading.h"

using namespace Quen::Msg;
using engine::TableView;
using Pane = QNXianyuanRecruitPetInfoLayer;
using practice::World;

// The helpers look up the book, its table and its buttons anew at each call, so they stay usable
// after the book was closed and opened again. An index means a place on the page on show: card(1)
// can be another pet after a change of page.
class PetBook : public WithPurse<> {
 protected:
  static QNXianyuanlu* book() { return panel<QNXianyuanlu>(); }
  static TableView* list() { return findFirst<TableView>(book()); }
  static QNXianyuanTableCell* card(int index) { return static_cast<QNXianyuanTableCell*>(list()->getCell(index)); }
  static QNMenuItem* action(int tag) { return book()->getChild<QNMenu>(tag)->getQNMenuItem(); }
  static Pane* pane() { return panel<Pane>(); }
  static std::string paneText(int tag) { return pane()->getChild<engine::Label>(tag)->getText(); }
  size_t petCount() const { return model->getPetsMgr()->getAllPetConfig().size(); }

  void open(const Preparation& prepare = {}) {
    arrive(prepare);
    tapHud(buttonTags::kPets);
    ASSERT_TRUE(book());
  }
  // Recruit and dismiss take turns depending on the selected pet, so the button must be on show
  // before it is tapped. That does not mean enabled; tests that care about it ask isEnabled()
  // themselves.
  void act(int tag) {
    ASSERT_TRUE(action(tag)->isShown());
    tapButton(action(tag));
    step();
  }
};

TEST_F(PetBook, RecruitsFeedsAndDismisses) {
  open([](World& world) {
    // Five eggs for pet 112: four are fed to it below and one is left for the egg label.
    stock(world, ITEM_TYPE_PROPS, 5112, 5);
    stock(world, ITEM_TYPE_PROPS, 2001, 99);  // two stacks, with the five that are there
  });
  tapButton(card(1));
  ASSERT_TRUE(shows(card(1), "灰耳兔") && card(1)->isGrey());
  // What is owned is summed over both stacks, 99 + 5 = 104, and set against the 2 that a recruit
  // takes.
  EXPECT_TRUE(shows(book(), "聚灵丹 104/2"));
  act(QNXianyuanlu::kRecruit);
  EXPECT_EQ(sent(CS_MSG_CALL_PET).at(0).callpet().mfeelingid(), 112u);
  EXPECT_FALSE(card(1)->isGrey());
  EXPECT_TRUE(action(QNXianyuanlu::kDismiss)->isShown());
  // Counted while the reminder is open. Closing it must take away two children, the guide layer
  // and the black layer.
  const size_t withReminder = book()->getChildren().size();
  tapButton(panel<QNKeepGuideLayer>(), QNKeepGuideLayer::kClose);
  skip(0.5);
  EXPECT_EQ(book()->getChildren().size(), withReminder - 2) << "the black layer goes with it";
  tapButton(card(0));
  act(QNXianyuanlu::kRecruit);
  expectNotice("recruitNum");  // a fifth
  // The party is full with four pets, and the client says so itself: the one request is still that
  // for pet 112.
  EXPECT_EQ(sent(CS_MSG_CALL_PET).size(), 1u);

  tapButton(book(), QNXianyuanlu::kOwnPage);
  tapButton(card(3));
  const int life = std::stoi(paneText(Pane::kFirstValue));
  // The product is 362.95 and the label cuts it to 362. The life further down rises by 363,
  // because the fraction cut off the old value counts there too.
  EXPECT_EQ(paneText(Pane::kFirstIncrement), "(+362)");  // 3328 × (1.03 − 0.96) × its aptitude of 1.558
  // Each egg adds 5 points, so three make 15 of 20, which is 75 on the bar. The fourth fills the
  // 20: the pet gains a star and starts again at 0 of 50.
  for (int egg = 0; egg < 3; ++egg) act(QNXianyuanlu::kCompose);
  EXPECT_EQ(paneText(Pane::kComposeText), "15/20");
  EXPECT_EQ(pane()->getChild<QNProgressBar>(Pane::kComposeBar)->getCurrentProgress(), 75);
  EXPECT_EQ(pane()->getChild<QNProgressBar>(Pane::kComposeBar)->getNextCurrentProgress(), 80);
  act(QNXianyuanlu::kCompose);
  EXPECT_EQ(sent(CS_MSG_ADD_PET_COMPOSE_DEGREE).at(3).addpetcomposedegreerqst().mcomposeprops_size(), 1);
  EXPECT_EQ(paneText(Pane::kComposeText), "0/50");
  EXPECT_EQ(paneText(Pane::kEggText), "灰耳兔的灵卵 1");
  EXPECT_EQ(std::stoi(paneText(Pane::kFirstValue)), life + 363);  // and of what was left over before

  tapButton(book(), QNXianyuanlu::kFirstJobPage);
  // No card is tapped here. Changing the page selects its first card, and the new pet, which was
  // at index 1 before, now stands there; the name in the box confirms it.
  act(QNXianyuanlu::kDismiss);
  EXPECT_TRUE(shows(box(), "灰耳兔"));
  answer(QNMessageBox::kYes);
  EXPECT_EQ(petCount(), 3u);
  EXPECT_TRUE(card(0)->isGrey());
  EXPECT_TRUE(action(QNXianyuanlu::kRecruit)->isShown());
}

TEST_F(PetBook, SendsNothingThatCannotSucceed) {
  open([](World& world) {
    // The first pet has the highest star and wears something, and the bag has no room left, so
    // that feeding and dismissing it both run into a limit.
    world.things().pets[0].info.set_mstartlevel(5);
    dress(world.things(), world.things().pets[0].info.mid(), 10331, 0);
    crowdBag(world, 0);
  });
  act(QNXianyuanlu::kRecruit);
  expectNotice("bagItemNotEnough");
  tapButton(card(3));  // a placeholder
  EXPECT_FALSE(action(QNXianyuanlu::kRecruit)->isEnabled());

  tapButton(book(), QNXianyuanlu::kFirstJobPage + 2);
  act(QNXianyuanlu::kDismiss);
  answer(QNMessageBox::kYes);
  // The pet's equipment would have to go into the full bag, so the dismissal stops here even after
  // the yes. The next test dismisses a pet without equipment, for which a full bag is no obstacle.
  expectNotice("npc_bye_bag_tips");

  tapButton(book(), QNXianyuanlu::kOwnPage);
  // At the highest star there is nothing left to count towards: the text is empty and the bar is
  // full.
  EXPECT_EQ(paneText(Pane::kComposeText), "");
  EXPECT_EQ(pane()->getChild<QNProgressBar>(Pane::kFirstBar)->getCurrentProgress(), 100);
  act(QNXianyuanlu::kCompose);
  expectNotice("highestStarPet");
  tapButton(card(3));
  EXPECT_FALSE(action(QNXianyuanlu::kCompose)->isEnabled());

  tapButton(card(1));
  // This pet has no egg in the bag. Instead of sending a request the book asks, and a yes leads to
  // the market with the right egg on offer.
  act(QNXianyuanlu::kCompose);
  answer(QNMessageBox::kYes);
  EXPECT_TRUE(shows(findFirst<TableView>(panel<QNMarketLayer>()), "青衣书生的灵卵"));
  // Division drops the last two digits, so this rules out each message id from 500 to 599.
  for (const int id : sentIds()) EXPECT_NE(id / 100, 5) << id;
}

TEST_F(PetBook, DismissesAPetThatWearsNothingAlsoWithAFullBag) {
  open([](World& world) { crowdBag(world, 0); });
  // Four on the formation with three pets owned: the role itself counts as one of them.
  ASSERT_EQ(lineUp().getRolesOnFormation().size(), 4u);
  tapButton(book(), QNXianyuanlu::kFirstJobPage + 2);
  act(QNXianyuanlu::kDismiss);
  answer(QNMessageBox::kYes);
  EXPECT_EQ(petCount(), 2u);
  // The pet is gone from the list at once, but the formation is checked a step later.
  step();
  EXPECT_EQ(lineUp().getRolesOnFormation().size(), 3u) << "its place is free";
}

TEST_F(PetBook, SaysNothingWhenAPetNeitherComesNorGoes) {
  open();
  server.answer(CS_MSG_CALL_PET, [](const CltMsg&, World&, practice::Reply& reply) {
    // A result other than 0 means that no pet came. The client takes it silently: no box, and the
    // card stays grey with its recruit button.
    reply.add().mutable_callpet()->set_mresult(ERROR_PET_8001);
  });
  server.answer(CS_MSG_DESTROY_PET, [](const CltMsg&, World&, practice::Reply& reply) {
    reply.add().mutable_destroypet()->set_mresult(ERROR_PET_8002);
  });
  tapButton(card(1));
  act(QNXianyuanlu::kRecruit);
  EXPECT_FALSE(box());
  EXPECT_TRUE(card(1)->isGrey());

  tapButton(book(), QNXianyuanlu::kFirstJobPage + 2);
  act(QNXianyuanlu::kDismiss);
  answer(QNMessageBox::kYes);
  EXPECT_FALSE(box());
  EXPECT_EQ(petCount(), 3u);
}

TEST_F(PetBook, UncoversANewPetThatOnlyTheListNames) {
  open();
  server.answer(CS_MSG_CALL_PET, [](const CltMsg&, World& world, practice::Reply& reply) {
    // The pet is put into the world while the answer says no more than success. The client can
    // learn of it just from the pet list that it fetches afterwards.
    addPet(world.things(), 112, 1);
    reply.add().mutable_callpet()->set_mresult(0);
  });
  server.delay(1000);
  tapButton(card(1));
  act(QNXianyuanlu::kRecruit);
  // With a delay of 1000 the answer is there after this, while the list asked for after it is
  // still on its way.
  run(1);
  tapButton(panel<QNKeepGuideLayer>(), QNKeepGuideLayer::kClose);
  run(0.4);
  // In this gap the pet is paid for but not yet listed, so the button still says recruit. Tapping
  // it must not send a second request.
  act(QNXianyuanlu::kRecruit);
  EXPECT_EQ(sent(CS_MSG_CALL_PET).size(), 1u) << "it would be paid for twice";
  run(1);
  EXPECT_EQ(petCount(), 4u);
  EXPECT_FALSE(card(1)->isGrey());
  EXPECT_TRUE(action(QNXianyuanlu::kDismiss)->isShown());
}

TEST_F(PetBook, DismissesTheNextPetOnceTheLastHasGone) {
  open();
  server.delay(2000);
  // Job 2 is pet 131 and job 3 is pet 121. The second dismissal is tried while the first, delayed
  // by 2000, has no answer yet.
  for (const int job : {2, 3}) {
    tapButton(book(), QNXianyuanlu::kFirstJobPage + job - 1);
    act(QNXianyuanlu::kDismiss);
    // The test leaves open whether the second tap brings a box. Either way no request may follow,
    // and 121 stays.
    if (box()) answer(QNMessageBox::kYes);
  }
  skip(3);
  EXPECT_EQ(sent(CS_MSG_DESTROY_PET).size(), 1u);
  EXPECT_FALSE(model->getPetsMgr()->hasRecruit(131));
  EXPECT_EQ(petCount(), 2u);
}

TEST_F(PetBook, LeadsToTheFirstPetUntilSheHasCome) {
  constexpr uint32_t kFirstPet = 221, kToken = 4221;
  arrive([](World& world) {
    world.things().pets.clear();
    stock(world, ITEM_TYPE_PROPS, kToken, 1);
  });
  // Closes what is open first, so that each way into the book starts from the bare town and the
  // guide has to find its place again.
  const auto open = [&](void (*opener)()) {
    town()->closeAllLayerOnMainScene();
    opener();
    run(1);
  };
  model->newGuideModel->setStepIsBegin(902);
  model->newGuideModel->setStepIsBegin(312);  // which waits for its turn
  // The plus turns each lambda into a plain function pointer. Without it the three would have
  // three different types and could not share one list.
  for (const auto opener :
       {+[] { town()->enterPetList(1); }, +[] { town()->enterPetList(0); }, +[] { town()->enterPetOptimize(); }}) {
    open(opener);
    ASSERT_TRUE(shows(card(0), "剑侍红绫"));
    EXPECT_EQ(hand()->getParent(), card(0));
    tapButton(book(), QNXianyuanlu::kFirstJobPage);
    EXPECT_FALSE(hand() || shows(book(), "选中这位仙友"));
  }

  // Tapping the page that is already open lays out its cards again; the hand must be back on the
  // first card each time, not lost with an old one.
  for (int tap = 0; tap < 3; ++tap) {
    tapButton(book(), QNXianyuanlu::kFirstJobPage + 1);
    ASSERT_TRUE(hand()) << tap;
    EXPECT_EQ(hand()->getParent(), card(0));
  }
  // The guide has two stages: it points at the card until that pet is selected, then at the
  // recruit button. Selecting another pet takes the hand away, and coming back to the first brings
  // it again.
  tapButton(card(0));
  EXPECT_EQ(hand()->getParent(), action(QNXianyuanlu::kRecruit));
  tapButton(card(1));
  EXPECT_FALSE(hand()) << "that one can't be had";
  tapButton(card(0));
  EXPECT_EQ(hand()->getParent(), action(QNXianyuanlu::kRecruit));
  act(QNXianyuanlu::kRecruit);
  EXPECT_TRUE(model->getPetsMgr()->hasRecruit(kFirstPet));

  // With the first pet recruited, step 902 is done and 312, which had been waiting, gets its turn.
  open([] { town()->enterPetList(0); });
  EXPECT_TRUE(shows(card(0), "龙女敖霜"));
  EXPECT_EQ(hand()->getParent(), widgetOf(book(), 20013)) << "on to her own page";
}

TEST_F(PetBook, LeadsNobodyToTheFirstPetWhoHasHer) {
  arrive([](World& world) {
    world.things().pets.clear();
    stock(world, ITEM_TYPE_PROPS, 4221, 1);
  });
  tapHud(buttonTags::kPets);
  run(1);
  EXPECT_TRUE(hand());
  // The reply stays empty, so the client knows nothing of the new pet until it asks for the list.
  // The hand has to go when that list arrives, with the book open all the while.
  server.act([](World& world, practice::Reply&) { practice::addPet(world.things(), 221, 10); });
  model->getPetsMgr()->syncPetList();  // the list of a slow line
  run(1);
  EXPECT_FALSE(card(0)->isGrey());
  EXPECT_FALSE(hand());
}

TEST_F(PetBook, StillLeadsToTheFirstPetWhoeverRecruitsAnother) {
  arrive([](World& world) {
    world.things().pets.clear();
    for (const uint32_t gift : {4221, 2001, 2102}) stock(world, ITEM_TYPE_PROPS, gift, 9);
  });
  tapHud(buttonTags::kPets);
  run(1);
  tapButton(card(1));
  // A recruit of another pet must not count as that of the first: the hand is expected on the
  // button again once card 0 is selected.
  act(QNXianyuanlu::kRecruit);
  run(0.5);
  tapButton(panel<QNKeepGuideLayer>(), QNKeepGuideLayer::kClose);
  run(0.5);
  tapButton(card(0));
  EXPECT_FALSE(shows(book(), "选中这位仙友"));
  ASSERT_TRUE(hand());
  EXPECT_EQ(hand()->getParent(), action(QNXianyuanlu::kRecruit));
}

TEST_F(PetBook, TeachesAboutOwnPetsAlsoWhoHasAnotherThanTheFirst) {
  arrive([](World& world) {
    world.things().pets.clear();
    practice::addPet(world.things(), 121, 10);
  });
  // Both steps are open. As a pet is owned already, 312 takes precedence over the unfinished 902,
  // and the hand points at the same button as after a first recruit.
  model->newGuideModel->setStepIsBegin(902);  // left halfway, for the other one
  model->newGuideModel->setStepIsBegin(312);
  tapHud(buttonTags::kPets);
  run(1);
  ASSERT_TRUE(hand());
  EXPECT_EQ(hand()->getParent(), widgetOf(book(), 20013));
}

TEST_F(PetBook, PointsAtNothingForPetsWithoutOne) {
  arrive([](World& world) { world.things().pets.clear(); });
  model->newGuideModel->setStepIsBegin(313);
  // Step 313 wants to point at the feeding of a pet, and there is none. It stays open, though: the
  // same step shows its hand further down, without being begun again, once a pet has come.
  town()->enterPetOptimize();
  run(1);
  EXPECT_FALSE(hand());
  model->newGuideModel->setStepIsBegin(904);
  town()->closeAllLayerOnMainScene();
  town()->openLineup();
  run(2);
  EXPECT_FALSE(shows(stage(), "把仙友拖到阵中的空位上")) << "not the role";
  server.act([](World& world, practice::Reply&) { practice::addPet(world.things(), 121, 10); });
  model->getPetsMgr()->syncPetList();
  run(1);
  town()->closeAllLayerOnMainScene();
  town()->enterPetOptimize();
  run(1);
  ASSERT_TRUE(hand());
  EXPECT_EQ(hand()->getParent(), action(QNXianyuanlu::kCompose));
  tapButton(card(3));  // a placeholder
  // A placeholder can't be fed, so the hand must leave the button.
  EXPECT_FALSE(hand());
}

TEST_F(PetBook, ScrollsThroughMorePetsThanItTakes) {
  open([](World& world) {
    for (const uint32_t cfgId : {111, 112, 132}) {
      // Copies the first pet and changes the id in all three places, so that info and unit agree.
      // With the three from before this makes six, at the indexes 0 to 5.
      practice::Pet pet = world.things().pets[0];
      pet.info.set_mid(cfgId);
      pet.info.set_mconfid(cfgId);
      pet.unit.set_roleid(cfgId);
      world.things().pets.push_back(pet);
    }
  });
  tapButton(book(), QNXianyuanlu::kOwnPage);
  tapButton(card(1));
  list()->scrollToIndex(5);
  EXPECT_TRUE(shows(card(5), "石敢当"));
  // Cells are used again while scrolling, so the highlight has to follow the index. A cell that
  // showed pet 1 must not bring its highlight along to another pet.
  for (const engine::TableCell* cell : list()->getCells()) EXPECT_EQ(cell->isHighlighted(), cell->getIndex() == 1);
  list()->scrollToIndex(0);
  EXPECT_TRUE(shows(card(0), "山猫阿虎"));
  EXPECT_TRUE(card(1)->isHighlighted());

  model->newGuideModel->setStepIsBegin(902);  // to the first pet, who isn't on this page
  town()->closeAllLayerOnMainScene();
  // The guide finds no card to point at here. The list must then stay at its start, where card 0
  // has a cell, and not run to the end.
  town()->enterPetOptimize();
  EXPECT_TRUE(card(0)) << "it opens at its end";
}

TEST_F(PetBook, FollowsWhatIsOwnedWhenAnotherCardWasTappedMeanwhile) {
  open();
  server.ignore(CS_MSG_CALL_PET);
  tapButton(card(1));
  act(QNXianyuanlu::kRecruit);
  act(QNXianyuanlu::kRecruit);
  EXPECT_EQ(sent(CS_MSG_CALL_PET).size(), 1u) << "a double tap pays once";
  // The selection moves on before the answer comes. The answer has to uncover card 1, which it is
  // about, while the buttons keep to card 0, which is selected and still not owned.
  tapButton(card(0));
  receive(CS_MSG_CALL_PET, [](SvrMsgBody& body) {
    body.mutable_callpet()->set_mresult(0);
    PetInfo& pet = *body.mutable_callpet()->mutable_m_pet();
    // The pet's own id of 77 differs from its configuration id of 112, so the card must be found
    // by the latter.
    pet.set_mid(77);
    pet.set_mconfid(112);
    pet.set_mlevel(1);
    pet.set_mcomposedegree(0);
    pet.set_mstartlevel(0);
  });
  EXPECT_TRUE(card(0)->isGrey());
  EXPECT_FALSE(card(1)->isGrey());
  EXPECT_TRUE(action(QNXianyuanlu::kRecruit)->isShown());
}

TEST_F(PetBook, WaitsForAFeedingAndMayCloseMeanwhile) {
  open([](World& world) {
    for (const uint32_t egg : {5121, 5131}) stock(world, ITEM_TYPE_PROPS, egg, 2);
  });
  server.ignore(CS_MSG_ADD_PET_COMPOSE_DEGREE);
  tapButton(book(), QNXianyuanlu::kOwnPage);
  act(QNXianyuanlu::kCompose);
  act(QNXianyuanlu::kCompose);
  EXPECT_EQ(sent(CS_MSG_ADD_PET_COMPOSE_DEGREE).size(), 1u);
  // Selecting the card anew must not lift the wait. It belongs to the pet, not to the button or
  // the selection: the other pet can be fed meanwhile, as the second request shows.
  tapButton(card(0));
  act(QNXianyuanlu::kCompose);
  EXPECT_EQ(sent(CS_MSG_ADD_PET_COMPOSE_DEGREE).size(), 1u) << "the same pet";
  tapButton(card(1));
  act(QNXianyuanlu::kCompose);
  EXPECT_EQ(sent(CS_MSG_ADD_PET_COMPOSE_DEGREE).size(), 2u);
  tapButton(book(), QNXianyuanlu::kClose);
  // Both feedings are still unanswered when the book closes; time goes on without it to show that
  // nothing depends on the panel any more.
  skip(1);
  EXPECT_FALSE(book());
}
