#pragma once

#include <cstdint>
#include <vector>

#include "engine/ui/TableView.h"

// A small window in which the player picks one of some items, each with what it is worth to a pet. A tap on a row tells
// its index and closes; so does one beside the window, without telling. Nothing in this edition uses it.
class QNCommonList : public engine::Layer, public engine::TableSource, public engine::TableEvents {
 public:
  static constexpr int kBackgroundTag = 10;
  static constexpr int kPriority = -127;

  // `items` are ids of props; rows beyond them stay empty. Null without items or without anybody to tell.
  static QNCommonList* create(const std::vector<uint32_t>& items, int cellCount, engine::Callback<int> onChosen);
  bool init(const std::vector<uint32_t>& items, int cellCount, engine::Callback<int> onChosen);

  bool onTouchBegan(const engine::Touch& touch) override;
  int countCells(engine::TableView*) override { return cellCount_; }
  engine::Size getCellSize(engine::TableView*, int) override { return {283, 106}; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;
  void onCellTouched(engine::TableView* table, engine::TableCell* cell) override;

 private:
  void close() { removeFromParent(); }
  static void fillRow(engine::Node* row, uint32_t item);

  std::vector<uint32_t> items_;
  int cellCount_ = 0;
  engine::Callback<int> onChosen_;
};
