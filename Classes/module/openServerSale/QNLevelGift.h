#pragma once

#include <vector>

#include "engine/ui/TableView.h"
#include "module/common/panel/QNPanel.h"
#include "module/openServerSale/LevelGiftTableCell.h"

// The window of the level gifts: a row for each, those that can be taken now first, and the time that is left for the
// limited ones. Every gift that isn't taken has its button; the server decides.
class QNLevelGift : public QNPanel, public engine::TableSource {
 public:
  enum Tags { kTable = 1, kCountDown = 1500, kClose = 12001 };

  static QNLevelGift* create() { return engine::makeInit<QNLevelGift>(); }
  bool init();
  void updateView();
  void onEnter() override;
  void onExit() override;

 private:
  void prepareContent();
  void showTimeLeft();
  int countCells(engine::TableView* /*table*/) override { return static_cast<int>(rows_.size()); }
  engine::Size getCellSize(engine::TableView* table, int index) override;
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

  std::vector<LevelGiftTableCell> rows_;
};
