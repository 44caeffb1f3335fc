/*
 * Copies the server's arena message into a plain record, and counts the ranks with an award from a
 * table in the cache.
 */
#include "module/battle/arena/PVPData.h"

#include "module/model/QNPbDictListController.h"

PVPData::PVPData(const Quen::Msg::ChallengeInfo& info)
    : money(info.money()),
      gold(info.gold()),
      rank(info.rank()),
      win(info.win()),
      dailyAwardTime(info.dawardtime()),
      challengesLeft(info.challengenum()),
      awardStates{info.clawardstatus(), info.cmawardstatus(), info.chawardstatus()},
      rankAwardState(info.crankawardstatus()),
      boughtToday(info.hasbuycount()),
      allWins(info.allwincount()),
      winStepsTaken(info.cwinawards()),
      allWinStepsTaken(info.allwinawards()),
      notice(info.pvpboard()),
      boxState(info.cfawardstatus()) {}

// Needs no record, but the answer depends on the cache: a table of 21 elements gives 20, and
// without the table it is 100.
int32_t PVPData::getDicCount() {
  constexpr int32_t kWithoutTable = 100;
  const auto* table = QNPbDictListController::getPbdInCache("xml/ranklist_awards.pbd");
  return table ? static_cast<int32_t>(table->count()) - 1 : kWithoutTable;  // its first element is the version
}
