/*
 * Builds one stage with many kinds of widgets, draws it at three window sizes and saves each
 * picture. The stage is laid out for 1280 × 720 and scaled to the window, so the same few points
 * can be checked at each size. build registers the pictures and writes the files first, since the
 * widgets look them up by name, and then fills the stage. A skeleton and an open edit box are part
 * of it, so the engine runs for a moment before the picture is taken.
 */
#include "UiFixture.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Controls.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/MenuItem.h"
#include "engine/ui/Skeleton.h"
#include "engine/ui/TableView.h"
#include "engine/ui/TileMap.h"
#include "engine/ui/Widget.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

// These two colours are both drawn and looked for in the picture, so they have to stay unlike the
// background and each other.
constexpr Color4 kRow{70, 110, 70, 255};
constexpr Color4 kWood{150, 100, 50, 255};

constexpr const char* kLayout = R"({"size": [600, 640], "children": [
  {"kind": "label", "text": "Layout 界面", "fontSize": 30, "position": [20, 590]},
  {"kind": "button", "tag": 1, "picture": "wood.png", "title": "确定", "fontSize": 22, "position": [20, 520]},
  {"kind": "button", "picture": "wood.png", "title": "turned", "position": [220, 545], "anchor": [0.5, 0.5],
   "rotation": 20, "colour": [255, 200, 120]},
  {"kind": "picture", "picture": "wood.png", "position": [320, 520], "flipX": true, "flipY": true},
  {"kind": "picture", "picture": "wood.png", "position": [440, 520], "scale": [1.4, 0.5], "opacity": 120},
  {"kind": "loadingBar", "picture": "bar.png", "percent": 70, "position": [20, 470]},
  {"kind": "loadingBar", "picture": "bar.png", "percent": 30, "fromRight": true, "position": [240, 470]},
  {"kind": "slider", "track": "track.png", "progress": "bar.png", "thumb": "knob.png", "percent": 60,
   "position": [20, 420]},
  {"kind": "label", "text": "在一个框里的文字会自动换行 and so do words in a box", "fontSize": 20, "box": [200, 90],
   "align": "center", "alignVertical": "center", "position": [240, 370], "colour": "#ffe08a"}
]})";

// The lid's place of (-50, 20) is the upper left corner of the 100 × 40 box, counted from its
// middle. At half its width the 200 wide bar becomes 100 and covers the box, and its anchor makes
// it turn about that corner.
constexpr const char* kFigure = R"({"name": "chest", "bones": [
  {"name": "box", "picture": "wood.png"},
  {"name": "lid", "parent": "box", "picture": "bar.png", "position": [-50, 20], "anchor": [0, 0], "scale": [0.5, 1]}],
  "movements": [{"name": "open", "bones": {"lid": [{"at": 0}, {"at": 1, "rotation": -60}]}}]})";

// Gives the table its rows. It is a Layer so that it can be added to the stage, which holds on to
// it while the table asks it for cells.
class Rows : public Layer, public TableSource {
 public:
  int countCells(TableView*) override { return 30; }
  Size getCellSize(TableView*, int) override { return {240, 44}; }
  TableCell* makeCell(TableView* table, int index) override {
    // The table hands back a cell that scrolled out of view, or null if there is none. Only then
    // is a new one built.
    TableCell* cell = table->takeReusableCell();
    if (!cell) {
      cell = TableCell::create();
      // 42 high in a cell of 44, so a thin gap shows between rows. The label's height of 21 is the
      // middle of this.
      cell->addChild(ColorLayer::create(kRow, {240, 42}));
      Label* label = Label::create("", "Arial", 22);
      label->setAnchor({0, 0.5f});
      label->setPosition(10, 21);
      cell->addChild(label, 1, 1);
    }
    // Done for new and reused cells alike, as a reused one still shows the text of its former row.
    // The 1 is the tag given to the label above.
    cell->getChild<Label>(1)->setText("第 " + std::to_string(index) + " 行");
    return cell;
  }
};

