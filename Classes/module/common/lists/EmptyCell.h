#pragma once

#include "engine/ui/TableView.h"

// For a `makeCell` that builds its row anew each time: a used cell of the table without its children, or a new one.
// All cells of one table must be of the same class.
template <class Cell = engine::TableCell>
Cell* takeEmptyCell(engine::TableView* table) {
  auto* cell = static_cast<Cell*>(table->takeReusableCell());
  if (!cell) return engine::make<Cell>();
  cell->removeAllChildren();
  return cell;
}
