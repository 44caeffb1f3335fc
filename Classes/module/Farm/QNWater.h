#pragma once

#include "module/common/lists/QNTableView.h"
#include "module/common/panel/QNPanel.h"

class QNPbDictListController;

// The seed list on the farm: a row for each kind of fruit, with a button that plants it. The server finds the slot.
class QNWater : public QNPanel, public QNTableViewDataSource, public QNTableViewDelegate {
 public:
  enum Tags { kTable = 1001, kClose = 12001 };  // a row's button has the close button's tag plus its kind

  QNWater();
  ~QNWater() override;
  static QNWater* create() { return engine::makeInit<QNWater>(); }
  bool init();

 private:
  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView* table, int index) override;
  QNTableViewCell* createCell(engine::TableView* table, int index) override;
  void fillCell(QNTableViewCell* cell, int index) override;
  void plant(uint32_t kind);

  engine::Ptr<QNPbDictListController> fruitKinds_;
};
