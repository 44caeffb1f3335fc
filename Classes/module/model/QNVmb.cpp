#include "module/model/QNVmb.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <queue>
#include <utility>

#include "QNModel.h"
#include "engine/services/Files.h"

using engine::Rect;
using engine::Vec2;

namespace {

constexpr size_t kHeaderBytes = 12;
constexpr size_t kMostBytes = 10000;  // of bits
// In cells; the time for a way may grow with its square. A map that fills the window has at most 2,700 square ones a
// side.
constexpr int kLongestSide = 4096;

// Far outside every map, and still safe to count with.
int toCell(float value) { return static_cast<int>(std::clamp(value, -1e6f, 1e6f)); }

}  // namespace

engine::Ptr<QNVmb> QNVmb::create(const std::string& path) {
  auto ground = engine::Ptr<QNVmb>::adopt(new QNVmb);
  return ground->initWithFile(path) ? ground : nullptr;
}

bool QNVmb::initWithFile(const std::string& path) {
  QNModel::writeToLogFile("QNVmb file:%s", path.c_str());
  const auto fail = [](const char* text) {
    QNModel::writeToLogFile("%s", text);
    return false;
  };
  if (!engine::files::exists(path)) return fail("QNVmb::initWithFile No Data File!!!!!!!!!!");
  const std::string bytes = engine::files::read(path).value_or("");
  if (bytes.size() < kHeaderBytes) return fail("QNVmb :load error 1");
  if (!bytes.starts_with("VMB")) return fail("QNVmb :load error 2");

  const auto number = [&bytes](size_t at) {
    return static_cast<uint8_t>(bytes[at]) | static_cast<uint8_t>(bytes[at + 1]) << 8;
  };
  const int width = number(4), height = number(6), cellWidth = number(8), cellHeight = number(10);
  if (cellWidth == 0 || cellHeight == 0) return fail("QNVmb :load error 4");
  columns_ = (width + cellWidth - 1) / cellWidth;
  rows_ = (height + cellHeight - 1) / cellHeight;
  cellWidth_ = static_cast<float>(cellWidth);
  cellHeight_ = static_cast<float>(cellHeight);

  const size_t count = static_cast<size_t>(columns_) * static_cast<size_t>(rows_) / 8 + 1;
  if (count > kMostBytes || std::max(columns_, rows_) > kLongestSide) return fail("QNVmb :load error 5");
  if (bytes.size() < kHeaderBytes + count) return fail("QNVmb :load error 1");
  bits_.assign(bytes.begin() + kHeaderBytes, bytes.begin() + static_cast<std::ptrdiff_t>(kHeaderBytes + count));

  countBlocked();
  return true;
}

void QNVmb::countBlocked() {
  blockedBefore_.assign(cornerAt(columns_, rows_) + 1, 0);
  for (int row = 0; row < rows_; ++row) {
    uint32_t inRow = 0;
    for (int column = 0; column < columns_; ++column) {
      inRow += isBlockedByRowColumn(column, row);
      blockedBefore_[cornerAt(column + 1, row + 1)] = blockedBefore_[cornerAt(column + 1, row)] + inRow;
    }
  }
}

// --- cells

void QNVmb::getCellRowColumn(Vec2 point, int& column, int& row) const {
  column = toCell(point.x / cellWidth_);
  row = toCell(static_cast<float>(rows_) - point.y / cellHeight_);
}

QNVmb::Cell QNVmb::cellAt(Vec2 point) const {
  Cell cell;
  getCellRowColumn(point, cell.column, cell.row);
  return cell;
}

Vec2 QNVmb::getPosByCoulonRow(int column, int row) const {
  return {cellWidth_ * 0.5f + cellWidth_ * static_cast<float>(column),
          cellHeight_ * 0.5f + cellHeight_ * static_cast<float>(rows_ - row - 1)};
}

Rect QNVmb::getRectByCoulonRow(int column, int row) const {
  return {cellWidth_ * static_cast<float>(column), cellHeight_ * static_cast<float>(rows_ - row - 1), cellWidth_,
          cellHeight_};
}

bool QNVmb::isInside(Cell cell) const {
  return cell.column >= 0 && cell.column < columns_ && cell.row >= 0 && cell.row < rows_;
}

bool QNVmb::isBlockedByRowColumn(int column, int row) const {
  if (!isInside({column, row})) return true;
  const auto index = static_cast<size_t>(column + row * columns_);
  return bits_[index / 8] >> (index % 8) & 1;
}

