#pragma once

#include <cstdint>
#include <vector>

#include "module/common/lists/QNTableView.h"

class QNMissionDetailView;

// The list of the task panel. It keeps the ids of its rows; a task that has gone meanwhile leaves an empty row.
class QNMissionListView : public engine::Layer, public QNTableViewDataSource, public QNTableViewDelegate {
 public:
  static constexpr size_t kMostRows = 20;

  static QNMissionListView* create(QNMissionDetailView* details) {
    return engine::makeInit<QNMissionListView>(details);
  }
  bool init(QNMissionDetailView* details);
  void updateListView(bool acceptableShown, int typeFilter);
  void updateMissionDetailView(int index);

 private:
  int countCells(engine::TableView* /*table*/) override { return static_cast<int>(taskIds_.size()); }
  engine::Size getCellSize(engine::TableView* /*table*/, int /*index*/) override { return rowSize_; }
  QNTableViewCell* createCell(engine::TableView* table, int index) override;
  void fillCell(QNTableViewCell* cell, int index) override;
  void onCellChosen(engine::TableView* /*table*/, int index) override { updateMissionDetailView(index); }

  std::vector<uint32_t> taskIds_;
  engine::Size rowSize_{330, 56};
  engine::TableView* table_ = nullptr;  // a child
  engine::Weak<QNMissionDetailView> details_;
};
