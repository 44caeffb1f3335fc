/*
 * Plays the way from the logo into the town against a practice server: login, role creation, the
 * loading screen and the main scene. The game sends its requests in a chain, each answer leading
 * to the next, and the tests break that chain by ignoring, delaying or pushing messages. What they
 * watch is the screen that is up, the requests the server got and the model both rely on.
 * Conditions are awaited frame by frame, because answers come from another thread.
 */
#include "Hub.h"
#include "LoginTest.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/ui/EditBox.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/common/dialogs/QNWaiting.h"
#include "module/jni/MorRowSdkManager.h"
#include "module/model/QNRoleModel.h"
#include "module/model/QNSocketController.h"
#include "module/newrole/QNRoleCreate.h"
#include "practice/server/Feature.h"
#include "support/game/PlayTest.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class FromTheLogo : public LoginTest {
 protected:
  QNRoleCreate* creation() const { return screen<QNRoleCreate>(); }
  Node* job(int number) const { return creation()->getChildByTag(number); }
  EditBox* nameBox() const { return creation()->getChild<EditBox>(QNRoleCreate::kNameBox); }
};

TEST_F(FromTheLogo, FirstStartMakesARoleSecondStartPlaysIt) {
  startReady();
  EXPECT_EQ(shownServer(), "青云渡") << "the one the list recommends";
  tapLogin();
  ASSERT_TRUE(await([&] { return creation() && !nameBox()->getText().empty(); }));
  EXPECT_EQ(server.waitFor(CS_MSG_ROLE_NAME_GENERATE)->msgbody().rolenamegenerate().sex(), 2);

  const std::string firstName = nameBox()->getText();
  // Another job brings a figure of the other sex, and with it a request for a fitting name. The
  // wait below also compares with the old name, since that one could still be in the box.
  tapButton(job(QNJOB_DEFEND));
  EXPECT_EQ(server.waitFor(CS_MSG_ROLE_NAME_GENERATE)->msgbody().rolenamegenerate().sex(), 1);
  ASSERT_TRUE(await([&] { return !nameBox()->getText().empty() && nameBox()->getText() != firstName; }));
  run(0.2);
  tap(nameBox());
  while (!nameBox()->getText().empty()) nameBox()->eraseBack();
  // Eight characters are typed and seven stay. The limit counts characters and not bytes, of which
  // these seven have 21.
  type("一二三四五六七八");
  EXPECT_EQ(nameBox()->getText(), "一二三四五六七") << "seven characters at most";
  // The first tap on the button only closes the open name box. It takes a second one to create the
  // role.
  tapButton(Vec2{1100, 60});
  EXPECT_FALSE(nameBox()->isOpen());
  EXPECT_FALSE(Quen::isPending(CS_MSG_ROLE_CREATE)) << "the player has not seen this name yet";
  tapButton(Vec2{1100, 60});

  const auto created = server.waitFor(CS_MSG_ROLE_CREATE);
  ASSERT_TRUE(created);
  EXPECT_EQ(created->msgbody().rolecreate().rolename(), "一二三四五六七");
  EXPECT_EQ(created->msgbody().rolecreate().job(), QNJOB_DEFEND);
  EXPECT_EQ(created->msgbody().rolecreate().sex(), 1);
  ASSERT_TRUE(await([&] { return screen<QNLoading>() != nullptr; }));
  ASSERT_TRUE(await([&] { return screen<QNMainScene>() != nullptr; }));
  EXPECT_TRUE(QNGlobal::model()->roleDataReady);
  EXPECT_EQ(QNGlobal::model()->getNextSceneId(), 10);

  // The server keeps its data while the game restarts. That is why the counts below cover both
  // starts: one role created, but two queries and two logins.
  quit();
  startReady();
  tapLogin();
  ASSERT_TRUE(await([&] { return screen<QNMainScene>() != nullptr; }));
  const auto requests = server.getRequests();
  const auto count = [&](int id) {
    return std::ranges::count_if(requests, [id](const CltMsg& request) { return request.msghead().msgid() == id; });
  };
  EXPECT_EQ(count(CS_MSG_ROLE_CREATE), 1);
  EXPECT_EQ(count(CS_MSG_QRY_ROLE), 2);
  EXPECT_EQ(count(CS_MSG_ROLE_LOGIN), 2);
}

