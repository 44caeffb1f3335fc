// Midnight at the practice server, as the game sees it.
#include "practice/server/handlers/Gifts.h"
#include "practice/server/handlers/Mail.h"
#include "practice/server/handlers/Tasks.h"
#include "practice/server/handlers/Weapon.h"
#include "support/game/PlayTest.h"

#include "Hub.h"
#include "engine/base/Clock.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace Quen::Msg;
using practice::World;

namespace {

// Brings a role with used-up daily counts close to midnight and checks what the new day resets,
// once while it is playing and once at its next login. `enterLate` sets the scene by shifting the
// time zone, and `buyStamina` shows from the game's side whether the day's purchases are open
// again. The server's own state is looked at through `server.change`.
constexpr uint32_t kArenaActivity = 12;

class NewDay : public PlayTest {
 protected:
  // With everything of the day used up, so many seconds before midnight.
  void enterLate(int seconds) {
    // The game's clock and the world need the same offset, or their days would change at different
    // moments. For 6 seconds it is 43200 - 6 = 43194.
    engine::clock::setTimeZone(practice::kDay / 2 - seconds);
    enterAdvanced([seconds](World& world) {
      world.timeZone = practice::kDay / 2 - seconds;
      world.town.others.clear();  // or they would walk all day
      world.role().set_gettilitimer(0);
      world.today().used.set_tilicount(9);
      world.ofRole<practice::TaskBook>().dailyDone = 10;
      world.ofRole<practice::Weapon>().goldRefines = 8;
      world.ofRole<practice::Shrines>().freePrayers = 0;
    });
  }
  uint32_t buyStamina() {
    const uint32_t before = ownRole::number(ROLE_TILI);
    roles().reqBuyTiLI();
    skip(0.2);
    // Zero means that the server gave nothing, as happens while the day's count is used up.
    return ownRole::number(ROLE_TILI) - before;
  }
  void expectLoginDays(int32_t days) {
    server.change([days](World& world) { EXPECT_EQ(world.ofRole<practice::GiftBook>().loginDays, days); });
  }
};

TEST_F(NewDay, ComesAtMidnightAndTheGameHearsOfIt) {
  enterLate(6);
  EXPECT_EQ(buyStamina(), 0u);
  EXPECT_EQ(roles().getTiliTimer(), 0u);
  skip(30);  // all that the game asks for once a day has had its turn
  EXPECT_EQ(roles().getTiliTimer(), 1u);
  EXPECT_EQ(buyStamina(), 50u);
  expectLoginDays(4);
  server.change([](World& world) {
    EXPECT_EQ(world.ofRole<practice::TaskBook>().dailyDone, 0u);
    EXPECT_EQ(world.ofRole<practice::Weapon>().goldRefines, 0u);
    EXPECT_EQ(world.ofRole<practice::Shrines>().freePrayers, 3u);
    EXPECT_EQ(world.ofRole<practice::Activities>().counts[kArenaActivity], 0u);
  });
  // A whole day passes at the server without a new login, and it must still count as a login day.
  server.pass(practice::kDay * 1000);
  expectLoginDays(5);
  server.change([](World& world) {
    const auto title = [](const practice::Mail& mail) { return mail.head.title(); };
    EXPECT_EQ(std::ranges::count(world.ofRole<practice::Mailbox>().mails, "开饭了", title), 2);
  });
  EXPECT_EQ(server.getComplaints(), std::vector<std::string>());
}

TEST_F(NewDay, ComesAtTheLoginForARoleThatWasAway) {
  enterLate(60);
  enterAgain();
  expectLoginDays(3);
  // Only 60 seconds were left, so one hour carries the server past midnight. The login before it
  // shows that entering again on the same day adds no day.
  server.change([](World& world) { world.timeZone += practice::kHour; });
  enterAgain();
  expectLoginDays(4);
  EXPECT_EQ(buyStamina(), 50u);
}

}  // namespace
