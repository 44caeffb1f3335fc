#include "QNGlobal.h"
#include "engine/scene/Scene.h"
#include "engine/services/Audio.h"
#include "engine/services/Files.h"
#include "main/QNApplication.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

class ApplicationTest : public EngineTest {
 protected:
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
  EXPECT_EQ(files::getSearchPaths(), (std::vector<std::string>{"patches/", QUEN_PACK, "../../Resources"}));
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

}  // namespace
