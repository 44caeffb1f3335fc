/*
 * Writes pictures and sheets to a temporary folder, loads them through the engine, draws them and
 * compares pixels read back from the surface with the colours that went in. The fixture makes that
 * folder the search path and collects log lines in a list at file scope, so a test can count what
 * a damaged file reports. Loaded textures and frames lie in caches that outlast a scene, which is
 * why some tests empty them by hand. What a test sees depends on the order of writing, creating,
 * stepping and taking the picture, since several effects show from the second frame on.
 */
#include <filesystem>
#include <fstream>

#include "engine/base/Log.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Renderer.h"
#include "engine/services/Files.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"

#ifdef QUEN_ADDRESS_SANITIZER
// The sanitizer's own; not every compiler ships a header for it.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*, size_t),
                                                         void (*onFree)(const volatile void*));
#endif

using namespace engine;

namespace {

// Shared by the tests in this file, as the listener captures nothing. A test that counts lines has
// to clear it right before the calls it counts.
std::vector<std::string> logged;

// A folder of pictures and sheets that the test writes.
class DrawPictures : public EngineTest {
 protected:
  DrawPictures() {
    // mkdtemp fills in the six X in place, so it needs a writable buffer and not a temporary path.
    std::string name = (std::filesystem::temp_directory_path() / "pictures-XXXXXX").string();
    // The closing slash lets the other methods append a file name as it is.
    folder_ = std::string(mkdtemp(name.data())) + "/";
    files::setSearchPaths({folder_});
    logged.clear();
    // Each line is copied into a string of its own, so it can still be read after the call that
    // logged it.
    setLogListener([](std::string_view line) { logged.emplace_back(line); });
  }
  ~DrawPictures() override {
    // Listener and search path belong to the whole program, so they are reset here and not left
    // pointing at a folder that is gone.
    setLogListener(nullptr);
    files::setSearchPaths({});
    std::filesystem::remove_all(folder_);
  }

  // Binary mode keeps the bytes of a picture unchanged. The stream is a temporary, so the file is
  // flushed and closed before the next statement of a test reads it.
  void write(const std::string& name, const std::string& bytes) const {
    std::ofstream(folder_ + name, std::ios::binary) << bytes;
  }
  // Goes through the search path, as the engine's own loading does. A file that can't be read
  // gives an empty string, the same as an empty file.
  std::string read(const std::string& name) const { return files::read(name).value_or(""); }

  // 20 × 10, each quarter in a colour of its own; left out of the turned copy beside it is nothing.
  void writeSheet(const std::string& frames, const std::string& metadata) const {
    // All bytes start at zero, so whatever the two copies don't cover is transparent. The upright
    // copy fills x 0 to 19 and y 0 to 9, the turned one x 20 to 29 and y 0 to 19.
    Image image{40, 40, std::vector<uint8_t>(40 * 40 * 4)};
    for (int y = 0; y < 10; ++y) {
      for (int x = 0; x < 20; ++x) {
        // For the turned copy, the upper left pixel (0, 0) goes to (29, 0), its upper right, and
        // the lower right (19, 9) goes to (20, 19), its lower left.
        const Color4 color = quarter(x, y);
        set(image, x, y, color);
        set(image, 20 + 9 - y, x, color);  // turned clockwise, at (20, 0)
      }
    }
    // A failed ASSERT leaves just this function, which therefore has to return void; the calling
    // test runs on.
    ASSERT_TRUE(image.savePng(folder_ + "sheet.png"));
    write("sheet.plist", "<?xml version=\"1.0\"?><plist version=\"1.0\"><dict><key>frames</key><dict>" + frames +
                             "</dict><key>metadata</key><dict>" + metadata + "</dict></dict></plist>");
  }
  // Counts y from the top, as the picture does. Red tells left from right and green tells top from
  // bottom, so a frame that is mirrored or turned the wrong way gives a wrong colour: quarter(2,
  // 1) is {255, 255, 100}, quarter(17, 8) is {0, 0, 100}.
  static Color4 quarter(int x, int y) {
    return {static_cast<uint8_t>(x < 10 ? 255 : 0), static_cast<uint8_t>(y < 5 ? 255 : 0), 100, 255};
  }
  // Rows lie top first with four bytes to a pixel: in a picture 40 wide, (21, 1) begins at byte
  // (40 + 21) * 4 = 244. The caller keeps x and y within the picture.
  static void set(Image& image, int x, int y, Color4 color) {
    uint8_t* pixel = &image.pixels[static_cast<size_t>(y * image.width + x) * 4];
    pixel[0] = color.r, pixel[1] = color.g, pixel[2] = color.b, pixel[3] = color.a;
  }

