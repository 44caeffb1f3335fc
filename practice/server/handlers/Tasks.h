#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "practice/server/Server.h"

namespace practice {

// How far a role is with its tasks.
struct TaskBook {
  size_t storyDone = 0;  // main tasks
  size_t dailyDone = 0;  // today
  std::set<uint32_t> branchesDone;
  std::vector<Quen::Msg::AcceptedTask> taken;
};

// For tests that are not about what a task asks for: it is done as if the role had done it.
void reachGoal(World& world, Reply& reply, uint32_t taskId);

}  // namespace practice
