// The login screens of the other editions, which nothing in this one opens.

#include "editions/EditionsTest.h"
#include "module/login/editions/QNCalderSdkLayer.h"
#include "module/login/editions/QNSdkLoginController.h"
#include "module/login/editions/QNTavoSdkLayer.h"
#include "module/login/taiwan/QNPasswordDialogs.h"
#include "tour/Chapter.h"

using namespace engine;

namespace {

// Builds on EditionsTest instead of Chapter, so it brings its own window parameter and its own
// check of the log and server, made before the base tears down.
class EditionsTour : public EditionsTest, public testing::WithParamInterface<Size> {
 protected:
  EditionsTour() : EditionsTest(GetParam(), true) {}
  void TearDown() override {
    checkTroubles(log, server);
    EditionsTest::TearDown();
  }
};

TEST_P(EditionsTour, Channels) {
  getPass(server.getGamePort());
  open(QNSdkLoginController::scene());
  // Called by hand, as no login on this screen leads up to it here.
  screen<QNSdkLoginController>()->initEnterGameLabel();
  run(1);
  tourPicture("plain channel");
  open(QNTavoSdkLayer::scene());
  ASSERT_TRUE(awaitPlayer());
  tourPicture("tavo");
  open(QNCalderSdkLayer::scene());
  // Asks for a login that has to fail, since the picture wants the notice that follows.
  QNCalderSdkLayer::reqLogin("7", "expired");
  ASSERT_TRUE(await([] { return !notice().empty(); }));
  run(0.4);
  tourPicture("calder");
}

TEST_P(EditionsTour, Taiwan) {
  open(Taiwan::scene());
  tourPicture("login");
  tapMenu(Taiwan::kChangeServerMenu);
  tourPicture("servers");
  tapButton(buttonOf(chooser(), QNChooseServer::kStart));
  tapMenu(Taiwan::kToRegisterMenu);
  // The third box is left empty for the picture; the form isn't sent.
  fillIn(taiwan()->getChildByTag(Taiwan::kNewAccountBox), {"ming", "secret", ""});
  tourPicture("register");
  // Leaves the registration form, so that the menu with the quick registration can be tapped
  // again.
  taiwan()->menuCloseCallback();

  tapMenu(Taiwan::kFastRegisterMenu);
  ASSERT_TRUE(await([] { return findFirst<QNMessageBox>(taiwan()) != nullptr; }));
  tourPicture("quick register");
  // Yes in the box opens the dialog for a new password, which is looked up by its tag after a
  // pause.
  tapMenu(QNMessageBox::kYes, findFirst<QNMessageBox>(taiwan()));
  run(0.4);
  const Node* dialog = taiwan()->getChildByTag(Taiwan::kNewPasswordDialog);
  ASSERT_TRUE(dialog);
  // Two equal texts, filled in from the dialog's first box on, so that its Ok is accepted and the
  // player gets in.
  fillIn(findFirst<EditBox>(dialog), {"secret", "secret"});
  tourPicture("new password");
  tapMenu(QNPasswordDialog::kOk, dialog);
  ASSERT_TRUE(awaitPlayer());
  run(3.5);

  // The login screen is still open after the login, and its menu for changing the password can be
  // used.
  tapMenu(Taiwan::kChangePasswordMenu);
  tourPicture("change password");
}

CHAPTER(EditionsTour);

}  // namespace
