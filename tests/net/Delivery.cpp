/*
 * Checks how the controller sorts what the socket has received: messages asked for by id are
 * handed over, others are stored for the main scene or for a later globalRecevieList(), and those
 * without a taker are dropped. Sorting happens while somebody asks, so the tests push messages,
 * let a panel ask for something else and then look at what was stored. The same calls show errors,
 * free buttons and report a lost connection, partly through notifications, which Counter counts.
 * The last part feeds hand-made answers straight into the center server's data.
 */
#include <algorithm>

#include "NetTest.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Scene.h"
#include "support/game/LogBook.h"

using namespace Quen::Msg;

namespace {

// Messages on their way from the socket to screens, panels and managers.
class Delivery : public NetTest {
 protected:
  Delivery() { EXPECT_TRUE(model->socketController->connect(true)); }

  // A panel asks for something of its own after these have come: they find their place without being named.
  void comeWhileAPanelAsks(std::initializer_list<int> ids) {
    for (const int id : ids) server.push(id);
    panelAsks();
  }
  // The stream keeps its order, so once this answer is here, whatever was pushed before it has
  // been read and sorted too.
  void panelAsks() {
    server.push(CS_MSG_ROLE_NAME_GENERATE);
    receive({CS_MSG_ROLE_NAME_GENERATE});
  }

  static std::vector<int> idsOf(const QNPbController::Messages& messages) {
    std::vector<int> ids;
    for (const auto& message : messages) ids.push_back(message->getMsgId());
    return ids;
  }

  // How often a notification is posted from here on.
  class Counter : public engine::Ref {
   public:
    explicit Counter(const std::string& name) { engine::notifications::observe(name, {this, &Counter::count}); }
    void count(engine::Ref*) { ++times; }
    int times = 0;
  };

