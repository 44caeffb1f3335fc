#pragma once

#include <string>

#include "engine/scene/Scene.h"
#include "module/common/panel/QNPanel.h"

// What the login screens of the other editions share: each is the root of a scene, comes before the hub, tells its
// failures in a notice and doesn't wait for the server for ever. This edition opens none of them.
class QNEditionScreen : public QNPanel {
 public:
  static constexpr int kPriority = -100;  // of their buttons and boxes

  // By its name in "xml/staticXml/dataConfig.xml"; "" when the app doesn't say.
  static std::string getSetting(const std::string& name);

  virtual void menuCloseCallback();  // ends the game
  void onBackKey() override;         // asks whether to

 protected:
  template <class Screen>
  static engine::Scene* sceneOf() {
    engine::Scene* scene = engine::Scene::create();
    if (Screen* screen = Screen::create()) scene->addChild(screen);
    return scene;
  }

  bool initScreen();
  void addBackground();
  void addCloseButton(const std::string& folder);  // of its pictures
  void showText(const std::string& text);          // in place of the notice before
  void tip(const char* key);

  void serverNoRsp(float seconds);  // tells so unless the server answers by then
  void serverAnswered();
  virtual void serverNoRspTimer();
};
