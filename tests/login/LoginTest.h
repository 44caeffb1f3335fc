/*
 * Gives the login tests a common base: it starts the game, waits for the login screen and finds
 * its buttons and texts by tag. After startAtLogin the game may still be waiting for the center
 * server, while startReady goes on until a login is possible. The helpers look their nodes up at
 * each call, so they hold no pointer across a change of screen.
 */
#pragma once

#include <string>

#include "module/common/buttons/QNMenu.h"
#include "module/login/QNCenterSvrData.h"
#include "module/login/QNLoginController.h"
#include "support/GameTest.h"

// Starts at the login screen, by taps alone from there.
class LoginTest : public GameTest {
 protected:
  explicit LoginTest(engine::Size window = {1280, 720}, bool drawn = false) : GameTest(window, drawn) {}

  QNLoginController* login() const { return screen<QNLoginController>(); }
  engine::Node* button(int tag) const {
    const auto* menu = login() ? login()->getChild<QNMenu>(tag) : nullptr;
    return menu ? menu->getQNMenuItem() : nullptr;
  }
  // Ready data alone isn't enough: the waiting sign must be gone too. False as well when another
  // screen is shown.
  bool canLogIn() const {
    return login() && !login()->getChildByTag(QNLoginController::kWaiting) &&
           QNGlobal::model()->getCenterSvrData()->isReady();
  }
  std::string shownServer() const {
    const engine::Node* box = button(QNLoginController::kServerBox);
    return box ? box->getChild<engine::Label>(QNLoginController::kServerName)->getText() : "";
  }
  static std::string text(const char* key) { return QNGlobal::model()->getString(key); }

  void startAtLogin() {
    start();
    ASSERT_TRUE(await([&] { return login() != nullptr; }));
  }
  void startReady() {
    startAtLogin();
    ASSERT_TRUE(await([&] { return canLogIn(); }));
  }
  // Two taps in a row on buttons need the time that a finger takes.
  template <class Target>
  void tapButton(Target target) {
    run(0.2);
    tap(target);
  }
  void tapLogin() { tapButton(button(QNLoginController::kLoginButton)); }
};