  // What the window shows at a point, y up.
  Color4 shownAt(const Image& picture, int x, int y) const { return pixelAt(picture, x, picture.height - 1 - y); }

  std::string folder_;
};

// One named dictionary of a property list. The rest is pasted in without escaping, so it has to be
// well formed already.
std::string entry(const std::string& name, const std::string& rest) {
  return "<key>" + name + "</key><dict>" + rest + "</dict>";
}

// The result holds exactly width × height × 4 bytes, 160000 for 200 × 200, which the test about
// room relies on.
Image plain(int width, int height, Color4 color) {
  Image image{width, height, {}};
  for (int i = 0; i < width * height; ++i) {
    image.pixels.insert(image.pixels.end(), {color.r, color.g, color.b, color.a});
  }
  return image;
}

}  // namespace

TEST_F(DrawPictures, DamagedFilesGiveNullAndOneLineThatNamesThem) {
  ASSERT_TRUE(plain(30, 30, {1, 2, 3, 255}).savePng(folder_ + "whole.png"));
  const std::string whole = read("whole.png");
  std::string huge = whole;
  // PNG keeps both numbers with the highest byte first, so 30 becomes 0x7f00001e, more than two
  // billion. Their product doesn't fit into 32 bits, and no such picture could be held in memory.
  huge[16] = huge[20] = 0x7f;  // width and height in the head
  // A PNG has 8 bytes of signature and 25 of head, so 40 bytes keep the head whole and cut what
  // follows, while 10 end within the head. The last entry gives its length because it contains a
  // zero byte, at which a plain C string would end.
  const std::pair<std::string, std::string> cases[] = {
      {"empty.png", ""},
      {"text.png", "no picture at all"},
      {"huge.png", huge},
      {"cut.png", whole.substr(0, 40)},
      {"head.png", whole.substr(0, 10)},
      {"photo.jpg", std::string("\xff\xd8\xff\xe0\x00\x02\xff\xc0", 8)},
  };
  for (const auto& [name, bytes] : cases) {
    SCOPED_TRACE(name);
    write(name, bytes);
    logged.clear();
    EXPECT_EQ(Sprite::create(name), nullptr);
    // An ASSERT and not an EXPECT, because the next line reads the first element.
    ASSERT_EQ(logged.size(), 1u);
    EXPECT_NE(logged[0].find(name), std::string::npos);
  }
  logged.clear();
  EXPECT_EQ(Sprite::create("missing.png"), nullptr);
  EXPECT_EQ(NineSlice::create("missing.png"), nullptr);
  EXPECT_EQ(SpriteBatch::create("missing.png"), nullptr);
  // One line from each of the three calls above. The two checks that follow come after the count,
  // so the test leaves open what they log.
  EXPECT_EQ(logged.size(), 3u);
  EXPECT_EQ(Sprite::createWithFrame("no such frame"), nullptr);
  EXPECT_FALSE(frames::load("missing.plist"));
  // A picture is known by its content.
  write("picture.pvr.ccz", whole);
  EXPECT_NE(Sprite::create("picture.pvr.ccz"), nullptr);
}

