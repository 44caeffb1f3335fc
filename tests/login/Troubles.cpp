/*
 * Tests what the player sees when the center server, the game server or the channel's own login
 * fails, and that the login button leads on afterwards. Most tests cause one trouble, check the
 * notice, the button and whether the pass is kept, then repair the cause and call expectAWayOn. A
 * pass that the game server hasn't turned down is worth keeping, since a new one may cost another
 * queue. Waits for the center server end within 10.5 seconds, those for the game server within
 * 20.5.
 */
#include "LoginTest.h"
#include "module/jni/MorRowSdkManager.h"
#include "module/model/QNSocketController.h"
#include "module/newrole/QNRoleCreate.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class LoginTroubles : public LoginTest {
 protected:
  // The way on: the login button brings the player to the game server after all, at the second tap at the latest.
  void expectAWayOn() {
    ASSERT_TRUE(await([&] { return notice().empty(); })) << "the notice doesn't go";
    // Without a valid pass the first tap only fetches one, and the second logs in. With a pass one
    // tap is enough.
    if (!canLogIn()) {
      tapLogin();
      ASSERT_TRUE(await([&] { return canLogIn(); }));
    }
    tapLogin();
    EXPECT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
  }

  bool awaitNotice(const char* key) {
    return await([&] { return notice() == text(key); });
  }
};

TEST_F(LoginTroubles, CenterServerIsDown) {
  setCenterPort(1);
  startAtLogin();
  EXPECT_TRUE(login()->getChildByTag(QNLoginController::kWaiting));
  // The first attempt, made by the screen itself, ends with another notice than the one after a
  // tap.
  EXPECT_TRUE(awaitNotice("noRsp"));
  ASSERT_TRUE(await([&] { return notice().empty(); }));
  tapLogin();
  EXPECT_TRUE(awaitNotice("connectFailed"));
  setCenterPort(server.getCenterPort());
  expectAWayOn();
}

TEST_F(LoginTroubles, CenterServerStalls) {
  server.stall();
  startAtLogin();
  // Together with the 1.5 seconds below this brackets the limit: still waiting at 9, given up at
  // 10.5.
  run(9);
  EXPECT_TRUE(login()->getChildByTag(QNLoginController::kWaiting));
  run(1.5);
  EXPECT_EQ(notice(), text("centersevertimeout"));
  EXPECT_FALSE(login()->getChildByTag(QNLoginController::kWaiting));
  server.resume();
  expectAWayOn();
}

TEST_F(LoginTroubles, CenterServerHangsUp) {
  server.answer(CS_MSG_CENTER_WAIT, [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.hangUp(); });
  startAtLogin();
  // Makes sure that the server has hung up on a real queue request before the time runs out, not
  // on an earlier message.
  ASSERT_TRUE(await([&] { return server.waitFor(CS_MSG_CENTER_WAIT, 1).has_value(); }));
  run(10.5);
  EXPECT_EQ(notice(), text("centersevertimeout"));
  // Replaces the handler that hangs up, or each further try would end in the same way.
  server.answer(CS_MSG_CENTER_WAIT, [](const CltMsg&, practice::World& world, practice::Reply& reply) {
    reply.add(CS_MSG_PASS_ID).mutable_pass()->set_passid(world.center.passId);
  });
  expectAWayOn();
}

TEST_F(LoginTroubles, GameServerRefusesThePass) {
  startReady();
  server.change([](practice::World& world) { world.center.passId = 5; });  // the one given out is no longer valid
  tapLogin();
  EXPECT_TRUE(awaitNotice("loginSdkFaild"));
  EXPECT_FALSE(canLogIn());
  expectAWayOn();
}

