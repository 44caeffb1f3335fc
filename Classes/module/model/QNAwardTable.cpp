/*
 * Resolves award ids through two tables: the row of a list names bundles, and the row of a bundle
 * holds awards in numbered columns. `allOfList` reads every bundle in full and joins them through
 * `merge`, while `firstsOfList` takes slot 1 of each and leaves equal kinds apart.
 */
#include "module/model/QNAwardTable.h"

#include <algorithm>
#include <limits>
#include <string>

#include "QNModel.h"
#include "module/model/TableRow.h"

namespace QNAwardTable {

namespace {

constexpr const char* kLists = "xml/AwardList.cfg";
constexpr const char* kBundles = "xml/AwardBase.cfg";
constexpr uint32_t kMostBundles = 10;  // as many as the tables have columns for
constexpr uint32_t kMostAwards = 40;

const QNTextReader* findRow(const char* file, uint32_t id) {
  if (id == 0) return nullptr;
  const QNTextReader* row = tableRow(file, id);
  QNModel::breakIf(!row);
  return row;
}

// Caps a count at 2147483647. It takes 64 bits so that neither a large unsigned cell nor a sum of
// two counts turns negative on the way.
int32_t toCount(int64_t count) {
  return static_cast<int32_t>(std::min<int64_t>(count, std::numeric_limits<int32_t>::max()));
}

CltBattleResult awardAt(const QNTextReader& bundle, uint32_t slot) {
  const std::string number = std::to_string(slot);
  return {bundle.getInt("Type" + number), bundle.getUInt("ID" + number), toCount(bundle.getUInt("Count" + number))};
}

std::vector<uint32_t> bundlesOf(uint32_t listId) {
  const QNTextReader* list = findRow(kLists, listId);
  // Without a row the vector is empty, so the loop below never touches the null `list`. A `Num` of
  // 12 is cut to 10, and `ID1` to `ID10` are read.
  std::vector<uint32_t> ids(list ? std::min(list->getUInt("Num"), kMostBundles) : 0);
  for (size_t i = 0; i < ids.size(); ++i) ids[i] = list->getUInt("ID" + std::to_string(i + 1));
  return ids;
}

}  // namespace

Awards ofBundle(uint32_t baseId) {
  const QNTextReader* bundle = findRow(kBundles, baseId);
  const uint32_t count = bundle ? std::min(bundle->getUInt("Num"), kMostAwards) : 0;
  Awards awards;
  for (uint32_t slot = 1; slot <= count; ++slot) awards.push_back(awardAt(*bundle, slot));
  return awards;
}

Awards allOfList(uint32_t listId) {
  Awards awards;
  for (const uint32_t id : bundlesOf(listId)) merge(awards, ofBundle(id));
  return awards;
}

Awards firstsOfList(uint32_t listId) {
  Awards awards;
  for (const uint32_t id : bundlesOf(listId)) {
    if (const QNTextReader* bundle = findRow(kBundles, id)) awards.push_back(awardAt(*bundle, 1));
  }
  return awards;
}

void merge(Awards& sum, const Awards& more) {
  for (const CltBattleResult& award : more) {
    const auto same = std::ranges::find_if(
        sum, [&award](const CltBattleResult& other) { return other.id == award.id && other.type == award.type; });
    // A kind that is already there still grows when the sum is full; only new kinds are left out
    // then.
    if (same != sum.end()) {
      same->count = toCount(int64_t{same->count} + award.count);
    } else if (sum.size() < kMostKinds) {
      sum.push_back(award);
    }
  }
}

}  // namespace QNAwardTable
