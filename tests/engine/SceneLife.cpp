/*
 * Checks that nodes outlive their own removal while one of their calls is running, and how
 * entering, leaving, timers and actions follow the tree. A Drastic node carries out a given deed
 * in one chosen call and then uses its own members; the first test pairs each deed with each call.
 * Traced nodes write '+' or '-' and their letter, which shows the order in which a family comes
 * and goes.
 */
#include <functional>
#include <string>

#include "engine/base/Notifications.h"
#include "engine/scene/Actions.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

// Does something drastic in whichever call is chosen, and then still needs itself.
class Drastic : public Layer {
 public:
  // The order counts: the touch calls stand first because the constructor and the test pick them
  // with <= TouchEnded, and kCalls stands last as the bound of the loop.
  enum Call { TouchBegan, TouchMoved, TouchEnded, Key, Timer, Update, ActionCall, Notification, Enter, kCalls };

  Drastic(Call call, std::function<void(Node*)> deed) : call_(call), deed_(std::move(deed)) {
    setTouchEnabled(call <= TouchEnded);
    setKeysEnabled(call == Key);
    if (call == Timer) schedule(&Drastic::onTimer);
    if (call == Update) scheduleUpdate();
    // The delay leaves the sequence unfinished, so the deed removes the target of an action that
    // still has a step to go.
    if (call == ActionCall) runAction(actions::sequence({actions::call(this, &Drastic::onAction), actions::delay(1)}));
    if (call == Notification) notifications::observe("now", Callback<Ref*>(this, &Drastic::onNotification));
  }

  static inline int deeds = 0;

  bool onTouchBegan(const Touch&) override { return act(TouchBegan); }
  void onTouchMoved(const Touch&) override { act(TouchMoved); }
  void onTouchEnded(const Touch&) override { act(TouchEnded); }
  void onBackKey() override { act(Key); }
  void onTimer() { act(Timer); }
  void update(float) override { act(Update); }
  void onAction() { act(ActionCall); }
  void onNotification() { act(Notification); }
  void onEnter() override {
    Layer::onEnter();
    act(Enter);
  }

 private:
  bool act(Call call) {
    // True also for the calls that were not chosen: onTouchBegan must claim the finger, or the
    // moved and ended calls would never come.
    if (call != call_) return true;
    deed_(this);
    ReleasePool::drainCurrent();  // only whoever is calling keeps it alive now
    // Touches memory that belongs to the node, which would already be freed if the caller held no
    // reference of its own.
    text_ += "still here";
    ++deeds;
    return true;
  }

  Call call_;
  std::function<void(Node*)> deed_;
  std::string text_ = "a text that is long enough to live on the heap, ";
};

class Traced : public Node {
 public:
  Traced(std::string& trace, char name) : trace_(trace), name_(name) {}
  // Writes before the base call, because that one passes the entering on to the children; so the
  // parent's sign comes first. Leaving works the same way.
  void onEnter() override {
    trace_ += '+';
    trace_ += name_;
    Node::onEnter();
  }
  void onExit() override {
    trace_ += '-';
    trace_ += name_;
    Node::onExit();
  }

 private:
  std::string& trace_;
  char name_;
};

class SceneLife : public EngineTest {
 protected:
  std::string trace;
};

}  // namespace

