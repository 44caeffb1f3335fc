#pragma once

#include "engine/draw/Sprite.h"

namespace engine {

// Something a menu can activate. It knows nothing of touches: the menu tells it when it is selected,
// unselected and activated.
class MenuItem : public Node {
 public:
  static MenuItem* create(Callback<Node*> onActivate = {});
  MenuItem();

  void setCallback(Callback<Node*> onActivate) { onActivate_ = std::move(onActivate); }
  const Callback<Node*>& getCallback() const { return onActivate_; }
  virtual void activate();  // calls back with itself when enabled
  virtual void selected() { selected_ = true; }
  virtual void unselected() { selected_ = false; }
  bool isSelected() const { return selected_; }
  virtual void setEnabled(bool enabled) { enabled_ = enabled; }
  virtual bool isEnabled() const { return enabled_; }

 private:
  Callback<Node*> onActivate_;
  bool enabled_ = true;
  bool selected_ = false;
};

// A menu item with a picture for each state; a missing one is stood in for by the normal one.
// Its size is that of the normal picture; colour and opacity go to all three.
class MenuItemSprite : public MenuItem {
 public:
  static MenuItemSprite* create(Node* normal, Node* selected = nullptr, Node* disabled = nullptr,
                                Callback<Node*> onActivate = {});
  bool initWithSprites(Node* normal, Node* selected, Node* disabled, Callback<Node*> onActivate);

  virtual void setNormalImage(Node* image);
  virtual void setSelectedImage(Node* image);
  virtual void setDisabledImage(Node* image);
  Node* getNormalImage() const { return normal_.get(); }
  Node* getSelectedImage() const { return selectedImage_.get(); }
  Node* getDisabledImage() const { return disabled_.get(); }

  void selected() override;
  void unselected() override;
  void setEnabled(bool enabled) override;
  void setColor(Color3 color) override;
  void setOpacity(uint8_t opacity) override;

 private:
  void replaceImage(Ptr<Node>& place, Node* image);
  void showState();
  Ptr<Node> normal_, selectedImage_, disabled_;
};

// Two or more items in one place; each activation shows the next and then calls back. Anchor (0, 0).
class MenuToggle : public MenuItem {
 public:
  static MenuToggle* create(std::vector<MenuItem*> states, Callback<Node*> onActivate = {});
  MenuToggle();
  bool initWithItems(const std::vector<MenuItem*>& states, Callback<Node*> onActivate);

  void setSelectedIndex(int index);
  int getSelectedIndex() const { return index_; }
  MenuItem* getSelectedItem() const;
  void activate() override;
  void selected() override;
  void unselected() override;
  void setEnabled(bool enabled) override;

 private:
  std::vector<Ptr<MenuItem>> states_;
  int index_ = -1;
};

}  // namespace engine
