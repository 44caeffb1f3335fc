/*
 * Changes nodes over time by turning elapsed seconds into a fraction of each action's duration.
 * `start` binds an action to a node, `advance` adds time and applies the fraction through
 * `progress`, and `stop` lets the node go. `advance` returns the seconds it had no use for, which
 * is how sequences and repeats pass the rest of a frame on. A step may run the game's own
 * functions, and these may stop or restart the action being advanced, so `start` and `stop` both
 * raise `run_`, and `advance` gives up when it finds it changed. The functions in `actions` build
 * the objects.
 */
#include "engine/scene/Actions.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/base/Log.h"
#include "engine/draw/ProgressBar.h"
#include "engine/draw/Sprite.h"

namespace engine {
namespace {

// Sixty frames of a sixtieth make a second, whatever the rounding says.
constexpr double kEarly = 1e-4;
// As a duration it spreads: a sequence that contains an endless repeat is infinitely long too.
constexpr float kEndless = std::numeric_limits<float>::infinity();

// Rounds to the nearest value and clamps, since a fraction above 1 would otherwise leave the range
// of a byte: 0 to 255 at 1.1 gives 281, held at 255. Halfway from 255 to 0 gives 128.
uint8_t mix(uint8_t from, uint8_t to, float t) {
  return static_cast<uint8_t>(std::clamp(std::lround(static_cast<float>(from) + (to - from) * t), 0L, 255L));
}

// A step from where the node is to an end value, by a function of the fraction. The end itself is exact.
Vec2 mix(Vec2 from, Vec2 to, float t) { return t == 1 ? to : from + (to - from) * t; }
float mix(float from, float to, float t) { return t == 1 ? to : from + (to - from) * t; }

// Sets an absolute place at each step, so what else moves the node meanwhile is overwritten,
// unlike with MoveBy.
class MoveTo : public Action {
 public:
  MoveTo(float seconds, Vec2 end) : Action(seconds), end_(end) {}
  Action* clone() const override { return make<MoveTo>(duration_, end_); }
  void start(Node* target) override {
    Action::start(target);
    begin_ = target->getPosition();
  }
  void progress(float t) override { target_->slideTo(mix(begin_, end_, t)); }

 private:
  Vec2 begin_, end_;
};

// What else moves the node meanwhile adds to it.
class MoveBy : public Action {
 public:
  MoveBy(float seconds, Vec2 offset) : Action(seconds), offset_(offset) {}
  Action* clone() const override { return make<MoveBy>(duration_, offset_); }
  Action* reverse() const override { return make<MoveBy>(duration_, offset_ * -1); }
  void start(Node* target) override {
    Action::start(target);
    begin_ = last_ = target->getPosition();
  }
  void progress(float t) override {
    // Where the node stands now, less where this action last put it, is what others have added.
    // With an offset of 100 from 0, the node is at 50 when t is 0.5; pushed to 60 from outside, it
    // makes `begin_` 10 and ends at 110.
    const Vec2 pushed = target_->getPosition() - last_;
    begin_ = begin_ + pushed;
    last_ = begin_ + offset_ * t;
    target_->slideTo(last_);
  }

 private:
  Vec2 offset_, begin_, last_;
};

// A cubic curve that starts at the origin, so the start's own term is zero and left out. The
// caller passes the points relative to the start and adds it back. At t = 0.5 the weights are
// 0.375, 0.375 and 0.125.
Vec2 bezierAt(Vec2 control1, Vec2 control2, Vec2 end, float t) {
  const float rest = 1 - t;
  return control1 * (3 * rest * rest * t) + control2 * (3 * rest * t * t) + end * (t * t * t);
}

class BezierTo : public Action {
 public:
  BezierTo(float seconds, Vec2 control1, Vec2 control2, Vec2 end)
      : Action(seconds), control1_(control1), control2_(control2), end_(end) {}
  Action* clone() const override { return make<BezierTo>(duration_, control1_, control2_, end_); }
  void start(Node* target) override {
    Action::start(target);
    begin_ = target->getPosition();
  }
  void progress(float t) override {
    // The end is taken as it is, since adding `begin_` back to a difference can be off by a
    // rounding.
    target_->slideTo(t == 1 ? end_ : begin_ + bezierAt(control1_ - begin_, control2_ - begin_, end_ - begin_, t));
  }

