#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "module/Items/grid/QNItemTouchLayer.h"
#include "module/Items/inventory/PickedItem.h"
#include "module/common/lists/QNTableView.h"
#include "module/common/panel/UnderFinger.h"

class QNCellItem;
struct GuidePointer;

// One row of the bag: four items. Their tags are their places in it.
class QNBagGridItemsCell : public QNTableViewCell {
 public:
  static constexpr int kColumns = 4;
  static constexpr engine::Size kSize{490, 130};
  static constexpr int kCountTag = 50;   // on an item
  static constexpr int kCoverTag = 500;  // all of it is chosen for smelting

  static QNBagGridItemsCell* create() { return engine::makeInit<QNBagGridItemsCell>(); }
  bool init();
  void show(int row, uint32_t mask);
  const PickedItem& getItem(int place) const { return items_.at(static_cast<size_t>(place)); }

 private:
  static void markChosen(QNCellItem* cell, uint32_t left);

  std::array<PickedItem, kColumns> items_;  // by their cells of the bag
};

// The bag's scrolling list, and what a tap or a double tap on an item does; that depends on the panel beside the bag.
// A position counts the listed items from the newest.
class QNBagGridItemsCtr : public QNItemTouchLayer, public QNTableViewDataSource {
 public:
  static constexpr int kTableTag = 10000;

  static QNBagGridItemsCtr* create() { return engine::makeInit<QNBagGridItemsCtr>(); }
  bool init();
  void updateAllCell(uint32_t mask);        // under the same mask it keeps its place
  QNCellItem* getItem(int position) const;  // null while its row is out of view

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView*, int) override { return QNBagGridItemsCell::kSize; }
  void update(float seconds) override;
  void onTouchMoved(const engine::Touch& touch) override;

 private:
  QNTableViewCell* createCell(engine::TableView*, int) override { return QNBagGridItemsCell::create(); }
  void fillCell(QNTableViewCell* cell, int index) override;

  // An item in view, and where it lies on this layer.
  struct Place {
    engine::Rect box;
    PickedItem item;
  };
  std::vector<Place> getPlaces() const;

  int getCellAt(engine::Vec2 windowPoint) const override;
  void onPressed(int position, engine::Vec2 point) override;
  void onTap(int position, engine::Vec2 point) override;
  bool isPicking() const override;
  void chooseForSmelting();
  void guideToSecondPiece();
  void DoubleClickItem(int position) override;
  void offerGemToBoard();
  void use();

  void showGuides();
  void pointUnder(uint32_t mask, const GuidePointer& pointer, int position);
  void keepPointing(const GuidePointer& pointer, int position);
  engine::Node* aimAt(int position);
  int findPosition(int32_t bagCell) const;
  int findLeftToSmelt() const;
  int findGemForBoard() const;

  engine::TableView* table_ = nullptr;  // children
  engine::Node* handHolder_ = nullptr;
  int aim_ = kNoCell;  // the position at which the guide points
  uint32_t mask_ = 0;
  int guide_ = 0;       // the step whose pointer stays through redraws
  PickedItem touched_;  // by its cell of the bag: the list may move on before the tap counts
  UnderFinger list_;
  std::vector<Place> before_;  // what the player saw until the list last changed
  engine::Vec2 movedAt_;       // the table's offset right after
};
