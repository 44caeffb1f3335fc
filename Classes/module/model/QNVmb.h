#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

// The ground of a scene as a grid with one bit a cell: in a walk map the set ones are blocked, in a cover map they lie
// behind roofs or trees. Outside the grid every cell counts as set. Points are those of the tile map, y going up;
// row 0 is the top row.
//
// The file: "VMB", a byte that means nothing, then width and height of the map and of a cell as 16-bit numbers, low
// byte first, then the bits, the first cell in the lowest bit.
class QNVmb : public engine::Ref {
 public:
  static engine::Ptr<QNVmb> create(const std::string& path);  // null, with a log line, when missing or damaged

  bool isBlocked(engine::Vec2 point) const;
  bool isCovered(engine::Vec2 point) const { return isBlocked(point); }
  bool isWalledIn(engine::Vec2 point) const;  // off the map or deep in a house: no step leads away
  bool isBlockedByRowColumn(int column, int row) const;

  void getCellRowColumn(engine::Vec2 point, int& column, int& row) const;
  engine::Vec2 getPosByCoulonRow(int column, int row) const;  // its middle
  engine::Rect getRectByCoulonRow(int column, int row) const;

  // The points to walk through, the last one being the end; none when there is no way.
  std::vector<engine::Vec2> getPathPoints(engine::Vec2 start, engine::Vec2 end) const;

 private:
  struct Cell {
    int column = 0, row = 0;
    friend bool operator==(Cell a, Cell b) = default;
  };

  bool initWithFile(const std::string& path);
  void countBlocked();
  size_t cornerAt(int column, int row) const { return static_cast<size_t>(column + row * (columns_ + 1)); }
  Cell cellAt(engine::Vec2 point) const;
  bool isInside(Cell cell) const;
  bool isMoveableDirectly(Cell from, Cell to) const;
  std::vector<Cell> findCells(Cell start, Cell end, bool& found) const;
  std::vector<engine::Vec2> removeCellWhenMoveDirectly(engine::Vec2 start, engine::Vec2 end,
                                                       const std::vector<Cell>& cells) const;
  void addLeg(std::span<const engine::Vec2> way, std::vector<engine::Vec2>& path) const;
  bool isBlockedInLine(engine::Vec2 from, engine::Vec2 to) const;
  bool hasBlocked(Cell first, Cell last) const;  // any cell of the rectangle from top left to bottom right
  static bool RSIntersection(const engine::Rect& rect, engine::Vec2 from, engine::Vec2 to);

  float cellWidth_ = 1, cellHeight_ = 1;
  int columns_ = 0, rows_ = 0;
  std::vector<uint8_t> bits_;
  std::vector<uint32_t> blockedBefore_;  // by corner: how many cells above and left of it are blocked
};
