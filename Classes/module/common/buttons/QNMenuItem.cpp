/*
 * Builds buttons from pictures or from any node, and carries out their taps. `QNMenuItem` keeps
 * its text as a tagged child, which the text setters look up, change and give a new shadow. Its
 * `activate` runs the callback and, when tied to a notification, disables the item until the
 * answer or a timer calls `enableAgain`. `QNSpecialMenuItem` adds a zoom on press and release, and
 * works hand in hand with `QNMenu`: on a deferred release it returns to its resting place, waits a
 * moment and then tells the menu to activate it.
 */
#include "module/common/buttons/QNMenuItem.h"

#include "QNModel.h"
#include "engine/base/Notifications.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"

using namespace engine;

namespace {

constexpr float kTextSize = 32;
constexpr float kRest = 0.3f;  // of an item that waits for its answer
constexpr float kPopScale = 1.2f;
constexpr float kPopTime = 0.1f;
constexpr float kLetGoTime = 0.02f;

Sprite* shaded(Sprite* sprite) {
  if (sprite) sprite->setColor(QNMenuItem::kShaded);
  return sprite;
}

}  // namespace

// --- picture buttons

QNMenuItem* QNMenuItem::create(const std::string& normalFile, const std::string& pressedFile, const std::string& text,
                               Callback<Node*> onTap) {
  Sprite* normal = Sprite::create(normalFile);
  if (!normal) return nullptr;
  // Called twice, so that the pressed and the disabled state each get a sprite of their own. A
  // given pressed picture serves for both as it is; only the normal one is shaded.
  const auto state = [&] {
    return pressedFile.empty() ? shaded(Sprite::create(normalFile)) : Sprite::create(pressedFile);
  };
  auto* item = make<QNMenuItem>();
  if (!item->initWithSprites(normal, state(), state(), std::move(onTap))) return nullptr;
  item->addText(text, normal->getContentSize());
  return item;
}

QNMenuItem* QNMenuItem::create(Sprite* normal, Sprite* pressed, const std::string& text, Callback<Node*> onTap) {
  if (!normal) return nullptr;
  auto* item = make<QNMenuItem>();
  // The disabled state reuses the frame of the pressed sprite in a second sprite. Without a
  // pressed sprite, or when that has no frame, there is none.
  Sprite* disabled = pressed && pressed->getFrame() ? Sprite::createWithFrame(pressed->getFrame()) : nullptr;
  if (!item->initWithSprites(normal, pressed, disabled, std::move(onTap))) return nullptr;
  item->addText(text, normal->getContentSize());
  return item;
}

void QNMenuItem::addText(const std::string& text, Size box) {
  Label* label = Label::create(text, QNLabelTTF::kArtFont, kTextSize);  // also for a text that comes later
  if (!label) return;
  label->setColor(colors::kIvory);
  label->setPosition(box.width * 0.5f, box.height * 0.5f);
  addChild(label, kTextZ, kTextTag);
  QNLabelTTF::addBlackShadow(label);
}

Label* QNMenuItem::getTextLabel() const { return getChild<Label>(kTextTag); }

void QNMenuItem::setString(const std::string& text) {
  if (Label* label = getTextLabel()) label->setText(text);
  updateString();
}

void QNMenuItem::setTextColor(Color3 color) {
  if (Label* label = getTextLabel()) label->setColor(color);
  updateString();
}

void QNMenuItem::setFontName(const std::string& font) {
  if (Label* label = getTextLabel()) label->setFont(font);
  updateString();
}

void QNMenuItem::setFontSize(float size) {
  if (Label* label = getTextLabel()) label->setFontSize(size);
  updateString();
}

// Also brings the shadow back after `closeShadow`, since each of the text setters ends here.
void QNMenuItem::updateString() { QNLabelTTF::addBlackShadow(getTextLabel()); }
void QNMenuItem::closeShadow() { QNLabelTTF::deleteBlackShadow(getTextLabel()); }

