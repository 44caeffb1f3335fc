/*
 * Draws a gallery of the engine's nodes on one stage and checks the picture at three window sizes.
 * The fixture first registers textures and frames and writes the layout, map and figure files;
 * Gallery then builds its nodes from these names, so it can't be made before. The test runs the
 * scene, saves the picture and compares a few pixels whose colours follow from the numbers given
 * here. Moving or recolouring a node may therefore mean new numbers in the test.
 */
#include "UiFixture.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/draw/ProgressBar.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Renderer.h"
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

// A tile with a border, a light and a dark corner, so that mirroring and turning show.
Image tile(int width, int height, Color4 fill) {
  Image image{width, height, {}};
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      Color4 color = fill;
      // The border is three pixels wide. The light square comes after it and wins where they
      // overlap, as in a tile 16 high, whose lower border starts at row 13.
      if (x < 3 || y < 3 || x >= width - 3 || y >= height - 3) color = {40, 30, 20, 255};
      if (x >= 5 && x < 15 && y >= 5 && y < 15) color = {255, 255, 255, 255};  // top left
      image.pixels.insert(image.pixels.end(), {color.r, color.g, color.b, color.a});
    }
  }
  return image;
}

Image disc(int size, Color3 fill) {
  Image image{size, size, {}};
  const float middle = static_cast<float>(size - 1) / 2;
  for (int y = 0; y < size; ++y) {
    for (int x = 0; x < size; ++x) {
      const float far = Vec2{static_cast<float>(x) - middle, static_cast<float>(y) - middle}.length();
      // Full cover from one pixel inside the radius, none at the radius, and a slope between. At
      // size 28 the middle is 13.5, so a pixel 13 away gets 0.5 and an alpha of 127.
      const float cover = std::clamp(middle - far, 0.0f, 1.0f);
      // Pixels outside are black, as many paint programs leave them: they must not darken the edge.
      const Color3 color = cover > 0 ? fill : Color3{0, 0, 0};
      image.pixels.insert(image.pixels.end(), {color.r, color.g, color.b, static_cast<uint8_t>(cover * 255)});
    }
  }
  return image;
}

// Rows with a text each.
struct Rows : Node, TableSource {
  int countCells(TableView*) override { return 12; }
  Size getCellSize(TableView*, int) override { return {200, 32}; }
  TableCell* makeCell(TableView* table, int index) override {
    TableCell* cell = table->takeReusableCell();
    if (!cell) cell = TableCell::create();
    // A reused cell still carries the row it showed last.
    cell->removeAllChildren();
    ColorLayer* back = ColorLayer::create(index % 2 ? Color4{70, 78, 110, 255} : Color4{84, 92, 126, 255}, {200, 31});
    Label* text = Label::create("第 " + std::to_string(index) + " 行 row", "Arial", 18);
    text->setPosition(100, 16);
    cell->addChild(back);
    cell->addChild(text);
    return cell;
  }
};

// "blue" is 60 x 40, so its scale of 4 by 3.75 fills the panel's 240 x 150 exactly. The green
// button spans 12 to 72 across and 60 to 100 up; the test looks at a point near its lower right
// corner.
constexpr const char* kLayout = R"({"name": "dialog", "size": [240, 150], "children": [
  {"kind": "picture", "picture": "blue", "scale": [4, 3.75], "opacity": 90},
  {"kind": "label", "text": "A layout 布局", "fontSize": 20, "position": [12, 116]},
  {"kind": "button", "picture": "green", "title": "OK", "fontSize": 18, "position": [12, 60]},
  {"kind": "picture", "picture": "green", "anchor": [0.5, 0.5], "position": [130, 80], "rotation": 20, "flipX": true},
  {"kind": "loadingBar", "picture": "bar", "percent": 70, "position": [12, 28]},
  {"kind": "slider", "track": "bar", "thumb": "knob", "percent": 40, "position": [12, 2]}]})";

