/*
 * Follows one touch from press to release and turns it into the activation of an item. A press
 * picks the item through `itemForTouch` and stores it in `selected_`, a move changes that choice,
 * and the release either activates the item at once or leaves it to `abnormalMenuCallBack`, which
 * the item's own timer calls. `tracking_` stays set from the press until one of these ends or
 * `letGo` gives up, and until then `canTrack` refuses another touch. The time of the last counted
 * release lies in the model, so all menus share it.
 */
#include "module/common/buttons/QNMenu.h"

#include <cstdlib>

#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/base/Clock.h"
#include "engine/scene/Director.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/widgets/QNCommonObject.h"

using namespace engine;

namespace {

constexpr const char* kTapSound = "soundAndriod/music/qnTap.mp3";
constexpr int kSparksZ = 10000;
constexpr int kDebounce = 100;  // milliseconds

// A count and not a flag: when one activation sets off another, `isActing` stays true until the
// outer one has returned.
int acting = 0;

void act(MenuItem& item) {
  ++acting;
  item.activate();
  --acting;
}

}  // namespace

// --- making

QNMenu* QNMenu::createWithArray(const std::vector<MenuItem*>& items, bool activateOnRelease) {
  auto* menu = make<QNMenu>();
  return menu->initWithArray(items, activateOnRelease) ? menu : nullptr;
}

QNMenu* QNMenu::menuWithItem(MenuItem* item, bool activateOnRelease) {
  QNMenu* menu = createWithArray({item}, activateOnRelease);
  if (menu) menu->setTouchEffectEnable(activateOnRelease);
  return menu;
}

QNMenu* QNMenu::createWithMenuItem(const std::string& normalFile, const std::string& pressedFile,
                                   const std::string& text, Callback<Node*> onTap) {
  return createAround(QNMenuItem::create(normalFile, pressedFile, text, std::move(onTap)));
}

QNMenu* QNMenu::createWithMenuItem(Sprite* normal, Sprite* pressed, const std::string& text, Callback<Node*> onTap) {
  QNMenu* menu = createAround(QNMenuItem::create(normal, pressed, text, std::move(onTap)));
  if (menu) menu->getQNMenuItem()->setAnchor({0, 0});
  return menu;
}

QNMenu* QNMenu::createAround(QNMenuItem* button) {
  if (QNModel::breakIf(!button)) return nullptr;
  QNMenu* menu = createWithItem(button);
  // `initWithArray` has made the menu as large as the window; here it shrinks to its one button.
  // Its position stays the middle of the window until the caller moves it.
  menu->setContentSize(button->getContentSize());
  return menu;
}

bool QNMenu::initWithArray(const std::vector<MenuItem*>& items, bool activateOnRelease) {
  if (!Layer::init()) return false;
  setTouchEnabled(true);
  enabled_ = true;
  const Size window = Director::get().getWindowSize();
  setContentSize(window);
  setPosition(window.width / 2, window.height / 2);
  addItems(items);
  activateOnRelease_ = activateOnRelease;
  if (!activateOnRelease) sparks_ = false;
  return true;
}

void QNMenu::addItems(const std::vector<MenuItem*>& items) {
  int z = 0;
  for (MenuItem* item : items) {
    // The list ends at its first null: of {a, null, b} only a is added.
    if (!item) break;
    addChild(item, z++);
  }
}

QNMenuItem* QNMenu::getQNMenuItem() const {
  return getChildren().empty() ? nullptr : dynamic_cast<QNMenuItem*>(getChildren().front().get());
}

// --- looks

void QNMenu::setVisible(bool visible) {
  Layer::setVisible(visible);
  setEnabled(visible);
}

void QNMenu::setAnchor(Vec2 anchor) {
  Layer::setAnchor(anchor);
  if (QNMenuItem* item = getQNMenuItem()) item->setAnchor(anchor);
}

void QNMenu::setColor(Color3 color) {
  Layer::setColor(color);
  for (const Ptr<Node>& child : getChildren()) child->setColor(color);
}

void QNMenu::setOpacity(uint8_t opacity) {
  Layer::setOpacity(opacity);
  for (const Ptr<Node>& child : getChildren()) child->setOpacity(opacity);
}

void QNMenu::alignItemsVertically(float padding) {
  // Starts at minus one padding because the loop adds one for each child, also after the last. Two
  // items 40 high with padding 5 give 85, so y starts at 42.5 and they are placed at 22.5 and
  // -22.5.
  float height = -padding;
  for (const Ptr<Node>& child : getChildren()) {
    height += child->getContentSize().height * child->getScaleY() + padding;
  }
  float y = height / 2;
  for (const Ptr<Node>& child : getChildren()) {
    const float own = child->getContentSize().height * child->getScaleY();
    child->setPosition(0, y - own / 2);
    y -= own + padding;
  }
}

