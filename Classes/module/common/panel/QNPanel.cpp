/*
 * Builds a window from a layout file and gives panels access to its things by tag. load comes
 * first, since the lookups go through layout_ and find nothing without it. setButtons then ties
 * tags to member functions, and setModal answers whether the closing button is really there. close
 * starts the way out and ends in remove, while closing_ keeps taps and a second close from doing
 * anything.
 */
#include "module/common/panel/QNPanel.h"

#include <algorithm>
#include <cmath>

#include "QNModel.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/text/QNRichText.h"

using namespace engine;

namespace {

constexpr float kGap = 8;  // behind a text

// Placed as if it were a point, a panel would hang out of the screen, and its way out with it. So where the layout has
// no size, what its widgets fill counts; but what is drawn around the point stays there.
Size findSize(const QNUIEdit& layout) {
  Size size = layout.getContentSize();
  if (size.width > 0 && size.height > 0) return size;
  const Size most = QNLayout::getDefalutSize();
  // Starting from the far corner and 0 also settles the empty case: when no widget has a size, low
  // + high is the whole default size.
  Vec2 low{most.width, most.height}, high;
  for (const Widget* widget : QNUIEdit::GetAllChilds(layout.getRoot())) {
    const Rect box = widget->getWindowTransform().apply(widget->getContentBox());
    // A widget without a size fills nothing, and its bare position must not widen the range.
    if (box.size.width <= 0 || box.size.height <= 0) continue;
    low = {std::min(low.x, box.minX()), std::min(low.y, box.minY())};
    high = {std::max(high.x, box.maxX()), std::max(high.y, box.maxY())};
  }
  // Each side is decided for itself, so a width given by the layout stays even when the height has
  // to be found.
  if (size.width <= 0) size.width = std::clamp(low.x + high.x, 0.0f, most.width);
  if (size.height <= 0) size.height = std::clamp(low.y + high.y, 0.0f, most.height);
  return size;
}

}  // namespace

// --- coming and going

bool QNPanel::load(const std::string& layout, Fit fit, int tag, int z) {
  layout_ = QNUIEdit::create(layout);
  if (QNModel::breakIf(!layout_)) return false;
  // Once it is added, the window transforms used by findSize would include the panel's own place
  // and scale.
  layout_->setContentSize(findSize(*layout_));  // while it has no parent
  addChild(layout_, z, tag);
  // The panel takes over the size before it is scaled, as the scaling below works on the panel and
  // not on the layout. Fit::Parent gets no scaling here.
  setContentSize(layout_->getContentSize());
  setAnchor({0, 0});
  if (fit == Fit::Window) QNLayout::childLayerAutoScale(this);
  if (fit == Fit::Scene) QNLayout::newSceneAutoScale(this);
  return true;
}

void QNPanel::showOn(Node* parent, int tag, int z) {
  QNLayout::AddLayerSetMidAndPop(parent, this, tag, QNLayout::kMiddle, z, QNPOP_WINDOW);
}

void QNPanel::close() {
  if (closing_) return;
  // Set before the animation starts and never set back, so a panel that is closing can't be used
  // again.
  closing_ = true;
  QNLayout::closeWindow(this, {this, &QNPanel::remove});
}

void QNPanel::remove() { removeFromParent(); }

// --- touches

bool QNPanel::hasWayOut(int buttonTag) const { return !QNModel::breakIf(!find<QNMenu>(buttonTag)); }

// Call it after setButtons, which sets up the menu that hasWayOut looks for. Touches are switched
// on whatever the answer is, so the caller has to pass a false on from its init.
bool QNPanel::setModal(int priority, int wayOutTag) {
  setTouchPriority(priority);
  setTouchEnabled(true);
  return hasWayOut(wayOutTag);
}

// A hidden panel claims no touch, so what lies beneath it can still be reached.
bool QNPanel::onTouchBegan(const Touch& /*touch*/) { return isShown(); }

void QNPanel::setButtons(std::initializer_list<Button> buttons, int priority) {
  if (!layout_) return;
  for (const Button& button : buttons) {
    // The function is copied into the callback because the list of buttons is gone when setButtons
    // returns, while taps come later.
    const Callback<Node*> onTap(this, [this, tap = button.tap](Node* item) {
      if (!closing_) tap(this, item);
    });
    // {12001, 12003, call} sets up three buttons with the same callback; the tapped item's tag
    // tells them apart. Both ends belong to the range.
    for (int tag = button.first; tag <= button.last; ++tag) {
      layout_->initJsonMenuInfo(tag, onTap, priority);
      getMenu(tag);  // logs when there is none
    }
  }
}

// --- what the layout shows

Widget* QNPanel::getWidget(int tag) const {
  Widget* widget = layout_ ? layout_->findUIWidgetBytag(tag) : nullptr;
  if (!widget) QNModel::writeToLogFile("panel: no widget %d in its layout", tag);
  return widget;
}

