#pragma once

#include <cstdint>

#include "module/common/lists/QNTableView.h"
#include "module/common/panel/QNPanel.h"

// The list of mails, the newest on top. A tap on one opens it beside the list.
class QNMailSystem : public QNPanel, public engine::TableSource, public QNTableViewDelegate {
 public:
  enum Tags { kList = 300, kPlate = 301, kIcon = 303, kTitle = 304, kDate = 305, kView = 306, kClose = 12001 };

  static QNMailSystem* create() { return engine::makeInit<QNMailSystem>(); }
  bool init();

  void updateMail();
  void setMailOpenByMailIndex(int index) { list_->updateCell(index); }
  void openMailContent(uint64_t id);

  bool onTouchBegan(const engine::Touch& touch) override { return isTouched(touch); }

 private:
  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView*, int) override { return {533, 104}; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;
  void onCellChosen(engine::TableView* table, int index) override;

  engine::TableView* list_ = nullptr;  // a child
};