constexpr const char* kFigure = R"({"name": "Figure", "size": [100, 100],
  "bones": [{"name": "body", "picture": "green"},
            {"name": "arm", "parent": "body", "picture": "bar", "position": [25, 10], "anchor": [0, 0.5],
             "scale": [0.4, 0.5]}],
  "movements": [{"name": "wave", "bones": {"arm": [{"at": 0, "rotation": -45}]}}]})";

// The numbers count from firstgid: 1 is the left half of the 32 x 16 picture, 2 the right half.
// They alternate in a chequered pattern, 64 x 48 in all.
constexpr const char* kMap =
    R"(<map orientation="orthogonal" width="4" height="3" tilewidth="16" tileheight="16">)"
    R"(<tileset firstgid="1" tilewidth="16" tileheight="16"><image source="tiles.png"/></tileset>)"
    R"(<layer name="ground"><data encoding="csv">1,2,1,2, 2,1,2,1, 1,2,1,2</data></layer></map>)";

// Every kind of node once, on a stage made for 1280 × 720 and scaled to the window as the game does it.
class Gallery {
 public:
  explicit Gallery(Scene* scene) {
    const Size window = Director::get().getWindowSize();
    stage_ = Node::create();
    // Each axis has its own factor, so the stage fills a window of another shape too. At 1280 x
    // 960 that is 1 across and 1.33 up, and shapes get taller.
    stage_->setScale(window.width / 1280, window.height / 720);
    scene->addChild(stage_);
    stage_->addChild(ColorLayer::create({52, 58, 84, 255}, {1280, 720}), -1);
    addTexts();
    addSprites();
    addNineSlices();
    addBars();
    addRenderTexture();
    addClips();
    addMenu();
    addControls();
    addFigures();
  }

 private:
  // Positions are those of the lower left corner unless an anchor is given. The node comes back
  // with its own type, so callers can go on setting it.
  template <class T>
  T* put(T* node, Vec2 position, Vec2 anchor = {0, 0}) {
    node->setAnchor(anchor);
    node->setPosition(position);
    stage_->addChild(node);
    return node;
  }
  void caption(const std::string& text, Vec2 position) {
    put(Label::create(text, "Arial", 14), position)->setColor({170, 180, 210});
  }

  void addTexts() {
    put(Label::create("The quick brown fox 敏捷的棕色狐狸 0123456789", "Arial", 24), {20, 680});
    put(Label::create("Small print, 小字也要清楚 (12)", "Arial", 12), {20, 660});
    Label* tinted = put(Label::create("Tinted 金色", "Arial", 20), {20, 632});
    tinted->setColor({255, 210, 80});
    Label* shadow = put(Label::create("Shadow 阴影", "Arial", 28), {160, 626});
    shadow->setShadow(Shadow{{2, -2}, 200, 1, {0, 0, 0}});
    Label* stroke = put(Label::create("Stroke 描边", "Arial", 28), {340, 626});
    stroke->setStroke(Stroke{{200, 30, 30}, 2});
    stroke->setColor({255, 255, 160});

    const std::string text = "A box wraps: 中文可以在任意两个字之间换行，letters only at blanks.\nA new line.";
    int column = 0;
    for (const HAlign align : {HAlign::Left, HAlign::Center, HAlign::Right}) {
      const Vec2 place{20 + 220.0f * static_cast<float>(column++), 470};
      stage_->addChild(boxAt({place, {200, 130}}));
      // column has already been counted up here, so it runs from 1 to 3: left and top, centred
      // both ways, right and bottom. The boxes start at 20, 240 and 460.
      const VAlign vertical = column == 1 ? VAlign::Top : column == 2 ? VAlign::Center : VAlign::Bottom;
      put(Label::create(text, "Arial", 18, {200, 130}, align, vertical), place);
    }
  }
  Node* boxAt(Rect rect) {
    ColorLayer* box = ColorLayer::create({30, 34, 52, 255}, rect.size);
    box->setPosition(rect.origin);
    return box;
  }

