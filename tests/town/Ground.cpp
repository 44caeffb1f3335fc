/*
 * Tests the map of blocked cells that a scene is loaded from, and the way it finds between two
 * points. The fixture writes small map files into a folder of its own and loads them through the
 * game's file search. A second, plain search serves as the measure: on random maps both must give
 * the same way, down to the choice between equally good cells. The last test walks along paths on
 * real stages and looks for blocked ground.
 */
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "engine/services/Files.h"
#include "module/model/QNVmb.h"
#include "support/EngineTest.h"

using engine::Ptr;
using engine::Vec2;

namespace {

// The ground of a scene: cells, points, and the way between two points.
class Ground : public EngineTest {
 protected:
  Ground() {
    // mkdtemp writes the folder's unique name over the six X, so it needs a string it can change.
    std::string name = testing::TempDir() + "quen-ground-XXXXXX";
    folder_ = std::string(mkdtemp(name.data())) + "/";
    engine::files::setSearchPaths({folder_});
  }
  ~Ground() override {
    // The search paths outlive the fixture, so they are emptied before the folder they name is
    // deleted.
    engine::files::setSearchPaths({});
    std::filesystem::remove_all(folder_);
  }

  static std::string file(int width, int height, int cellWidth, int cellHeight, const std::string& bits) {
    std::string bytes = "VMB?";
    // Each number takes two bytes, the low one first: 63,000 becomes 24 and 246, as 246 × 256 +
    // 24. With the four letters the header has 12 bytes.
    for (const int number : {width, height, cellWidth, cellHeight}) {
      bytes += static_cast<char>(number & 255);
      bytes += static_cast<char>(number >> 8);
    }
    return bytes + bits;
  }
  Ptr<QNVmb> load(const std::string& bytes) {
    // The same file is overwritten by each call. The stream is a temporary, so it is closed and
    // its bytes are written before the map is read.
    std::ofstream(folder_ + "ground.vmb", std::ios::binary) << bytes;
    return QNVmb::create("ground.vmb");
  }
  // Cells of 10 × 10, "x" is blocked, the top row first.
  Ptr<QNVmb> draw(const std::vector<std::string>& rows) {
    const size_t columns = rows.front().size();
    // The format wants one byte more than the whole eights of cells: 42 cells take 5 + 1 bytes,
    // and 16 cells take 3.
    std::string bits(columns * rows.size() / 8 + 1, '\0');
    for (size_t i = 0; i < columns * rows.size(); ++i) {
      // Cells are numbered row by row, and each byte is filled from its lowest bit. In a map 7
      // wide the first cell of the second row is number 7, the highest bit of byte 0.
      if (rows[i / columns][i % columns] == 'x') bits[i / 8] = static_cast<char>(bits[i / 8] | 1 << i % 8);
    }
    return load(file(static_cast<int>(columns) * 10, static_cast<int>(rows.size()) * 10, 10, 10, bits));
  }

 private:
  std::string folder_;
};

// The same search, written down as plainly as can be: two lists, looked through from their beginning.
class PlainSearch {
 public:
  PlainSearch(const QNVmb& ground, int columns, int rows) : ground_(ground), columns_(columns), rows_(rows) {}

  // Searches backwards, from the end to the start, so that following the parents gives the cells
  // in walking order. The result leaves out the start and closes with the exact end point. It is
  // empty if there is no way, and just the end if both points share a cell.
  std::vector<Vec2> find(Vec2 start, Vec2 end) const {
    const Cell from = cellOf(start);
    const Cell to = cellOf(end);
    if (from.x == to.x && from.y == to.y) return {end};
    std::vector<Cell> open = {to};
    std::vector<Cell> closed;
    while (!open.empty()) {
      const auto best =
          std::min_element(open.begin(), open.end(), [](const Cell& a, const Cell& b) { return a.f < b.f; });
      // Closed cells are only ever added at the back, so their indices stay valid as parents. The
      // copy is made before the erase, which invalidates the iterator.
      closed.push_back(*best);
      open.erase(best);
      const Cell cell = closed.back();
      for (const auto& [x, y] : around(cell)) {
        // The start is recognised before the test for blocked cells, so a start inside a blocked
        // cell can still be reached.
        if (x == from.x && y == from.y && isFree(cell, x, y)) return reduce(start, end, trace(closed));
      }
      for (const auto& [x, y] : around(cell)) {
        // A cell that is already listed keeps its first parent and cost, even if a cheaper way to
        // it turns up later. An improvement here would give other ways than the ones compared.
        if (x < 0 || x >= columns_ || y < 0 || y >= rows_ || has(open, x, y) || has(closed, x, y)) continue;
        if (ground_.isBlockedByRowColumn(x, y) || !isFree(cell, x, y)) continue;
        Cell next{x, y, static_cast<int>(closed.size()) - 1};
        // A straight step costs 1 and a slanting one 1.414. The sum is made in double and then
        // rounded to float; other rounding could change which of two nearly equal cells comes
        // first.
        next.g = static_cast<float>(static_cast<double>(cell.g) + (x == cell.x || y == cell.y ? 1 : 1.414));
        next.f = next.g + static_cast<float>(std::sqrt((x - from.x) * (x - from.x) + (y - from.y) * (y - from.y)));
        open.push_back(next);
      }
    }
    return {};
  }

