/*
 * Checks when scene changes asked of the Director take place, and in which order scenes leave,
 * enter and die. Stages write a sign and their letter into one shared trace: '+' for entering, '-'
 * for leaving, '~' for being destroyed. The fixture puts 'a' on stage and empties the trace, so a
 * test's string tells only of its own changes. Asking changes nothing yet; the next step does.
 */
#include <string>
#include <thread>
#include <vector>

#include "engine/draw/Renderer.h"
#include "engine/scene/Actions.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

// Outside the fixture because destructors of stages write to it too, and some may run after a
// test's own members are gone.
std::string trace;

class Stage : public Scene {
 public:
  explicit Stage(char name) : name_(name) { scheduleUpdate(); }
  ~Stage() override { write('~'); }
  void onEnter() override {
    Scene::onEnter();
    write('+');
  }
  void onExit() override {
    Scene::onExit();
    write('-');
  }
  void update(float) override { ++updates; }
  void draw(Renderer&) override { drawn = name_; }

  int updates = 0;
  // Shared by all stages, so it holds the letter of whichever was drawn last.
  static inline char drawn = 0;

 private:
  void write(char what) {
    trace += what;
    trace += name_;
  }
  char name_;
};

class SceneDirector : public EngineTest {
 protected:
  void SetUp() override {
    first = make<Stage>('a');
    Director::get().runScene(first.get());
    step();
    trace.clear();
  }
  Director& director = Director::get();
  // Keeps 'a' alive; '~a' can only appear in tests that reset this.
  Ptr<Stage> first;
};

}  // namespace

TEST_F(SceneDirector, ChangesScenesAfterTheUpdates) {
  // Runs once, in the next step, and the push it asks for is carried out at the end of that same
  // step.
  first->schedule(Callback<float>([&](float) { director.pushScene(make<Stage>('b')); }), 0, 0, 0);
  step();
  EXPECT_EQ(trace, "-a+b");
  run(0.1);
  const int updates = first->updates;
  director.pushScene(make<Stage>('c'));
  step();
  director.replaceScene(make<Stage>('d'));
  EXPECT_EQ(trace, "-a+b-b+c");
  step();
  EXPECT_EQ(trace, "-a+b-b+c-c+d~c");
  EXPECT_EQ(first->updates, updates);
  trace.clear();
  director.popToRootScene();
  step();
  // 'd' leaves, 'a' enters, then both upper scenes die. 'b' has no '-' here because it left when
  // 'c' was pushed.
  EXPECT_EQ(trace, "-d+a~d~b");
  EXPECT_EQ(director.getRunningScene(), first.get());
  step();
  EXPECT_GT(first->updates, updates);
}

TEST_F(SceneDirector, TheLastOneAskedForWinsAndTheLastPopEndsTheGame) {
  director.pushScene(make<Stage>('b'));
  director.replaceScene(make<Stage>('c'));
  step();
  // 'b' dies without ever entering. 'c' took the place of 'a' instead of standing on it, so a
  // single pop empties the stack.
  EXPECT_EQ(trace, "-a+c~b");
  EXPECT_FALSE(director.hasEnded());
  director.popScene();
  step();
  EXPECT_TRUE(director.hasEnded());
}

TEST_F(SceneDirector, FadesWithTheNewSceneRunningFromTheStart) {
  const Ptr<Stage> next = make<Stage>('b');
  auto* button = Layer::create();
  button->setTouchEnabled(true);
  next->addChild(button);
  first.reset();
  director.fadeToScene(next.get(), 1);
  step();
  EXPECT_EQ(trace, "-a+b");
  EXPECT_EQ(director.getRunningScene(), next.get());
  run(0.4);
  EXPECT_EQ(Stage::drawn, 'a');
  // The step that made the change gave 'b' no update, so 0.4 s at 60 frames a second makes 24.
  EXPECT_EQ(next->updates, 24);
  run(0.2);
  EXPECT_EQ(Stage::drawn, 'b');
  EXPECT_TRUE(director.isFading());
  run(0.5);
  EXPECT_FALSE(director.isFading());
  EXPECT_EQ(trace, "-a+b~a");
}

TEST_F(SceneDirector, AFadeMayBeCutShortByTheNextChange) {
  director.fadeToScene(make<Stage>('b'), 1);
  run(0.1);
  director.fadeToScene(make<Stage>('c'), 1);
  run(0.1);
  first.reset();
  director.replaceScene(make<Stage>('d'));
  run(0.1);
  // '~a' must wait for the reset above. 'b', kept for the second fade's picture, is let go before
  // 'c' leaves.
  EXPECT_EQ(trace, "-a+b-b+c~a~b-c+d~c");
  EXPECT_FALSE(director.isFading());
}

TEST_F(SceneDirector, ScenesMayAskForTheNextChangeWhileTheyEnter) {
  struct Gate : Stage {
    Gate() : Stage('g') {}
    void onEnter() override {
      // Comes first so that '+g' is written before the request, which arrives in the middle of a
      // change and has to wait for that one to finish.
      Stage::onEnter();
      Director::get().replaceScene(make<Stage>('b'));
    }
  };
  director.replaceScene(make<Gate>());
  step();
  step();
  EXPECT_EQ(trace, "-a+g-g+b~g");
}

TEST_F(SceneDirector, CallsFromThreadsRunInOrderAlsoWhileStopped) {
  constexpr int kThreads = 4, kCalls = 500;
  director.stopAnimation();
  std::vector<int> last(kThreads, -1);
  int done = 0;
  std::vector<std::thread> threads;
  for (int t = 0; t < kThreads; ++t) {
    threads.emplace_back([&, t] {
      EXPECT_FALSE(director.isMainThread());
      for (int i = 0; i < kCalls; ++i) {
        // The calls run on the main thread alone, so the counters need no lock. They refer to
        // locals of this test, which is why it steps until all 2,000 are done.
        director.callOnMainThread([&, t, i] {
          EXPECT_TRUE(Director::get().isMainThread());
          EXPECT_EQ(last[static_cast<size_t>(t)], i - 1);
          last[static_cast<size_t>(t)] = i;
          ++done;
        });
      }
    });
  }
  const int updates = first->updates;
  while (done < kThreads * kCalls) step();
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(first->updates, updates);
  director.startAnimation();
  step();
  EXPECT_EQ(first->updates, updates + 1);
}
