#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <vector>

#include "practice/server/Fight.h"

namespace practice {

// The rules of one scene of a battle. The units take turns, the quickest first; acting and being hit fill their rage.
// A foe with a full rage uses its big skill in its turn; one of the role's side uses it when the player says so, at
// once.
class Field {
 public:
  Field(const Party& own, const Party& foes);

  Quen::Msg::BattleSynsInfo getLineUp() const;
  void orderBigSkill(uint64_t unitId);  // nothing happens unless its rage is full
  Quen::Msg::PushBattleRound playRound(World& world);

  uint32_t getRounds() const { return rounds_; }
  bool isWon() const { return living(kFoes).empty(); }
  bool isLost() const { return living(kOwn).empty(); }
  uint64_t getHarm() const;  // to the foes

 private:
  static constexpr int kOwn = Quen::Msg::BATTLE_PARTY_1;
  static constexpr int kFoes = Quen::Msg::BATTLE_PARTY_2;

  struct State {
    uint32_t turns = 0;  // that it still lasts
    uint32_t harm = 0;   // in each
  };
  struct Unit : Fighter {
    uint32_t firstLife = 0;
    std::map<uint32_t, State> states;  // by their rows of "State.pbd"
  };
  using Indexes = std::vector<size_t>;  // of units

  Indexes living(int party) const;
  Indexes targetsOf(size_t actor, uint32_t skill) const;
  size_t nextInTurn();
  void takeTurn(World& world, size_t actor, Quen::Msg::PushBattleRound& round);
  void use(World& world, size_t actor, uint32_t skill, Quen::Msg::PushBattleRound& round);
  static bool suffer(Unit& actor, Quen::Msg::PushBattleRound& round);  // false: it can't act
  static void strike(World& world, const Unit& actor, uint32_t skill, Unit& target, Quen::Msg::BoutTarget& told);

  std::vector<Unit> units_;
  Indexes order_;  // of their turns
  size_t turn_ = 0;
  std::deque<size_t> ordered_;  // for their big skills
  uint32_t rounds_ = 0;
};

}  // namespace practice
