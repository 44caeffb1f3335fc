/*
 * Sets up the stage for one interface test and clears it away afterwards. The constructor makes a
 * temporary folder that is searched before the pack, starts collecting log lines and sounds, and
 * then builds the model and the main scene. A test can put its own file in front of one of the
 * pack with write, and ask with logged and heard what has been collected since its start.
 */
#include "KitTest.h"

#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <mutex>

#include "engine/base/Log.h"
#include "engine/services/Audio.h"
#include "engine/services/Files.h"

namespace {

std::mutex mutex;  // the worker logs too
std::vector<std::string> lines;
std::vector<std::string> sounds;

// An entry counts once if the words occur anywhere in it, however often.
unsigned countWith(const std::vector<std::string>& list, const std::string& words) {
  const std::lock_guard lock(mutex);
  return static_cast<unsigned>(
      std::ranges::count_if(list, [&](const std::string& entry) { return entry.find(words) != entry.npos; }));
}

}  // namespace

KitTest::KitTest(engine::Size window) : EngineTest(window) {
  // mkdtemp writes the folder's final name over the six X, so it needs a buffer that can be
  // changed.
  std::string pattern = ::testing::TempDir() + "kit-XXXXXX";
  folder_ = mkdtemp(pattern.data());
  engine::files::setWritablePath(folder_);
  engine::files::setSearchPaths({folder_, QUEN_PACK});
  lines.clear();
  sounds.clear();
  engine::setLogListener([](std::string_view line) {
    const std::lock_guard lock(mutex);
    lines.emplace_back(line);
  });
  engine::audio::setListener([](const std::string& file, bool) { sounds.push_back(file); });

  model = QNGlobal::createModel();
  model->setNextSceneId(1);
  engine::Scene* stage = runEmptyScene();
  mainScene = QNMainScene::create();
  stage->addChild(mainScene);
  step();
}

KitTest::~KitTest() {
  QNGlobal::deleteModel();
  engine::setLogListener(nullptr);
  engine::audio::setListener(nullptr);
  engine::files::setSearchPaths({});
  std::filesystem::remove_all(folder_);
}

void KitTest::write(const std::string& name, const std::string& text) const {
  const std::filesystem::path path = folder_ / name;
  // ofstream creates no folders, and names such as panelkit/sample.json have one.
  std::filesystem::create_directories(path.parent_path());
  std::ofstream(path, std::ios::binary) << text;
}

unsigned KitTest::logged(const std::string& words) { return countWith(lines, words); }
unsigned KitTest::heard(const std::string& sound) { return countWith(sounds, sound); }

void KitWindowTest::picture(const std::string& name) const {
  const engine::Size size = GetParam();
  savePicture("kit-" + name + "-" + std::to_string(static_cast<int>(size.width)) + "x" +
              std::to_string(static_cast<int>(size.height)));
}
