/*
 * Tests how text is measured, wrapped, shrunk and shared, mostly by comparing sizes and drawn
 * pixels. The fixture measures one line and one Chinese character first, and some tests give their
 * boxes and expected heights in these units. Where a layout is hard to state in numbers, the text
 * is drawn twice, once left to the engine and once with its breaks or size written out, and the
 * two pictures must be the same.
 */
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/draw/Label.h"
#include "engine/draw/Text.h"
#include "engine/services/Files.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

class DrawLabels : public EngineTest {
 protected:
  static Size sizeOf(const std::string& text, Size box = {}) {
    return Label::create(text, "Arial", 20, box)->getContentSize();
  }
  const float line_ = sizeOf("字").height;
  // The difference between two characters and one, so any margin a label adds cancels out.
  const float character_ = sizeOf("字字").width - sizeOf("字").width;
};

}  // namespace

TEST_F(DrawLabels, SizesAreExactAtOnce) {
  EXPECT_GE(line_, 20);
  EXPECT_EQ(character_, 20);  // Chinese characters are as wide as the font's size
  struct {
    const char* text;
    float width;  // of the box; in characters
    // 0 lines stand for a number not known beforehand, and a width of 0 for no limit. At a width
    // of 2.2 characters two fit in a line, so five take three lines.
    float lines;
  } const cases[] = {
      {"一\n二", 0, 2},        {"一\r二", 0, 2},        {"一\r\n二", 0, 2},     {"一\n\n二", 0, 3},
      {"一二三四五", 2.2f, 3}, {"一二三四五", 0.5f, 5},  // one a line at least
      {"ab cd ef", 3, 2},      {"mmmmmmmmmm", 3, 0},    {"\xff\xe4\xb8", 0, 1}, {"一二\n三四", 2.2f, 2},
  };
  for (const auto& [text, width, lines] : cases) {
    SCOPED_TRACE(text);
    const Size size = sizeOf(text, {width * character_, 0});
    EXPECT_TRUE(width == 0 || size.width == width * character_) << size.width;
    // Without a number: a long word that breaks anywhere.
    EXPECT_TRUE(lines == 0 ? size.height > line_ : size.height == lines * line_) << size.height;
  }
  // A box with a height as well keeps its size, though three lines of at least 20 don't fit into
  // 30.
  EXPECT_EQ(sizeOf("一二三四五", {50, 30}), (Size{50, 30}));
  EXPECT_EQ(sizeOf(""), (Size{0, 0}));
  EXPECT_EQ(Label::measure("一二", "Arial", 20), sizeOf("一二"));
  EXPECT_GT(Label::measure("一二", "no such file.ttf", 20).width, 0);  // the built-in font stands in
}

TEST_F(DrawLabels, LookTheSameAfterManyOtherSizes) {
  const TextStyle plain{.text = "国g", .font = "Arial", .fontSize = 20};
  TextStyle outlined = plain;
  outlined.stroke = Stroke{{255, 0, 0}, 3};
  text::clearFonts();
  const std::vector<uint8_t> before[] = {text::draw(plain, 1).pixels, text::draw(outlined, 1).pixels};
  // Whatever is kept from these 170 sizes, neither it nor the strokes may change what is drawn
  // afterwards.
  for (int size = 30; size < 200; ++size) {
    TextStyle other = outlined;
    other.fontSize = static_cast<float>(size);
    text::draw(other, 1);
  }
  EXPECT_EQ(text::draw(outlined, 1).pixels, before[1]);
  EXPECT_EQ(text::draw(plain, 1).pixels, before[0]);
}

// Of a font file with a face for each country. This one has two, which differ in their Latin letters.
TEST_F(DrawLabels, TakeTheFaceForSimplifiedChinese) {
  files::setSearchPaths({"/usr/share/fonts/truetype/wqy", testing::TempDir()});
  std::string font = files::read("wqy-microhei.ttc").value();
  // The length is given since the text holds zero bytes: names in the file take two bytes a
  // letter. The replacement, "M SC", is also 8 long, so nothing in the font shifts. It marks the
  // face with equally wide letters as the simplified Chinese one, and the widths below tell
  // whether it was taken.
  const std::string mono{"\0M\0o\0n\0o", 8};  // in the second one's name
  for (size_t at = 0; (at = font.find(mono, at)) != std::string::npos;) font.replace(at, 8, {"\0M\0 \0S\0C", 8});
  ASSERT_TRUE(files::writeWhole(testing::TempDir() + "faces.ttf", font));
  const auto widthOf = [](const char* text) { return Label::measure(text, "faces.ttf", 20).width; };
  EXPECT_NEAR(widthOf("iiii"), widthOf("mmmm"), 2);  // each as wide as the other
  files::setSearchPaths({});
}

