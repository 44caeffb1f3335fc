#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "QNGlobal.h"
#include "QNModel.h"
#include "support/EngineTest.h"

// Base of tests with a hub, on the practice pack or on a folder of the test's own. The log is listened to.
class TablesTest : public EngineTest {
 protected:
  TablesTest();
  ~TablesTest() override;

  QNModel* makeModel();       // on the practice pack
  QNModel* makeModelAlone();  // with no files but the test's own
  void loadTables();          // as the loading screen does, on the worker

  // A file that is found before those of the pack; answers its full path.
  std::string write(const std::string& name, const std::string& bytes);

  static unsigned logged(const std::string& words);  // how many lines with these words so far
  static void forgetLog();

 private:
  std::filesystem::path folder_;
};
