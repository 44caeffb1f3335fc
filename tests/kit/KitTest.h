#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNModel.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"

// Base of tests of the interface: the hub on the practice pack and an empty main scene on stage. The log is listened
// to, and every sound that is asked for.
class KitTest : public EngineTest {
 protected:
  explicit KitTest(engine::Size window = {1280, 720});
  ~KitTest() override;

  // A file that is found before those of the pack.
  void write(const std::string& name, const std::string& text) const;

  static unsigned logged(const std::string& words);  // how many lines with these words so far
  static unsigned heard(const std::string& sound);   // how often a sound of the interface was asked for: "qnTap"

  QNModel* model = nullptr;
  QNMainScene* mainScene = nullptr;

 private:
  std::filesystem::path folder_;
};

// The same on a surface, for pictures and for what must hold at every shape of the window.
class KitWindowTest : public KitTest, public ::testing::WithParamInterface<engine::Size> {
 protected:
  KitWindowTest() : KitTest(GetParam()), surface_(GetParam()) {}
  void picture(const std::string& name) const;

 private:
  Surface surface_;
};
