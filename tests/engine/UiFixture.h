/*
 * Sets up what the UI tests share: an empty running scene, a temporary folder as the engine's only
 * search path, and a record of log lines. Tests write files into the folder or register plain
 * pictures by name, and then load widgets that refer to them. The destructor puts back the
 * listener and the search paths, so tests don't affect each other.
 */
#pragma once

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "engine/base/Log.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/draw/Texture.h"
#include "engine/services/Files.h"
#include "support/EngineTest.h"

// An empty scene, a folder of its own in which the engine looks for files, plain pictures by name, and the log.
class UiTest : public EngineTest {
 protected:
  UiTest() {
    const auto* test = ::testing::UnitTest::GetInstance()->current_test_info();
    // The process number and the test's name keep apart the folders of test programs that run at
    // the same time.
    folder_ = std::filesystem::temp_directory_path() / ("quen-ui-" + std::to_string(getpid())) / test->name();
    std::filesystem::create_directories(folder_);
    oldPaths_ = engine::files::getSearchPaths();
    engine::files::setSearchPaths({folder_.string()});
    lines().clear();
    engine::setLogListener([](std::string_view line) { lines().emplace_back(line); });
    scene = runEmptyScene();
  }
  ~UiTest() override {
    engine::setLogListener(nullptr);
    engine::files::setSearchPaths(oldPaths_);
    std::filesystem::remove_all(folder_);
  }

  void write(const std::string& name, const std::string& text) {
    std::ofstream(folder_ / name, std::ios::binary) << text;
  }
  std::string pathOf(const std::string& name) const { return (folder_ / name).string(); }

  static engine::Image plain(int width, int height, engine::Color4 color = {}) {
    engine::Image image{width, height, {}};
    for (int i = 0; i < width * height; ++i) {
      // Four bytes for each pixel, row after row, which is what the index (y * width + x) * 4 in
      // the tests relies on.
      image.pixels.insert(image.pixels.end(), {color.r, color.g, color.b, color.a});
    }
    return image;
  }
  static engine::SpriteFrame* addFrame(const std::string& name, int width, int height) {
    engine::Texture* texture = engine::textures::add(name, plain(width, height));
    // The frame covers the whole texture, so a sprite made from it has exactly the size asked for.
    engine::SpriteFrame* frame = engine::SpriteFrame::create(texture, {{}, texture->getSize()});
    engine::frames::add(name, frame);
    return frame;
  }

  static std::vector<std::string>& lines() {
    // One list for the whole program, so the listener can reach it without holding a fixture. The
    // constructor empties it for each test.
    static std::vector<std::string> logged;
    return logged;
  }

  engine::Scene* scene = nullptr;

 private:
  std::filesystem::path folder_;
  std::vector<std::string> oldPaths_;
};
