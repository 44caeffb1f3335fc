/*
 * Takes the tour's pictures and gathers the complaints that end up as test failures. A picture's
 * file name is built from the running suite, the given name and the window's shape.
 */
#include "tour/Chapter.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "engine/draw/Renderer.h"

using namespace engine;

namespace {

std::string nameOfChapter() {
  // Turns "On/BattleTour" into "Battle". Without a slash, npos + 1 is 0 and the name is read from
  // its start.
  const std::string suite = testing::UnitTest::GetInstance()->current_test_suite()->name();
  const size_t begin = suite.find('/') + 1;
  return suite.substr(begin, suite.rfind("Tour") - begin);
}

bool isPlain(const Image& image) {
  const auto& bytes = image.pixels;
  // Compares each byte with the one four places on, a pixel further, so equality throughout means
  // a single colour. Fewer than two pixels count as plain.
  return bytes.size() < 8 || std::equal(bytes.begin() + 4, bytes.end(), bytes.begin());
}

}  // namespace

void tourPicture(const std::string& name) {
  drawFrame();
  const Image image = takePicture();
  EXPECT_FALSE(isPlain(image)) << name << " is empty";

  std::string file = nameOfChapter() + "." + name + "." + shapeOf(Director::get().getWindowSize());
  std::ranges::replace(file, ' ', '-');
  const char* folder = std::getenv("QUEN_TOUR");
  EXPECT_TRUE(folder ? image.savePng(std::string(folder) + "/" + file + ".png") : !savePicture(file).empty());
}

void checkTroubles(const LogBook& log, practice::Script& server) {
  for (const std::string& line : log.getTroubles()) ADD_FAILURE() << "the log says: " << line;
  std::vector<std::string> complaints = server.getComplaints();
  // Sorted first, because std::unique drops only neighbouring repeats.
  std::ranges::sort(complaints);
  complaints.erase(std::unique(complaints.begin(), complaints.end()), complaints.end());
  for (const std::string& line : complaints) {
    if (!log.isExpected(line)) ADD_FAILURE() << line;
  }
}
