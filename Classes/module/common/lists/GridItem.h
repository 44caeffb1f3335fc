#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ui/MenuItem.h"

// The items of a GridsContainer. All have their anchor in the lower left corner.
namespace Quen {

// Shows nothing by itself. It takes touches in its box, or in a rectangle of its own.
class GridItem : public engine::MenuItem {
 public:
  GridItem() { setAnchor({0, 0}); }
  engine::Rect listenerRect() const { return listener_.value_or(getContentBox()); }
  void setListenerRect(engine::Rect rect) { listener_ = rect; }

 private:
  std::optional<engine::Rect> listener_;
};

// A label, or any other node, as an item that grows while it is pressed.
class GridLabel : public GridItem {
 public:
  static GridLabel* itemWithLabel(engine::Node* label, engine::Callback<engine::Node*> onTap = {});

  engine::Node* getLabel() const { return label_.get(); }
  void setLabel(engine::Node* label);       // in place of the one before; the item takes its size
  void setString(const std::string& text);  // of a label that is a text
  engine::Color3 getDisabledColor() const { return disabledColor_; }
  void setDisabledColor(engine::Color3 color) { disabledColor_ = color; }

  void selected() override;
  void unselected() override;
  void activate() override;
  void setEnabled(bool enabled) override;
  void setColor(engine::Color3 color) override;
  engine::Color3 getColor() const override { return color_; }
  void setOpacity(uint8_t opacity) override { label_->setOpacity(opacity); }
  uint8_t getOpacity() const override { return label_->getOpacity(); }

 private:
  static constexpr int kZoomAcitonTag = 1;
  void zoomTo(float scale);

  engine::Ptr<engine::Node> label_;  // a child, unless somebody has removed it
  float restScale_ = 1;
  engine::Color3 color_;
  engine::Color3 disabledColor_{126, 126, 126};
};

// A picture for each state; only the normal one is needed.
class GridSprite : public engine::MenuItemSprite {
 public:
  static GridSprite* gridWithSprite(engine::Node* normal, engine::Node* selected, engine::Node* disabled,
                                    engine::Callback<engine::Node*> onTap = {});
  static GridSprite* gridWithFile(const std::string& normal, const std::string& selected, const std::string& disabled,
                                  engine::Callback<engine::Node*> onTap = {});
};

// Shows the next of its items at each tap, then calls back.
class GridToggle : public GridItem {
 public:
  static GridToggle* create(const std::vector<engine::MenuItem*>& items, engine::Callback<engine::Node*> onTap = {});

  void addSubItem(engine::MenuItem* item);
  void setSubItems(const std::vector<engine::MenuItem*>& items);  // in place of those before; the first one shows
  const std::vector<engine::Ptr<engine::MenuItem>>& getSubItems() const { return items_; }
  engine::MenuItem* selectedItem() const { return items_.empty() ? nullptr : items_[index_].get(); }
  size_t getSelectedIndex() const { return index_; }
  size_t getNextIndext() const { return items_.empty() ? 0 : (index_ + 1) % items_.size(); }
  void setSelectedIndex(size_t index);  // one that isn't there changes nothing

  void selected() override;
  void unselected() override;
  void activate() override;
  void setEnabled(bool enabled) override;
  void setColor(engine::Color3 color) override;  // of all its items, like the opacity
  void setOpacity(uint8_t opacity) override;

 private:
  std::vector<engine::Ptr<engine::MenuItem>> items_;
  size_t index_ = 0;
};

}  // namespace Quen
