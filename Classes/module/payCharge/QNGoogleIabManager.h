#pragma once

#include <string>

// The store's in-app billing, which lives in the app's Java side. What the store reports comes in through the exported
// functions, from any thread, and is dealt with here on the main thread.
class QNGoogleIabManager {
 public:
  static void checkIfUserOwnedSku();  // asks the store for purchases that it has not handed over yet

  // False when no role is logged in, and nothing is sent.
  static bool sendPayJsonToServer(const std::string& purchase, const std::string& signature);
  static bool sendCancelOrderToServer();
  static void notifyToRefund();
};
