/*
 * Tests the choice of a server: the name on the login screen, the queue that is joined and the
 * server finally entered must agree. A choice is made in three steps, open, a tap on an entry and
 * confirm, and only confirm makes it count. Queue requests tell whether a new pass was asked for,
 * and the saved server_id tells where the player ended up.
 */
#include "LoginTest.h"
#include "module/login/QNNewChooseServer.h"
#include "module/newrole/QNRoleCreate.h"
#include "support/game/Looking.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class ServerList : public LoginTest {
 protected:
  QNNewChooseServer* chooser() const { return login()->getChild<QNNewChooseServer>(QNLoginController::kChooser); }
  TableView* table() const { return chooser()->getChild<TableView>(QNNewChooseServer::kTableTag); }
  // Entries lie two to a row, so index 3 is row 1, column 1. With three servers that place has a
  // hidden menu, which counts as no entry, just like a missing row.
  Node* entry(int index) const {
    const TableCell* row = table()->getCell(index / 2);
    const auto* menu = row ? row->getChild<QNMenu>(index % 2) : nullptr;
    return menu && menu->isVisible() ? menu->getQNMenuItem() : nullptr;
  }
  void open() {
    tapButton(button(QNLoginController::kServerBox));
    ASSERT_TRUE(chooser());
  }
  void confirm() {
    tapButton(Vec2{662, 142});
    ASSERT_FALSE(chooser());
  }
  // Takes the next queue request and returns its server id, or 0 if none comes within a second.
  uint32_t nextQueue() {
    const auto request = server.waitFor(CS_MSG_CENTER_WAIT, 1000);
    return request ? request->msgbody().centerwaitrqst().svrid() : 0;
  }
};

TEST_F(ServerList, ThePlayerEntersTheServerThatIsShown) {
  startReady();
  EXPECT_EQ(nextQueue(), 2u) << "the recommended one";
  open();
  EXPECT_FALSE(button(QNLoginController::kLoginButton)->isShown());
  EXPECT_EQ(table()->getCells().size(), 2u);
  EXPECT_TRUE(entry(2));
  EXPECT_FALSE(entry(3)) << "there are three servers";
  tapButton(entry(2));
  // A short drag that begins on an entry is meant for the list and must not select what lies under
  // the finger. It is tried on an unselected entry and on the selected one, whose place is looked
  // up again after the first drag.
  for (const int scrolledBy : {0, 2}) {
    const Vec2 finger = middleOf(entry(scrolledBy));
    drag(finger, finger + Vec2{0, 20});
    EXPECT_TRUE(dynamic_cast<MenuItem*>(entry(2))->isSelected()) << scrolledBy;
  }
  // With the answers held back, the waiting sign is certain to be there for the check after
  // confirm.
  server.stall();
  confirm();
  EXPECT_EQ(shownServer(), "听雪楼");
  EXPECT_TRUE(login()->getChildByTag(QNLoginController::kWaiting));
  server.resume();
  EXPECT_EQ(nextQueue(), 3u);
  ASSERT_TRUE(await([&] { return canLogIn(); }));

  // Whoever only looks at the list stays with their choice.
  open();
  EXPECT_EQ(textOf(chooser(), QNNewChooseServer::kNameWidget), "听雪楼");
  confirm();
  EXPECT_EQ(shownServer(), "听雪楼");
  EXPECT_TRUE(canLogIn());

  // The same again needs no new queue, another one does, also the one that was first.
  open();
  tapButton(entry(2));
  confirm();
  EXPECT_TRUE(canLogIn());
  open();
  tapButton(entry(1));
  confirm();
  EXPECT_EQ(shownServer(), "青云渡");
  // Entry 1 is server 2, the one recommended at first. Its earlier pass doesn't count any more
  // after the change to server 3, so a second request must come.
  EXPECT_EQ(nextQueue(), 2u);
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  tapLogin();
  ASSERT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
  EXPECT_EQ(settings::getInt("server_id"), 2);
}

TEST_F(ServerList, TheSameServerCanBeChosenAnew) {
  startReady();
  const auto chooseLast = [this] {
    ASSERT_TRUE(await([&] { return notice().empty(); }));
    open();
    tapButton(entry(2));
    confirm();
  };
  // Twenty seconds outlast the client's patience, so the first choice ends in the notice and
  // without a pass.
  server.change([](practice::World& world) { world.center.queueMilliseconds = 20'000; });
  chooseLast();
  run(10.5);
  EXPECT_EQ(notice(), text("centersevertimeout"));
  server.change([](practice::World& world) { world.center.queueMilliseconds = 0; });
  chooseLast();
  ASSERT_TRUE(await([&] { return canLogIn(); }));

  server.change([](practice::World& world) { world.center.passId = 5; });  // the one given out is no longer valid
  tapLogin();
  ASSERT_TRUE(await([&] { return notice() == text("loginSdkFaild"); }));
  chooseLast();
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  tapLogin();
  ASSERT_TRUE(await([&] { return screen<QNRoleCreate>() != nullptr; }));
  EXPECT_EQ(settings::getInt("server_id"), 3);
}

// The pass for the server shown before must not lead there.
TEST_F(ServerList, AnUnreachableQueueKeepsNoOldPass) {
  startReady();
  open();
  tapButton(entry(2));
  // Set between the tap and confirm, because the client turns to the center server only when the
  // choice is confirmed. The notice is there at once, without frames in between.
  setCenterPort(1);
  confirm();
  EXPECT_EQ(notice(), text("connectFailed"));
  EXPECT_EQ(shownServer(), "听雪楼");
  EXPECT_FALSE(canLogIn());
  ASSERT_TRUE(await([&] { return notice().empty(); }));
  open();
  EXPECT_EQ(textOf(chooser(), QNNewChooseServer::kNameWidget), "听雪楼");
  confirm();
  EXPECT_EQ(shownServer(), "听雪楼") << "whoever only looks at the list stays with their choice";
  setCenterPort(server.getCenterPort());
  ASSERT_TRUE(await([&] { return notice().empty(); }));
  // Without a pass this tap doesn't log in: it fetches the list and a new pass, for the server
  // that is still chosen.
  tapLogin();
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  EXPECT_EQ(shownServer(), "听雪楼") << "the list is new, but not the choice";
}

TEST_F(ServerList, EmptyListClosesAgain) {
  server.change([](practice::World& world) { world.center.servers.clear_svrs(); });
  startAtLogin();
  // With no server to queue for, no pass can come, so the wait runs out and its notice must go
  // before the chooser is opened.
  run(10.5);
  ASSERT_TRUE(await([&] { return notice().empty(); }));
  open();
  confirm();
  EXPECT_EQ(shownServer(), "");
  EXPECT_TRUE(button(QNLoginController::kLoginButton)->isShown());
}

}  // namespace
