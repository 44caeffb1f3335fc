#pragma once

#include <cstdint>

#include "engine/base/Clock.h"

// Keeps a double tap from sending twice what costs something. A request is pending until its answer, or for some
// seconds when none comes: a refusal doesn't say what it refuses.
class PendingRequest {
 public:
  bool isPending() const { return engine::clock::milliseconds() < until_; }
  void sent() { until_ = engine::clock::milliseconds() + kPatience; }
  void answered() { until_ = 0; }

 private:
  static constexpr int64_t kPatience = 3000;  // milliseconds

  int64_t until_ = 0;
};
