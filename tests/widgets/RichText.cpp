/*
 * Checks how QNRichText turns marked text into lines of units, how these lines wrap, shrink to
 * fit, drop out and grow, and which names in them take a tap. Most tests put a text on the board
 * and compare what read() makes of its lines with a plain string; sizes, colours and places are
 * taken from the units directly. The touch test sends real taps through the window and sets a
 * counting layer under the text to learn which of them were let through.
 */
#include "engine/draw/SpriteFrame.h"
#include "module/common/text/QNNameListener.h"
#include "module/common/text/QNRichText.h"
#include "support/PanelTest.h"

using namespace engine;

namespace {

class RichText : public PanelTest {
 protected:
  // The area is set after the text, and setDimensions lays out the text given to create() once
  // more, so the lines read later are wrapped to this area.
  QNRichText* add(const std::string& text, Size area = {600, 300}) {
    QNRichText* richText = QNRichText::create(text, "Arial", 24);
    richText->setDimensions(area);
    board->addChild(richText);
    return richText;
  }

  // Its characters, lines apart by "/", faces as "(5)".
  static std::string read(const QNRichText* richText) {
    std::string all;
    for (const QNLineInfo* line : richText->getLines()) {
      // Every line but the first brings its own slash, so an empty line shows as two in a row:
      // "c#n#nd" reads "c//d".
      if (line != richText->getLines().front()) all += "/";
      for (const QNUnitInfo& unit : line->getUnits()) all += unit.face ? "(" + nameOf(unit.face) + ")" : unit.text;
    }
    return all;
  }
  // Compares pointers, which works as long as units hold the very frames that frames::find
  // returns. A face outside 0 to 27 reads "?".
  static std::string nameOf(const Ptr<SpriteFrame>& face) {
    for (int i = 0; i <= 27; ++i) {
      if (frames::find(std::to_string(i) + ".png") == face.get()) return std::to_string(i);
    }
    return "?";
  }
  // Looks at the first line only; at() throws if the line has fewer units, so a wrong count ends
  // the test with an exception.
  static const QNUnitInfo& unit(const QNRichText* richText, size_t index) {
    return richText->getLines().front()->getUnits().at(index);
  }
};

}  // namespace

// A colour takes the six bytes after its #, whatever they are. "你好" is 3 + 3, which leaves "吗";
// "好1#n" is 3 + 1 + 2, so even the line break is swallowed. A face takes two digits at most: #g123
// is face 12 and a plain 3. One literal is split before its b, which would otherwise count as a
// digit of \x7f.
TEST_F(RichText, ReadsItsMarks) {
  const struct {
    const char* text;
    const char* read;
  } cases[] = {
      {"你好 ok", "你好 ok"},
      {"a\nb#nc#n#nd", "ab/c//d"},
      {"#g5#g40#g123#gx#g-2", "(5)(3)(12)3(0)x"},
      {"#FF0000a#s30b#lc#lw#w3d#we#k2FF0000f#kg", "abcwdefg"},
      {"#{1:Bob}Bob#{} #{never closed", "Bob "},
      {"ends with #", "ends with "},
      {"#12", ""},
      // What is no character: cut, overlong, half of a pair, beyond the last one, control bytes.
      {"a\xe4\xbd", "a"},
      {"a\xc0\xaf\xe0\x80\xaf\xed\xa0\x80\xf4\x90\x80\x80\xff\x01\x7f"
       "b",
       "ab"},
      {"é\xf0\x9f\x98\x80·", "é\xf0\x9f\x98\x80·"},
      // A colour that swallows half a character leaves nothing broken behind.
      {"#你好吗", "吗"},
      {"#好1#n", ""},
  };
  for (const auto& each : cases) EXPECT_EQ(read(add(each.text)), each.read) << each.text;
}

TEST_F(RichText, ColoursSizesAndEffects) {
  // The letters a to i are units 0 to 8. Black is ignored as a text colour, so c keeps the colour
  // of b, and sizes are held between 8 and 64: the huge one gives 64, 1 gives 8.
  const QNRichText* text = add("a#FF8001b#000000c#s999999999999999d#s1e#s24#w3f#w#k2FF0000g#k#k000000#00FF00h#k#s30i");
  EXPECT_EQ(unit(text, 0).color, (Color3{255, 255, 255}));
  EXPECT_EQ(unit(text, 1).color, (Color3{255, 128, 1}));
  EXPECT_EQ(unit(text, 2).color, (Color3{255, 128, 1}));
  EXPECT_EQ(unit(text, 3).fontSize, 64);
  EXPECT_EQ(unit(text, 4).fontSize, 8);
  EXPECT_EQ(unit(text, 5).shadow->offset, (Vec2{3, -3}));
  EXPECT_FALSE(unit(text, 6).shadow);
  EXPECT_EQ(unit(text, 6).stroke->width, 2);
  EXPECT_EQ(unit(text, 6).stroke->color, (Color3{255, 0, 0}));
  EXPECT_EQ(unit(text, 6).color, (Color3{255, 128, 1}));
  EXPECT_EQ(unit(text, 7).color, (Color3{255, 128, 1}));  // the colour was the stroke's
  EXPECT_FALSE(unit(text, 8).stroke);

  // The same letter in two sizes is two pictures, and the line is as high as the largest.
  const QNRichText* sizes = add("国#s48国");
  // Size 48 is twice 24; 1.8 leaves room for rounding in the glyph widths.
  EXPECT_GT(unit(sizes, 1).size.width, unit(sizes, 0).size.width * 1.8f);
  EXPECT_EQ(sizes->getLines()[0]->getContentSize().height, unit(sizes, 1).size.height);
}

