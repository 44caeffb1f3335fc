#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"

class QNPbDictListController;

// The gifts for reaching a level ("xml/level_gift.pbd"), and which of them the role has taken. Some exist only so many
// times on the server, and only in its first days.
class QNLevelGiftData {
 public:
  struct Gift {
    uint32_t id = 0;
    uint32_t minLevel = 0;
    int32_t initCount = -1;  // -1: for everybody, at any time
    uint32_t awardList = 0;  // of the role's job

    bool isLimited() const { return initCount != -1; }
  };

  QNLevelGiftData();
  ~QNLevelGiftData();

  void reqQryLevelGift();
  void reqGetLevelGift(uint32_t giftId);
  void processRsp(const CCSvrMsg& message);

  std::vector<Gift> getGifts() const;  // in the table's order; the limited ones only while their time lasts
  bool canTake(const Gift& gift) const;
  int64_t getEndTime() const;  // of the limited ones, in the server's seconds
  bool isTimeOver() const;
  bool isAwardByBaseId(uint32_t giftId) const;     // taken
  uint32_t getGiftLeftNum(uint32_t giftId) const;  // all ones for an unknown gift
  bool isAwardAllGift() const;                     // nothing is left to wait for
  void setAwardNumOnMainScene() const;             // the number on the HUD's icon

 private:
  void store(const Quen::Msg::LevelGiftRsp& answer);

  engine::Ptr<QNPbDictListController> table_;
  uint32_t openServerTime_ = 0;
  std::vector<uint32_t> taken_;
  std::map<uint32_t, uint32_t> left_;  // by gift
};
