// Where things go, how they move, and what the small widgets do.

#include "QNMessageBox.h"
#include "engine/services/Audio.h"
#include "module/JsonView/QNUIEdit.h"
#include "module/armature/QNArmatureLayer.h"
#include "module/battle/field/QNFloatText.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNStatusTips.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/UIAssist.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/QNFloatTextList.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNRichText.h"
#include "module/common/widgets/QNCommonObject.h"
#include "support/PanelTest.h"
#include "support/game/Looking.h"

using namespace engine;

namespace {

class Widgets : public PanelTest {};

// A value is printed even where its kind doesn't match the placeholder: 2.5 gives 2.500000 for %s
// and is cut to 2 for %d. Once the three values are used up, further placeholders leave nothing,
// so "%u %s %f %d %s!" ends in two blanks and the exclamation mark. Unknown placeholders such as
// %x stay as they are and use up no value, which is why the %d after them still gets 7.
TEST(Formatter, FillsOnlyWhatFits) {
  // Widths and precisions count bytes, and a Chinese character has three in UTF-8. So %-7s adds
  // one blank to the six bytes of the two characters, and %.4s keeps only the first one whole
  // instead of cutting into the second. An absurd width is limited to a short run of blanks.
  const std::vector<QNFormat::Value> values = {7, "仙友", 2.5};
  const struct {
    const char* format;
    const char* text;
  } cases[] = {
      {"%d级 %s %.1f", "7级 仙友 2.5"},
      {"%03d|%-7s|%6.2f|%%", "007|仙友 |  2.50|%"},
      {"%s %s %s", "7 仙友 2.500000"},
      {"%d %d %d", "7 仙友 2"},
      {"no place", "no place"},
      {"%u %s %f %d %s!", "7 仙友 2.500000  !"},
      {"100%，%n%x%p%c%*d %d", "100%，%n%x%p%c%*d 7"},
      {"%ld %", "7 %"},
      {"%999999999999d", "                                                               7"},
      {"%d %.4s", "7 仙"},
  };
  for (const auto& example : cases) EXPECT_EQ(QNFormat::fill(example.format, values), example.text) << example.format;
  // The text of a value isn't searched for placeholders again, so the last argument comes out as
  // it is. The middle one is 2 to the 63rd, which would turn negative if it went through a signed
  // type.
  EXPECT_EQ(QNFormat::text("%d %u %s", -1, uint64_t{1} << 63, std::string("%s")), "-1 9223372036854775808 %s");
}

// The rate is the smaller of window width / 1280 and window height / 720, and the corner is half
// of what remains. A 1280x960 window gives min(1, 1.33) = 1 and (960 - 720) / 2 = 120 points
// below; 1600x720 gives min(1.25, 1) = 1 and 160 points at the left.
TEST_F(Widgets, TheDesignAreaFitsEveryWindow) {
  const struct {
    Size window;
    float rate;
    Vec2 corner;
  } cases[] = {{{1920, 1080}, 1.5f, {0, 0}}, {{1280, 960}, 1, {0, 120}}, {{1600, 720}, 1, {160, 0}}};
  for (const auto& example : cases) {
    setWindowSize(example.window);
    EXPECT_FLOAT_EQ(QNLayout::getRate(), example.rate);
    EXPECT_EQ(QNLayout::getNewScenePosition(), example.corner);
  }

  setWindowSize({1280, 960});
  QNLayout::newSceneAutoScale(board);
  // The result is in the board's own coordinates, so it is turned into window coordinates before
  // it is compared.
  const auto place = [&](QNRelativeType x, QNRelativeType y, Size far, bool newScene) {
    return board->toWindow(QNLayout::getWindowPosByRelativeDistance(x, y, far, board, newScene, true));
  };
  // Distances count from the edges of the window and not from those of the design area: 1280 - 100
  // = 1180 and 960 - 50 = 910, although the design area ends at a height of 840.
  EXPECT_EQ(place(QNFROM_RIGHT, QNFROM_TOP, {100, 50}, true), (Vec2{1180, 910}));
  EXPECT_EQ(place(QNFROM_LEFT, QNFROM_TOP, {100, 50}, true), (Vec2{100, 910}));
  // A vertical relation makes no sense for x, and the answer is then the zero point.
  EXPECT_EQ(QNLayout::getWindowPosByRelativeDistance(QNFROM_TOP, QNFROM_TOP, {}, board, false, false), Vec2{});

  // The same tag is used twice on purpose: a single destroyBackGround must leave nothing behind
  // under it.
  QNLayout::createBackGround(board, 9, 1, 128);
  QNLayout::createBackGround(board, 9, 1, 128);
  const Node* background = board->getChildByTag(9);
  // A background is stretched over the bars beside the design area too. Its own 1280x720 points
  // must reach the corners of the window, here by a factor of 960 / 720 in height and further down
  // by 1600 / 1280 in width.
  EXPECT_EQ(background->toWindow({0, 0}), (Vec2{0, 0}));
  EXPECT_EQ(background->toWindow({1280, 720}), (Vec2{1280, 960}));
  QNLayout::destroyBackGround(board, 9);
  EXPECT_FALSE(board->getChildByTag(9));

  setWindowSize({1600, 720});
  QNLayout::newSceneAutoScale(board);
  QNLayout::createBackGround(board, 9, 1, 128);
  EXPECT_EQ(board->getChildByTag(9)->toWindow({0, 0}), (Vec2{0, 0}));
  EXPECT_EQ(board->getChildByTag(9)->toWindow({1280, 720}), (Vec2{1600, 720}));
}

TEST_F(Widgets, PanelsGrowAndShrinkAroundTheirPivot) {
  Sprite* box = Sprite::create("panelkit/public/dadi.png");
  mainScene->addChild(box);
  QNLayout::setMidByAnchorPoint(box);
  EXPECT_EQ(middleOf(box), (Vec2{640, 360}));

  // The pivot is a fraction of the panel, and the point of the panel under it must not move in the
  // window while the scale changes. With the corner as pivot this only works if the position is
  // animated together with the scale.
  for (const Vec2 pivot : {Vec2{0.5f, 0.5f}, Vec2{0, 0}}) {
    // The picture has 480x360 points, so the pivot {0.5, 0.5} is the point (240, 180) in it.
    const Vec2 point{pivot.x * 480, pivot.y * 360};
    const Vec2 before = box->toWindow(point);
    QNLayout::popUpWindow(box, false, 0.3f, pivot);
    EXPECT_FLOAT_EQ(box->getScale(), 0.3f);
    // This stops within the animation, where position and scale have to agree; at its end a wrong
    // path would no longer show.
    run(0.1);
    EXPECT_NEAR((box->toWindow(point) - before).length(), 0, 0.01);
    run(0.3);
    EXPECT_EQ(box->getScale(), 1);
  }
  // This variant grows beyond the full size, to about 1.1, and then settles at 1. The middle has
  // to be back in its old place afterwards.
  QNLayout::popUIWindow(box, false, 0.15f);
  run(0.18);
  EXPECT_NEAR(box->getScale(), 1.1f, 0.01);
  run(0.4);
  EXPECT_EQ(box->getScale(), 1);
  EXPECT_EQ(middleOf(box), (Vec2{640, 360}));

  int ends = 0;
  // The sound count shows which calls are carried out. The next two have a pivot outside 0 to 1
  // and the third a node without a parent; they make no sound, don't run their callbacks and leave
  // the box free for the proper call after them.
  const unsigned sounds = heard("Window");
  QNLayout::closeWindow(box, [&] { ++ends; }, false, 0.2f, {-0.5f, 0.5f});
  QNLayout::popUpWindow(box, false, 0.2f, {0.5f, 1.5f});
  const Ptr<Node> alone(Node::create());
  QNLayout::closeWindow(
      alone.get(), [&] { ++ends; }, true);
  EXPECT_EQ(heard("Window"), sounds);
  QNLayout::closeWindow(box, [&] { ++ends; });
  run(0.3);
  EXPECT_EQ(ends, 1);
  // Closing ends at a tenth of the size, and here the box stays in the scene, so its scale can
  // still be read after the callback.
  EXPECT_FLOAT_EQ(box->getScale(), 0.1f);
}

TEST_F(Widgets, IconsHaveBadgesAndLight) {
  Sprite* icon = Sprite::create("panelkit/public/dadi.png");
  mainScene->addChild(icon);
  // The counts shown on icons belong to a role's menu manager, so a role has to be chosen first.
  model->initSelectedRole();
  // Three comes before zero, so that the second round has to hide a badge that was visible. Its
  // label is updated to "0" all the same.
  for (const int count : {3, 0}) {
    model->getMenuManager()->setOnMenuIconNum(105, count);
    QNLayout::AddNumForMenuIcon(icon, 105, {80, 80}, false);
    // A badge's tag is 30204 plus the number of the icon, here 30309, while the label within the
    // badge has the bare 30204.
    const Node* badge = icon->getChildByTag(30204 + 105);
    ASSERT_TRUE(badge);
    EXPECT_EQ(badge->isVisible(), count != 0);
    EXPECT_EQ(badge->getChild<Label>(30204)->getText(), std::to_string(count));
  }
  int ends = 0;
  // Two calls in a row leave one effect, which makes two children together with the badge. The
  // callback of the second call must still run, and only once.
  QNLayout::AddMenuEffectForMenuIcon(icon, 2);
  QNLayout::AddMenuEffectForMenuIcon(icon, -1, [&] { ++ends; });
  EXPECT_EQ(icon->getChildren().size(), 2u);
  run(3);
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(icon->getChildByTag(QNLayout::kIconEffectTag));

  model->setNextSceneId(200);  // in a copy
  // The earlier effect has gone by now, so a child with this tag could only come from this call.
  QNLayout::AddMenuEffectForMenuIcon(icon, 2);
  EXPECT_FALSE(icon->getChildByTag(QNLayout::kIconEffectTag));
}

TEST_F(Widgets, FrameAnimationsPlayAndGo) {
  // Creation gives null for an empty name, for an unknown sheet and for a picture that isn't in
  // the given folder. Callers have to check for it.
  EXPECT_FALSE(QNCommonObject::create("", "gameUI/effects"));
  EXPECT_FALSE(QNCommonObject::create("noSuchSheet", "gameUI/effects"));
  EXPECT_FALSE(QNCommonObject::create("dadi.png", "UI"));
  QNCommonObject* still = QNCommonObject::create("dadi.png", "panelkit/public");
  ASSERT_TRUE(still);
  // A single picture has no frames to play, so its playing time is 0.
  EXPECT_EQ(still->playDefaultAni(true), 0);

  int ends = 0;
  QNCommonObject* sparks = QNCommonObject::create("buttonEffect", "gameUI/effects");
  ASSERT_TRUE(sparks);
  mainScene->addChild(sparks, 1, 1);
  sparks->setPlayEndCallBack([&] { ++ends; });
  sparks->setRepeat(true);
  // The playing time returned is that of one pass, even when the animation repeats. Half a second
  // beyond it a repeating animation hasn't called back and is still in the scene.
  const float slow = sparks->playDefaultAni(true);
  run(slow + 0.5);
  EXPECT_EQ(ends, 0);
  sparks->setRepeat(false);
  sparks->setFps(16);
  // Sixteen frames a second take half the time, so the rate before was eight. Playing again has to
  // replace the repeating action, or the old one would run on beside the new one; hence the count
  // of one.
  EXPECT_FLOAT_EQ(sparks->playDefaultAni(true), slow / 2);
  EXPECT_EQ(sparks->countActions(), 1);
  EXPECT_FLOAT_EQ(sparks->getPlayTimeNoUnderLine("buttonEffect_x"), slow / 2);
  // The end is bracketed: 0.1 seconds before it nothing has happened, 0.1 seconds after it the
  // callback has run and the object has left its parent. The pointer must not be used from then
  // on.
  run(slow / 2 - 0.1);
  EXPECT_EQ(ends, 0);
  run(0.2);
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(mainScene->getChildByTag(1));
}

// The functions with NoUnderLine in their name drop the last byte of what they get, so
// "buttonEffect_x" finds the same animation as "buttonEffect_" does in getPlayTime. Callers rely
// on passing one byte more.
TEST_F(Widgets, AFrameAnimationIsFoundByANameWithOneByteTooMany) {
  QNCommonObject* sparks = QNCommonObject::create("buttonEffect", "gameUI/effects");
  mainScene->addChild(sparks, 1, 1);
  ASSERT_TRUE(sparks->playAniNoUnderLine("buttonEffect_x"));
  run(sparks->getPlayTime("buttonEffect_") - 0.1);
  EXPECT_TRUE(mainScene->getChildByTag(1));
  run(0.2);
  EXPECT_FALSE(mainScene->getChildByTag(1));
}

TEST_F(Widgets, ABoxIsRestyledAndItsTextStillFits) {
  QNMessageBox* box = QNMessageBox::create("title", "text");
  const Label* text = box->getChild<Label>(QNMessageBox::kText);
  box->setContentFontSize(30);
  EXPECT_EQ(text->getFontSize(), 30);
  // A text too long for the box makes the font smaller. The size asked for is remembered apart
  // from the label, so a short text afterwards goes back to 30 and not to the reduced size.
  box->setContent(std::string(300, 'x'));
  EXPECT_LT(text->getFontSize(), 30);
  box->setContent("short");
  EXPECT_EQ(text->getText(), "short");
  EXPECT_EQ(text->getFontSize(), 30);

  box->setOkPosition({12, 34});
  EXPECT_EQ(box->getOkQNItem()->getPosition(), (Vec2{12, 34}));
  // Empty callbacks are enough for the yes and no buttons to be there, and a new text size reaches
  // the labels of both.
  box->setYesNoCallback({}, {});
  box->setButtonTextSize(17);
  for (const int tag : {QNMessageBox::kYes, QNMessageBox::kNo}) {
    EXPECT_EQ(findFirst<Label>(box->getChildByTag(tag))->getFontSize(), 17);
  }

  Sprite* picture = Sprite::create("panelkit/public/yuanbao.png");
  box->createTipsSprite(picture);
  EXPECT_EQ(box->getChildByTag(QNMessageBox::kTipsSprite), picture);
  EXPECT_NE(picture->getPosition(), Vec2()) << "the layout table has a place for it";

  // A box made from a title alone has no text label. Setting its content then leaves one entry in
  // the log, and the program goes on.
  QNMessageBox::create("only a title")->setContent("text");
  EXPECT_EQ(logged("QNMessageBox.cpp"), 1u);
}

TEST_F(Widgets, BoxesComeAlsoWithoutTheirText) {
  // A missing translation must not swallow the message: the box is still put on the board under
  // its usual tag.
  model->messageBox(model->getString("no such key"), board);
  EXPECT_TRUE(board->getChildByTag(QNModel::kTipBoxTag));
}

TEST_F(Widgets, APackedPictureGivesWayToThePlainOne) {
  // The file starts with the signature of the packed format, but what follows can't be unpacked.
  // Creation has to go on with the plain picture instead of failing.
  write("gameUI/stage/stageClick.pvr.ccz", "CCZ! and so on");
  EXPECT_TRUE(QNCommonObject::create("stageClick", "gameUI/stage"));
}

TEST_F(Widgets, SkeletonsTakeTouchesWhileShown) {
  Scene* stage = Scene::create();  // without the town, which would be asked first
  Director::get().replaceScene(stage);
  step();
  const std::string path = "PanelkitAni/OpenBox";
  QNArmatrureLayer* layer =
      QNArmatrureLayer::create(path + "0.png", path + "0.plist", path + ".ExportJson", "OpenBox", 77, stage);
  ASSERT_TRUE(layer);
  layer->playAni();
  run(0.2);
  EXPECT_TRUE(layer->getChildByTag(QNArmatrureLayer::kAnimationTag));
  // A lower number is asked first. The layer has 102 and the one below gets 103, so a touch the
  // layer takes doesn't reach the other.
  EXPECT_EQ(Director::get().getTouchDispatcher().getPriority(layer), 102);
  struct Below : Layer {
    // Counts the touch and claims it, since the count is above zero after the increment.
    bool onTouchBegan(const Touch&) override { return ++touches > 0; }
    int touches = 0;
  };
  Below* below = make<Below>();
  below->setTouchPriority(103);
  below->setTouchEnabled(true);
  stage->addChild(below);
  tap(Vec2{640, 360});
  EXPECT_EQ(below->touches, 0);
  // Stopping also takes the layer out of the stage and thus out of the order of touches, so the
  // same tap now arrives below.
  layer->stopAni();
  EXPECT_FALSE(stage->getChildByTag(77));
  tap(Vec2{640, 360});
  EXPECT_EQ(below->touches, 1);
}

// Tips rise by 100 points a second, and one starts when the tip before it has risen by its own
// height. A tip 30 points high would thus hold back the next for 0.3 seconds.
TEST_F(Widgets, TipsRiseOneAfterAnother) {
  QNFloatTextList* tips = QNFloatTextList::create();
  mainScene->addChild(tips, 1, 5);
  for (const char* text : {"one", "two", "three"}) tips->addText(text);
  tips->play();
  run(0.15);
  const Node* first = tips->getChildByTag(0);
  const Node* second = tips->getChildByTag(1);
  const float height = first->getContentSize().height;
  EXPECT_GT(first->getPosition().y, 0);
  // Tips that wait their turn are already children of the list, but fully transparent.
  EXPECT_EQ(second->getOpacity(), 0);
  run(height / 100);
  EXPECT_GT(second->getPosition().y, 0);
  // The distance between neighbours is one height. The 4 points of tolerance are 0.04 seconds of
  // rising, since a tip can only start on a frame.
  EXPECT_NEAR(first->getPosition().y - second->getPosition().y, height, 4);
  // The list stays until its last tip is done and then removes itself. The two waits enclose that
  // moment, so tips must not be touched afterwards.
  run(2 * height / 100 + 0.9);
  EXPECT_TRUE(mainScene->getChildByTag(5));
  run(0.4);
  EXPECT_FALSE(mainScene->getChildByTag(5));

  QNLayout::playNotifyTips("text", mainScene, 6, {});
  // The second text takes the tag over from the first. The x position is a left edge, so it has to
  // be worked out from the width of the new text to keep it centred on 640.
  QNLayout::playNotifyTips("other text", mainScene, 6, {});
  EXPECT_NEAR(mainScene->getChildByTag(6)->getPosition().x, 640 - Label::measure("other text", "Arial", 25).width / 2,
              0.01);
  EXPECT_FALSE(QNFloatText::create(""));
  QNFloatText* word = QNFloatText::create("暴击");
  mainScene->addChild(word, 1, 7);
  word->play();
  // A word that floats lives for between 0.7 and 0.9 seconds and then leaves the scene on its own.
  run(0.7);
  EXPECT_TRUE(mainScene->getChildByTag(7));
  run(0.2);
  EXPECT_FALSE(mainScene->getChildByTag(7));
}

TEST_F(Widgets, StatusTipsGoAfterOnePass) {
  // The last argument decides whether the tip goes after one pass. With false it stays until
  // someone calls close. Creation itself adds both to the main scene.
  QNStatusTips* stays = QNStatusTips::create("findway1", {0.5f, 0.5f}, false);
  QNStatusTips* goes = QNStatusTips::create("findway1", {0.5f, 0.5f}, true);
  ASSERT_TRUE(stays && goes);
  EXPECT_EQ(goes->getParent(), mainScene);
  // The tip is destroyed while the test runs, so it is watched through a weak reference instead of
  // its plain pointer.
  const Weak<Node> gone(goes);
  run(5);
  EXPECT_FALSE(gone);
  EXPECT_EQ(stays->getParent(), mainScene);
  stays->close();
}

TEST_F(Widgets, AStatusTipStandsInTheMiddleOfEveryWindow) {
  for (const Size window : {Size{1280, 720}, Size{1280, 960}, Size{1600, 720}, Size{2400, 1080}}) {
    setWindowSize(window);
    const QNStatusTips* tip = QNStatusTips::create("findway1", {0, 0}, false);
    ASSERT_TRUE(tip);
    // The middle is that of the real window and not of the design area in the corner: 2400x1080
    // has to give (1200, 540).
    EXPECT_EQ(middleOf(tip->getChildren().front().get()), Vec2(window.width / 2, window.height / 2));
  }
}

TEST_F(Widgets, TitlesKeepTheirLooksWithANewText) {
  QNGradualFont* title = QNGradualFont::createTitle("旧");
  mainScene->addChild(title);
  title->setAnchor({0, 0});
  // The child with tag 999 is the shadow. It stays hidden after a new text but gets that text too,
  // so that it would be right if it were shown again.
  title->closeShaDow();
  title->setString("新的标题");
  EXPECT_EQ(title->getChild<Label>(999)->getText(), "新的标题");
  EXPECT_FALSE(title->getChildByTag(999)->isVisible());
  EXPECT_EQ(title->getSprite()->getAnchor(), Vec2{});
  EXPECT_EQ(title->getContentSize(), Label::measure("新的标题", "fonts/artFont.ttf", 52));

  Label* label = Label::create("text", "Arial", 20);
  QNLabelTTF::addBlackShadow(label);
  // Adding a shadow twice leaves one, so a single delete removes it completely.
  QNLabelTTF::addBlackShadow(label);
  EXPECT_EQ(label->getChildren().size(), 1u);
  QNLabelTTF::deleteBlackShadow(label);
  EXPECT_TRUE(label->getChildren().empty());
}

TEST_F(Widgets, TagsSayWhatBecomesOfAWidget) {
  EXPECT_FALSE(QNUIEdit::create("panelkit/nowhere.json"));
  // The range of a tag decides what replaces the plain widget: tiles for 10005, a title for 11250,
  // art lettering for 21001, rich text for 30001 and menus for 12001, 13001 and 14001. The label
  // 10006 has a tile's tag but no picture, which must do no harm, and 500 lies outside the ranges
  // for menus.
  write("panelkit/tags.json", R"({"size": [300, 200], "children": [
    {"kind": "picture", "tag": 10005, "picture": "panelkit/public/yuanbao.png", "scale": [2.5, 1.5]},
    {"kind": "label", "tag": 11250, "text": "title"},
    {"kind": "label", "tag": 21001, "text": "art", "fontSize": 30},
    {"kind": "label", "tag": 30001, "text": "#s99999rich#g99", "box": [100, 60]},
    {"kind": "label", "tag": 10006, "text": "no picture"},
    {"tag": 50, "children": [{"tag": 50}, {"kind": "button", "tag": 13001, "picture": "panelkit/public/luseanniu.png"}]},
    {"kind": "button", "tag": 12001, "picture": "panelkit/public/luseanniu.png", "title": "go", "fontSize": 20},
    {"kind": "button", "tag": 14001, "picture": "panelkit/public/juezhaodi.png", "position": [200, 0]},
    {"kind": "button", "tag": 500, "picture": "panelkit/public/luseanniu.png"}]})");
  QNUIEdit* edit = QNUIEdit::create("panelkit/tags.json");
  ASSERT_TRUE(edit);
  mainScene->addChild(edit);
  EXPECT_EQ(edit->getContentSize(), (Size{300, 200}));

  // Three columns, the last one half as wide, and two rows of 40 points.
  const Widget* tiled = edit->findUIWidgetBytag(10005);
  // The scale is turned into a number of tiles and then set back to 1, or the tiles would be
  // stretched as well. The original picture stays as a hidden child, with its tag reduced by
  // 10000.
  EXPECT_EQ(tiled->getScale(), 1);
  EXPECT_FALSE(tiled->getRenderer()->isVisible());
  EXPECT_EQ(tiled->getRenderer()->getTag(), 5);
  Rect area;
  for (const Ptr<Node>& piece : tiled->getChildren()) {
    // The z order tells the added tiles from the hidden original. Their largest right and top
    // edges give the area covered: 2.5 * 40 = 100 by 1.5 * 40 = 60.
    if (piece->getZ() != QNUIEdit::kAddedZ) continue;
    area.size = {std::max(area.size.width, piece->getBoundingBox().maxX()),
                 std::max(area.size.height, piece->getBoundingBox().maxY())};
  }
  // Three columns by two rows make six tiles, and the hidden original is the seventh child.
  EXPECT_EQ(tiled->getChildren().size(), 7u);
  EXPECT_EQ(area.size, (Size{100, 60}));

  EXPECT_EQ(edit->find<QNGradualFont>(11250)->getString(), "title");
  EXPECT_EQ(edit->find<Label>(21001)->getFont(), "fonts/artFont.ttf");
  EXPECT_EQ(edit->find<QNRichText>(30001)->getDimensions(), (Size{100, 60}));
  EXPECT_TRUE(edit->findUIWidgetBytag(50)->getWidgets().empty());  // the nested one first
  // Where a tag occurs twice, the outer widget can be reached through a child it has: only the
  // outer 50 contains 13001.
  EXPECT_TRUE(edit->findObjdectByChildTag(50, 13001));
  EXPECT_FALSE(edit->findChildByTag(777));

  int taps = 0;
  const Callback<Node*> onTap([&](Node*) { ++taps; });
  // Loading the layout leaves buttons as widgets. They become menus only when initJsonMenuInfo
  // gives them a callback, and the optional last argument is then the touch priority.
  EXPECT_FALSE(edit->find<QNMenu>(12001));
  edit->initJsonMenuInfo(12001, onTap, -130);
  edit->initJsonMenuInfo(13001, onTap);
  edit->initJsonMenuInfo(14001, onTap);
  edit->initJsonMenuInfo(500, onTap);
  const auto* menu = edit->find<QNMenu>(12001);
  ASSERT_TRUE(menu);
  EXPECT_EQ(Director::get().getTouchDispatcher().getPriority(menu), -130);
  EXPECT_EQ(menu->getQNMenuItem()->getTextLabel()->getText(), "go");
  EXPECT_EQ(menu->getQNMenuItem()->getTextLabel()->getFont(), "Arial");
  EXPECT_EQ(edit->find<QNMenu>(13001)->getQNMenuItem()->getTextLabel()->getFont(), "fonts/artFont.ttf");
  EXPECT_FALSE(edit->find<QNMenu>(500));
  for (const int tag : {12001, 14001}) {  // without pictures for it, darker
    EXPECT_EQ(edit->find<QNMenu>(tag)->getQNMenuItem()->getDisabledImage()->getColor(), (Color3{166, 166, 166})) << tag;
  }
  tap(Vec2{60, 25});  // where the layout has it
  // The buttons share one callback, so this also shows that a single tap isn't counted twice.
  EXPECT_EQ(taps, 1);
}

