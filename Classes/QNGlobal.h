#pragma once

#include <string>

class QNModel;

// The program's one global record: where the hub `QNModel` is found, and the folder that the game may write to.
// Everything else is reached through the hub.
class QNGlobal {
 public:
  static QNModel* model();        // null until the login screen makes it
  static QNModel* createModel();  // the hub; made when there is none yet
  static void deleteModel();      // the end of the program or of a test

  static const std::string& appRootPath();  // ends in "/"; set when the hub is made
  static void setAppRootPath(std::string path);
};
