#pragma once

#include "engine/scene/Layer.h"

// Lies over a screen that waits for an answer: dims the whole window, turns its sign and keeps every touch from what is
// below. Whoever put it there takes it away.
class QNWaiting : public engine::Layer {
 public:
  static constexpr int kPriority = -129;
  static constexpr int kZ = 65535;

  static QNWaiting* create();  // null when a picture is missing
  bool init();
  bool onTouchBegan(const engine::Touch& /*touch*/) override { return isShown(); }
  void visit(engine::Renderer& renderer) override;

 private:
  void coverWindow();

  engine::Ptr<engine::ColorLayer> shade_;  // a child, unless somebody has removed it
  engine::Ptr<engine::Node> sign_;         // on the shade, like the light that turns over it
  engine::Ptr<engine::Node> light_;
};
