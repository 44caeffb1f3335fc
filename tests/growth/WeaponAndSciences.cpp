// The magic weapon and the occult sciences.
#include "module/magicWeapon/QNMagicWeapon.h"
#include "module/magicWeapon/QNMagicWeaponData.h"
#include "module/magicWeapon/QNWeaponPicture.h"
#include "module/magicWeapon/QNWeaponRefine.h"
#include "module/occult/QNOccultSciences.h"
#include "module/occult/QNOccultSciencesData.h"
#include "practice/server/handlers/Weapon.h"
#include "support/game/Trading.h"

using namespace Quen::Msg;
using practice::World;

// The advanced role's weapon is 108 with 60 of 300; its thirty stones bring 900.
class MagicWeapon : public WithPurse<> {
 protected:
  static QNMagicWeapon* weapon() { return panel<QNMagicWeapon>(); }
  static std::string said(int tag) { return textOf(weapon(), tag); }
  static bool isOffered(int button) { return buttonOf(weapon(), button)->isShown(); }

  // Lets the preparation change the world first, then opens the panel from the HUD. The ASSERT
  // leaves this helper but not the test that called it, so after a failure here the test goes on
  // with a null panel.
  void open(const Preparation& prepare = {}) {
    arrive(prepare);
    tapHud(buttonTags::kMagicWeapon);
    ASSERT_TRUE(weapon());
  }
  // Refining takes two taps, the panel's button and then the "ok" of what it opened. A test that
  // wants to stop between the two taps the button itself.
  void refine(int button) {
    tapButton(weapon(), button);
    tapCaption(text("ok"));
  }
};

TEST_F(MagicWeapon, IsRefinedBothWaysIntoTheNextStage) {
  open();
  const uint32_t goldBefore = gold(), life = ownRole::number(ROLE_HP_MAX);
  EXPECT_EQ(said(QNMagicWeapon::kGoldRefines), "8");
  refine(QNMagicWeapon::kGoldRefine);
  EXPECT_EQ(said(QNMagicWeapon::kExp), "140/300");
  EXPECT_EQ(said(QNMagicWeapon::kGoldRefines), "7");
  EXPECT_EQ(gold(), goldBefore - 20);

  // The 30 stones bring 900 on top of the 140 from the gold refining, which makes 1040. The stars
  // passed on the way use up 990 of it, and 50 is left towards the next 390.
  refine(QNMagicWeapon::kCommonRefine);
  EXPECT_EQ(owned(622001), 0u);
  EXPECT_EQ(said(QNMagicWeapon::kStage), "二阶");
  EXPECT_EQ(said(QNMagicWeapon::kExp), "50/390");
  EXPECT_EQ(said(QNMagicWeapon::kFirstNextValue + 3), "1080");
  EXPECT_TRUE(widgetOf(weapon(), 1)->isVisible());
  EXPECT_FALSE(widgetOf(weapon(), 2)->isVisible());

  // Closing early must not lose the role's new values. Two refinings were made, yet one request
  // for them is expected, and the maximum life in its answer is 270 higher.
  tapButton(weapon(), QNMagicWeapon::kClose);  // while the picture is still fading in
  skip(2);
  EXPECT_EQ(sent(CS_MSG_ROLE_ALL_INFO).size(), 1u);
  EXPECT_EQ(ownRole::number(ROLE_HP_MAX), life + 270);
}

TEST_F(MagicWeapon, ShowsOneStageAhead) {
  open();
  EXPECT_FALSE(isOffered(QNMagicWeapon::kPrevious));
  tapButton(weapon(), QNMagicWeapon::kNext);
  EXPECT_EQ(said(QNMagicWeapon::kName), "九转宝莲");
  EXPECT_FALSE(isOffered(QNMagicWeapon::kNext));
  tapButton(weapon(), QNMagicWeapon::kPrevious);
  EXPECT_EQ(said(QNMagicWeapon::kName), "青玉葫芦");
  // By now the pictures that were turned away have faded out, so a single child is left to be
  // measured below.
  skip(2.2);
  ASSERT_EQ(panel<QNWeaponPicture>()->getChildren().size(), 1u);

  // The set drops repeated heights, so 100 frames come down to the positions the picture floats
  // between. They are compared exactly, which means the picture has to move in whole points.
  std::set<float> heights;
  for (int frame = 0; frame < 100; ++frame)
    step(), heights.insert(panel<QNWeaponPicture>()->getChildren()[0]->getPosition().y);
  EXPECT_EQ(heights, (std::set{0.f, 1.f, 2.f}));
  // The counterpart to the refining test: nothing was refined, so removing the panel has no reason
  // to ask for the role's values.
  weapon()->remove();
  EXPECT_TRUE(sent(CS_MSG_ROLE_ALL_INFO).empty());
}

