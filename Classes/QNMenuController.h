#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/Layer.h"

// The buttons and displays that lie over the town and field scenes; the base of the main scene, on which all feature
// panels stand.
class QNMenuController : public engine::Layer {
 public:
  static constexpr int kCornerTag = 20001;  // the place's name, the world map and the settings
  static constexpr int kPlayerInfoTag = 20011;
  static constexpr int kSetupTag = 20034;
  static constexpr int kWelcomeTag = 20102;
  static constexpr int kBlackLayerTag = 20105;  // behind the welcome and the guide

  bool init();
  void update(float seconds) override;

  // The first thing a new role sees; its button leads to the first NPC.
  void welcomeNewRole();
  void findFirstNpc();

  // --- panels on this layer
  void enterMap();
  void openSetup();  // again: closes it
  void shareCallBack() { openSetup(); }
  void openPlayerInfo(const std::string& name, uint32_t sex, uint32_t job, uint32_t level);  // what one can do with it
  int getOpenedViewerTag() const;      // the first one's tag; 0 when none is open
  void closeBagWhenHaveOtherViewer();  // the bag and what belongs to it give way to other panels
  void closeAllLayerOnMainScene();

  // --- leaving
  void logOut();                     // to the login screen; the connection ends
  bool runSceneToLoading(int kind);  // 0 leads to the login, 1 to the choice of a role; false when it can't

  std::string sceneName;      // for the corner with the map
  bool guideRunning = false;  // a step of the new player's guide is on the screen

  // Later: the role's head, the menus and boards, and the openers of the feature panels; with them come the observers
  // of "QNMSG_LEVEL" and the like.

 private:
  void initMap();
};
