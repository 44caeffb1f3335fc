/*
 * Checks whom the dispatcher asks about a touch, in which order, and who hears of the rest of it.
 * Delegates write their letter and a sign: '?' when asked, '~' for a move, '!' for the end, 'x'
 * for a cancel. A delegate that claims a finger gets its later calls, and one that also swallows
 * keeps it from those behind. The fixture registers them with the running scene's dispatcher.
 */
#include <functional>
#include <string>

#include "engine/scene/Touch.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

class Delegate : public Node {
 public:
  Delegate(std::string& trace, char name, bool claiming) : claims(claiming), trace_(trace), name_(name) {}
  bool onTouchBegan(const Touch&) override {
    write('?');
    // Taken out before it is called, so it runs for one touch only and may safely be set anew from
    // within.
    if (const auto call = std::exchange(onBegan, nullptr)) call();
    return claims;
  }
  void onTouchMoved(const Touch& touch) override {
    write('~');
    // Adds up over all fingers.
    moved = moved + touch.delta();
  }
  void onTouchEnded(const Touch&) override { write('!'); }
  void onTouchCancelled(const Touch&) override { write('x'); }

  bool claims;
  Vec2 moved;
  std::function<void()> onBegan;  // once

 private:
  void write(char what) {
    trace_ += name_;
    trace_ += what;
  }
  std::string& trace_;
  char name_;
};

class SceneTouch : public EngineTest {
 protected:
  void SetUp() override { scene = runEmptyScene(); }
  Delegate* add(char name, int priority, bool claims = false, bool swallows = false) {
    auto* node = make<Delegate>(trace, name, claims);
    scene->addChild(node);
    touches.add(node, priority, swallows);
    return node;
  }
  std::string tapped() {
    trace.clear();
    tap({5, 5});
    return trace;
  }
  TouchDispatcher& touches = Director::get().getTouchDispatcher();
  Scene* scene = nullptr;
  std::string trace;
};

}  // namespace

TEST_F(SceneTouch, AsksByPriorityThenTheLatestFirst) {
  add('a', 0);
  add('b', 0);
  Delegate* c = add('c', 5);
  add('d', -5);
  // Lower numbers are asked first; among equals the one added last, so 'b' comes before 'a'.
  EXPECT_EQ(tapped(), "d?b?a?c?");
  touches.setPriority(c, -9);
  EXPECT_EQ(touches.getPriority(c), -9);
  EXPECT_EQ(tapped(), "c?d?b?a?");
}

TEST_F(SceneTouch, GoesOnUntilSomebodySwallows) {
  add('a', 3);
  add('b', 2, true, true);
  add('c', 1, true, false);
  add('d', 0, false, true);  // would swallow, but doesn't claim
  trace.clear();
  drag({0, 0}, {10, 20}, 0.01);
  // 'd' does not claim, so its swallowing has no effect. 'c' claims but lets the touch pass. 'b'
  // claims and swallows, so 'a' is never asked.
  EXPECT_EQ(trace, "d?c?b?c~b~c!b!");
}

TEST_F(SceneTouch, DelegatesComeGoAndChangePriorityDuringTheWalk) {
  Delegate* leaver = add('l', 3, true);
  Delegate* mover = add('m', 4);
  Delegate* last = add('z', 5, true);
  Delegate* first = add('a', 1);
  first->onBegan = [&] {
    touches.remove(leaver);
    touches.setPriority(mover, 9);  // is still asked once
    add('n', 2, true, true);        // waits for the next touch
  };
  // 'l' is gone before its turn. 'm' is still asked in its old place, before 'z', although its new
  // priority is 9.
  EXPECT_EQ(tapped(), "a?m?z?z!");
  touches.remove(last);
  // 'n' now takes part and swallows the touch, so 'm' behind it is not asked.
  EXPECT_EQ(tapped(), "a?n?n!");
  EXPECT_FALSE(touches.contains(leaver));
}

TEST_F(SceneTouch, SomeOfTheClaimersCanLoseAFinger) {
  add('a', 0, true);
  const Delegate* b = add('b', 1, true);
  press({5, 5});
  touches.cancelFor([b](const Node& claimer) { return &claimer == b; });
  release();
  // 'b' gets its cancel at once and no end later; 'a' keeps the finger to the end.
  EXPECT_EQ(trace, "a?b?bxa!");
}

TEST_F(SceneTouch, EachFingerIsItsOwn) {
  Delegate* a = add('a', 0, true, true);
  press({10, 10}, 0);
  press({50, 50}, 1);
  moveTo({13, 14}, 0);
  EXPECT_EQ(a->moved, (Vec2{3, 4}));
  moveTo({50, 60}, 1);
  // The first finger moved by (3, 4) and the second by (0, 10); each is measured from its own last
  // place.
  EXPECT_EQ(a->moved, (Vec2{3, 14}));
  release(0);
  Director::get().touchCancel(1);
  step();
  EXPECT_EQ(trace, "a?a?a~a~a!ax");
}

TEST_F(SceneTouch, LayersRegisterBeforeTheirChildrenAndLeaveAtOnce) {
  Layer* parent = Layer::create();
  Layer* child = Layer::create();
  parent->addChild(child);
  parent->setTouchEnabled(true);
  child->setTouchEnabled(true);
  // Switching touch on is only a wish while the layer is off stage; entering registers it.
  EXPECT_FALSE(touches.contains(parent));
  scene->addChild(parent);
  EXPECT_TRUE(touches.contains(parent));
  Delegate* below = add('b', 1);
  // The layers stand before 'b' and let nothing through, though none of them writes to the trace.
  EXPECT_EQ(tapped(), "");  // a wall
  child->setTouchEnabled(false);
  EXPECT_FALSE(touches.contains(child));
  parent->setTouchPriority(2);
  // At priority 2 the parent is asked after 'b', which has 1.
  EXPECT_EQ(tapped(), "b?");
  parent->removeFromParent();
  EXPECT_FALSE(touches.contains(parent));
  // Leaving the scene also takes out nodes that were registered by hand.
  below->removeFromParent();
  EXPECT_FALSE(touches.contains(below));
}

TEST_F(SceneTouch, SwitchedOffItCancelsWhatIsDown) {
  add('a', 0, true, true);
  press({1, 1});
  touches.setEnabled(false);
  release();
  // The cancel comes with the switching off, and the release that follows finds nobody to tell.
  EXPECT_EQ(trace, "a?ax");
  EXPECT_EQ(tapped(), "");
  touches.setEnabled(true);
  EXPECT_EQ(tapped(), "a?a!");
}

TEST_F(SceneTouch, TheBackKeyGoesToLayersOfTheRunningScene) {
  struct KeyLayer : Layer {
    void onBackKey() override { ++keys; }
    int keys = 0;
  };
  const Ptr<KeyLayer> asked = make<KeyLayer>();
  const Ptr<KeyLayer> silent = make<KeyLayer>();
  asked->setKeysEnabled(true);
  scene->addChild(asked.get());
  scene->addChild(silent.get());
  back();
  Director::get().pushScene(Scene::create());
  step();
  back();
  Director::get().popScene();
  step();
  back();
  asked->setKeysEnabled(false);
  back();
  // Four presses, of which two count: the second went to the pushed scene, and the fourth came
  // after the keys were switched off.
  EXPECT_EQ(asked->keys, 2);
  EXPECT_EQ(silent->keys, 0);
}
