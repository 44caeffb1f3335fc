#pragma once

#include <map>
#include <vector>

#include "engine/scene/Layer.h"

namespace engine {

class TableView;

// One row (or column) of a table, used again for another index when it scrolls out of view.
class TableCell : public Node {
 public:
  static TableCell* create();
  int getIndex() const { return index_; }
  virtual void reset() {}  // before it waits to be used again
  // Told whenever it comes on stage and when the table's mark (TableView::highlight) changes.
  virtual void setHighlighted(bool on) { highlighted_ = on; }
  bool isHighlighted() const { return highlighted_; }

 private:
  friend class TableView;
  int index_ = -1;
  bool highlighted_ = false;
};

// What a table shows. Indexes are 0 … count − 1.
class TableSource {
 public:
  virtual ~TableSource() = default;
  virtual int countCells(TableView* table) = 0;
  virtual Size getCellSize(TableView* table, int index) = 0;
  virtual TableCell* makeCell(TableView* table, int index) = 0;  // asks table->takeReusableCell() first
};

// What a table tells.
class TableEvents {
 public:
  virtual ~TableEvents() = default;
  virtual void onCellTouched(TableView*, TableCell*) {}      // released without having dragged
  virtual void onCellHighlighted(TableView*, TableCell*) {}  // finger down on it
  virtual void onCellUnhighlighted(TableView*, TableCell*) {}
  virtual void onScrolled(TableView*) {}
};

// A scrolling list whose cells on stage are exactly the visible ones. It opens at the top (or left) edge of its
// content; content shorter than the view hangs from the top. Vertical offset 0 = bottom edges aligned; horizontal
// offset 0 = left edges aligned, negative shows later cells. It claims touches inside its view without swallowing them.
// A finger that scrolls taps nothing in the cells, nor does one that stops a running list.
class TableView : public Layer {
 public:
  enum class Direction { Vertical, Horizontal };
  enum class Order { BottomUp, TopDown };  // where index 0 stands in a vertical table

  // Source and events are watched, not owned; they are usually the panel that holds the table.
  template <class S>
  static TableView* create(S* source, Size view, Direction direction = Direction::Vertical) {
    TableView* table = create(view, direction);
    table->setSource(source);
    return table;
  }
  static TableView* create(Size view, Direction direction = Direction::Vertical);
  TableView();

  template <class S>
  void setSource(S* source) {
    source_ = source;
    sourceLife_ = Weak<const Ref>(static_cast<const Ref*>(source));
    reload();
  }
  template <class E>
  void setEvents(E* events) {
    events_ = events;
    eventsLife_ = Weak<const Ref>(static_cast<const Ref*>(events));
  }

  void setOrder(Order order);
  Direction getDirection() const { return direction_; }
  void setViewSize(Size view);
  Size getViewSize() const { return getContentSize(); }

  // Asks for everything anew. What is seen keeps its distance from that edge of a vertical table, as far as the new
  // content allows, and a list that glides goes on.
  enum class Kept { Bottom, Top };
  void reload(Kept kept = Kept::Bottom);
  void updateCell(int index);                // asks for that cell anew, when it is on stage
  TableCell* getCell(int index) const;       // null when off stage
  TableCell* takeReusableCell();             // null when none waits
  std::vector<TableCell*> getCells() const;  // on stage, by index
  void highlight(int index);                 // none: −1. Marks stay with the index, not the cell
  int getHighlighted() const { return highlighted_; }

  // The offset of the content's lower left corner from the view's. It may overshoot.
  void setOffset(Vec2 offset, bool animated = false);
  Vec2 getOffset() const;
  Vec2 getMinOffset() const;
  Vec2 getMaxOffset() const;
  void scrollToIndex(int index);  // the least movement that shows it whole
  Size getScrollSize() const;     // of the content
  Node* getContainer() const { return container_; }
  void setBounces(bool on) { bounces_ = on; }
  bool isDragging() const { return dragging_; }

  void onEnter() override;
  void onExit() override;
  void cleanup() override;
  bool offersTouch(const Node& child, const Touch& touch) const override;
  bool takesOver(const Touch& touch) const override;
  bool onTouchBegan(const Touch& touch) override;
  void onTouchMoved(const Touch& touch) override;
  void onTouchEnded(const Touch& touch) override;
  void onTouchCancelled(const Touch& touch) override;
  void update(float seconds) override;

 private:
  // How the content moves by itself: gliding on after a flick, or drawn to a place by a spring.
  enum class Motion { None, Glide, Spring };

  bool isVertical() const { return direction_ == Direction::Vertical; }
  float viewLength() const;
  float minOffset() const;
  float maxOffset() const;
  float clampedOffset(float offset) const;
  float pull(float past) const;
  float unpull(float shown) const;

  void measure();
  Rect slotOf(int index) const;
  void moveTo(float offset);
  void showVisible();
  void showCell(int index);
  void storeCell(const Ptr<TableCell>& cell);
  void storeAll();
  bool isRunning() const;
  int indexAt(const Touch& touch) const;
  void press(int index);
  void unmark();
  void endTouch();
  void settle();

  TableSource* source_ = nullptr;
  TableEvents* events_ = nullptr;
  Weak<const Ref> sourceLife_, eventsLife_;
  Node* container_ = nullptr;  // a child: holds the cells and nothing else
  Direction direction_ = Direction::Vertical;
  Order order_ = Order::BottomUp;
  bool bounces_ = true;

  std::vector<float> ends_;  // where each cell ends, counted from index 0
  std::map<int, Ptr<TableCell>> cells_;
  std::vector<Ptr<TableCell>> waiting_;
  float offset_ = 0;
  // Count reloads and walks over the visible cells, so that each notices another from inside a callback.
  int layout_ = 0;
  int walk_ = 0;
  int highlighted_ = -1;

  int finger_ = -1;
  bool caught_ = false;  // it has stopped the running list
  int pressed_ = -1;     // the cell on which the finger came down
  bool marked_ = false;  // and whether it was told so
  bool dragging_ = false;
  float dragged_ = 0;     // the offset that the finger asks for, before the pull at the ends
  float unmeasured_ = 0;  // dragged since the last frame
  Motion motion_ = Motion::None;
  float speed_ = 0;   // points a second
  float target_ = 0;  // of the spring
};

}  // namespace engine
