/*
 * Runs the update scene inside the whole game against a PracticeHost and checks what the player
 * sees and where the taps lead. The fixture writes the host's address into the game's
 * configuration and fills the host before a test starts the game. Tests then change the host or
 * the Java properties, go to the scene with startAtUpdate, and wait for a message box or the login
 * screen. Each test runs once per window size.
 */
#include "Archives.h"
#include "PracticeHost.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/login/QNLoginController.h"
#include "module/viewer/QNDownload.h"
#include "support/GameTest.h"

using namespace engine;

namespace {

// The update scene in the whole game, with a real host and the app's Java side.
class UpdateScreens : public GameTest, public testing::WithParamInterface<Size> {
 protected:
  UpdateScreens() : GameTest(GetParam()) {
    std::ofstream(folder() + "xml/staticXml/dataConfig.xml")
        << "<plist><dict><key>updateHost</key><string>" << host.getAddress() << "</string></dict></plist>";
    host.put("client/version.txt", "1");
    host.put("resources/version.txt", "0010002");
    // The full archive is one version behind the newest. A first start therefore needs both: the
    // full archive brings 0010001 and all.txt, then the patch brings 0010002.
    host.put("resources/resource_all.zip", makeArchive({{"version.txt", "0010001"}, {"all.txt", "all"}}));
    host.putPatch("0010002", makeArchive({{"version.txt", "0010002"}}));
  }
  ~UpdateScreens() override {
    // The properties are set back for the next test. quit() also belongs here, because host is a
    // member and is destroyed only after this body, so the game ends while its host still exists.
    for (const char* name : {"quen.network", "quen.space"}) JavaMachine::setProperty(name, "");
    quit();
  }

  QNDownload* scene() const { return screen<QNDownload>(); }
  Node* box() const { return scene() ? scene()->getChildByTag(QNDownload::kMessageBox) : nullptr; }
  void tapBox() {
    run(0.2);
    for (const Ptr<Node>& child : box()->getChildren()) {
      if (const auto* menu = dynamic_cast<const QNMenu*>(child.get())) return tap(menu->getQNMenuItem());
    }
    FAIL() << "the box has no button";
  }
  std::string status() const {
    return scene()->getChildByTag(QNDownload::kBar)->getChild<Label>(QNDownload::kStatus)->getText();
  }
  void picture(const std::string& name) {
    run(0.3);
    GameTest::picture("update-" + name);
  }
  void startAtUpdate() {
    start();
    run(2.6);
    ASSERT_TRUE(scene());
  }

  PracticeHost host;
};

TEST_P(UpdateScreens, LeadToTheLogin) {
  startAtUpdate();
  picture("1-checking");
  EXPECT_EQ(status(), "正在进行资源检测....");
  ASSERT_TRUE(await([&] { return screen<QNLoginController>() != nullptr; }));
  EXPECT_EQ(files::read("version.txt"), "0010002");
  EXPECT_EQ(files::read("all.txt"), "all");
}

// The host is silent, so the scene stays, and shows what a test tells it.
TEST_P(UpdateScreens, ShowHowFarItIs) {
  host.setTricks([](const std::string&, const std::string&) { return PracticeHost::Trick{true, ""}; });
  startAtUpdate();
  scene()->onBackUP();
  run(2);
  picture("2-copying");
  EXPECT_EQ(scene()->getChild<QNProgressBar>(QNDownload::kBar)->getCurrentProgress(), 2);
  scene()->onBackUPOver();
  scene()->onDowning(QNAssetsManager::DownType::Patch);
  scene()->onProgress(425, 1000);
  picture("3-downloading");
  scene()->onUncompress();
  picture("4-unpacking");
  scene()->onError(QNAssetsManager::kNoEnoughStorage);
  picture("5-full");
}

TEST_P(UpdateScreens, OfferASecondTryAndTheLogin) {
  host.put("resources/resource_all.zip", "no archive");
  startAtUpdate();
  ASSERT_TRUE(await([&] { return box() != nullptr; }));
  picture("6-broken");
  tapBox();
  EXPECT_FALSE(box());
  // The first tap starts another attempt, which fails on the same broken archive and brings the
  // box back. Only the second tap leads on to the login.
  ASSERT_TRUE(await([&] { return box() != nullptr; })) << "it was tried again";
  tapBox();
  ASSERT_TRUE(await([&] { return screen<QNLoginController>() != nullptr; }, 2));
}

TEST_P(UpdateScreens, EndWithoutANetworkOrRoom) {
  for (const char* trouble : {"quen.network", "quen.space"}) {
    JavaMachine::setProperty(trouble, "-1");
    startAtUpdate();
    ASSERT_TRUE(await([&] { return box() != nullptr; })) << trouble;
    // Skipping five characters drops "quen.", so the pictures end in "network" and "space".
    picture(std::string("7-no-") + (trouble + 5));
    tapBox();
    EXPECT_TRUE(Director::get().hasEnded());
    JavaMachine::setProperty(trouble, "");
    quit();
  }
}

// Whoever calls the installer off, or has to allow it first, comes back here.
TEST_P(UpdateScreens, OpenTheInstallerAgain) {
  host.put("client/version.txt", "2");
  host.put("client/brambletAndroid.apk", "package");
  // "package" has seven bytes, so the list holds a single block.
  host.putList("client/md5List.xml", "package", 7);
  startAtUpdate();
  ASSERT_TRUE(await([&] { return box() != nullptr; }));
  picture("8-installer");
  for (int i = 0; i < 3; ++i) {
    EXPECT_TRUE(JavaMachine::getProperty("quen.shown").starts_with("installer for /")) << i;
    // Emptied before the tap, so that the next round can only pass if the tap opened the installer
    // again.
    JavaMachine::setProperty("quen.shown", "");
    ASSERT_TRUE(box());
    tapBox();
  }
}

INSTANTIATE_TEST_SUITE_P(Windows, UpdateScreens, testing::Values(Size{1280, 720}, Size{1280, 960}));

}  // namespace
