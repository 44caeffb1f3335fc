/*
 * Plays through the Taiwan edition's login screen: registering, quick registering, changing a
 * password, failing and choosing a server. A login goes to the platform for a token, then for the
 * user id, and with both to the game server, which gives the player's id. The tests hold back,
 * replace or drop an answer along this path, and then look at the screen, the stored secrets and
 * the requests that arrived. The platform numbers its tokens, so the expected lists also show
 * which answer led to which request.
 */
#include "editions/EditionsTest.h"
#include "module/login/QNLoginController.h"
#include "module/login/taiwan/QNPasswordDialogs.h"
#include "module/model/QNSocketController.h"
#include "module/viewer/QNDownload.h"

using namespace engine;
using namespace Quen::Msg;
using Strings = std::vector<std::string>;

namespace {

constexpr const char* kNoReply = "伺服器響應失敗,請聯繫客服!";

class TaiwanLogin : public EditionsTest {
 protected:
  // "ming" exists on the platform but hasn't logged in on this device yet, so the app has nothing
  // stored for him.
  TaiwanLogin() {
    platform.setPassword("ming", "old-secret");
    open(Taiwan::scene());
  }

  // The request as the platform notes it: values unescaped, and the time by its name only. The
  // order is checked too, since the signature depends on it.
  static std::string withAccount(const std::string& operation, const std::string& account,
                                 const std::string& password) {
    return operation + " facId=Devada accountId=" + account + " accountPwd=" + password +
           " userIp=Pell timestamp extraData=000000000000000";
  }
  static std::string info(const std::string& token) {
    return "GetAccountInfo facId=Devada otp=" + token + " userIp=Pell timestamp";
  }
  static std::string change(const std::string& token, const std::string& password) {
    return "ChangePasswordForFac facId=Devada otp=" + token + " newPassword=" + password + " userIp=Pell timestamp";
  }