  void addSprites() {
    Texture* texture = textures::add("gallery tile", tile(60, 40, {90, 160, 90, 255}));
    const auto sprite = [&](float x) { return put(Sprite::createWithTexture(texture), {x, 400}, {0.5f, 0.5f}); };
    sprite(50);
    sprite(120)->setFlipX(true);
    sprite(190)->setFlipY(true);
    sprite(260)->setRotation(30);
    sprite(330)->setScale(1, 0.5f);
    sprite(400)->setOpacity(100);
    sprite(470)->setColor({255, 120, 120});
    caption("sprite, flip x, flip y, 30 degrees, half high, see-through, tint", {20, 350});

    Texture* round = textures::add("gallery disc", disc(64, {250, 240, 120}));
    // A light plate behind the first two discs. Scaling one by 1.1 mixes neighbouring pixels, and
    // black from the transparent ones would show here as a dark rim.
    ColorLayer* light = ColorLayer::create({235, 235, 235, 255}, {150, 80});
    light->setPosition({530, 360});
    stage_->addChild(light);
    put(Sprite::createWithTexture(round), {570, 400}, {0.5f, 0.5f})->setScale(1.1f);
    Sprite* glow = put(Sprite::createWithTexture(round), {640, 400}, {0.5f, 0.5f});
    // Adds its light to what is there. On the plate that soon reaches the limit, 235 + 250
    // stopping at 255; the same disc on the dark stage at 730 shows the difference.
    glow->setBlend({Blend::SrcAlpha, Blend::One});
    put(Sprite::createWithTexture(round), {730, 400}, {0.5f, 0.5f})->setBlend({Blend::SrcAlpha, Blend::One});
  }

  void addNineSlices() {
    Texture* texture = textures::add("gallery tile", tile(60, 40, {90, 120, 180, 255}));
    SpriteFrame* frame = SpriteFrame::create(texture, {{}, texture->getSize()});
    // insets is the middle part that stretches. {20, 18, 20, 10} of a 60 x 40 picture leaves
    // borders of 20 on both sides, 18 above and 12 below. A panel 30 wide can't hold 20 + 20, and
    // with {0, 0, 60, 40} there are no borders at all.
    const auto panel = [&](Vec2 place, Size size, Rect insets) {
      put(NineSlice::createWithFrame(frame, insets), place)->setPreferredSize(size);
    };
    panel({20, 230}, {200, 100}, {20, 18, 20, 10});
    panel({240, 230}, {30, 100}, {20, 18, 20, 10});
    panel({290, 230}, {120, 100}, {0, 0, 60, 40});
    caption("nine-slice: large, narrower than its borders, stretched whole", {20, 205});
  }

  void addBars() {
    Texture* texture = textures::add("gallery bar", tile(160, 24, {210, 90, 60, 255}));
    // middle is the point the bar grows from, as a share of its size, and rate the axis along
    // which it does. At 60 percent of 160 the bar is 96 long; from the middle that leaves 32 free
    // at each end.
    const auto bar = [&](Vec2 place, Vec2 middle, Vec2 rate, float percent) {
      ProgressBar* made = put(ProgressBar::create(Sprite::createWithTexture(texture)), place);
      made->setMiddle(middle);
      made->setChangeRate(rate);
      made->setPercent(percent);
    };
    bar({20, 160}, {0, 0.5f}, {1, 0}, 60);
    bar({200, 160}, {1, 0.5f}, {1, 0}, 60);
    bar({380, 160}, {0.5f, 0.5f}, {1, 0}, 60);
    bar({560, 160}, {0.5f, 0}, {0, 1}, 60);
    caption("bars at 60 %: from the left, the right, the middle, below", {20, 135});
  }

