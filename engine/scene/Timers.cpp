/*
 * Runs callbacks from step: first the updates by priority, then the timers in the order they were
 * armed. Each timer stands in a list that is walked and also with its owner, who is looked up by
 * address and carries the pause and the sign of life. Dropping a timer takes it from its owner at
 * once but only marks it for the walked lists, which tidy clears after the walk, so the indexes of
 * a running walk do not shift.
 */
#include "engine/scene/Timers.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// Sixty frames of a sixtieth make a second, whatever the rounding says.
constexpr double kEarly = 1e-4;

}  // namespace

void Timers::schedule(Callback<float> call, float interval, int repeats, float delay) {
  // Read first, since the move below may empty the callback before its target is asked for.
  const Ref* target = call.getTarget();
  scheduleFor(target, std::move(call), interval, repeats, delay);
}

void Timers::unschedule(const Callback<float>& call) { unscheduleFor(call.getTarget(), call); }

bool Timers::isScheduled(const Callback<float>& call) const {
  // Looks under the callback's own target and among timers only: updates, and timers armed for
  // another owner, are not found.
  const auto owner = find(call.getTarget());
  return owner && std::ranges::any_of(owner->timers, [&](const TimerPtr& timer) { return timer->call == call; });
}

void Timers::scheduleFor(const Ref* id, Callback<float> call, float interval, int repeats, float delay) {
  if (!call) return;
  unscheduleFor(id, call);
  auto timer = std::make_shared<Timer>();
  timer->owner = findOrAdd(id);
  timer->call = std::move(call);
  timer->interval = std::max(0.f, interval);
  // The first call waits for both: interval 0.5 and delay 1 give 1.5 seconds, and later calls come
  // every 0.5.
  timer->left = timer->interval + std::max(0.f, delay);
  timer->repeats = repeats;
  timer->owner->timers.push_back(timer);
  timers_.push_back(std::move(timer));
}

void Timers::unscheduleFor(const Ref* id, const Callback<float>& call) {
  const auto owner = find(id);
  if (!owner) return;
  const auto found = std::ranges::find_if(owner->timers, [&](const TimerPtr& timer) { return timer->call == call; });
  // The copy matters: drop erases the element that found points at.
  if (found != owner->timers.end()) drop(TimerPtr(*found));
}

void Timers::scheduleUpdate(Callback<float> call, int priority) {
  if (!call) return;
  const auto owner = findOrAdd(call.getTarget());
  if (const TimerPtr old = owner->update) {
    if (old->priority == priority && old->call == call) return;
    // Marked by hand, because drop could forget the owner, who is about to get the new update.
    old->gone = untidy_ = true;
  }
  auto update = std::make_shared<Timer>();
  update->owner = owner;
  update->call = std::move(call);
  update->priority = priority;
  owner->update = update;
  // Inserting by priority would shift the entries being walked, so updates that come during a walk
  // wait for tidy.
  walking_ ? arrivals_.push_back(std::move(update)) : insertUpdate(std::move(update));
}

void Timers::unscheduleUpdate(const Ref* target) {
  const auto owner = find(target);
  if (owner && owner->update) drop(TimerPtr(owner->update));
}

void Timers::unscheduleAll(const Ref* target) {
  if (const auto owner = find(target)) dropAll(owner);
}

void Timers::pause(const Ref* target) {
  if (const auto owner = find(target)) owner->paused = true;
}

void Timers::resume(const Ref* target) {
  if (const auto owner = find(target)) owner->paused = false;
}

std::shared_ptr<Timers::Owner> Timers::find(const Ref* id) const {
  const auto found = owners_.find(id);
  // A dead owner counts as absent, because a new object may have its address. The null id, for
  // callbacks without a target, has no life to check.
  if (found == owners_.end() || (id && !found->second->life)) return nullptr;
  return found->second;
}

std::shared_ptr<Timers::Owner> Timers::findOrAdd(const Ref* id) {
  if (auto owner = find(id)) return owner;
  // What stands there belonged to something that is gone and had the same address.
  if (const auto dead = owners_.find(id); dead != owners_.end()) dropAll(std::shared_ptr<Owner>(dead->second));
  auto owner = std::make_shared<Owner>();
  owner->id = id;
  owner->life = Weak<const Ref>(id);
  owners_[id] = owner;
  return owner;
}