TEST_F(DrawPictures, APictureMadeWhileNothingIsDrawnHasItsSizeAndShowsLater) {
  ASSERT_TRUE(plain(30, 20, {10, 200, 30, 255}).savePng(folder_ + "late.png"));
  write("text.png", "no picture at all");
  const Surface surface({200, 100});
  Scene* scene = runEmptyScene();
  Director::get().setFramesDrawn(false);
  // Bad content has to be found out at creation, even though no frame is being drawn that would
  // need the pixels.
  EXPECT_EQ(Sprite::create("text.png"), nullptr);
  Sprite* sprite = Sprite::create("late.png");
  ASSERT_TRUE(sprite);
  // The size is asked for before the first drawn frame, as code that lays out a scene would do.
  EXPECT_EQ(sprite->getTexture()->getSize(), (Size{30, 20}));
  sprite->setPosition({50, 50});
  scene->addChild(sprite);

  Director::get().setFramesDrawn(true);
  // The very first drawn frame has to show the picture.
  step();
  EXPECT_EQ(shownAt(takePicture(), 50, 50).g, 200);
}

TEST_F(DrawPictures, SheetsOfBothFormatsShowTheirFramesUprightAndInPlace) {
  // A turned frame states its upright size: {{20,0},{20,10}} stands for 10 × 20 pixels of the
  // sheet. The last frame would reach x = 50 in a picture 40 wide.
  const std::string second =
      entry("plain",
            "<key>frame</key><string>{{0,0},{20,10}}</string><key>offset</key><string>{0,0}</string>"
            "<key>rotated</key><false/><key>sourceSize</key><string>{20,10}</string>") +
      entry("turned",
            "<key>frame</key><string>{{20,0},{20,10}}</string><key>offset</key><string>{5,-3}</string>"
            "<key>rotated</key><true/><key>sourceSize</key><string>{40,30}</string>") +
      entry("outside", "<key>frame</key><string>{{30,30},{20,10}}</string>");
  // The same frames under the other set of keys, so both rounds can share their expectations. Here
  // the last frame sticks out on the left, at x = -5, to try the lower bound too.
  const std::string third =
      entry("plain",
            "<key>textureRect</key><string>{{0,0},{20,10}}</string><key>spriteOffset</key><string>{0,0}</string>"
            "<key>textureRotated</key><false/><key>spriteSourceSize</key><string>{20,10}</string>") +
      entry("turned",
            "<key>textureRect</key><string>{{20,0},{20,10}}</string><key>spriteOffset</key>"
            "<string>{5,-3}</string><key>textureRotated</key><true/><key>spriteSourceSize</key>"
            "<string>{40,30}</string>") +
      entry("outside", "<key>textureRect</key><string>{{-5,0},{20,10}}</string>");
  const Surface surface({200, 100});
  ASSERT_TRUE(surface.isOpen());
  for (const std::string& sheet : {second, third}) {
    writeSheet(sheet, "<key>textureFileName</key><string>sheet.png</string>");
    logged.clear();
    ASSERT_TRUE(frames::load("sheet.plist"));
    // Loading a sheet again succeeds without going through its frames anew: a second pass would
    // log the bad frame twice and make the count below 2.
    EXPECT_TRUE(frames::load("sheet.plist"));
    EXPECT_EQ(logged.size(), 1u);  // of the frame outside the picture
    EXPECT_EQ(frames::find("outside"), nullptr);

    Scene* scene = runEmptyScene();
    Sprite* whole = Sprite::createWithFrame("plain");
    Sprite* trimmed = Sprite::createWithFrame("turned");
    whole->setAnchor({0, 0});
    whole->setPosition(10, 10);
    trimmed->setAnchor({0, 0});
    trimmed->setPosition(50, 10);
    // The sprite takes the size of the untrimmed source, 40 × 30, although just 20 × 10 pixels of
    // it are in the sheet. Anchors and layout depend on that.
    EXPECT_EQ(trimmed->getContentSize(), (Size{40, 30}));
    scene->addChild(whole);
    scene->addChild(trimmed);
    // The names go, the sprites keep what they show.
    frames::removeSheet("sheet.plist");
    EXPECT_EQ(frames::find("turned"), nullptr);
    step();
    const Image picture = takePicture();
    // One point in each quarter, two pixels from the outer edges, so that smoothing there can't
    // change the colour.
    for (const auto& [x, y] : {std::pair{2, 2}, {17, 2}, {2, 8}, {17, 8}}) {
      // The points count y upwards and quarter() counts downwards. (2, 2) expects quarter(2, 7)
      // and is looked up at (12, 12) for the whole sprite and at (67, 19) for the trimmed one.
      const Color4 expected = quarter(x, 9 - y);
      EXPECT_EQ(shownAt(picture, 10 + x, 10 + y), expected);
      // Its middle is 5 right of and 3 below that of 40 × 30: it begins at (15, 7).
      EXPECT_EQ(shownAt(picture, 50 + 15 + x, 10 + 7 + y), expected);
    }
    // The next round writes other bytes under the same two file names, so nothing of this round
    // may stay in the caches.
    frames::clear();
    textures::clear();
  }
}

