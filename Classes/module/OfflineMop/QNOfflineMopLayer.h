#pragma once

#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/common/lists/QNTableView.h"
#include "module/common/panel/QNPanel.h"

class QNCountDownLabel;

// The window of a run of offline sweeps: how far it is, how long it still takes, and a row for each sweep.
class QNOfflineMopLayer : public QNPanel, public QNTableViewDataSource {
 public:
  enum Buttons { kClose = 12001, kAgain = 12002, kEnd = 12003 };
  static constexpr int kProgress = 20100;
  static constexpr int kFinished = 20786;

  static QNOfflineMopLayer* create() { return engine::makeInit<QNOfflineMopLayer>(); }
  bool init();
  void updateMopLayer(bool isBagFull);
  void showStopped();

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView* table, int index) override;

 private:
  QNTableViewCell* createCell(engine::TableView* table, int index) override;
  void fillCell(QNTableViewCell* cell, int index) override;
  void show();
  void timeIsOver();
  void leave();
  void again();
  void end();

  engine::TableView* table_ = nullptr;  // on the layout, like the countdown
  QNCountDownLabel* countDown_ = nullptr;
};

// One sweep: its number, experience, copper and up to five drops.
class QNOfflineMopCell : public QNTableViewCell {
 public:
  static QNOfflineMopCell* create() { return engine::makeInit<QNOfflineMopCell>(); }
  bool init();
  void updateOfflineMopCell(const QNMopOneRecord& record);

 private:
  QNUIEdit* layout_ = nullptr;  // a child
};
