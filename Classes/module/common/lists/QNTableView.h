#pragma once

#include <string>

#include "engine/ui/TableView.h"

// A row with two backgrounds: the second one shows while the row is the chosen one.
class QNTableViewCell : public engine::TableCell {
 public:
  static constexpr int kNormalTag = 5555;
  static constexpr int kSelectedTag = 5556;
  static constexpr int kBackgroundZ = 10;  // what the row shows lies above

  // Without backgrounds of its own the row gets the usual ones, as large as it is. Null when a picture is missing.
  static QNTableViewCell* create(engine::Size size, engine::Node* normal = nullptr, engine::Node* selected = nullptr);
  bool init(engine::Size size, engine::Node* normal = nullptr, engine::Node* selected = nullptr);

  // A background for `init`, stretched to that size. Null when the picture is missing.
  static engine::Node* createPlate(const std::string& file, engine::Size size);

  void setCellHighLight(bool on);
  void setHighlighted(bool on) override;
  void setBgAnchorPointAndPostion(engine::Vec2 anchor, engine::Vec2 position);

 private:
  bool addBackground(engine::Node* given, const char* usual, engine::Size size, int tag);
};

// The rows of a list. New and used rows are filled by the same function, so that nothing of another row is left in one:
//
//   class QNTitles : public QNPanel, public QNTableViewDataSource, public QNTableViewDelegate {
//     int countCells(TableView*) override { return titles.size(); }
//     Size getCellSize(TableView*, int) override { return {240, 80}; }
//     void fillCell(QNTableViewCell* cell, int index) override;
//     void onCellChosen(TableView*, int index) override;
//
//   TableView* list = TableView::create(this, Size{240, 400});
//   list->setEvents(this);
class QNTableViewDataSource : public engine::TableSource {
 public:
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

 protected:
  // An empty row; by default one with the usual backgrounds.
  virtual QNTableViewCell* createCell(engine::TableView* table, int index);
  virtual void fillCell(QNTableViewCell* cell, int index) = 0;
};

// Marks the row that was tapped. The table keeps the mark: TableView::getHighlighted, −1 before the first tap.
class QNTableViewDelegate : public engine::TableEvents {
 public:
  void onCellTouched(engine::TableView* table, engine::TableCell* cell) override;

 protected:
  virtual void onCellChosen(engine::TableView* /*table*/, int /*index*/) {}
};
