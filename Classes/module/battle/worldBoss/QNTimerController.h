#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/Layer.h"

// Counts minutes and seconds down to two seconds before a moment of the server, then calls back and goes.
//   QNTimerController* timer = QNTimerController::create(QNTimerController::kPlain, QNTime::getServerTime() + 32);
//   timer->timeEndCallback({this, &QNRoomLayer::begin});
class QNTimerController : public engine::Layer {
 public:
  enum Mode {
    kUntilStart = 0,  // large, under a title that names who is coming
    kUntilEnd = 1,    // large, under a title
    kPlain = 2,       // small, the time alone
  };
  enum Tags { kTitle = 100, kTime = 101 };

  static QNTimerController* create(Mode mode, int64_t end, const std::string& name = {}) {
    return engine::makeInit<QNTimerController>(mode, end, name);
  }
  bool init(Mode mode, int64_t end, const std::string& name);

  void timeEndCallback(engine::Callback<> onEnd) { onEnd_ = std::move(onEnd); }
  int64_t getCountDownTime() const;  // seconds
  void update(float seconds) override;

 private:
  void setTimer(int64_t seconds);

  int64_t end_ = 0;
  int64_t shown_ = 0;
  engine::Callback<> onEnd_;
};