bool QNVmb::isBlocked(Vec2 point) const {
  const Cell cell = cellAt(point);
  return isBlockedByRowColumn(cell.column, cell.row);
}

bool QNVmb::isWalledIn(Vec2 point) const {
  const auto [column, row] = cellAt(point);
  return isBlockedByRowColumn(column, row) && isBlockedByRowColumn(column - 1, row) &&
         isBlockedByRowColumn(column + 1, row) && isBlockedByRowColumn(column, row - 1) &&
         isBlockedByRowColumn(column, row + 1);
}

// --- the way. It is searched from the end, so that the cells come out in the order in which they are walked.

std::vector<Vec2> QNVmb::getPathPoints(Vec2 start, Vec2 end) const {
  const Cell from = cellAt(start);
  const Cell to = cellAt(end);
  if (from == to) return {end};
  bool found = false;
  const std::vector<Cell> cells = findCells(from, to, found);
  if (!found) return {};
  return removeCellWhenMoveDirectly(start, end, cells);
}

// Diagonal steps never cut the corner of a blocked cell.
bool QNVmb::isMoveableDirectly(Cell from, Cell to) const {
  if (from.column == to.column || from.row == to.row) return true;
  return !isBlockedByRowColumn(from.column, to.row) && !isBlockedByRowColumn(to.column, from.row);
}

// The cells between the start's and the end's, both left out. Each cell keeps the first way that reached it, and of
// equally promising ones the first found goes on: players on the same ground take the same way.
std::vector<QNVmb::Cell> QNVmb::findCells(Cell start, Cell end, bool& found) const {
  struct Step {
    Cell cell;
    float walked;
    int parent;
  };
  using Promise = std::pair<float, int>;  // cost of the whole way through a step, and its index
  static constexpr std::array<Cell, 8> around = {
      {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}}};

  std::vector<Step> steps = {{end, 0, -1}};
  std::vector<bool> seen(static_cast<size_t>(columns_) * static_cast<size_t>(rows_));
  const auto indexOf = [this](Cell cell) { return static_cast<size_t>(cell.column + cell.row * columns_); };
  if (isInside(end)) seen[indexOf(end)] = true;
  std::priority_queue<Promise, std::vector<Promise>, std::greater<>> open;
  open.emplace(0.0f, 0);

  while (!open.empty()) {
    const int current = open.top().second;
    open.pop();
    const Step step = steps[static_cast<size_t>(current)];
    const auto neighbour = [&step](Cell offset) {
      return Cell{step.cell.column + offset.column, step.cell.row + offset.row};
    };

    for (const Cell offset : around) {
      if (neighbour(offset) != start || !isMoveableDirectly(step.cell, start)) continue;
      found = true;
      std::vector<Cell> cells;
      for (int i = current; i > 0; i = steps[static_cast<size_t>(i)].parent)
        cells.push_back(steps[static_cast<size_t>(i)].cell);
      return cells;
    }

    for (const Cell offset : around) {
      const Cell next = neighbour(offset);
      if (!isInside(next) || seen[indexOf(next)] || isBlockedByRowColumn(next.column, next.row)) continue;
      if (!isMoveableDirectly(step.cell, next)) continue;
      seen[indexOf(next)] = true;
      const bool straight = offset.column == 0 || offset.row == 0;
      const auto walked = static_cast<float>(static_cast<double>(step.walked) + (straight ? 1 : 1.414));
      const double dx = next.column - start.column;
      const double dy = next.row - start.row;
      const auto ahead = static_cast<float>(std::sqrt(dx * dx + dy * dy));
      open.emplace(walked + ahead, static_cast<int>(steps.size()));
      steps.push_back({next, walked, current});
    }
  }
  return {};
}

