#pragma once

#include "engine/scene/Layer.h"

namespace engine {
class Scene;
}

// The first thing on the screen: the logo on white. It stays for two seconds, fades, and the game goes on.
class QNLogoScene : public engine::Layer {
 public:
  static constexpr int kLogoTag = 10;

  static engine::Scene* scene();
  bool init();
  void startHideScene();
  void changeNextScene();
};
