#pragma once

#include <chrono>
#include <thread>

#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "module/common/dialogs/QNLoading.h"

// Ends the game on its loading screen while the worker is filling the tables.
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
  // A timer armed now runs right after the one that starts the worker, in the same frame.
  void update(float /*seconds*/) override {
    unscheduleUpdate();
    schedule(&MidLoad::look);
  }
  void look() {
    const QNModel& model = *QNGlobal::model();
    const auto patience = std::chrono::steady_clock::now() + std::chrono::milliseconds(30);
    while (model.getLoadingDone() == 0) {
      if (std::chrono::steady_clock::now() > patience) return;
      std::this_thread::yield();
    }
    steps = model.getLoadingDone();
    engine::Director::get().end();
  }
};