// Leaves only the cells where the way must turn.
std::vector<Vec2> QNVmb::removeCellWhenMoveDirectly(Vec2 start, Vec2 end, const std::vector<Cell>& cells) const {
  QNModel::writeToLogFile("PlayerMove Dst x=%f,y=%f", static_cast<double>(end.x), static_cast<double>(end.y));
  if (cells.size() <= 1) return {end};
  std::vector<Vec2> way = {start};
  for (const Cell cell : cells) way.push_back(getPosByCoulonRow(cell.column, cell.row));
  way.push_back(end);

  std::vector<size_t> turns = {way.size() - 1};  // places in the way, the last one first
  Vec2 from = start;
  for (size_t next = cells.size(); next > 1; --next) {
    if (!isBlockedInLine(from, way[next - 1])) continue;
    from = way[next];
    turns.push_back(next);
  }

  std::vector<Vec2> path;
  size_t reached = 0;
  for (auto turn = turns.rbegin(); turn != turns.rend(); reached = *turn++) {
    addLeg(std::span(way).subspan(reached, *turn - reached + 1), path);
  }
  return path;
}

// From the first point of a piece of the way to its last: straight, or else over as few of those between as it takes.
void QNVmb::addLeg(std::span<const Vec2> way, std::vector<Vec2>& path) const {
  while (way.size() > 2 && isBlockedInLine(way.front(), way.back())) {
    size_t seen = 1;
    while (!isBlockedInLine(way.front(), way[seen + 1])) ++seen;
    path.push_back(way[seen]);
    way = way.subspan(seen);
  }
  path.push_back(way.back());
}

// Any blocked cell that the line meets, but for those at its ends. In each row only the columns near the line are
// looked at, and those only where something is blocked; the exact test decides.
bool QNVmb::isBlockedInLine(Vec2 from, Vec2 to) const {
  const Cell a = cellAt(from);
  const Cell b = cellAt(to);
  const auto [firstColumn, lastColumn] = std::minmax(a.column, b.column);
  const auto [firstRow, lastRow] = std::minmax(a.row, b.row);
  const double slope = from.y == to.y ? 0 : (static_cast<double>(to.x) - from.x) / (static_cast<double>(to.y) - from.y);
  const auto columnAt = [&](int row) {  // where the line crosses the row's upper edge
    const double x = from.x + ((rows_ - row) * static_cast<double>(cellHeight_) - from.y) * slope;
    return static_cast<int>(std::clamp(x / cellWidth_, firstColumn - 2.0, lastColumn + 2.0));
  };

  if (!hasBlocked({firstColumn, firstRow}, {lastColumn, lastRow})) return false;  // along a corridor
  for (int row = firstRow; row <= lastRow; ++row) {
    int left = firstColumn;
    int right = lastColumn;
    if (firstRow != lastRow) {
      const auto [near, far] = std::minmax({columnAt(row), columnAt(row + 1)});
      left = std::max(left, near - 2);
      right = std::min(right, far + 2);
    }
    if (!hasBlocked({left, row}, {right, row})) continue;
    for (int column = left; column <= right; ++column) {
      const Cell cell{column, row};
      if (cell == a || cell == b || !isBlockedByRowColumn(column, row)) continue;
      if (RSIntersection(getRectByCoulonRow(column, row), from, to)) return true;
    }
  }
  return false;
}

bool QNVmb::hasBlocked(Cell first, Cell last) const {
  if (!isInside(first) || !isInside(last)) return true;
  const auto leftOf = [&](int column) {
    return blockedBefore_[cornerAt(column, last.row + 1)] - blockedBefore_[cornerAt(column, first.row)];
  };
  return first.column <= last.column && leftOf(last.column + 1) != leftOf(first.column);
}

// Whether a line meets a rectangle, its edges included.
bool QNVmb::RSIntersection(const Rect& rect, Vec2 from, Vec2 to) {
  const auto overlapsWidth = [&rect](double a, double b) {
    return std::min(a, b) <= static_cast<double>(rect.maxX()) && std::max(a, b) >= static_cast<double>(rect.minX());
  };
  if (from.y == to.y) return rect.minY() <= from.y && from.y <= rect.maxY() && overlapsWidth(from.x, to.x);

  if (from.y > to.y) std::swap(from, to);
  const float slope = (to.x - from.x) / (to.y - from.y);
  // Where the line enters and leaves the rectangle's height.
  const auto xAt = [&](float y) { return static_cast<double>(from.x) + static_cast<double>(slope) * (y - from.y); };
  const bool fromBelow = from.y < rect.minY();
  const bool toAbove = to.y > rect.maxY();
  const float lowY = fromBelow ? rect.minY() : from.y;
  const float highY = toAbove ? rect.maxY() : to.y;
  if (highY < lowY) return false;
  return overlapsWidth(fromBelow ? xAt(lowY) : from.x, toAbove ? xAt(highY) : to.x);
}