  static void expectUsable() {
    EXPECT_FALSE(taiwan()->getChildByTag(Taiwan::kWaiting));
    for (const int tag : {Taiwan::kLoginMenu, Taiwan::kFastRegisterMenu}) {
      EXPECT_TRUE(taiwan()->getChild<QNMenu>(tag)->getQNMenuItem()->isEnabled()) << tag;
    }
  }
  // The settings file is read as it lies on disk, so a secret stored there in plain text would be
  // found. Callers pass fragments such as "otp-", which also match longer texts.
  void expectKeptSecret(const Strings& words) {
    const std::string plain = files::read(folder() + "settings.txt").value();
    for (const std::string& word : words) {
      EXPECT_EQ(log.count(word), 0u) << word;
      EXPECT_EQ(plain.find(word), plain.npos) << word;
    }
  }
  // The dialog's own notice.
  void expectRefusal(const Node* dialog, const char* key) {
    // The notice hangs on the dialog itself. It has to be gone before the next refusal, or that
    // check could be met by the old one.
    tapMenu(QNPasswordDialog::kOk, dialog);
    EXPECT_TRUE(shows(dialog->getChildByTag(QNModel::kTipBoxTag), text(key))) << key;
    run(3.5);
  }
};

TEST_F(TaiwanLogin, RegistersAndEnters) {
  // '&', '+', '%', a space and characters beyond ASCII would each change or cut the query if they
  // weren't escaped.
  const std::string password = "a&b+c 密碼%";
  tapMenu(Taiwan::kToRegisterMenu);
  // The third text differs from the second, so the app refuses by itself. The list of requests
  // below has a single "JoinForFac", which shows that nothing was sent for this attempt.
  fillIn(taiwan()->getChildByTag(Taiwan::kNewAccountBox), {"hua", password, "another"});
  tapMenu(Taiwan::kRegisterMenu);
  ASSERT_TRUE(awaitNotice(text("passwordNotEqual")));
  fillIn(taiwan()->getChildByTag(Taiwan::kNewPasswordBox), {password, password});
  tapMenu(Taiwan::kRegisterMenu);
  ASSERT_TRUE(awaitPlayer());
  // Joining gives "otp-1", which isn't used. The login that follows gives "otp-2", and with that
  // the user id is asked for.
  EXPECT_EQ(platform.getRequests(), (Strings{withAccount("JoinForFac", "hua", password),
                                             withAccount("LoginForFac", "hua", password), info("otp-2")}));
  server.change([&](practice::World& world) {
    const TaiWanLoginCheckInfo& record = world.of<practice::Editions>().record;
    EXPECT_EQ(record.machineid(), "win32udid");
    // This number doesn't fit into 32 bits, so it would come out changed if it were narrowed on
    // its way.
    EXPECT_EQ(record.uidid(), "5000000001");
    EXPECT_EQ(record.username(), "hua");
    EXPECT_EQ(record.password(), password);
    EXPECT_NEAR(record.uiloginstime(), clock::seconds(), 5);
  });
  EXPECT_EQ(secrets::get("token"), "otp-2");
  // The password is looked for both as typed and as escaped for the query, because a logged
  // address would show the second form.
  expectKeptSecret({"a&b", "a%26b", "otp-", "hash="});

  open(Taiwan::scene());
  EXPECT_EQ(taiwan()->getChild<EditBox>(Taiwan::kAccountBox)->getText(), "hua");
  EXPECT_EQ(taiwan()->getChild<EditBox>(Taiwan::kPasswordBox)->getText(), password);

  // The purchase names the user id, then the role, the server's address and its port joined by
  // '_'.
  QNGlobal::model()->setRoleId(42);
  Taiwan::purchase();
  EXPECT_EQ(JavaMachine::getProperty("quen.shown"),
            "store 5000000001 42_127.0.0.1_" + std::to_string(server.getGamePort()));
}

TEST_F(TaiwanLogin, QuickRegistersAndTakesAPasswordOfItsOwn) {
  tapMenu(Taiwan::kFastRegisterMenu);
  ASSERT_TRUE(await([] { return findFirst<QNMessageBox>(taiwan()) != nullptr; }));
  EXPECT_TRUE(shows(taiwan(), "guest7\n" + text("login_you_pw") + "made4you"));
  tapMenu(QNMessageBox::kYes, findFirst<QNMessageBox>(taiwan()));
  // The pointer keeps the dialog alive after the screen has removed it, so its parent can still be
  // asked for at the end.
  const Ptr<Node> dialog = taiwan()->getChildByTag(Taiwan::kNewPasswordDialog);
  ASSERT_TRUE(dialog);
  const Node* box = findFirst<EditBox>(dialog.get());
  expectRefusal(dialog.get(), "pleaseEnterPassword");
  fillIn(box, {"123456", "654321"});
  expectRefusal(dialog.get(), "login_two_pass");
  // Five characters, though fifteen bytes in UTF-8. The refusal is the one that "12345" gets when
  // a password is changed.
  fillIn(box, {"一二三四五", "一二三四五"});
  expectRefusal(dialog.get(), "login_pass_litter");
  // The first box keeps no more than "mine1234" of what is typed: the two texts then count as
  // equal, and that is the password sent.
  fillIn(box, {"mine1234 and more", "mine1234"});
  tapMenu(QNPasswordDialog::kOk, dialog.get());
  ASSERT_TRUE(awaitPlayer());
  // The token from joining, "otp-1", pays for the change of password. The login then uses the new
  // password and gets "otp-2".
  EXPECT_EQ(platform.getRequests(),
            (Strings{"GenAccountForFac facId=Devada timestamp", withAccount("JoinForFac", "guest7", "made4you"),
                     change("otp-1", "mine1234"), withAccount("LoginForFac", "guest7", "mine1234"), info("otp-2")}));
  EXPECT_FALSE(dialog->getParent());
  expectKeptSecret({"made4you", "mine1234", "otp-"});
}

TEST_F(TaiwanLogin, QuickRegistersAndEntersAtOnce) {
  tapMenu(Taiwan::kFastRegisterMenu);
  ASSERT_TRUE(await([] { return findFirst<QNMessageBox>(taiwan()) != nullptr; }));
  // Declining a password of one's own goes straight on to the login, and the generated one is
  // stored.
  tapMenu(QNMessageBox::kNo, findFirst<QNMessageBox>(taiwan()));
  ASSERT_TRUE(awaitPlayer());
  EXPECT_EQ(secrets::get("loginPW"), "made4you");
}

TEST_F(TaiwanLogin, ChangesThePasswordOfTheAccountThatIsTyped) {
  tapMenu(Taiwan::kChangePasswordMenu);
  ASSERT_TRUE(awaitNotice("您還未使用該帳號登錄過遊戲,請登錄遊戲后再進行此操作..."));
  // Changing a password needs an earlier login on this device. It is made with another account, so
  // the test can tell the typed account from the stored one.
  platform.setPassword("hua", "her-secret");
  logIn("hua", "her-secret");
  ASSERT_TRUE(awaitPlayer());
  // Otherwise the wait for the player at the end would be over before the change had been made.
  QNGlobal::model()->setPlayerId(0);

  fillIn(taiwan()->getChildByTag(Taiwan::kAccountBox), {"ming", ""});
  tapMenu(Taiwan::kChangePasswordMenu);
  const Ptr<Node> dialog = taiwan()->getChildByTag(Taiwan::kChangeDialog);
  ASSERT_TRUE(dialog);
  const Node* box = dialog->getChildByTag(QNModifyPassword::kOldBox);
  fillIn(box, {"old-secret", "12345", "12345"});
  expectRefusal(dialog.get(), "login_pass_litter");
  // Long enough for the app, so the platform is what refuses the old password. The stored account
  // must still be the one that logged in last.
  fillIn(box, {"wrong", "123456", "123456"});
  tapMenu(QNPasswordDialog::kOk, dialog.get());
  ASSERT_TRUE(awaitNotice(AccountPlatform::kWrongPassword));
  EXPECT_EQ(settings::getText("loginId"), "hua");

  fillIn(box, {"old-secret", "123456", "123456"});
  // A trick serves for one answer. The second tap on OK sends the same texts again and is answered
  // properly.
  platform.misbehave("ChangePasswordForFac", R"({"ReturnMsgNo": 9, "ReturnMsg": "稍後再試"})");
  tapMenu(QNPasswordDialog::kOk, dialog.get());
  ASSERT_TRUE(awaitNotice("稍後再試"));
  tapMenu(QNPasswordDialog::kOk, dialog.get());
  ASSERT_TRUE(awaitPlayer());
  EXPECT_EQ(platform.getPassword("ming"), "123456");
  EXPECT_EQ(platform.getPassword("hua"), "her-secret");
  EXPECT_EQ(secrets::get("loginPW"), "123456");
}

TEST_F(TaiwanLogin, StaysUsableWhateverFails) {
  // The body is copied into the function because it is called later, when the text it was made
  // from is gone.
  const auto platformSays = [this](const char* operation, std::string body) {
    return [this, operation, body] { platform.misbehave(operation, body); };
  };
  // Speaks plain HTTP and fails the test on whatever request reaches it, so the app has to give up
  // before it sends one.
  const WebServer plain(false, [](const std::string&) {
    ADD_FAILURE() << "a password went out in the clear";
    return WebServer::reply("200 OK", "");
  });
  const struct {
    const char* what;
    std::function<void()> prepare;
    std::string notice;
    // Tells whether the typed password has replaced the stored one. That is so in the cases where
    // the platform has accepted the login and a later step fails.
    bool stores = false;
  } cases[] = {
      {"a wrong password", [this] { platform.setPassword("ming", "other"); }, AccountPlatform::kWrongPassword},
      {"an untrusted certificate", [] { http::setCertificateAuthority(""); }, kNoReply},
      {"a host without HTTPS",
       [&] {
         configure({{"accountHost", plain.url("")}});
       },
       kNoReply},
      {"no secret",
       [this] {
         configure({{"accountSecret", ""}});
       },
       kNoReply},
      {"a wrong secret",
       [this] {
         configure({{"accountSecret", "other"}});
       },
       "簽章錯誤"},
      {"a broken reply", platformSays("LoginForFac", R"({"ReturnMsgNo": 1, "otp)"), kNoReply},
      {"no token", platformSays("LoginForFac", R"({"ReturnMsgNo": "1", "otp": null})"), kNoReply},
      {"no user id", platformSays("GetAccountInfo", R"({"ReturnMsgNo": 1})"), kNoReply, true},
      {"an endless user id",
       platformSays("GetAccountInfo", R"({"ReturnMsgNo": 1, "userId": ")" + std::string(1024, '7') + "\"}"),
       text("loginSdkFaild"), true},
      {"no key",
       [this] {
         configure({{"QN_LOGIN_KEY", ""}});
       },
       text("loginSdkFaild"), true},
      {"a wrong key",
       [this] {
         configure({{"QN_LOGIN_KEY", "sixteen byte kez"}});
       },
       "平台登录失败。", true},
      {"an answer without its body",
       [this] { server.answer(CS_MSG_TAIWAN_LOGIN_CHECK, [](auto&, auto&, practice::Reply& reply) { reply.add(); }); },
       text("loginSdkFaild"), true},
  };
  // The screen stays open throughout. Each round first restores the settings, the authority and
  // the password, and then breaks one thing, so a case can't profit or suffer from the one before.
  // The changed files must therefore take effect at the next login.
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    configure();
    http::setCertificateAuthority(platform.getAuthorityFile());
    platform.setPassword("ming", "old-secret");
    // Differs from the typed password, so the check below can tell "kept" from "stored".
    secrets::set("loginPW", "saved");
    each.prepare();
    logIn("ming", "old-secret");
    ASSERT_TRUE(awaitNotice(each.notice));
    expectUsable();
    EXPECT_EQ(QNGlobal::model()->getPlayerId(), 0u);
    EXPECT_EQ(secrets::get("loginPW"), each.stores ? "old-secret" : "saved");
  }
  expectKeptSecret({"old-secret", "otp-"});
}

