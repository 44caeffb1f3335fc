/*
 * Gives each test its own temporary folder, a hub that reads from it, and a record of the log. The
 * constructor sets up folder and listener, the test makes the hub, and the destructor takes it all
 * down again.
 */
#include "TablesTest.h"

#include <unistd.h>

#include <fstream>
#include <mutex>

#include "engine/base/Log.h"
#include "engine/services/Files.h"
#include "module/model/QNThreadPool.h"

namespace {

// Guards the lines, since loading logs from the worker while the test counts.
std::mutex mutex;
std::vector<std::string> lines;

}  // namespace

TablesTest::TablesTest() {
  std::string pattern = ::testing::TempDir() + "tables-XXXXXX";
  folder_ = mkdtemp(pattern.data());
  engine::files::setWritablePath(folder_);
  forgetLog();
  engine::setLogListener([](std::string_view line) {
    const std::lock_guard lock(mutex);
    lines.emplace_back(line);
  });
}

TablesTest::~TablesTest() {
  // The hub goes first, while the listener and the folder that it may still use are there.
  QNGlobal::deleteModel();
  engine::setLogListener(nullptr);
  std::filesystem::remove_all(folder_);
}

QNModel* TablesTest::makeModel() {
  // The order decides: a file in the test's folder hides the one of the pack.
  engine::files::setSearchPaths({folder_, QUEN_PACK});
  return QNGlobal::createModel();
}

QNModel* TablesTest::makeModelAlone() {
  engine::files::setSearchPaths({folder_});
  return QNGlobal::createModel();
}

void TablesTest::loadTables() {
  const auto job = std::make_shared<QNThreadRunning>([] { QNGlobal::model()->initResThreadLoading(); });
  g_threadPool.MyAddJob(job);
  while (job->State() != EJobState::Done) step();
}

std::string TablesTest::write(const std::string& name, const std::string& bytes) {
  const std::filesystem::path path = folder_ / name;
  std::filesystem::create_directories(path.parent_path());
  // The stream closes at the end of this statement, so the bytes can be read on return.
  std::ofstream(path, std::ios::binary) << bytes;
  return path;
}

unsigned TablesTest::logged(const std::string& words) {
  const std::lock_guard lock(mutex);
  return static_cast<unsigned>(std::count_if(lines.begin(), lines.end(),
                                             [&](const std::string& line) { return line.find(words) != line.npos; }));
}

void TablesTest::forgetLog() {
  const std::lock_guard lock(mutex);
  lines.clear();
}