  bool isClear(Vec2 from, const std::vector<Vec2>& path) const {
    // exchange() hands over the old point and moves on to the new one, so each leg runs from the
    // point before it. An empty path counts as clear.
    return std::ranges::none_of(path, [&](Vec2 to) { return isBlocked(std::exchange(from, to), to); });
  }

 private:
  struct Cell {
    int x = 0, y = 0;
    // Index into the closed list; -1 marks the cell of the end point, where the trace stops.
    int parent = -1;
    float g = 0, f = 0;
  };
  using Cells = std::vector<Cell>;

  Cell cellOf(Vec2 point) const {
    Cell cell;
    ground_.getCellRowColumn(point, cell.x, cell.y);
    return cell;
  }
  static std::vector<std::pair<int, int>> around(const Cell& cell) {
    std::vector<std::pair<int, int>> all;
    for (int y = -1; y <= 1; ++y) {
      for (int x = -1; x <= 1; ++x) {
        if (x != 0 || y != 0) all.emplace_back(cell.x + x, cell.y + y);
      }
    }
    return all;
  }
  static bool has(const Cells& cells, int x, int y) {
    return std::ranges::any_of(cells, [=](const Cell& cell) { return cell.x == x && cell.y == y; });
  }
  bool isFree(const Cell& cell, int x, int y) const {
    if (x == cell.x || y == cell.y) return true;
    // A slanting step needs both cells beside it free: from 2, 2 to 3, 3 neither 2, 3 nor 3, 2 may
    // be blocked.
    return !ground_.isBlockedByRowColumn(cell.x, y) && !ground_.isBlockedByRowColumn(x, cell.y);
  }
  static Cells trace(const Cells& closed) {
    Cells cells;
    for (Cell cell = closed.back(); cell.parent >= 0; cell = closed[static_cast<size_t>(cell.parent)])
      cells.push_back(cell);
    return cells;
  }

  std::vector<Vec2> reduce(Vec2 start, Vec2 end, const Cells& cells) const {
    std::vector<Vec2> path;
    Vec2 anchor = start;
    // Goes from the end back towards the start and keeps a cell where the next one is out of
    // sight, putting it in front. For the bend in LeadsRoundCorners the start cannot see 55, 35,
    // so 55, 25 is kept; from there 45, 45 is hidden, so 55, 45 comes before it. With the end this
    // gives 55, 45, then 55, 25, then 55, 15.
    for (int j = static_cast<int>(cells.size()) - 2; j >= 0; --j) {
      const auto middle = [&](int i) { return ground_.getPosByCoulonRow(cells[i].x, cells[i].y); };
      if (!isBlocked(anchor, middle(j))) continue;
      anchor = middle(j + 1);
      path.insert(path.begin(), anchor);
    }
    path.push_back(end);
    return path;
  }

  bool isBlocked(Vec2 from, Vec2 to) const {
    const Cell a = cellOf(from);
    const Cell b = cellOf(to);
    for (int x = std::min(a.x, b.x); x <= std::max(a.x, b.x); ++x) {
      for (int y = std::min(a.y, b.y); y <= std::max(a.y, b.y); ++y) {
        // The cells of both end points do not count, so a line between neighbours in a row or
        // column is clear.
        if ((x == a.x && y == a.y) || (x == b.x && y == b.y)) continue;
        if (ground_.isBlockedByRowColumn(x, y) && meets(ground_.getRectByCoulonRow(x, y), from, to)) return true;
      }
    }
    return false;
  }

