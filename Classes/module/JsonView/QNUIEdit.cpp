/*
 * Turns a loaded layout into a working panel by changing its widgets in place. One pass after
 * loading, children before parents, lets each widget's tag decide whether it gets repeated
 * pictures, a title, a rich text or a label font; buttons wait until initJsonMenuInfo() is called
 * for them. Titles, rich texts and menus are added as children that bear the widget's own tag, and
 * the lookups at the end rely on this: they return such a child first and the widget's own
 * renderer otherwise.
 */
#include "module/JsonView/QNUIEdit.h"

#include <algorithm>
#include <cmath>

#include "QNModel.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNRichText.h"

using namespace engine;

namespace {

constexpr double kMostTiles = 10'000;  // in a layout; each is a sprite

// Pictures that would be repeated too often stay away.
void leaveOutEndlessTiles(const std::vector<Widget*>& widgets, const std::string& path) {
  // One budget for the whole layout, spent in the order of the list.
  double tiles = 0;
  for (Widget* widget : widgets) {
    if (!QNUIEdit::kTiled.has(widget->getTag())) continue;
    // An estimate that errs upward, so rounding in tile() can't lay more pieces than were counted.
    // A scale of 2.5 by 1 counts as 3 * 2 = 6, though tile() lays 3.
    const double more =
        std::ceil(std::abs(widget->getScaleX()) + 0.01f) * std::ceil(std::abs(widget->getScaleY()) + 0.01f);
    // A picture that is left out uses nothing of the budget: at 9,990 one of 20 is refused, but a
    // later one of 6 still gets in.
    if (tiles + more <= kMostTiles) {
      tiles += more;
      continue;
    }
    QNModel::writeToLogFile("layout %s: picture %d is repeated too often", path.c_str(), widget->getTag());
    // With no scale the area in tile() is empty: no piece is laid, and the picture itself is
    // hidden there. The widget stays in the tree.
    widget->setScale(0, 0);
  }
}

}  // namespace

// --- reading

QNUIEdit* QNUIEdit::create(const std::string& path, bool modal) {
  auto* edit = make<QNUIEdit>();
  return edit->initWithPath(path, modal) ? edit : nullptr;
}

bool QNUIEdit::initWithPath(const std::string& path, bool modal) {
  const int32_t begin = QNModel::millisecondNow();
  if (QNModel::breakIf(!Layer::init())) return false;
  QNModel::writeToLogFile("Reading json:%s", path.c_str());
  Widget* layout = Widget::load(path);
  if (!layout) return false;
  if (modal) QNLayout::addGreyLayer();

  Node* root = Node::create();
  // getRoot() takes the first child of this node for the outermost widget, so nothing may be put
  // before the layout.
  root->addChild(layout);
  addChild(root, 0, kRootTag);
  const std::vector<Widget*> widgets = GetAllChilds(layout);
  // Has to run before the loop below: tile() lays its pieces at once and sets the scale back to 1,
  // which is what the count is made from.
  leaveOutEndlessTiles(widgets, path);
  for (Widget* widget : widgets) dealAllControls(widget);
  QNModel::writeToLogFile("QNUIEdit time = %d", QNModel::millisecondNow() - begin);

  setAnchor({0, 0});
  setContentSize(layout->getContentSize());
  return true;
}

// Null until a layout has been loaded; the lookups by tag and name pass that on as "not found".
Widget* QNUIEdit::getRoot() const {
  const Node* root = getChildByTag(kRootTag);
  return root && !root->getChildren().empty() ? dynamic_cast<Widget*>(root->getChildren().front().get()) : nullptr;
}

// Null or a node that is no widget gives an empty list, so callers may pass getRoot() unchecked.
// For A with the children B and D, and C below B, the order is C, B, D, A.
std::vector<Widget*> QNUIEdit::GetAllChilds(Node* node) {
  std::vector<Widget*> all;
  auto* widget = dynamic_cast<Widget*>(node);
  if (!widget) return all;
  for (Widget* child : widget->getWidgets()) {
    const std::vector<Widget*> below = GetAllChilds(child);
    all.insert(all.end(), below.begin(), below.end());
  }
  all.push_back(widget);
  return all;
}

// --- what a tag makes of a widget

void QNUIEdit::dealAllControls(Widget* widget) {
  // The tiled, title, rich text and label ranges don't overlap, so at most one of these changes is
  // made. A label keeps its renderer, which takes the widget's full tag: 20100 gets the plain
  // font, 21100 the art font.
  const int tag = widget->getTag();
  if (kTiled.has(tag)) tile(widget);
  if (kTitles.has(tag)) putTitle(widget);
  if (kRichTexts.has(tag)) putRichText(widget);
  if (!kLabels.has(tag)) return;
  auto* label = dynamic_cast<Label*>(widget->getRenderer());
  if (!label) return;
  label->setTag(tag);
  label->setFont(kArtLabels.has(tag) ? QNLabelTTF::kArtFont : QNLabelTTF::kPlainFont);
}

