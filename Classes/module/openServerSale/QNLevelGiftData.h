#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"
#include "module/openServerSale/LevelGiftTableCell.h"

class QNPbDictListController;

// The gifts for reaching a level ("xml/level_gift.pbd"), and which of them the role has taken. Some exist only so many
// times on the server, and only in its first days.
class QNLevelGiftData : public engine::Ref {
 public:
  QNLevelGiftData();
  ~QNLevelGiftData() override;

  void reqQryLevelGift();
  void reqGetLevelGift(uint32_t giftId);
  void processRsp(const CCSvrMsg& message);

  // In the table's order; the limited ones only while their time lasts.
  std::vector<LevelGiftTableCell> getGifts() const;
  static bool canTake(const LevelGiftTableCell& gift);  // now, by its level
  int64_t getEndTime() const;                           // of the limited ones, in the server's seconds
  bool isTimeOver() const;
  bool isAwardByBaseId(uint32_t giftId) const;     // taken
  uint32_t getGiftLeftNum(uint32_t giftId) const;  // all ones for an unknown gift
  bool isAwardAllGift() const;                     // nothing is left to wait for
  void showIcon() const;                           // on the HUD, once the server has told of the gifts
  void setAwardNumOnMainScene() const;             // the number on it

 private:
  void store(const Quen::Msg::LevelGiftRsp& answer);
  void countOnceTheRoleIsKnown();

  engine::Ptr<QNPbDictListController> table_;
  uint32_t openServerTime_ = 0;
  std::set<uint32_t> taken_;           // for good: an answer may be older than the last gift
  std::map<uint32_t, uint32_t> left_;  // by gift
};
