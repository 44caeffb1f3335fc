/*
 * Checks the pack and the tool that builds it, by reading their results through the engine's own
 * loaders. One test walks the built pack and loads the kinds of file it knows. The others write a
 * small source into a folder of their own, run the tool on it as a separate process, and look at
 * the drawn pixels or at the complaint. The fixture points the engine's search paths at both
 * places, so the loaders are given names relative to these.
 */
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/draw/SpriteFrame.h"
#include "engine/services/Files.h"
#include "engine/ui/Skeleton.h"
#include "engine/ui/TileMap.h"
#include "support/EngineTest.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

// The pack as it was built, and a folder in which the pack's tool makes things of its own.
class PackTest : public EngineTest {
 protected:
  // `folder_` is declared last but already set here, as member initialisers run before the
  // constructor's body. The process id in its name keeps test processes that run side by side
  // apart.
  PackTest() {
    fs::create_directories(folder_ / "out");
    files::setSearchPaths({(folder_ / "out").string(), QUEN_PACK});
  }
  ~PackTest() override { fs::remove_all(folder_); }

  // The unnamed stream closes at the end of its statement, so the text is on disk before the tool
  // gets the path.
  std::string write(const std::string& name, const std::string& text) {
    std::ofstream(folder_ / name) << text;
    return (folder_ / name).string();
  }

  // What the tool said; `done` tells whether it was content.
  std::string runTool(const std::string& words, bool& done) {
    // The shell splits `words` at spaces, and `2>&1` puts complaints into the same text as
    // ordinary output.
    const std::string command = std::string(QUEN_PACKTOOL) + " " + words + " 2>&1";
    FILE* output = popen(command.c_str(), "r");
    std::string said;
    // `letter` is an int so that EOF differs from a byte of 255. If popen failed, nothing is read
    // and `done` becomes false.
    for (int letter = 0; output && (letter = std::fgetc(output)) != EOF;) said += static_cast<char>(letter);
    done = output && pclose(output) == 0;
    return said;
  }

  std::string drawWords(const std::string& list) {
    const std::string sources = QUEN_PACK_SOURCES, built = fs::path(QUEN_PACKTOOL).parent_path();
    return "pictures " + list + " " + sources + "/styles.txt " + built + "/fonts " + (folder_ / "out").string() + " " +
           (folder_ / "record").string();
  }

  const fs::path folder_ = fs::temp_directory_path() / ("pack-test-" + std::to_string(getpid()));
};

// Gives 0 for a pixel that is as good as transparent (alpha below 3), else the four channels
// divided by 8, a byte for each: 255, 16, 0, 255 becomes 31 | 2 << 8 | 0 << 16 | 31 << 24.
uint32_t pixelOf(const Image& image, int x, int y) {
  const uint8_t* pixel = &image.pixels[(static_cast<size_t>(y) * image.width + x) * 4];
  return pixel[3] < 3 ? 0U : pixel[0] / 8U | pixel[1] / 8U << 8 | pixel[2] / 8U << 16 | pixel[3] / 8U << 24;
}

}  // namespace

TEST_F(PackTest, EngineReadsEveryPictureSheetMapAndFigure) {
  int seen = 0;
  for (const auto& entry : fs::recursive_directory_iterator(QUEN_PACK)) {
    const std::string name = entry.path().lexically_relative(QUEN_PACK), kind = entry.path().extension();
    SCOPED_TRACE(name);
    if (kind == ".png" || kind == ".jpg") {
      EXPECT_TRUE(Image::load(name));
    } else if (kind == ".plist") {
      EXPECT_TRUE(frames::load(name));
    } else if (kind == ".tmx") {
      EXPECT_NE(TileMap::create(name), nullptr);
    } else if (kind == ".ExportJson") {
      const std::string figure = name.substr(0, name.rfind('.'));
      EXPECT_TRUE(Skeleton::load(figure + "0.png", figure + "0.plist", name));
      EXPECT_NE(Skeleton::create(entry.path().stem()), nullptr);
    } else {
      continue;
    }
    ++seen;
  }
  // A wrong or empty folder would otherwise pass without a single check.
  EXPECT_GT(seen, 100);
}

