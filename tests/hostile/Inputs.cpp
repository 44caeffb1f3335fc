// Texts of other players and files that arrive by update: however small and nasty, each is done with at once and
// within a few tens of megabytes.

#include <algorithm>
#include <atomic>
#include <ctime>
#include <functional>

#include "engine/draw/Label.h"
#include "engine/ui/Skeleton.h"
#include "engine/ui/TileMap.h"
#include "module/JsonView/QNUIEdit.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNRichText.h"
#include "module/common/update/QNBlockList.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNSocketController.h"
#include "module/model/QNVmb.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "support/Ink.h"
#include "support/PanelTest.h"
#include "support/game/PlayTest.h"

using namespace engine;

// The sanitizer's; null without one.
extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                                       void (*)(const volatile void*));

namespace {

// The most megabytes that were in use at once meanwhile, beyond those before.
double megabytesFor(const std::function<void()>& work) {
  // The allocation hook is a plain function pointer and can capture nothing, so the peak has to be
  // static. It is atomic because memory may be taken on several threads.
  static std::atomic<size_t> most;
  static constexpr auto look = [] { most = std::max(most.load(), __sanitizer_get_current_allocated_bytes()); };
  // The hooks are installed once, with the first call. Without a sanitizer canCount stays false
  // and the result is 0, so the memory limits of the tests hold by themselves and only the other
  // checks count.
  static const bool canCount =
      __sanitizer_install_malloc_and_free_hooks &&
      __sanitizer_install_malloc_and_free_hooks(
          [](const volatile void*, size_t size) { size > 50'000 ? look() : void(); }, [](const volatile void*) {});
  // The peak starts at the present use and can only grow, so the unsigned difference below never
  // wraps around. Only blocks over 50,000 bytes make the hook look; smaller ones are counted at
  // the next look.
  const size_t before = most = canCount ? __sanitizer_get_current_allocated_bytes() : 0;
  work();
  // Catches the many small blocks that are still held when the work ends.
  if (canCount) look();
  return static_cast<double>(most - before) / 1e6;
}

// The separator goes before each piece but the first: three times {} with a comma gives {},{},{}
// and zero times gives an empty text.
std::string repeated(int times, const std::function<std::string(int)>& piece, const std::string& between = "") {
  std::string all;
  for (int i = 0; i < times; ++i) all += (i > 0 ? between : "") + piece(i);
  return all;
}
std::string repeated(int times, const std::string& piece, const std::string& between = "") {
  return repeated(
      times, [&piece](int) { return piece; }, between);
}

// Each helper wraps a nasty fragment in the smallest valid file or node and sends it through the
// ordinary loader. A null result is allowed and means that the input was refused.
class Hostile : public PanelTest {
 protected:
  Node* layout(const std::string& child) const {
    write("bad.json", R"({"size": [100, 100], "children": [)" + child + "]}");
    // Each layout is written under the same name, so the caches are purged after the write and
    // before the load.
    Director::get().purgeCaches();
    return QNUIEdit::create("bad.json");
  }
  // The name inside the file has to be the one given to create. A file that does not load gives
  // null, and then nothing is put on the board.
  Node* skeleton(const std::string& bones, const std::string& movements) const {
    write("bad.json", R"({"name": "bad", "bones": [)" + bones + R"(], "movements": [)" + movements + "]}");
    return Skeleton::load("", "", "bad.json") ? Skeleton::create("bad") : nullptr;
  }
  // All of one tile.
  Node* tileMap(int cells, int grid, int tile, int layers) const {
    // Gives both sides the same size: "tile" and 80 become tilewidth="80" tileheight="80", and an
    // empty kind gives plain width and height.
    const auto sizes = [](const char* kind, int size) {
      return QNFormat::text(R"( %swidth="%d" %sheight="%d")", kind, size, kind, size);
    };
    // Each cell holds 1, which is the tileset's firstgid, so the whole layer shows its first tile.
    // The list ends with a comma too.
    const std::string layer = R"(<layer><data encoding="csv">)" + repeated(cells * cells, "1,") + "</data></layer>";
    write("bad.tmx", "<map" + sizes("", cells) + sizes("tile", grid) + R"(><tileset firstgid="1")" +
                         sizes("tile", tile) + R"(><image source="panelkit/public/zhongdi4.png"/></tileset>)" +
                         repeated(layers, layer) + "</map>");
    return TileMap::create("bad.tmx");
  }
  static Node* richText(const std::string& text, float width = 1200) {
    QNRichText* node = QNRichText::create(text, "Arial", 24);
    node->setDimensions({width, 700});
    return node;
  }

 private:
  Surface surface_;
};

TEST_F(Hostile, TextsAndFilesEndAtOnce) {
  // Only 651 characters, but 350 letters wide and 301 lines high, so that a picture of the whole
  // box is far larger than the text suggests.
  const std::string wideAndHigh = std::string(350, 'W') + std::string(300, '\n') + "W";
  const struct {
    // A make that returns null has nothing to draw. Where told stays null, no refusal is looked
    // for in the log.
    const char* what;
    std::function<Node*()> make;
    const char* told = nullptr;  // in one line of the log
  } cases[] = {
      {"a wide and high text",
       [&] {
         Label* label = Label::create(wideAndHigh, "Arial", 24);
         label->setShadow(Shadow{{2, -2}, 125, 1, {}});
         return label;
       }},
      {"two dozen such names",
       [&] {
         Node* crowd = Node::create();
         for (int i = 0; i < 24; ++i) {
           QNStageObject* figure = QNStageObject::create("liucunzhang");
           // The number in front makes 24 different texts, so that no single picture can serve
           // them all.
           figure->setName(std::to_string(i) + wideAndHigh);
           crowd->addChild(figure);
         }
         return crowd;
       }},
      {"the longest text of a message",
       [] {
         // The character takes three bytes in UTF-8, so this is a text of 63,000 bytes.
         return Label::create(repeated(21'000, "国"), "Arial", 30, {600, 0});
       },
       "take too much room"},
      {"the same in one line", [] { return Label::create(repeated(21'000, "国"), "Arial", 200); }},
      {"a title", [&] { return QNGradualFont::createTitle(repeated(50, std::string(70, 'W'), "\n")); }},
      {"every size and stroke",
       [] {
         // 57 sizes by 9 strokes, each in a piece of its own: piece 0 asks for size 8 and stroke
         // 1, piece 512 for size 64 and stroke 9.
         return richText(
             repeated(57 * 9, [](int i) { return QNFormat::text("#s%d#k%dFF0000x#k", 8 + i / 9, 1 + i % 9); }));
       }},
      {"nothing but new lines", [] { return richText(repeated(32'000, "#n")); }, "are too many"},
      {"a rich line wider than any picture", [] { return richText(repeated(400, "国"), 20'000); }, "is too wide"},

      {"a tiled picture with a huge scale",
       [&] { return layout(R"({"kind": "picture", "tag": 10001, "picture": "UI/common/gold.png", "scale": 9000})"); },
       "repeated too often"},
      {"labels with huge boxes",
       [&] {
         return layout(repeated(
             20, [](int i) { return QNFormat::text(R"({"kind": "label", "text": "%d", "box": [90000, 90000]})", i); },
             ","));
       }},
      {"a picture that never ends", [&] { return layout(R"({"kind": "picture", "picture": "/dev/zero"})"); },
       "/dev/zero"},
      {"a tile map with a tiny grid", [&] { return tileMap(600, 1, 1, 1); }, "too fine"},
      {"with many layers", [&] { return tileMap(10, 80, 80, 500); }, "too many layers"},
      {"with tiles far larger than its grid", [&] { return tileMap(100, 8, 240, 1); }, "lie on each other"},
      {"a skeleton with many bones and movements",
       [&] {
         const auto bone = [](int i) { return QNFormat::text(R"({"name": "%d"})", i); };
         return skeleton(repeated(5000, bone, ","), repeated(5000, "{}", ","));
       },
       "too many bones"},
      {"with long names and many keys",
       [&] {
         // If each of the 20,000 keys held a copy of the 50,000 letters, that would come to a
         // gigabyte from a file of about a tenth of a megabyte.
         return skeleton(R"({"name": "a", "picture": ")" + std::string(50'000, 'x') + "\"}",
                         R"({"bones": {"a": [)" + repeated(20'000, "{}", ",") + "]}}");
       },
       "too long"},
      {"a walk map one cell wide",
       [&] {
         // After the four letters come 16-bit numbers, low byte first: 1 column and 65,535 rows.
         // The length 12 is given because the header contains zero bytes. 9000 bytes are enough
         // for one bit per cell, which needs 8192.
         write("bad.vmb", std::string("VMB?\1\0\xff\xff\1\0\1\0", 12) + std::string(9000, '\0'));
         if (const Ptr<QNVmb> ground = QNVmb::create("bad.vmb")) ground->getPathPoints({0.5f, 1}, {0.5f, 65'000});
         return nullptr;
       },
       "load error 5"},
      {"the longest one, with a corridor winding through it",
       [&] {
         constexpr int kColumns = 19, kRows = 4096;
         std::string bits(kColumns * kRows / 8 + 1, '\0');
         for (int cell = 0; cell < kColumns * kRows; ++cell) {
           // Each odd column is a wall with a single gap, in the first row for columns 1, 5, 9 and
           // so on, and in the last row for 3, 7, 11 and 15. The way from column 0 to 18 thus runs
           // the full height eight times, about 32,760 steps.
           const int column = cell % kColumns, gap = column % 4 == 1 ? 0 : kRows - 1;
           // A set bit is a wall, and bits count from the lowest. Cell 20 is column 1 of row 1:
           // not the gap, so bit 4 of byte 2 is set.
           if (column % 2 == 1 && cell / kColumns != gap) bits[cell / 8] |= static_cast<char>(1 << cell % 8);
         }
         // The same header with 0x13 = 19 columns and 0x1000 = 4096 rows. This map is valid, so it
         // must load and a path must be found.
         write("bad.vmb", std::string("VMB?\x13\0\0\x10\1\0\1\0", 12) + bits);
         EXPECT_FALSE(QNVmb::create("bad.vmb")->getPathPoints({0.5f, 0.5f}, {18.5f, 0.5f}).empty());
         return nullptr;
       }},
      {"blocks of nearly 2^63 bytes",
       [&] {
         // Each size is 7 below the largest signed 64-bit number, so adding any two of them as
         // such overflows.
         const auto block = [](int i) {
           return QNFormat::text(
               "<key>%d</key><dict><key>size</key><string>9223372036854775800</string>"
               "<key>md5</key><string>0</string></dict>",
               i + 1);
         };
         write("bad.xml", "<plist><dict>" + repeated(3, block) + "</dict></plist>");
         EXPECT_FALSE(QNBlockList().read("bad.xml"));
         return nullptr;
       },
       "is missing or damaged"},
  };
  // Both fonts are loaded before the first measurement, or their memory and time would be charged
  // to the first case.
  Label::create("the font is read", "Arial", 20);
  QNGradualFont::createTitle("and so is this one");
  step();
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const std::clock_t start = std::clock();
    // The step belongs to the measured work, since part of the cost may arise only when the node
    // is drawn.
    const double megabytes = megabytesFor([&] {
      if (Node* node = each.make()) board->addChild(node);
      step();
    });
    EXPECT_LT(megabytes, 60);
    // std::clock counts the processor time of this process, so waiting for other programs hardly
    // matters.
    EXPECT_LT(std::clock() - start, 10 * CLOCKS_PER_SEC) << "with room for the sanitizers and a crowded machine";
    if (each.told) {
      EXPECT_GE(logged(each.told), 1u);
    }
    // The board is emptied after the measurement, so that the next case starts without this one's
    // nodes.
    board->removeAllChildren();
    step();
  }
}

class Flood : public PlayTest {};

TEST_F(Flood, PushesForAClosedScreenTakeLittleMemory) {
  enterNew();
  write("xml/staticXml/logConfig.xml", "<plist><dict><key>filterOn</key><string>1</string></dict></plist>");
  files::setSearchPaths(files::getSearchPaths());
  QNModel::forgetLogFilter();  // the test would keep a line for each
  Quen::Msg::SvrMsg push;
  push.mutable_msghead()->set_msgid(Quen::Msg::CS_MSG_BEAUTY_INFO_CHANGE);
  push.mutable_msghead()->set_msgact(0);
  const std::string bytes = repeated(150'000, practice::frame(push.SerializeAsString()));
  // Entering the game has read bytes already, so the goal is counted from there.
  const uint64_t end = model->socketController->getBytesRead() + bytes.size();
  const double megabytes = megabytesFor([&] {
    server.pushBytes(bytes);
    // Waiting inside the measured work makes the bytes that queue up unread count as well.
    EXPECT_TRUE(await([&] { return model->socketController->getBytesRead() >= end; }));
  });
  EXPECT_LT(megabytes, 20);
}

TEST_F(Hostile, ASmallTextStandsInItsPlaceInAHugeBox) {
  Label* label = Label::create("国", "Arial", 40, {8000, 8000}, HAlign::Right, VAlign::Bottom);
  label->setAnchor({1, 0});
  label->setPosition(100, 0);
  // With its anchor at the lower right corner, the box ends at x = 100 and y = 0. The clip leaves
  // only the 40 by 50 points where a character of size 40 in that corner must be.
  board->setClip(Rect{60, 0, 40, 50});
  board->addChild(label);
  // The picture has to be about as large as the character, not 8000 wide, and the ink within the
  // clip proves that it still stands in its corner.
  EXPECT_LT(label->getTexture()->getSize().width, 100);
  EXPECT_GT(inkOf(label), 400);
}

TEST_F(Hostile, NamesNeverLeaveTheResources) {
  write("inner/a.txt", "a");
  write("secret.txt", "b");
  const std::string folder = files::getWritablePath();
  // The files are written before the writable path moves into inner, so secret.txt lies one folder
  // above what may be read from here on.
  files::setWritablePath(folder + "inner");
  files::setSearchPaths({folder + "inner"});
  // The folder has to exist, because the system resolves deep/.. only through a real folder.
  std::filesystem::create_directory(folder + "inner/deep");
  std::filesystem::create_symlink("/dev/zero", folder + "inner/endless");
  // Dots and full paths are allowed as long as they end up inside.
  for (const std::string& name : {std::string("deep/../a.txt"), files::fullPath("a.txt")})
    EXPECT_EQ(files::read(name), "a");
  // Outside by dots, by dots behind a real folder, by a full path and by a full path with dots;
  // the last is a link inside that leads to a device.
  for (const std::string& name : {std::string("../secret.txt"), std::string("deep/../../secret.txt"),
                                  folder + "secret.txt", folder + "inner/../secret.txt", std::string("endless")}) {
    EXPECT_FALSE(files::exists(name)) << name;
  }
}

TEST_F(Hostile, CellsThatAreNoNumbersReadAsZero) {
  // Not only what is no number or too large for a float counts as zero: -4e9 would fit a float but
  // lies beyond a 32-bit integer.
  for (const char* cell : {"nan", "-nan", "inf", "1e999", "1e300", "-4e9"})
    EXPECT_EQ(QNTextReader::toFloat(cell), 0) << cell;
  EXPECT_EQ(QNTextReader::toFloat("-12.5"), -12.5f);
}

TEST_F(Hostile, AWriteClearsAwayWhatAKilledOneLeft) {
  write("settings.txt.unfinished-a1B2c3", "half");
  // The leftover has the target's name with an ending of its own, and writing the target removes
  // it.
  ASSERT_TRUE(files::writeWhole(files::getWritablePath() + "settings.txt", "whole"));
  EXPECT_FALSE(files::exists("settings.txt.unfinished-a1B2c3"));
}

TEST_F(Hostile, AStageTakesItsObjectsFromTheTableBesideTheXml) {
  write("xml/scene10.xml", "<plist><dict/></plist>");
  // The old model is dropped so that a new one reads the stage again. As the XML is empty now,
  // more than two entries can only come from elsewhere.
  QNGlobal::deleteModel();
  EXPECT_GT(QNGlobal::createModel()->getStageDicByKey(10)->count(), 2u);
}

}  // namespace