TEST_F(Widgets, LayoutTablesMoveChildren) {
  const auto entry = [](const char* tag, const char* values) {
    return std::string("<key>") + tag + "</key><dict>" + values + "</dict>";
  };
  // The table holds a version that isn't a dictionary, an empty entry and a tag 9 for which no
  // node is added here. Reading must pass over them and still place the others.
  write("layout/market.xml", "<plist version=\"1.0\"><dict><key>version</key><string>1</string>" +
                                 entry("7", "<key>posX</key><string>12.5</string><key>posY</key><string>-3</string>") +
                                 entry("8",
                                       "<key>posX</key><string>12</string><key>anchorPointX</key><string>0</string>"
                                       "<key>anchorPointY</key><string>1</string>") +
                                 entry("9", "") + "</dict></plist>");
  QNLayoutConfig::addNode(7, mainScene);
  QNLayoutConfig::addNode(8, mainScene);
  // The name works with and without its ending. The position is reset in each round, or the second
  // would pass on the result of the first.
  for (const char* name : {"market", "market.xml"}) {
    mainScene->getChildByTag(7)->setPosition(0, 0);
    QNLayoutConfig::layoutByConfig(name, mainScene);
    EXPECT_EQ(mainScene->getChildByTag(7)->getPosition(), (Vec2{12.5f, -3})) << name;
  }
  // A position needs both coordinates: entry 8 has only posX, so its node stays where it was,
  // while its complete anchor is applied.
  EXPECT_EQ(mainScene->getChildByTag(8)->getPosition(), Vec2{});
  EXPECT_EQ(mainScene->getChildByTag(8)->getAnchor(), (Vec2{0, 1}));
  QNLayoutConfig::layoutByConfig("market.pbd", mainScene);  // missing is no error
  QNLayoutConfig::layoutByConfig("abcd", mainScene);
  EXPECT_EQ(logged("layoutByConfig error 2"), 1u);
}

