#pragma once

#include <cstdint>
#include <string>

#include "module/model/CCSvrMsg.h"

// The rank lists that the open panel has fetched, and which of them it shows. There is one; it forgets everything when
// the panel closes, so that the next one asks again.
class RankModel {
 public:
  struct AwardTexts {
    std::string first, second;
  };

  static RankModel* getInstance();
  static void releaseRes();

  Quen::Msg::Rank_Type getRankType() const { return rankType_; }
  void setRankType(Quen::Msg::Rank_Type type);
  bool getShowAward() const;  // the boards of single jobs have neither awards nor worship

  // --- the board on show
  const Quen::Msg::RankInfoRsp* getBoard() const;  // null until it has come
  uint32_t getMyRank() const;                      // 0: not ranked
  uint32_t getWorshipsLeft() const;
  AwardTexts loadAwardConfig(uint32_t rank) const;

  // --- what the server says
  // False when it changes nothing on show. The first board of each type is kept; one of no known type is shown until
  // another is chosen.
  bool take(CCSvrMsg& answer);
  void countWorship(Quen::Msg::Rank_Type type, uint64_t uid);

 private:
  CCSvrMsg* findAnswer(int type) const;

  Quen::Msg::Rank_Type rankType_ = Quen::Msg::RANK_TYPE_LEVEL;
  engine::Ptr<CCSvrMsg> unknown_;  // on show, and of no known type
};