 private:
  Vec2 begin_, control1_, control2_, end_;
};

class ScaleTo : public Action {
 public:
  ScaleTo(float seconds, Vec2 end) : Action(seconds), end_(end) {}
  Action* clone() const override { return make<ScaleTo>(duration_, end_); }
  void start(Node* target) override {
    Action::start(target);
    // The vector carries the two scales, so a node that is stretched unevenly reaches the end on
    // each axis by its own way.
    begin_ = {target->getScaleX(), target->getScaleY()};
  }
  void progress(float t) override {
    const Vec2 now = mix(begin_, end_, t);
    target_->setScale(now.x, now.y);
  }

 private:
  Vec2 begin_, end_;
};

class RotateTo : public Action {
 public:
  RotateTo(float seconds, float end) : Action(seconds), end_(end) {}
  Action* clone() const override { return make<RotateTo>(duration_, end_); }
  void start(Node* target) override {
    Action::start(target);
    // Full turns are taken off first, or a node at 370 degrees would spin back a whole turn to
    // reach 10. The sign stays, and the shorter way isn't looked for: from 350 to 0 it turns back
    // by 350.
    begin_ = {std::fmod(target->getRotationX(), 360.f), std::fmod(target->getRotationY(), 360.f)};
  }
  void progress(float t) override { target_->setRotation(mix(begin_.x, end_, t), mix(begin_.y, end_, t)); }

 private:
  Vec2 begin_;
  float end_;
};

class RotateBy : public Action {
 public:
  RotateBy(float seconds, float turn) : Action(seconds), turn_(turn) {}
  Action* clone() const override { return make<RotateBy>(duration_, turn_); }
  Action* reverse() const override { return make<RotateBy>(duration_, -turn_); }
  void start(Node* target) override {
    Action::start(target);
    begin_ = {target->getRotationX(), target->getRotationY()};
  }
  // Counts from the angles read at the start and keeps full turns, so 720 gives two rounds.
  // Rotation that others set meanwhile is overwritten.
  void progress(float t) override { target_->setRotation(begin_.x + turn_ * t, begin_.y + turn_ * t); }

 private:
  Vec2 begin_;
  float turn_;
};

// Like the other actions that know only their end value, it has no `reverse` of its own: the
// beginning is read at the start, so the base logs and gives null.
class FadeTo : public Action {
 public:
  FadeTo(float seconds, uint8_t end) : Action(seconds), end_(end) {}
  Action* clone() const override { return make<FadeTo>(duration_, end_); }
  void start(Node* target) override {
    Action::start(target);
    begin_ = target->getOpacity();
  }
  void progress(float t) override { target_->setOpacity(mix(begin_, end_, t)); }

 protected:
  uint8_t begin_ = 0, end_;
};

class FadeOut : public FadeTo {
 public:
  explicit FadeOut(float seconds) : FadeTo(seconds, 0) {}
  Action* clone() const override { return make<FadeOut>(duration_); }
  Action* reverse() const override { return actions::fadeIn(duration_); }
};

// Comes out of nothing, whatever the node showed before.
class FadeIn : public FadeTo {
 public:
  explicit FadeIn(float seconds) : FadeTo(seconds, 255) {}
  Action* clone() const override { return make<FadeIn>(duration_); }
  Action* reverse() const override { return actions::fadeOut(duration_); }
  void start(Node* target) override {
    // Passes over `FadeTo::start`, which would take the present opacity as the beginning.
    Action::start(target);
    begin_ = 0;
  }
};

class Blink : public Action {
 public:
  Blink(float seconds, int times) : Action(seconds), times_(std::max(1, times)) {}
  Action* clone() const override { return make<Blink>(duration_, times_); }
  Action* reverse() const override { return clone(); }
  void progress(float t) override {
    const float turn = t * static_cast<float>(times_);
    // Each blink hides the node for its first half and shows it for its second. With 2 times, t =
    // 0.1 gives 0.2 and hides, t = 0.3 gives 0.6 and shows. At t = 1 the fraction is 0 again,
    // which would hide the node, hence the extra test.
    target_->setVisible(t == 1 || turn - std::floor(turn) >= 0.5f);
  }
  void stop() override {
    // Must come before `Action::stop`, which clears `target_`; a second stop finds it null. The
    // node ends visible even if it was hidden before the start.
    if (target_) target_->setVisible(true);  // also when it ends early
    Action::stop();
  }

