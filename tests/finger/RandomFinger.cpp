// A finger without a plan plays the game, as several roles and against several servers. Nothing may crash or leak, and
// from wherever it stops, taps lead back to the town.
//
// A longer run also tells what it has reached:  QUEN_SEEDS=20 QUEN_MOVES=3000 build/check/tests/finger_test
// QUEN_FIRST_SEED begins elsewhere than at 1; QUEN_LOG=1 shows every target that is touched.

#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <map>
#include <memory>

#include "finger/Finger.h"
#include "finger/Habits.h"
#include "finger/Liar.h"
#include "module/model/QNSocketController.h"
#include "practice/server/Feature.h"
#include "practice/server/handlers/Gifts.h"
#include "practice/server/handlers/Guilds.h"
#include "practice/server/handlers/Tasks.h"
#include "support/game/Books.h"
#include "support/game/Seeds.h"

using namespace Quen::Msg;
using practice::Reply;
using practice::World;

namespace {

constexpr int kLatest = 10'000;    // milliseconds, of a rough server's answer
constexpr double kUntilTold = 90;  // seconds: what the game asks by itself, it then asks for the fourth time

// What all seeds together have reached, told at the end of a longer run.
class Reach : public testing::Environment {
 public:
  static inline std::set<std::string> panels, troubles;
  static inline std::set<int> requests;

  void TearDown() override {
    if (!std::getenv("QUEN_SEEDS")) return;
    std::set<std::string> unsent;
    for (const auto& [id, handler] : practice::gameServer()) {
      if (!requests.contains(id)) unsent.insert(MSG_ID_Name(id));
    }
    for (const std::string& line : troubles) std::cout << "trouble: " << line << "\n";
    std::cout << requests.size() << " kinds of requests sent\n";
    tell("panels opened", panels);
    tell("more that the server would answer", unsent);
  }

 private:
  static void tell(const char* what, const std::set<std::string>& names) {
    std::cout << names.size() << " " << what << ":";
    for (const std::string& name : names) std::cout << " " << name;
    std::cout << "\n";
  }
};
[[maybe_unused]] const auto* const reach = testing::AddGlobalTestEnvironment(new Reach);

class RandomFinger : public Finger, public testing::WithParamInterface<int> {
 protected:
  RandomFinger() : Finger(seed()) {}
  static unsigned seed() { return static_cast<unsigned>(GetParam()); }

  // --- who plays

  void enterAsSomebody() {
    switch (seed() % 5) {
      case 0:
        return enterNew();
      case 1:
        return enterAdvanced(asChiefWithGoods);
      case 2:
        return enterNew([this](World& world) { inMidStory(world, 3 + roll(26)); });
      case 3:
        return enterAdvanced();
      default:
        return enterAdvanced(asPoor);
    }
  }

  static void asChiefWithGoods(World& world) {
    Reply nobody;
    practice::appoint(world, nobody, *practice::findGuild(world, "听雨楼"), world.roles.playing, GUILD_POSITION_CHIEF);
    fillBag(world,
            {{10121, 1}, {617002, 1}, {2001, 7}, {2101, 400}, {3111, 9}, {4221, 1}, {5112, 5}, {5121, 9}, {622001, 8}});
    world.things().depot = world.things().bag;
    for (auto& [slot, piece] : world.things().worn[world.roles.playing]) piece.set_improvelevel(6);  // opens sockets
    world.role().set_wash(20000);
    --world.ofRole<practice::GiftBook>().loginAwardsTaken;
  }

  // The guides of the coming features are still before it.
  static void inMidStory(World& world, size_t tasksDone) {
    world.ofRole<practice::TaskBook>().storyDone = tasksDone;
    world.role().set_level(20);
  }

  static void asPoor(World& world) {
    world.role().set_gold(30);
    world.role().set_copper(3000);
    world.role().set_tili(10);
  }

  // --- against whom

  // Of twenty requests it refuses one, answers two late and passes over one, if it forgets any.
  void roughenServer(bool forgets) {
    const auto dice = std::make_shared<std::minstd_rand>(seed());
    for (const auto& [id, handler] : practice::gameServer()) {
      if (id == CS_MSG_ROLE_LOGIN || id == CS_MSG_ROLE_LOGOUT) continue;
      server.answer(id, [dice, forgets, usual = handler](const CltMsg& request, World& world, Reply& reply) {
        const auto luck = (*dice)() % 20;
        if (luck == 0) return reply.refuse(0x9001);
        if (luck == 1 && forgets) return;
        if (luck > 3) return usual(request, world, reply);
        reply.after(static_cast<int>((*dice)() % kLatest),
                    [=](World& then, Reply& late) { usual(request, then, late); });
      });
    }
  }

