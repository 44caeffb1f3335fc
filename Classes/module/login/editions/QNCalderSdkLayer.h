#pragma once

#include <string>

#include "module/login/editions/QNEditionScreen.h"

class CCSvrMsg;

// The login screen of the Calder edition: an empty stage for the channel's own view. The channel reports who the player
// is, and the game server checks that. No screen of this edition opens it, but its Java side may report a login.
class QNCalderSdkLayer : public QNEditionScreen {
 public:
  static engine::Scene* scene() { return sceneOf<QNCalderSdkLayer>(); }
  static QNCalderSdkLayer* create() { return engine::makeInit<QNCalderSdkLayer>(); }
  bool init();
  void update(float seconds) override;

  static void reqLogin(const std::string& uid, const std::string& session);
  bool processMsg(const CCSvrMsg* message);  // false for none

 private:
  void processLoginEnter() { unscheduleUpdate(); }
};