 private:
  int times_;
};

class Delay : public Action {
 public:
  explicit Delay(float seconds) : Action(seconds) {}
  Action* clone() const override { return make<Delay>(duration_); }
  Action* reverse() const override { return clone(); }
};

class Animate : public Action {
 public:
  // The base is built before the members, so the duration is read before the animation is moved
  // away.
  explicit Animate(Animation animation) : Action(animation.duration()), animation_(std::move(animation)) {}
  Action* clone() const override { return make<Animate>(animation_); }
  Action* reverse() const override {
    Animation backwards = animation_;
    std::ranges::reverse(backwards.frames);
    return make<Animate>(std::move(backwards));
  }
  void start(Node* target) override {
    Action::start(target);
    sprite_ = dynamic_cast<Sprite*>(target);
    // Matches no index, so that a new run sets its first picture even if the last run ended on the
    // same one.
    shown_ = -1;
    if (!sprite_) log("a frame animation was started on a node that is no sprite: nothing to see");
  }
  void progress(float t) override {
    const int count = static_cast<int>(animation_.frames.size());
    // The small addition makes up for a fraction rounded to just below a border, and the minimum
    // covers t = 1, where 4 pictures would give index 4. Without pictures the result is -1 and the
    // next line returns.
    const int now = std::min(static_cast<int>(t * static_cast<float>(count) + 1e-3f), count - 1);
    if (!sprite_ || now == shown_ || now < 0) return;
    shown_ = now;
    sprite_->setFrame(animation_.frames[static_cast<size_t>(now)].get());
  }

 private:
  Animation animation_;
  Sprite* sprite_ = nullptr;
  int shown_ = -1;
};

// Without `from_` it begins at whatever the bar shows when it starts. With it the beginning is
// known in advance, which makes a way back possible: 20 to 80 turns into 80 to 20.
class ProgressTo : public Action {
 public:
  ProgressTo(float seconds, std::optional<float> begin, float end) : Action(seconds), from_(begin), end_(end) {}
  Action* clone() const override { return make<ProgressTo>(duration_, from_, end_); }
  Action* reverse() const override {
    return from_ ? make<ProgressTo>(duration_, std::optional<float>(end_), *from_) : Action::reverse();
  }
  void start(Node* target) override {
    Action::start(target);
    bar_ = dynamic_cast<ProgressBar*>(target);
    begin_ = from_.value_or(bar_ ? bar_->getPercent() : 0);
    if (!bar_) log("a progress action was started on a node that is no progress bar: nothing to see");
  }
  void progress(float t) override {
    if (bar_) bar_->setPercent(mix(begin_, end_, t));
  }

 private:
  std::optional<float> from_;
  float begin_ = 0, end_;
  ProgressBar* bar_ = nullptr;
};

// Something that is done at once.
class Instant : public Action {
 public:
  explicit Instant(Callback<Node*> function) : function_(std::move(function)) {}
  Action* clone() const override { return make<Instant>(function_); }
  // A function can't be undone, so the way back calls it again just as it is.
  Action* reverse() const override { return clone(); }
  void progress(float) override { function_(target_); }

 private:
  Callback<Node*> function_;
};

class Visibility : public Action {
 public:
  explicit Visibility(bool visible) : visible_(visible) {}
  Action* clone() const override { return make<Visibility>(visible_); }
  Action* reverse() const override { return make<Visibility>(!visible_); }
  void progress(float) override { target_->setVisible(visible_); }

