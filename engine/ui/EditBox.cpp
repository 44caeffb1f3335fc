/*
 * A one-line text field that takes typed input while it is open. The settled text is in `text_`
 * and raw input since opening in `typed_`; refresh() shows both as they are, while getText()
 * applies the digit and length rules, and leave() makes that result the new `text_`. open() closes
 * the box that was open before, so one at a time is edited, and puts `outside_` in front of the
 * other touch listeners. Listeners are told last, after the box's own state is settled, because
 * they may close, reopen or remove it.
 */
#include "engine/ui/EditBox.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <functional>
#include <string_view>
#include <utility>

#include "engine/base/Utf8.h"
#include "engine/platform/Application.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"

namespace engine {
namespace {

constexpr float kPadding = 6;
constexpr float kCursorWidth = 2;
constexpr float kBlink = 0.5f;
constexpr const char* kDot = "•";

// Weak, so a box that is destroyed while open isn't kept alive by it and simply reads as none.
Weak<EditBox>& openedBox() {
  static Weak<EditBox> box;
  return box;
}

// Counts the bytes that begin a character: "aé" has three bytes and gives 2.
int countCharacters(std::string_view text) {
  return static_cast<int>(std::ranges::count_if(text, std::not_fn(utf8::continues)));
}

// Takes off a whole UTF-8 character: first its continuation bytes, then the byte that leads it. An
// empty text stays empty.
void eraseLast(std::string& text) {
  while (!text.empty() && utf8::continues(text.back())) text.pop_back();
  if (!text.empty()) text.pop_back();
}

// No more characters than can show, however long the text: its first ones or its last ones.
std::string part(const std::string& text, int most, bool last) {
  // With "abcde" and 3, the last ones skip 2 and give "cde"; the first ones give "abc". `index`
  // moves on leading bytes alone, so a character is never cut in half.
  const int skipped = last ? std::max(0, countCharacters(text) - most) : 0;
  std::string shown;
  int index = -1;
  for (const char c : text) {
    if (!utf8::continues(c)) ++index;
    if (index >= skipped + most) break;
    if (index >= skipped) shown += c;
  }
  return shown;
}

}  // namespace

// Sees every touch first while the box is open, and closes it when the touch is elsewhere. The tap also does what it
// does, unless the text was too long: what is left of it is seen before a button takes it. Nor does it reach what the
// strip covers.
class EditBox::Outside : public Node {
 public:
  bool onTouchBegan(const Touch& touch) override {
    // Held, because close() calls a listener that may drop the box, and wasCut() is asked
    // afterwards.
    const Ptr<EditBox> box(dynamic_cast<EditBox*>(getParent()));
    if (!box || box->isTouched(touch)) return false;
    // Must be found out before close(), which takes the strip away and empties `echo_`.
    const bool isOnStrip = box->echo_ && box->echo_->getParent()->isTouched(touch);
    box->close();
    return isOnStrip || box->wasCut();
  }
};

EditBox* EditBox::create(Size size, NineSlice* background) {
  EditBox* box = make<EditBox>();
  if (background) {
    box->background_ = background;
    background->setAnchor({0, 0});
    background->setPosition(0, 0);
    box->addChild(background, -1);
  }
  box->setContentSize(size);
  // A height of 40 gives a font size of 22; very low or tall boxes stop at 12 and 32.
  box->setFontSize(std::clamp(size.height * 0.55f, 12.0f, 32.0f));
  return box;
}

EditBox::EditBox() {
  setAnchor({0.5f, 0.5f});
  setPlacedByAnchor(true);
  setTouchEnabled(true);

  view_ = Node::create();
  addChild(view_);
  for (Label** label : {&placeholder_, &label_}) {
    *label = Label::create("", "Arial", 20);
    (*label)->setAnchor({0, 0.5f});
    view_->addChild(*label);
  }
  placeholder_->setColor({166, 166, 166});
  cursor_ = ColorLayer::create({255, 255, 255, 255}, {kCursorWidth, 20});
  cursor_->setVisible(false);
  view_->addChild(cursor_);
  outside_ = make<Outside>();
  addChild(outside_);
}

void EditBox::setContentSize(Size size) {
  Layer::setContentSize(size);
  if (background_) background_->setPreferredSize(size);
  if (view_) refresh();
}

// --- looks

void EditBox::refresh() {
  // The padding comes off left and right, and `view_` clips label and cursor to what remains.
  const Size room{std::max(0.0f, getContentSize().width - 2 * kPadding), getContentSize().height};
  view_->setPosition(kPadding, 0);
  view_->setContentSize(room);
  view_->setClip(Rect{{}, room});

  std::string shown = text_ + typed_;
  // One dot per character, not per byte, so the dots match what was typed.
  if (password_) {
    const int length = countCharacters(shown);
    shown.clear();
    for (int i = 0; i < length; ++i) shown += kDot;
  }
  // Takes a fifth of the font size as the narrowest character. A room of 200 at size 20 gives 200
  // / 4 + 1 = 51 characters at most for the label to lay out.
  const float narrowest = std::max(1.0f, label_->getFontSize() * 0.2f);
  label_->setText(part(shown, static_cast<int>(room.width / narrowest) + 1, open_));
  placeholder_->setVisible(text_.empty() && !open_);

  // While it is edited its end must show.
  const float most = room.width - (open_ ? 2 * kCursorWidth : 0);
  const float whole = label_->getContentSize().width;
  label_->setScale(shrinking_ && whole > most ? most / whole : 1);
  const float length = whole * label_->getScaleX();
  // Moves a text that is too long to the left until its end shows. In an open box with a room of
  // 200, `most` is 196; a length of 300 starts at -104 and puts the cursor at 197.
  const float start = open_ ? std::min(0.0f, most - length) : 0;
  label_->setPosition(start, room.height / 2);
  placeholder_->setPosition(0, room.height / 2);
  const float height = std::min(room.height, label_->getFontSize() * 1.2f);
  cursor_->setContentSize({kCursorWidth, height});
  cursor_->setPosition(start + length + kCursorWidth / 2, (room.height - height) / 2);
  cursor_->setColor(label_->getColor());
  // The strip gets the raw text too and applies its own password dots.
  if (echo_) echo_->setText(text_ + typed_);
}

// A phone's keyboard covers the lower half of the window: another box shows the same, in a strip at the upper edge.
void EditBox::addEcho() {
  const Size whole = Director::get().getWindowSize();
  // A box whose middle is in the upper third stays in view and needs no strip: in a window 900
  // high that is above 600.
  const bool isNearTop = toWindow({0, getContentSize().height / 2}).y > whole.height * 2 / 3;
  if (isNearTop || !window::hasScreenKeyboard()) return;
  const float height = std::round(whole.height / 10);
  Node* strip = ColorLayer::create({0, 0, 0, 224}, {whole.width, height});
  strip->setPosition(0, whole.height - height);

  echo_ = create({whole.width - 2 * height, height});  // clear of the screen's round corners
  echo_->setPosition(whole.width / 2, height / 2);
  echo_->setFontSize(height / 2);
  echo_->setTouchEnabled(false);
  echo_->password_ = password_;
  // Set directly instead of through open(), so the copy doesn't become the opened box and closes
  // no other. Its text follows with the refresh() that open() makes next.
  echo_->open_ = true;  // only to look so: with the end of the text and the cursor
  echo_->cursor_->setVisible(true);
  strip->addChild(echo_.get());

  // Climbs to the root, so that the strip lies in window coordinates and above the rest of the
  // scene.
  Node* stage = this;
  while (stage->getParent()) stage = stage->getParent();
  stage->addChild(strip, INT_MAX);
}

// Drops pending input and tells no listener. The limits don't apply here: a text longer than the
// maximum stays whole, and then nothing typed is accepted.
void EditBox::setText(const std::string& text) {
  text_ = text;
  typed_.clear();
  refresh();
}

void EditBox::setPlaceholder(const std::string& text) { placeholder_->setText(text); }

void EditBox::setFont(const std::string& font, float size) {
  label_->setFont(font);
  placeholder_->setFont(font);
  setFontSize(size);
}

void EditBox::setFontSize(float size) {
  label_->setFontSize(size);
  placeholder_->setFontSize(size);
  refresh();
}

void EditBox::setFontColor(Color3 color) {
  label_->setColor(color);
  cursor_->setColor(color);
}

void EditBox::setPlaceholderColor(Color3 color) { placeholder_->setColor(color); }

void EditBox::setPassword(bool on) {
  password_ = on;
  refresh();
}

void EditBox::setShrinking(bool on) {
  shrinking_ = on;
  refresh();
}

void EditBox::setDigitsOnly(bool on) { digitsOnly_ = on; }

// 0 means no limit, and negative numbers become 0.
void EditBox::setMaxLength(int characters) { maxLength_ = std::max(0, characters); }

// --- editing

EditBox* EditBox::getOpened() { return openedBox().get(); }

std::string EditBox::getText() const {
  std::string text = text_;
  int length = countCharacters(text);
  // Settled text passes untouched and input is filtered behind it. With digits only, a maximum of
  // 4, "12" settled and "a345" typed, the 'a' is skipped without counting, 3 and 4 fit, and the
  // answer is "1234".
  for (size_t at = 0; at < typed_.size() && (maxLength_ == 0 || length < maxLength_);) {
    const char32_t character = utf8::next(typed_, at);
    if (digitsOnly_ && (character < '0' || character > '9')) continue;
    utf8::append(text, character);
    ++length;
  }
  return text;
}

template <class Call>
void EditBox::tell(Call call) {
  // `events_` is a plain pointer, used only if its owner can still be locked; `held` keeps that
  // owner alive during the call.
  if (const Ptr<const Ref> held = eventsLife_.lock()) call(*events_);
}

void EditBox::open() {
  if (open_ || !enabled_ || !isOnStage()) return;
  const Ptr<EditBox> self(this);
  // The other box's onEditEnded thus comes before this one's onEditBegan.
  if (const Ptr<EditBox> other = getOpened()) other->close();
  if (open_ || !isOnStage()) return;  // the other one's listener had its own plans
  openedBox() = this;
  open_ = true;
  Director::get().getTouchDispatcher().add(outside_, INT_MIN, true);
  cursor_->setVisible(true);
  cursor_->runAction(actions::repeatForever(
      actions::sequence({actions::delay(kBlink), actions::hide(), actions::delay(kBlink), actions::show()})));
  // Comes before refresh(), which fills the strip with the text.
  addEcho();
  refresh();
  tell([this](EditEvents& events) { events.onEditBegan(this); });
}

void EditBox::close() {
  if (!open_) return;
  const Ptr<EditBox> self(this);
  // The text is settled before the listener hears of it, so getText() in onEditEnded gives the
  // final one.
  leave();
  tell([this](EditEvents& events) { events.onEditEnded(this); });
}

void EditBox::leave() {
  open_ = false;
  const std::string left = getText();
  // Compares what is kept with what was shown; Outside reads it to decide whether the tap goes on.
  cut_ = left != text_ + typed_;
  text_ = left;
  typed_.clear();
  if (getOpened() == this) openedBox().reset();
  Director::get().getTouchDispatcher().remove(outside_);
  // `echo_` is emptied first, then its parent, the strip, is removed with it.
  if (echo_) std::exchange(echo_, {})->getParent()->removeFromParent();
  cursor_->stopAllActions();
  cursor_->setVisible(false);
  refresh();
}

// A Chinese keyboard writes a word's sounds, takes them back letter by letter and puts the word there: only then it is
// known what fits.
void EditBox::type(const std::string& text) {
  if (!open_) return;
  const std::string before = getText();
  for (size_t at = 0; at < text.size();) {
    const char32_t character = utf8::next(text, at);
    // Drops control characters such as line breaks, DEL and undecodable bytes. Digit and length
    // rules wait for getText().
    if (character >= ' ' && character != 0x7F && character != utf8::kUnknown) utf8::append(typed_, character);
  }
  showChange(before);
}

void EditBox::eraseBack() {
  if (!open_) return;
  const std::string before = getText();
  // Input goes first, and settled text once there is none. A character that the rules reject is
  // still shown and takes one erase of its own.
  eraseLast(typed_.empty() ? text_ : typed_);
  showChange(before);
}

void EditBox::showChange(const std::string& before) {
  refresh();
  const std::string text = getText();
  // `before` is the filtered text from ahead of the edit, so input that the rules reject changes
  // the looks but isn't reported.
  if (text == before) return;
  const Ptr<EditBox> self(this);
  tell([&](EditEvents& events) { events.onEditChanged(this, text); });
}

void EditBox::pressReturn() {
  if (!open_) return;
  const Ptr<EditBox> self(this);
  // Closing first means onEditEnded comes before onEditReturn.
  close();
  tell([this](EditEvents& events) { events.onEditReturn(this); });
}

bool EditBox::onTouchBegan(const Touch& touch) { return enabled_ && isTouched(touch); }

void EditBox::onTouchEnded(const Touch& touch) {
  // A tap on a box that is already open asks for the keyboard again, as the player may have put it
  // away.
  if (isTouched(touch)) open_ ? window::showKeyboard() : open();
}

// Whoever takes the box off the stage needs no word of it.
void EditBox::onExit() {
  // leave() and not close(): the state is put back, but onEditEnded isn't called.
  if (open_) leave();
  Layer::onExit();
}

}  // namespace engine