// Names come only when the test says so, as on a slow line.
class ARolesName : public PlayTest {
 protected:
  // The server has to ignore name requests before the role screen opens, or its own answer could
  // get in ahead of the proposed ones.
  ARolesName() {
    server.ignore(CS_MSG_ROLE_NAME_GENERATE);
    enterNew();
    Director::get().pushScene(QNRoleCreate::scene());
    step();
  }
  EditBox* box() const { return panel<QNRoleCreate>()->getChild<EditBox>(QNRoleCreate::kNameBox); }
  // Delivers an answer as if the server had sent it and returns what the box then shows.
  std::string propose(const std::string& name) {
    receive(CS_MSG_ROLE_NAME_GENERATE, [&](SvrMsgBody& body) { body.mutable_rolenamegenerate()->set_name(name); });
    return box()->getText();
  }
  void chooseJob(int job) { tapButton(panel<QNRoleCreate>()->getChildByTag(job)); }
  void tapDice() { tapButton(Vec2{795, 45}); }
};

TEST_F(ARolesName, IsReplacedUnlessItWasTypedSinceTheRequest) {
  EXPECT_EQ(propose("陆惊鸿"), "陆惊鸿");
  chooseJob(QNJOB_DEFEND);
  EXPECT_EQ(propose("沈青衣"), "沈青衣");

  tap(box());
  while (!box()->getText().empty()) box()->eraseBack();
  // An open and empty box counts as being edited, so a name that arrives now is dropped.
  EXPECT_EQ(propose("陆惊鸿"), "") << "a name is about to be typed";
  type("剑");
  EXPECT_EQ(propose("陆惊鸿"), "剑");
  type("客");
  // Choosing a job closes the box and asks for a name again. The typed text is older than this
  // request, so the answer may replace it.
  chooseJob(QNJOB_GROUP);
  EXPECT_FALSE(box()->isOpen());
  EXPECT_EQ(propose("陆惊鸿"), "陆惊鸿") << "another figure has another name";

  tapDice();
  EXPECT_EQ(propose("陆惊鸿"), "陆惊鸿");
  // Here the order is turned round: the request goes out first and the typing comes after it, so
  // the late answer must not overwrite the player's text.
  tapDice();
  tap(box());
  type("客");
  box()->close();
  EXPECT_EQ(propose("沈青衣"), "陆惊鸿客") << "typed since";
}

TEST_F(FromTheLogo, ShowsThatItWaitsForTheNewRole) {
  // The role is created, but the query for it stays unanswered, which keeps the game at the login.
  server.ignore(CS_MSG_QRY_ROLE);
  startReady();
  tapLogin();
  ASSERT_TRUE(await([&] { return creation() && !nameBox()->getText().empty(); }));
  tapButton(Vec2{1100, 60});
  ASSERT_TRUE(await([&] { return login() != nullptr; }));
  run(0.1);
  EXPECT_EQ(findAll<QNWaiting>(login()).size(), 1u);
  // The waiting sign has a time limit, so a lost answer doesn't block the screen for good.
  run(15);
  EXPECT_TRUE(findAll<QNWaiting>(login()).empty()) << "the answer may never come";
}