  QNPbController& pb = *model->pbController;
};

TEST_F(Delivery, KeepsWhatSomebodyElseWaitsFor) {
  comeWhileAPanelAsks({CS_MSG_MAIL_LIST_NOTIFY, CS_MSG_FRIEND_LIST, CS_MSG_NOTICE_GUILD_WIN, CS_MSG_MULTI_PAYMENT});
  server.push(CS_MSG_SERVER_TIME);
  server.push(CS_MSG_MAIL_LIST_QRY);
  QNPbController::Messages scene;
  // Collects over several rounds, since the last two messages may arrive after the first call.
  waitUntil([&] {
    std::ranges::move(pb.mainSceneRecevieList(), std::back_inserter(scene));
    return scene.size() >= 5;
  });
  // The friend list is missing from the scene's share because it waits to be fetched by its id.
  // The others keep the order in which they came.
  EXPECT_EQ(idsOf(scene), (std::vector<int>{CS_MSG_MAIL_LIST_NOTIFY, CS_MSG_NOTICE_GUILD_WIN, CS_MSG_MULTI_PAYMENT,
                                            CS_MSG_SERVER_TIME, CS_MSG_MAIL_LIST_QRY}));
  EXPECT_EQ(idsOf(pb.globalRecevieList({CS_MSG_FRIEND_LIST})), std::vector<int>{CS_MSG_FRIEND_LIST});
  EXPECT_TRUE(pb.globalRecevieList({CS_MSG_FRIEND_LIST}).empty()) << "each message once";
}

TEST_F(Delivery, DropsWhatNobodyEverTakes) {
  const LogBook log;
  const std::initializer_list<int> ids = {9999, 1401, 1903, 1904, 2403, 3002, 3006, 3011, CS_MSG_BATTLE_ROUND};
  comeWhileAPanelAsks(ids);
  // Asking for the very same ids finds nothing, so the messages were dropped and not merely passed
  // over.
  EXPECT_TRUE(pb.globalRecevieList(ids).empty());
  EXPECT_EQ(log.count("message 9999: nobody waits for it"), 1u);
}

TEST_F(Delivery, KeepsAsManyChatLinesAsTheHistoryHolds) {
  // Channel and private lines alternate and share one limit: of the numbers 0 to 149 the last 101
  // remain, 49 to 149. The friend list pushed after them neither counts towards the limit nor
  // falls victim to it.
  for (int i = 0; i < 150; ++i) {
    SvrMsg line;
    line.mutable_msghead()->set_msgid(i % 2 ? CS_MSG_CHANNEL_CHAT_MSG : CS_MSG_PRIVATE_CHAT_MSG);
    line.mutable_msghead()->set_msgact(i);
    server.push(line);
  }
  server.push(CS_MSG_FRIEND_LIST);
  panelAsks();
  const auto lines = pb.globalRecevieList({CS_MSG_CHANNEL_CHAT_MSG, CS_MSG_PRIVATE_CHAT_MSG});
  ASSERT_EQ(lines.size(), 101u);
  EXPECT_EQ(lines.front()->message().msghead().msgact(), 49);
  EXPECT_EQ(lines.back()->message().msghead().msgact(), 149);
  EXPECT_EQ(pb.globalRecevieList({CS_MSG_FRIEND_LIST}).size(), 1u);
}

TEST_F(Delivery, KeepsTheNewestForAClosedScreenAndAllForAManager) {
  std::string bytes;
  // Each round adds the four kinds once, so 2000 messages arrive in one go, 500 of each kind.
  for (int i = 0; i < 500; ++i) {
    for (const int id : {CS_MSG_BEAUTY_INFO_CHANGE, CS_MSG_FRIEND_NOTIFY, CS_MSG_FRIEND_LIST, CS_MSG_CALL_PET}) {
      SvrMsg push;
      push.mutable_msghead()->set_msgid(id);
      push.mutable_msghead()->set_msgact(i);
      bytes += practice::frame(push.SerializeAsString());
    }
  }
  server.pushBytes(bytes);
  panelAsks();
  EXPECT_EQ(pb.globalRecevieList({CS_MSG_FRIEND_NOTIFY}).size(), 200u) << "other players cause these";
  // The newest 200 of 500 stay, numbers 300 to 499.
  const auto forScreen = pb.globalRecevieList({CS_MSG_BEAUTY_INFO_CHANGE});
  ASSERT_EQ(forScreen.size(), 200u);
  EXPECT_EQ(forScreen.front()->message().msghead().msgact(), 300);
  const std::vector<int> forManagers = idsOf(pb.globalRecevieList({CS_MSG_CALL_PET, CS_MSG_FRIEND_LIST}));
  // Nothing is dropped here, and two kinds fetched together come out in the order of arrival: the
  // friend list at even places, the pet at odd ones.
  ASSERT_EQ(forManagers.size(), 1000u);
  for (size_t i = 0; i < forManagers.size(); ++i)
    ASSERT_EQ(forManagers[i], i % 2 ? CS_MSG_CALL_PET : CS_MSG_FRIEND_LIST);
}

TEST_F(Delivery, HandsOutTheLastWordsBeforeTheLossIsTold) {
  model->setMainScene(runEmptyScene());
  const auto lost = engine::Ptr<Counter>::adopt(new Counter("QNMSG_ERROR"));
  server.push(CS_MSG_ROLE_LOGOUT);
  server.hangUp();
  ASSERT_TRUE(waitUntil([&] { return !model->socketController->isConnected(); }));
  // This request fails on the closed line, yet the logout still waiting has to be handed out
  // before the loss is told. Of the two empty calls after it, just one may post the notification.
  Quen::JustSendTheMsg(CS_MSG_SERVER_TIME);
  EXPECT_EQ(idsOf(pb.mainSceneRecevieList()), std::vector<int>{CS_MSG_ROLE_LOGOUT});
  EXPECT_EQ(lost->times, 0);
  pb.mainSceneRecevieList();
  pb.mainSceneRecevieList();
  EXPECT_EQ(lost->times, 1);
}

TEST_F(Delivery, TellsTheLossWhenAnAnswerCanNoLongerCome) {
  engine::Scene* scene = runEmptyScene();
  engine::Node* layer = engine::Node::create();
  scene->addChild(layer);
  model->setMainScene(scene);
  const auto lost = engine::Ptr<Counter>::adopt(new Counter("QNMSG_ERROR"));
  server.ignore(CS_MSG_UNIT_BATTLE_START);
  Quen::JustSendTheMsg(CS_MSG_UNIT_BATTLE_START);
  // Time alone is no loss: as long as the line stands, asking returns empty, and the count of 0
  // further down covers this call too.
  run(5);  // nobody has patience for so long
  EXPECT_TRUE(idsOf(pb.recevieList({CS_MSG_BATTLE_SYNS})).empty());

  // This error puts a tip box on the layer. While the box is there, the loss is held back; once it
  // is removed, the same three calls tell it, and just once.
  server.push(CS_MSG_COMM_SVR_MSG, [](SvrMsgBody& body) { body.mutable_commmsg()->set_result(0x100A); });
  server.hangUp();
  ASSERT_TRUE(waitUntil([&] { return !model->socketController->isConnected(); }));
  const auto ask = [this] { pb.recevieList({CS_MSG_BATTLE_SYNS}); };
  for (int i = 0; i < 3; ++i) ask();
  EXPECT_EQ(lost->times, 0) << "what the server has said last is read first";
  layer->removeChildByTag(QNModel::kTipBoxTag);
  for (int i = 0; i < 3; ++i) ask();
  EXPECT_EQ(lost->times, 1);

  ASSERT_TRUE(model->socketController->connect(true));
  Quen::JustSendTheMsg(CS_MSG_UNIT_BATTLE_START);
  // A line closed by disconnect() isn't reported, even with an answer outstanding.
  model->socketController->disconnect();
  ask();
  EXPECT_EQ(lost->times, 1) << "the game itself has ended this one";
}

TEST_F(Delivery, TellsACoveredTownOnlyWhoLeft) {
  // One round of town traffic: player 1 walks and player 2 leaves in the same update, with other
  // movement messages before and after it.
  const auto playersMove = [this] {
    server.push(CS_MSG_MOVE_TO);
    server.push(CS_MSG_SYNC_SCENE_UPDATE, [](SvrMsgBody& body) {
      OnePlayerUpdate& walks = *body.mutable_sceneupdate()->add_updates();
      walks.set_playerid(1);
      walks.set_status(2);
      OnePlayerUpdate& leaves = *body.mutable_sceneupdate()->add_updates();
      leaves.set_playerid(2);
      leaves.set_leave(1);
    });
    server.push(CS_MSG_SYNC_SCENE_STATUS);
    panelAsks();
  };
  engine::Scene* town = runEmptyScene();
  model->setMainScene(town);
  playersMove();
  EXPECT_EQ(idsOf(pb.mainSceneRecevieList()),
            (std::vector<int>{CS_MSG_MOVE_TO, CS_MSG_SYNC_SCENE_UPDATE, CS_MSG_SYNC_SCENE_STATUS}));

  engine::Director::get().pushScene(engine::Scene::create());  // a battle
  // Lets the pushed scene take over before more traffic comes.
  step();
  for (int i = 0; i < 2; ++i) playersMove();
  const auto kept = pb.mainSceneRecevieList();
  // Two rounds of three messages shrink to a single one. It holds the leaving of player 2 from
  // both rounds, while the walking of player 1 and the other two kinds are gone.
  ASSERT_EQ(idsOf(kept), std::vector<int>{CS_MSG_SYNC_SCENE_UPDATE}) << "a long battle costs no message for each";
  ASSERT_EQ(kept[0]->getBody().sceneupdate().updates_size(), 2);
  for (const OnePlayerUpdate& update : kept[0]->getBody().sceneupdate().updates()) {
    EXPECT_EQ(update.playerid(), 2u);
    EXPECT_EQ(update.leave(), 1u);
  }
  EXPECT_TRUE(pb.mainSceneRecevieList().empty());
}

TEST_F(Delivery, ForgetsTheMessagesOfARoleThatLoggedOut) {
  model->initSelectedRole();
  comeWhileAPanelAsks({CS_MSG_FRIEND_LIST, CS_MSG_PLAYER_LOGOUT});
  // Both messages have been sorted by now, so the empty result shows that closing the role clears
  // what was stored.
  model->deInitSelectedRole();
  EXPECT_TRUE(pb.globalRecevieList({CS_MSG_FRIEND_LIST, CS_MSG_PLAYER_LOGOUT}).empty());
}

TEST_F(Delivery, ShowsErrorsToWhoeverAsksFirst) {
  // Pushes an error and asks for something unrelated. The error is handed back although its id
  // isn't in the list.
  const auto refused = [this](int result) {
    server.push(CS_MSG_COMM_SVR_MSG, [result](SvrMsgBody& body) { body.mutable_commmsg()->set_result(result); });
    return idsOf(receive({CS_MSG_SERVER_TIME}));
  };
  const engine::Ptr<Counter> lost = engine::Ptr<Counter>::adopt(new Counter("QNMSG_ERROR"));
  EXPECT_EQ(refused(3), std::vector<int>{CS_MSG_COMM_SVR_MSG});
  EXPECT_EQ(lost->times, 0) << "no screen to show it on";

  engine::Scene* scene = runEmptyScene();
  engine::Node* layer = engine::Node::create();
  scene->addChild(layer);
  // With a layer to show things on, result 3 posts the notification, whereas 0x100A puts up a tip
  // box and posts nothing.
  refused(3);
  EXPECT_EQ(lost->times, 1);
  refused(0x100A);
  EXPECT_EQ(lost->times, 1);
  EXPECT_NE(layer->getChildByTag(QNModel::kTipBoxTag), nullptr);
}

TEST_F(Delivery, FreesTheButtonWhoseAnswerWaitsForAManager) {
  const auto freed = engine::Ptr<Counter>::adopt(new Counter("QNMSG_MENUNOTIFY814"));
  // The notification goes out when the message is sorted into its store. Fetching it later must
  // not post it again.
  comeWhileAPanelAsks({CS_MSG_IMPROVE_EQUIP});
  EXPECT_EQ(freed->times, 1);
  EXPECT_EQ(pb.globalRecevieList({CS_MSG_IMPROVE_EQUIP}).size(), 1u);
  EXPECT_EQ(freed->times, 1);
}

TEST_F(Delivery, AnObserverMayAskForMore) {
  struct Asker : engine::Ref {
    // Runs inside the outer recevieList(), which posts the notification, so both calls here enter
    // the controller a second time on the same thread.
    void ask(engine::Ref*) {
      QNPbController& controller = *QNGlobal::model()->pbController;
      controller.recevieList({CS_MSG_SERVER_TIME});  // must not wait for a lock
      got = controller.globalRecevieList({CS_MSG_FRIEND_LIST});
    }
    QNPbController::Messages got;
  };
  const auto asker = engine::Ptr<Asker>::adopt(new Asker);
  engine::notifications::observe("QNMSG_MENUNOTIFY3503", {asker.get(), &Asker::ask});
  size_t bytes = 0;
  for (const int id : {CS_MSG_MRW_LOGIN_VERIFY, CS_MSG_FRIEND_LIST}) {
    SvrMsg message;
    message.mutable_msghead()->set_msgid(id);
    message.mutable_msghead()->set_msgact(id);
    server.push(message);
    // Two bytes of length precede each message. Waiting for the exact sum makes sure that both
    // have been read before the single call below, which might otherwise see just the first.
    bytes += 2 + message.ByteSizeLong();
  }
  ASSERT_TRUE(waitUntil([&] { return model->socketController->getBytesRead() == bytes; }));
  EXPECT_EQ(pb.recevieList({CS_MSG_MRW_LOGIN_VERIFY}).size(), 1u);
  EXPECT_EQ(idsOf(asker->got), std::vector<int>{CS_MSG_FRIEND_LIST}) << "what came behind has its place already";
}

TEST_F(Delivery, SendsOnlyWholeRequestsAndReportsALostConnection) {
  CltMsg request;
  request.mutable_msgbody()->mutable_roleqry();  // without its role
  Quen::sendMsg(request, CS_MSG_QRY_ROLE);
  Quen::JustSendTheMsg(CS_MSG_SERVER_TIME);
  EXPECT_TRUE(server.waitFor(CS_MSG_SERVER_TIME));
  // The role query lacks a required field and is never sent, so the server has seen one request,
  // the one made after it.
  EXPECT_EQ(server.getRequests().size(), 1u);

  model->socketController->disconnect();
  const engine::Ptr<Counter> lost = engine::Ptr<Counter>::adopt(new Counter("QNMSG_ERROR"));
  EXPECT_FALSE(pb.send(request));
  EXPECT_EQ(lost->times, 0) << "the login screen has its own word for it";
  // From here on there is a main scene, and the same failure is told by the notification as well.
  model->setMainScene(runEmptyScene());
  EXPECT_FALSE(pb.send(request));
  EXPECT_EQ(lost->times, 1);
}

// --- the center server's answers

class CenterServer : public Delivery {
 protected:
  // Builds a server list in the order given. The entry just added is the one at rbegin(), so id
  // and type end up together.
  static engine::Ptr<CCSvrMsg> listOf(std::initializer_list<std::pair<int, int>> idsAndTypes) {
    auto message = engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg);
    message->message().mutable_msghead()->set_msgid(CS_MSG_SVR_LIST_RQST);
    SvrListRsp& list = *message->message().mutable_msgbody()->mutable_svrlistrsp();
    for (const auto& [id, type] : idsAndTypes) {
      list.add_svrs()->set_svrid(id);
      list.mutable_svrs()->rbegin()->set_svrtype(static_cast<EServerType>(type));
    }
    return message;
  }
  static engine::Ptr<CCSvrMsg> pass(uint32_t id) {
    auto message = engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg);
    message->message().mutable_msghead()->set_msgid(CS_MSG_PASS_ID);
    message->message().mutable_msgbody()->mutable_pass()->set_passid(id);
    return message;
  }
  QNCenterSvrData& center = *model->getCenterSvrData();
};

