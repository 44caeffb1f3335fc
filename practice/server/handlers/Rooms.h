#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "practice/server/Server.h"

namespace practice {

// The room of the role that plays. All others in it are run by the computer.
struct Room {
  uint64_t id = 0;  // 0: it is in none
  Quen::Msg::eRoomType type = Quen::Msg::ROOM_TYPE_MULTI_COPY;
  uint32_t copyId = 0;
  bool started = false;
  std::vector<Quen::Msg::MembInfo> members;

  Quen::Msg::MembInfo* find(uint64_t roleId);  // null when that is no member

  // Whether a request names this room, by whichever of type and id it has fields for.
  template <class Wish>
  bool isNamedBy(const Wish& wish) const {
    bool same = id != 0;
    if constexpr (requires { wish.roomid(); }) same = same && wish.roomid() == id;
    if constexpr (requires { wish.roomtype(); }) same = same && static_cast<int>(wish.roomtype()) == type;
    return same;
  }
};

// Like `reply.after`, but only while the role is still in the room in which it is now.
void laterInRoom(World& world, Reply& reply, int milliseconds, std::function<void(World&, Reply&)> act);
void inviteThePlayer(World& world, Reply& reply);  // into a room for the copy that suits the role

// What a room's start leads to.
void beginTeamCopy(World& world, Reply& reply);
void beginGuildBattle(World& world, Reply& reply);

}  // namespace practice
