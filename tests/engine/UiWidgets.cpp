/*
 * Tests how widgets are built from a JSON layout. A test hands its text to the fixture, which
 * writes it to a file, loads it and puts the result on the scene; the checks then read rectangles
 * in window coordinates, look widgets up by tag or name, and go through the log. A layout that
 * can't be read gives no widget and one log line, while a missing picture or an unknown key leaves
 * the rest standing.
 */
#include "UiFixture.h"
#include "engine/ui/Widget.h"

using namespace engine;

namespace {

class WidgetTest : public UiTest {
 protected:
  // Each layout goes into the same file, so the caches are emptied before it is loaded again. Null
  // when the loading fails, and then nothing joins the scene.
  Widget* show(const std::string& json) {
    write("panel.json", json);
    Director::get().purgeCaches();
    addFrame("close.png", 100, 40);
    addFrame("pressed.png", 100, 40);
    Widget* widget = Widget::load("panel.json");
    if (widget) scene->addChild(widget);
    return widget;
  }
  static Rect inWindow(const Node* node) { return node->getWindowTransform().apply(node->getContentBox()); }
};

}  // namespace

TEST_F(WidgetTest, ReadsATree) {
  Widget* panel = show(R"({
    // a comment
    "name": "dialog", "size": [400, 300], "position": [10, 20],
    "children": [
      {"kind": "button", "tag": 12001, "position": [200, 100], "picture": "close.png", "pressed": "pressed.png",
       "title": "关闭", "fontSize": 24, "titleColour": [255, 0, 16]},
      {"kind": "label", "name": "hint", "tag": 7, "text": "text", "box": [120, 60], "align": "center"},
      {"name": "inner", "tag": 7, "scale": 0.5, "opacity": 100, "children": [
        {"kind": "picture", "tag": 8, "picture": "close.png", "colour": "#102030", "visible": false, "z": 5},
        {"kind": "loadingBar", "tag": 9, "picture": "close.png", "percent": 30}]}
    ]})");
  ASSERT_TRUE(panel);
  EXPECT_EQ(inWindow(panel), Rect(10, 20, 400, 300));
  EXPECT_EQ(panel->getWidgets().size(), 3u);

  auto* button = dynamic_cast<ButtonWidget*>(panel->findByTag(12001));
  ASSERT_TRUE(button);
  // The panel's (10, 20) and the button's (200, 100) add up; without a "size" it takes that of its
  // picture.
  EXPECT_EQ(inWindow(button), Rect(210, 120, 100, 40));
  EXPECT_EQ(button->getTitle(), "关闭");
  EXPECT_EQ(button->getTitleLabel()->getFontSize(), 24);
  EXPECT_EQ(button->getTitleLabel()->getColor(), (Color3{255, 0, 16}));
  EXPECT_EQ(button->getPressed()->getFrame(), frames::find("pressed.png"));
  EXPECT_EQ(button->getDisabled()->getFrame(), frames::find("close.png"));  // unnamed: the normal one
  EXPECT_FALSE(button->getPressed()->isVisible());

  auto* hint = dynamic_cast<LabelWidget*>(panel->findByName("hint"));
  ASSERT_TRUE(hint);
  // The box from the file counts here, not the extent of the text.
  EXPECT_EQ(hint->getContentSize(), (Size{120, 60}));
  EXPECT_EQ(panel->findByTag(7), hint);  // the first in the file
  const Widget* picture = panel->findByTag(8);
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->getRenderer()->getColor(), (Color3{0x10, 0x20, 0x30}));
  EXPECT_EQ(picture->getZ(), 5);
  EXPECT_FALSE(picture->isVisible());
  EXPECT_EQ(dynamic_cast<LoadingBarWidget*>(panel->findByTag(9))->getPercent(), 30);
  // An empty log means that each key was known and the comment was accepted.
  EXPECT_TRUE(lines().empty()) << lines().front();
}

TEST_F(WidgetTest, StandsTurnsAndScalesAtItsAnchor) {
  const Widget* panel = show(R"({"children": [
      {"kind": "picture", "picture": "close.png", "position": [200, 100]},
      {"kind": "picture", "picture": "close.png", "position": [200, 100], "anchor": [0.5, 0.5], "scale": [2, 1],
       "flipX": true, "children": [{"kind": "picture", "picture": "close.png"}]}]})");
  ASSERT_TRUE(panel);
  EXPECT_EQ(inWindow(panel->getWidgets()[0]), Rect(200, 100, 100, 40));
  Widget* turned = panel->getWidgets()[1];
  // Scaled to 200 × 40 and centred on (200, 100) by its anchor: 200 - 100 = 100 and 100 - 20 = 80.
  EXPECT_EQ(inWindow(turned), Rect(100, 80, 200, 40));
  EXPECT_EQ(inWindow(turned->getRenderer()), Rect(100, 80, 200, 40));
  EXPECT_EQ(turned->toWindow({}), (Vec2{200, 100}));
  // Its children start at the anchor point, and the flip is the picture's alone.
  EXPECT_EQ(inWindow(turned->getWidgets()[0]), Rect(200, 100, 200, 40));
  EXPECT_TRUE(dynamic_cast<Sprite*>(turned->getRenderer())->isFlipX());
  EXPECT_FALSE(dynamic_cast<Sprite*>(turned->getWidgets()[0]->getRenderer())->isFlipX());
  turned->setAnchor({1, 1});
  // The anchor is now the top right corner: 200 - 200 = 0 and 100 - 40 = 60.
  EXPECT_EQ(inWindow(turned->getRenderer()), Rect(0, 60, 200, 40));
}