  static bool meets(const engine::Rect& rect, Vec2 p, Vec2 q) {
    const auto overlap = [&](double a, double b) {
      return std::min(a, b) <= static_cast<double>(rect.maxX()) && std::max(a, b) >= static_cast<double>(rect.minX());
    };
    // A level line is handled apart, since the slope below divides by the difference in height.
    if (p.y == q.y) return rect.minY() <= p.y && p.y <= rect.maxY() && overlap(p.x, q.x);
    if (p.y > q.y) std::swap(p, q);
    const float k = (q.x - p.x) / (q.y - p.y);
    const auto at = [&](float y) { return static_cast<double>(p.x) + static_cast<double>(k) * (y - p.y); };
    const float low = std::max(p.y, rect.minY());
    const float high = std::min(q.y, rect.maxY());
    if (high < low) return false;
    // Compares the stretch of the line at the rectangle's height with its width; touching an edge
    // counts. For a cell from 40, 30 to 50, 40 and a line from 55, 35 to 15, 45, the slope is -4
    // and the stretch runs from 55 to 35, which covers the cell.
    return overlap(p.y >= rect.minY() ? p.x : at(low), q.y <= rect.maxY() ? q.x : at(high));
  }

  const QNVmb& ground_;
  int columns_, rows_;
};

TEST_F(Ground, KnowsItsCells) {
  std::string bits(7, '\0');
  bits[2] = '\x80';                                              // cell 23: the third column of the fourth row
  const Ptr<QNVmb> ground = load(file(100, 100, 16, 16, bits));  // 7 × 7 cells, the last ones cut
  ASSERT_TRUE(ground);
  EXPECT_TRUE(ground->isBlockedByRowColumn(2, 3));
  EXPECT_FALSE(ground->isBlockedByRowColumn(3, 2));
  EXPECT_TRUE(ground->isBlocked({40, 50}));
  EXPECT_FALSE(ground->isBlocked({40, 65}));
  EXPECT_TRUE(ground->isBlocked({40, 0}));  // below the bottom row
  // Columns count from 0 to 6, so 7 lies outside, and outside is blocked.
  EXPECT_TRUE(ground->isBlockedByRowColumn(7, 0));
  EXPECT_TRUE(ground->isBlocked({4e9f, -4e9f}));
  // Rows count from the top but points from the bottom, so the middle of the last row is at height
  // 8.
  EXPECT_EQ(ground->getPosByCoulonRow(0, 6), Vec2(8, 8));
}

TEST_F(Ground, MayBeALongRoad) {
  const Ptr<QNVmb> ground = load(file(63'000, 720, 24, 24, std::string(10'000, '\0')));  // 2,625 × 30 cells
  ASSERT_TRUE(ground);
  EXPECT_EQ(ground->getPathPoints({10, 10}, {62'990, 700}), (std::vector<Vec2>{{62'990, 700}}));
}

TEST_F(Ground, RefusesDamagedFiles) {
  EXPECT_FALSE(QNVmb::create("nowhere.vmb"));
  // 79,600 cells need 9,950 bytes and the one extra. The file two lines below lacks just that last
  // byte.
  EXPECT_TRUE(load(file(400, 199, 1, 1, std::string(9951, '\0'))));
  EXPECT_FALSE(load(file(400, 200, 1, 1, std::string(10001, '\0'))));  // one cell too many
  EXPECT_FALSE(load(file(400, 199, 1, 1, std::string(9950, '\0'))));   // cut off
  EXPECT_FALSE(load(file(100, 100, 0, 10, std::string(100, '\0'))));
  EXPECT_FALSE(load("VMB"));
  EXPECT_FALSE(load("BMV" + file(100, 100, 10, 10, std::string(100, '\0')).substr(3)));
}

