#pragma once

#include "engine/scene/Layer.h"

// The buttons and displays that lie over the town and field scenes; the base of the main scene, on which all feature
// panels stand.
class QNMenuController : public engine::Layer {
 public:
  static constexpr int kWelcomeTag = 20102;
  static constexpr int kBlackLayerTag = 20105;  // behind the welcome and the guide

  bool init() override;
  void update(float seconds) override;

  // The first thing a new role sees; its button leads to the first NPC.
  void welcomeNewRole();
  void findFirstNpc();

  bool guideRunning = false;  // a step of the new player's guide is on the screen

  // Later: the role's head, the menus and boards, and the openers of the feature panels.
};
