#pragma once

#include <cstdint>

#include "engine/base/Callback.h"

namespace engine {
class Node;
}
namespace Quen::Msg {
class CltMsg;
}

// The way out of a room, a team copy or a guild battle. A busy server may refuse or take long. Then the player is let
// out all the same, but the server is asked once more, as it still counts him in.
class Leaving {
 public:
  // Sends the request. If `screen` is still there after a while, calls `leave`, which closes it.
  void ask(int msgId, Quen::Msg::CltMsg request, engine::Node* screen, engine::Callback<> leave);

  // The same for a room that no screen shows: he is out at once, and the server is asked again unless he is in another.
  void askUnseen(int msgId, Quen::Msg::CltMsg request, engine::Node* scene);

  // Whether the news that the player has left may mean what he was let out of, and not where he is now. True once.
  bool takeLateAnswer();

  // Whether a request is one of these, and the player is in no room any more: a refusal means nothing to him then.
  static bool isOver(int msgId);

 private:
  int64_t lateUntil_ = 0;  // in milliseconds
};