TEST_F(Ground, LeadsRoundCorners) {
  const Ptr<QNVmb> ground = draw({
      "xxxxxxx",
      "x.....x",
      "xxxxx.x",
      "xxxxx.x",
      "x.xxx.x",
      "xxxxxxx",
  });
  EXPECT_EQ(ground->getPathPoints({15, 45}, {45, 45}), std::vector<Vec2>({{45, 45}}));
  const std::vector<Vec2> bend = ground->getPathPoints({15, 45}, {55, 15});
  ASSERT_GE(bend.size(), 2u);
  EXPECT_EQ(bend.front(), Vec2(55, 45));
  EXPECT_EQ(bend.back(), Vec2(55, 15));
  EXPECT_TRUE(ground->getPathPoints({15, 45}, {15, 15}).empty());  // walled in
  EXPECT_EQ(ground->getPathPoints({15, 45}, {16, 46}), std::vector<Vec2>({{16, 46}}));
}

// Any difference, be it in the order of equally good cells, shows as another way.
TEST_F(Ground, TakesTheSameWayAsThePlainSearch) {
  // The fixed seed and the plain use of the generator's numbers give the same maps on each run, so
  // a round named in a failure can be repeated.
  std::mt19937 chance(7);
  int ways = 0;
  for (int round = 0; round < 400; ++round) {
    const int columns = 5 + static_cast<int>(chance() % 30);
    const int rows = 5 + static_cast<int>(chance() % 20);
    const unsigned density = chance() % 45;
    std::vector<std::string> cells(static_cast<size_t>(rows), std::string(static_cast<size_t>(columns), '.'));
    for (std::string& row : cells) {
      for (char& cell : row) cell = chance() % 100 < density ? 'x' : '.';
    }
    const Ptr<QNVmb> ground = draw(cells);
    const auto point = [&] {
      // Quarter steps are exact in a float, and the largest value stays just inside the map: 5
      // columns give 0 to 49.75.
      return Vec2{static_cast<float>(chance() % (columns * 40)) / 4, static_cast<float>(chance() % (rows * 40)) / 4};
    };
    const Vec2 start = point();
    const Vec2 end = point();
    const std::vector<Vec2> way = ground->getPathPoints(start, end);
    const PlainSearch search(*ground, columns, rows);
    const std::vector<Vec2> plain = search.find(start, end);
    if (search.isClear(start, plain)) {
      ASSERT_EQ(way, plain) << "round " << round;
      ways += way.size() > 1;
    } else {  // more turns may have come between
      auto turn = way.begin();
      // The plain way crosses a blocked cell here, so the game's may hold extra points. Those of
      // the plain way must still all appear in it, in the same order.
      for (const Vec2 each : plain) ASSERT_NE(turn = std::find(turn, way.end(), each), way.end()) << "round " << round;
    }
  }
  // Guards against maps so empty or so full that hardly any way has a turn and the comparison
  // proves little.
  EXPECT_GT(ways, 30);
}

TEST_F(Ground, NoWalkCrossesAHouse) {
  engine::files::setSearchPaths({QUEN_PACK});
  std::mt19937 chance(11);
  for (const std::string name : {"taohuawu", "bishuizhen", "qingshiling"}) {
    const Ptr<QNVmb> ground = QNVmb::create("stage/" + name + ".vmb");
    ASSERT_TRUE(ground);
    const auto freePoint = [&] {
      Vec2 point;
      while (ground->isBlocked(point))
        point = {static_cast<float>(chance() % 2560) + 0.5f, static_cast<float>(chance() % 1040) + 0.5f};
      return point;
    };
    int bent = 0;
    for (int round = 0; round < 1000; ++round) {
      // One pair of points is fixed and tried first on this stage; the other rounds use random
      // free points.
      const bool known = round == 0 && name == "taohuawu";
      const Vec2 start = known ? Vec2{228, 516} : freePoint();
      const Vec2 end = known ? Vec2{766, 566} : freePoint();
      const std::vector<Vec2> path = ground->getPathPoints(start, end);
      bent += path.size() > 1;
      const bool overOneCell = path.size() == 1 && std::abs(end.x - start.x) < 120 && std::abs(end.y - start.y) < 120;
      if (overOneCell) continue;
      Vec2 from = start;
      for (const Vec2 to : path) {
        const float length = (to - from).length();
        // Looks at the ground every 2 units along the leg. A leg without length skips the loop, so
        // nothing is divided by zero.
        for (float gone = 0; gone < length; gone += 2) {
          ASSERT_FALSE(ground->isBlocked(from + (to - from) * (gone / length)))
              << name << ": from " << start.x << ", " << start.y << " to " << end.x << ", " << end.y;
        }
        from = to;
      }
    }
    EXPECT_GT(bent, 20) << name;
  }
}

}  // namespace