TEST_F(DrawPictures, AGeneralPurgeKeepsNamesAndWhatIsShown) {
  // The metadata names no picture, so sheet.png has to be found from the name of the sheet itself.
  writeSheet(entry("a", "<key>frame</key><string>{{0,0},{20,10}}</string>"), "");
  ASSERT_TRUE(frames::load("sheet.plist"));
  const Surface surface({100, 100});
  Scene* scene = runEmptyScene();
  Sprite* sprite = Sprite::createWithFrame("a");
  sprite->setPosition(50, 50);
  scene->addChild(sprite);
  // The purge comes before the first step: the sprite has not been drawn yet, and still its frame
  // and texture have to stay.
  frames::removeUnused();
  textures::removeUnused();
  EXPECT_NE(frames::find("a"), nullptr);
  step();
  // The sprite is 20 × 10 around (50, 50), so it begins at (40, 45). (42, 53) is 2 from its left
  // and 8 from its bottom, which is row 1 from the top.
  EXPECT_EQ(shownAt(takePicture(), 42, 53), quarter(2, 1));

  // What was read a moment ago is about to be shown: it isn't read again.
  ASSERT_TRUE(plain(10, 10, {200, 50, 50, 255}).savePng(folder_ + "fresh.png"));
  Sprite* fresh = Sprite::create("fresh.png");
  fresh->setPosition(10, 10);
  scene->addChild(fresh);
  // With the file gone, a texture dropped by the purge could not be read again, and the sprite
  // would stay empty.
  std::filesystem::remove(folder_ + "fresh.png");
  frames::removeUnused();
  step();
  EXPECT_EQ(shownAt(takePicture(), 10, 10), (Color4{200, 50, 50, 255}));

  EXPECT_NE(textures::add("drawn", plain(4, 4, {})), nullptr);
  // Both textures are in the cache, but just this one also has an owner outside it. The step below
  // lets go of the temporary references; without it the purge would find both still in use.
  const Ptr<Texture> held = textures::add("held", plain(4, 4, {}));
  step();
  textures::removeUnused();
  EXPECT_EQ(textures::find("drawn"), nullptr);
  EXPECT_EQ(textures::find("held"), held.get());
}

TEST_F(DrawPictures, ThoseThatWereShownLongestAgoMakeRoom) {
  const Image red = plain(200, 200, {200, 50, 50, 255});
  const Image blue = plain(200, 200, {50, 50, 200, 255});
  // Textures left by earlier tests would take up part of the room and shift the limit.
  textures::clear();
  // Room for three and a half of these pictures: 160000 * 7 / 2 = 560000 bytes.
  textures::setRoom(red.pixels.size() * 7 / 2);
  const Surface surface({100, 100});
  Scene* scene = runEmptyScene();
  Sprite* sprites[5];
  for (int i = 0; i < 5; ++i) {
    const std::string file = std::to_string(i) + ".png";
    ASSERT_TRUE(red.savePng(folder_ + file));
    sprites[i] = Sprite::create(file);
    // 200 pixels shrink to 10, and the centres are 20 apart, so no sprite covers the point at
    // which another is looked up.
    sprites[i]->setScale(0.05f);
    sprites[i]->setPosition(static_cast<float>(10 + 20 * i), 50);
    // The first sprite stays hidden: its picture is read but not drawn, so it counts as the one
    // shown longest ago.
    sprites[i]->setVisible(i > 0);
    scene->addChild(sprites[i]);
    ASSERT_TRUE(blue.savePng(folder_ + file));  // whatever is read again is blue
  }
  // Red means that the texture from the first reading is still there. One that was dropped comes
  // back from the overwritten file, whose red is 50.
  const auto isRed = [&](int i) { return shownAt(takePicture(), 10 + 20 * i, 50).r == 200; };

  // What is on the screen stays, whatever it takes.
  run(3);
  // Four visible pictures need 640000 bytes, more than the room of 560000, and must stay all the
  // same.
  for (int i = 1; i < 5; ++i) EXPECT_TRUE(isRed(i)) << i;

  // Something new comes: the first picture was only read, and the next ones have rested longest.
  for (int i = 1; i < 4; ++i) {
    // They are hidden one by one, two seconds apart, so at the end the first of them has rested
    // for six seconds, the second for four and the third for two. The fourth remains visible.
    sprites[i]->setVisible(false);
    run(2);
  }
  // This texture comes from memory, not from a file. It is the one whose arrival puts the others
  // under pressure.
  Sprite* another = Sprite::createWithTexture(Texture::create(red));
  another->setScale(0.05f);
  scene->addChild(another);
  step();
  textures::setRoom(0);
  for (Sprite* sprite : sprites) sprite->setVisible(true);
  step();
  // Pictures 3 and 4 and the new one take 480000 bytes; a fourth would make it 640000. So 0, 1 and
  // 2 had to go and come back blue.
  for (int i = 0; i < 5; ++i) EXPECT_EQ(isRed(i), i > 2) << i;
}