TEST_F(Widgets, TheGreyLayerGoesWithTheLastPanel) {
  // The tag makes the scene count this layer as a panel; the test opens two of them to share one
  // grey layer.
  const auto addPanel = [this](int tag) {
    Layer* panel = Layer::create();
    QNLayout::childLayerAutoScale(panel);
    mainScene->addChild(panel, 10003, tag);
  };
  const auto greys = [this] {
    int count = 0;
    for (const Ptr<Node>& child : mainScene->getChildren()) count += child->getTag() == QNLayout::kGreyLayerTag;
    return count;
  };
  addPanel(20035);
  addPanel(20094);
  // The grey layer is looked at after a frame has passed, here and after each removal below.
  step();
  EXPECT_EQ(greys(), 1);
  mainScene->removeChildByTag(20035);
  step();
  EXPECT_EQ(greys(), 1);
  mainScene->removeChildByTag(20094);
  step();
  EXPECT_EQ(greys(), 0);
  // The scene's own flag has to follow the layer, or the next panel would find the two in
  // disagreement.
  EXPECT_FALSE(mainScene->greyLayerShown);
}

TEST_F(Widgets, MusicAndEffects) {
  QNAudioManager* audio = model->getAudioMgr();
  const std::string town = "soundAndriod/music/qnMusic.mp3";
  audio->setMusicVolume(0.5f);
  // While nothing plays, the volume reads as 0. The value set is kept nonetheless and holds as
  // soon as music starts.
  EXPECT_EQ(audio->getMusicVolume(), 0);
  audio->playMusic(town, true);
  EXPECT_TRUE(audio->isMusicPlaying());
  EXPECT_EQ(audio->getMusicVolume(), 0.5f);
  audio->pauseMusic();
  EXPECT_FALSE(audio->isMusicPlaying());
  audio->resumeMusic();
  EXPECT_TRUE(audio->isMusicPlaying());
  // The new piece takes the place of the running one, without a stop in between.
  audio->playMusic("soundAndriod/music/qnMusicBattle.mp3", true);
  EXPECT_EQ(audio::getMusicFile(), "soundAndriod/music/qnMusicBattle.mp3");
  audio->stopMusic(true);
  EXPECT_FALSE(audio->isMusicPlaying());
  // A missing sound gives a special number instead of an effect and one entry in the log, so
  // callers needn't check for the file first.
  EXPECT_EQ(audio->playSfx("nowhere.mp3"), QNAudioManager::kNoEffect);
  EXPECT_EQ(logged("nowhere.mp3"), 1u);
  audio->setSfxVolume(0.25f);
  EXPECT_EQ(audio->getSfxVolume(), 0.25f);
}

