#pragma once

#include <string>

// The Calder channel of another edition. No screen of this one opens it, but its Java side may report a login.
class QNCalderSdkLayer {
 public:
  static void reqLogin(const std::string& uid, const std::string& session);
};