TEST_F(DrawPictures, SoftEdgesHaveNoFringe) {
  // White that fades out over black but invisible pixels: on white nothing of it may show.
  Image soft = plain(20, 20, {0, 0, 0, 0});
  for (int y = 5; y < 15; ++y) {
    // The left half is half transparent and the right half opaque, so both a soft and a hard edge
    // border on the invisible black.
    for (int x = 5; x < 15; ++x) set(soft, x, y, {255, 255, 255, static_cast<uint8_t>(x < 10 ? 128 : 255)});
  }
  const Surface surface({100, 100});
  Scene* scene = runEmptyScene();
  scene->addChild(ColorLayer::create({255, 255, 255, 255}));
  Sprite* sprite = Sprite::createWithTexture(Texture::create(soft));
  sprite->setPosition(50, 50);
  // At this uneven scale, samples fall between source pixels. Mixing colours without weighting
  // them by their alpha would draw in the black of the invisible neighbours as a grey rim.
  sprite->setScale(3.3f);
  sprite->setOpacity(200);
  scene->addChild(sprite);
  step();
  const Image picture = takePicture();
  // The row runs through the whole sprite, which is 66 pixels wide, and over the background on
  // both sides. 253 instead of 255 leaves room for rounding.
  for (int x = 0; x < 100; ++x) EXPECT_GE(pixelAt(picture, x, 50).r, 253) << x;
}

TEST_F(DrawPictures, AStretchedPartTakesNothingFromItsNeighbour) {
  Image two = plain(20, 10, {0, 200, 0, 255});
  for (int y = 0; y < 10; ++y) {
    for (int x = 10; x < 20; ++x) set(two, x, y, {255, 0, 0, 255});
  }
  const Surface surface({100, 100});
  Scene* scene = runEmptyScene();
  Sprite* sprite = Sprite::createWithTexture(Texture::create(two), {0, 0, 10, 10});
  sprite->setPosition(50, 50);
  // The green part becomes 80 × 80 and spans x 10 to 90.
  sprite->setScale(8);
  scene->addChild(sprite);
  step();
  const Image picture = takePicture();
  // x = 88 falls at about 9.8 in the picture, beyond the middle of its last green column at 9.5.
  // Plain smoothing would mix in red from column 10 there.
  EXPECT_EQ(pixelAt(picture, 88, 50), (Color4{0, 200, 0, 255}));
  // Just past the edge at 90 the background has to show, so the part isn't cured of bleeding by
  // being drawn larger.
  EXPECT_EQ(pixelAt(picture, 91, 50), (Color4{0, 0, 0, 255}));
}