void Timers::drop(const TimerPtr& timer) {
  timer->gone = untidy_ = true;
  const std::shared_ptr<Owner> owner = timer->owner;
  if (owner->update == timer) owner->update.reset();
  std::erase(owner->timers, timer);
  // An owner with nothing left is forgotten, and its pause with it; Node pauses again after arming
  // off stage.
  if (owner->update || !owner->timers.empty()) return;
  const auto found = owners_.find(owner->id);
  if (found != owners_.end() && found->second == owner) owners_.erase(found);
}

void Timers::dropAll(const std::shared_ptr<Owner>& owner) {
  while (!owner->timers.empty()) drop(TimerPtr(owner->timers.back()));
  if (owner->update) drop(TimerPtr(owner->update));
}

void Timers::insertUpdate(TimerPtr update) {
  const auto after =
      std::ranges::upper_bound(updates_, update->priority, {}, [](const TimerPtr& t) { return t->priority; });
  updates_.insert(after, std::move(update));
}

void Timers::step(double seconds) {
  if (walking_) return;
  walking_ = true;
  seconds *= scale_;
  walk(updates_, seconds);
  walk(timers_, seconds);
  walking_ = false;
  tidy();
}

void Timers::walk(const std::vector<TimerPtr>& timers, double seconds) {
  const size_t count = timers.size();  // what is armed meanwhile begins with the next frame
  for (size_t i = 0; i < count; ++i) {
    // A copy, because a callback may arm a timer and make the list reallocate.
    const TimerPtr timer = timers[i];
    const bool orphaned = timer->owner->id && !timer->owner->life;  // `run` drops it, also when it was resting
    if (!timer->gone && (orphaned || !timer->owner->paused)) run(timer, seconds);
  }
}

void Timers::run(const TimerPtr& timer, double seconds) {
  if (!timer->call || (timer->owner->id && !timer->owner->life)) return drop(timer);
  timer->sinceLast += seconds;
  timer->left -= seconds;
  if (timer->left > kEarly) return;
  const auto passed = static_cast<float>(timer->sinceLast);
  timer->sinceLast = 0;
  // Keeps its rhythm; calls missed in one long frame are not made up for.
  timer->left = timer->interval > 0 ? timer->interval + std::fmod(timer->left, timer->interval) : 0;
  // With interval 0.5, a timer 0.6 late is set to 0.5 - 0.1 = 0.4 and stays on its beat. One
  // 0.49999 late would be left with 0.00001 and be called again next frame, so it gets a whole
  // interval more.
  if (timer->left <= kEarly) timer->left += timer->interval;
  // The last call ends the timer first, so that the call may arm it again.
  const Callback<float> call = timer->call;
  // Keeps the owner alive through the call, even if the call gives up the last other reference.
  const Ptr<const Ref> owner = timer->owner->life.lock();
  // With repeats 2 the calls find 2, 1 and 0, three in all; kForever is negative and passes both
  // branches.
  if (timer->repeats == 0) {
    drop(timer);
  } else if (timer->repeats > 0) {
    --timer->repeats;
  }
  call(passed);
}

void Timers::tidy() {
  if (untidy_) {
    untidy_ = false;
    const auto gone = [](const TimerPtr& timer) { return timer->gone; };
    std::erase_if(updates_, gone);
    std::erase_if(arrivals_, gone);
    std::erase_if(timers_, gone);
  }
  for (TimerPtr& update : arrivals_) insertUpdate(std::move(update));
  arrivals_.clear();
}

void Timers::clear() {
  const auto owners = std::exchange(owners_, {});
  for (const auto& entry : owners) {
    for (const TimerPtr& timer : entry.second->timers) timer->gone = true;
    if (entry.second->update) entry.second->update->gone = true;
    // Breaks the circle of timer and owner.
    entry.second->timers.clear();
    entry.second->update.reset();
  }
  untidy_ = true;
  // During a walk the marks are enough: the walk skips marked timers, and step tidies up at its
  // end.
  if (!walking_) tidy();
  scale_ = 1;
}

}  // namespace engine