  // Every fourth message, but for those that could end the session.
  void makeServerLie() {
    server.tamper([liar = std::make_shared<Liar>(seed()), dice = std::minstd_rand(seed())](SvrMsg& message) mutable {
      const int id = message.msghead().msgid();
      if (id != CS_MSG_COMM_SVR_MSG && id != CS_MSG_ROLE_LOGIN && dice() % 4 == 0) liar->distort(message);
    });
  }

  // The ids of all that the server can say without ending the session, from one id to another.
  static std::vector<int> messageIds(int first, int last) {
    std::vector<int> ids;
    for (int id = first; id <= last; ++id) {
      const bool endsSession = id == CS_MSG_ROLE_REMOVE || id == CS_MSG_ROLE_LOGOUT || id == CS_MSG_PLAYER_LOGOUT;
      if (MSG_ID_IsValid(id) && !endsSession) ids.push_back(id);
    }
    return ids;
  }

  void hear(int id, const SvrMsgBody& nonsense) {
    receive(id, [&](SvrMsgBody& body) { body = nonsense; });
  }

  // Ids go by hundreds: those beside the last request's are what the open panel listens to.
  void hearOfTheOpenPanel(const SvrMsgBody& nonsense) {
    const int hundred = sentIds().back() / 100 * 100;
    const std::vector<int> ids = messageIds(hundred, hundred + 99);
    hear(ids[roll(ids.size())], roll(5) ? nonsense : SvrMsgBody());
  }

  // --- the game

  void play(const std::function<void()>& betweenMoves = [] {}) {
    for (int moves = setting("QUEN_MOVES", 150); moves > 0; --moves) {
      move();
      betweenMoves();
      ASSERT_TRUE(model->socketController->isConnected());
      ASSERT_FALSE(engine::Director::get().hasEnded());
    }
    server.delay(0);  // a fight would take longer than the search
    EXPECT_TRUE(findBackToTown()) << testing::PrintToString(textsOf(stage()));
    Reach::panels.merge(panelsSeen);
    for (const CltMsg& request : server.getRequests()) Reach::requests.insert(request.msghead().msgid());
  }

  // Plays, and whatever was bought, won or refused: in the town the game shows what the role really has.
  void playByTheBooks(int delay = 0) {
    server.delay(delay);
    beforeLogout = [this, delay] {
      server.delay(0);  // nothing may be on its way
      skip(kUntilTold);
      if (isInTown()) expectTheBooksToAgree(server);
      server.delay(delay);
    };
    play();
    skip(kUntilTold);
    ASSERT_TRUE(findBackToTown());
    expectTheBooksToAgree(server);
  }
};

TEST_P(RandomFinger, WithAGoodServer) {
  enterAsSomebody();
  playByTheBooks();
  EXPECT_EQ(server.getComplaints(), std::vector<std::string>());
  for (const std::string& line : log.getTroubles()) Reach::troubles.insert(line);
}

TEST_P(RandomFinger, WithARoughServer) {
  enterAsSomebody();
  roughenServer(true);
  playByTheBooks();
}

TEST_P(RandomFinger, WithASlowServer) {
  enterAsSomebody();
  playByTheBooks(kLatest);
}

TEST_P(RandomFinger, WithAServerOfOtherHabits) {
  server.retell([habits = std::make_shared<Habits>()](auto& messages) { habits->retell(messages); });
  enterAsSomebody();
  roughenServer(false);
  playByTheBooks();
}

TEST_P(RandomFinger, WithALyingServer) {
  enterAsSomebody();
  makeServerLie();
  play();
}

TEST_P(RandomFinger, WithAServerThatBabbles) {
  enterAsSomebody();
  Liar liar(seed());
  SvrMsgBody nonsense = liar.invent();
  for (const int id : messageIds(MSG_ID_MIN, MSG_ID_MAX)) hear(id, nonsense);
  rest();
  play([&] {
    if (roll(20) == 0) nonsense = liar.invent();
    if (roll(3) == 0) hearOfTheOpenPanel(nonsense);
  });
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomFinger, seeds(2), testing::PrintToStringParamName());

}  // namespace
