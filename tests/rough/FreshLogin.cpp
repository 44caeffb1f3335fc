// Whatever has happened since the login: the game shows what a login at that moment would show. What somebody doubts is
// one more case.

#include <algorithm>
#include <iterator>
#include <memory>
#include <utility>

#include "Hub.h"
#include "engine/base/Clock.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "practice/server/Feature.h"
#include "practice/server/Player.h"
#include "practice/server/handlers/Gifts.h"
#include "practice/server/handlers/Tasks.h"
#include "practice/server/handlers/Weapon.h"
#include "practice/server/handlers/WorldBoss.h"
#include "rough/Errands.h"
#include "support/game/Openers.h"

using namespace Quen::Msg;
using practice::Reply;
using practice::World;

namespace {

// Each test brings the game into some state without a new login and then has
// expectToShowWhatALoginShows compare it with one.
class FreshLogin : public Errands {
 protected:
  // Ten seconds before midnight, here and at the server.
  void enterLate(const Preparation& prepare) {
    // With a day in seconds, half a day less ten moves a clock from noon to 23:59:50. Both sides
    // get the same offset, so their days change together unless prepare alters it.
    constexpr int kZone = practice::kDay / 2 - 10;
    engine::clock::setTimeZone(kZone);
    enterAdvanced([&](World& world) {
      world.timeZone = kZone;
      world.town.others.clear();
      world.role().set_tili(200);
      // Runs last, so a test can override what is set above, as the midnight test does with the
      // time zone.
      prepare(world);
    });
  }
  void passMidnight() { wait(40); }  // all daily calls get their turn

  // The texts and buttons of the HUD and the texts of all panels.
  Texts look() {
    EXPECT_TRUE(findBackToTown());
    // Both looks need the menu open, or they would differ by its state alone.
    if (!town()->menusShown) town()->MoreMenu();
    wait(1);
    Texts seen;
    for (const engine::Ptr<engine::Node>& part : town()->getChildren()) {
      if (part->getTag() == panelTags::kTopMenu) continue;  // the online gift's time begins anew with a login
      // The tag in front tells equal texts in different parts apart, so one that has moved to
      // another part shows up as a difference.
      for (const std::string& text : textsOf(part.get())) seen.push_back(std::to_string(part->getTag()) + ": " + text);
    }
    for (const QNSpecialMenuItem* button : findAll<QNSpecialMenuItem>(town())) {
      seen.push_back("button " + std::to_string(button->getTag()));
    }
    for (uint32_t tag = buttonTags::kPets; tag <= buttonTags::kMarkets; ++tag) {  // in groups too
      seen.push_back("number of " + std::to_string(tag) + ": " + std::to_string(hudButtons().getOnMenuIconNum(tag)));
    }
    // Every panel is closed before the next is opened; otherwise its texts would be recorded again
    // under the next name.
    for (const Opener& one : openers) {
      one.open(*town());
      wait(1);
      for (const std::string& text : readPanels()) seen.push_back(one.name + (": " + text));
      town()->closeAllLayerOnMainScene();
      town()->closeViewerByTag(panelTags::kRecharge);
    }
    // set_difference below needs sorted input, and the order in which nodes are found should not
    // count.
    std::ranges::sort(seen);
    return seen;
  }

