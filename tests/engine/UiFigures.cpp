/*
 * Loads skeletons and tile maps from small files written by each test, then checks their movement,
 * drawing and handling of bad input. Skeleton tests step the clock by hand, so rotations,
 * opacities and events can be worked out from the keys. Map tests build TMX text around one
 * picture of two tiles and, for the drawing, compare pixels of a real picture. For both formats a
 * damaged file must give no object and exactly one log line that names the file.
 */
#include <cstring>

#include "UiFixture.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Skeleton.h"
#include "engine/ui/TileMap.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

using SkeletonTest = UiTest;

// "open" lasts 2 seconds, up to its last key, and doesn't loop. "sway" names its length itself, as
// its only key is at 0.5, and loops. The two move different bones, which shows what becomes of a
// bone that the next movement leaves alone.
constexpr const char* kBox = R"({"name": "Box", "size": [200, 100],
  "bones": [{"name": "box", "picture": "box.png"},
            {"name": "lid", "parent": "box", "picture": "lid.png", "position": [0, 40], "anchor": [0, 0]}],
  "movements": [
    {"name": "open", "bones": {"lid": [{"at": 0}, {"at": 1, "rotation": 90, "opacity": 55}, {"at": 2, "picture": ""}]}},
    {"name": "sway", "loop": true, "seconds": 1, "bones": {"box": [{"at": 0.5, "position": [10, 0]}]}}]})";

class MapTest : public UiTest {
 protected:
  // Two tiles of 16 × 16: red, green / blue, white in quarters, and plain grey.
  MapTest() {
    Image image = plain(32, 16, {128, 128, 128, 255});
    for (int y = 0; y < 16; ++y) {
      for (int x = 0; x < 16; ++x) {
        // Quarters count from the top left, row by row: x = 9, y = 3 gives 0 * 2 + 1, which is
        // green. Four different colours make every turn and mirroring tell itself apart.
        const int quarter = (y / 8) * 2 + x / 8;
        const uint8_t color[4][4] = {{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}, {255, 255, 255, 255}};
        std::memcpy(&image.pixels[static_cast<size_t>(y * 32 + x) * 4], color[quarter], 4);
      }
    }
    image.savePng(pathOf("tiles.png"));
  }

  // Wraps data for the one layer "ground" into a whole map. With the default head it takes 3 × 2 =
  // 6 tiles, and other heads are for maps with bad sizes.
  static std::string map(const std::string& data, const std::string& encoding = R"(encoding="csv")",
                         const std::string& head = R"(width="3" height="2" tilewidth="16" tileheight="16")") {
    return "<map orientation=\"orthogonal\" " + head +
           R"(><tileset firstgid="1" tilewidth="16" tileheight="16"><image source="tiles.png"/></tileset>)"
           R"(<layer name="ground"><data )" +
           encoding + ">" + data + "</data></layer></map>";
  }
};

}  // namespace