  void addRenderTexture() {
    RenderTexture* picture = RenderTexture::create(160, 60);
    Label* letters = Label::create("填充 Fill", "Arial", 36);
    letters->setAnchor({0, 0});
    // Writes the letters' colour and alpha as they are, without mixing them with what is there, so
    // the alpha of the target becomes their shape.
    letters->setBlend({Blend::One, Blend::Zero});
    Sprite* fill = Sprite::createWithTexture(textures::add("gallery fill", tile(160, 60, {240, 180, 60, 255})));
    fill->setAnchor({0, 0});
    // Multiplies the picture by the alpha the letters left and throws their colour away: full
    // where a letter is, nothing beside it. The letters must therefore be drawn first, and the
    // target cleared to an alpha of 0, or the picture would fill it whole.
    fill->setBlend({Blend::DstAlpha, Blend::Zero});
    picture->beginWithClear({0, 0, 0, 0});
    letters->visit(Renderer::get());
    fill->visit(Renderer::get());
    picture->end();
    put(picture, {20, 60});
    Sprite* cut = put(Sprite::createWithTexture(picture->getTexture(), {0, 0, 160, 60}), {200, 60});
    // Drawn through a plain sprite the texture would stand on its head; the RenderTexture node
    // itself needs no flip.
    cut->setFlipY(true);
    caption("letters filled with a picture: upright twice", {20, 35});
  }

  void addClips() {
    Node* outer = put(Node::create(), {760, 200});
    outer->setScale(1.5f);
    // A clip is in the node's own units: 120 x 80 at a scale of 1.5 covers 760 to 940 and 200 to
    // 320 on the stage. The inner one starts at (60, 40) and would reach beyond, but only the
    // overlap remains, from 850 and 260 up to the same corner.
    outer->setClip(Rect{0, 0, 120, 80});
    outer->addChild(ColorLayer::create({120, 60, 60, 255}, {300, 300}));
    Node* inner = Node::create();
    inner->setPosition(60, 40);
    inner->setClip(Rect{0, 0, 100, 100});
    inner->addChild(ColorLayer::create({60, 120, 60, 255}, {300, 300}));
    outer->addChild(inner);
    caption("clips intersect: 180 x 120, green in its upper right quarter", {760, 175});
  }

  void addMenu() {
    const auto item = [&](Vec2 place) {
      MenuItemSprite* made = MenuItemSprite::create(Sprite::createWithFrame("green"), Sprite::createWithFrame("blue"),
                                                    Sprite::createWithFrame("bar"));
      return put(made, place);
    };
    item({800, 640});
    item({870, 640})->selected();
    item({940, 640})->setEnabled(false);
    MenuItem* states[] = {MenuItemSprite::create(Sprite::createWithFrame("green")),
                          MenuItemSprite::create(Sprite::createWithFrame("blue"))};
    put(MenuToggle::create({states[0], states[1]}), {1130, 640})->setSelectedIndex(1);
    caption("menu items: normal, selected, disabled; a toggle on its second state", {800, 615});
  }

  void addControls() {
    // Rows is a node without a picture. As a child of the stage it stays alive alongside the table
    // that asks it for cells.
    Rows* rows = make<Rows>();
    stage_->addChild(rows);
    TableView* table = TableView::create(rows, Size{200, 150});
    table->setPosition(800, 450);
    stage_->addChild(table);
    caption("a table at its top", {800, 425});

    EditBox* box = EditBox::create({200, 40}, NineSlice::createWithFrame("blue", {20, 18, 20, 10}));
    put(box, {1040, 560})->setText("typed 输入");
    put(PushButton::create(Label::create("Push 按", "Arial", 20),
                           NineSlice::createWithFrame("green", {20, 18, 20, 10})),
        {1040, 500});
    Slider* slider =
        Slider::create(Sprite::createWithFrame("bar"), Sprite::createWithFrame("bar"), Sprite::createWithFrame("knob"));
    put(slider, {1040, 455})->setValue(0.7f);
    caption("edit box, push button, slider", {1040, 425});
  }

  void addFigures() {
    put(Widget::load("dialog.json"), {980, 200});
    caption("a panel layout", {980, 355});
    Skeleton* figure = Skeleton::create("Figure");
    // Movement 0 is "wave", whose single key at time 0 holds the arm at -45 degrees. The picture
    // thus doesn't depend on when it is taken.
    figure->play(0, Skeleton::Loop::Once);
    put(figure, {800, 62});
    put(TileMap::create("map.tmx"), {920, 60})->setScale(2);
    put(NumberLabel::create("2103", "digits", 20, 24, '0'), {1100, 80});
    caption("a skeleton, a map of tiles, a number", {800, 35});
  }