// Repeats the picture over the area that the widget was scaled to. The last row shows the foot of the picture, the last
// column its left side.
void QNUIEdit::tile(Widget* widget) {
  auto* sprite = dynamic_cast<Sprite*>(widget->getRenderer());
  if (QNModel::breakIf(!sprite)) return;
  sprite->setTag(widget->getTag() - kRendererTag);
  const Ptr<SpriteFrame> frame = sprite->getFrame();
  const Size tile = widget->getContentSize();
  // The loops below advance by the size of a tile; with a size of 0 they would never end.
  if (QNModel::breakIf(!frame || tile.width < 1 || tile.height < 1)) return;

  // The widget's scale says how far to repeat, not how large to draw: a tile 100 wide at scale 2.5
  // fills 250. The corner is then placed so that the area lies about the anchor; with an anchor of
  // 0.5 it begins at -125.
  const Size area{tile.width * std::abs(widget->getScaleX()), tile.height * std::abs(widget->getScaleY())};
  const Vec2 corner{-widget->getAnchor().x * area.width, -widget->getAnchor().y * area.height};
  const Rect whole = frame->getRect();
  for (float y = 0; y < area.height; y += tile.height) {
    // What is left over for the last row and column: at 250 the pieces begin at 0, 100 and 200,
    // and the third is 50 wide.
    const float height = std::min(tile.height, area.height - y);
    for (float x = 0; x < area.width; x += tile.width) {
      const float width = std::min(tile.width, area.width - x);
      const bool cut = width < tile.width || height < tile.height;
      // A cut piece needs a frame of its own on the same texture. Of a tile 40 high, a last row of
      // 10 starts 30 below the top of the picture's rectangle; whole pieces share the original
      // frame.
      SpriteFrame* part = cut ? SpriteFrame::create(frame->getTexture(),
                                                    {whole.minX(), whole.minY() + tile.height - height, width, height})
                              : frame.get();
      Sprite* piece = Sprite::createWithFrame(part);
      piece->setAnchor({0, 0});
      piece->setPosition(corner + Vec2{x, y});
      piece->setColor(widget->getColor());
      piece->setOpacity(widget->getOpacity());
      widget->addChild(piece, kAddedZ);
    }
  }
  // The pieces are children and would be stretched along with the widget, so its scale goes back
  // to 1 once the area has been worked out.
  widget->setScale(1, 1);
  sprite->setVisible(false);
}

void QNUIEdit::putTitle(Widget* widget) {
  auto* label = dynamic_cast<Label*>(widget->getRenderer());
  if (QNModel::breakIf(!label)) return;
  const int tag = widget->getTag();
  // The renderer gives up the full tag, which the title takes below: for 11005 the label becomes
  // 1005.
  label->setTag(tag - kRendererTag);
  const char* fill = kPowerTitles.has(tag) ? "fonts/battlePowerFontBG.png" : QNGradualFont::kFill;
  QNGradualFont* title = QNGradualFont::create(fill, label->getText(), QNLabelTTF::kArtFont, label->getFontSize(), 1);
  if (QNModel::breakIf(!title)) return;
  title->setAnchor(widget->getAnchor());
  // Emptied only now that the title has read the text and exists; when it can't be made, the plain
  // label stays in sight.
  label->setText("");
  widget->addChild(title, kAddedZ, tag);
}

void QNUIEdit::putRichText(Widget* widget) {
  auto* label = dynamic_cast<Label*>(widget->getRenderer());
  if (!label) return;
  label->setTag(widget->getTag() - kRendererTag);
  const char* font = kArtRichTexts.has(widget->getTag()) ? QNLabelTTF::kArtFont : QNLabelTTF::kPlainFont;
  QNRichText* text = QNRichText::create(label->getText(), font, static_cast<int>(label->getFontSize()));
  if (QNModel::breakIf(!text)) return;
  // The text is laid into the widget's box, from its origin and with its size, so the widget's
  // anchor needs no handling here. As with titles, the label is hidden only once its replacement
  // exists.
  const Rect box = widget->getContentBox();
  text->setStartColor(widget->getColor());
  text->setDimensions(box.size);
  text->setPosition(box.origin);
  label->setVisible(false);
  widget->addChild(text, kAddedZ, widget->getTag());
}

// --- buttons