TEST_F(DrawPictures, PicturesComeBackAfterALostSurface) {
  ASSERT_TRUE(plain(20, 20, {200, 50, 50, 255}).savePng(folder_ + "red.png"));
  Scene* scene = runEmptyScene();
  Sprite* sprite = Sprite::create("red.png");
  sprite->setPosition(20, 20);
  scene->addChild(sprite);
  // A full block covers the middle of the label entirely, so one point is enough to tell whether
  // the glyph is there.
  Label* label = Label::create("█", "Arial", 40);
  label->setPosition(70, 50);
  scene->addChild(label);
  for (int i = 0; i < 2; ++i) {
    // The surface lives for one round, while sprite and label were made before the first one
    // opened. Each round therefore has to bring their textures to a surface that has not seen
    // them.
    const Surface surface({100, 100});
    step();
    const Image picture = takePicture();
    EXPECT_EQ(shownAt(picture, 20, 20), (Color4{200, 50, 50, 255}));
    EXPECT_EQ(shownAt(picture, 70, 50), (Color4{255, 255, 255, 255}));
  }
}

TEST_F(DrawPictures, RenderTexturesHoldTheirRowsBottomUpAndKeepToTheirOwnClips) {
  const Surface surface({100, 100});
  Scene* scene = runEmptyScene();
  RenderTexture* target = RenderTexture::create(60, 40);
  Node* clipped = Node::create();
  clipped->setScale(2);
  clipped->setClip(Rect{0, 0, 10, 5});  // the lower left 20 × 10
  clipped->addChild(ColorLayer::create({0, 200, 0, 255}, {100, 100}));

  // The clip of the surface that is drawn to meanwhile says nothing in here.
  Renderer& renderer = Renderer::get();
  renderer.beginFrame({100, 100});
  // This clip lies wholly outside the 60 × 40 target, so if it were still in force there, nothing
  // drawn into the target would show.
  renderer.pushClip({90, 90, 5, 5});
  target->beginWithClear({0, 0, 255, 255});
  clipped->visit(renderer);
  // Calls nest: the target has to be ended before the outer clip is popped, and that before the
  // frame ends.
  target->end();
  renderer.popClip();
  renderer.endFrame();

  const Image upright = target->readPixels();
  // Rows count from the top here, so the 10 clipped rows are 30 to 39. (2, 38) lies inside them,
  // (22, 38) to their right and (2, 28) just above.
  EXPECT_EQ(pixelAt(upright, 2, 38), (Color4{0, 200, 0, 255}));
  EXPECT_EQ(pixelAt(upright, 22, 38), (Color4{0, 0, 255, 255}));
  EXPECT_EQ(pixelAt(upright, 2, 28), (Color4{0, 0, 255, 255}));

  Sprite* cut = Sprite::createWithTexture(target->getTexture(), {0, 0, 60, 10});  // the lowest rows
  cut->setAnchor({0, 0});
  scene->addChild(cut);
  // The flip has to stay within the ten rows that were cut out, all green at this x. Flipping the
  // whole texture instead would bring in blue.
  for (const bool flip : {false, true}) {
    cut->setFlipY(flip);
    step();
    EXPECT_EQ(shownAt(takePicture(), 5, 5), (Color4{0, 200, 0, 255}));
  }
}

TEST_F(DrawPictures, SharpenedTextsLookTheSameInACrowd) {
  const Surface surface;
  Scene* scene = runEmptyScene();
  for (int i = 0; i < 200; ++i) {
    Label* label = Label::create(std::to_string(i), "Arial", 16);
    label->setPosition(40 + static_cast<float>(i % 20) * 60, 40 + static_cast<float>(i / 20) * 50);
    label->setScale(1.5f);
    scene->addChild(label);
  }
  step();
  // Taken after the first frame. From the second on, the labels share draw calls, and that frame
  // is compared with this one.
  const Image apart = takePicture();
  step();
  EXPECT_LT(Renderer::get().countDrawCalls(), 200);
  const Image together = takePicture();
  int difference = 0;
  for (size_t i = 0; i < apart.pixels.size(); ++i) {
    // Keeps the largest difference of a single channel, not an average, so one misplaced glyph is
    // enough to fail.
    difference = std::max(difference, std::abs(apart.pixels[i] - together.pixels[i]));
  }
  EXPECT_LE(difference, 16) << "more than the rounding of a sample";
}