TEST_F(CenterServer, RecommendsTheLastServerThenThePreferredThenTheFirst) {
  EXPECT_EQ(center.getRcommendSevInfo(), nullptr);
  engine::settings::setInt("server_id", 5);
  // The first list holds the saved server 5, which wins over server 4 with its type 3. The second
  // lacks it, so the first of type 3 is taken, 7 before 8. The third has neither, which leaves its
  // first entry, 9.
  const std::pair<engine::Ptr<CCSvrMsg>, uint32_t> cases[] = {
      {listOf({{4, 3}, {5, 1}}), 5}, {listOf({{6, 1}, {7, 3}, {8, 3}}), 7}, {listOf({{9, 2}, {10, 1}}), 9}};
  for (const auto& [list, expected] : cases) {
    center.processRsp(list.get());
    EXPECT_EQ(center.getRcommendSevInfo()->message().svrid(), expected);
    EXPECT_EQ(center.getChosenId(), expected) << "and joins its queue";
  }
}

TEST_F(CenterServer, APassForAServerThatIsGoneAsksForTheListAgain) {
  center.processRsp(listOf({{1, 1}}).get());
  // Queues for a server that isn't in the list, so the pass that follows finds no address to go
  // with it.
  center.reqEnterQueue(2);
  center.processRsp(pass(77).get());
  EXPECT_FALSE(center.isReady());
  EXPECT_TRUE(center.getGameIp().empty());
  EXPECT_TRUE(server.waitFor(CS_MSG_SVR_LIST_RQST));

  // The same object has to recover: a pass for a listed server makes it ready without a new list.
  center.reqEnterQueue(1);
  center.processRsp(pass(78).get());
  EXPECT_TRUE(center.isReady());
  EXPECT_EQ(center.getPassId(), 78u);
}

}  // namespace
