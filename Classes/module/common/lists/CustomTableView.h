#pragma once

#include <vector>

#include "engine/scene/Scene.h"
#include "engine/ui/TableView.h"

// A list that keeps its touches to itself, at a priority of its own. Nothing in this edition uses it.
class CustomTableView : public engine::TableView {
 public:
  template <class Source>
  static CustomTableView* create(Source* source, engine::Size view) {
    auto* table = engine::make<CustomTableView>();
    table->setViewSize(view);
    table->setTouchSwallows(true);
    table->setSource(source);
    return table;
  }
  void setPriority(int priority) { setTouchPriority(priority); }
  int getPriority() const { return getTouchPriority(); }
};

class CustomTableViewCell : public engine::TableCell {};

// The rows of a list that are all there beforehand: nodes of one size.
class TVDataSource : public engine::Ref, public engine::TableSource {
 public:
  void setCellSize(engine::Size size) { size_ = size; }
  engine::Size getCellSize() const { return size_; }
  void setcellCount(int count) { count_ = count; }
  int getcellCount() const { return count_; }
  void setNodeForCell(const std::vector<engine::Node*>& nodes) { nodes_.assign(nodes.begin(), nodes.end()); }

  int countCells(engine::TableView*) override { return count_; }
  engine::Size getCellSize(engine::TableView*, int) override { return size_; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

 private:
  engine::Size size_;
  int count_ = 0;
  std::vector<engine::Ptr<engine::Node>> nodes_;
};

// A layer that hears what a list tells; for deriving from.
class CustonTableViewDelegate : public engine::Layer, public engine::TableEvents {
 public:
  static CustonTableViewDelegate* create() { return engine::makeInit<CustonTableViewDelegate>(); }
  static engine::Scene* scene();
};
