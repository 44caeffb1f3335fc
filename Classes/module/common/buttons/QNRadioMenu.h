#pragma once

#include "module/common/buttons/QNMenu.h"

namespace Quen {

enum eAlignDirection { kAlignRow = 0, kAlignColumn = 1 };  // left to right, top down

// A row of tabs: one item is highlighted at a time, and highlighting it runs its callback; so does creating the menu,
// for its first item.
class QNRadioMenu : public QNMenu {
 public:
  static QNRadioMenu* create() { return createWithArray({}); }
  static QNRadioMenu* createWithArray(const std::vector<engine::MenuItem*>& items);
  bool initWithArray(const std::vector<engine::MenuItem*>& items, int index);

  void setHilightedIndex(int index);  // −1 and others that don't exist change nothing
  int getHilightedIndex() const;      // −1 for none
  void setHightLighted(engine::MenuItem* item);
  engine::MenuItem* getHightLighted() const { return highlighted_.get(); }
  void setAlignDirection(eAlignDirection direction) { direction_ = direction; }
  eAlignDirection getAlignDirection() const { return direction_; }
  void setInterval(int points) { interval_ = points; }
  int getInterval() const { return interval_; }
  void orderMenuItemByDefault(engine::Vec2 start);  // places the items, in steps of the first one's size

  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& /*touch*/) override {}
  void onTouchEnded(const engine::Touch& touch) override;  // wherever the finger is by then

 protected:
  void letGo() override;

 private:
  int interval_ = 0;
  eAlignDirection direction_ = kAlignRow;
  engine::Weak<engine::MenuItem> highlighted_;
};

}  // namespace Quen