TEST_F(TaiwanLogin, DoesNotWaitForASilentGameServer) {
  server.ignore(CS_MSG_TAIWAN_LOGIN_CHECK);
  logIn("ming", "old-secret");
  // The eight seconds are counted from the arrival of the request, after the platform's part is
  // over.
  ASSERT_TRUE(await([this] { return server.waitFor(CS_MSG_TAIWAN_LOGIN_CHECK, 1).has_value(); }));
  run(8);
  EXPECT_EQ(notice(), text("noRsp"));
  expectUsable();
}

TEST_F(TaiwanLogin, EntersAlthoughTheGameServerHungUpMeanwhile) {
  // The login gets its token and then waits for the user id. The game server's connection is lost
  // in that gap, and has to be made again once the platform answers.
  std::unique_lock held = platform.holdBackInfo();
  logIn("ming", "old-secret");
  server.push(CS_MSG_PLAYER_LOGOUT, [](SvrMsgBody&) {});
  ASSERT_TRUE(await([] { return !QNGlobal::model()->socketController->isConnected(); }));
  EXPECT_TRUE(taiwan()->getChildByTag(Taiwan::kWaiting)) << "the platform is still asked";
  held.unlock();
  EXPECT_TRUE(awaitPlayer());
}

TEST_F(TaiwanLogin, NeverMixesALateReplyWithAnotherAccount) {
  std::unique_lock held = platform.holdBackInfo();
  logIn("ming", "old-secret");
  // A stored token shows that the first answer is in, so ming's request for the user id is what
  // the gate holds.
  ASSERT_TRUE(await([] { return !secrets::get("token").empty(); }));
  run(8.1);
  ASSERT_TRUE(awaitNotice(text("noRsp")));
  // No account "hua" exists, so the platform refuses. Meanwhile ming's answer is let go and
  // arrives during hua's attempt, where it must not be used.
  logIn("hua", "a guess");
  held.unlock();
  ASSERT_TRUE(awaitNotice(AccountPlatform::kWrongPassword));
  EXPECT_EQ(QNGlobal::model()->platformUserId, "");
  EXPECT_FALSE(server.waitFor(CS_MSG_TAIWAN_LOGIN_CHECK, 1)) << "ming's user id with hua's name";
}

