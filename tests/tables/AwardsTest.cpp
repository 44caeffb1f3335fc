/*
 * Checks that award lists can be read whole or in part, and that merging adds up counts by type
 * and id within limits.
 */
#include <array>
#include <limits>

#include "TablesTest.h"
#include "module/model/QNAwardTable.h"

namespace {

using Rows = std::vector<std::array<int64_t, 3>>;  // type, id, count

Rows rowsOf(const QNAwardTable::Awards& awards) {
  Rows rows;
  for (const CltBattleResult& award : awards) rows.push_back({award.type, award.id, award.count});
  return rows;
}

using AwardTables = TablesTest;

TEST_F(AwardTables, AListIsReadWholeOrByItsFirstAwards) {
  makeModel();
  loadTables();
  EXPECT_EQ(rowsOf(QNAwardTable::allOfList(1001)), (Rows{{3, 0, 200}, {4, 0, 500}, {2, 2101, 5}}));
  EXPECT_EQ(rowsOf(QNAwardTable::firstsOfList(1001)), (Rows{{3, 0, 200}, {2, 2101, 5}}));
  forgetLog();
  // List 0 is empty without a complaint, while the unknown list 77 is empty and logs one.
  EXPECT_TRUE(QNAwardTable::allOfList(0).empty());
  EXPECT_EQ(logged("QN_BREAK_IF"), 0u);
  EXPECT_TRUE(QNAwardTable::firstsOfList(77).empty());
  EXPECT_EQ(logged("QN_BREAK_IF"), 1u);
}

TEST_F(AwardTables, MergingAddsUpAndEndsAtFiftyKinds) {
  constexpr int32_t kMost = std::numeric_limits<int32_t>::max();
  QNAwardTable::Awards sum = {{2, 7, 1}, {4, 0, kMost}};
  // For type 2, id 7 the counts give 1 + 2 = 3; type 1 with the same id is a kind of its own; the
  // full count stays at its maximum instead of overflowing.
  QNAwardTable::merge(sum, {{1, 7, 1}, {2, 7, 2}, {4, 0, 5}});
  EXPECT_EQ(rowsOf(sum), (Rows{{2, 7, 3}, {4, 0, kMost}, {1, 7, 1}}));
  // The three kinds leave room for 47 more, ids 100 to 146. Later ids are dropped, but {2, 7}
  // still grows: 3 + 100 = 103.
  for (uint32_t id = 100; id < 200; ++id) QNAwardTable::merge(sum, {{2, id, 1}, {2, 7, 1}});
  EXPECT_EQ(sum.size(), 50u);
  EXPECT_EQ(sum[0].count, 103);
}

}  // namespace
