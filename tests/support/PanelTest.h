#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <string>
#include <vector>

#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNModel.h"
#include "engine/base/Log.h"
#include "engine/base/Notifications.h"
#include "engine/services/Audio.h"
#include "engine/services/Files.h"
#include "module/common/panel/QNLayout.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"

// Base of tests of panels and widgets: the hub on the practice pack and, on stage, an empty main scene with a board
// that is fitted to the window. The log is listened to, and every sound that is asked for.
class PanelTest : public EngineTest {
 protected:
  explicit PanelTest(engine::Size window = {1280, 720}) : EngineTest(window) {
    std::string pattern = testing::TempDir() + "quen-panels-XXXXXX";
    folder_ = mkdtemp(pattern.data());
    engine::files::setWritablePath(folder_);
    engine::files::setSearchPaths({folder_, QUEN_PACK});
    lines_.clear();
    sounds_.clear();
    engine::setLogListener([](std::string_view line) {
      const std::lock_guard lock(mutex_);
      lines_.emplace_back(line);
    });
    engine::audio::setListener([](const std::string& file, bool) { sounds_.push_back(file); });

    model = QNGlobal::createModel();
    // There is no server, and no box shall say so. Tests that have one observe it again.
    engine::notifications::ignore("QNMSG_ERROR", model);
    model->setNextSceneId(1);
    engine::Scene* stage = runEmptyScene();
    mainScene = QNMainScene::create();
    stage->addChild(mainScene);
    for (const engine::Ptr<engine::Node>& child : mainScene->getChildren()) child->setVisible(false);  // the HUD
    board = engine::Layer::create();
    QNLayout::newSceneAutoScale(board);
    mainScene->addChild(board);
    step();
  }

  ~PanelTest() override {
    QNGlobal::deleteModel();
    engine::setLogListener(nullptr);
    engine::audio::setListener(nullptr);
    engine::files::setSearchPaths({});
    std::filesystem::remove_all(folder_);
  }

  // A file that is found before those of the pack.
  void write(const std::string& name, const std::string& text) const {
    const std::filesystem::path path = folder_ / name;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << text;
  }

  // How many lines with these words so far, and how often a sound of the interface was asked for: "qnTap".
  static unsigned logged(const std::string& words) { return countWith(lines_, words); }
  static unsigned heard(const std::string& sound) { return countWith(sounds_, sound); }

  QNModel* model = nullptr;
  QNMainScene* mainScene = nullptr;
  engine::Layer* board = nullptr;  // 1280 × 720 inside

 private:
  static unsigned countWith(const std::vector<std::string>& list, const std::string& words) {
    const std::lock_guard lock(mutex_);
    return static_cast<unsigned>(
        std::ranges::count_if(list, [&](const std::string& entry) { return entry.find(words) != entry.npos; }));
  }

  static inline std::mutex mutex_;  // the worker logs too
  static inline std::vector<std::string> lines_, sounds_;
  std::filesystem::path folder_;
};

// The usual shapes of windows.
inline const auto kWindows =
    testing::Values(engine::Size{1280, 720}, engine::Size{1280, 960}, engine::Size{1920, 1080});
inline std::string nameOfWindow(const testing::TestParamInfo<engine::Size>& window) {
  return std::to_string(static_cast<int>(window.param.width)) + "x" +
         std::to_string(static_cast<int>(window.param.height));
}

// The same on a surface, for pictures and for what must hold at every shape of the window.
class PanelWindowTest : public PanelTest, public testing::WithParamInterface<engine::Size> {
 protected:
  PanelWindowTest() : PanelTest(GetParam()), surface_(GetParam()) {}
  static void picture(const std::string& name) { keepPicture(name); }

 private:
  Surface surface_;
};
