/*
 * Menu items that run a callback when activated, in a plain form, one with pictures for its
 * states, and one that switches between other items. A change of state goes to the base class
 * first, and the derived item then brings its children into line with it. The picture item keeps
 * its pictures as children and shows one at a time. The toggle moves on to its next item before
 * the callback runs, so the callback finds the new choice.
 */
#include "engine/ui/MenuItem.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {

MenuItem* MenuItem::create(Callback<Node*> onActivate) {
  MenuItem* item = make<MenuItem>();
  item->setCallback(std::move(onActivate));
  return item;
}

// MenuToggle's constructor runs after this one and puts (0, 0) in its place.
MenuItem::MenuItem() { Node::setAnchor({0.5f, 0.5f}); }

void MenuItem::activate() {
  if (!isEnabled()) return;
  const Ptr<MenuItem> self(this);  // the call may remove the item
  onActivate_(this);
}

// Gives null without a normal picture. The other two may be null; showState then falls back to the
// normal one.
MenuItemSprite* MenuItemSprite::create(Node* normal, Node* selected, Node* disabled, Callback<Node*> onActivate) {
  MenuItemSprite* item = make<MenuItemSprite>();
  return item->initWithSprites(normal, selected, disabled, std::move(onActivate)) ? item : nullptr;
}

bool MenuItemSprite::initWithSprites(Node* normal, Node* selected, Node* disabled, Callback<Node*> onActivate) {
  if (!normal) {
    log("menu item: no normal picture");
    return false;
  }
  setCallback(std::move(onActivate));
  setNormalImage(normal);
  setSelectedImage(selected);
  setDisabledImage(disabled);
  return true;
}

void MenuItemSprite::setNormalImage(Node* image) {
  replaceImage(normal_, image);
  // The normal picture alone sets the item's size; the pictures of the other states leave it as it
  // is.
  if (image) setContentSize(image->getContentSize());
}

void MenuItemSprite::setSelectedImage(Node* image) { replaceImage(selectedImage_, image); }

void MenuItemSprite::setDisabledImage(Node* image) { replaceImage(disabled_, image); }

// One picture may serve several states; it stays a child as long as one of them uses it.
void MenuItemSprite::replaceImage(Ptr<Node>& place, Node* image) {
  // Holds the old picture until the end, since the next line may drop the item's last pointer to
  // it.
  const Ptr<Node> old = place;
  place = image;
  // A picture that already serves another state is a child and must not be added again.
  if (image && image->getParent() != this) {
    const Ptr<Node> held(image);
    image->removeFromParent(false);
    image->setAnchor({0, 0});
    addChild(image);
  }
  // Checked after the new picture is in place. If normal and selected share a picture and selected
  // gets another, normal still uses the old one, and it stays a child.
  const bool used = old == normal_ || old == selectedImage_ || old == disabled_;
  if (old && !used) removeChild(old.get());
  showState();
}

// A disabled item never shows its selected picture: without a disabled one it shows the normal
// one, even while selected.
void MenuItemSprite::showState() {
  Node* shown = normal_.get();
  if (!isEnabled() && disabled_) {
    shown = disabled_.get();
  } else if (isEnabled() && isSelected() && selectedImage_) {
    shown = selectedImage_.get();
  }
  for (const Ptr<Node>* image : {&normal_, &selectedImage_, &disabled_}) {
    // Compares pictures, not states, so one that serves two states isn't hidden again on its
    // second turn.
    if (*image) (*image)->setVisible(image->get() == shown);
  }
}

void MenuItemSprite::selected() {
  // The base goes first, because showState asks isSelected() for the new state.
  MenuItem::selected();
  showState();
}

void MenuItemSprite::unselected() {
  MenuItem::unselected();
  showState();
}

void MenuItemSprite::setEnabled(bool enabled) {
  MenuItem::setEnabled(enabled);
  showState();
}

// Reaches the pictures that are set at this moment; replaceImage doesn't pass the colour on to
// later ones.
void MenuItemSprite::setColor(Color3 color) {
  MenuItem::setColor(color);
  for (const Ptr<Node>* image : {&normal_, &selectedImage_, &disabled_}) {
    if (*image) (*image)->setColor(color);
  }
}

void MenuItemSprite::setOpacity(uint8_t opacity) {
  MenuItem::setOpacity(opacity);
  for (const Ptr<Node>* image : {&normal_, &selectedImage_, &disabled_}) {
    if (*image) (*image)->setOpacity(opacity);
  }
}

MenuToggle* MenuToggle::create(std::vector<MenuItem*> states, Callback<Node*> onActivate) {
  MenuToggle* toggle = make<MenuToggle>();
  return toggle->initWithItems(states, std::move(onActivate)) ? toggle : nullptr;
}

MenuToggle::MenuToggle() { Node::setAnchor({0, 0}); }

bool MenuToggle::initWithItems(const std::vector<MenuItem*>& states, Callback<Node*> onActivate) {
  if (states.empty() || std::ranges::count(states, nullptr) > 0) {
    log("menu toggle: an item is missing");
    return false;
  }
  // The toggle must hold all items itself, for those that aren't showing have no parent to keep
  // them.
  states_.assign(states.begin(), states.end());
  setCallback(std::move(onActivate));
  setSelectedIndex(0);
  return true;
}

// Only the item that shows is a child; it fills the toggle whatever its anchor.
void MenuToggle::setSelectedIndex(int index) {
  if (index < 0 || index >= static_cast<int>(states_.size()) || index == index_) return;
  if (MenuItem* old = getSelectedItem()) {
    // Otherwise the item would still look selected when its turn comes again.
    if (old->isSelected()) old->unselected();
    removeChild(old, false);
  }
  index_ = index;
  MenuItem* item = getSelectedItem();
  const Size size = item->getContentSize();
  setContentSize(size);
  // Puts the item's (0, 0) corner on the toggle's: with anchor (0.5, 0.5) and size 80 by 40 the
  // position is (40, 20).
  item->setPosition(item->getAnchor().x * size.width, item->getAnchor().y * size.height);
  item->setEnabled(isEnabled());
  addChild(item);
}

MenuItem* MenuToggle::getSelectedItem() const {
  return index_ < 0 ? nullptr : states_[static_cast<size_t>(index_)].get();
}

void MenuToggle::activate() {
  if (!isEnabled() || states_.empty()) return;
  // Wraps round: of three items, index 2 is followed by 3 % 3 = 0. The check for an empty list
  // above also keeps this from dividing by zero.
  setSelectedIndex((index_ + 1) % static_cast<int>(states_.size()));
  MenuItem::activate();
}

void MenuToggle::selected() {
  MenuItem::selected();
  if (MenuItem* item = getSelectedItem()) item->selected();
}

void MenuToggle::unselected() {
  MenuItem::unselected();
  if (MenuItem* item = getSelectedItem()) item->unselected();
}

void MenuToggle::setEnabled(bool enabled) {
  MenuItem::setEnabled(enabled);
  // Goes to the hidden items too, not just to the one that shows.
  for (const Ptr<MenuItem>& item : states_) item->setEnabled(enabled);
}

}  // namespace engine