TEST_F(MagicWeapon, ATouchBesideThePopupTakesItAway) {
  open();
  tapButton(weapon(), QNMagicWeapon::kCommonRefine);
  // A touch on the popup itself has to leave it open. Only then does the touch outside it prove
  // anything.
  tapButton(panel<QNWeaponRefine>());
  ASSERT_TRUE(panel<QNWeaponRefine>());
  tapButton({250, 400});
  EXPECT_FALSE(panel<QNWeaponRefine>());
  EXPECT_TRUE(sent(CS_MSG_WORSHIP_FAIRY_WEAPON).empty());
}

TEST_F(MagicWeapon, SendsNothingThatCannotBePaid) {
  open([](World& world) {
    // Taking the stones out of the bag needs a reply to write into. This one is local and is
    // dropped when the preparation ends.
    practice::Reply unheard;
    practice::Packages(world, unheard).take(622001, 30);
    // Here goldRefines counts the refinings already made: 8 less these 7 leaves one. That one is
    // spent further down, and the VIP level then raises the limit so that "1" shows again.
    world.ofRole<practice::Weapon>() = {.id = 309, .goldRefines = 7};
    // One short of the price of 20, so the same tap is refused now and accepted once the purse
    // holds exactly 20.
    world.role().set_gold(19);
  });
  refine(QNMagicWeapon::kCommonRefine);
  EXPECT_FALSE(panel<QNWeaponRefine>());
  refine(QNMagicWeapon::kGoldRefine);
  expectNotice("gold_notenough");
  EXPECT_TRUE(sent(CS_MSG_WORSHIP_FAIRY_WEAPON).empty());

  setGold(20);
  refine(QNMagicWeapon::kGoldRefine);
  tapButton(weapon(), QNMagicWeapon::kGoldRefine);
  expectNotice("canotRefine");
  EXPECT_EQ(sent(CS_MSG_WORSHIP_FAIRY_WEAPON).size(), 1u);

  server.act([](World& world, practice::Reply& reply) { gain(world, reply, ROLE_ATTR_VIP_LEVEL, 1); });
  run(0.1);
  EXPECT_EQ(said(QNMagicWeapon::kGoldRefines), "1") << "a VIP level brings one more";
}

TEST_F(MagicWeapon, OffersNothingMoreAtItsLastStar) {
  open([](World& world) { world.ofRole<practice::Weapon>() = {.id = 309}; });
  const auto badge = [this] { return model->getMenuManager()->getOnMenuIconNum(buttonTags::kMagicWeapon); };
  EXPECT_EQ(badge(), 8);
  // The "ok" is left out on purpose: the popup stays open, and the news below must take it away
  // when 310 arrives.
  tapButton(weapon(), QNMagicWeapon::kGoldRefine);
  for (const int id : {INT32_MAX, 310}) {  // the tables don't know the first
    // Unlike goldRefines in the world, yuanbaonum is what remains, and the badge shows it as it
    // comes. It has to follow even when the weapon's id has no row.
    receive(CS_MSG_4003, [id](SvrMsgBody& body) {
      body.mutable_fwinfo()->set_fwid(id);
      body.mutable_fwinfo()->set_exp(60);
      body.mutable_fwinfo()->set_yuanbaonum(7);
    });
    EXPECT_EQ(badge(), 7);
  }
  EXPECT_FALSE(panel<QNWeaponRefine>()) << "it offered the last refining again";
  for (const int button : {QNMagicWeapon::kCommonRefine, QNMagicWeapon::kGoldRefine}) {
    tapButton(weapon(), button);
    EXPECT_FALSE(panel<QNWeaponRefine>() || box());
  }
}

// The advanced role knows the first two, and has the book of the third.
class Sciences : public WithPurse<> {
 protected:
  static QNOccultSciences* sciences() { return panel<QNOccultSciences>(); }
  // A slot owns three texts in a row with its level first, so slot 2 has its level at kFirstText +
  // 6. The third of slot 0, kFirstText + 2, is the price read in a later test.
  static std::string levelOf(int slot) { return textOf(sciences(), QNOccultSciences::kFirstText + 3 * slot); }
  void raise(int slot) { tapButton(sciences(), QNOccultSciences::kFirstUpgrade + slot); }
};

