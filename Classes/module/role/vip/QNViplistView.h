#pragma once

#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Layer.h"
#include "module/common/lists/QNTableView.h"

// A scrolling list of the VIP levels, of which one is chosen; or, as its second kind, of the products that one can
// recharge with, each with its button.
class QNViplistView : public engine::Layer, public QNTableViewDataSource, public engine::TableEvents {
 public:
  enum Kind { kLevels = 0, kProducts = 1 };
  enum Tags { kRow = 210, kNumber = 211, kGoldIcon = 1000, kTitle = 1001, kPrice = 1002 };  // in a row
  static constexpr int kTable = 10000;
  static constexpr int kFirstBuyButton = 10000;  // plus the row

  static QNViplistView* create(Kind kind, int rows) { return engine::makeInit<QNViplistView>(kind, rows); }
  bool init(Kind kind, int rows);
  void setCellHighlightByIndex(int index);  // and brings it into view

  int countCells(engine::TableView* /*table*/) override { return rows_; }
  engine::Size getCellSize(engine::TableView* /*table*/, int /*index*/) override { return rowSize_; }
  void onCellTouched(engine::TableView* table, engine::TableCell* cell) override;
  void onCellHighlighted(engine::TableView* table, engine::TableCell* cell) override;
  void onCellUnhighlighted(engine::TableView* table, engine::TableCell* cell) override;

 private:
  QNTableViewCell* createCell(engine::TableView* table, int index) override;
  void fillCell(QNTableViewCell* cell, int index) override;
  static void fillLevel(engine::Node* row, int level);
  void fillProduct(engine::Node* row, int index);
  static void purchaseAnItem(engine::Node* button);

  Kind kind_ = kLevels;
  int rows_ = 0;
  engine::Size rowSize_;
  engine::Ptr<engine::SpriteFrame> normal_, selected_;
  engine::TableView* table_ = nullptr;  // a child
};
