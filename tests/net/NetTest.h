#pragma once

#include <gtest/gtest.h>
#include <cstdlib>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

#include "QNGlobal.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/services/Files.h"
#include "engine/services/Settings.h"
#include "module/login/QNCenterSvrData.h"
#include "module/model/QNSocketController.h"
#include "practice/server/Script.h"
#include "support/EngineTest.h"
#include "support/ServerList.h"

// The game's hub against real servers on this machine, which do what the test says. `serverList` is all that the
// game knows of them.
class NetTest : public EngineTest {
 protected:
  NetTest() {
    std::string name = testing::TempDir() + "quen-net-XXXXXX";
    folder_ = std::string(mkdtemp(name.data())) + "/";
    engine::files::setWritablePath(folder_);
    engine::settings::reload();
    setCenterServer("127.0.0.1", server.getCenterPort());
    engine::files::setSearchPaths({folder_, QUEN_PACK});
    model = QNGlobal::createModel();
  }
  ~NetTest() override {
    QNGlobal::deleteModel();
    engine::files::setSearchPaths({});
    std::filesystem::remove_all(folder_);
  }

  void setCenterServer(const std::string& ip, int port, const std::string& url = "") const {
    std::filesystem::create_directories(folder_ + "xml/staticXml");
    std::ofstream(folder_ + "xml/staticXml/serverList.xml") << serverList(port, ip, url);
  }

  // Asks once a millisecond, as a screen would once a frame, until so many messages came or 5 s are over.
  QNPbController::Messages receive(std::initializer_list<int> ids, size_t count = 1) const {
    QNPbController::Messages all;
    waitUntil([&] {
      for (auto& message : model->pbController->recevieList(ids)) all.push_back(std::move(message));
      return all.size() >= count;
    });
    EXPECT_EQ(all.size(), count);
    return all;
  }

  template <class Condition>
  static bool waitUntil(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
  }

  practice::Script server;
  QNModel* model = nullptr;

 private:
  std::string folder_;
};