void QNMenuItem::setNotifuction(int number) {
  // The old number is given up first, so the item listens to one at most; 0 only unties it. For 12
  // the name is "QNMSG_MENUNOTIFY12".
  if (notification_ != 0) notifications::ignore(kNotification + std::to_string(notification_), this);
  notification_ = number;
  if (number == 0) return;
  notifications::observe(kNotification + std::to_string(number), Callback<Ref*>(this, &QNMenuItem::enableAgain));
}

// The rest begins before the call, so that an answer that comes at once ends it.
void QNMenuItem::activate() {
  if (!isEnabled()) return;
  // The callback may remove the button or set another callback, so both the item and the callback
  // are held until the call has returned.
  const Ptr<QNMenuItem> self(this);
  const Callback<Node*> call = getCallback();
  if (notification_ != 0) {
    setEnabled(false);
    // The upper limit of the rest: an answer that comes late or not at all doesn't leave the
    // button disabled.
    scheduleOnce(&QNMenuItem::enableAgain, kRest);
  }
  call(this);
}

void QNMenuItem::onExit() {
  if (notification_ != 0) notifications::ignore(kNotification + std::to_string(notification_), this);
  MenuItemSprite::onExit();
}

// --- buttons that pop

QNSpecialMenuItem* QNSpecialMenuItem::create(Node* node, Callback<Node*> onTap) {
  return makeInit<QNSpecialMenuItem>(node, std::move(onTap));
}

bool QNSpecialMenuItem::init(Node* node, Callback<Node*> onTap) {
  if (!node || !onTap) return false;
  setCallback(std::move(onTap));
  // With its lower left corner as anchor, the node fills the content box that is taken from its
  // size below.
  node->setAnchor({0, 0});
  addChild(node);
  setContentSize(node->getContentSize());
  return true;
}

void QNSpecialMenuItem::setMenuText(const std::string& text) {
  // `init` makes no label, so the first text creates it in the middle of the button; later ones
  // only change it.
  if (!getTextLabel()) addText(text, getContentSize());
  setString(text);
}

void QNSpecialMenuItem::selected() {
  if (!isEnabled()) return;
  QNMenuItem::selected();
  // A running zoom means that the item isn't at rest, so the stored values are kept. If a second
  // press caught it at 1.1 on its way back to 1 and stored that, it would pop to 1.32 and then
  // settle at 1.1.
  if (getActionByTag(kPressAction)) {
    stopActionByTag(kPressAction);
  } else {
    restScale_ = {getScaleX(), getScaleY()};
    restPosition_ = getPosition();
  }
  const QNLayout::Zoom zoom =
      QNLayout::popWindow(this, kPopScale * restScale_.x, kPopScale * restScale_.y, false, kPopTime, QNLayout::kMiddle);
  if (zoom) runAction(actions::together({zoom.scale.get(), zoom.move.get()}), kPressAction);
}

void QNSpecialMenuItem::unselected() {
  if (!isSelected()) return;  // also when it was disabled under the finger
  QNMenuItem::unselected();
  stopActionByTag(kPressAction);
  const auto* menu = dynamic_cast<QNMenu*>(getParent());
  if (!menu) return;
  // On a deferred release the item jumps back without an animation, so that it is at rest when the
  // timer has the menu activate it. Otherwise it shrinks back by an action, and the menu itself
  // decides about the activation.
  if (menu->isActivationDeferred()) {
    setPosition(restPosition_);
    setScale(restScale_.x, restScale_.y);
    scheduleOnce(&QNSpecialMenuItem::onTimer, kLetGoTime);
    return;
  }
  const QNLayout::Zoom zoom =
      QNLayout::pushWindow(this, restScale_.x, restScale_.y, false, kLetGoTime, QNLayout::kMiddle);
  if (zoom) runAction(actions::together({zoom.scale.get(), zoom.move.get()}), kPressAction);
}

void QNSpecialMenuItem::onTimer() {
  // The parent is looked up anew because the item may have left its menu during the wait.
  if (auto* menu = dynamic_cast<QNMenu*>(getParent())) menu->abnormalMenuCallBack();
}
