#pragma once

#include <any>
#include <cstdint>
#include <map>
#include <random>
#include <set>
#include <string>
#include <typeindex>
#include <vector>

#include "pb/msg.pb.h"

namespace practice {

inline constexpr int64_t kHour = 3600;  // in seconds
inline constexpr int64_t kDay = 24 * kHour;

// Where the player may go, and how long the queue takes.
struct Center {
  Quen::Msg::SvrListRsp servers;
  uint32_t passId = 70001;
  int queueMilliseconds = 0;
  int turn = 0;  // counts who has joined or left: a pass is only for the last
};

// The one account that there is. Any name and password will do.
struct Account {
  uint32_t playerId = 10001;
  std::string name = "player";
};

struct Roles {
  std::vector<Quen::Msg::RoleQryRsp> all;
  std::vector<Quen::Msg::RoleQryRsp> others;  // of the players whom the computer runs: Others.h
  std::set<uint64_t> offline;                 // those of them who are not in the game
  uint64_t nextId = 900001;
  uint64_t playing = 0;  // the one in the game

  Quen::Msg::RoleQryRsp* find(uint64_t id);
};

// What one role has done today, as far as several features count it. A feature's own counts begin anew in its `newDay`.
struct Day {
  Day();

  Quen::Msg::RoleUseCountInfoRsp used;
};

// The others who walk about in the scene where the one who plays is.
struct Town {
  struct Other {
    uint32_t playerId = 0;
    Quen::Msg::OneInfo info;
    size_t step = 0;  // of its way through the scene, 0: not here
  };
  int visit = 0;  // counts the entries: what belongs to an earlier one has ended
  std::vector<Other> others;
  int stepMilliseconds = 3500;  // from one step of theirs to the next
};

struct Pet {
  Quen::Msg::PetInfo info;
  Quen::Msg::RoleQryRsp unit;  // it has attributes like a role
};

// What a role owns. A cell with the count 0 is empty; what lies beyond the list is not open yet.
struct Things {
  std::vector<Quen::Msg::PackageCell> bag;
  std::vector<Quen::Msg::PackageCell> depot;
  std::map<uint64_t, std::map<int, Quen::Msg::EquipDetail>> worn;  // by role or pet, then by slot
  std::vector<Pet> pets;
  uint64_t nextId = 5'000'001;

  Pet* findPet(uint64_t id);  // null when there is none
};

// All that the servers remember, in memory only: plain data that a test may set as it likes. Here stands what all
// features share. What is a feature's own is a struct in that feature's file, found by its type:
//   world.of<Auction>().bids …        one for the whole world
//   world.ofRole<Mailbox>().mails …   one for each role
struct World {
  World();

  Center center;
  Account account;
  Roles roles;
  Town town;
  std::map<uint64_t, Things> belongings;  // by role
  int64_t milliseconds = 0;               // since 1970; the server keeps it running
  int64_t timeZone = 0;                   // in seconds east of UTC

  int64_t now() const { return milliseconds / 1000; }
  int64_t day() const { return (now() + timeZone) / kDay; }  // since 1970
  int64_t millisecondsUntil(int hour) const;                 // the next time that it is so late; never 0
  uint32_t roll(uint32_t sides) { return static_cast<uint32_t>(dice_() % sides); }  // from 0; the same in every run

  Quen::Msg::RoleQryRsp* findOwnUnit(uint64_t id);  // the role that plays or one of its pets; else null
  // Of the role that plays; while none does, of nobody.
  Quen::Msg::RoleQryRsp& role();
  Things& things() { return belongings[roles.playing]; }
  Quen::Msg::InitPosition& start() { return ofRole<Quen::Msg::InitPosition>(); }  // where it enters the game
  Day& today() { return ofRole<Day>(); }

  template <class State>
  State& of() {
    return ofRole<State>(0);
  }
  template <class State>
  State& ofRole() {
    return ofRole<State>(roles.playing);
  }
  template <class State>
  State& ofRole(uint64_t roleId) {
    std::any& state = states_[{typeid(State), roleId}];
    return state.has_value() ? std::any_cast<State&>(state) : state.emplace<State>();
  }

 private:
  std::map<std::pair<std::type_index, uint64_t>, std::any> states_;
  std::minstd_rand dice_;
  Quen::Msg::RoleQryRsp nobody_;
};

}  // namespace practice