TEST_F(DrawLabels, AnyFontThatShowsChineseStandsInForThoseThatAreKnown) {
  namespace fs = std::filesystem;
  const fs::path fonts = "/usr/share/fonts/truetype";
  const fs::path folder = testing::TempDir() + "quen-fonts-" + std::to_string(getpid());
  const std::vector<std::string> folders = {folder / "system", folder / "missing", folder / "product"};
  for (const std::string& each : folders) fs::create_directories(each);
  // Stays in the list without existing; the search has to pass over it.
  fs::remove(folders[1]);
  const auto find = [&] { return fs::path(text::findChineseFont(folders)).filename().string(); };
  EXPECT_EQ(find(), "");

  fs::copy_file(fonts / "wqy/wqy-microhei.ttc", folders[0] + "/NotoSerifCJK-Regular.ttc");
  EXPECT_EQ(find(), "NotoSerifCJK-Regular.ttc");
  fs::copy_file(fonts / "smiley-sans/SmileySans-Oblique.ttf", folders[0] + "/HwChinese-Light.ttf");
  EXPECT_EQ(find(), "HwChinese-Light.ttf");
  // From the last folder it still beats those in the first, so the order of folders doesn't
  // decide.
  fs::copy_file(fonts / "arphic-gkai00mp/gkai00mp.ttf", folders[2] + "/HwChinese-Medium.ttf");
  EXPECT_EQ(find(), "HwChinese-Medium.ttf");

  // Larger ones: one is no font, the other shows no Chinese.
  std::ofstream(folders[0] + "/Damaged.ttf") << "x";
  fs::copy_file(fonts / "dejavu/DejaVuSans.ttf", folders[2] + "/NotoSans.ttf");
  for (const std::string& larger : {folders[0] + "/Damaged.ttf", folders[2] + "/NotoSans.ttf"}) {
    fs::resize_file(larger, 8'000'000);
  }
  EXPECT_EQ(find(), "HwChinese-Medium.ttf");
  fs::remove_all(folder);
}

TEST_F(DrawLabels, ClosingSignsStayWithTheirWord) {
  const struct {
    const char* text;
    const char* wrapped;  // in a box three characters wide
  } cases[] = {
      {"一二三，四", "一二\n三，四"},
      {"一二三。”四", "一二\n三。”\n四"},
      {"一，二三！", "一，二\n三！"},
      {"！！！！", "！！！\n！"},  // no other way is left
  };
  const auto draw = [this](const char* words) {
    // 3.2 characters make 64, room for three at 20 each. In the first case the comma would start
    // the second line, so 三 goes down with it.
    return text::draw({.text = words, .font = "Arial", .fontSize = 20, .box = {3.2f * character_, 0}}, 1).pixels;
  };
  for (const auto& [text, wrapped] : cases) EXPECT_EQ(draw(text), draw(wrapped)) << text;
}

TEST_F(DrawLabels, GetSmallerUntilTheyFitIntoTheirBox) {
  const Surface surface({200, 100});
  const auto draw = [this](const char* text, float size, Size box) {
    Scene* scene = runEmptyScene();
    Label* label = Label::create(text, "Arial", size, box, HAlign::Center, VAlign::Center);
    EXPECT_EQ(label->getContentSize(), box);
    label->setPosition(100, 50);
    scene->addChild(label);
    step();
    return takePicture().pixels;
  };
  const struct {
    const char* text;
    Size box;
    // Five characters at 20 need 100, more than the 82 there are; at 17 they need 85, at 16 they
    // take 80.
    float size;  // at which it fits
  } cases[] = {
      {"一二三四", {82, 30}, 20},
      {"一二三四五", {82, 30}, 16},
      {"一二三四五六七八九十", {102, 50}, 20},
      {"一二三四五六七八九十一二", {102, 50}, 16},
      {"9876", {34, 60}, 15},              // no number goes on in the next line
      {"12.5", {30, 60}, 15},
      {"一二三四五六七八", {42, 30}, 10},  // half as large at least
  };
  // With EXPECT_TRUE a failure names the text and doesn't print two whole pictures.
  for (const auto& [text, box, size] : cases) EXPECT_TRUE(draw(text, 20, box) == draw(text, size, box)) << text;
  // The break opens an empty second line, for which 30 is too low, yet the size stays.
  EXPECT_EQ(text::fittingSize({.text = "一二\n", .fontSize = 20, .box = {82, 30}, .vertical = VAlign::Top}), 20);
}

TEST_F(DrawLabels, ATextIsDrawnOnceForAllThatShowIt) {
  Label* first = Label::create("同样", "Arial", 20);
  Label* second = Label::create("同样", "Arial", 20);
  // The colour isn't part of the drawn text, so both labels go on sharing one texture.
  second->setColor({255, 0, 0});
  EXPECT_EQ(first->getTexture(), second->getTexture());
  Texture* before = first->getTexture();
  first->setText("同样");
  EXPECT_EQ(first->getTexture(), before);

  // Effects reach beyond the text but leave its size alone.
  const Size size = second->getContentSize();
  second->setStroke(Stroke{{0, 0, 0}, 2});
  second->setShadow(Shadow{{3, -3}, 125, 1, {}});
  EXPECT_EQ(second->getContentSize(), size);
  EXPECT_GT(second->getTexture()->getSize().width, size.width);
  EXPECT_NE(first->getTexture(), second->getTexture());
}
