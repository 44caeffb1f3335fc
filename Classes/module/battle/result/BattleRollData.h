#pragma once

#include <array>
#include <cstdint>

enum class EBattleRollData { Type, Count, ID };

// The five cards that can be turned over after a battle: a row of "xml/BattleRoll.pbd".
struct BattleRollData {
  struct Card {
    uint32_t id = 0;
    uint32_t type = 0;  // award type
    uint32_t count = 0;
  };

  uint32_t id = 0;
  std::array<Card, 5> cards;

  uint32_t getAttrbute(EBattleRollData kind, size_t index) const {
    if (index >= cards.size()) return 0;
    switch (kind) {
      case EBattleRollData::Type:
        return cards[index].type;
      case EBattleRollData::Count:
        return cards[index].count;
      case EBattleRollData::ID:
        return cards[index].id;
    }
    return 0;
  }
};
