#pragma once

#include "engine/base/Callback.h"

namespace engine {

inline constexpr int kForever = -1;

// Calls back in time: `update`s every frame by priority (lower first), timers after their interval.
// Arming the same function of the same target again replaces its timer, also from inside its own call.
// Nodes use their own `schedule`, which rests while they are off stage; this is for objects that are no nodes.
class Scheduler {
 public:
  virtual ~Scheduler() = default;
  // First call after `delay` plus one full interval; then `repeats` more (kForever: until stopped).
  // Interval 0 is every frame.
  virtual void schedule(Callback<float> call, float interval = 0, int repeats = kForever, float delay = 0) = 0;
  virtual void unschedule(const Callback<float>& call) = 0;
  virtual bool isScheduled(const Callback<float>& call) const = 0;
  virtual void scheduleUpdate(Callback<float> call, int priority = 0) = 0;  // one for each target
  virtual void unscheduleUpdate(const Ref* target) = 0;
  virtual void unscheduleAll(const Ref* target) = 0;
  virtual void pause(const Ref* target) = 0;
  virtual void resume(const Ref* target) = 0;
  // All seconds are multiplied by this, actions included.
  virtual void setTimeScale(float scale) = 0;
  virtual float getTimeScale() const = 0;
};

}  // namespace engine
