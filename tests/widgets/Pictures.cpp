// Pictures of the widgets, to be looked at, in windows of three shapes.

#include "engine/draw/Label.h"
#include "module/common/dialogs/QNWaiting.h"
#include "module/common/lists/GridsContainer.h"
#include "module/common/lists/QNSlidingLayer.h"
#include "module/common/lists/QNTableView.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNRichText.h"
#include "module/common/widgets/QNObjectAutoPath.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/common/widgets/QNScoreDynamicAdd.h"
#include "module/viewer/QNMaskSprite.h"
#include "support/Ink.h"
#include "support/PanelTest.h"

using namespace engine;

namespace {

// Each test starts with a wallpaper across the whole board and puts its widgets on top. The texts
// are checked for ink as well as saved, so a line that draws nothing fails even if nobody looks at
// the pictures.
class WidgetPictures : public PanelWindowTest {
 protected:
  // The board is 1280 by 720 inside, so 640, 360 is its middle. Width and height are scaled apart,
  // which fills the board whatever the size of the image, at the price of its proportions. A
  // missing image fails here, and the test body is then not run.
  void SetUp() override {
    Sprite* wall = Sprite::create("panelkit/public/zhongdi4.png");
    ASSERT_TRUE(wall);
    wall->setPosition(640, 360);
    wall->setScale(1280 / wall->getContentSize().width, 720 / wall->getContentSize().height);
    board->addChild(wall);
  }

