#pragma once

#include "module/common/panel/QNPanel.h"

class QNDictionary;

// The world map, on which the player chooses one of eight towns, and the ways from one town or field into another:
// whoever sends the role somewhere calls `switchSceneById`. Scenes are rows of "xml/stageList.pbd"; the towns of the
// map are its first eight, in their order.
class QNSceneController : public QNPanel {
 public:
  static constexpr int kLayoutTag = 1000;
  static constexpr int kFirstCity = 12001;
  static constexpr int kLastCity = 12008;
  static constexpr int kCloseButton = 12010;
  static constexpr int kHeadTag = 1;   // on the button of the town where the role is
  static constexpr int kMapZ = 65532;  // on the main scene, as the next
  static constexpr int kMapTag = 20022;

  // --- changing the scene
  static void SelectScene(int sceneId);  // the hub's next scene, no more
  // Through the loading screen. False, and the player is told, while the story has not opened that scene.
  static bool switchSceneById(int sceneId);
  static bool returnToTown();                // from a team copy or the world boss
  static void CreateSceneById(int sceneId);  // at once: where a role enters the game
  static void replaceNextScene();            // the loading screen's way on

  // --- the towns' buttons
  static int getSceneIdByIndex(int cityTag);
  static int getIndexBySceneId(int sceneId);  // 1 when it is none of the eight

  // --- the map
  static QNSceneController* create() { return engine::makeInit<QNSceneController>(); }
  bool init();
  void onEnter() override;

 private:
  static bool isOpen(const QNDictionary& scene);
  void enterAni();
  void menuCallBack(int cityTag);
  void gotoNextScene(int sceneId);
};
