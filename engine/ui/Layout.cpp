/*
 * Turns a layout file into a tree of widgets in two steps. The file is first read into plain
 * Element values, which are cached under the file's full path; each load then builds new widgets
 * from them, so one reading serves many copies. A failure anywhere in the file rejects the whole
 * layout, and since only good layouts enter the cache, the next load tries the file again. The
 * sheets that the layout names are loaded before the widgets are built.
 */
#include <memory>
#include <unordered_map>

#include "engine/services/Files.h"
#include "engine/ui/JsonReader.h"
#include "engine/ui/Widget.h"

// The layout files of Widget::load: docs/layouts.md says how they are written.

namespace engine {
namespace {

// The root has depth 0, so an element at depth 60 may exist but may have no children. This bounds
// the recursion of readElement and also that of build, which walks the same tree.
constexpr int kDeepest = 60;

// A widget as its file describes it.
struct Element {
  Widget::Kind kind = Widget::Kind::Panel;
  std::string name;
  int tag = kNoTag;
  Vec2 position, anchor, scale{1, 1}, rotation;
  Size size;
  bool flipX = false, flipY = false, visible = true;
  int z = 0;
  Color3 color;
  uint8_t opacity = 255;
  std::vector<Element> children;

  std::string picture, pressed, disabled;  // of a picture, a button and a loading bar
  std::string track, progress, thumb;      // of a slider
  float percent = 0;
  bool fromRight = false;

