#pragma once

#include <cstdint>
#include <optional>

#include "module/model/CCSvrMsg.h"

// The offer that rewards a role's first recharges with gifts in three tiers: how long it runs and which gifts wait.
// While it runs, the top menu has its icon.
class QNFirstPayData {
 public:
  static constexpr unsigned kTiers = 3;  // counted from 1

  bool canTake(unsigned tier) const { return (giftState_ >> (tier - 1) & 1) != 0; }
  unsigned getDueTier() const;                        // the first whose gift waits; 1 when none does
  uint32_t getLeftTime() const { return leftTime_; }  // seconds, as of the last answer
  // Until the offer ends. The timer for that belongs to the scene, so each entry into one sets it anew.
  void showIcon() const;

  void reqFistPayData();
  void reqGetFirstPayAward(unsigned tier);
  void processRsp(const CCSvrMsg& message);

 private:
  void takeOffer(const Quen::Msg::FirstPayInfoRsp& offer);
  void takeGift(const Quen::Msg::FirstPayGetRsp& gift);

  uint32_t giftState_ = 0;  // a bit for each tier
  uint32_t leftTime_ = 0;
  std::optional<int64_t> endsAt_;  // by the phone's clock, once the server has told it
};
