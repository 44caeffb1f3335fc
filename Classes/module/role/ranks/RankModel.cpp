/*
 * Stores each fetched board as the server's own message in the hub's message cache, one key per
 * rank type, and answers questions about the type chosen last. The getters and countWorship reach
 * a board through the same findAnswer, so a count raised in the message shows at the next reading.
 */
#include "module/role/ranks/RankModel.h"

#include <algorithm>

#include "Hub.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/dialogs/QNAward.h"
#include "module/model/QNAwardTable.h"
#include "module/model/SvrMsgModel.h"
#include "module/model/TableRow.h"

using namespace Quen::Msg;

namespace {

constexpr size_t kMostAwards = 10;
constexpr uint32_t kFirstCacheKey = 200;

// Type Rank_Type_MIN + 3 has the key 203. The keys follow the types, so releaseRes can clear them
// in one loop.
uint32_t cacheKeyOf(int type) { return kFirstCacheKey + static_cast<uint32_t>(type - Rank_Type_MIN); }
// Null once the global model is gone, which releaseRes and findAnswer check for.
SvrMsgModel* cache() { return QNGlobal::model() ? hub().svrMsgModel.get() : nullptr; }
uint32_t atLeastZero(int32_t number) { return static_cast<uint32_t>(std::max(number, 0)); }

}  // namespace

RankModel* RankModel::getInstance() {
  static RankModel instance;
  return &instance;
}

void RankModel::releaseRes() {
  *getInstance() = {};
  for (int type = Rank_Type_MIN; cache() && type <= Rank_Type_MAX; ++type) {
    cache()->removeObjectForKey(cacheKeyOf(type));
  }
}

void RankModel::setRankType(Rank_Type type) {
  rankType_ = type;
  unknown_ = nullptr;
}

CCSvrMsg* RankModel::findAnswer(int type) const {
  // A board of unknown type stands in for the chosen one until setRankType or a proper board of
  // that type clears it.
  if (unknown_ && type == rankType_) return unknown_.get();
  return cache() ? cache()->objectForKey(cacheKeyOf(type)) : nullptr;
}

// Needs the job types to be numbered between RANK_TYPE_LEVEL and RANK_TYPE_POWER.
bool RankModel::getShowAward() const { return rankType_ == RANK_TYPE_LEVEL || rankType_ >= RANK_TYPE_POWER; }

const RankInfoRsp* RankModel::getBoard() const {
  const CCSvrMsg* answer = findAnswer(rankType_);
  return answer ? &answer->getBody().rankinfo() : nullptr;
}

uint32_t RankModel::getMyRank() const { return getBoard() ? atLeastZero(getBoard()->myrank()) : 0; }

uint32_t RankModel::getWorshipsLeft() const {
  const RankInfoRsp* board = getBoard();
  if (!board) return 0;
  if (rankType_ == RANK_TYPE_PVP) return atLeastZero(board->worshippvp());
  return atLeastZero(rankType_ == RANK_TYPE_POWER ? board->worshippower() : board->worshiplevel());
}

// Of more than two awards the first and the last are named.
RankModel::AwardTexts RankModel::loadAwardConfig(uint32_t rank) const {
  const QNTextReader* row = getShowAward() ? tableRow("xml/ranklist_awards.pbd", rank) : nullptr;
  if (!row) return {};
  const char* column = rankType_ == RANK_TYPE_PVP     ? "awardID"
                       : rankType_ == RANK_TYPE_POWER ? "battlestr_award_ID"
                                                      : "level_award_ID";
  const QNAwardTable::Awards awards = QNAwardTable::allOfList(row->getUInt(column));
  const auto describe = [](const CltBattleResult& award) {
    const std::string currency = QNInstanceMgr::getAwardNameByType(award.type);
    const std::string name = currency.empty() ? QNAward::getLook(award.type, award.id).name : currency;
    return name + ": " + std::to_string(award.count);
  };
  const size_t count = std::min(awards.size(), kMostAwards);
  // A single award leaves the second text empty. Of 12 awards count is 10, so the tenth is named
  // last.
  return {count > 0 ? describe(awards.front()) : "", count > 1 ? describe(awards[count - 1]) : ""};
}

bool RankModel::take(CCSvrMsg& answer) {
  const int type = answer.getBody().rankinfo().ranktype();
  if (!Rank_Type_IsValid(type)) {
    QNModel::writeToLogFile("++++++ no this rank type! %s,%u", "RankModel", static_cast<unsigned>(type));
    unknown_ = &answer;
    return true;
  }
  if (cache()->keyIsExist(cacheKeyOf(type))) return false;
  // Stored before the type is compared, so a board that arrives after a change of tab is there
  // when the player goes back.
  cache()->addObject(&answer, cacheKeyOf(type));
  if (type != rankType_) return false;
  unknown_ = nullptr;
  return true;
}

void RankModel::countWorship(Rank_Type type, uint64_t uid) {
  CCSvrMsg* answer = findAnswer(type);
  if (!answer) return;
  for (RankOneInfo& player : *answer->message().mutable_msgbody()->mutable_rankinfo()->mutable_rankinfos()) {
    // The ceiling keeps the signed count from overflowing.
    if (player.uid() == uid && player.beworship() < INT32_MAX) player.set_beworship(player.beworship() + 1);
  }
}