  std::string text, font;  // of a label, and a button's title
  float fontSize = 0;
  Color3 titleColor;
  HAlign align = HAlign::Left;
  VAlign alignVertical = VAlign::Top;
};

struct Layout {
  std::vector<std::string> sheets;
  Element root;
};

// The layouts are const because all builds from one file share the same one.
std::unordered_map<std::string, std::shared_ptr<const Layout>>& cache() {
  static std::unordered_map<std::string, std::shared_ptr<const Layout>> layouts;
  return layouts;
}

// --- from the file

void readFont(JsonReader& json, Element& element) {
  element.font = json.text("font", "Arial");
  element.fontSize = json.number("fontSize", 20, 1, 500);
}

// Only the keys of the element's own kind are looked up. A "thumb" on a label therefore counts as
// unknown and is logged when the reader goes.
void readKind(JsonReader& json, Element& element) {
  switch (element.kind) {
    case Widget::Kind::Panel:
      break;
    case Widget::Kind::Picture:
      element.picture = json.text("picture");
      break;
    case Widget::Kind::Label:
      element.text = json.text("text");
      // The box falls back to the general size, so readElement must have read that before it calls
      // readKind.
      element.size = json.size("box", element.size);
      // The place of the word is cast to the enumerator, so the words here and in the next line
      // must stand in the order of their enums.
      element.align = static_cast<HAlign>(json.choice("align", {"left", "center", "right"}, 0));
      element.alignVertical = static_cast<VAlign>(json.choice("alignVertical", {"top", "center", "bottom"}, 0));
      readFont(json, element);
      break;
    case Widget::Kind::Button:
      element.picture = json.text("picture");
      // A button with just one picture uses it for all three states.
      element.pressed = json.text("pressed", element.picture);
      element.disabled = json.text("disabled", element.picture);
      element.text = json.text("title");
      element.titleColor = json.color("titleColour", {});
      readFont(json, element);
      break;
    case Widget::Kind::LoadingBar:
      element.picture = json.text("picture");
      // A loading bar starts full unless told otherwise, a slider empty.
      element.percent = json.number("percent", 100, 0, 100);
      element.fromRight = json.flag("fromRight", false);
      break;
    case Widget::Kind::Slider:
      element.track = json.text("track");
      element.progress = json.text("progress");
      element.thumb = json.text("thumb");
      element.percent = json.number("percent", 0, 0, 100);
      break;
  }
}

Element readElement(JsonReader& json, int depth) {
  Element element;
  // As with the alignments, the words must keep the order of Widget::Kind. Without the key the
  // element is a panel.
  element.kind = static_cast<Widget::Kind>(
      json.choice("kind", {"panel", "picture", "label", "button", "loadingBar", "slider"}, 0));
  element.name = json.text("name");
  element.tag = json.integer("tag", kNoTag);
  element.position = json.pair("position", {});
  element.size = json.size("size", {});
  element.anchor = json.pair("anchor", {});
  element.scale = json.pair("scale", {1, 1});
  element.rotation = json.pair("rotation", {});
  element.flipX = json.flag("flipX", false);
  element.flipY = json.flag("flipY", false);
  element.z = json.integer("z", 0);
  element.visible = json.flag("visible", true);
  element.color = json.color("colour", {});
  // The range check comes before the cast, so the number fits a byte; 127.5 becomes 127.
  element.opacity = static_cast<uint8_t>(json.number("opacity", 255, 0, 255));
  readKind(json, element);

  const JsonReader::Json& children = json.list("children");
  if (!children.empty() && depth >= kDeepest) {
    json.fail("nested too deeply");
    return element;
  }
  // The error is shared with the children's readers, so a failure deep inside one child also ends
  // this loop and those above it.
  for (size_t i = 0; i < children.size() && json.ok(); ++i) {
    const JsonReader::Json& child = children[i];
    // Messages count from one: the third child is "child 3" unless it has a name.
    std::string place = "child " + std::to_string(i + 1);
    // The key is tested first because reading a missing key of a const object is undefined in the
    // library.
    if (child.is_object() && child.contains("name") && child["name"].is_string()) place = child["name"];
    JsonReader reader(child, json, place);
    element.children.push_back(readElement(reader, depth + 1));
  }
  return element;
}

std::shared_ptr<const Layout> readLayout(const std::string& file) {
  // Declared before the reader, which refers to it, so that it is destroyed after it; the reader's
  // destructor still goes through its keys.
  const std::optional<JsonReader::Json> json = JsonReader::readFile(file, "layout");
  if (!json) return nullptr;
  auto layout = std::make_shared<Layout>();
  JsonReader reader(*json, "layout", file);
  for (const JsonReader::Json& sheet : reader.list("sheets")) {
    if (sheet.is_string()) {
      layout->sheets.push_back(sheet);
    } else {
      reader.fail("sheets must be file names");
    }
  }
  // The root element is described by the file's top object itself, beside "sheets", so the same
  // reader serves both and knows the keys of both.
  layout->root = readElement(reader, 0);
  if (reader.logFailure()) return nullptr;
  return layout;
}

// --- to widgets. A missing picture is logged and leaves a widget of the described size that shows nothing.

Widget* makeLabel(const Element& element) {
  LabelWidget* widget = LabelWidget::create();
  widget->getLabel()->initWithText(element.text, element.font, element.fontSize, element.size, element.align,
                                   element.alignVertical);
  return widget;
}

Widget* makeButton(const Element& element) {
  ButtonWidget* widget = ButtonWidget::create();
  // Without a normal picture the pressed and disabled ones aren't set either.
  if (!element.picture.empty()) widget->setPictures(element.picture, element.pressed, element.disabled);
  engine::Label* title = widget->getTitleLabel();
  // The title gets no box of its own; the element's size isn't passed to it.
  title->initWithText(element.text, element.font, element.fontSize, {}, HAlign::Center, VAlign::Center);
  title->setColor(element.titleColor);
  return widget;
}

Widget* makePicture(const Element& element) {
  PictureWidget* widget = PictureWidget::create();
  if (!element.picture.empty()) widget->setPicture(element.picture);
  return widget;
}

Widget* makeLoadingBar(const Element& element) {
  LoadingBarWidget* widget = LoadingBarWidget::create();
  if (!element.picture.empty()) widget->setPicture(element.picture);
  widget->setPercent(element.percent);
  widget->setFromRight(element.fromRight);
  return widget;
}

Widget* makeSlider(const Element& element) {
  SliderWidget* widget = SliderWidget::create();
  // The track decides for all three: without it progress and thumb are left out.
  if (!element.track.empty()) widget->setPictures(element.track, element.progress, element.thumb);
  widget->setPercent(element.percent);
  return widget;
}

Widget* makeKind(const Element& element) {
  switch (element.kind) {
    case Widget::Kind::Panel:
      break;
    case Widget::Kind::Picture:
      return makePicture(element);
    case Widget::Kind::Label:
      return makeLabel(element);
    case Widget::Kind::Button:
      return makeButton(element);
    case Widget::Kind::LoadingBar:
      return makeLoadingBar(element);
    case Widget::Kind::Slider:
      return makeSlider(element);
  }
  // Panels end here, as a plain widget.
  return make<Widget>();
}

Widget* build(const Element& element) {
  Widget* widget = makeKind(element);
  widget->setName(element.name);
  widget->setTag(element.tag);
  // The described size is used only while the widget has none. One that came out of makeKind at 64
  // by 32 keeps that, even if the file says 100 by 100.
  if (widget->getContentSize() == Size{}) widget->setContentSize(element.size);
  widget->setAnchor(element.anchor);
  widget->setPosition(element.position);
  widget->setScale(element.scale.x, element.scale.y);
  widget->setRotation(element.rotation.x, element.rotation.y);
  widget->setFlipX(element.flipX);
  widget->setFlipY(element.flipY);
  widget->setZ(element.z);
  widget->setVisible(element.visible);
  // This colour is the widget's own; a button's title got its separate one in makeButton.
  widget->setColor(element.color);
  widget->setOpacity(element.opacity);
  // The children are built in the order of the file, each with its whole subtree before it is
  // added.
  for (const Element& child : element.children) widget->addWidget(build(child));
  return widget;
}

}  // namespace

Widget* Widget::load(const std::string& file) {
  // By the place where it was found: new resources may bring another file of that name.
  const auto known = cache().find(files::fullPath(file));
  // This shared pointer keeps the layout alive through the build even if clearLayouts empties the
  // cache meanwhile.
  std::shared_ptr<const Layout> layout = known == cache().end() ? nullptr : known->second;
  if (!layout) {
    layout = readLayout(file);
    if (!layout) return nullptr;
    cache()[files::fullPath(file)] = layout;
  }
  // Done on every call, also for a cached layout: the cache keeps only the names of the sheets.
  for (const std::string& sheet : layout->sheets) frames::load(sheet);
  return build(layout->root);
}

// The next load of a file reads it from the start.
void Widget::clearLayouts() { cache().clear(); }

}  // namespace engine
