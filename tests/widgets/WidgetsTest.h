#pragma once

#include <string>

#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/draw/Sprite.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"

// Base of tests of texts, bars and lists: the hub on the practice pack and an empty stage, in windows of the usual
// shapes.
class WidgetsTest : public EngineTest {
 protected:
  explicit WidgetsTest(engine::Size window = {1280, 720});
  ~WidgetsTest() override;

  QNModel* model = nullptr;
  // Fitted to the window, 1280 × 720 inside.
  engine::Node* board = nullptr;
};

// The same on a surface, for what must be seen.
class WidgetsWindowTest : public WidgetsTest, public ::testing::WithParamInterface<engine::Size> {
 protected:
  WidgetsWindowTest() : WidgetsTest(GetParam()), surface_(GetParam()) {}
  void picture(const std::string& name) const;

 private:
  Surface surface_;
};

inline const auto kWindows =
    ::testing::Values(engine::Size{1280, 720}, engine::Size{1280, 960}, engine::Size{1920, 1080});
std::string nameOfWindow(const ::testing::TestParamInfo<engine::Size>& window);
