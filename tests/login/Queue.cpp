/*
 * Tests the queue in front of a full server: waiting to the end, changing to another server,
 * losing the line, being refused. The server's clock moves only with the frames that a test runs,
 * so the sums of seconds in each test decide which queue is over. The ids in the queue requests
 * show how often the client joined.
 */
#include "LoginTest.h"
#include "engine/base/Clock.h"
#include "module/login/QNNewChooseServer.h"
#include "module/model/QNSocketController.h"
#include "module/newrole/QNRoleCreate.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// A full server, which lets people in one by one. It lives on the test's clock: minutes pass at once.
class LongQueue : public LoginTest {
 protected:
  void SetUp() override {
    server.holdClock(clock::milliseconds());
    setQueue(40);
  }

  // The server's clock moves first, then the frame waits until the client has read as many bytes
  // as pass returned. Otherwise an answer could come a frame late, and the seconds counted in the
  // tests would waver. A lost connection ends the wait, since the bytes may never come.
  void beforeFrame(int64_t milliseconds) override {
    const uint64_t bytes = server.pass(milliseconds);
    const QNModel* model = QNGlobal::model();
    while (model && model->socketController->isConnected() && model->socketController->getBytesRead() < bytes) {
      std::this_thread::yield();
    }
  }

  void setQueue(int seconds) {
    server.change([seconds](practice::World& world) { world.center.queueMilliseconds = seconds * 1000; });
  }
  // The servers whose queues were joined since the last call.
  std::vector<uint32_t> joined() {
    std::vector<uint32_t> servers;
    while (const auto request = server.waitFor(CS_MSG_CENTER_WAIT, 0)) {
      servers.push_back(request->msgbody().centerwaitrqst().svrid());
    }
    return servers;
  }
  void choose(int index) {
    tapButton(button(QNLoginController::kServerBox));
    auto* chooser = login()->getChild<QNNewChooseServer>(QNLoginController::kChooser);
    ASSERT_TRUE(chooser);
    // Two servers share a row: index 2 is row 1, column 0, which is the server with id 3.
    const TableCell* row = chooser->getChild<TableView>(QNNewChooseServer::kTableTag)->getCell(index / 2);
    tapButton(row->getChild<QNMenu>(index % 2)->getQNMenuItem());
    tapButton(Vec2{662, 142});
  }
  bool isWaiting() const { return login()->getChildByTag(QNLoginController::kWaiting) != nullptr; }
  void waitInVain() {
    // The waiting sign gives up before this, long before the queue's 40 seconds are over. The
    // place in the queue stays.
    run(10.5);
    EXPECT_EQ(notice(), text("centersevertimeout"));
    EXPECT_FALSE(isWaiting());
    run(4);  // the notice goes
  }
};

TEST_F(LongQueue, WhoeverWaitsGetsIn) {
  startAtLogin();
  waitInVain();
  ASSERT_TRUE(server.waitFor(CS_MSG_SVR_LIST_RQST, 0));
  tapLogin();
  EXPECT_TRUE(isWaiting());
  waitInVain();
  EXPECT_TRUE(server.waitFor(CS_MSG_SVR_LIST_RQST, 0)) << "each tap asks";
  // Twice 14.5 seconds in waitInVain, 0.2 for the tap and these 12 make 41.2, just past the
  // queue's 40.
  run(12);
  ASSERT_TRUE(canLogIn()) << "also without a tap";
  EXPECT_EQ(joined(), std::vector<uint32_t>{2}) << "once";
  tapLogin();
  EXPECT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
}

TEST_F(LongQueue, MayBeLeftForAnother) {
  startAtLogin();
  waitInVain();
  // Index 1 is server 2, whose queue is joined already, so only the next choice adds a request.
  choose(1);
  choose(2);
  waitInVain();
  choose(2);
  EXPECT_EQ(joined(), (std::vector<uint32_t>{2, 3})) << "the same again keeps the place";
  // About 51 seconds after the start: the queue for server 2 ended at 40, but the one for server 3
  // began near 16 and lasts until about 56.
  run(20);
  EXPECT_FALSE(canLogIn()) << "the first queue is over in any case";
  run(10);
  EXPECT_TRUE(canLogIn());
  EXPECT_EQ(shownServer(), "听雪楼");
}

TEST_F(LongQueue, IsJoinedAnewWhenTheLineWasLost) {
  startAtLogin();
  waitInVain();
  choose(2);
  waitInVain();
  EXPECT_EQ(joined(), (std::vector<uint32_t>{2, 3}));
  server.hangUp();
  run(1);
  tapLogin();
  run(1);
  EXPECT_EQ(shownServer(), "听雪楼") << "a new list doesn't change the player's mind";
  EXPECT_EQ(joined().back(), 3u);
  run(41);
  EXPECT_TRUE(canLogIn());
}

TEST_F(LongQueue, EndsAtOnceWhenItIsRefused) {
  server.answer(CS_MSG_CENTER_WAIT,
                [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x26002); });
  startAtLogin();
  run(1);
  EXPECT_FALSE(isWaiting());
  EXPECT_EQ(notice(), "排队人数太多，请稍后再试。");
  run(12);
  EXPECT_EQ(notice(), "") << "there is no more to say";
  tapLogin();
  run(1);
  EXPECT_EQ(joined().size(), 2u);
}

TEST_F(LongQueue, IsJoinedAlsoWhereEachAnswerTakesSixSeconds) {
  server.delay(6000);
  startAtLogin();
  // Even if the delays add up, 6 seconds for the list, 40 in the queue and 6 for the pass make 52.
  run(60);
  EXPECT_EQ(joined(), std::vector<uint32_t>{2});
  ASSERT_TRUE(canLogIn());

  // Taps once a second without waiting for answers, so many taps fall into a running request. They
  // must neither join a queue again nor create a second role.
  for (int taps = 0; taps < 60 && (login() || screen<QNRoleCreate>()); ++taps) {
    tap(login() ? middleOf(button(QNLoginController::kLoginButton)) : Vec2{1100, 60});
    run(1);
  }
  EXPECT_FALSE(login() || screen<QNRoleCreate>());
  server.change([](practice::World& world) { EXPECT_EQ(world.roles.all.size(), 1u); });
  EXPECT_EQ(joined(), std::vector<uint32_t>()) << "the second tap threw the place away";
}

// A slow server answers each of the player's tries, but only the first leads into the queue.
TEST_F(LongQueue, IsNotJoinedAnewByALateList) {
  // Longer than the 10.5 seconds after which waitInVain expects the notice, so the first list
  // comes when the client has already given up waiting.
  server.delay(12'000);
  startAtLogin();
  waitInVain();
  tapLogin();
  run(80);
  EXPECT_EQ(joined(), std::vector<uint32_t>{2});
  EXPECT_TRUE(canLogIn());
}

}  // namespace