TEST_F(Sciences, AreLearntFromTheBagAndRaised) {
  arrive([](World& world) {
    // Two copies of one book: the first is used up by learning, the second is refused and must
    // still be in the bag.
    fillBag(world, {{222001, 2}});
    world.role().set_potential(89);
  });
  const uint32_t defence = ownRole::number(ROLE_PDEF);
  tapHud(buttonTags::kBag);
  doubleTap(inBag(222001));
  doubleTap(inBag(222001));
  expectNotice("HavethisOccult");
  EXPECT_EQ(owned(222001), 1u);

  town()->closeAllLayerOnMainScene();
  tapHud(buttonTags::kOccult);
  EXPECT_EQ(levelOf(2), "1级");
  // Clears what opening the bag and the panel has sent, so that the list below can be compared
  // whole and in order.
  forgetSent();
  raise(2);
  step();
  EXPECT_EQ(sentIds(), (std::vector<int>{CS_MSG_UP_TEAM_MYSTERY, CS_MSG_ROLE_ALL_INFO}));
  EXPECT_EQ(levelOf(2), "2级");
  EXPECT_EQ(textOf(sciences(), QNOccultSciences::kPotential), "59");
  EXPECT_EQ(ownRole::number(ROLE_PDEF), defence + 48);

  // The first raise took 30 of the 89 potential. The 59 left don't pay for the next level, and the
  // client says so without asking the server.
  raise(2);
  expectNotice("potentialNotEnough");
  // Slot 3 was never learnt. Tapping it opens no box, and the count of requests stays at the one
  // from slot 2.
  raise(3);
  EXPECT_FALSE(box());
  EXPECT_EQ(sent(CS_MSG_UP_TEAM_MYSTERY).size(), 1u);
}

TEST_F(Sciences, AreTaughtOnceTheFirstIsLearnt) {
  constexpr int kTeacher = 849;
  enterNew();  // whose book the server may have refused
  town()->enterOccultSciences();
  // The guide is started while no science is known and has to wait. The news of the first science
  // brings the teacher without a second call.
  sciences()->begainGuide();
  EXPECT_FALSE(sciences()->getChildByTag(kTeacher));
  receive(CS_MSG_5003, [](SvrMsgBody& body) {
    TeamMysteryInfo& science = *body.mutable_allteammysteryrsp()->add_mysteryinfo();
    science.set_index(0);
    science.set_mysteryid(1001);
  });
  EXPECT_TRUE(sciences()->getChildByTag(kTeacher));
}

TEST_F(Sciences, OfferMoreAlsoAtTheLastLevelOfTheTable) {
  arrive();
  tapHud(buttonTags::kOccult);
  receive(CS_MSG_5003, [](SvrMsgBody& body) {
    TeamMysteryInfo& science = *body.mutable_allteammysteryrsp()->add_mysteryinfo();
    science.set_index(0);
    science.set_mysteryid(1006);
  });
  EXPECT_EQ(levelOf(0), "6级");
  EXPECT_EQ(textOf(sciences(), QNOccultSciences::kFirstText + 2), "-180");
  // The client doesn't stop at this level by itself: it still shows a price and sends the request,
  // leaving the decision to the server.
  raise(0);
  EXPECT_EQ(sent(CS_MSG_UP_TEAM_MYSTERY).size(), 1u);
}

TEST_F(Sciences, LeaveOnlyTheSlotWithoutARowBlank) {
  arrive();
  tapHud(buttonTags::kOccult);
  receive(CS_MSG_5003, [](SvrMsgBody& body) {
    // Four odd entries in one answer: an id without a row, an id of 0, a plain one, and a slot
    // past the last one read below. The 0 must not wipe the level 2 that slot 1 already had, and
    // slot 6 must not spill into the others.
    for (const auto& [slot, id] : {std::pair{0, 999}, {1, 0}, {5, 6003}, {6, 1001}}) {
      TeamMysteryInfo& science = *body.mutable_allteammysteryrsp()->add_mysteryinfo();
      science.set_index(slot);
      science.set_mysteryid(id);
    }
  });
  EXPECT_EQ(levelOf(0), "");
  EXPECT_EQ(levelOf(1), "2级");
  EXPECT_EQ(levelOf(4), "0级");
  EXPECT_EQ(levelOf(5), "3级");
}

// Both roles are entered in one run of the client, so whatever the model kept of the advanced role
// would show here. A science not learnt reads -1, and the weapon is back at 101 instead of 108.
TEST_F(Sciences, AndTheWeaponAreNotThoseOfTheRoleBefore) {
  arrive();
  enterNew();
  EXPECT_EQ(model->getOccultSciencesData()->getOccultLevByIndex(0), -1);
  EXPECT_EQ(model->getWeaponData()->getWeaponId(), 101);
}
