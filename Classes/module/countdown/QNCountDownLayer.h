#pragma once

#include <vector>

#include "engine/scene/Layer.h"

// The drop-down of the HUD's countdown button: a button and a countdown for each feature that keeps the player waiting.
// When the time is over it says so there.
class QNCountDownLayer : public engine::Layer {
 public:
  // Buttons; the countdown beside one has its tag plus `kLabels`.
  enum Tags { kGirl = 2000, kOfflineMop = 2001, kTree = 2002, kLabels = 100, kBackground = 1000, kFirstDoneText = 500 };
  struct Timer {
    int tag = 0;
    const char* picture = "";
    double hours = 0;  // left
  };

  static std::vector<Timer> getRunningTimers();
  static QNCountDownLayer* create() { return create(getRunningTimers()); }
  static QNCountDownLayer* create(const std::vector<Timer>& timers);
  bool init(const std::vector<Timer>& timers);

 private:
  void addTimer(const Timer& timer, size_t place);
  void endCallBack(int tag);
  void menuCallback(engine::Node* button);

  engine::Node* background_ = nullptr;  // a child
};
