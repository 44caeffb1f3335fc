/*
 * Brings the awards of two different messages into one form for display.
 */
#include "module/battle/result/CltBattleResult.h"

#include <algorithm>
#include <limits>

#include "module/model/ItemType.h"

CltBattleResult CltBattleResult::create(const Quen::Msg::SingleAwardItem& award) {
  return {award.type(), isItem(award.type()) ? award.itemcfgid() : 0, award.count()};
}

CltBattleResult CltBattleResult::createWithAward(const Quen::Msg::Item& award) {
  constexpr uint32_t most = std::numeric_limits<int32_t>::max();
  // A count above 2147483647 would turn negative in the cast, so it is capped first.
  return {award.type(), award.id(), static_cast<int32_t>(std::min(award.count(), most))};
}