 private:
  bool visible_;
};

// --- actions made of actions

// Driven by an easing, a combined action goes on to where the fraction says; it can't go back.
class Combined : public Action {
 public:
  using Action::Action;
  void start(Node* target) override {
    Action::start(target);
    reached_ = 0;
  }
  // Needed only when a fraction drives the action: the classes below override `advance` and take
  // plain seconds there. The fraction is turned back into seconds, and only those not yet handed
  // on are passed. With a duration of 2, t = 0.5 advances by 1 second, a following 0.4 does
  // nothing, and t = 1 advances by the other second.
  void progress(float t) override {
    const float until = t * duration_;
    // The end goes through even when no time is left, so that steps that take no time still get
    // their turn.
    if (until <= reached_ && t < 1) return;
    const float seconds = std::max(0.f, until - reached_);
    reached_ = until;
    if (!isDone()) advance(seconds);
  }

 private:
  float reached_ = 0;
};

class Sequence : public Combined {
 public:
  explicit Sequence(std::vector<Ptr<Action>> steps) : Combined(lengthOf(steps)), steps_(std::move(steps)) {}
  Action* clone() const override { return make<Sequence>(copies(false)); }
  Action* reverse() const override {
    std::vector<Ptr<Action>> steps = copies(true);
    std::ranges::reverse(steps);
    return make<Sequence>(std::move(steps));
  }

  void start(Node* target) override {
    Combined::start(target);
    next_ = 0;
    // Only the first step starts now. The others wait for their turn, because they read their
    // beginnings from the node as the steps before have left it.
    if (!steps_.empty()) steps_[0]->start(target);
  }

  void stop() override {
    // Only the step at `next_` is running; those before it were stopped as they ended. After the
    // last one, `next_` equals the size and there is nothing to stop.
    if (next_ < steps_.size()) steps_[next_]->stop();
    Combined::stop();
  }

  // Time left over from one step goes into the next: 0.5 seconds given to a step of 0.3 leave 0.2
  // for the one behind it. The loop goes on even with 0 left, so a call that follows a finished
  // move runs in the same frame. An empty sequence is done at once and returns all its time.
  float advance(float seconds) override {
    while (next_ < steps_.size()) {
      // Keeps the step alive until its turn is over, whatever its own code lets go of.
      const Ptr<Action> step = steps_[next_];
      const unsigned run = run_;
      seconds = step->advance(seconds);
      // After a change of `run_` the members belong to another start, or to none, and are left
      // alone. A step that isn't done has used up all the time.
      if (run != run_ || !step->isDone()) return 0;
      step->stop();
      if (run != run_) return 0;
      if (++next_ < steps_.size()) steps_[next_]->start(target_);
    }
    done_ = true;
    return seconds;
  }

 private:
  static float lengthOf(const std::vector<Ptr<Action>>& steps) {
    float seconds = 0;
    for (const Ptr<Action>& step : steps) seconds += step->getDuration();
    return seconds;
  }
  std::vector<Ptr<Action>> copies(bool reversed) const {
    std::vector<Ptr<Action>> steps;
    for (const Ptr<Action>& step : steps_) {
      // A step without a way back gives null and is left out, so the reversed sequence can be
      // shorter.
      if (Action* copy = reversed ? step->reverse() : step->clone()) steps.emplace_back(copy);
    }
    return steps;
  }

  std::vector<Ptr<Action>> steps_;
  size_t next_ = 0;
};

class Together : public Combined {
 public:
  explicit Together(std::vector<Ptr<Action>> actions) : Combined(lengthOf(actions)), actions_(std::move(actions)) {}
  Action* clone() const override { return copy(false); }
  Action* reverse() const override { return copy(true); }

  void start(Node* target) override {
    Combined::start(target);
    for (const Ptr<Action>& action : actions_) action->start(target);
    running_.assign(actions_.size(), true);
  }

  void stop() override {
    for (size_t i = 0; i < running_.size(); ++i) {
      // Those that ended earlier were stopped by `advance` already.
      if (running_[i]) actions_[i]->stop();
    }
    Combined::stop();
  }

