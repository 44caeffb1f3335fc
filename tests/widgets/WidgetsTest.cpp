/*
 * Gives each test a model, an empty scene and a board fitted to the window, and clears model and
 * search paths afterwards; it also names windows and pictures.
 */
#include "WidgetsTest.h"

#include "engine/services/Files.h"
#include "module/common/QNLayout.h"

WidgetsTest::WidgetsTest(engine::Size window) : EngineTest(window) {
  engine::files::setWritablePath(::testing::TempDir());
  engine::files::setSearchPaths({QUEN_PACK});
  model = QNGlobal::createModel();
  engine::Scene* stage = runEmptyScene();
  board = engine::Node::create();
  QNLayout::newSceneAutoScale(board);
  stage->addChild(board);
  step();
}

WidgetsTest::~WidgetsTest() {
  QNGlobal::deleteModel();
  engine::files::setSearchPaths({});
}

std::string nameOfWindow(const ::testing::TestParamInfo<engine::Size>& window) {
  return std::to_string(static_cast<int>(window.param.width)) + "x" +
         std::to_string(static_cast<int>(window.param.height));
}

void WidgetsWindowTest::picture(const std::string& name) const {
  // The index 0 only completes the TestParamInfo; nameOfWindow reads just the size, giving names
  // like "widgets-x-1280x720".
  savePicture("widgets-" + name + "-" + nameOfWindow({GetParam(), 0}));
}
