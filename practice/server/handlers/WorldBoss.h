#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "pb/enum.xml.pb.h"

namespace practice {

// One run of the world boss event. It begins when the player comes to its map, takes some minutes, and then waits for
// the next visit; so it can be played at any time of day.
struct BossEvent {
  static constexpr uint32_t kLife = 80'000;  // of each boss
  static constexpr int64_t kPause = 12;      // seconds, before each boss and after the last

  struct Share {
    uint32_t bonus = 0;  // to the attack, in percent
    std::array<bool, 3> boxTaken{};
  };

  Quen::Msg::EWorldBossState phase = Quen::Msg::WORLD_BOSS_STATE_WAIT1;
  int64_t playedUntil = 0;  // 0: it hasn't begun
  int64_t pauseEnd = 0;
  uint32_t life = kLife;
  std::map<uint64_t, uint32_t> harm;  // to the boss of now, or to the last one; by role
  std::map<uint64_t, uint32_t> harmInAll;
  std::map<uint64_t, Share> shares;
};

}  // namespace practice