TEST_F(TaiwanLogin, MayBeLeftInTheMiddleOfARequest) {
  // This holds the platform's main mutex, so asking it for its requests before the release would
  // block the test.
  std::unique_lock held = platform.holdBack();
  logIn("ming", "old-secret");
  open(Scene::create());
  held.unlock();
  bool answered = false;
  http::Request later;
  later.url = platform.getAddress();
  // Reading the requests also empties the list. The check at the end therefore sees just what came
  // after the abandoned login.
  ASSERT_TRUE(await([this] { return !platform.getRequests().empty(); }));
  // Gives the abandoned login's answer time to arrive. The address alone isn't an operation, so
  // this request gets a 404 and isn't noted.
  http::send(later, [&answered](const http::Response&) { answered = true; });
  ASSERT_TRUE(await([&] { return answered; }));
  EXPECT_EQ(platform.getRequests(), Strings{});
  EXPECT_EQ(secrets::get("token"), "");
}

// --- the configured servers

TEST_F(TaiwanLogin, ChoosesAServerAndRemembersIt) {
  const QNServerInfo& chosen = *QNServerInfo::ShareServerInfo();
  const auto shown = [] { return textsOf(taiwan()->getChildByTag(Taiwan::kServerMenu)); };
  // With nothing stored, the last server of the list is chosen.
  EXPECT_EQ(shown(), (Strings{"通天塔", "（推荐）"}));
  logIn("ming", "old-secret");
  ASSERT_TRUE(awaitPlayer());

  tapMenu(Taiwan::kChangeServerMenu);
  const auto* table = chooser()->getChild<TableView>(QNChooseServer::kTable);
  // Two servers to a row, the highest number first: row 0 holds 9 and 8, and nine servers leave
  // row 4 with server 1 alone.
  EXPECT_EQ(textsOf(table->getCell(0)), (Strings{"通天塔", "（推荐）", "聽濤崖", "（畅通）"}));
  run(0.2);
  drag(table->toWindow({200, 60}), table->toWindow({200, 250}));
  run(1);
  ASSERT_TRUE(chooser()->isVisible()) << "a drag chooses nothing";
  ASSERT_EQ(textsOf(table->getCell(4)), (Strings{"桃花塢", "（畅通）"}));
  tapButton(findFirst<QNMenuItem>(table->getCell(4)));
  EXPECT_FALSE(chooser()->isVisible());
  EXPECT_EQ(shown(), (Strings{"桃花塢", "（畅通）"}));
  // The first server's entry has no address, just "localhost", so this one was looked up.
  EXPECT_EQ(chosen.getServerIP(), "127.0.0.1") << "found by its name";
  EXPECT_EQ(QNGlobal::model()->getPlayerId(), 0u);
  EXPECT_TRUE(await([] { return !QNGlobal::model()->socketController->isConnected(); })) << "logged out";

  EXPECT_EQ(settings::getText("last_server_index"), "1");
  // The stored number counts from 1. "1" is taken as it is, while "10" and "-3" lie outside the
  // nine servers and give the last one.
  for (const auto& [stored, index] : {std::pair("1", 1), {"10", 9}, {"-3", 9}}) {
    settings::setText("last_server_index", stored);
    open(Taiwan::scene());
    tapMenu(Taiwan::kServerMenu);
    tapButton(buttonOf(chooser(), QNChooseServer::kLastServer));
    EXPECT_FALSE(chooser()->isVisible());
    EXPECT_EQ(chosen.getServerIndex(), index);
  }
}