TEST_F(SceneLife, NodesMayRemoveThemselvesTheirParentAndSceneFromAnyCall) {
  const std::pair<const char*, std::function<void(Node*)>> deeds[] = {
      {"itself", [](Node* node) { node->removeFromParent(); }},
      {"its parent", [](Node* node) { node->getParent()->removeFromParent(); }},
      {"its scene's children", [](Node*) { Director::get().getRunningScene()->removeAllChildren(); }},
      {"its scene", [](Node*) { Director::get().replaceScene(Scene::create()); }},
      {"everything", [](Node*) { Director::get().shutdown(); }},
  };
  for (const auto& [what, deed] : deeds) {
    for (int call = 0; call < Drastic::kCalls; ++call) {
      SCOPED_TRACE(std::string(what) + " in call " + std::to_string(call));
      Drastic::deeds = 0;
      Scene* scene = runEmptyScene();
      {
        // Held for this block only, so a deed that removes the parent during addChild does not
        // destroy it under the test's hands. Afterwards the tree alone owns it.
        const Ptr<Node> parent = Node::create();
        if (call != Drastic::Enter) parent->addChild(make<Drastic>(static_cast<Drastic::Call>(call), deed));
        scene->addChild(parent.get());
        // Here the parent is already on stage, so the node enters, and does its deed, inside
        // addChild itself.
        if (call == Drastic::Enter) parent->addChild(make<Drastic>(Drastic::Enter, deed));
      }
      // One drag brings the began, moved and ended calls, so it serves all three.
      if (call <= Drastic::TouchEnded) drag({10, 10}, {50, 50}, 0.02);
      if (call == Drastic::Key) back();
      if (call == Drastic::Notification) notifications::post("now");
      run(0.1);
      // Exactly one: a node left on stage would be updated about six times in 0.1 s.
      EXPECT_EQ(Drastic::deeds, 1);
      // After the deed on everything this is the second shutdown in a row, which has to work as
      // well.
      Director::get().shutdown();
    }
  }
}

TEST_F(SceneLife, ComesAndGoesParentFirst) {
  Scene* scene = runEmptyScene();
  Node* parent = make<Traced>(trace, 'p');
  Node* child = make<Traced>(trace, 'c');
  parent->addChild(child);
  EXPECT_EQ(trace, "");
  scene->addChild(parent);
  parent->addChild(make<Traced>(trace, 'd'));
  EXPECT_TRUE(child->isOnStage());
  child->removeFromParent();
  parent->removeFromParent();
  // Nothing is written while the family is off stage. 'd' enters at once since its parent is
  // already there, and 'c' is not told to leave again with 'p'.
  EXPECT_EQ(trace, "+p+c+d-c-p-d");
}

TEST_F(SceneLife, ChildrenThatComeWhileTheParentEntersEnterOnce) {
  struct Filling : Traced {
    // Keeps a reference of its own because the one in Traced is private.
    explicit Filling(std::string& all) : Traced(all, 'f'), trace_(all) {}
    void onEnter() override {
      // 'a' comes before the node is on stage and enters with the base call, after '+f'. 'b' comes
      // afterwards and enters inside addChild. Neither may be told twice.
      addChild(make<Traced>(trace_, 'a'));
      Traced::onEnter();
      addChild(make<Traced>(trace_, 'b'));
    }
    std::string& trace_;
  };
  Scene* scene = Scene::create();
  scene->addChild(make<Filling>(trace));
  Director::get().runScene(scene);
  step();
  EXPECT_EQ(trace, "+f+a+b");
}

TEST_F(SceneLife, WithoutCleanUpTimersAndActionsOnlyRest) {
  int ticks = 0;
  Scene* scene = runEmptyScene();
  const Ptr<Node> node = Node::create();
  scene->addChild(node.get());
  node->schedule(Callback<float>([&](float) { ++ticks; }));
  node->runAction(actions::moveTo(1, {60, 0}), 4);
  run(0.5);
  EXPECT_EQ(ticks, 30);
  // False keeps the timer and the action, which stand still until the node is back on stage.
  node->removeFromParent(false);
  run(1);
  EXPECT_EQ(ticks, 30);
  EXPECT_NEAR(node->getPosition().x, 30, 0.1);
  scene->addChild(node.get());
  run(0.25);
  EXPECT_EQ(ticks, 45);
  // The second off stage did not count: 0.5 s and 0.25 s of a one-second move to 60 give 45.
  EXPECT_NEAR(node->getPosition().x, 45, 0.1);
  // Without the argument both are thrown away, so coming back brings no more ticks.
  node->removeFromParent();
  EXPECT_EQ(node->countActions(), 0);
  scene->addChild(node.get());
  run(0.25);
  EXPECT_EQ(ticks, 45);
}