  void expectToShowWhatALoginShows() {
    // Taken before the first look, because looking itself uses up game time. Both clocks return to
    // this moment before the new login, so the two looks start at the same time.
    const int64_t now = engine::clock::milliseconds();
    const Texts seen = look();
    engine::clock::set(now);
    server.holdClock(now);
    model->lastMenuRelease = 0;  // by the clock it is still to come
    enterAgain();
    const Texts atLogin = look();
    // Stale is what only the running game shows, missing what only the login brings.
    Texts stale, missing;
    std::ranges::set_difference(seen, atLogin, std::back_inserter(stale));
    std::ranges::set_difference(atLogin, seen, std::back_inserter(missing));
    EXPECT_EQ(stale, Texts());
    EXPECT_EQ(missing, Texts());
  }
};

TEST_F(FreshLogin, ShowsTheSameAfterMidnight) {
  for (const int secondsLate : {0, 60}) {
    SCOPED_TRACE(testing::Message() << "the server's day begins " << secondsLate << " s late");
    forgetTheWorld();
    // The has-check matters: mutable_ would create the submessage in every answer that lacks it.
    server.tamper([](SvrMsg& answer) {
      if (answer.msgbody().has_qrypvpinforsp()) answer.mutable_msgbody()->mutable_qrypvpinforsp()->set_challengenum(0);
    });
    enterLate([secondsLate](World& world) {
      // Puts the server's local time behind the game's: with 60, its midnight comes a minute after
      // the one the game sees. The counters below are moved away from a new day's values, so that
      // one kept over midnight would be noticed.
      world.timeZone -= secondsLate;
      world.today().used.set_tilicount(9);
      world.today().used.set_mysteryfreshencount(9);
      world.today().used.set_curmulticount(9);
      world.today().used.set_curtowerawardcount(9);
      world.ofRole<practice::TaskBook>().dailyDone = 10;
      world.ofRole<practice::Weapon>().goldRefines = 8;
      world.ofRole<practice::Shrines>().freePrayers = 0;
      world.ofRole<practice::Shrines>().worships = 3 + world.role().viplevel();
    });
    // Makes sure that the worships are used up, or the button's return after midnight would prove
    // nothing.
    EXPECT_FALSE(hudButton(buttonTags::kWorship));
    // Opens the market while the old prices hold, so the game has seen them before they change. A
    // price of 100 is sent as 101 afterwards, and one remembered from here would differ from the
    // login's.
    town()->enterMarket(0);
    wait(1);
    town()->closeAllLayerOnMainScene();
    server.tamper([](SvrMsg& answer) {
      if (!answer.msgbody().has_mallstoreitemrsp()) return;
      for (MallItemInfo& goods : *answer.mutable_msgbody()->mutable_mallstoreitemrsp()->mutable_malliteminfo()) {
        goods.set_itembaseprice(goods.itembaseprice() + 1);  // from this day on
      }
    });
    passMidnight();
    // The wait before covers 40 seconds, but the late server's day begins about 70 after the
    // start. The extra time lets the game ask again once it has.
    if (secondsLate > 0) wait(360);
    EXPECT_TRUE(hudButton(buttonTags::kWorship));
    EXPECT_TRUE(panel<QNLoginAward>());
    expectToShowWhatALoginShows();
    // An empty function ends the tampering, so the next round doesn't begin with raised prices.
    server.tamper({});
  }
}

TEST_F(FreshLogin, ShowsTheSameThoughTheServerWasBusyAtFirst) {
  for (const bool refuses : {true, false}) {
    SCOPED_TRACE(refuses ? "and refused" : "and kept silent");
    for (const auto& [id, handler] : practice::gameServer()) {
      // The login has to succeed, or there would be no game to look at.
      if (id == CS_MSG_ROLE_LOGIN || id == CS_MSG_ARRANGE_PACKAGE) continue;
      // The flag is shared because copies of the handler must agree on it. It starts as false: the
      // first request finds false, sets it and is refused or left without an answer, and each
      // later one goes to the usual handler.
      server.answer(id, [refuses, isFree = std::make_shared<bool>(), usual = handler](const CltMsg& request,
                                                                                      World& world, Reply& reply) {
        if (std::exchange(*isFree, true)) return usual(request, world, reply);
        if (refuses) reply.refuse(0x9001);
      });
    }
    enterAdvanced([](World& world) { world.town.others.clear(); });
    wait(15);
    // A request not sent so far would still meet its first refusal during the login that serves as
    // the measure, so the usual handlers return first.
    for (const auto& [id, usual] : practice::gameServer()) server.answer(id, usual);
    expectToShowWhatALoginShows();
  }
}

TEST_F(FreshLogin, ShowsTheSameAfterALevelInABattle) {
  server.ignore(CS_MSG_SYNC_TILI);  // stamina would grow meanwhile
  enterAdvanced([](World& world) {
    world.town.others.clear();
    world.role().set_level(69);
  });
  startBattle(101006002);
  // Asserted, because the experience has to arrive while the battle is on.
  ASSERT_TRUE(awaitField());
  // Six gains, for the levels 69 to 74, go out in one action.
  server.act([](World& world, Reply& reply) {
    for (uint32_t level = 69; level < 75; ++level) gain(world, reply, ROLE_ATTR_EXP, practice::experienceFor(level));
  });
  fightAndLeave();
  wait(0.5);
  // Several levels at once are to be announced by a single event.
  EXPECT_EQ(log.heard("qnRoleUpGrade"), 1u);
  expectToShowWhatALoginShows();
}

TEST_F(FreshLogin, ShowsTheSameWhenTheWorldBossHasBegun) {
  // The event is over at login, so the button is absent at first.
  enterLate([](World& world) { world.of<practice::BossEvent>().phase = WORLD_BOSS_STATE_OVER; });
  EXPECT_FALSE(hudButton(buttonTags::kWorldBoss));
  // Changes only the server's world. The game has to find out by itself around midnight, without a
  // login.
  server.change([](World& world) { world.of<practice::BossEvent>() = {}; });
  passMidnight();
  EXPECT_TRUE(hudButton(buttonTags::kWorldBoss));
  expectToShowWhatALoginShows();
}

}  // namespace
