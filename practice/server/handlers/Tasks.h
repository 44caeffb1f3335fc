#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "pb/msg.pb.h"

namespace practice {

// How far a role is with its tasks.
struct TaskBook {
  size_t storyDone = 0;  // main tasks
  size_t dailyDone = 0;  // today
  std::set<uint32_t> branchesDone;
  std::vector<Quen::Msg::AcceptedTask> taken;
  int stepMilliseconds = 4000;  // for each step towards a task's goal
};

}  // namespace practice