QNMenu* QNPanel::getMenu(int buttonTag) const {
  QNMenu* menu = find<QNMenu>(buttonTag);
  if (!menu) QNModel::writeToLogFile("panel: %d is no button of its layout", buttonTag);
  return menu;
}

QNMenuItem* QNPanel::getButton(int tag) const {
  const QNMenu* menu = getMenu(tag);
  return menu ? menu->getQNMenuItem() : nullptr;
}

// Tries the kinds of text one after the other. A null node fails each cast and so reaches the last
// branch, which serves a button that has no menu yet: its title has to be set before setButtons to
// become the caption.
void QNPanel::setText(int tag, const std::string& text) {
  Node* shown = find<Node>(tag);
  if (auto* label = dynamic_cast<Label*>(shown)) {
    label->setText(text);
  } else if (auto* title = dynamic_cast<QNGradualFont*>(shown)) {
    title->setString(text);
  } else if (auto* rich = dynamic_cast<QNRichText*>(shown)) {
    rich->setString(text);
  } else if (const auto* menu = dynamic_cast<QNMenu*>(shown)) {
    menu->getQNMenuItem()->setString(text);
  } else if (auto* button = dynamic_cast<ButtonWidget*>(layout_ ? layout_->findUIWidgetBytag(tag) : nullptr)) {
    button->setTitle(text);  // becomes the menu's caption
  }
}

// The text goes in first, because fitInto measures the width that the label has now.
void QNPanel::setText(int tag, const std::string& text, float room) {
  setText(tag, text);
  if (auto* label = find<Label>(tag)) QNParts::fitInto(label, room);
}

// Measures from position to position and divides by the scale, which gives the room in the text's
// own units: places at x = 100 and 260 with a scale of 0.5 leave (160 - 8) / 0.5 = 304. Neighbours
// that stand rather above each other give 0, which fitInto takes as no limit.
float QNPanel::getRoomBetween(int tag, int neighbour) const {
  const Widget* one = getWidget(tag);
  const Widget* other = getWidget(neighbour);
  if (!one || !other) return 0;
  const Vec2 way = other->getPosition() - one->getPosition();
  return std::abs(way.x) > std::abs(way.y) ? (std::abs(way.x) - kGap) / one->getScaleX() : 0;
}

// With the parent's right edge at 400, a text at x = 250 and a scale of 1, 142 are left. This
// holds for a text that starts at its position and runs to the right.
float QNPanel::getRoomToEdge(int tag) const {
  const Widget* text = getWidget(tag);
  return text ? (text->getParent()->getContentBox().maxX() - text->getPosition().x - kGap) / text->getScaleX() : 0;
}

void QNPanel::setTextColor(int tag, Color3 color) {
  Node* shown = find<Node>(tag);
  if (const auto* menu = dynamic_cast<QNMenu*>(shown)) {
    menu->getQNMenuItem()->setTextColor(color);
  } else if (shown) {
    shown->setColor(color);
  }
}

void QNPanel::setPicture(int tag, const std::string& fileOrFrame) {
  if (auto* picture = dynamic_cast<PictureWidget*>(getWidget(tag))) picture->setPicture(fileOrFrame);
}

void QNPanel::setPercent(int tag, float percent) {
  Widget* widget = getWidget(tag);
  if (auto* bar = dynamic_cast<LoadingBarWidget*>(widget)) bar->setPercent(percent);
  if (auto* slider = dynamic_cast<SliderWidget*>(widget)) slider->setPercent(percent);
}

void QNPanel::setShown(int tag, bool shown) {
  if (Widget* widget = getWidget(tag)) widget->setVisible(shown);
}

void QNPanel::setButtonEnabled(int tag, bool enabled) {
  if (const QNMenu* menu = getMenu(tag)) menu->getQNMenuItem()->setEnabled(enabled);
}

void QNPanel::setButtonChosen(int tag, bool chosen) {
  const QNMenu* menu = getMenu(tag);
  const auto* button = menu ? dynamic_cast<ButtonWidget*>(getWidget(tag)) : nullptr;
  if (!button) return;
  // The button widget still holds both pictures after its menu is made, so the normal look can be
  // put back later. The menu gets a new sprite from the same frame, and the widget's own one stays
  // where it is.
  const Sprite* look = chosen ? button->getPressed() : button->getNormal();
  menu->getQNMenuItem()->setNormalImage(Sprite::createWithFrame(look->getFrame()));
}

// A missing widget is logged by getWidget, and centre then returns without touching the node.
void QNPanel::put(int tag, Node* node, int nodeTag) {
  QNParts::centre(getWidget(tag), node, nodeTag, QNUIEdit::kAddedZ);
}
