/*
 * Implements two touch controls, a push button and a slider, on top of Layer. In both, one private
 * arrange() derives sizes and positions from the fields, and whatever changes a field calls it.
 * Touches lead to setPressed in the button and to setValue in the slider, which update the looks.
 * Just before a callback runs, the control holds a reference to itself, because the callback may
 * take it off the stage.
 */
#include "engine/ui/Controls.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"

namespace engine {
namespace {

constexpr Size kTitleMargin{24, 12};  // both sides together
constexpr Color3 kPressed{170, 170, 170};
constexpr Color3 kDisabled{110, 110, 110};

}  // namespace

// --- push button

PushButton* PushButton::create(Label* title, NineSlice* background, Callback<Node*> onPress) {
  PushButton* button = make<PushButton>();
  button->title_ = title;
  button->background_ = background;
  button->onPress_ = std::move(onPress);
  if (background) {
    // The picture's own size is the least the button will have until setPreferredSize replaces it.
    button->preferred_ = background->getOriginalSize();
    background->setAnchor({0, 0});
    button->addChild(background);
  }
  if (title) {
    title->setAnchor({0.5f, 0.5f});
    // Order 1 keeps the title above the backgrounds, including a pressed one that is added later.
    button->addChild(title, 1);
  }
  button->arrange();
  return button;
}

PushButton::PushButton() {
  setAnchor({0.5f, 0.5f});
  setPlacedByAnchor(true);
  setTouchEnabled(true);
}

// Null takes the pressed picture away again, and pressing then darkens the normal one.
void PushButton::setPressedBackground(NineSlice* background) {
  if (pressedBackground_) removeChild(pressedBackground_);
  pressedBackground_ = background;
  if (background) {
    background->setAnchor({0, 0});
    addChild(background);
  }
  arrange();
  // Settles which of the two backgrounds shows; otherwise the new one would be seen without a
  // press.
  setPressed(pressed_);
}

void PushButton::setPreferredSize(Size size) {
  preferred_ = size;
  arrange();
}

void PushButton::setEnabled(bool on) {
  // Set before setPressed, which picks the colour by it.
  enabled_ = on;
  setPressed(false);
}

void PushButton::arrange() {
  titleSize_ = title_ ? title_->getContentSize() : Size{};
  Size size = preferred_;
  if (title_) {
    // The preferred size is a minimum. A title of 100x20 in a preferred 80x40 gives max(80, 124)
    // by max(40, 32), so 124x40, with the title at (62, 20).
    size.width = std::max(size.width, titleSize_.width + kTitleMargin.width);
    size.height = std::max(size.height, titleSize_.height + kTitleMargin.height);
    title_->setPosition(size.width / 2, size.height / 2);
  }
  setContentSize(size);
  for (NineSlice* background : {background_, pressedBackground_}) {
    if (background) background->setPreferredSize(size);
  }
}

// The title's text may have changed.
void PushButton::visit(Renderer& renderer) {
  // Compared before drawing, so a new title fits its background in the same frame.
  if (title_ && title_->getContentSize() != titleSize_) arrange();
  Layer::visit(renderer);
}

void PushButton::setPressed(bool pressed) {
  pressed_ = pressed;
  // With a pressed picture the two backgrounds take turns; without one the normal background is
  // tinted. Disabled wins over pressed in the choice of colour.
  const bool swaps = pressed && pressedBackground_;
  if (pressedBackground_) pressedBackground_->setVisible(swaps);
  if (!background_) return;
  background_->setVisible(!swaps);
  background_->setColor(!enabled_ ? kDisabled : pressed ? kPressed : Color3{});
}

bool PushButton::onTouchBegan(const Touch& touch) {
  // While one finger holds the button down, a second one is refused.
  if (!enabled_ || pressed_ || !isTouched(touch)) return false;
  setPressed(true);
  return true;
}

// Sliding off releases the looks and sliding back presses again; what counts for the callback is
// where the finger lifts.
void PushButton::onTouchMoved(const Touch& touch) { setPressed(enabled_ && isTouched(touch)); }

void PushButton::onTouchEnded(const Touch& touch) {
  setPressed(false);
  // Asked again here, as the button may have been disabled during the touch.
  if (!enabled_ || !isTouched(touch)) return;
  const Ptr<PushButton> self(this);  // the call may remove the button
  onPress_(this);
}

void PushButton::onTouchCancelled(const Touch& /*touch*/) { setPressed(false); }

// Off the stage it doesn't hear how the touch ends.
void PushButton::onExit() {
  setPressed(false);
  Layer::onExit();
}

// --- slider

Slider* Slider::create(Sprite* track, Sprite* progress, Sprite* thumb, Callback<Node*> onChange) {
  // Track and thumb are required, and without them the answer is null; `progress` may be null. The
  // track's size becomes the slider's.
  if (!track || !thumb) {
    log("slider: a picture is missing");
    return nullptr;
  }
  Slider* slider = make<Slider>();
  slider->onChange_ = std::move(onChange);
  slider->thumb_ = thumb;
  slider->setContentSize(track->getContentSize());
  track->setAnchor({0, 0});
  track->setPosition(0, 0);
  slider->addChild(track);
  if (progress) {
    slider->progress_ = ProgressBar::create(progress);
    slider->progress_->setMiddle({0, 0.5f});
    slider->progress_->setChangeRate({1, 0});
    slider->progress_->setAnchor({0.5f, 0.5f});
    slider->addChild(slider->progress_, 1);
  }
  thumb->setAnchor({0.5f, 0.5f});
  slider->addChild(thumb, 2);
  slider->arrange();
  return slider;
}

Slider::Slider() {
  setAnchor({0.5f, 0.5f});
  setPlacedByAnchor(true);
  setTouchEnabled(true);
}

void Slider::setRange(float minimum, float maximum) {
  minimum_ = minimum;
  // A maximum below the minimum shrinks the range to the one value `minimum`.
  maximum_ = std::max(minimum, maximum);
  setValue(value_);
  // Needed even when the value stays: 0.5 in 0 to 1 sits at half the track, but at a quarter once
  // the range is 0 to 2, and setValue returns early there.
  arrange();
}

void Slider::setValue(float value) {
  // std::clamp would let NaN through, so what isn't finite becomes the minimum.
  value = std::isfinite(value) ? std::clamp(value, minimum_, maximum_) : minimum_;
  // An unchanged value makes no call, so a callback may set the same value again without going
  // round in circles.
  if (value == value_) return;
  value_ = value;
  arrange();
  const Ptr<Slider> self(this);
  onChange_(this);
}

void Slider::arrange() {
  // An empty range would divide by zero and counts as 0. With 0 to 10, value 4 and a width of 200,
  // the thumb is at x = 80 and the bar at 40 percent.
  const float share = maximum_ > minimum_ ? (value_ - minimum_) / (maximum_ - minimum_) : 0;
  const Size size = getContentSize();
  if (thumb_) thumb_->setPosition(share * size.width, size.height / 2);
  if (!progress_) return;
  progress_->setPosition(size.width / 2, size.height / 2);
  progress_->setPercent(share * 100);
}

// The thumb reaches over the ends and the edges of the track.
bool Slider::onTouchBegan(const Touch& touch) {
  if (!thumb_ || !canBeSeenAt(touch.location)) return false;
  const Size size = getContentSize();
  const Size thumb = thumb_->getContentSize();
  const float height = std::max(size.height, thumb.height);
  // For a track of 200x10 and a thumb of 30x30 this is x from -15 to 215 and y from -10 to 20.
  const Rect reach{-thumb.width / 2, (size.height - height) / 2, size.width + thumb.width, height};
  if (!reach.contains(toNode(touch.location))) return false;
  // The press alone already moves the thumb to the finger.
  onTouchMoved(touch);
  return true;
}

void Slider::onTouchMoved(const Touch& touch) {
  const float width = getContentSize().width;
  // A finger beyond the ends gives a value outside the range, which setValue clamps.
  if (width > 0) setValue(minimum_ + (maximum_ - minimum_) * toNode(touch.location).x / width);
}

}  // namespace engine
