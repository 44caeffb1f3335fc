#pragma once

#include "module/login/editions/QNEditionScreen.h"

// The login screen of editions whose channel needs no check of its own: a drifting landscape, the logo and the client's
// version. Logging in connects to the game server. Nothing in this edition opens it.
class QNSdkLoginController : public QNEditionScreen {
 public:
  enum Tags {
    kLoginButton = 108,
    kEnterLabel = 109,
    kFirstBackground = 1111,
    kSecondBackground = 1112,
    kCloseButton = 12001
  };

  static engine::Scene* scene() { return sceneOf<QNSdkLoginController>(); }
  static QNSdkLoginController* create() { return engine::makeInit<QNSdkLoginController>(); }
  bool init();

  void initEnterGameLabel();  // invites a tap; from then on one anywhere logs in
  void menuLoginCallback();
  void onTouchEnded(const engine::Touch& touch) override;

 private:
  bool initItems();
  void addDriftingBackground();
  void addFooter();
};
