/*
 * Runs the loading screen and checks its bar, its tips and the change of scene behind it. The bar
 * follows the game's clock while a worker prepares the next scene, so the test waits for both.
 */
#include <set>

#include "LoginTest.h"
#include "QNMainScene.h"
#include "engine/base/Clock.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/common/widgets/QNProgressBar.h"

using namespace engine;

namespace {

class LoadingScreen : public LoginTest {
 protected:
  static int shown() { return screen<QNLoading>()->getChild<QNProgressBar>(QNLoading::kBarTag)->getCurrentProgress(); }
};

TEST_F(LoadingScreen, LeavesTheGameForTheLoginInItsOwnTime) {
  startReady();
  QNModel* model = QNGlobal::model();
  ASSERT_TRUE(model->initSelectedRole());
  QNLoading* loading = QNLoading::create(QNLoading::kToLogin);
  loading->switchSceneWithLoading();
  loading->autoRunProcess(1);
  // The bar takes one second and moves in tens: 0.55 seconds show 50, and 0.95 seconds in all show
  // 90.
  run(0.55);
  EXPECT_FALSE(model->roleDataReady) << "the role's managers are gone";
  EXPECT_EQ(shown(), 50);
  run(0.4);
  EXPECT_EQ(shown(), 90);
  EXPECT_TRUE(await([&] { return canLogIn(); })) << "the worker may take a moment longer than the bar";
}

TEST_F(LoadingScreen, EveryTipComesUp) {
  startAtLogin();
  std::set<std::string> tips;
  for (int i = 0; i < 100; ++i) {
    // The choice of a tip depends on the time, so the clock moves on before each new screen. A
    // hundred screens are plenty for six tips.
    clock::advance(1000);
    for (const Ptr<Node>& child : QNLoading::create(QNLoading::kToMap)->getChildren()) {
      if (const auto* label = dynamic_cast<Label*>(child.get())) tips.insert(label->getText());
    }
  }
  EXPECT_EQ(tips.size(), 6u);
  EXPECT_FALSE(tips.contains(""));
}

}  // namespace