TEST_F(TaiwanLogin, SharesItsChooserWithThePlainLoginScreen) {
  open(QNLoginController::scene());
  QNLoginController* login = screen<QNLoginController>();
  QNChooseServer* list = QNChooseServer::create();
  list->setStartCallback({login, &QNLoginController::closeChooseServer});
  login->addChild(list, 1, QNLoginController::kChooser);
  // A value other than 0, so the check at the end shows that choosing a server took the player's
  // id away.
  QNGlobal::model()->setPlayerId(7);
  list->chooseServer(2);
  EXPECT_EQ(textsOf(login->getChildByTag(QNLoginController::kServerBox)), Strings{"青雲渡"});
  EXPECT_EQ(QNGlobal::model()->getPlayerId(), 0u);
}

TEST_F(TaiwanLogin, TheBackKeyAsksBeforeItEndsTheGame) {
  back();
  run(0.4);
  EXPECT_TRUE(findFirst<QNMessageBox>(Director::get().getRunningScene()));
  EXPECT_FALSE(Director::get().hasEnded());
}

TEST_F(TaiwanLogin, AsksForAServerWhenTheListIsEmpty) {
  listServers(0);
  // The shared list is dropped so that the empty file is read when the screen opens.
  QNServerInfo::purge();
  open(Taiwan::scene());
  logIn("ming", "old-secret");
  ASSERT_TRUE(awaitNotice(text("connectFailed")));
  tapMenu(Taiwan::kServerMenu);
  tapButton(buttonOf(chooser(), QNChooseServer::kStart));
  EXPECT_TRUE(shows(chooser(), "请选择服务器！！"));
  tapButton(findFirst<QNMenuItem>(chooser()->getChildByTag(QNDownload::kMessageBox)));
  // The tap on its button takes away the message and leaves the list open, which then has to be
  // closed by itself.
  EXPECT_FALSE(shows(chooser(), "请选择服务器！！"));
  tapButton(buttonOf(chooser(), QNChooseServer::kClose));
  EXPECT_FALSE(chooser()->isVisible());
}

