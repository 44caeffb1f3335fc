/*
 * Checks what the HUD shows of the player's own role: level, stamina, experience, things gained
 * and battle power. Most tests prepare the practice world before the login, then send changes with
 * tell() and read the nodes, notices or sent messages that follow. Animated parts need run() or
 * await() between a change and its check. The weighing of attributes is tested without a login,
 * straight through QNBattlePower.
 */
#include "QNMessageBox.h"
#include "engine/draw/ProgressBar.h"
#include "hud/MenusTest.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/widgets/QNObjectAutoPath.h"
#include "module/newGuide/QNKeepGuideLayer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/head/QNRoleExpBar.h"
#include "module/role/head/QNRoleHead.h"
#include "module/role/power/QNBattlePower.h"
#include "module/role/power/QNBattlePowerDisplay.h"
#include "practice/server/Awards.h"
#include "practice/server/Player.h"

using namespace engine;
using namespace Quen::Msg;
using Quen::QNRoleHead;

namespace {

class OwnRole : public MenusTest {
 protected:
  static Node* head() { return child(panelTags::kRoleHead); }
  static float expPercent() {
    return child(panelTags::kExpBar)->getChild<ProgressBar>(QNRoleExpBar::kBarTag)->getPercent();
  }
  // This only brings up a box; whether anything is bought depends on the answer() that follows.
  void tapPlus() { tapButton(head()->getChildByTag(QNRoleHead::kMenu)->getChildByTag(QNRoleHead::kBuyStamina)); }
};

TEST_F(OwnRole, TheHeadShowsLevelAndStamina) {
  enter([](practice::World& world) { world.role().set_tili(1); });
  EXPECT_TRUE(shows(head(), "60"));
  EXPECT_TRUE(shows(head(), "1/200"));
  tell({{ROLE_ATTR_TILI, 150}});
  step();
  EXPECT_TRUE(shows(head(), "150/200"));
  // 150 of 200 fills three quarters of the bar.
  EXPECT_FLOAT_EQ(head()->getChild<ProgressBar>(QNRoleHead::kStaminaBar)->getPercent(), 75);
}

TEST_F(OwnRole, BuysStaminaBelowTwoHundredAndWithinTheDaysLimit) {
  enter([](practice::World& world) {
    world.role().set_tili(199);
    // A single purchase is left. The first tap spends it, so the last one meets the limit although
    // stamina is below 200 again.
    world.today().used.set_tilicount(8);  // of nine
  });
  tapPlus();
  EXPECT_NE(notice().find("45"), std::string::npos) << notice();
  answer(QNMessageBox::kYes);
  EXPECT_EQ(sent(CS_MSG_BUY_TILI).size(), 1u);
  // 199 and the 50 bought make 249, so a purchase may go past the 200 shown as the maximum.
  EXPECT_TRUE(shows(head(), "249/200"));

  tell({{ROLE_ATTR_TILI, 200}});
  tapPlus();
  EXPECT_EQ(notice(), text("ap_enough"));
  answer(QNMessageBox::kClose);

  tell({{ROLE_ATTR_TILI, 199}});
  tapPlus();
  EXPECT_NE(notice().find("6级"), std::string::npos) << notice();
  answer(QNMessageBox::kNo);
  // Still the one purchase from before: the refusal sent nothing.
  EXPECT_EQ(sent(CS_MSG_BUY_TILI).size(), 1u);
}

TEST_F(OwnRole, TheDailyStaminaWaitsWhileThereIsNoRoomForIt) {
  // One point decides: 151 is refused and 150 accepted, which leaves just 50 up to the maximum of
  // 200.
  enter([](practice::World& world) { world.role().set_tili(151); });
  town()->tiliBtnCallback();
  EXPECT_EQ(notice(), text("tipsGetTiliFull"));
  answer(QNMessageBox::kOk);
  EXPECT_EQ(sent(CS_MSG_DAILY_TILI).size(), 0u);
  tell({{ROLE_ATTR_TILI, 150}});
  town()->tiliBtnCallback();
  // The second tap comes while the first box is open and must not put another over it.
  town()->tiliBtnCallback();
  EXPECT_EQ(findAll<QNMessageBox>(town()).size(), 1u);
  answer(QNMessageBox::kOk);
  EXPECT_EQ(sent(CS_MSG_DAILY_TILI).size(), 1u);
}

TEST_F(OwnRole, ANewLevelFillsTheBarTwice) {
  // Experience counts from the start of the level, so half of what level 60 needs is 50 percent.
  const uint32_t now = practice::experienceFor(60), next = practice::experienceFor(61);
  enter([&](practice::World& world) { world.role().set_exp(now / 2); });
  EXPECT_NEAR(expPercent(), 50, 0.1);
  // A quarter is less than the half already shown, and the bar has to stay where it is.
  tell({{ROLE_ATTR_EXP, now / 4}});
  run(0.5);
  EXPECT_NEAR(expPercent(), 50, 0.1) << "it never goes back within a level";

  // The new level comes while the bar still fills.
  tell({{ROLE_ATTR_EXP, now / 4 * 3}});
  // Short enough that the bar is still on its way to 75 percent when the level changes.
  run(0.05);
  tell({{ROLE_ATTR_EXP, next / 5}, {ROLE_ATTR_LEVEL, 61}});
  // The order of these waits is the point: the old level fills to its end, the bar starts again
  // near zero, and then it settles at a fifth of the new level.
  EXPECT_TRUE(await([] { return expPercent() > 95; }, 1));
  EXPECT_TRUE(await([] { return expPercent() < 15; }, 1));
  run(0.5);
  EXPECT_NEAR(expPercent(), 20, 0.1);
  EXPECT_EQ(log.heard("qnRoleUpGrade"), 1u);
}

TEST_F(OwnRole, LevelAndExperienceAreToldInAnyOrder) {
  using News = std::pair<ERoleAttrType, uint32_t>;
  // Makes a percentage easy to write: 5 * hundredth(61) is 5 percent of level 61. The division
  // drops a remainder, which the tolerance of 0.1 allows for.
  const auto hundredth = [](uint32_t level) { return practice::experienceFor(level) / 100; };
  const struct {
    News first, second;
    double percent;
  } cases[] = {
      {{ROLE_ATTR_LEVEL, 61}, {ROLE_ATTR_EXP, 5 * hundredth(61)}, 5},
      {{ROLE_ATTR_EXP, 2 * hundredth(62)}, {ROLE_ATTR_LEVEL, 62}, 2},
      {{ROLE_ATTR_EXP, 50 * hundredth(63)}, {ROLE_ATTR_LEVEL, 63}, 50},
  };
  enter([&](practice::World& world) { world.role().set_exp(80 * hundredth(60)); });
  // The cases share one login and climb one level each from 60. The shares go 5, 2, 50, so
  // experience told ahead of its level is once a smaller and once a larger share than the bar
  // showed.
  for (const auto& [first, second, percent] : cases) {
    tell({first});
    // Lets the first message be handled alone, before the second completes it.
    run(0.1);
    tell({second});
    run(2);
    EXPECT_NEAR(expPercent(), percent, 0.1);
  }
}

TEST_F(OwnRole, EveryTenthLevelFromFortyFiveOnRemindsOfTheRolesBoard) {
  enter([](practice::World& world) { world.role().set_level(34); });
  // 35 ends in five but lies below the first level that reminds, and 44 is the last one before it.
  for (const auto& [level, reminds] : {std::pair{35u, false}, {44u, false}, {45u, true}}) {
    tell({{ROLE_ATTR_LEVEL, level}});
    const auto* reminder = panel<QNKeepGuideLayer>();
    // No layer at all counts as no reminder, and a layer with another id does too.
    EXPECT_EQ(reminder && reminder->getKeepId() == 111, reminds) << level;
  }
}

TEST_F(OwnRole, NewThingsFlyToTheHead) {
  enter();
  const auto* flights = town()->getChild<QNObjectAutoPath>(panelTags::kItemFlights);
  server.act([](practice::World& world, practice::Reply& reply) {
    practice::give(world, reply, {{practice::Award::kProps, 2101, 2}});
  });
  // By now the flight is almost at the head, and 0.3 later it must be over. Both waits hang on how
  // long a flight takes.
  run(1.5);
  // Two pieces of one item fly as a single object.
  ASSERT_EQ(flights->getChildren().size(), 1u);
  EXPECT_LT((middleOf(flights->getChildren()[0].get()) - middleOf(hudButton(panelTags::kRoleHead))).length(), 40);
  EXPECT_TRUE(model->packageModel->gainedItems.empty());
  run(0.3);
  EXPECT_EQ(flights->countObjects(), 0);
}

// --- battle power

TEST(BattlePower, WeighsAndRoundsEachAttribute) {
  // Life weighs 0.62 a point and attack 1.82, so the first case is 620 + 364 = 984. Each attribute
  // is rounded before the sum, which is why three small ones come to 3.
  const struct {
    std::vector<std::pair<int, int64_t>> attributes;
    int64_t power;
  } cases[] = {
      {{{ROLE_HP_MAX, 1000}, {ROLE_PATK, 200}}, 984},
      {{{ROLE_DOD, 3}}, 4},
      {{{ROLE_HIT, 1}, {ROLE_CRI, 1}, {ROLE_TOU, 1}}, 3},  // not 1.83 rounded
      {{{ROLE_STR, 99}, {ROLE_SPI, 99}, {ROLE_HP, 99}, {-5, 99}}, 0},
  };
  for (const auto& one : cases) {
    // The sums start from zero for each case, as the calls gather all its attributes in them.
    // Those of the last case carry no weight and leave the power at 0.
    QN_ATTRIBUTE sums{};
    for (const auto& [attribute, value] : one.attributes) QNBattlePower::getAttfromAttValue(value, attribute, sums);
    EXPECT_EQ(QNBattlePower::getPower(sums), one.power);
  }
  // 2,000,000,000 attack weigh 3,640,000,000, more than a signed 32-bit number holds.
  QN_ATTRIBUTE huge{};
  QNBattlePower::getAttfromAttValue(2'000'000'000, ROLE_PATK, huge);
  EXPECT_GT(QNBattlePower::getPower(huge), 3'600'000'000);
}

TEST_F(OwnRole, APiecesPowerCountsItsStrengtheningAndItsGem) {
  enter([](practice::World& world) {
    EquipDetail& necklace = world.things().worn[kRole][1];
    necklace.set_confid(10111);    // 90 life
    necklace.set_improvelevel(1);  // 5 % more
    necklace.set_instid(77);
    necklace.set_compoundpoint(0);
    // Any gem already set would add to the power, so the piece is left with just the one below.
    necklace.clear_gem();
    GemDesc& gem = *necklace.add_gem();
    gem.set_confid(3012);  // 24 attack
    gem.set_exp(0);
    gem.set_instid(78);
    gem.set_propid(3012);
  });
  model->packageModel->setPetIdList();
  model->packageModel->resetCurrentArryData();
  // A fifth more than 90 is 108 life, which weighs 66.96; 24 attack weigh 43.68.
  EXPECT_EQ(QNBattlePower::getEBattlePowerfromEAttribute(10111, 77), 67 + 44);
  // The 100 attack given here join the gem's 24: 124 weigh 225.68, rounded to 226, while the life
  // still gives 67.
  QN_ATTRIBUTE base{};
  QNBattlePower::getAttfromAttValue(100, ROLE_PATK, base);
  EXPECT_EQ(QNBattlePower::getNextComposeEBPower(10111, 77, base, QNBattlePower::kAsItIs), 67 + 226);
}

TEST_F(OwnRole, TheFormationThatComesAfterTheLoginIsNoRise) {
  // Not enter(), which closes the layers and might take away the very panel that must not appear.
  enterAdvanced();
  EXPECT_GT(town()->getChild<QNBattlePowerDisplay>(panelTags::kBattlePower)->getPower(), ownRole::number(ROLE_POWER));
  EXPECT_FALSE(town()->getChildByTag(panelTags::kPowerRise));
}

TEST_F(OwnRole, EachRiseOfThePowerIsCelebrated) {
  enter();
  const auto* display = town()->getChild<QNBattlePowerDisplay>(panelTags::kBattlePower);
  // The display adds the others in the formation to the role. Their share stays fixed here, as
  // only the role's power changes.
  const int64_t others = display->getPower() - model->getPropertyInstance()->getU32RoleAtributeById(kRole, ROLE_POWER);
  // The second value fits only an unsigned 32-bit number and would turn negative in a signed one.
  for (const uint32_t power : {50'000u, 4'000'000'000u}) {
    // The effect of the last rise must have ended, or the check below would find the old one.
    ASSERT_TRUE(await([&] { return !display->getChildByTag(QNBattlePowerDisplay::kEffectTag); }, 2));
    tell({{ROLE_ATTR_POWER, power}});
    EXPECT_TRUE(shows(display, std::to_string(others + power)));
    EXPECT_TRUE(display->getChildByTag(QNBattlePowerDisplay::kEffectTag));
  }
}

}  // namespace
