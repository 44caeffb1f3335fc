#pragma once

#include <chrono>
#include <thread>

#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "module/common/dialogs/QNLoading.h"

// Ends the game on its loading screen while the worker is filling the tables. On a busy machine that may just have got
// done by then.
class MidLoad : public engine::Layer {
 public:
  static void begin() {
    steps = -1;
    QNGlobal::createModel();
    QNLoading* loading = QNLoading::create(QNLoading::kIntoGame);
    loading->switchSceneWithLoading();
    loading->addChild(engine::makeInit<MidLoad>());
  }
  static inline int steps = -1;  // that the worker had made by then

  bool init() {
    scheduleUpdate();
    return Layer::init();
  }
  // A timer armed now, as long as the one that starts the worker, runs right after that, in the same frame.
  void update(float /*seconds*/) override {
    unscheduleUpdate();
    scheduleOnce(&MidLoad::look, QNLoading::kBeforeJob);
  }
  void look() {
    const QNModel& model = *QNGlobal::model();
    const auto patience = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (model.getLoadingDone() == 0 && std::chrono::steady_clock::now() < patience) std::this_thread::yield();
    steps = model.getLoadingDone();
    engine::Director::get().end();
  }
};