// Runs several endings of a login one after another on the same login screen. After each the
// button must work again, and the pass must be kept just where keepsPass says so. Each round
// leaves a state from which the next one can get ready.
TEST_F(LoginTroubles, TheButtonWorksHoweverALoginEnds) {
  using practice::Reply;
  const auto refuseCheck = [](Reply& reply) { reply.add().mutable_mrwloginrsp()->set_result(1); };
  const struct {
    const char* way;
    std::function<void(Reply&)> answer;
    // What must happen after the request has reached the server, such as time running out. Empty
    // where the answer alone ends the login.
    std::function<void()> then{};
    bool keepsPass = false;
  } cases[] = {
      {"refused by the common message", [](Reply& reply) { reply.refuse(5); }},
      {"logged out", [](Reply& reply) { reply.add(CS_MSG_PLAYER_LOGOUT); }},
      {"an answer without a body", [](Reply& reply) { reply.add(); }},
      {"refused and hung up",
       [&](Reply& reply) {
         refuseCheck(reply);
         reply.hangUp();
       }},
      {"hung up", [](Reply& reply) { reply.hangUp(); }, [this] { run(20.5); }, true},
      {"told of something else, with the same pass",
       [](Reply& reply) { reply.add(CS_MSG_SERVER_TIME).set_servertime(5); },
       [this] {
         // The message must have come in before the time runs, or this case would be the same as a
         // silent server.
         ASSERT_TRUE(await([] { return QNGlobal::model()->socketController->getBytesRead() > 0; }));
         run(20.5);
       }},
      {"another server chosen meanwhile", [](Reply&) {},
       [this] { login()->changeServer(QNGlobal::model()->getCenterSvrData()->getSevInfoById(1)->message()); }},
  };
  startAtLogin();
  // One pointer serves all rounds, because no case leaves the login screen.
  const auto* item = dynamic_cast<MenuItem*>(button(QNLoginController::kLoginButton));
  for (const auto& [way, answer, then, keepsPass] : cases) {
    SCOPED_TRACE(way);
    ASSERT_TRUE(await([&] { return canLogIn(); }));
    server.answer(CS_MSG_MRW_LOGIN_VERIFY,
                  [call = answer](const CltMsg&, practice::World&, Reply& reply) { call(reply); });
    tapLogin();
    ASSERT_TRUE(await([&] { return server.waitFor(CS_MSG_MRW_LOGIN_VERIFY, 1).has_value(); }));
    if (then) then();
    ASSERT_TRUE(await([&] { return item->isEnabled(); }, 5));
    EXPECT_EQ(canLogIn(), keepsPass);
    run(4);  // the notice goes
    // Fetches a new pass for the next round. With a kept pass this tap would start a login before
    // the next answer is set.
    if (!keepsPass) tapLogin();
  }
}

TEST_F(LoginTroubles, GameServerIsDown) {
  server.change([](practice::World& world) {
    // Nothing listens on port 1, so the connection fails, though the list and the pass arrive as
    // usual.
    for (SvrDesc& each : *world.center.servers.mutable_svrs()) each.set_svrport(1);
  });
  startReady();
  tapLogin();
  EXPECT_TRUE(awaitNotice("connectFailed"));
  EXPECT_TRUE(dynamic_cast<MenuItem*>(button(QNLoginController::kLoginButton))->isEnabled());
}

TEST_F(LoginTroubles, GameServerComesBackAtAnotherAddress) {
  const auto moveTo = [this](uint32_t port) {
    server.change([port](practice::World& world) {
      for (SvrDesc& each : *world.center.servers.mutable_svrs()) each.set_svrport(port);
    });
  };
  // The client gets a list with port 1, and the real port is entered only after that. Its copy is
  // therefore out of date until it asks again.
  moveTo(1);
  startReady();
  moveTo(server.getGamePort());
  for (const int center : {int{server.getCenterPort()}, 1}) {  // then also in a tunnel, where nothing can be reached
    setCenterPort(center);
    tapLogin();
    EXPECT_TRUE(awaitNotice("connectFailed"));
    EXPECT_TRUE(canLogIn()) << "a place in the queue is dear";
    ASSERT_TRUE(await([&] { return notice().empty(); }));
  }
  setCenterPort(server.getCenterPort());
  tapLogin();
  EXPECT_TRUE(awaitNotice("connectFailed"));
  expectAWayOn();
}

TEST_F(LoginTroubles, GameServerIsSilent) {
  server.ignore(CS_MSG_MRW_LOGIN_VERIFY);
  startReady();
  tapLogin();
  ASSERT_TRUE(await([&] { return server.waitFor(CS_MSG_MRW_LOGIN_VERIFY, 1).has_value(); }));
  const auto* item = dynamic_cast<MenuItem*>(button(QNLoginController::kLoginButton));
  EXPECT_FALSE(item->isEnabled());
  EXPECT_TRUE(QNGlobal::model()->sdkLoginRunning);
  // While the server is silent the button stays locked. This is just past the limit of the wait,
  // which must release both the button and sdkLoginRunning.
  run(20.5);
  EXPECT_EQ(notice(), text("noRsp"));
  EXPECT_TRUE(item->isEnabled());
  EXPECT_FALSE(QNGlobal::model()->sdkLoginRunning);

  // Plays a late report of the channel. It starts a login of its own, which locks the button again
  // and needs its own time limit.
  MorRowSdkManager::loginToServer("10001", "", "", "practice");  // the channel's own login took so long
  EXPECT_FALSE(item->isEnabled());
  run(20.5);
  EXPECT_TRUE(item->isEnabled());
}