TEST_F(SkeletonTest, MovesItsBonesAndTellsHowItEnds) {
  addFrame("box.png", 80, 60);
  addFrame("lid.png", 80, 20);
  write("box.json", kBox);
  ASSERT_TRUE(Skeleton::load("", "", "box.json"));
  Skeleton* skeleton = Skeleton::create("Box");
  ASSERT_TRUE(skeleton);
  scene->addChild(skeleton);
  std::string events;
  skeleton->setListener([&](Skeleton::Event event, const std::string& movement) {
    const char* names[] = {" start ", " complete ", " loop "};
    events += names[static_cast<int>(event)] + movement;
  });
  const Node* lid = skeleton->getBone("lid");
  const auto* picture = dynamic_cast<Sprite*>(lid->getChildren()[0].get());

  skeleton->play(0);
  step(0.5);
  // Halfway between the keys at 0 and 1: the rotation goes from 0 to 90, and the opacity from 255
  // to 55, which gives 155.
  EXPECT_FLOAT_EQ(lid->getRotation(), 45);
  EXPECT_EQ(picture->getOpacity(), 155);
  EXPECT_EQ(picture->getFrame(), frames::find("lid.png"));
  // Now 2.5 seconds in and past the end. The last key names only an empty picture, so the rotation
  // of 90 from the key before stays.
  step(2);
  EXPECT_FLOAT_EQ(lid->getRotation(), 90);
  EXPECT_EQ(picture->getFrame(), nullptr);
  EXPECT_FALSE(skeleton->isPlaying());
  EXPECT_EQ(events, " start open complete open");

  events.clear();
  EXPECT_FALSE(skeleton->isMovementLooping("open"));
  skeleton->play("open", Skeleton::Loop::Forever);
  step(2.5);
  // 2.5 seconds are one full round of 2 and then 0.5 of the next, hence 45 again and one loop
  // event.
  EXPECT_FLOAT_EQ(lid->getRotation(), 45);
  EXPECT_TRUE(skeleton->play("sway"));
  EXPECT_EQ(lid->getRotation(), 0);  // back where nothing moves it
  step(1.1);
  // The argument wins over the loop flag in the file, so the movement completes after its one
  // second.
  skeleton->play("sway", Skeleton::Loop::Once);
  step(1.1);
  // "open" is cut off by "sway" and so has no complete event.
  EXPECT_EQ(events, " start open loop open start sway loop sway start sway complete sway");

  skeleton->setListener([&](Skeleton::Event event, const std::string&) {
    // The listener takes the skeleton out of the scene while it is being stepped, and the step has
    // to survive that.
    if (event == Skeleton::Event::Complete) skeleton->removeFromParent();
  });
  skeleton->play("open");
  step(3);
  EXPECT_TRUE(scene->getChildren().empty());
}

TEST_F(SkeletonTest, ADamagedDescriptionIsOneLogLine) {
  // In order: broken JSON, no name, a bone that is its own parent, a bone name used twice, a
  // movement of an unknown bone, keys that are no list, times that run backwards, and a time far
  // too large.
  const std::vector<std::string> cases{
      "{",
      R"({"bones": []})",
      R"({"name": "a", "bones": [{"name": "x", "parent": "x"}]})",
      R"({"name": "a", "bones": [{"name": "x"}, {"name": "x"}]})",
      R"({"name": "a", "movements": [{"bones": {"x": []}}]})",
      R"({"name": "a", "bones": [{"name": "x"}], "movements": [{"bones": {"x": 5}}]})",
      R"({"name": "a", "bones": [{"name": "x"}], "movements": [{"bones": {"x": [{"at": 2}, {"at": 1}]}}]})",
      R"({"name": "a", "bones": [{"name": "x"}], "movements": [{"bones": {"x": [{"at": 1e30}]}}]})",
  };
  for (const std::string& json : cases) {
    write("bad.json", json);
    lines().clear();
    EXPECT_FALSE(Skeleton::load("", "", "bad.json")) << json;
    ASSERT_EQ(lines().size(), 1u) << json;
    EXPECT_TRUE(lines()[0].starts_with("skeleton bad.json: damaged: ")) << lines()[0];
  }
  // Most cases name their skeleton "a" before the damage comes, yet nothing of them may stay
  // registered.
  EXPECT_EQ(Skeleton::create("a"), nullptr);
}

