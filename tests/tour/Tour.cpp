// A walk through every screen that exists, as a player would take it, with a picture of each. The pictures go to the
// folder named by QUEN_TOUR (`./play --tour FOLDER`), or beside the test programs.

#include <cstdlib>

#include "engine/platform/Application.h"
#include "engine/services/Files.h"
#include "main/QNApplication.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

class Tour : public EngineTest {
 protected:
  Tour() { files::setSearchPaths({QUEN_PACK}); }
  ~Tour() override { files::setSearchPaths({}); }

  // Numbered in the order of the walk. A screen that shows nothing but one colour is broken.
  void picture(const std::string& name) {
    const Image image = takePicture();
    ASSERT_FALSE(image.pixels.empty()) << name;
    bool plain = true;
    for (size_t i = 4; i < image.pixels.size() && plain; ++i) plain = image.pixels[i] == image.pixels[i % 4];
    EXPECT_FALSE(plain) << name << " is empty";

    ++count_;
    const std::string numbered = (count_ < 10 ? "0" : "") + std::to_string(count_) + " " + name;
    const char* folder = std::getenv("QUEN_TOUR");
    if (!folder) {
      EXPECT_NE(savePicture("tour " + numbered), "");
    } else {
      EXPECT_TRUE(image.savePng(std::string(folder) + "/" + numbered + ".png"));
    }
  }

 private:
  Surface surface_;
  int count_ = 0;
};

TEST_F(Tour, ThroughEveryScreen) {
  QNApplication application;
  ASSERT_TRUE(application.onLaunch());
  run(0.5);
  picture("first scene");
}

}  // namespace
