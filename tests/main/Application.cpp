/*
 * Tests the application's life from launch through background and foreground to the end of run.
 * Search paths, the certificate file and the audio are global and outlast a test, so each test
 * sets the paths it needs before onLaunch, and the fixture puts paths and audio back.
 */
#include "engine/platform/Application.h"

#include <filesystem>
#include <fstream>

#include "QNGlobal.h"
#include "engine/scene/Scene.h"
#include "engine/services/Audio.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "main/QNApplication.h"
#include "support/EngineTest.h"
#include "support/MidLoad.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

class ApplicationTest : public EngineTest {
 protected:
  // Runs before application_ is destroyed, as a destructor's body comes before the members.
  ~ApplicationTest() override {
    audio::shutdown();
    files::setSearchPaths({});
  }
  QNApplication application_;
};

TEST_F(ApplicationTest, LaunchShowsTheFirstSceneAndAddsASearchPath) {
  files::setSearchPaths({"patches/", QUEN_PACK});
  ASSERT_TRUE(application_.onLaunch());
  step();
  EXPECT_NE(Director::get().getRunningScene(), nullptr);
  // The new path goes to the end, so files in the earlier folders still win.
  EXPECT_EQ(files::getSearchPaths(), (std::vector<std::string>{"patches/", QUEN_PACK, "../../Resources"}));
}

TEST_F(ApplicationTest, TrustsTheAuthoritiesAmongItsResources) {
  const std::string folder = testing::TempDir() + "quen-authorities/";
  std::filesystem::create_directories(folder);
  std::ofstream(folder + "cacert.pem") << "some";
  // A value that launch must leave alone when no search path holds a cacert.pem, and replace when
  // one does.
  http::setCertificateAuthority("other.pem");
  files::setSearchPaths({QUEN_PACK});
  ASSERT_TRUE(application_.onLaunch());
  EXPECT_EQ(http::getCertificateAuthority(), "other.pem");  // it has none
  files::setSearchPaths({folder, QUEN_PACK});
  ASSERT_TRUE(application_.onLaunch());
  EXPECT_EQ(http::getCertificateAuthority(), folder + "cacert.pem");
  // The setting is global and would otherwise name a file that is deleted in the next line.
  http::setCertificateAuthority("");
  std::filesystem::remove_all(folder);
}

TEST_F(ApplicationTest, RestsInTheBackground) {
  files::setSearchPaths({QUEN_PACK});
  ASSERT_TRUE(application_.onLaunch());
  audio::playMusic("soundAndriod/music/qnMusic.mp3", true);
  ASSERT_TRUE(audio::isMusicPlaying());
  application_.onBackground();
  EXPECT_FALSE(Director::get().isAnimating());
  EXPECT_FALSE(audio::isMusicPlaying());
  application_.onForeground();
  EXPECT_TRUE(Director::get().isAnimating());
  EXPECT_TRUE(audio::isMusicPlaying());
}

// What it leaves behind is reported when the program ends.
TEST_F(ApplicationTest, EndsWhileTablesLoad) {
  files::setWritablePath(testing::TempDir());
  files::setSearchPaths({QUEN_PACK});
  window::setOptions({{1280, 720}, true, "Quen"});
  // Both calls are handed over before run, which returns only when the program has ended.
  Director::get().callOnMainThread(keepLibrariesLoaded);
  Director::get().callOnMainThread(MidLoad::begin);
  {
    // The inner block destroys the application before the checks, so the model must be gone by
    // then.
    QNApplication application;
    EXPECT_EQ(application.run(), 0);
  }
  EXPECT_FALSE(QNGlobal::model());
  // Without a step the end would not have fallen into the loading, and the test would prove
  // nothing.
  EXPECT_GT(MidLoad::steps, 0);
}

}  // namespace