TEST_F(FromTheLogo, TheRoleEntersOnceWhateverFollowsTheAnswer) {
  server.change([](practice::World& world) { practice::addRole(world, "阿明", 1, 1); });
  // The role's login stays unanswered at first, so that the test can send the answer together with
  // a second message.
  server.ignore(CS_MSG_ROLE_LOGIN);
  startReady();
  tapLogin();
  ASSERT_TRUE(await([&] { return server.waitFor(CS_MSG_ROLE_LOGIN, 1).has_value(); }));
  server.ignore(CS_MSG_MRW_LOGIN_VERIFY);
  MorRowSdkManager::loginToServer("10001", "", "", "practice");  // an earlier try has come to an end, too
  const QNSocketController& socket = *hub().socketController;
  const uint64_t before = socket.getBytesRead();
  // Both messages go out in one reply. The login answer starts the change of scene, and the role
  // data right behind it must neither get lost nor start another login.
  server.act([](practice::World& world, practice::Reply& reply) {
    world.roles.playing = world.roles.all.front().roleid();
    RoleLoginRsp& answer = *reply.add(CS_MSG_ROLE_LOGIN).mutable_rolelogin();
    answer.set_reason(0);
    *answer.mutable_position() = world.start();
    *reply.add(CS_MSG_QRY_ROLE).mutable_roleqry() = world.role();
  });
  while (socket.getBytesRead() == before) std::this_thread::yield();
  step();  // finds both
  EXPECT_EQ(hub().pbController->globalRecevieList({CS_MSG_QRY_ROLE}).size(), 1u) << "kept for the town";
  EXPECT_TRUE(await([&] { return screen<QNMainScene>() != nullptr; }));
  EXPECT_FALSE(server.waitFor(CS_MSG_ROLE_LOGIN, 100));
  EXPECT_FALSE(hub().sdkLoginRunning) << "the game would never rest in the background";
}

TEST_F(FromTheLogo, AnImpatientFingerGetsInWithOneRole) {
  // Half a second of delay leaves time for many taps between a request and its answer. The loop
  // gives up after 100 rounds of 0.3 seconds, about half a minute.
  server.delay(500);
  startAtLogin();
  for (int taps = 0; taps < 100 && !screen<QNMainScene>(); ++taps) {
    if (login()) tap(button(QNLoginController::kLoginButton));
    if (creation()) tap(Vec2{1100, 60});
    await([&] { return screen<QNMainScene>() != nullptr; }, 0.3);
  }
  EXPECT_TRUE(screen<QNMainScene>());
  // However often the buttons were hit, a single role may have come of it.
  server.change([](practice::World& world) { EXPECT_EQ(world.roles.all.size(), 1u); });
}

TEST_F(FromTheLogo, BackFromRoleCreationQueuesAnew) {
  startReady();
  tapLogin();
  ASSERT_TRUE(await([&] { return creation() != nullptr; }));
  // Takes the list request of the first login out of the way, so that the same wait below can only
  // be met by a new one.
  ASSERT_TRUE(server.waitFor(CS_MSG_SVR_LIST_RQST));
  tapButton(Vec2{185, 60});
  ASSERT_TRUE(await([&] { return login() != nullptr; }));
  EXPECT_TRUE(login()->getChildByTag(QNLoginController::kWaiting));
  EXPECT_TRUE(server.waitFor(CS_MSG_SVR_LIST_RQST));
  ASSERT_TRUE(await([&] { return canLogIn(); }));
  tapLogin();
  EXPECT_TRUE(await([&] { return creation() != nullptr; }));
}

TEST_F(FromTheLogo, TheCloudsTakeTurnsForEver) {
  startReady();
  const Node* first = login()->getChildByTag(QNLoginController::kFirstCloud);
  const Node* second = login()->getChildByTag(QNLoginController::kSecondCloud);
  // Frames of a whole second bring the clouds through their long way quickly. One cloud leads by
  // 2079 points, and after another minute the other does, so each must have been put back behind
  // its partner.
  for (int i = 0; i < 90; ++i) step(1);
  EXPECT_NEAR(first->getPosition().x - second->getPosition().x, 2079, 35);  // one long frame of drift
  for (int i = 0; i < 60; ++i) step(1);
  EXPECT_NEAR(second->getPosition().x - first->getPosition().x, 2079, 35);
}

