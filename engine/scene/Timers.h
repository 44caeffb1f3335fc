#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/scene/Scheduler.h"

namespace engine {

// The scheduler behind the director. Every timer has an owner, whose pause rests it and whose end ends it:
// the callback's target, or the node that armed it.
class Timers : public Scheduler {
 public:
  static Timers& get();

  void schedule(Callback<float> call, float interval, int repeats, float delay) override;
  void unschedule(const Callback<float>& call) override;
  bool isScheduled(const Callback<float>& call) const override;
  void scheduleUpdate(Callback<float> call, int priority) override;
  void unscheduleUpdate(const Ref* target) override;
  void unscheduleAll(const Ref* target) override;
  void pause(const Ref* target) override;
  void resume(const Ref* target) override;
  void setTimeScale(float scale) override { scale_ = scale; }
  float getTimeScale() const override { return scale_; }

  void scheduleFor(const Ref* owner, Callback<float> call, float interval, int repeats, float delay);
  void unscheduleFor(const Ref* owner, const Callback<float>& call);

  void step(double seconds);
  void clear();

 private:
  struct Owner;
  struct Timer {
    std::shared_ptr<Owner> owner;
    Callback<float> call;
    double interval = 0;
    double left = 0;       // until the next call
    double sinceLast = 0;  // what the next call is told
    int repeats = kForever;
    int priority = 0;  // of updates
    bool gone = false;
  };
  using TimerPtr = std::shared_ptr<Timer>;
  struct Owner {
    const Ref* id = nullptr;
    Weak<const Ref> life;
    bool paused = false;
    std::vector<TimerPtr> timers;
    TimerPtr update;
  };

  std::shared_ptr<Owner> find(const Ref* id) const;
  std::shared_ptr<Owner> findOrAdd(const Ref* id);
  void drop(const TimerPtr& timer);
  void dropAll(const std::shared_ptr<Owner>& owner);
  void insertUpdate(TimerPtr update);
  void walk(const std::vector<TimerPtr>& timers, double seconds);
  void run(const TimerPtr& timer, double seconds);
  void tidy();

  std::unordered_map<const Ref*, std::shared_ptr<Owner>> owners_;
  std::vector<TimerPtr> updates_;   // by priority, then by coming
  std::vector<TimerPtr> arrivals_;  // updates that came during the walk
  std::vector<TimerPtr> timers_;    // by coming
  float scale_ = 1;
  bool walking_ = false;
  bool untidy_ = false;
};

}  // namespace engine
