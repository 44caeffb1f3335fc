#pragma once

#include <string>

// What the Calder and the Tavo channel, of other editions, offer in the app's Java side. A shell without the method
// gets a log line and nothing happens.

class QNCalderSdkController {
 public:
  static void showCalderLoginView();  // its result comes through `QNCalderSdkLayer::reqLogin`
  static void showCalderFloatView();
  static void loginCalderOut();
  static void showSettingsView();  // the phone's, for the network
  static void showCharPage(const std::string& first, const std::string& second);
};

class QNTavoSdkController {
 public:
  static void showLoginView(const std::string& game);
  static void showCharPage(const std::string& first, const std::string& second);
  static void showUserSettingsPage();
  static void showFloatView();
  static void hideFloatView();

  // Empty until the player has logged in.
  static std::string getOpenID();
  static std::string getSessionID();
  static std::string getGmaeID();
};