class UiGallery : public UiTest {
 protected:
  // Framed, with a light corner at the top left.
  static Image framed(int width, int height, Color4 fill) {
    Image image = plain(width, height, fill);
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        const bool edge = x < 2 || y < 2 || x >= width - 2 || y >= height - 2;
        // Eight pixels square and near the first rows, which are the top. It shows in the saved
        // picture whether something was flipped or turned.
        const bool corner = x >= 4 && x < 12 && y >= 4 && y < 12;
        const uint8_t shade = edge ? 20 : 255;
        // Writes three of the four bytes, so the alpha of the fill stays as it was.
        if (edge || corner) std::fill_n(&image.pixels[static_cast<size_t>(y * width + x) * 4], 3, shade);
      }
    }
    return image;
  }
  static void addPicture(const std::string& name, int width, int height, Color4 fill) {
    textures::add(name, framed(width, height, fill));
  }

  Node* build() {
    addPicture("wood.png", 100, 40, kWood);
    addPicture("bar.png", 200, 20, {90, 160, 220, 255});
    addPicture("track.png", 200, 20, {60, 60, 70, 255});
    addPicture("knob.png", 30, 30, {230, 200, 90, 255});
    addPicture("field.png", 60, 30, {30, 34, 50, 255});
    write("layout.json", kLayout);
    write("chest.json", kFigure);
    // Two tiles of 32 × 32 in one picture, which is where the tile numbers 1 and 2 in the map come
    // from.
    framed(64, 32, {80, 130, 90, 255}).savePng(pathOf("tiles.png"));
    // 6 × 3 needs the 18 numbers below. A 0 leaves its place empty, and the two large numbers are
    // mirrored tiles.
    write("map.tmx", R"(<map width="6" height="3" tilewidth="32" tileheight="32"><tileset firstgid="1" tilewidth="32" )"
                     R"(tileheight="32"><image source="tiles.png"/></tileset><layer><data encoding="csv">)"
                     R"(1,2,1,2,1,2,2,2147483649,2,1073741825,2,1,1,2,0,0,1,2</data></layer></map>)");

    const Size window = Director::get().getWindowSize();
    Node* stage = Node::create();
    // Each direction is scaled by itself. At 1280 × 960 that is 1 across and 4 / 3 upwards, so the
    // stage is stretched and still fills the window.
    stage->setScale(window.width / 1280, window.height / 720);
    stage->addChild(ColorLayer::create({52, 58, 84, 255}, {1280, 720}), -1);
    scene->addChild(stage);
    Widget* layout = Widget::load("layout.json");
    layout->setPosition(20, 40);
    stage->addChild(layout);

    Rows* rows = make<Rows>();
    stage->addChild(rows);
    TableView* table = TableView::create(rows, Size{240, 300});
    table->setOrder(TableView::Order::TopDown);
    table->setPosition(640, 380);
    // Moves the rows 20 up from where the first one lines up with the top edge, so rows are cut at
    // both edges and the clipping can be checked.
    table->setOffset({0, table->getMinOffset().y + 20});
    stage->addChild(table);

    addFields(stage);
    addControls(stage);

    TileMap* map = TileMap::create("map.tmx");
    map->setPosition(1000, 60);
    stage->addChild(map);
    Skeleton::load("", "", "chest.json");
    Skeleton* chest = Skeleton::create("chest");
    chest->setPosition(1100, 250);
    stage->addChild(chest);
    chest->play("open");
    return stage;
  }

  static void addFields(Node* stage) {
    // Four states of a box: the placeholder, a text that fits, one that is too long, and a
    // password.
    const char* texts[] = {"", "some text 一些文字", "a text that is much longer than its box 比它的框长得多的文字",
                           "秘密"};
    for (int i = 0; i < 4; ++i) {
      EditBox* box = EditBox::create({260, 44}, NineSlice::create("field.png", {14, 14, 30, 4}));
      box->setPlaceholder("名字 name");
      box->setText(texts[i]);
      box->setPassword(i == 3);
      box->setPosition(1060, 660 - 60 * static_cast<float>(i));
      stage->addChild(box);
      // The long text is the one being edited, so the picture shows its end. Only one box can be
      // open at a time.
      if (i == 2) box->open();
    }
  }

  static void addControls(Node* stage) {
    PushButton* button = PushButton::create(Label::create("Push 按钮", "Arial", 24), NineSlice::create("wood.png"));
    button->setPosition(750, 330);
    stage->addChild(button);
    Slider* slider = Slider::create(Sprite::create("track.png"), Sprite::create("bar.png"), Sprite::create("knob.png"));
    slider->setValue(0.25f);
    slider->setPosition(750, 270);
    stage->addChild(slider);
    MenuItemSprite* item = MenuItemSprite::create(Sprite::create("wood.png"), Sprite::create("bar.png"));
    item->setPosition(690, 210);
    stage->addChild(item);
    MenuToggle* toggle = MenuToggle::create({MenuItemSprite::create(Sprite::create("knob.png"))});
    toggle->setPosition(760, 195);
    stage->addChild(toggle);
  }
};

}  // namespace

// Every kind of widget once, saved as a picture to look at; here only what a wrong transform or clip would spoil.
TEST_F(UiGallery, LooksTheSameAtAllWindowSizes) {
  // The same shape, the same shape but larger, and another shape, so that a scale applied to the
  // wrong axis shows up.
  for (const Size size : {Size{1280, 720}, Size{1920, 1080}, Size{1280, 960}}) {
    const Surface surface(size);
    if (!surface.isOpen()) GTEST_SKIP() << "this machine can't draw";
    setWindowSize(size);
    Node* stage = build();
    // The chest's lid needs a second for its -60 degrees, so the picture catches it at about -24.
    run(0.4);
    const Image image = takePicture();
    const auto at = [&](float x, float y) {
      // Turns a point of the 1280 × 720 stage, counted from the bottom, into a pixel counted from
      // the top. For 1920 × 1080 the point (45, 565) becomes pixel (67, 232).
      return pixelAt(image, static_cast<int>(x * size.width / 1280), static_cast<int>((720 - y) * size.height / 720));
    };
    const std::string name =
        "widgets-" + std::to_string(static_cast<int>(size.width)) + "x" + std::to_string(static_cast<int>(size.height));
    EXPECT_FALSE(savePicture(name).empty());
    // The layout stands at (20, 40) and the button at (20, 520) in it, so its corner is at (40,
    // 560). Five further in is past the dark frame of 2.
    EXPECT_EQ(at(45, 565), kWood) << name;  // in the button's lower left corner
    // The list reaches from 380 to 680 upwards and from 640 to 880 across. At 860 the point is
    // clear of the short row texts.
    EXPECT_EQ(at(860, 675), kRow) << name;  // at the list's upper edge
    // The cut row would go on above 680 if the clip were missing or misplaced. The check at 377
    // does the same below the lower edge.
    EXPECT_NE(at(860, 683), kRow) << name;  // and above it
    EXPECT_NE(at(860, 377), kRow) << name;
    // The stage goes before the caches are purged, so its widgets no longer use the pictures. The
    // next round registers the same names afresh.
    stage->removeFromParent();
    Director::get().purgeCaches();
  }
}
