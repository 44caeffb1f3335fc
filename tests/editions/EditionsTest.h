/*
 * Sets up the app as another edition and gives tests a player's hands and eyes. The constructor
 * writes the settings and the server list into the app's folder, pointing them at the local
 * account platform and the practice game server, and gives both sides the same login key. Tests
 * then open a screen, type and tap through the helpers, and wait for a notice or for the player's
 * id. The files can be written again during a test to change what the app finds.
 */
#pragma once

#include <map>
#include <string>

#include "editions/AccountPlatform.h"
#include "engine/base/Clock.h"
#include "engine/services/Http.h"
#include "module/login/QNCenterSvrData.h"
#include "module/login/QNServerInfo.h"
#include "module/login/editions/QNChooseServer.h"
#include "module/login/taiwan/QNTaiwanSdkController.h"
#include "module/model/CCSvrMsg.h"
#include "practice/server/handlers/Editions.h"
#include "support/GameTest.h"
#include "support/game/LogBook.h"
#include "support/game/Looking.h"

extern "C" JNIEXPORT void JNICALL Java_org_sdk_calder_CalderSdkActivity_reqLogin(JNIEnv*, jobject, jstring, jstring);

// The app of another edition: it has that edition's settings and servers, and begins with its login screen.
class EditionsTest : public GameTest {
 protected:
  using Taiwan = QNTaiwanSdkController;
  static constexpr const char* kLoginKey = "sixteen byte key";
  static constexpr const char* kServers[] = {"桃花塢", "青雲渡", "碧水鎮", "落霞關", "蓬萊島",
                                             "雲夢澤", "昆吾山", "聽濤崖", "通天塔"};

  explicit EditionsTest(engine::Size window = {1280, 720}, bool drawn = false) : GameTest(window, drawn) {
    // The platform is a member and so is already there when its authority and address are needed.
    // Its certificate comes from an authority of its own, which the app must be told of before the
    // first request.
    engine::secrets::reload();
    engine::http::setCertificateAuthority(platform.getAuthorityFile());
    configure();
    listServers(std::size(kServers));
    server.change([](practice::World& world) { world.of<practice::Editions>().loginKey = kLoginKey; });
    engine::clock::set(std::time(nullptr) * int64_t{1000});  // the server's

    // Ties the Java method to the C++ function, so the practice Java side can report a login. The
    // signature text must match the declaration above: two strings in, nothing out.
    JNINativeMethod report{const_cast<char*>("reqLogin"), const_cast<char*>("(Ljava/lang/String;Ljava/lang/String;)V"),
                           reinterpret_cast<void*>(&Java_org_sdk_calder_CalderSdkActivity_reqLogin)};
    JavaMachine::env()->RegisterNatives(JavaMachine::env()->FindClass("org/sdk/calder/CalderSdkActivity"), &report, 1);
  }
  ~EditionsTest() override {
    // This runs before the members are destroyed, so requests are ended while the platform and the
    // log still exist.
    engine::http::shutdown();
    engine::http::setCertificateAuthority("");
    QNServerInfo::purge();
    QNGlobal::deleteModel();
  }

