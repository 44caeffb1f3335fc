#pragma once

#include <cstdint>
#include <vector>

#include "module/model/CCSvrMsg.h"

class QNSocketController;

// What the game asks by itself, such as the bag when the role enters. No tap would ask it again, so when a busy server
// refuses it or keeps silent, it is asked again after a while, a few times.
class OwnRequests {
 public:
  void sent(const Quen::Msg::CltMsg& request);  // keeps it if it is one of these
  void answered(const CCSvrMsg& answer);
  bool refused(int msgId);  // true when it had been asked again already: the player has been told once
  void askAgain(QNSocketController& socket);
  void forget() { waiting_.clear(); }

 private:
  struct Request {
    Quen::Msg::CltMsg message;
    int repeats = 0;
    bool refused = false;
    int64_t again = 0;  // when it is asked again
  };

  std::vector<Request> waiting_;  // the last one sent stands last
};
