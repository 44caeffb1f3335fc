#pragma once

#include <cstdint>

#include "module/model/CCSvrMsg.h"

// The world boss event as the server last told it: its phase, also while the role is elsewhere, and the bonus to the
// attack that the role has bought.
class QNWorldBossManager {
 public:
  static constexpr const char* kBonusChanged = "QNMSG_WORLDBOSSBUF";
  static constexpr uint32_t kFullBonus = 100;
  enum BonusRequest : uint32_t { kAsk = 0, kBuyWithCopper = 1, kBuyWithGold = 2 };

  bool canBeEntered() const;
  uint32_t getAttackPercent() const { return attackPercent_; }
  BonusRequest getLastRequest() const { return lastRequest_; }
  bool hasBonusChanged() const { return changed_; }  // with the last answer: a purchase has worked

  void reqWorldBossInfo();
  void reqAttackBuf(BonusRequest type);
  void processRsp(const CCSvrMsg& message);

 private:
  void takeState(const Quen::Msg::BossStateQryRsp& state);
  void takeBonus(uint32_t percent);

  Quen::Msg::EWorldBossState state_ = Quen::Msg::WORLD_BOSS_STATE_WAIT1;
  uint32_t attackPercent_ = 0;
  bool changed_ = false;
  BonusRequest lastRequest_ = kAsk;
};