namespace {

// Compares what is drawn, not the frame objects: two frames that cut the same rectangle from the
// same texture count as equal.
bool showSame(const Sprite* a, const Sprite* b) {
  return a->getTexture() == b->getTexture() && a->getTextureRect() == b->getTextureRect();
}

}  // namespace

// A state without a picture of its own shows the normal one, darker.
void QNUIEdit::initJsonMenuInfo(int tag, Callback<Node*> onTap, int priority) {
  if (QNModel::breakIf(!getRoot())) return;
  Widget* widget = findUIWidgetBytag(tag);
  if (!widget) return;
  // A second call for the same tag keeps the menu with its pictures, title and touch priority; a
  // `priority` passed then has no effect.
  if (const auto* known = widget->getChild<QNMenu>(tag)) {  // a menu already: only the call is new
    known->getQNMenuItem()->setCallback(std::move(onTap));
    return;
  }
  auto* button = dynamic_cast<ButtonWidget*>(widget);
  const bool whole = button && button->getNormal()->getFrame() && button->getPressed() && button->getDisabled();
  if (QNModel::breakIf(!whole)) return;

  // Each state gets a new sprite, since the button keeps its own. The first test keeps the normal
  // picture from being compared with itself and shaded.
  const auto copy = [normal = button->getNormal()](const Sprite* state) {
    Sprite* sprite = Sprite::createWithFrame(state->getFrame());
    if (state != normal && showSame(state, normal)) sprite->setColor(QNMenuItem::kShaded);
    sprite->setFlipX(state->isFlipX());
    sprite->setFlipY(state->isFlipY());
    return sprite;
  };
  const std::string title = button->getTitle();
  QNMenu* menu = nullptr;
  // Tags from 14001 to 15999 make a pop button, which takes only the normal picture at first;
  // 12001 to 13999 take the pressed one too. With another tag the button is left as it was.
  if (kPopButtons.has(tag)) {
    QNSpecialMenuItem* item = QNSpecialMenuItem::create(copy(button->getNormal()), std::move(onTap));
    if (!item) return;
    item->setMenuText(title);
    menu = QNMenu::createWithArray({item}, false);
  } else if (kButtons.has(tag)) {
    menu = QNMenu::createWithMenuItem(copy(button->getNormal()), copy(button->getPressed()), title, std::move(onTap));
  } else {
    return;
  }
  if (QNModel::breakIf(!menu)) return;

  if (priority != 0) menu->setTouchPriority(priority);
  // The tag by which the check above and findChildByTag() recognise the menu.
  menu->setTag(tag);
  menu->setAnchor(button->getAnchor());
  menu->setPosition(0, 0);
  QNMenuItem* item = menu->getQNMenuItem();
  item->setDisabledImage(copy(button->getDisabled()));
  item->setTag(tag);
  item->setTextColor(button->getTitleLabel()->getColor());
  item->setFontSize(button->getTitleLabel()->getFontSize());
  // The tags just below the art ranges, 13000 and 15000, keep the item's font as well. So 12005
  // gets the plain font, while 13000 and 13005 don't.
  const bool keepsArt = tag == kArtButtons.first - 1 || tag == kArtPopButtons.first - 1;
  if (!keepsArt && !kArtButtons.has(tag) && !kArtPopButtons.has(tag)) item->setFontName(QNLabelTTF::kPlainFont);

  // The button is stripped last, as its title, pictures and label have been copied from it above.
  // The widget itself stays and carries the menu.
  for (Widget* child : button->getWidgets()) child->setVisible(false);
  button->setTitle("");
  button->hidePictures();
  button->addChild(menu, kAddedZ);
}

// --- finding

Widget* QNUIEdit::findUIWidgetBytag(int tag) const {
  const Widget* root = getRoot();
  return root ? root->findByTag(tag) : nullptr;
}

Widget* QNUIEdit::findUIWidgetByName(const std::string& name) const {
  const Widget* root = getRoot();
  return root ? root->findByName(name) : nullptr;
}

Node* QNUIEdit::shownOf(Widget* widget) {
  Node* added = widget->getChildOf(widget->getTag());
  return added ? added : widget->getRenderer();
}

Node* QNUIEdit::findChildByTag(int tag) const {
  Widget* widget = findUIWidgetBytag(tag);
  if (widget) return shownOf(widget);
  QNModel::writeToLogFile("findChildByTag tag=%d is not find", tag);
  return nullptr;
}

// Several widgets may share the parent's tag: one without the child doesn't end the search, and
// inner ones are tried before those around them.
Node* QNUIEdit::findObjdectByChildTag(int parentTag, int childTag) const {
  for (Widget* widget : GetAllChilds(getRoot())) {
    if (widget->getTag() != parentTag) continue;
    if (Widget* found = widget->findByTag(childTag)) return shownOf(found);
  }
  return nullptr;
}
