/*
 * Plays the ways out of the game against a scripted server. The fixture connects the model and
 * routes the QNMSG_ERROR notification to it; the tests then push server messages, cut the line or
 * tap buttons. Pushed errors take effect while await() takes messages and steps frames, and the
 * outcome is read from the boxes in the main scene and from whether the director has ended.
 */
#include <chrono>
#include <thread>

#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/model/QNSocketController.h"
#include "practice/server/Script.h"
#include "support/PanelTest.h"
#include "support/ServerList.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// How the game is left: by a lost connection, by the player, to another role.
class Leaving : public PanelTest {
 protected:
  Leaving() {
    write("xml/staticXml/serverList.xml", serverList(server_.getCenterPort()));
    files::setSearchPaths(files::getSearchPaths());  // forgets the pack's list
    notifications::observe("QNMSG_ERROR", Callback<Ref*>(model, &QNModel::notifyNetIsOffLine));
    model->setPlayerId(77);
    model->setMainScene(mainScene);
    EXPECT_TRUE(model->socketController->connect(true));
  }

  // Checks the condition before the clock and gives up after 60 seconds. Each round takes the
  // common server message, whose handling raises the box, and steps a frame, so the game goes on
  // while the test waits.
  template <class Condition>
  bool await(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      model->pbController->recevieList({CS_MSG_COMM_SVR_MSG});
      step();
    }
    return true;
  }

  QNMessageBox* box(int tag) const { return mainScene->getChild<QNMessageBox>(tag); }
  // Counts by type rather than by tag, so a second box under the same tag would show up.
  long countBoxes() const {
    return std::ranges::count_if(mainScene->getChildren(),
                                 [](const auto& child) { return dynamic_cast<QNMessageBox*>(child.get()); });
  }
  void tapButton(int boxTag, int tag) {
    run(0.5);  // it pops in
    auto* menu = box(boxTag)->getChild<QNMenu>(tag);
    ASSERT_TRUE(menu);
    tap(menu->getQNMenuItem());
  }

  practice::Script server_;
};

TEST_F(Leaving, TheLostConnectionIsToldOnce) {
  const auto tellLost = [](SvrMsgBody& body) { body.mutable_commmsg()->set_result(3); };
  for (int i = 0; i < 3; ++i) server_.push(CS_MSG_COMM_SVR_MSG, tellLost);
  ASSERT_TRUE(await([&] { return box(QNModel::kOffLineBoxTag); }));
  // Three more reasons for a box follow while the first is open: another error, the hang-up and a
  // request that fails.
  server_.push(CS_MSG_COMM_SVR_MSG, tellLost);
  server_.hangUp();
  ASSERT_TRUE(await([&] { return !model->socketController->isConnected(); }));
  model->reqRoleLogout();  // can't be sent
  EXPECT_EQ(countBoxes(), 1);
  EXPECT_EQ(box(QNModel::kOffLineBoxTag)->getChild<Label>(QNMessageBox::kText)->getText(),
            model->getString("disconnected"));

  EXPECT_FALSE(Director::get().hasEnded());
  tapButton(QNModel::kOffLineBoxTag, QNMessageBox::kOk);
  EXPECT_TRUE(Director::get().hasEnded());
  run(1);
  EXPECT_EQ(countBoxes(), 0);
}

TEST_F(Leaving, ThePlayerIsAskedFirst) {
  // Each call toggles the box: open, closed, then open again for the tap on yes.
  model->exitGameMenu();
  ASSERT_TRUE(box(QNModel::kExitBoxTag));
  model->exitGameMenu();
  EXPECT_FALSE(box(QNModel::kExitBoxTag));
  model->exitGameMenu();
  tapButton(QNModel::kExitBoxTag, QNMessageBox::kYes);
  EXPECT_TRUE(Director::get().hasEnded());
  const auto logout = server_.waitFor(CS_MSG_PLAYER_LOGOUT);
  ASSERT_TRUE(logout);
  EXPECT_EQ(logout->msghead().uin(), 77u);
}

}  // namespace