TEST_F(MapTest, DrawsTilesAsTheyAreTurned) {
  const Surface surface({1280, 720});
  ASSERT_TRUE(surface.isOpen());
  // Plain, mirrored, upside down / turned right, mirrored at the diagonal, grey.
  const std::string csv = "1,2147483649,1073741825,\n2684354561,536870913,2";
  write("a.tmx", map(csv));
  TileMap* shown = TileMap::create("a.tmx");
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->getContentSize(), (Size{48, 32}));
  EXPECT_TRUE(shown->getLayer("ground"));
  EXPECT_FALSE(shown->getLayer("sky"));
  shown->setPosition(100, 100);
  shown->setScale(2);
  scene->addChild(shown);
  step();
  const Image image = takePicture();
  // Each text lists the quarters at top left, top right, bottom left and bottom right. The turn to
  // the right brings blue to the top left and red beside it, hence "brwg".
  const std::string expected[6] = {"rgbw", "grwb", "bwrg", "brwg", "rbgw", "...."};
  for (int tile = 0; tile < 6; ++tile) {
    std::string seen;
    for (int quarter = 0; quarter < 4; ++quarter) {
      const int x = 100 + tile % 3 * 32 + (quarter % 2 ? 30 : 1);
      // Pictures count rows from the top, while the map stands 100 above the bottom and is 64
      // high, so its top is row 556. Tiles are 32 wide at scale 2, and the samples lie near their
      // corners. Tile 4 is read at x 133 and 162, y 589 and 618.
      const int y = 720 - 100 - 64 + tile / 3 * 32 + (quarter / 2 ? 30 : 1);
      const Color4 color = pixelAt(image, x, y);
      seen += color == Color4{255, 0, 0, 255}       ? 'r'
              : color == Color4{0, 255, 0, 255}     ? 'g'
              : color == Color4{0, 0, 255, 255}     ? 'b'
              : color == Color4{255, 255, 255, 255} ? 'w'
                                                    : '.';
    }
    EXPECT_EQ(seen, expected[tile]) << "tile " << tile;
  }
}

TEST_F(MapTest, ReadsAllFormsOfData) {
  // A tile set in a file of its own. The map that uses it also lists its tiles as elements and
  // leaves out the layer's name.
  write("set.tsx", R"(<tileset tilewidth="16" tileheight="16"><image source="tiles.png"/></tileset>)");
  const std::string outside =
      R"(<map width="1" height="1" tilewidth="16" tileheight="16"><tileset firstgid="1" source="set.tsx"/>)"
      R"(<layer><data><tile gid="2"/></data></layer></map>)";
  const std::vector<std::string> cases{
      map("1,2,1,2,1,2"),
      map("AQAAAAIAAAABAAAAAgAAAAEAAAACAAAA", R"(encoding="base64")"),
      map("eJxjZGBgYAJiRjQaAACQAAo=", R"(encoding="base64" compression="zlib")"),
      outside,
  };
  for (const std::string& tmx : cases) {
    write("a.tmx", tmx);
    EXPECT_TRUE(TileMap::create("a.tmx")) << tmx;
  }
}

TEST_F(MapTest, ADamagedMapIsOneLogLine) {
  std::string deep;
  // Half a million characters of open elements. A reader that calls itself for each level could
  // run out of stack here instead of reporting damage.
  for (int i = 0; i < 100000; ++i) deep += "<map>";
  // The 3 × 2 map needs six numbers, so two and seven are both wrong. The others include a number
  // beyond 32 bits, zlib data that stops early, a compression that isn't supported, a size whose
  // product overflows 32 bits, a negative tile width and a tile set that doesn't exist.
  const std::vector<std::string> cases{
      "",
      "<map",
      deep,
      "<other/>",
      "<map/>",
      map("1,2"),
      map("1,2,1,2,1,2,1"),
      map("1,2,x,2,1,2"),
      map("99999999999,2,1,2,1,2"),
      map("eJxjZGBgYAJiRjQa", R"(encoding="base64" compression="zlib")"),
      map("AQAAAA==", R"(encoding="base64" compression="zstd")"),
      map("1", R"(encoding="csv")", R"(width="2000000000" height="2000000000" tilewidth="16" tileheight="16")"),
      map("1", R"(encoding="csv")", R"(width="1" height="1" tilewidth="-16" tileheight="16")"),
      R"(<map width="1" height="1" tilewidth="16" tileheight="16"><tileset firstgid="1" source="none.tsx"/></map>)",
  };
  for (const std::string& tmx : cases) {
    write("a.tmx", tmx);
    lines().clear();
    // Only the start of the text is printed, as the deep case would flood the output.
    EXPECT_EQ(TileMap::create("a.tmx"), nullptr) << tmx.substr(0, 300);
    ASSERT_EQ(lines().size(), 1u) << tmx.substr(0, 300);
    EXPECT_TRUE(lines()[0].starts_with("tile map a.tmx: ")) << lines()[0];
  }
}