TEST_F(DrawPictures, ACrowdFromManySheetsTakesOneDrawCallAndLooksTheSame) {
  const Surface surface;
  Scene* scene = runEmptyScene();
  const auto fill = [scene](int seed) {
    scene->removeAllChildren();
    // These references end with the lambda, after which the textures depend on the sprites.
    // Removing the children then lets the textures go.
    std::vector<Ptr<Texture>> sheets;
    for (int sheet = 0; sheet < 20; ++sheet) {
      Image image = plain(40, 20, {});
      // The bytes wrap at 256 and differ by sheet and seed, alpha included: byte 100 of sheet 2
      // with seed 11 is 322 - 256 = 66. A sprite that takes its pixels from a wrong sheet shows.
      for (size_t i = 0; i < image.pixels.size(); ++i) image.pixels[i] = static_cast<uint8_t>(i * 3 + sheet * seed);
      sheets.emplace_back(Texture::create(image));
    }
    for (int i = 0; i < 200; ++i) {
      const auto place = static_cast<float>(i);
      // Consecutive sprites use different sheets, so drawing straight from these textures can't
      // join any two of them.
      Sprite* sprite = Sprite::createWithTexture(sheets[i % 20].get(), {i % 3 ? 20.0f : 0.0f, 0, 20, 20});
      // Neighbours overlap: the second sprite is 17 to the right of the first, and their half
      // widths add up to 25. Sorting by texture to save calls would change the picture.
      sprite->setPosition(30 + static_cast<float>(i * 17 % 300), 30 + place * 1.3f);
      sprite->setScale(1 + static_cast<float>(i % 3) / 2);
      sprite->setFlipX(i % 2 == 0);
      scene->addChild(sprite);
    }
  };
  // The second time, new textures get the handles of the old ones.
  for (const int seed : {11, 37}) {
    scene->removeAllChildren();
    // Lets the old textures really go before new ones are made, without which their handles would
    // not be free for reuse.
    run(0.05);
    fill(seed);
    step();
    EXPECT_EQ(Renderer::get().countDrawCalls(), 200);
    const Image apart = takePicture();
    step();
    // The first frame needs a call for each sprite; by the second, the contents of all sheets can
    // be drawn in one.
    EXPECT_EQ(Renderer::get().countDrawCalls(), 1);
    const Image together = takePicture();
    int difference = 0;
    for (size_t i = 0; i < apart.pixels.size(); ++i) {
      difference = std::max(difference, std::abs(apart.pixels[i] - together.pixels[i]));
    }
    EXPECT_LE(difference, 8);
  }
}

TEST_F(DrawPictures, DrawCallsFollowTexturesAndSteadyFramesAllocateNothing) {
  Scene* scene = runEmptyScene();
  const Image image = plain(8, 8, {});
  for (int sheet = 0; sheet < 3; ++sheet) {
    Texture* texture = Texture::create(image);
    for (int i = 0; i < 50; ++i) {
      Sprite* sprite = Sprite::createWithTexture(texture);
      sprite->setPosition(static_cast<float>(100 + i), 100);
      scene->addChild(sprite);
    }
  }
  Label* label = Label::create("steady", "Arial", 20);
  label->setPosition(300, 300);
  scene->addChild(label);
  Sprite* outside = Sprite::createWithTexture(Texture::create(image));
  // Wholly outside the surface, with a texture of its own, so it would cost a fifth call if it
  // weren't skipped.
  outside->setPosition(-100, 0);
  scene->addChild(outside);
  run(0.1);
  // One call for each of the three textures, whose sprites follow one another, and one for the
  // label.
  EXPECT_EQ(Renderer::get().countDrawCalls(), 4);

#ifdef QUEN_ADDRESS_SANITIZER
  // Static because the hook can't capture anything, and because it stays installed after this test
  // and goes on counting.
  static int allocations;
  allocations = 0;
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocations; },
                                            [](const volatile void*) {});
  Renderer& renderer = Renderer::get();
  // Draws without going through step(), so the count covers the drawing alone and not the frame's
  // other work.
  renderer.beginFrame({1280, 720});
  scene->visit(renderer);
  renderer.endFrame();
  EXPECT_EQ(allocations, 0);
#endif
}
