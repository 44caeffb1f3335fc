#pragma once

#include <vector>

#include "module/common/lists/QNTableView.h"
#include "module/common/panel/QNPanel.h"
#include "module/gameHelper/QNHelperMgr.h"

// The daily helper: today's activities, each with a button that leads to it, and three boxes along a bar of the points
// that they have earned. It shows the day as it was when it opened.
class QNGameHelper : public QNPanel, public QNTableViewDataSource, public QNTableViewDelegate {
 public:
  enum Tags {
    kBar = 101,
    kDialog = 108,
    kOpening = 114,
    kTakenMark,
    kTable = 300,
    kGo = 504,
    kClose = 12001,
    kFirstBox
  };
  enum BoxState { kReady = 1, kTaken, kLocked };

  static QNGameHelper* create() { return engine::makeInit<QNGameHelper>(); }
  bool init();
  void changeBoxStatus(uint32_t boxId, BoxState state);  // boxes 1 to 3

 private:
  void listActivities();
  BoxState getBoxState(uint32_t index) const;
  void showBoxes();
  void addBar();
  void playOpening(uint32_t boxId);
  void tapBox(int tag);
  void showBoxAward(uint32_t boxId, int mode);
  void go(uint32_t type);

  int countCells(engine::TableView* /*table*/) override { return static_cast<int>(activities_.size()); }
  engine::Size getCellSize(engine::TableView* /*table*/, int /*index*/) override { return {739, 95}; }
  QNTableViewCell* createCell(engine::TableView* table, int index) override;
  void fillCell(QNTableViewCell* cell, int index) override;

  std::vector<QNHelperMgr::Activity> activities_;  // those that are still to do first
  std::vector<QNHelperMgr::Box> boxes_;
  uint32_t activeTotal_ = 0;
};
