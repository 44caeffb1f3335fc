#pragma once

#include <vector>

#include "engine/scene/Layer.h"
#include "module/common/lists/GridItem.h"

namespace Quen {

// Items in pages of rows and columns, side by side: a tap on one activates it, a swipe turns the page. Any menu item
// will do. It takes touches in its own box and shows no more than 1280 × 720 from its corner, which at first lies in
// the middle of the screen. The items of a page stand close together from its upper left. Changes show with the next
// frame. Nothing in this edition uses it.
class GridsContainer : public engine::Layer {
 public:
  static GridsContainer* create(const std::vector<engine::MenuItem*>& items = {});
  bool init();

  void setRowColumns(int rows, int columns);
  void setSectionInterval(float interval);  // between two pages
  void turnToPage(int page);                // one that isn't there: the first
  void updateDefaultSize();                 // lays the items out at once
  int getPage() const { return page_; }
  int getSectionCount() const;  // the last page; −1 without items

  void addGrid(engine::MenuItem* item);
  void removeGrid(engine::MenuItem* item);
  void removeGrid(int row, int column);  // from 1
  void removeSelected() { removeGrid(getSelected()); }
  void remvoeGridByTag(int tag) { removeGrid(content_->getChild<engine::MenuItem>(tag)); }
  void removeAllGrids();

  // Null where there is none.
  engine::MenuItem* getFirstGrid() const { return getGridByTag(0); }
  engine::MenuItem* getLastGrid() const { return getGridByTag(static_cast<int>(items_.size()) - 1); }
  engine::MenuItem* getPreviousGrid(const engine::MenuItem* item) const { return getGridByTag(indexOfGrid(item) - 1); }
  engine::MenuItem* getNextGrid(const engine::MenuItem* item) const;
  engine::MenuItem* itemForTouch(const engine::Touch& touch) const;
  bool isTouchGridItem(const engine::Touch& touch) const { return itemForTouch(touch) != nullptr; }
  engine::Vec2 getGridPositionByIndex(int index) const;  // of its lower left corner; (0, 0) beyond the end
  engine::MenuItem* getGridByTag(int index) const;
  int indexOfGrid(const engine::MenuItem* item) const;  // −1 for none
  engine::MenuItem* getSelected() const { return pressed_.get(); }

  void onExit() override;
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
  void endTouch(const engine::Touch& touch, bool counts);

  engine::Ptr<engine::Node> content_;  // moves as the pages turn; a child, unless somebody has removed it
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
  void setHightLightIndex(int index) {
    if (index != getHightLightIndex()) setHightLighted(getGridByTag(index));
  }
  int getHightLightIndex() const { return indexOfGrid(highlighted_.get()); }

 protected:
  void arrange() override;
  void letGo(engine::MenuItem* item) override;
  void choose(engine::MenuItem* item) override;

 private:
  engine::Weak<engine::MenuItem> highlighted_;
};

}  // namespace Quen
