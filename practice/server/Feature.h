#pragma once

#include <cstdint>
#include <string>

#include "practice/server/Server.h"
#include "practice/server/Units.h"

namespace practice {

// Something that the role has done and that other features may count: tasks, the daily helper.
struct Deed {
  enum Kind {
    kPassedCopy,    // id: the copy, whether fought or swept
    kBeatMonster,   // id: the monster
    kReachedLevel,  // id: the level; count: how many were gained at once
    kStrengthened,
    kMergedGems,
    kUsedItem,  // id: the item
    kTrained,
    kFoughtInArena,
    kFoughtInTower,
    kFoughtWorldBoss,
    kEscorted,
    kPlayedTeamCopy,
    kWorshipped,
    kPrayed,
    kPickedFruit,
    kChatted,  // id: the channel
  };
  Kind kind;
  uint32_t id = 0;
  uint32_t count = 1;
  std::string words = {};  // what was said
};

// One feature of the game server. Each is a file in `handlers/` and a row of the list in Feature.cpp.
struct Feature {
  Handlers answers;
  void (*entered)(World& world, Reply& reply) = nullptr;  // a role has logged in
  void (*noticed)(World& world, Reply& reply, const Deed& deed) = nullptr;
  void (*newDay)(World& world, Reply& reply) = nullptr;  // at midnight, or unheard at the first login of a later day
  void (*adds)(World& world, uint64_t unitId, Values& values) = nullptr;  // to the role that plays or to a pet of it
  // Give a role, who plays meanwhile, its share of this feature: every new one, and the advanced one after that.
  void (*created)(World& world) = nullptr;
  void (*advanced)(World& world) = nullptr;
};

// The answer to a request that says nothing but its id, from a function that is also called unasked.
template <void (*answer)(World&, Reply&)>
void plainly(const Quen::Msg::CltMsg& /*request*/, World& world, Reply& reply) {
  answer(world, reply);
}

extern const Handlers centerServer;  // list, queue, pass
const Handlers& gameServer();        // what all features answer

void announceEntry(World& world, Reply& reply);
void announce(World& world, Reply& reply, const Deed& deed);
Values addedByFeatures(World& world, uint64_t unitId);

// One more role of the account: new, or far on in the game with everything open. Answers its id.
uint64_t addRole(World& world, const std::string& name, uint32_t job, uint32_t sex);
uint64_t addAdvancedRole(World& world);

}  // namespace practice
