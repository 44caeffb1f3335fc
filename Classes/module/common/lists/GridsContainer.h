#pragma once

#include <vector>

#include "engine/scene/Layer.h"
#include "engine/ui/MenuItem.h"

namespace Quen {

// A label, or any other node, as an item that grows while it is pressed.
class GridLabel : public engine::MenuItem {
 public:
  static GridLabel* create(engine::Node* label, engine::Callback<engine::Node*> onTap = {});

  engine::Node* getLabel() const { return label_; }
  void setDisabledColor(engine::Color3 color) { disabledColor_ = color; }
  void selected() override;
  void unselected() override;
  void activate() override;
  void setEnabled(bool enabled) override;
  void setColor(engine::Color3 color) override;
  void setOpacity(uint8_t opacity) override;

 private:
  static constexpr int kZoomAction = 1;
  void zoomTo(float scale);

  engine::Node* label_ = nullptr;  // a child
  float restScale_ = 1;
  engine::Color3 color_;
  engine::Color3 disabledColor_{126, 126, 126};
};

// Items in pages of rows and columns, side by side: a tap on one activates it, a swipe turns the page. Any menu item
// will do. One sees a page as large as the container (1280 × 720 unless set); the items of a page stand close together
// from its upper left. Changes show with the next frame.
class GridsContainer : public engine::Layer {
 public:
  static GridsContainer* create(const std::vector<engine::MenuItem*>& items = {});
  bool init();

  void setRowColumns(int rows, int columns);
  void setSectionInterval(float interval);  // between two pages
  void turnToPage(int page);                // one that isn't there: the first
  int getPage() const { return page_; }
  int getSectionCount() const;  // the last page; −1 without items

  void addGrid(engine::MenuItem* item);
  void removeGrid(engine::MenuItem* item);
  void removeGrid(int row, int column);  // from 1
  void removeAllGrids();
  engine::MenuItem* getGridByTag(int index) const;
  int indexOfGrid(const engine::MenuItem* item) const;  // −1 for none
  engine::MenuItem* getSelected() const { return pressed_.get(); }

  void update(float seconds) override;
  void setContentSize(engine::Size size) override;
  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;
  void onTouchCancelled(const engine::Touch& touch) override;

 protected:
  virtual void arrange();
  virtual void letGo(engine::MenuItem* item) { item->unselected(); }
  virtual void choose(engine::MenuItem* item) { item->activate(); }

 private:
  static constexpr int kNoFinger = -1;
  int countOnPage() const { return rows_ * columns_; }
  engine::MenuItem* itemForTouch(const engine::Touch& touch) const;
  void endTouch(const engine::Touch& touch, bool counts);

  engine::Node* content_ = nullptr;  // moves as the pages turn
  std::vector<engine::Ptr<engine::MenuItem>> items_;
  int rows_ = 1;
  int columns_ = 1;
  float interval_ = 0;
  int page_ = 0;
  bool changed_ = true;
  int finger_ = kNoFinger;
  engine::Weak<engine::MenuItem> pressed_;
  bool dragged_ = false;
  float firstX_ = 0;
  engine::Vec2 last_;
};

// Always has one chosen item, which stays highlighted: at first the first one.
class RadioContainer : public GridsContainer {
 public:
  static RadioContainer* create(const std::vector<engine::MenuItem*>& items = {});
  void setHightLighted(engine::MenuItem* item);  // and calls back
  engine::MenuItem* getHightLighted() const { return highlighted_.get(); }
  int getHightLightIndex() const { return indexOfGrid(highlighted_.get()); }

 protected:
  void arrange() override;
  void letGo(engine::MenuItem* item) override;
  void choose(engine::MenuItem* item) override;

 private:
  engine::Weak<engine::MenuItem> highlighted_;
};

}  // namespace Quen
