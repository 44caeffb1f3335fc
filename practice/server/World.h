#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "pb/msg.pb.h"

namespace practice {

// Where the player may go, and how long the queue takes.
struct Center {
  Quen::Msg::SvrListRsp servers;
  uint32_t passId = 70001;
  int queueMilliseconds = 0;
};

// The one account that there is. Any name and password will do.
struct Account {
  uint32_t playerId = 10001;
  std::string name = "player";
};

struct Roles {
  std::vector<Quen::Msg::RoleQryRsp> all;
  std::vector<Quen::Msg::RoleQryRsp> others;  // of other players
  uint64_t nextId = 900001;
  uint64_t playing = 0;           // the one in the game
  Quen::Msg::InitPosition start;  // where a role enters the game

  Quen::Msg::RoleQryRsp* find(uint64_t id);
};

// What one role has done today, and which rewards of its VIP level it has.
struct Day {
  Day();

  Quen::Msg::RoleUseCountInfoRsp used;
  bool tiliTaken = false;
  bool vipRewardTaken = false;
  uint32_t vipRewardLevel = 0;  // of the rewards that one gets once
  int32_t loginDays = 1;        // in a row
  int32_t loginAwardsTaken = 0;
};

// How far a role is with its tasks.
struct TaskBook {
  size_t storyDone = 0;  // main tasks
  size_t dailyDone = 0;  // today
  std::set<uint32_t> branchesDone;
  std::vector<Quen::Msg::AcceptedTask> taken;
};

// The others who walk about in the scene where the one who plays is.
struct Town {
  Town();

  struct Other {
    uint32_t playerId = 0;
    Quen::Msg::OneInfo info;
    size_t step = 0;  // of its way through the scene, 0: not here
  };
  int visit = 0;  // counts the entries: what belongs to an earlier one has ended
  std::vector<Other> others;
  int stepMilliseconds = 3500;  // from one step of theirs to the next
};

// Values by attribute, for each role or pet.
struct Training {
  using Values = std::map<uint32_t, int32_t>;
  std::map<uint64_t, Values> kept;
  std::map<uint64_t, Values> rolled;  // until they are kept or forgotten
};

struct Pet {
  Quen::Msg::PetInfo info;
  Quen::Msg::RoleQryRsp unit;  // it has attributes like a role
};

// What a role owns. A cell with the count 0 is empty; what lies beyond the list is not open yet.
struct Things {
  Things();

  std::vector<Quen::Msg::PackageCell> bag;
  std::vector<Quen::Msg::PackageCell> depot;
  std::map<uint64_t, std::map<int, Quen::Msg::EquipDetail>> worn;  // by role or pet, then by slot
  std::vector<Pet> pets;
  std::vector<Quen::Msg::MysteryItemInfo> mysteryShop;
  uint64_t nextId = 5'000'001;
};

// All that the servers remember, in memory only: one struct a feature, plain data that a test may set as it likes.
struct World {
  World();

  Center center;
  Account account;
  Roles roles;
  Town town;
  std::map<uint64_t, Day> days;  // by role
  Training training;
  std::map<uint64_t, TaskBook> tasks;  // by role
  int taskMilliseconds = 4000;         // for each step towards a task's goal

  std::map<uint64_t, Things> belongings;  // by role

  // A role, or a pet of the one that plays.
  const Quen::Msg::RoleQryRsp* findUnit(uint64_t id);
  Things& things() { return belongings[roles.playing]; }
  Day& today() { return days[roles.playing]; }
};

}  // namespace practice
