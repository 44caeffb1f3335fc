#pragma once

#include "engine/platform/Application.h"

// The game as the engine sees it: shows the first scene, rests while the player is elsewhere, and takes the hub
// down at the end. There is one, made by the Java entry (or by a test).
class QNApplication : public engine::Application {
 public:
  QNApplication();
  ~QNApplication() override;

  bool onLaunch() override;
  void onBackground() override;
  void onForeground() override;
};