TEST_F(LoginTroubles, GameServerHangsUpDuringTheChannelsOwnLogin) {
  // The lambda below reads this by reference, so it may be called only after startReady, when the
  // pointer is set.
  QNCenterSvrData* center = nullptr;
  // Changes the port in the client's own server data, then hands it a pass message as if from the
  // center server. The pass id is the one it already has, so only the address is new.
  const auto setGamePort = [&](int port) {
    center->getSevInfoById(center->getChosenId())->message().set_svrport(port);
    CCSvrMsg pass;
    pass.message().mutable_msghead()->set_msgid(CS_MSG_PASS_ID);
    pass.message().mutable_msgbody()->mutable_pass()->set_passid(center->getPassId());
    center->processRsp(&pass);
  };
  // What the channel reports is heard in the next frame at the earliest.
  const auto tapAndHangUp = [this] {
    tapLogin();
    server.hangUp();
    while (QNGlobal::model()->socketController->isConnected()) std::this_thread::yield();
  };
  startReady();
  center = QNGlobal::model()->getCenterSvrData();
  tapAndHangUp();
  // The new connection must fail and end the login at once, not after the long wait.
  setGamePort(1);
  EXPECT_TRUE(await([&] { return notice() == text("connectFailed"); }, 5));
  EXPECT_TRUE(dynamic_cast<MenuItem*>(button(QNLoginController::kLoginButton))->isEnabled());
  EXPECT_FALSE(QNGlobal::model()->sdkLoginRunning);

  setGamePort(server.getGamePort());
  ASSERT_TRUE(await([&] { return notice().empty(); }));
  // This time the new connection succeeds, and the same tap carries the login through to role
  // creation.
  tapAndHangUp();
  EXPECT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }, 5));
}

TEST_F(LoginTroubles, TheChannelsOwnLoginMayTakeLong) {
  const auto hangUpAndRun = [this](double seconds) {
    server.hangUp();
    run(seconds);
    ASSERT_TRUE(await([&] { return notice().empty(); }));
  };
  // The channel doesn't report by itself now, so the test decides when its report comes by calling
  // loginToServer.
  JavaMachine::setProperty("quen.login", "wait");
  startReady();
  // The second round shows that an unfinished channel login blocks neither the button nor the
  // pass.
  for (int twice = 0; twice < 2; ++twice) {
    tapLogin();
    hangUpAndRun(21);
    EXPECT_TRUE(canLogIn()) << "a place in the queue is dear, and the server hasn't seen the pass";
  }
  const QNCenterSvrData& center = *QNGlobal::model()->getCenterSvrData();
  login()->changeServer(center.getSevInfoById(1)->message());
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  hangUpAndRun(1);
  // This report belongs to a tap made before the server was changed. It must not send a login
  // request for the new choice.
  MorRowSdkManager::loginToServer("10001", "", "", "practice");
  EXPECT_FALSE(server.waitFor(CS_MSG_MRW_LOGIN_VERIFY, 100)) << "the player has begun anew";

  tapLogin();
  hangUpAndRun(21);
  // Keeps the login that the report starts unanswered, so that the tap and the repeated choice
  // below fall into its middle.
  server.stall();
  MorRowSdkManager::loginToServer("10001", "", "", "practice");
  run(4);
  tapLogin();
  login()->changeServer(center.getSevInfoById(center.getChosenId())->message());  // by looking at the list
  server.resume();
  EXPECT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }, 5)) << "neither must begin anew";
}

TEST_F(LoginTroubles, ThePlayerGivesUpTheChannelsLogin) {
  JavaMachine::setProperty("quen.login", "fail");
  startReady();
  tapLogin();
  const auto* item = dynamic_cast<MenuItem*>(button(QNLoginController::kLoginButton));
  EXPECT_FALSE(item->isEnabled());
  EXPECT_TRUE(await([&] { return item->isEnabled(); }));
  // Longer than the wait for the game server, so a timer left over from the failed login would
  // show its notice here.
  run(21);
  EXPECT_EQ(notice(), "") << "nobody waits for the server any more";
  JavaMachine::setProperty("quen.login", "");
  expectAWayOn();
}

TEST_F(LoginTroubles, DamagedFilesAreToldInsteadOfConnecting) {
  // The file must lie there before the start.
  std::filesystem::create_directories(folder() + "xml");
  std::ofstream(folder() + "xml/errorList.pbd") << "rubbish";
  startAtLogin();
  // A copy of the list, which keeps the box alive and the iterator valid while frames run.
  const auto children = login()->getChildren();
  const auto found =
      std::ranges::find_if(children, [](const Ptr<Node>& child) { return dynamic_cast<QNMessageBox*>(child.get()); });
  ASSERT_NE(found, children.end());
  run(5);
  // Five seconds are enough for a request to show up, if the screen still connected behind the
  // message.
  EXPECT_TRUE(server.getRequests().empty());
  tapButton(dynamic_cast<QNMessageBox*>(found->get())->getOkQNItem()->getQNMenuItem());
  EXPECT_TRUE(Director::get().hasEnded());
}

}  // namespace
