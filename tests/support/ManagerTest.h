#pragma once

#include <gtest/gtest.h>
#include <cstdlib>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "MessageDelivery.h"
#include "QNGlobal.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/services/Files.h"
#include "engine/services/Settings.h"
#include "module/model/QNSocketController.h"
#include "practice/server/Awards.h"
#include "practice/server/Script.h"
#include "support/EngineTest.h"
#include "support/ServerList.h"

// Base of tests of the managers that hold the role's data. The hub stands on the practice pack, its tables are loaded,
// a role is logged in and the connection to the practice server is open. There is no scene: a test says what the
// server sends, or lets the practice server answer, and looks at the manager and at what it asked for.
//
//   receive(CS_MSG_TILI_TIMER, [](SvrMsgBody& body) { body.mutable_tilitimer()->set_info(7); });
//   EXPECT_EQ(model->getPropertyInstance()->getTiliTimer(), 7u);
//
//   model->getPropertyInstance()->ReqAllInfo();
//   settle();  // everything asked for has been answered and taken in
class ManagerTest : public EngineTest {
 protected:
  static constexpr uint32_t kPlayer = 10001;
  static constexpr uint64_t kRole = 900001;

  ManagerTest() {
    std::string name = testing::TempDir() + "quen-managers-XXXXXX";
    folder_ = std::string(mkdtemp(name.data())) + "/";
    engine::files::setWritablePath(folder_);
    engine::settings::reload();
    std::filesystem::create_directories(folder_ + "xml/staticXml");
    std::ofstream(folder_ + "xml/staticXml/serverList.xml") << serverList(server.getGamePort());
    engine::files::setSearchPaths({folder_, QUEN_PACK});
    model = QNGlobal::createModel();
    model->initResThreadLoading();
    EXPECT_TRUE(model->socketController->connect(true));
    createRole("阿明", 1, 1);
    logIn(kRole);
    getSent();
  }

  ~ManagerTest() override {
    for (const std::string& notification : heardNames_) engine::notifications::ignore(notification, ears_.get());
    QNGlobal::deleteModel();
    engine::files::setSearchPaths({});
    std::filesystem::remove_all(folder_);
  }

  // The first role that a test creates itself is kRole + 1. Change what it has by `server.change`.
  void createRole(const std::string& name, int job, int sex) {
    Quen::Msg::CltMsg request;
    Quen::Msg::RoleCreateRqst& role = *request.mutable_msgbody()->mutable_rolecreate();
    role.set_rolename(name);
    role.set_job(job);
    role.set_sex(sex);
    Quen::sendMsg(request, Quen::Msg::CS_MSG_ROLE_CREATE);
    awaitServer();
  }

  // Leaves the role that plays, if any, for another with fresh managers. They know nothing until they ask.
  void logIn(uint64_t roleId) {
    model->deInitSelectedRole();
    model->setPlayerId(kPlayer);
    model->setRoleId(roleId);
    Quen::Msg::CltMsg request;
    request.mutable_msgbody()->mutable_rolelogin()->set_roleid(roleId);
    Quen::sendMsg(request, Quen::Msg::CS_MSG_ROLE_LOGIN);
    awaitServer();
    ASSERT_TRUE(model->initSelectedRole());
  }

  // --- from the server
  // A message that the server sent by itself; without `fill` it has no body. The managers have had it on return.
  void receive(int msgId, const std::function<void(Quen::Msg::SvrMsgBody& body)>& fill = {}) {
    Quen::Msg::SvrMsg message;
    message.mutable_msghead()->set_msgid(msgId);
    message.mutable_msghead()->set_msgact(msgId);
    if (fill) fill(*message.mutable_msgbody());
    receive(std::move(message));
  }
  void receive(Quen::Msg::SvrMsg message) {
    ASSERT_TRUE(message.IsInitialized()) << message.InitializationErrorString();  // it would never get through
    model->pbController->addMsgToGlobalRecvList(engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg(std::move(message))));
    messageDelivery::deliver(*model);
  }

  // Until the practice server has answered everything, also what was asked for because of its answers.
  void settle() {
    size_t before = 0;
    do {
      before = countRequests();
      messageDelivery::deliver(*model);
    } while (countRequests() != before);
  }

  // Something for the bag of the role that plays.
  void receiveAward(const practice::Award& award) {
    server.act([&award](practice::World& world, practice::Reply& reply) { tryToGive(world, reply, {award}); });
    settle();
  }

  // --- to the server
  // The ids of what was sent since the last call, in order.
  std::vector<int> getSent() {
    awaitServer();
    std::vector<int> ids;
    const auto requests = server.getRequests();
    for (; seen_ < requests.size(); ++seen_) {
      const int id = requests[seen_].msghead().msgid();
      if (id != kMarker) ids.push_back(id);
    }
    return ids;
  }
  // The next request of that id as it travelled, in hexadecimal digits without its head.
  std::string getSentBody(int msgId) {
    const auto request = server.waitFor(msgId);
    EXPECT_TRUE(request) << msgId;
    if (!request) return "";
    EXPECT_EQ(request->msghead().uin(), model->getPlayerId());
    EXPECT_EQ(request->msghead().msgact(), static_cast<uint64_t>(msgId));
    std::string text;
    for (const unsigned char byte : request->msgbody().SerializeAsString()) {
      text += "0123456789abcdef"[byte >> 4];
      text += "0123456789abcdef"[byte & 15];
    }
    return text;
  }

  // --- notifications
  // Writes down from now on when one of these is posted.
  void hear(std::initializer_list<const char*> names) {
    for (const char* name : names) {
      heardNames_.push_back(name);
      engine::notifications::observe(name, {ears_.get(), [this, name](engine::Ref*) { heard_.push_back(name); }});
    }
  }
  std::vector<std::string> getHeard() { return std::exchange(heard_, {}); }  // since the last call

  practice::Script server;
  QNModel* model = nullptr;

 private:
  static constexpr int kMarker = Quen::Msg::CS_MSG_SERVER_TIME;
  struct Ears : engine::Ref {};

  // Messages keep their order: when this one is answered, so is all that was sent before.
  void awaitServer() {
    Quen::JustSendTheMsg(kMarker);
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    // A refusal of the server comes in the same list.
    const auto isMarker = [](const auto& message) { return message->getMsgId() == kMarker; };
    while (std::ranges::none_of(model->pbController->recevieList({kMarker}), isMarker)) {
      ASSERT_LT(std::chrono::steady_clock::now(), end) << "the practice server is silent";
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
  }

  size_t countRequests() {
    awaitServer();
    return std::ranges::count_if(server.getRequests(),
                                 [](const auto& request) { return request.msghead().msgid() != kMarker; });
  }

  std::string folder_;
  size_t seen_ = 0;
  engine::Ptr<Ears> ears_ = engine::Ptr<Ears>::adopt(new Ears);
  std::vector<std::string> heardNames_;
  std::vector<std::string> heard_;
};