  // Each running action gets the same time, and the smallest rest is what the whole group has
  // left. With 0.2 and 0.5 seconds to go, a frame of 0.6 leaves 0.4 and 0.1, so 0.1 is passed on.
  // An empty group is done at once.
  float advance(float seconds) override {
    float left = seconds;
    bool all = true;
    const unsigned run = run_;
    for (size_t i = 0; i < actions_.size(); ++i) {
      if (!running_[i]) continue;
      left = std::min(left, actions_[i]->advance(seconds));
      if (run != run_) return 0;
      // Marked before the action is stopped below, so that a stop of the whole group from there
      // doesn't stop it a second time.
      running_[i] = !actions_[i]->isDone();
      all = all && !running_[i];
      if (!running_[i]) actions_[i]->stop();
    }
    done_ = all;
    return all ? left : 0;
  }

 private:
  static float lengthOf(const std::vector<Ptr<Action>>& actions) {
    float seconds = 0;
    for (const Ptr<Action>& action : actions) seconds = std::max(seconds, action->getDuration());
    return seconds;
  }
  Action* copy(bool reversed) const {
    std::vector<Ptr<Action>> actions;
    for (const Ptr<Action>& action : actions_) {
      if (Action* each = reversed ? action->reverse() : action->clone()) actions.emplace_back(each);
    }
    return make<Together>(std::move(actions));
  }

  std::vector<Ptr<Action>> actions_;
  std::vector<bool> running_;
};

class Repeat : public Combined {
 public:
  // The length is worked out from `inner` before the member takes it over, as the base is built
  // first.
  Repeat(Ptr<Action> inner, int times)
      : Combined(times == kForever ? kEndless : inner->getDuration() * static_cast<float>(times)),
        inner_(std::move(inner)),
        times_(times) {}
  Action* clone() const override { return make<Repeat>(inner_->clone(), times_); }
  Action* reverse() const override {
    Action* inner = inner_->reverse();
    // Null when the inner action has no way back; a group around it then leaves it out.
    return inner ? make<Repeat>(inner, times_) : nullptr;
  }

  void start(Node* target) override {
    Combined::start(target);
    left_ = times_;
    // With 0 times the inner action is neither started nor stopped, and the first `advance` ends
    // with all its time left.
    if (left_ != 0) inner_->start(target);
  }

  void stop() override {
    if (left_ != 0) inner_->stop();
    Combined::stop();
  }

  // Carries the rest of a round into the next one. Rounds of 0.001 seconds in a frame of 0.5 stop
  // at the limit of 100, and about 0.4 seconds are dropped.
  float advance(float seconds) override {
    // A round may be very short and a frame very long: what a frame can't do is left out.
    for (int round = 0; left_ != 0 && round < 100; ++round) {
      const unsigned run = run_;
      seconds = inner_->advance(seconds);
      if (run != run_ || !inner_->isDone()) return 0;
      inner_->stop();
      if (run != run_) return 0;
      // Only a count above zero goes down; a negative one would go on without end.
      if (left_ > 0) --left_;
      // A new start reads the node afresh, so a repeated `moveBy` goes on from where the last
      // round ended.
      if (left_ != 0) inner_->start(target_);
      // Rounds that take no time: one a frame.
      if (left_ != 0 && (seconds <= 0 || inner_->getDuration() <= 0)) return 0;
    }
    // Also reached with rounds still to go, when the limit ended the loop; the next frame then
    // carries on.
    done_ = left_ == 0;
    return done_ ? seconds : 0;
  }

