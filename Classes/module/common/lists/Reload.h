#pragma once

#include <algorithm>

#include "engine/ui/TableView.h"

// Reloads a vertical list and keeps how far it is scrolled from its top, so that a new row up there is seen.
// `TableView::reload` keeps the distance from the bottom.
inline void reloadFromTop(engine::TableView& list) {
  const float scrolled = std::max(list.getOffset().y - list.getMinOffset().y, 0.0f);
  list.reload();
  list.setOffset({0, std::min(list.getMinOffset().y + scrolled, list.getMaxOffset().y)});
}

// The same for a list that grows at its end: who stands there sees what has come.
inline void reloadAndFollow(engine::TableView& list) {
  const bool isAtEnd = !list.getCells().empty() && list.getOffset().y >= list.getMaxOffset().y;
  reloadFromTop(list);
  if (isAtEnd) list.setOffset(list.getMaxOffset());
}