// --- touches

void QNMenu::registerWithTouchDispatcher() { Director::get().getTouchDispatcher().add(this, priority_, true); }

// Where items overlap, the first match in the order of the children wins. A disabled item is
// passed over, so one behind it can still be found.
MenuItem* QNMenu::itemForTouch(const Touch& touch) const {
  for (const Ptr<Node>& child : getChildren()) {
    auto* item = dynamic_cast<MenuItem*>(child.get());
    if (item && item->isEnabled() && item->isTouched(touch)) return item;
  }
  return nullptr;
}

bool QNMenu::canTrack() const { return !tracking_ && isEnabled() && isShown(); }

bool QNMenu::onTouchBegan(const Touch& touch) {
  MenuItem* item = canTrack() ? itemForTouch(touch) : nullptr;
  if (!item) return false;
  if (sound_) QNAudioManager::play(kTapSound);
  if (sparks_) playSparks(item);
  selected_ = item;
  tracking_ = true;
  item->selected();
  return true;
}

void QNMenu::playSparks(MenuItem* item) {
  QNCommonObject* sparks = QNCommonObject::create("buttonEffect", "gameUI/effects");
  if (!sparks) return;
  sparks->playDefaultAni(true);
  item->addChild(sparks, kSparksZ);
  QNLayout::setMidByAnchorPoint(sparks);
}

void QNMenu::onTouchMoved(const Touch& touch) {
  const Ptr<MenuItem> old = selected_.lock();
  MenuItem* item = itemForTouch(touch);
  // Nothing to do while the finger stays on the same item. Off all items the selection becomes
  // null, and sliding onto another item selects that one, without the sound and sparks of a press.
  if (old == item) return;
  if (old) old->unselected();
  selected_ = item;
  if (item) item->selected();
}

void QNMenu::onTouchEnded(const Touch& /*touch*/) {
  const Ptr<QNMenu> self(this);  // the call may remove the menu
  const Ptr<MenuItem> item = selected_.lock();
  if (!item) return letGo();
  // Only a QNSpecialMenuItem asks for its activation later, through `abnormalMenuCallBack`.
  deferred_ = !activateOnRelease_ && item->isEnabled() && dynamic_cast<QNSpecialMenuItem*>(item.get());
  // `deferred_` has to be set before this call: `QNSpecialMenuItem::unselected` reads it to decide
  // whether to start the timer that later asks for the activation.
  item->unselected();
  const bool counts = releaseCounts();
  if (deferred_) return;
  // Cleared before the item acts. If the call takes the menu off stage, `onExit` then finds
  // nothing tracked and doesn't unselect the item a second time.
  tracking_ = false;
  selected_.reset();
  if (counts) act(*item);
}

bool QNMenu::releaseCounts() {
  QNModel* model = QNGlobal::model();
  if (!model) return true;
  const int64_t now = engine::clock::milliseconds();
  // A refused release doesn't move the stored time: after one at 1000, 1080 is refused and 1120
  // counts. The absolute value lets releases count again when the clock has jumped far back.
  if (std::abs(now - model->lastMenuRelease) <= kDebounce) return false;
  model->lastMenuRelease = now;
  return true;
}

void QNMenu::abnormalMenuCallBack() {
  const Ptr<QNMenu> self(this);
  const Ptr<MenuItem> item = selected_.lock();
  // The menu is freed before the item is checked, so an item that went away during the wait
  // doesn't leave it busy.
  deferred_ = false;
  tracking_ = false;
  selected_.reset();
  if (!item) return;
  item->stopAllActions();
  act(*item);
}

bool QNMenu::isActing() { return acting > 0; }

void QNMenu::onTouchCancelled(const Touch& /*touch*/) { letGo(); }

void QNMenu::letGo() {
  const Ptr<MenuItem> item = selected_.lock();
  selected_.reset();
  // Reset before `unselected`, so that a `QNSpecialMenuItem` only shrinks back and doesn't start
  // its activation timer.
  deferred_ = false;
  tracking_ = false;
  if (item) item->unselected();
}

void QNMenu::onExit() {
  // Without this a menu that leaves during a touch would keep `tracking_` and refuse touches after
  // its return. It also drops a deferred activation: with `selected_` empty, a late
  // `abnormalMenuCallBack` activates nothing.
  if (tracking_) letGo();
  Layer::onExit();
}