 private:
  Ptr<Action> inner_;
  int times_;
  int left_ = 0;
};

// Leaves out what is missing, so that one picture that can't be found doesn't end all the rest.
std::vector<Ptr<Action>> present(const std::vector<Action*>& actions) {
  std::vector<Ptr<Action>> result;
  for (Action* action : actions) {
    if (action) result.emplace_back(action);
  }
  return result;
}

}  // namespace

Action* Action::reverse() const {
  log("an action without a way back was reversed: nothing happens");
  return nullptr;
}

void Action::start(Node* target) {
  target_ = target;
  elapsed_ = 0;
  done_ = false;
  // Tells an `advance` that is still under way further up the stack that its run is over.
  ++run_;
}

void Action::stop() {
  // Until the next start there is no node to act on, so `progress` must not be called.
  target_ = nullptr;
  ++run_;
}

float Action::advance(float seconds) {
  elapsed_ += seconds;
  const double left = elapsed_ - duration_;
  // A remainder within `kEarly` counts as the end: with a duration of 1, an elapsed 0.99995
  // already gives a fraction of exactly 1. A duration of 0 ends at its first call, so the division
  // below isn't reached with it.
  const bool last = left >= -kEarly;
  const unsigned run = run_;
  progress(last ? 1 : static_cast<float>(elapsed_ / duration_));
  // After a restart from inside `progress`, `done_` belongs to the new run and must stay false.
  if (run != run_ || !last) return 0;
  done_ = true;
  // With a duration of 1, an elapsed 1.02 returns 0.02 for whatever comes next; ending slightly
  // early returns 0, not a negative rest.
  return static_cast<float>(std::max(0.0, left));
}

namespace actions {

Action* moveTo(float seconds, Vec2 position) { return make<MoveTo>(seconds, position); }
Action* moveBy(float seconds, Vec2 offset) { return make<MoveBy>(seconds, offset); }
Action* bezierTo(float seconds, Vec2 control1, Vec2 control2, Vec2 end) {
  return make<BezierTo>(seconds, control1, control2, end);
}
Action* scaleTo(float seconds, float scale) { return scaleTo(seconds, scale, scale); }
Action* scaleTo(float seconds, float x, float y) { return make<ScaleTo>(seconds, Vec2{x, y}); }
Action* rotateTo(float seconds, float degrees) { return make<RotateTo>(seconds, degrees); }
Action* rotateBy(float seconds, float degrees) { return make<RotateBy>(seconds, degrees); }
Action* fadeTo(float seconds, uint8_t opacity) { return make<FadeTo>(seconds, opacity); }
Action* fadeIn(float seconds) { return make<FadeIn>(seconds); }
Action* fadeOut(float seconds) { return make<FadeOut>(seconds); }
Action* blink(float seconds, int times) { return make<Blink>(seconds, times); }
Action* delay(float seconds) { return make<Delay>(seconds); }

Action* animate(Animation animation) {
  // Done before the Animate is built, so that its duration and its picture index come from the
  // same list without gaps.
  std::erase_if(animation.frames, [](const Ptr<SpriteFrame>& frame) { return !frame; });
  return make<Animate>(std::move(animation));
}

Action* progressTo(float seconds, float percent) { return make<ProgressTo>(seconds, std::nullopt, percent); }
Action* progressFromTo(float seconds, float from, float to) {
  return make<ProgressTo>(seconds, std::optional<float>(from), to);
}

Action* show() { return make<Visibility>(true); }
Action* hide() { return make<Visibility>(false); }
Action* removeSelf(bool cleanup) {
  return callWithNode(Callback<Node*>([cleanup](Node* node) { node->removeFromParent(cleanup); }));
}
Action* call(Callback<> function) {
  return callWithNode(Callback<Node*>([function = std::move(function)](Node*) { function(); }));
}
Action* callWithNode(Callback<Node*> function) { return make<Instant>(std::move(function)); }

Action* sequence(std::vector<Action*> steps) { return make<Sequence>(present(steps)); }
Action* together(std::vector<Action*> all) { return make<Together>(present(all)); }
Action* repeat(Action* action, int times) {
  // Null stays null, which a group around it drops. Negative times become 0, an action that ends
  // at once.
  return action ? make<Repeat>(Ptr<Action>(action), std::max(0, times)) : nullptr;
}
Action* repeatForever(Action* action) { return action ? make<Repeat>(Ptr<Action>(action), kForever) : nullptr; }

}  // namespace actions
}  // namespace engine
