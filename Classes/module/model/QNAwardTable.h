#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "module/battle/result/CltBattleResult.h"

// What an award id stands for. A list ("xml/AwardList.cfg") names up to ten bundles, a bundle ("xml/AwardBase.cfg")
// holds up to forty awards. A table or row that is missing is a log line and holds nothing; so does the id 0, silently.
namespace QNAwardTable {

using Awards = std::vector<CltBattleResult>;
inline constexpr size_t kMostKinds = 50;

Awards ofBundle(uint32_t baseId);
// All that the list can give, each kind once with its counts added up: the drops of copies, ranks and level gifts.
Awards allOfList(uint32_t listId);
// The first award of each bundle, as they stand: how gift dialogs and the first pay show a list.
Awards firstsOfList(uint32_t listId);

// Adds to the count of the same thing, or at the end while there are fewer than `kMostKinds`.
void merge(Awards& sum, const Awards& more);

}  // namespace QNAwardTable
