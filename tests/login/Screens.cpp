/*
 * Walks from the logo to the loading screen by taps and takes a picture at each stop. Each window
 * size runs the same walk with the same design points, which toWindow converts for the window at
 * hand. The server is stalled or awaited before the pictures that depend on it, so that they show
 * a settled state.
 */
#include "LoginTest.h"
#include "engine/ui/EditBox.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/login/QNNewChooseServer.h"
#include "module/newrole/QNRoleCreate.h"
#include "module/viewer/QNLogoScene.h"

using namespace engine;

namespace {

// Pictures of the whole road, for people to look at, on a phone and on a tablet.
class LoginScreens : public LoginTest, public testing::WithParamInterface<Size> {
 protected:
  LoginScreens() : LoginTest(GetParam(), true) {}
  static void picture(const std::string& name) { LoginTest::picture("login-" + name); }
  // Design points, from the lower left corner of the fitted area.
  void tapAt(float x, float y) {
    run(0.2);
    tap(screen<Node>()->toWindow({x, y}));
  }
};

TEST_P(LoginScreens, AreReachedByTaps) {
  start();
  run(0.5);
  picture("1-logo");
  // Holds the answers back, or the waiting sign could be gone before its picture is taken.
  server.stall();
  ASSERT_TRUE(await([&] { return login() != nullptr; }));
  run(0.4);
  picture("2-waiting");
  server.resume();
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  run(0.5);
  picture("3-login");
  tapAt(640, 440);
  ASSERT_TRUE(login()->getChildByTag(QNLoginController::kChooser));
  tapAt(500, 470);
  run(0.3);
  picture("4-servers");
  tapAt(662, 142);
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  tapLogin();
  ASSERT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
  const auto* name = screen<QNRoleCreate>()->getChild<EditBox>(QNRoleCreate::kNameBox);
  // The name box fills without typing, and the picture should show it filled.
  ASSERT_TRUE(await([&] { return !name->getText().empty(); }));
  run(0.2);
  picture("5-role");
  tapAt(950, 400);
  run(0.3);
  picture("6-role-3");
  tapAt(1100, 60);
  ASSERT_TRUE(await([&] { return screen<QNLoading>() != nullptr; }));
  step(0.15);
  step(0.01);
  picture("7-loading");
}

// The sides are 16:9, 4:3 and 20:9, so the fitted area is tried in a matching, a taller and a
// wider window.
INSTANTIATE_TEST_SUITE_P(Windows, LoginScreens, testing::Values(Size{1280, 720}, Size{1280, 960}, Size{1600, 720}));

}  // namespace
