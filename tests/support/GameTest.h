#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <thread>
#include <utility>

#include "QNGlobal.h"
#include "QNMessageBox.h"
#include "QNModel.h"
#include "engine/services/Audio.h"
#include "engine/services/Files.h"
#include "engine/services/Settings.h"
#include "main/QNApplication.h"
#include "practice/server/Script.h"
#include "support/EngineTest.h"
#include "support/JavaMachine.h"
#include "support/Pictures.h"
#include "support/ServerList.h"

// Base of tests that play the whole game: the real application on a surface, the practice servers and the app's Java
// side. A test starts the game and taps. Only the pictures that it keeps are drawn, when it has a surface for them.
//
//   start();                                  // at the logo
//   ASSERT_TRUE(await([&] { return screen<QNLoginController>(); }));
class GameTest : public EngineTest {
 protected:
  explicit GameTest(engine::Size window = {1280, 720}, bool drawn = true) : EngineTest(window) {
    if (drawn) surface_.emplace(window);
    engine::Director::get().setFramesDrawn(false);
    JavaMachine::start();
    JavaMachine::setProperty("quen.login", "");
    std::string name = testing::TempDir() + "quen-game-XXXXXX";
    folder_ = std::string(mkdtemp(name.data())) + "/";
    JavaMachine::setProperty("quen.data", folder_);
    engine::files::setWritablePath(folder_);
    engine::settings::reload();
    setCenterPort(server.getCenterPort());
    engine::files::setSearchPaths({folder_, QUEN_PACK});
  }

  ~GameTest() override {
    quit();
    engine::audio::shutdown();
    engine::files::setSearchPaths({});
    std::filesystem::remove_all(folder_);
  }

  void start() {
    application_ = std::make_unique<QNApplication>();
    ASSERT_TRUE(application_->onLaunch());
    step();
  }

  void quit() {
    engine::Director::get().shutdown();
    application_.reset();
  }

  // Where the game looks for the center server.
  void setCenterPort(int port) {
    std::filesystem::create_directories(folder_ + "xml/staticXml");
    std::ofstream(folder_ + "xml/staticXml/serverList.xml") << serverList(port);
  }

  // Plays on until something is so; false when that takes longer than so many seconds of the game. They pass as on a
  // clock, so that servers and threads have their time, but no faster than frames do: a slow machine gets more of it.
  template <class Condition>
  bool await(Condition condition, double seconds = 60) {
    using Clock = std::chrono::steady_clock;
    auto last = Clock::now();
    while (!condition()) {
      if (seconds <= 0) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      const auto now = Clock::now();
      const double frame = std::min(std::chrono::duration<double>(now - std::exchange(last, now)).count(), kFrame);
      seconds -= frame;
      step(frame);
    }
    return true;
  }

  // The layer of the running scene, when it is such a one.
  template <class T>
  static T* screen() {
    const engine::Scene* scene = engine::Director::get().getRunningScene();
    if (!scene || scene->getChildren().empty()) return nullptr;
    return dynamic_cast<T*>(scene->getChildren().front().get());
  }

  // What the notice on the running screen says; "" while there is none.
  static std::string notice() {
    const auto* layer = screen<engine::Node>();
    const auto* box = layer ? layer->getChild<QNMessageBox>(QNModel::kTipBoxTag) : nullptr;
    const auto* text = box ? box->getChild<engine::Label>(QNMessageBox::kText) : nullptr;
    return text ? text->getText() : "";
  }

  static void picture(const std::string& name) {
    drawFrame();
    keepPicture(name);
  }

  const std::string& folder() const { return folder_; }
  practice::Script server;

 private:
  std::optional<Surface> surface_;
  std::string folder_;
  std::unique_ptr<QNApplication> application_;
};
