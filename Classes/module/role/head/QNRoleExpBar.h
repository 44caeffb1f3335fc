#pragma once

#include <cstdint>

#include "engine/draw/ProgressBar.h"

// The bar along the foot of the screen: how far the role is on the way to its next level.
class QNRoleExpBar : public engine::Node {
 public:
  static constexpr int kBarTag = 500;

  static QNRoleExpBar* create() { return engine::makeInit<QNRoleExpBar>(); }
  bool init();
  void onEnter() override;
  void onExit() override;
  void updateExpCallBack();

 private:
  void updateSoon();

  engine::ProgressBar* bar_ = nullptr;  // a child
  uint32_t need_ = 0;                   // what the bar shows, or is on its way to
  uint32_t exp_ = 0;
  bool filling_ = false;
};