TEST_F(WidgetTest, KeepsChildWidgetsApartFromLaterNodes) {
  Widget* panel = show(R"({"tag": 5, "children": [{"tag": 3, "children": [{"tag": 5}]}]})");
  ASSERT_TRUE(panel);
  Node* later = Node::create();
  panel->addChild(later, -100, 3);
  Node* other = Node::create();
  panel->addChild(other, 60000, 4);
  panel->addChild(make<Widget>(), 60000, 6);
  // Only what the layout brought counts; the widget added by hand is left out here and by the
  // search for tag 6 below.
  EXPECT_EQ(panel->getWidgets().size(), 1u);
  // The plain node has tag 3 as well and a lower z, but the layout's widget is found first.
  EXPECT_EQ(panel->getChildOf(3), panel->getWidgets()[0]);
  EXPECT_EQ(panel->getChildOf(4), other);
  EXPECT_EQ(panel->findByTag(6), nullptr);
  EXPECT_EQ(panel->findByTag(5), panel->getWidgets()[0]->getWidgets()[0]);  // the nested one first
  panel->getWidgets()[0]->removeFromParent();
  EXPECT_TRUE(panel->getWidgets().empty());
  EXPECT_EQ(panel->findByTag(5), panel);
  panel->removeAllChildren();
  panel->setColor({1, 2, 3});  // without a renderer
  panel->setAnchor({1, 1});
}

TEST_F(WidgetTest, ALabelIsAsLargeAsItsText) {
  LabelWidget* widget = LabelWidget::create();
  widget->setText("一二三");
  const Size size = widget->getContentSize();
  EXPECT_GT(size.width, 30);
  widget->getLabel()->setFontSize(40);  // also when the label itself is changed
  // No call to the widget comes between, so it has to ask its label for the size or hear of the
  // change.
  EXPECT_GT(widget->getContentSize().width, size.width * 1.8f);
  EXPECT_EQ(widget->getContentSize(), widget->getLabel()->getContentSize());
}

TEST_F(WidgetTest, AMissingPictureLeavesTheRestWhole) {
  const Widget* panel = show(R"({"children": [
      {"kind": "picture", "picture": "none.png", "size": [30, 20]},
      {"kind": "button", "tag": 1, "picture": "none.png", "title": "OK"}], "colr": 1})");
  ASSERT_TRUE(panel);
  // With no picture to measure, the size in the file keeps the place.
  EXPECT_EQ(panel->getWidgets()[0]->getContentSize(), (Size{30, 20}));
  EXPECT_TRUE(panel->findByTag(1));
  ASSERT_FALSE(lines().empty());
  EXPECT_EQ(lines()[0], "layout panel.json: unknown key \"colr\"");
}

TEST_F(WidgetTest, ADamagedLayoutIsOneLogLine) {
  const std::string deep = std::string(100000, '[') + std::string(100000, ']');
  std::string nested;
  // Sound JSON, but a thousand widgets deep, which is refused like the damaged ones.
  for (int i = 0; i < 1000; ++i) nested += R"({"children":[)";
  for (int i = 0; i < 1000; ++i) nested += "]}";
  const std::vector<std::string> cases{
      "",
      "[]",
      "{\"children\": [",
      R"({"children": {}})",
      R"({"children": [1]})",
      R"({"kind": "window"})",
      R"({"position": [1]})",
      R"({"position": [1e300, 0]})",
      R"({"position": [1e999, 0]})",
      R"({"position": [NaN, 0]})",
      R"({"size": [-1, 5]})",
      R"({"tag": 99999999999})",
      R"({"tag": 1.5})",
      R"({"colour": [1, 2, 300]})",
      R"({"kind": "label", "text": 5})",
      R"({"kind": "label", "text": "\ud800"})",
      "{\"name\": \"\xff\"}",
      R"({"sheets": [1]})",
      R"({"children": )" + deep + "}",
      nested,
  };
  for (const std::string& json : cases) {
    lines().clear();
    EXPECT_EQ(show(json), nullptr) << json.substr(0, 80);
    ASSERT_EQ(lines().size(), 1u) << json.substr(0, 80);
    EXPECT_TRUE(lines()[0].starts_with("layout panel.json: damaged: ")) << lines()[0];
  }
  lines().clear();
  EXPECT_EQ(Widget::load("nowhere.json"), nullptr);
  EXPECT_EQ(lines(), (std::vector<std::string>{"layout nowhere.json: there is no such file"}));
}
