/*
 * Builds the menu items that a grid can hold: a label that grows under the finger, a picture per
 * state, and a toggle that steps through items of its own. Each reacts to the same calls,
 * selected(), unselected() and activate(), and hands the rest to its base class. The toggle keeps
 * its items in a list, but has just the shown one as a child, under tag 0.
 */
#include "module/common/lists/GridItem.h"

#include <utility>

#include "engine/draw/Label.h"
#include "engine/scene/Actions.h"

using namespace engine;

namespace Quen {

// --- labels

GridLabel* GridLabel::itemWithLabel(Node* label, Callback<Node*> onTap) {
  // The other methods use label_ without asking whether it is there, so an item without a label is
  // not made.
  if (!label) return nullptr;
  auto* item = make<GridLabel>();
  item->setCallback(std::move(onTap));
  item->setLabel(label);
  return item;
}

void GridLabel::setLabel(Node* label) {
  if (!label || label == label_) return;
  removeChild(label_.get());
  label_ = label;
  // The label's own colour is kept, because the disabled state paints over it and setEnabled(true)
  // must bring it back.
  color_ = label->getColor();
  label->setAnchor({0, 0});
  label->setPosition(0, 0);
  addChild(label);
  setContentSize(label->getContentSize());
}

void GridLabel::setString(const std::string& text) {
  if (auto* label = dynamic_cast<Label*>(label_.get())) label->setText(text);
  // A new text may be wider or narrower, and the touch box follows the item's size.
  setContentSize(label_->getContentSize());
}

void GridLabel::zoomTo(float scale) {
  // The tag keeps it to one zoom at a time, and tells selected() whether one is still running.
  stopActionByTag(kZoomAcitonTag);
  runAction(actions::scaleTo(0.1f, scale), kZoomAcitonTag);
}

void GridLabel::selected() {
  if (isSelected()) return;
  MenuItem::selected();
  // During a zoom the scale is an in-between value. Pressed again at 1.1 on the way back to 1, the
  // item would otherwise take 1.1 for its rest and grow to 1.32.
  if (!getActionByTag(kZoomAcitonTag)) restScale_ = getScale();
  zoomTo(restScale_ * 1.2f);
}

void GridLabel::unselected() {
  // Asked before the base class hears of the release, so an item that was not pressed starts no
  // zoom.
  if (isSelected()) zoomTo(restScale_);
  MenuItem::unselected();
}

void GridLabel::activate() {
  if (!isEnabled()) return;
  stopActionByTag(kZoomAcitonTag);
  setScale(restScale_);
  MenuItem::activate();
}

void GridLabel::setEnabled(bool enabled) {
  MenuItem::setEnabled(enabled);
  label_->setColor(enabled ? color_ : disabledColor_);
}

void GridLabel::setColor(Color3 color) {
  color_ = color;
  // While disabled, the colour is just remembered; setEnabled(true) shows it.
  if (isEnabled()) label_->setColor(color);
}

// --- pictures

GridSprite* GridSprite::gridWithSprite(Node* normal, Node* selected, Node* disabled, Callback<Node*> onTap) {
  auto* item = make<GridSprite>();
  item->setAnchor({0, 0});
  return item->initWithSprites(normal, selected, disabled, std::move(onTap)) ? item : nullptr;
}

GridSprite* GridSprite::gridWithFile(const std::string& normal, const std::string& selected,
                                     const std::string& disabled, Callback<Node*> onTap) {
  // An empty name means no picture for that state.
  const auto load = [](const std::string& file) { return file.empty() ? nullptr : Sprite::create(file); };
  return gridWithSprite(load(normal), load(selected), load(disabled), std::move(onTap));
}

// --- toggles

GridToggle* GridToggle::create(const std::vector<MenuItem*>& items, Callback<Node*> onTap) {
  auto* toggle = make<GridToggle>();
  toggle->setCallback(std::move(onTap));
  toggle->setSubItems(items);
  return toggle;
}

void GridToggle::setSubItems(const std::vector<MenuItem*>& items) {
  const auto before = std::exchange(items_, {});  // some may be among the new ones
  removeChildByTag(0, false);
  index_ = 0;
  for (MenuItem* item : items) addSubItem(item);
}

void GridToggle::addSubItem(MenuItem* item) {
  if (!item) return;
  items_.emplace_back(item);
  // The first item shows at once; later ones wait for their turn.
  if (items_.size() == 1) setSelectedIndex(0);
}

void GridToggle::setSelectedIndex(size_t index) {
  if (index >= items_.size()) return;
  removeChildByTag(0, false);
  index_ = index;
  MenuItem* item = selectedItem();
  const Size size = item->getContentSize();
  // The toggle takes the size of the shown item, which then sits in its middle: one of 80 × 40 at
  // (40, 20).
  setContentSize(size);
  item->setAnchor({0.5f, 0.5f});
  item->setPosition(size.width / 2, size.height / 2);
  addChild(item, 0, 0);
}

void GridToggle::selected() {
  GridItem::selected();
  if (MenuItem* item = selectedItem()) item->selected();
}

void GridToggle::unselected() {
  GridItem::unselected();
  if (MenuItem* item = selectedItem()) item->unselected();
}

void GridToggle::activate() {
  // Turned before the callback, which therefore finds the new index. Of three items, index 2 is
  // followed by (2 + 1) % 3 = 0.
  if (isEnabled()) setSelectedIndex(getNextIndext());
  GridItem::activate();
}

void GridToggle::setEnabled(bool enabled) {
  GridItem::setEnabled(enabled);
  // The hidden ones too, so that a later turn shows an item in the right state.
  for (const Ptr<MenuItem>& item : items_) item->setEnabled(enabled);
}

void GridToggle::setColor(Color3 color) {
  GridItem::setColor(color);
  for (const Ptr<MenuItem>& item : items_) item->setColor(color);
}

void GridToggle::setOpacity(uint8_t opacity) {
  GridItem::setOpacity(opacity);
  for (const Ptr<MenuItem>& item : items_) item->setOpacity(opacity);
}

}  // namespace Quen
