#pragma once

#include <string>

// The Morrow channel, which logs players in and takes their payments in the app's Java side. Calls go there from here;
// what the channel reports comes back through the exported functions, from any thread, and is dealt with on the main
// thread.
class MorRowSdkManager {
 public:
  static void SSOLogin(int serverId);
  static void LoginOut();
  static void payCharge(float price, const std::string& product, const std::string& order);

  // The channel knows the player: asks the game server to let them in. The second and third text are not used.
  static void loginToServer(const std::string& member, const std::string& second, const std::string& third,
                            const std::string& token);
};