TEST_F(RichText, WrapsAtItsWidthAndHangsFromTheTop) {
  QNRichText* text = add("国国国国国国国国国国国国", {100, 200});
  EXPECT_EQ(read(text), "国国国国/国国国国/国国国国");
  const std::vector<QNLineInfo*>& lines = text->getLines();
  // Each line takes its own height and a gap of 4, counted down from the top of the area at 200.
  const float height = lines[0]->getContentSize().height + 4;
  EXPECT_EQ(lines[0]->getPosition().y, 200 - height);
  EXPECT_EQ(text->getLastYPosition(), 200 - 3 * height);

  text->setLineOffset(40);
  // The offset leaves room for two letters where four fitted. It applies to wrapped lines and to
  // those after #n, but not to the first.
  text->setString("国国国国国国#n国");
  EXPECT_EQ(read(text), "国国国国/国国/国");
  EXPECT_EQ(text->getLines()[1]->getUnits()[0].x, 40);
  EXPECT_EQ(text->getLines()[2]->getUnits()[0].x, 40);
  text->setLineOffset(0);
  // A closing sign may not begin a line, so the letter before it moves down too: "国国国国，" becomes
  // "国国国/国，". Only when the word already fills a line, as "国，。！" does, must the next sign start a
  // new one.
  text->setString("国国国国，国！”国国国国，。！，。！");  // closing signs take their word along
  EXPECT_EQ(read(text), "国国国/国，/国！”国/国国/国，。！/，。！");
  text->setDimensions({600, 200});  // lays out what it was made with
  EXPECT_EQ(read(text), "国国国国国国国国国国国国");
}

TEST_F(RichText, FitsIntoItsAreaWhenAsked) {
  const struct {
    const char* text;
    bool asEver;
  } cases[] = {
      {"国国国国国国国国国国国", true},
      {"国国国国国国国国国国国国", false},  // the last letter would reach beyond
      {"国国国国国国国国国国国国国国国国国国", false},
      {"国国#n国", false},
      {"国国", true},  // after smaller ones
  };
  // One text serves all cases, so the last shows that the size returns to 24 after smaller ones.
  QNRichText* text = add("", {300, 50});
  for (const auto& [words, asEver] : cases) {
    SCOPED_TRACE(words);
    text->fitString(words);
    EXPECT_EQ(unit(text, 0).fontSize == 24, asEver);
    EXPECT_GE(unit(text, 0).fontSize, 16) << "no smaller than it must be";
    // Fitting means both ways: the lowest line stays above the bottom, and below no line's last
    // unit passes the width of 300.
    EXPECT_GE(text->getLastYPosition(), 0);
    for (const QNLineInfo* line : text->getLines()) {
      const QNUnitInfo& last = line->getUnits().back();
      EXPECT_LE(last.x + last.size.width, 300);
    }
  }
}

TEST_F(RichText, DropsItsOldestLinesAndTellsWhenARecordGoes) {
  struct Chat : Node {
    void forget() { ++forgotten; }
    int forgotten = 0;
  };
  const Ptr<Chat> chat = make<Chat>();
  QNRichText* text = add("", {100, 110});  // three lines
  text->setDeleteRecordCallback({chat.get(), &Chat::forget});
  // Six letters wrap into two lines of one record, so with the next text the area is full with
  // three lines but only two records.
  text->addText("一一一一一一");
  text->addText("二");
  EXPECT_EQ(read(text), "一一一一/一一/二");
  text->addText("三");
  EXPECT_EQ(read(text), "一一/二/三");
  EXPECT_EQ(chat->forgotten, 1);
  text->addText("四");
  EXPECT_EQ(read(text), "二/三/四");
  EXPECT_EQ(chat->forgotten, 1);  // only the rest of the first record went

  // However much comes at once, the newest line stays, and no more than fits is kept.
  text->addText("#s64国国国国");
  // The four big letters make two lines, and two lines of size 64 are higher than 110, so only the
  // second is left.
  EXPECT_EQ(read(text), "国国");
  std::string flood = "#s24";
  for (int i = 0; i < 500; ++i) flood += "#n#s12x";
  text->addText(flood);
  EXPECT_LT(text->getLines().size(), 10u);
  EXPECT_FALSE(text->isCanAdd());

  text->removeAllLines();
  // Texts of the horn channel are all kept, twenty lines in room for three.
  for (int i = 0; i < 20; ++i) text->addText("号", QNRichText::kHornChannel);
  EXPECT_EQ(text->getLines().size(), 20u);

  // Takes the line nodes away without removeAllLines; the next addText must start afresh and not
  // count or touch the old lines.
  text->removeAllChildren();
  step();
  text->addText("五");
  EXPECT_EQ(read(text), "五");
}

