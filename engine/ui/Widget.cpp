/*
 * Widgets that draw through child nodes of their own. Each widget has a renderer, which is the
 * first of its faces, and passes its anchor, colour, opacity and flips on to all faces. Size runs
 * one way only: a panel gives its size to the renderer, while the other kinds take theirs from it.
 * Changes of size or anchor end in arrange(), where buttons and sliders put their other parts in
 * place. Child widgets are kept in a list of their own besides the node's children, and searches
 * by tag or name go through that list.
 */
#include "engine/ui/Widget.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Pictures.h"

namespace engine {
namespace {

constexpr int kRendererZ = -1;  // behind the child widgets
// Before the pictures; the slider's thumb uses it as well.
constexpr int kTitleZ = 1;

// A renderer whose widget always has its size, whoever changes the picture or the text.
template <class Base>
class Fitted : public Base {
 public:
  // Only the current renderer passes its size on. Until setRenderer has stored it nothing is
  // passed, and setRenderer copies the size itself at its end.
  void setContentSize(Size size) override {
    Base::setContentSize(size);
    auto* widget = dynamic_cast<Widget*>(this->getParent());
    if (widget && widget->getRenderer() == this) widget->setContentSize(size);
  }
};

// Null when the picture can't be shown.
Sprite* makePicture(const std::string& fileOrFrame) {
  Sprite* sprite = Sprite::create();
  return showPicture(sprite, fileOrFrame) ? sprite : nullptr;
}

// Clamping alone would let a NaN through, so whatever isn't finite becomes 0. 140 becomes 100 and
// −5 becomes 0.
float toPercent(float value) { return std::isfinite(value) ? std::clamp(value, 0.0f, 100.0f) : 0; }

}  // namespace

Widget::Widget() : Widget(Kind::Panel, Node::create()) {}

// Virtual calls made from here reach Widget's own versions, because the subclass isn't built yet.
// Subclasses therefore set up their further parts in their own constructors.
Widget::Widget(Kind kind, Node* renderer) : kind_(kind) {
  setOriginAtAnchor(true);
  Node::setAnchor({0, 0});
  setRenderer(renderer);
}

// Replaces the renderer and gives the new one the old one's tag and the widget's looks. The new
// node is held meanwhile, so that it outlives the removal even if it is the old one set again.
void Widget::setRenderer(Node* renderer) {
  const Ptr<Node> held(renderer);
  Node* old = std::exchange(renderer_, nullptr);
  if (old) {
    renderer->setTag(old->getTag());
    removeFace(old);
  }
  addChild(renderer, kRendererZ);
  renderer_ = renderer;
  faces_.insert(faces_.begin(), renderer);
  dress(renderer);
  // A panel keeps the size it has; for the other kinds the new renderer decides.
  if (kind_ != Kind::Panel) setContentSize(renderer->getContentSize());
}

// Adds a further picture that follows the widget's looks but has no say in its size.
void Widget::addFace(Node* face) {
  faces_.push_back(face);
  addChild(face, kRendererZ);
  dress(face);
}

void Widget::removeFace(Node* face) { removeChild(face); }

// Brings a face up to date with the widget, which matters for faces added after colour, flips or
// anchor were set. All get the same position and anchor, so they share one spot.
void Widget::dress(Node* face) const {
  face->setPosition(0, 0);
  face->setAnchor(getAnchor());
  face->setColor(getColor());
  face->setOpacity(getOpacity());
  auto* sprite = dynamic_cast<Sprite*>(face);
  // A progress bar is flipped through the sprite it shows. Faces with no sprite have nothing to
  // flip.
  if (const auto* bar = dynamic_cast<ProgressBar*>(face)) sprite = bar->getSprite();
  if (!sprite) return;
  sprite->setFlipX(flipX_);
  sprite->setFlipY(flipY_);
}

// Null and the widget itself are ignored. The child is held because leaving its former parent
// could otherwise destroy it before it is added here.
void Widget::addWidget(Widget* child) {
  if (!child || child == this) return;
  const Ptr<Widget> held(child);
  child->removeFromParent(false);
  widgets_.push_back(child);
  addChild(child);
}

void Widget::removeWidget(Widget* child, bool cleanup) { removeChild(child, cleanup); }

// Forgets the child in both lists and as renderer before the base class lets go of it, since that
// may destroy it. Without a renderer the widget lives on, which is why the getters for sprite and
// label can give null.
void Widget::removeChild(Node* child, bool cleanup) {
  std::erase(widgets_, child);
  std::erase(faces_, child);
  if (child && child == renderer_) renderer_ = nullptr;
  Node::removeChild(child, cleanup);
}

// Child widgets come before other nodes with the same tag. kNoTag finds nothing, as it marks nodes
// without a tag.
Node* Widget::getChildOf(int tag) const {
  if (tag == kNoTag) return nullptr;
  for (Widget* widget : widgets_) {
    if (widget->getTag() == tag) return widget;
  }
  return getChildByTag(tag);
}

// Searches the whole tree below, children before the widget itself: if both this widget and a
// child have tag 5, the child is found.
Widget* Widget::findByTag(int tag) const {
  if (tag == kNoTag) return nullptr;
  for (const Widget* widget : widgets_) {
    if (Widget* found = widget->findByTag(tag)) return found;
  }
  return getTag() == tag ? const_cast<Widget*>(this) : nullptr;
}

// Same order as findByTag. An empty name finds nothing, so widgets without a name are never hit by
// chance.
Widget* Widget::findByName(const std::string& name) const {
  for (const Widget* widget : widgets_) {
    if (Widget* found = widget->findByName(name)) return found;
  }
  return !name.empty() && name_ == name ? const_cast<Widget*>(this) : nullptr;
}

void Widget::setAnchor(Vec2 anchor) {
  Node::setAnchor(anchor);
  for (Node* face : faces_) face->setAnchor(anchor);
  arrange();
}

void Widget::setContentSize(Size size) {
  Node::setContentSize(size);
  // Only for panels. Other renderers report their size to the widget, and sending it back would go
  // round without end.
  if (kind_ == Kind::Panel && renderer_) renderer_->setContentSize(size);
  arrange();
}

void Widget::setFlipX(bool flip) {
  flipX_ = flip;
  // Goes through dress, which knows where the sprite of each kind of face is.
  for (Node* face : faces_) dress(face);
}

void Widget::setFlipY(bool flip) {
  flipY_ = flip;
  for (Node* face : faces_) dress(face);
}

void Widget::setColor(Color3 color) {
  Node::setColor(color);
  // A button's title and a slider's thumb are no faces, so they get nothing from here.
  for (Node* face : faces_) face->setColor(color);
}

void Widget::setOpacity(uint8_t opacity) {
  Node::setOpacity(opacity);
  for (Node* face : faces_) face->setOpacity(opacity);
}

// --- picture

PictureWidget* PictureWidget::create() { return make<PictureWidget>(); }

PictureWidget::PictureWidget() : Widget(Kind::Picture, make<Fitted<Sprite>>()) {}

// False when the picture can't be shown or the renderer has been removed. The widget takes the new
// size through Fitted.
bool PictureWidget::setPicture(const std::string& fileOrFrame) {
  Sprite* sprite = getSprite();
  return sprite && showPicture(sprite, fileOrFrame);
}

Sprite* PictureWidget::getSprite() const { return dynamic_cast<Sprite*>(getRenderer()); }

// --- label

LabelWidget* LabelWidget::create() { return make<LabelWidget>(); }

LabelWidget::LabelWidget() : Widget(Kind::Label, make<Fitted<engine::Label>>()) {
  getLabel()->initWithText("", "Arial", 20, {}, HAlign::Left, VAlign::Top);
}

void LabelWidget::setText(const std::string& text) {
  if (engine::Label* label = getLabel()) label->setText(text);
}

const std::string& LabelWidget::getText() const {
  // The method returns a reference, so without a label it needs a string that outlives the call.
  static const std::string none;
  const engine::Label* label = getLabel();
  return label ? label->getText() : none;
}

engine::Label* LabelWidget::getLabel() const { return dynamic_cast<engine::Label*>(getRenderer()); }

// --- button

ButtonWidget* ButtonWidget::create() { return make<ButtonWidget>(); }

ButtonWidget::ButtonWidget() : Widget(Kind::Button, make<Fitted<Sprite>>()) {
  // The normal picture is the renderer itself, so it sets the button's size; the pressed and
  // disabled ones are added as faces.
  normal_ = dynamic_cast<Sprite*>(getRenderer());
  title_ = make<engine::Label>();
  title_->initWithText("", "Arial", 20, {}, HAlign::Center, VAlign::Center);
  addChild(title_, kTitleZ);
}

bool ButtonWidget::setPictures(const std::string& normal, const std::string& pressed, const std::string& disabled) {
  const bool hasNormal = showPicture(normal_, normal);
  // A picture that is missing is looked for, and logged, once.
  const auto known = [&](const std::string& name) { return hasNormal || name != normal ? name : std::string(); };
  // Both are set before the results are joined, so one missing picture doesn't keep the other from
  // being loaded.
  const bool hasPressed = setFace(pressed_, known(pressed));
  const bool hasDisabled = setFace(disabled_, known(disabled));
  return hasNormal && hasPressed && hasDisabled;
}

// Removes the old face first, so a failure leaves none behind and the pointer null. A new face
// starts hidden.
bool ButtonWidget::setFace(Sprite*& face, const std::string& picture) {
  if (Node* old = std::exchange(face, nullptr)) removeFace(old);
  if (picture.empty()) return true;
  face = makePicture(picture);
  if (!face) return false;
  addFace(face);
  face->setVisible(false);
  return true;
}

void ButtonWidget::setTitle(const std::string& title) {
  title_->setText(title);
  arrange();
}

const std::string& ButtonWidget::getTitle() const { return title_->getText(); }

void ButtonWidget::hidePictures() {
  for (Sprite* face : {normal_, pressed_, disabled_}) {
    if (face) face->setVisible(false);
  }
}

void ButtonWidget::arrange() {
  if (title_) title_->setPosition(getContentBox().midX(), getContentBox().midY());
}

// --- loading bar

LoadingBarWidget* LoadingBarWidget::create() { return make<LoadingBarWidget>(); }

// An empty node stands in until setPicture brings a bar. Percent and direction set before that are
// kept in the fields.
LoadingBarWidget::LoadingBarWidget() : Widget(Kind::LoadingBar, Node::create()) {}

bool LoadingBarWidget::setPicture(const std::string& fileOrFrame) {
  // Made before anything is replaced, so a missing picture leaves the old bar in place.
  Sprite* sprite = makePicture(fileOrFrame);
  if (!sprite) return false;
  ProgressBar* bar = ProgressBar::create(sprite);
  bar->setChangeRate({1, 0});
  setRenderer(bar);
  // The new bar knows neither value yet, so both are handed over from the fields.
  setFromRight(fromRight_);
  setPercent(percent_);
  return true;
}

void LoadingBarWidget::setPercent(float percent) {
  percent_ = toPercent(percent);
  if (auto* bar = dynamic_cast<ProgressBar*>(getRenderer())) bar->setPercent(percent_);
}

void LoadingBarWidget::setFromRight(bool on) {
  fromRight_ = on;
  // The bar's middle is put on the edge from which it fills: x = 1 is the right one, 0 the left.
  if (auto* bar = dynamic_cast<ProgressBar*>(getRenderer())) bar->setMiddle({on ? 1.0f : 0.0f, 0.5f});
}

// --- slider

SliderWidget* SliderWidget::create() { return make<SliderWidget>(); }

SliderWidget::SliderWidget() : Widget(Kind::Slider, make<Fitted<Sprite>>()) {}

bool SliderWidget::setPictures(const std::string& track, const std::string& progress, const std::string& thumb) {
  // The pointers are cleared before the new track is shown, because its size can call arrange(),
  // which must not meet a removed part.
  if (progress_) removeChild(std::exchange(progress_, nullptr));
  if (thumb_) removeChild(std::exchange(thumb_, nullptr));
  auto* renderer = dynamic_cast<Sprite*>(getRenderer());
  bool whole = renderer && showPicture(renderer, track);
  // An empty name leaves the part out and counts as success; a picture that is missing makes the
  // result false, but the remaining parts are still made.
  if (!progress.empty()) {
    if (Sprite* sprite = makePicture(progress)) {
      progress_ = ProgressBar::create(sprite);
      progress_->setChangeRate({1, 0});
      progress_->setMiddle({0, 0.5f});
      // Not being a face, the bar doesn't follow the widget's anchor. It is anchored at its own
      // middle because arrange() puts it in the middle of the box.
      progress_->setAnchor({0.5f, 0.5f});
      addChild(progress_);
    } else {
      whole = false;
    }
  }
  if (!thumb.empty()) {
    thumb_ = makePicture(thumb);
    if (thumb_) {
      addChild(thumb_, kTitleZ);
    } else {
      whole = false;
    }
  }
  // Places the new parts by the percent kept from before.
  arrange();
  return whole;
}

void SliderWidget::setPercent(float percent) {
  percent_ = toPercent(percent);
  arrange();
}

void SliderWidget::arrange() {
  const Rect box = getContentBox();
  if (progress_) {
    progress_->setPosition(box.midX(), box.midY());
    progress_->setPercent(percent_);
  }
  // In a box from 0 to 200, 25 percent puts the thumb at 50. The box may start elsewhere, so its
  // left edge is added.
  if (thumb_) thumb_->setPosition(box.minX() + box.size.width * percent_ / 100, box.midY());
}

}  // namespace engine