TEST_F(FromTheLogo, MayStopItsCloudsAndSkipTheLoadingScreen) {
  startReady();
  const Node* cloud = login()->getChildByTag(QNLoginController::kFirstCloud);
  login()->stopLayerAction();
  const Vec2 place = cloud->getPosition();
  run(1);
  EXPECT_EQ(cloud->getPosition(), place);

  QNModel& model = *QNGlobal::model();
  // Skipping the loading screen also skips the queries, so role data and the next scene have to be
  // set by hand before runToMainScene.
  server.change([&model](practice::World& world) { model.roleModel->setRoleData(world.roles.others.front()); });
  model.setNextSceneId(10);
  login()->runToMainScene();
  run(1);
  EXPECT_TRUE(screen<QNMainScene>());
  EXPECT_TRUE(model.roleDataReady);
}

TEST_F(FromTheLogo, AccountWithSeveralRolesPlaysTheFirst) {
  startReady();
  // With both requests ignored, the test itself decides when each answer comes.
  server.ignore(CS_MSG_QRY_ROLE);
  server.ignore(CS_MSG_ROLE_LOGIN);
  server.push(CS_MSG_PLAYER_LOGIN, [](SvrMsgBody& body) {
    PlayerLoginRsp& login = *body.mutable_playerlogin();
    login.set_username("player");
    login.set_sex(1);
    login.set_mail("");
    login.set_stat(0);
    login.set_statstarttime(0);
    login.set_statendtime(0);
    login.set_avatarid(0);
    login.set_registertime(0);
    login.set_lastlogintime(0);
    for (const uint64_t id : {7, 8, 9}) login.add_roleidlist(id);
    login.set_uin(77);
    // The server's clock is put 100 seconds ahead, and the model must take over that difference.
    // The check allows 30 seconds for the time that has passed since.
    login.set_servertime(kStart / 1000 + 100);
  });
  for (const uint64_t id : {7, 8, 9}) {
    std::optional<CltMsg> request;
    // The server is asked for one millisecond at a time, so that the game keeps running frames
    // between the tries.
    ASSERT_TRUE(await([&] { return (request = server.waitFor(CS_MSG_QRY_ROLE, 1)).has_value(); }));
    EXPECT_EQ(request->msgbody().roleqry().roleid(), id);
    EXPECT_EQ(request->msghead().uin(), 77u);
  }
  EXPECT_NEAR(QNGlobal::model()->serverTimeDiff, 100, 30);

  // Each of the three answers brings a login request, and it names role 7 every time, even when
  // the data of 8 or 9 came last.
  for (const uint64_t id : {7, 8, 9}) {
    server.act([id](practice::World& world, practice::Reply& reply) {
      RoleQryRsp& role = *reply.add(CS_MSG_QRY_ROLE).mutable_roleqry();
      role = world.roles.others.front();
      role.set_roleid(id);
    });
    std::optional<CltMsg> request;
    ASSERT_TRUE(await([&] { return (request = server.waitFor(CS_MSG_ROLE_LOGIN, 1)).has_value(); }));
    EXPECT_EQ(request->msgbody().rolelogin().roleid(), 7u);
  }

  // A role that may not enter, or that stands nowhere, leaves the player at the login.
  for (const auto& [reason, scene] : {std::pair(1, 10), std::pair(0, 0)}) {
    server.push(CS_MSG_ROLE_LOGIN, [&](SvrMsgBody& body) {
      body.mutable_rolelogin()->set_reason(reason);
      InitPosition& position = *body.mutable_rolelogin()->mutable_position();
      position.set_sceneid(scene);
      position.set_posx(1);
      position.set_posy(2);
    });
    EXPECT_FALSE(await([&] { return login() == nullptr; }, 0.3));
  }
  EXPECT_EQ(QNGlobal::model()->getNextSceneId(), 0);
}

}  // namespace