TEST_F(TaiwanLogin, LearnsHowFullTheServersAre) {
  // The first two replies change nothing, although server 1 has 500 players for 100 places: one
  // lacks a count and the other isn't closed, and the whole reply is dropped. They come first,
  // while the statuses are still the initial ones. The third is read despite the words around it
  // and the numbers in quotes: 100 of 100 gives 2, 99 gives 0, and the unknown 10010 is just
  // logged.
  const struct {
    const char* body;
    std::vector<int> statuses;  // of the servers 1, 2 and 9
  } cases[] = {
      {R"([{"ServerID": 10001, "OnlineNum": 500}, {"ServerID": 10002}])", {0, 0, 1}},
      {R"([{"ServerID": 10001, "OnlineNum": 500}, 7)", {0, 0, 1}},
      {R"(ok [{"ServerID": 10001, "OnlineNum": 100}, {"ServerID": "10009", "OnlineNum": "99"},
              {"ServerID": 10010, "OnlineNum": 1}] end)",
       {2, 0, 0}},
  };
  unsigned answers = 0;
  for (const auto& each : cases) {
    const WebServer endpoint(false, [&each](const std::string& request) {
      EXPECT_TRUE(request.starts_with("POST /game_info ") && request.ends_with("Operation=GetOnlineNum")) << request;
      return WebServer::reply("200 OK", each.body);
    });
    configure({{"onlineCountHost", endpoint.url("")}});
    chooser()->httpToServer();
    ++answers;
    // The log keeps the earlier lines, so the count has to reach the number of rounds before this
    // round's reply is in.
    ASSERT_TRUE(await([&] { return log.count("response code: 200") == answers; }));
    EXPECT_EQ(
        (std::vector{chooser()->qryServerStatus(1), chooser()->qryServerStatus(2), chooser()->qryServerStatus(9)}),
        each.statuses)
        << each.body;
  }
  EXPECT_EQ(log.count("serverIndex = 10010 Error!"), 1u);

  // Starts at -1 so that the 0 expected below must have been written by the call.
  int port = -1;
  int full = 0;
  EXPECT_EQ(chooser()->getIpAndqryOnlinePort(2, port, full), "127.0.0.1");
  EXPECT_EQ(std::pair(port, full), std::pair(0, 100)) << "the list names no such port";
}

}  // namespace