  // --- the app's files
  void configure(std::map<std::string, std::string> settings = {}) {
    // insert leaves keys that are there already, so a test's own values win: {"accountSecret",
    // "other"} replaces the right secret and keeps the other defaults.
    settings.insert({{"version", "1.0.0"},
                     {"accountHost", platform.getAddress()},
                     {"accountSecret", AccountPlatform::kSecret},
                     {"QN_LOGIN_KEY", kLoginKey}});
    // The stream is a temporary, so the file is written and closed when this statement ends, and
    // the app can read it at once.
    std::ofstream(folder() + "xml/staticXml/dataConfig.xml") << "<plist>" << dictionary(settings) << "</plist>";
  }
  // Each is the practice game server.
  void listServers(size_t count) {
    std::ofstream list(folder() + "xml/staticXml/serverList.xml");
    list << "<plist><dict><key>version</key><string>1</string>";
    // Ids begin at 10001, and there are names for nine servers at the most. The first has a host
    // name in place of an address, so that both ways of reaching a server occur.
    for (size_t i = 0; i < count; ++i) {
      list << "<key>" << 10001 + i << "</key>"
           << dictionary({{"name", kServers[i]},
                          {"ip", i == 0 ? "" : "127.0.0.1"},
                          {"url", i == 0 ? "localhost" : ""},
                          {"gamePort", std::to_string(server.getGamePort())},
                          {"fullNum", "100"}});
    }
    list << "</dict></plist>";
  }
  // As if the center server had let the player through.
  void getPass(int port) {
    // Feeds two messages to the code that handles the center server's replies: a list with one
    // server, then the pass. The port isn't checked, so a test can name one where nothing listens.
    QNCenterSvrData& center = *QNGlobal::createModel()->getCenterSvrData();
    CCSvrMsg message;
    message.message().mutable_msghead()->set_msgid(Quen::Msg::CS_MSG_SVR_LIST_RQST);
    Quen::Msg::SvrDesc& only = *message.message().mutable_msgbody()->mutable_svrlistrsp()->add_svrs();
    only.set_svrid(7);
    only.set_svrip("127.0.0.1");
    only.set_svrport(static_cast<uint32_t>(port));
    center.processRsp(&message);
    message.message().mutable_msghead()->set_msgid(Quen::Msg::CS_MSG_PASS_ID);
    message.message().mutable_msgbody()->mutable_pass()->set_passid(1);
    center.processRsp(&message);
  }

  // --- the player
  void open(engine::Scene* scene) {
    engine::Director& director = engine::Director::get();
    // The first scene has none to replace and must be run. The step after it lets callers look at
    // the new screen at once.
    director.getRunningScene() ? director.replaceScene(scene) : director.runScene(scene);
    step();
  }
  static Taiwan* taiwan() { return screen<Taiwan>(); }
  static QNChooseServer* chooser() { return findFirst<QNChooseServer>(screen<engine::Node>()); }
  void tapButton(const engine::Node* node) {
    // A failed ASSERT leaves this helper and not the test, so the caller goes on.
    ASSERT_TRUE(node);
    run(0.35);  // a box has popped in, and the tap before is over
    tap(node);
  }
  void tapMenu(int tag, const engine::Node* parent = nullptr) {
    const auto* menu = (parent ? parent : screen<engine::Node>())->getChild<QNMenu>(tag);
    ASSERT_TRUE(menu) << tag;
    tapButton(menu->getQNMenuItem());
  }
  // Into that box and those that open after it, in place of what they hold.
  void fillIn(const engine::Node* first, std::initializer_list<std::string> lines) {
    tapButton(first);
    for (const std::string& line : lines) {
      // Return closes one box and opens the next, so the open one is looked up anew for each line.
      // An empty line clears its box, and after the last line no box may be open.
      engine::EditBox* box = engine::EditBox::getOpened();
      ASSERT_TRUE(box) << line;
      while (!box->getText().empty()) box->eraseBack();
      type(line);
      box->pressReturn();
    }
    ASSERT_FALSE(engine::EditBox::getOpened());
  }
  void logIn(const std::string& account, const std::string& password) {
    fillIn(taiwan()->getChildByTag(Taiwan::kAccountBox), {account, password});
    tapMenu(Taiwan::kLoginMenu);
  }
  bool awaitPlayer() {
    // An id from an earlier login satisfies this at once, so a test that logs in twice sets the id
    // to 0 in between.
    return await([] { return QNGlobal::model()->getPlayerId() == 10001; });
  }
  // Returns when it has gone again.
  bool awaitNotice(const std::string& words) {
    const bool came = await([&] { return notice() == words; }, 10);
    // Compared once more so that a failure prints the notice that was there instead. The result
    // lets callers stop with ASSERT_TRUE.
    EXPECT_EQ(notice(), words);
    run(3.5);
    return came;
  }
  static std::string text(const char* key) { return QNGlobal::model()->getString(key); }

  LogBook log;
  AccountPlatform platform;

 private:
  static std::string dictionary(const std::map<std::string, std::string>& texts) {
    std::string all = "<dict>";
    // Texts go in unescaped, so they can't hold '<' or '&'.
    for (const auto& [key, value] : texts) all += "<key>" + key + "</key><string>" + value + "</string>";
    return all + "</dict>";
  }
};
