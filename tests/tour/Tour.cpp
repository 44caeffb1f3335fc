// A walk through every screen that exists, as a player would take it, with a picture of each. The pictures go to the
// folder named by QUEN_TOUR (`./play --tour FOLDER`), or beside the test programs.

#include <cstdlib>

#include "QNMainScene.h"
#include "module/common/QNLoading.h"
#include "module/login/QNCenterSvrData.h"
#include "module/login/QNLoginController.h"
#include "module/newrole/QNRoleCreate.h"
#include "support/GameTest.h"

using namespace engine;

namespace {

class Tour : public GameTest {
 protected:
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

  // A point of the running screen as it is drawn: 1280 x 720, from the lower left.
  void tapAt(float x, float y) {
    run(0.2);
    tap(screen<Node>()->toWindow({x, y}));
    run(0.5);
  }

 private:
  int count_ = 0;
};

TEST_F(Tour, ThroughEveryScreen) {
  start();
  run(0.5);
  picture("logo");
  ASSERT_TRUE(await([&] { return screen<QNLoginController>() != nullptr; }));
  ASSERT_TRUE(await([&] { return QNGlobal::model()->getCenterSvrData()->isReady(); }));
  run(0.5);
  picture("login");
  tapAt(640, 440);
  picture("servers");
  tapAt(662, 142);
  tapAt(640, 80);
  ASSERT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
  run(0.5);
  picture("new role");
  tapAt(1100, 60);
  ASSERT_TRUE(await([&] { return screen<QNLoading>() != nullptr; }));
  step(0.1);
  picture("loading");
  ASSERT_TRUE(await([&] { return screen<QNMainScene>() != nullptr; }));
  run(1.5);
  picture("town");
}

}  // namespace