  Node* stage_ = nullptr;
};

class DrawGallery : public UiTest, public ::testing::WithParamInterface<Size> {
 protected:
  DrawGallery() : surface_(GetParam()) {
    const auto add = [](const std::string& name, const Image& image) {
      Texture* texture = textures::add(name, image);
      frames::add(name, SpriteFrame::create(texture, {{}, texture->getSize()}));
    };
    add("green", tile(60, 40, {90, 160, 90, 255}));
    add("blue", tile(60, 40, {90, 120, 180, 255}));
    add("bar", tile(160, 20, {210, 90, 60, 255}));
    add("knob", disc(28, {250, 240, 120}));
    addDigits();
    // Cut in two, this gives tiles that differ: the light square falls into the left one.
    tile(32, 16, {150, 130, 90, 255}).savePng(pathOf("tiles.png"));
    write("map.tmx", kMap);
    write("dialog.json", kLayout);
    write("figure.json", kFigure);
    Skeleton::load("", "", "figure.json");
  }

  // Glyphs of 20 × 24 that tell the digits apart: as many stripes as the digit says.
  static void addDigits() {
    Image image{100, 24, std::vector<uint8_t>(100 * 24 * 4)};
    for (int y = 0; y < 24; ++y) {
      for (int x = 0; x < 100; ++x) {
        const int digit = x / 20;
        // Each stripe takes 4 rows, 2 filled and 2 empty, and 16 of the 20 columns. Digit 3 fills
        // rows 0, 1, 4, 5, 8 and 9.
        const bool stripe = y / 4 < digit && y % 4 < 2 && x % 20 < 16;
        uint8_t* pixel = &image.pixels[static_cast<size_t>(y * 100 + x) * 4];
        if (stripe) pixel[0] = pixel[1] = pixel[2] = pixel[3] = 255;
      }
    }
    textures::add("digits", image);
  }

  Surface surface_;
};

}  // namespace

TEST_P(DrawGallery, IsDrawnRightAtAnyWindowSize) {
  ASSERT_TRUE(surface_.isOpen());
  const Size window = GetParam();
  const Gallery gallery(runEmptyScene());
  run(0.1);
  const std::string name = "gallery-" + std::to_string(static_cast<int>(window.width)) + "x" +
                           std::to_string(static_cast<int>(window.height));
  ASSERT_NE(savePicture(name), "");
  const Image picture = takePicture();
  ASSERT_EQ(picture.width, static_cast<int>(window.width));
  // Pictures count rows from the top. In a window of 1920 x 1080 the point (764, 204) is column
  // 1146 and row 774.
  const auto at = [&](float x, float y) {  // on the stage, y up
    return pixelAt(picture, static_cast<int>(x * window.width / 1280),
                   static_cast<int>((720 - y) * window.height / 720));
  };
  // The clips' corners, just inside and outside.
  EXPECT_EQ(at(764, 204), (Color4{120, 60, 60, 255}));
  EXPECT_EQ(at(936, 316), (Color4{60, 120, 60, 255}));
  EXPECT_EQ(at(944, 316), (Color4{52, 58, 84, 255}));
  EXPECT_EQ(at(936, 324), (Color4{52, 58, 84, 255}));
  // The table's upper edge, and a button's lower right corner in the layout.
  EXPECT_EQ(at(805, 597), (Color4{70, 78, 110, 255}));
  EXPECT_EQ(at(805, 603), (Color4{52, 58, 84, 255}));
  // The panel stands at (980, 200), so this is (66, 66) in it, 6 from the button's right and lower
  // edges and thus past the border of 3.
  EXPECT_EQ(at(1046, 266), (Color4{90, 160, 90, 255}));
}

// The size the stage is made for, one enlarged evenly and one of another shape, whose two factors
// differ.
INSTANTIATE_TEST_SUITE_P(Sizes, DrawGallery, ::testing::Values(Size{1280, 720}, Size{1920, 1080}, Size{1280, 960}));