TEST_F(RichText, GrowsWithItsLinesWhenAsked) {
  QNRichText* text = add("", {100, 5000});
  text->setAutoHeight(true);
  text->addText("一");
  text->addText("二");
  // The height is exactly the lines with their gaps, so the last one stands at 0 and nothing of
  // the 5000 remains.
  EXPECT_EQ(text->getContentSize().height, 2 * (text->getLines()[0]->getContentSize().height + 4));
  EXPECT_EQ(text->getLastYPosition(), 0);
}

namespace {

class RichTextTouch : public PanelTest, public ::testing::WithParamInterface<Size> {
 protected:
  // GetParam() is static and set before the test object is built, so it can be used here although
  // the base that offers it is constructed after PanelTest.
  RichTextTouch() : PanelTest(GetParam()) {}
};

// Counts what the text lets through.
struct Ground : Layer {
  // Always true: the count is raised first, so the layer also claims each touch it counts.
  bool onTouchBegan(const Touch&) override { return ++touches > 0; }
  int touches = 0;
};

struct Reader : Layer, QNNameListener {
  void onNameTapped(const std::string& name, Vec2) override { names += name + " "; }
  std::string names;
};

}  // namespace

TEST_P(RichTextTouch, TakesTapsOnNamesThatSomebodyActsOn) {
  Ground* ground = make<Ground>();
  ground->setTouchPriority(80);
  ground->setTouchEnabled(true);
  board->addChild(ground);
  QNRichText* text = QNRichText::create("说#{1:Bob}Bob#{}和#{1:Al}Al#{}好了#n#{1:Cy}Cy#{}", "Arial", 30);
  text->setDimensions({600, 100});
  text->setPosition(300, 300);
  Reader* reader = make<Reader>();
  reader->addChild(text);
  board->addChild(reader);
  step();

  const std::vector<QNLineInfo*>& lines = text->getLines();
  // Taps the middle of a unit and returns true if the ground counted nothing. Units are placed
  // relative to their line, so the line converts the point.
  const auto tapUnit = [&](size_t line, size_t index) {
    const QNUnitInfo& unit = lines[line]->getUnits()[index];
    const int before = ground->touches;
    tap(lines[line]->toWindow({unit.x + unit.size.width / 2, unit.size.height / 2}));
    return ground->touches == before;  // the line took it
  };
  ASSERT_EQ(lines[0]->getClickRects().size(), 2u);
  EXPECT_EQ(lines[0]->getClickRects()[0].id, "1:Bob");
  EXPECT_EQ(lines[0]->getClickRects()[1].id, "1:Al");
  const QNUnitInfo& behind = lines[0]->getUnits()[4];
  // The rectangle does not end with the name: it reaches into the next letter by the width of the
  // name's first one.
  EXPECT_EQ(lines[0]->getClickRects()[0].rect.maxX(), behind.x + lines[0]->getUnits()[1].size.width);
  EXPECT_FALSE(tapUnit(0, 0));
  EXPECT_TRUE(tapUnit(0, 1));
  EXPECT_TRUE(tapUnit(0, 3));
  EXPECT_TRUE(tapUnit(0, 5));
  EXPECT_FALSE(tapUnit(0, 8));
  EXPECT_FALSE(tapUnit(1, 0));  // a name that begins its line
  // One entry for each of the three taps taken, with the name alone and without the "1:" of its
  // id.
  EXPECT_EQ(reader->names, "Bob Bob Al ");
  text->setVisible(false);
  EXPECT_FALSE(tapUnit(0, 1));
  text->setVisible(true);
  // Directly on the board the text has no QNNameListener above it, so the same tap now goes
  // through to the ground.
  text->removeFromParent();
  board->addChild(text);
  EXPECT_FALSE(tapUnit(0, 1));
}

INSTANTIATE_TEST_SUITE_P(Windows, RichTextTouch, kWindows, nameOfWindow);
