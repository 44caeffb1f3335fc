/*
 * Registers new accounts through the input boxes of the login screen and checks what reaches the
 * server. The fixture waits until login is possible, adds the boxes, and then types into them one
 * after another before it presses the button. A good entry must lead on to role creation, while a
 * faulty one must only bring up a complaint and send nothing.
 */
#include "LoginTest.h"
#include "module/newrole/QNRoleCreate.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// This edition doesn't show the form; the test puts its three boxes on the login screen.
class AccountForm : public LoginTest {
 protected:
  void SetUp() override {
    startReady();
    // The tags of the boxes follow one another, so a loop covers them. Each box reports to the
    // login screen, which is what lets Return open the next one.
    for (int tag = QNLoginController::kNewAccountBox; tag <= QNLoginController::kRepeatBox; ++tag) {
      EditBox* box = EditBox::create({200, 40});
      box->setEvents(login());
      login()->addChild(box, 1, tag);
    }
  }

  EditBox* box(int tag) const { return login()->getChild<EditBox>(tag); }

  // Return leads from each box to the next.
  void registerAs(const char* account, const char* password, const char* repeated) {
    box(QNLoginController::kNewAccountBox)->open();
    for (const char* words : {account, password, repeated}) {
      // The box is looked up anew each time, because pressReturn has moved on to another.
      EditBox* opened = EditBox::getOpened();
      ASSERT_TRUE(opened);
      opened->setText(words);
      opened->pressReturn();
    }
    login()->menuRegAndLoginEnter();
  }
};

TEST_F(AccountForm, RegistersAndLogsIn) {
  registerAs("aming", "peach-77", "peach-77");
  ASSERT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
  const PlayerRegRqst registration = server.waitFor(CS_MSG_PLAYER_REG).value().msgbody().playerreg();
  const PlayerLoginCenterRqst entry = server.waitFor(CS_MSG_PLAYER_LOGIN).value().msgbody().playerlogincenter();
  EXPECT_EQ(registration.username() + " " + registration.password(), "aming peach-77");
  EXPECT_EQ(entry.username() + " " + entry.password(), "aming peach-77");
  EXPECT_EQ(settings::getText("loginId"), "aming");
}

TEST_F(AccountForm, KeepsThePassWhileNothingWasSent) {
  registerAs("aming", "peach-77", "peach-78");
  run(6);
  // The complaint has to go away by itself. The second try then works with the same login pass, so
  // the failed one hasn't used it up.
  ASSERT_TRUE(await([&] { return notice().empty(); }));
  registerAs("aming", "peach-77", "peach-77");
  EXPECT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
}

TEST_F(AccountForm, SendsNothingThatIsIncomplete) {
  const struct {
    const char *account, *password, *repeated, *complaint;
  } cases[] = {
      {"", "peach-77", "peach-77", "pleaseInputUserName"},
      {"aming", "peach-77", "", "pleaseEnterPassword"},
      {"aming", "peach-77", "peach-78", "passwordNotEqual"},
  };
  for (const auto& [account, password, repeated, complaint] : cases) {
    SCOPED_TRACE(complaint);
    login()->removeChildByTag(QNModel::kTipBoxTag);
    registerAs(account, password, repeated);
    EXPECT_EQ(notice(), text(complaint));
  }
  // After two passwords that differ, the first one is cleared as well.
  EXPECT_EQ(box(QNLoginController::kNewPasswordBox)->getText(), "");
  // Proving that nothing was sent takes a wait; 100 milliseconds are given for a late request.
  EXPECT_FALSE(server.waitFor(CS_MSG_PLAYER_REG, 100));
}

}  // namespace