TEST_F(PackTest, FramesOfASheetLieWhereTheyWereDrawn) {
  const std::string drawing = "\n  rect 3 20 11 7 fill=crimson\n  ellipse 30 9 9 6 fill=jade\n";
  const std::string list =
      write("list.txt", "folder alone\none.png 50x40" + drawing + "sheet some.plist\nother_%02d.png*3 9x9" +
                            "\n  rect 0 0 9 i+1 fill=gold\none.png 50x40" + drawing);
  bool done = false;
  EXPECT_EQ(runTool(drawWords(list), done), "");
  ASSERT_TRUE(done);
  ASSERT_TRUE(frames::load("some.plist"));
  EXPECT_NE(frames::find("other_03.png"), nullptr);
  EXPECT_EQ(frames::find("other_04.png"), nullptr);
  const SpriteFrame* frame = frames::find("one.png");
  ASSERT_NE(frame, nullptr);
  const Image alone = Image::load("alone/one.png"), sheet = Image::load("some.png");
  ASSERT_TRUE(alone && sheet);
  EXPECT_EQ(frame->getSize().width, 50);
  EXPECT_EQ(frame->getSize().height, 40);

  const Rect kept = frame->getTrimmedBox();
  // Proves that the sheet really trimmed the picture, while getSize() above still tells the drawn
  // 50x40.
  EXPECT_LT(kept.size.width, 50);
  for (int y = 0; y < 40; ++y) {
    for (int x = 0; x < 50; ++x) {
      const bool inside = x >= kept.minX() && x < kept.maxX() && y >= kept.minY() && y < kept.maxY();
      // Shift from the picture to the sheet: if the box starts at x = 3 and lies at x = 100 in the
      // sheet, `left` is 97 and pixel 3 is found at 100. Outside the box the sheet isn't read, as
      // other pictures may lie there.
      const int left = static_cast<int>(frame->getRect().minX() - kept.minX());
      const int top = static_cast<int>(frame->getRect().minY() - kept.minY());
      EXPECT_EQ(pixelOf(alone, x, y) != 0, inside && pixelOf(sheet, x + left, y + top) != 0) << x << ", " << y;
    }
  }
}

TEST_F(PackTest, MistakesAreNamedWithTheirLine) {
  const struct {
    const char *kind, *text, *complaint;
  } cases[] = {
      {"dictionary", "key | a\n1 | 2\n1 | 3\n", ":3: the row's key \"1\""},
      {"dictionary", "key | a\n1 | 2 | 3\n", ":2: 3 cells for 2 columns"},
      {"properties", "a = b\nnothing\n", ":2: neither"},
      {"walkmap", "map 80x80 cells 40x40\nx.\nx\n", ":3: needs 2 cells"},
      {"copy", "{\"a\": [1,\n2", ":2: "},
      {"pictures", "a.png 40x40 button\nb.png 40x40 buton\n", ":2: no style and no shape"},
      {"pictures", "a.png 40x40 button hue=nocolour\n", ":1: in this button"},
      {"pictures", "a.png 40x40\n  rect 0 0 w/0 h fill=gold\n", ":2: \"w/0\" is no number"},
      {"pictures", "a.png 40x40\na.png 40x40\n", ":2: a.png is there already"},
  };
  for (const auto& [kind, text, complaint] : cases) {
    SCOPED_TRACE(text);
    const std::string source = write(kind == std::string("copy") ? "source.json" : "source.txt", text);
    bool done = true;
    const std::string said = runTool(
        kind == std::string("pictures") ? drawWords(source) : kind + (" " + source) + " " + (folder_ / "x").string(),
        done);
    EXPECT_FALSE(done);
    // The complaint starts with the line, so it must follow the source's path directly, as in
    // "source.txt:3: ...".
    EXPECT_NE(said.find(source + complaint), std::string::npos) << said;
  }
}
