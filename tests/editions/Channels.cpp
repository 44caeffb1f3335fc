/*
 * Tests the Calder, Tavo and MorRow logins against the practice game server and a practice Java
 * machine. The fixture hands the model a game server first, so the tests begin after the center
 * server's part. Java properties carry control both ways: "quen.login" decides how a login ends,
 * and "quen.shown" tells what the Java side was last asked to show. From there the tests follow
 * the login message to the server and the notice or player that comes back.
 */
#include "editions/EditionsTest.h"
#include "module/jni/MorRowSdk.h"
#include "module/jni/MorRowSdkManager.h"
#include "module/jni/QNChannelBridges.h"
#include "module/login/editions/QNCalderSdkLayer.h"
#include "module/login/editions/QNSdkLoginController.h"
#include "module/login/editions/QNTavoSdkLayer.h"
#include "module/model/QNSocketController.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class Channels : public EditionsTest {
 protected:
  Channels() { getPass(server.getGamePort()); }

  std::optional<CltMsg> awaitRequest(int msgId) {
    std::optional<CltMsg> request;
    // The server is asked again and again while the game goes on. If the message doesn't come, the
    // result is empty, and a caller's value() then throws and fails the test.
    await([&] { return (request = server.waitFor(msgId, 1)).has_value(); });
    return request;
  }
  QNSocketController& socket() const { return *QNGlobal::model()->socketController; }
};

TEST_F(Channels, CalderFailsAndPasses) {
  open(QNCalderSdkLayer::scene());
  ASSERT_TRUE(socket().connect(false));
  JavaMachine::setProperty("quen.login", "fail");
  QNCalderSdkController::showCalderLoginView();
  ASSERT_TRUE(awaitNotice(text("loginSdkFaild")));
  JavaMachine::setProperty("quen.login", "");
  QNCalderSdkController::showCalderLoginView();
  EXPECT_TRUE(awaitPlayer());
  // Longer than the 15 seconds or so after which a login without a reply is given up, so a timer
  // left running after the success would show its notice here.
  run(16);
  EXPECT_EQ(notice(), "");
  EXPECT_EQ(log.count("-calder"), 0u) << "the session";
}

TEST_F(Channels, TavoFailsAndPasses) {
  JavaMachine::setProperty("quen.login", "fail");
  open(QNTavoSdkLayer::scene());
  EXPECT_EQ(JavaMachine::getProperty("quen.shown"), "login Varnoke");
  // This failure is seen in the log and not as a notice, unlike Calder's.
  ASSERT_TRUE(await([this] { return log.count("cann't get the playID") == 1; }));
  EXPECT_EQ(QNGlobal::model()->getPlayerId(), 0u);

  JavaMachine::setProperty("quen.login", "");
  open(QNTavoSdkLayer::scene());
  ASSERT_TRUE(awaitPlayer());
  run(16);
  EXPECT_EQ(notice(), "");
  screen<QNTavoSdkLayer>()->reqCheckNotify();
  EXPECT_EQ(awaitRequest(CS_MSG_TAVO_LOGIN_CHECK_NOTIFY).value().msghead().uin(), 10001u);
  EXPECT_EQ(server.getRequests().size(), 3u) << "each screen asks once";
  EXPECT_EQ(log.count("-tavo"), 0u) << "the session";
}

TEST_F(Channels, NeitherWaitsForASilentServer) {
  server.ignore(CS_MSG_TAVO_LOGIN_CHECK);
  server.ignore(CS_MSG_CALDER_LOGIN_CHECK);
  open(QNTavoSdkLayer::scene());
  // The two runs enclose the limit: nothing is shown after 14.5 seconds, and the notice is there
  // after 15.5.
  run(14.5);
  EXPECT_EQ(notice(), "");
  run(1);
  EXPECT_EQ(notice(), text("noRsp"));

  open(QNCalderSdkLayer::scene());
  // Called as the Java side would call it, with a user and a session, so the wait for the server
  // begins here.
  QNCalderSdkLayer::reqLogin("7", "practice-");
  run(15.5);
  EXPECT_EQ(notice(), text("noRsp"));
  run(3);
  tapButton(findFirst<QNMenuItem>(screen<Node>()));
  EXPECT_TRUE(Director::get().hasEnded());
}

TEST_F(Channels, TellOfAGameServerThatIsDown) {
  // Nothing is expected to listen on port 1, so connecting fails. The same tap is made again once
  // the model has the real port, and then it connects.
  getPass(1);
  open(QNSdkLoginController::scene());
  EXPECT_FALSE(QNTavoSdkLayer::create());
  EXPECT_TRUE(awaitNotice(text("connectFailed")));
  screen<QNSdkLoginController>()->initEnterGameLabel();
  tap(Vec2{640, 300});
  EXPECT_TRUE(awaitNotice(text("connectFailed")));
  getPass(server.getGamePort());
  tap(Vec2{640, 300});
  EXPECT_TRUE(socket().isConnected());
}

TEST_F(Channels, ReachTheirJavaSideOrOnlyLog) {
  // The property keeps the last call's text, so it is compared after each call, before the next
  // one replaces it.
  const std::pair<std::function<void()>, const char*> calls[] = {
      {MorRowSdkManager::LoginOut, "morrow logout"},
      {QNCalderSdkController::showCalderFloatView, "calder float"},
      {QNCalderSdkController::loginCalderOut, "calder logout"},
      {QNCalderSdkController::showSettingsView, "network settings"},
      {[] { QNCalderSdkController::showCharPage("a", "b"); }, "charge a b"},
      {[] { QNTavoSdkController::showCharPage("c", "d"); }, "charge c d"},
      {QNTavoSdkController::showUserSettingsPage, "user settings"},
      {QNTavoSdkController::showFloatView, "float"},
      {QNTavoSdkController::hideFloatView, "no float"},
  };
  for (const auto& [call, shown] : calls) {
    call();
    EXPECT_EQ(JavaMachine::getProperty("quen.shown"), shown);
  }
  EXPECT_EQ(QNTavoSdkController::getGmaeID(), "practice");

  ASSERT_TRUE(socket().connect(false));
  MorRowSdk::create()->menuCallBack();
  EXPECT_EQ(awaitRequest(CS_MSG_MRW_LOGIN_VERIFY).value().msgbody().mrwloginrqst().token(), "practice-7");

  // The machine is fetched before it is taken away, and put back before the log is checked.
  // Without it, calls return and leave a line in the log, and getOpenID gives a fixed text.
  JavaVM* machine = nullptr;
  JavaMachine::env()->GetJavaVM(&machine);
  java::setVirtualMachine(nullptr);
  QNTavoSdkController::showFloatView();
  EXPECT_EQ(QNTavoSdkController::getOpenID(), "win32openID");
  Taiwan::purchase();
  java::setVirtualMachine(machine);
  EXPECT_EQ(log.count("jni: not find this function"), 2u);
  EXPECT_EQ(log.count("not find purchase()"), 1u);
}

}  // namespace