TEST_F(Widgets, SmallHelpers) {
  const auto assist = Ptr<UIAssist>(UIAssist::create());
  Sprite* low = assist->createSpriteByName("panelkit/public/dadi.png");
  Sprite* high = assist->createSpriteByName("panelkit/public/yuanbao.png");
  ASSERT_TRUE(low && high);
  // The factor is the first width divided by the second, here 480 / 40 = 12; without a second
  // sprite it is 0.
  EXPECT_EQ(assist->getXFactor(low, high), 12);
  EXPECT_EQ(assist->getXFactor(low, nullptr), 0);
  high->setContentSize({10, low->getContentSize().height / 4});
  EXPECT_EQ(assist->getYFactor(low, high), 4);
  for (Sprite* sprite : {low, high}) {
    sprite->setPosition(300, 300);
    mainScene->addChild(sprite);
  }
  const Touch touch{0, {300, 300}, {}, {}};
  // The answer is an index into the list, and the first node that is hit wins. A hidden node is
  // skipped but keeps its place, so the next one is still number 1.
  EXPECT_EQ(assist->getNodeTouchIndex(touch, {high, low}), 0);
  high->setVisible(false);
  EXPECT_EQ(assist->getNodeTouchIndex(touch, {high, low}), 1);
  EXPECT_EQ(assist->NodeForTouch(touch, {high, low}), low);
  EXPECT_FALSE(assist->NodeForTouch({0, {5, 5}, {}, {}}, {high, low}));
}

}  // namespace