  // The dark field has the same rectangle as the text and goes in first, so it lies behind the
  // letters and shows in the picture where the text's area ends.
  QNRichText* addText(const std::string& text, Rect area, int size = 24) {
    ColorLayer* field = ColorLayer::create({0, 0, 0, 110}, area.size);
    field->setPosition(area.origin);
    board->addChild(field);
    QNRichText* richText = QNRichText::create(text, "Arial", size);
    richText->setDimensions(area.size);
    richText->setPosition(area.origin);
    board->addChild(richText);
    return richText;
  }
};

TEST_P(WidgetPictures, RichText) {
  const QNRichText* plain = addText(
      "#FFD700[世界]#{1:青莲剑歌}#l#7FD4FF青莲剑歌#l#{}#FFFFFF：大家好#g1，今晚八点打#FF6060世界首领#FFFFFF，来的人请到"
      "#60E060桃花坞#FFFFFF集合#g18#g22 See you at 8 pm!#n#s18小字 small #s24普通 normal #s36大字 large",
      {60, 400, 560, 260});
  QNRichText* lettersOnly = addText(
      "#w阴影 shadow#w 平常 #w3远影 far#w#n#k2FF0000#FFFFFF红边 stroke#k 平常#n#k1000080#FFE9A0深蓝边 blue#k#n"
      "#w#k1402000#FFD75E恭喜发财 both#k#w",
      {660, 400, 560, 260}, 30);
  QNRichText* chat = addText("", {60, 60, 560, 290});
  const char* const lines[] = {"#F2D38B[系统]#E8E0D0欢迎来到桃花坞。新手可以先去找村长#FFD700玄真#E8E0D0领取任务。",
                               "#8FD48F[帮派]#{1:小鱼}#l#7FD4FF小鱼#l#{}#E8E0D0：谁有三级红宝石？我用两颗蓝的换#g0",
                               "#D0A0FF[私聊]#{1:老酒}#l#7FD4FF老酒#l#{}#E8E0D0：#g5#g6#g7#g8#g9#g10",
                               "#F2D38B[系统]#E8E0D0恭喜#FFD700青莲剑歌#E8E0D0获得#C060FF紫霄剑#E8E0D0一把！"};
  // Wrapped lines start 72 further right than the line they continue. It is set before the lines
  // are added, so it holds for all four.
  chat->setLineOffset(72);
  for (const char* line : lines) chat->addText(line);
  // Marks and bytes that no well-formed text has: a size far beyond any integer of 32 bits, bytes
  // that never occur in UTF-8, an overlong pair, a character cut after two of its three bytes, and
  // a lone # at the end. The text must still be laid out and drawn.
  addText(
      "#s99999999999999巨#s64大#k9FF00FF边#k#w9影#w#s8tiny#s24\xff\xfe\xc0\xaf坏\xe4\xbd 字节\xf0\x9f\x98\x80#g99#g-5#",
      {660, 60, 560, 290});
  run(0.1);
  picture("rich-text");
  // Every line is measured by itself, since a sum over the text could hide one line that came out
  // empty behind its neighbours.
  for (QNLineInfo* line : lettersOnly->getLines()) EXPECT_GT(inkOf(line), 1500);
  EXPECT_GT(inkOf(plain->getLines().back()), 1500) << "without shadow and stroke";
}

// Friends, one after another.
class Friends : public Layer, public QNTableViewDataSource, public QNTableViewDelegate {
 public:
  int countCells(TableView*) override { return 500; }
  Size getCellSize(TableView*, int) override { return {360, 72}; }
  // Builds only what is the same for every friend. The label stays empty here and gets tag 1, the
  // last argument, by which fillCell finds it again; the two numbers must stay equal.
  QNTableViewCell* createCell(TableView* table, int index) override {
    QNTableViewCell* cell = QNTableViewDataSource::createCell(table, index);
    Sprite* face = Sprite::create("UI/common/littleFrame.png");
    face->setPosition(42, 36);
    face->setScale(0.7f);
    cell->addChild(face, 20);
    Label* name = Label::create("", "Arial", 24);
    name->setAnchor({0, 0.5f});
    name->setPosition(84, 36);
    cell->addChild(name, 20, 1);
    return cell;
  }
  // Sets the whole text anew from the index, so nothing of an earlier row is left. The level falls
  // from 90 at index 0 to 31 at index 59 and starts again with 90 at index 60.
  void fillCell(QNTableViewCell* cell, int index) override {
    cell->getChild<Label>(1)->setText("好友 " + std::to_string(index + 1) + "    " + std::to_string(90 - index % 60) +
                                      " 级");
  }
};

TEST_P(WidgetPictures, ListsAndBars) {
  Friends* friends = makeInit<Friends>();
  board->addChild(friends);
  TableView* list = TableView::create(friends, Size{360, 470});
  list->setEvents(friends);
  list->setOrder(TableView::Order::TopDown);
  list->setPosition(70, 190);
  friends->addChild(list);
  // Moves on from the offset the list chose for itself. 230 is three rows of 72 and 14 more, so
  // the picture shows rows cut at the edge and not only whole ones.
  list->setOffset({0, list->getOffset().y + 230});
  step();
  // The point is given inside the list and turned into window coordinates, so the tap meets the
  // same row in each window shape.
  tap(list->toWindow({100, 250}));

  // The same text twice, at y 440 and 190: the first area opens at its top, the second does not,
  // and the picture shows the difference.
  for (int i = 0; i < 2; ++i) {
    QNSlidingLayer* area = QNSlidingLayer::create();
    area->setDisplayRec({0, 0, 330, 220});
    area->setOpensAtTop(i == 0);
    area->setPosition(460, 440 - 250 * static_cast<float>(i));
    board->addChild(area);
    QNRichText* text = QNRichText::create("", "Arial", 22);
    text->setAutoHeight(true);
    // A text drops its oldest lines when its area is full. 10000 leaves ample room for these five,
    // and auto height then brings the text down to the lines it has.
    text->setDimensionsWithChatLayer({290, 10000});
    for (const char* line :
         {"#FFD700贵族特权", "每天多打三次副本，多领一份体力。", "商城里的东西便宜一成，仓库多二十格。",
          "帮派捐献加倍，离线也能得到经验。", "每月一日领取#C060FF紫霄礼包#FFFFFF一份。"}) {
      text->addText(line);
    }
    area->addChildToSlideLayer(text);
    // Called last, when all the lines are in and the height of the text is final.
    area->updateAlgin();
  }

  const auto addBar = [&](float y) {
    QNProgressBar* bar = QNProgressBar::create();
    bar->setPosition(830, y);
    bar->setScale(0.6f);
    board->addChild(bar);
    return bar;
  };
  const char* const track = "gameUI/loading/loadStart.png";
  const char* const fill = "gameUI/loading/loadFinish.png";
  QNProgressBar* plain = addBar(620);
  ASSERT_TRUE(plain->initLayer(fill, track));
  plain->setCurrentProgress(70);
  QNProgressBar* right = addBar(570);
  ASSERT_TRUE(right->initLayer(fill, track));
  right->setCurrentProgress(30, true);
  QNProgressBar* two = addBar(520);
  ASSERT_TRUE(two->initLayer(fill, fill, track));
  // Both fills use the same image, so one is tinted blue to tell them apart. This relies on the
  // order of children inside the bar, which exist only after initLayer.
  two->getChildren()[0]->getChildren()[0]->setColor({90, 160, 255});  // the one behind

  Label* number = Label::create("", "Arial", 36);
  number->setColor({120, 230, 120});
  number->setPosition(900, 460);
  board->addChild(number);
  board->addChild(QNScoreDynamicAdd::create(123, number));
  QNGradualFont* power = QNGradualFont::create("fonts/battlePowerFontBG.png", "0", QNLabelTTF::kArtFont, 44, 1);
  power->setPosition(1080, 460);
  board->addChild(power);
  board->addChild(QNScoreDynamicAdd::create(321, 8000, power));

  QNMaskSprite* masked = QNMaskSprite::create(Sprite::create("battleField/battle1000.jpg"),
                                              Sprite::create("panelkit/public/touxiang_mengban.png"));
  ASSERT_TRUE(masked);
  masked->setPosition(920, 320);
  masked->setScale(1.6f);
  board->addChild(masked);
  // Ink is counted in the window, so the sprite's scale and the board's both enter. With a board
  // scale of 1 the radius is 76.8 and the disc about 18520, give or take 1852.
  const float radius = 48 * 1.6f * board->getScale();
  const float disc = 3.14f * radius * radius;
  EXPECT_NEAR(inkOf(masked), disc, disc / 10) << "round, like its mask";

  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  Sprite* face = Sprite::createWithFrame("nanPoJun.png");
  Sprite* square = Sprite::create("battleField/battle1000.jpg");
  // Cuts the opaque photo to the face's content box. As a mask it then lets the whole face
  // through, so masked and plain face must have nearly the same ink.
  square->setTextureRect(face->getContentBox());
  QNMaskSprite* maskedFace = QNMaskSprite::create(Sprite::createWithFrame("nanPoJun.png"), square);
  // The cast is needed because a braced list in a loop must have elements of one type.
  for (Sprite* each : {face, static_cast<Sprite*>(maskedFace)}) {
    each->setPosition(each == face ? 1080 : 1180, 320);
    board->addChild(each);
  }
  EXPECT_NEAR(inkOf(maskedFace), inkOf(face), inkOf(face) / 20) << "no bare mask beside a frame without its edges";

  std::vector<MenuItem*> stages;
  for (const char* name : {"桃花坞", "青石镇", "落霞谷", "玄冰洞", "天机阁"}) {
    stages.push_back(
        Quen::GridLabel::itemWithLabel(Label::create(name, "Arial", 28, {140, 60}, HAlign::Center, VAlign::Center)));
  }
  Quen::RadioContainer* grids = Quen::RadioContainer::create(stages);
  // Two rows of four in 560 by 120 make cells of 140 by 60, the size of the labels. The fifth
  // stage has to go into the second row.
  grids->setContentSize({560, 120});
  grids->setRowColumns(2, 4);
  grids->setPosition(460, 50);
  board->addChild(grids);
  stages[3]->setEnabled(false);

  QNObjectAutoPath* path = QNObjectAutoPath::createLinePath(1.5f, {1200, 80});
  board->addChild(path, 10);
  for (uint32_t i = 0; i < 5; ++i) path->addAutoPathObject(Sprite::create("UI/common/gold.png"), 1, i);
  run(1);
  picture("lists-and-bars");

  // Added only after the lists are saved, so it cannot cover them in that picture.
  QNWaiting* waiting = QNWaiting::create();
  ASSERT_TRUE(waiting);
  board->addChild(waiting);
  run(0.7);
  picture("waiting");
}

INSTANTIATE_TEST_SUITE_P(Windows, WidgetPictures, kWindows, nameOfWindow);

}  // namespace
