/*
 * Checks when the scheduler calls timers and updates, and what happens as these come, go or rest.
 * Ticker is a bare target that counts its calls and adds up the seconds it is told, while
 * Clockwork does the same for nodes. A test arms a callback, lets frames of 1/60 s pass and
 * compares the counts. Arming the same callback again replaces its timer.
 */
#include <string>
#include <vector>

#include "engine/scene/Scheduler.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

class Ticker : public Ref {
 public:
  void tick(float seconds) {
    ++ticks;
    told += seconds;
    // Called after counting, so a test can arm or stop the timer from inside its own call.
    if (onTick) onTick();
  }
  void update(float) { ++updates; }
  int ticks = 0;
  int updates = 0;
  float told = 0;
  std::function<void()> onTick;
};

class SceneTimers : public EngineTest {
 protected:
  Scheduler& scheduler = Director::get().getScheduler();
  Ptr<Ticker> ticker = make<Ticker>();
  // Made from the ticker and so declared after it. The same callback is used for arming and for
  // stopping.
  Callback<float> tick{ticker.get(), &Ticker::tick};
};

}  // namespace

TEST_F(SceneTimers, CallAfterWholeIntervals) {
  struct Case {
    const char* what;
    float interval;
    int repeats;
    float delay;
    double seconds;
    int ticks;
  };
  // Repeats are calls after the first, so 3 gives 4 ticks. With a delay of 1 and an interval of
  // 0.5 the first call is due at 1.5 s and the second at 2 s: none by 1.45, two by 2.
  const Case cases[] = {
      {"not before the first interval is over", 1, kForever, 0, 59.0 / 60, 0},
      {"right at its end", 1, kForever, 0, 1, 1},
      {"keeping the rhythm", 0.1f, kForever, 0, 10, 100},
      {"after the delay and one interval", 0.5f, kForever, 1, 1.45, 0},
      {"after the delay and one interval", 0.5f, kForever, 1, 2, 2},
      {"every frame", 0, kForever, 0, 1, 60},
      {"once after a delay", 0, 0, 0.5f, 5, 1},
      {"three more times", 0.1f, 3, 0, 5, 4},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    ticker->ticks = 0;
    scheduler.schedule(tick, c.interval, c.repeats, c.delay);
    run(c.seconds);
    EXPECT_EQ(ticker->ticks, c.ticks);
    scheduler.unschedule(tick);
  }
}

TEST_F(SceneTimers, TellTheTimeThatPassedAndSkipWhatALongFrameMissed) {
  scheduler.schedule(tick, 0.1f);
  // Ten intervals pass in this one frame, but only one call is made. The rhythm stays: the next is
  // due at 1.1, not at 1.15.
  step(1.05);
  EXPECT_EQ(ticker->ticks, 1);
  step(0.05);
  EXPECT_EQ(ticker->ticks, 2);
  EXPECT_NEAR(ticker->told, 1.1, 1e-4);
}

TEST_F(SceneTimers, MayBeArmedAgainInTheirOwnCall) {
  // The last call of a timer arms the next one.
  ticker->onTick = [&] { scheduler.schedule(tick, 0, 0, 0.5f); };
  // Called by hand, this arms the first timer without counting a tick. The ticks then come at 0.5,
  // 1, 1.5 and 2 s.
  ticker->onTick();
  run(2);
  EXPECT_EQ(ticker->ticks, 4);
  // A repeating one is replaced, not doubled.
  scheduler.schedule(tick, 0.1f);
  run(2);
  // One tick after 0.1 s, whose call puts the half-second timer in place of the repeating one;
  // then three more, at 0.6, 1.1 and 1.6 s.
  EXPECT_EQ(ticker->ticks, 4 + 1 + 3);
  ticker->onTick = [&] { scheduler.unschedule(tick); };
  run(2);
  EXPECT_EQ(ticker->ticks, 9);
  EXPECT_FALSE(scheduler.isScheduled(tick));
}

TEST_F(SceneTimers, UpdateByPriorityAlsoWhileTheyComeAndGo) {
  std::string trace;
  std::vector<Ptr<Ticker>> owners;
  const auto add = [&](int priority, std::function<void()> call) {
    // The owners keep the targets alive; each update gets a target of its own.
    owners.push_back(make<Ticker>());
    scheduler.scheduleUpdate(Callback<float>(owners.back().get(), [call = std::move(call)](float) { call(); }),
                             priority);
    return owners.back().get();
  };
  add(2, [&] { trace += '2'; });
  const Ticker* victim = add(1, [&] { trace += '1'; });
  bool first = true;
  add(-1, [&] {
    trace += 'm';
    if (!std::exchange(first, false)) return;
    scheduler.unscheduleUpdate(victim);
    add(0, [&] { trace += '0'; });
  });
  step();
  // Lower priorities go first. '1' is taken out before its turn and stays silent, while '0', added
  // during the walk, waits for the next step.
  EXPECT_EQ(trace, "m2");
  step();
  EXPECT_EQ(trace, "m2m02");
}

TEST_F(SceneTimers, RestWhilePausedAndEndWithTheirTarget) {
  scheduler.schedule(tick);
  scheduler.scheduleUpdate(Callback<float>(ticker.get(), &Ticker::update));
  scheduler.pause(ticker.get());
  run(0.5);
  EXPECT_EQ(ticker->ticks + ticker->updates, 0);
  scheduler.resume(ticker.get());
  scheduler.setTimeScale(0.5f);
  run(0.5);
  EXPECT_EQ(ticker->ticks, 30);
  EXPECT_EQ(ticker->updates, 30);
  // The time scale changes the seconds told, not the number of frames: 30 calls add up to 0.25 s.
  EXPECT_NEAR(ticker->told, 0.25, 1e-3);
  const Weak<Ticker> gone(ticker);
  // This was the last reference: neither the callback nor the scheduler keeps the target alive,
  // and the steps that follow must cope without it.
  ticker.reset();
  run(0.1);
  EXPECT_FALSE(gone);
}

TEST_F(SceneTimers, OfNodesRunOnlyOnStage) {
  struct Clockwork : Node {
    void tick() { ++ticks; }
    void update(float) override { ++updates; }
    int ticks = 0, updates = 0;
  };
  const Ptr<Clockwork> node = make<Clockwork>();
  node->schedule(&Clockwork::tick, 0.1f);
  node->scheduleUpdate();
  run(1);
  EXPECT_EQ(node->ticks + node->updates, 0);
  Scene* scene = runEmptyScene();
  scene->addChild(node.get());
  run(1);
  // The second spent off stage does not count towards the interval, so there is no burst of late
  // ticks.
  EXPECT_EQ(node->ticks, 10);
  EXPECT_EQ(node->updates, 60);
  node->unschedule(&Clockwork::tick);
  node->unscheduleUpdate();
  run(1);
  EXPECT_EQ(node->ticks, 10);
  EXPECT_EQ(node->updates, 60);
}
