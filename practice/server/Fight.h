#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "practice/server/Awards.h"

// Battles of the role that plays, with its formation. A feature's handler says against whom, and hears the end:
//   beginBattle(world, reply, {.scenes = {partyOfRival(world, *other)}, .ended = [](World&, Reply&, const Outcome& end)
//   {
//     return end.won ? Awards{{Award::kCopper, 0, 500}} : Awards{};
//   }});
// The line-up (202), the rounds (284) and the result then go by themselves.
namespace practice {

struct Fighter {
  Quen::Msg::ActUnit unit;  // who it is and where it stands; its life and rage
  bool isMagic = false;     // which defence its blows meet
  uint32_t attack = 0;
  uint32_t defence = 0;
  uint32_t magicDefence = 0;
  uint32_t speed = 0;
  uint32_t skill = 0;
  uint32_t bigSkill = 0;  // for a full rage; 0: none
};
using Party = std::vector<Fighter>;

// A row of "Monster.cfg". Places are line * 3 + column, the front line first.
Fighter monsterAt(uint32_t monsterId, int position = 4);
void setLife(Fighter& fighter, uint32_t life);
Party partyOfScene(uint32_t sceneId);               // a row of "CopyScene.cfg"
std::vector<Party> partiesOfCopy(uint32_t copyId);  // a row of "CommCopy.cfg"
std::vector<Party> partiesOfFloor(uint32_t floor);  // of the tower
// Another player and the first pets.
Party partyOfRival(World& world, const Quen::Msg::RoleQryRsp& rival);
Party partyOfPlayer(World& world);  // the formation, the role first

struct Outcome {
  bool won = false;
  bool left = false;  // the player went before the end: nothing is given
  uint64_t harm = 0;  // the life that the foes have lost
};

struct Battle {
  std::vector<Party> scenes;  // one after the other; the role's side begins each with all its life
  // Answers what the role gets: that is given, and named in the result. What finds no room in the bag comes by mail.
  std::function<Awards(World&, Reply&, const Outcome&)> ended;
  uint32_t mostRounds = 150;  // of a scene, each one unit's turn; then it is lost
  uint32_t attackBonus = 0;   // in percent, for the role's side
};

void beginBattle(World& world, Reply& reply, Battle battle);  // one that still runs is left

}  // namespace practice
