#pragma once

#include "engine/scene/Layer.h"

// The HUD's mail button. While there is unread mail it glows and tells how much.
class QNMailIcon : public engine::Layer {
 public:
  static constexpr int kCountTag = 100;
  static constexpr int kDiscTag = 101;  // behind the count
  static constexpr int kGlowTag = 200;

  static QNMailIcon* create() { return engine::makeInit<QNMailIcon>(); }
  bool init();
  void onEnter() override;
  void onExit() override;

  void updateNum();

 private:
  void addGlow();
};
