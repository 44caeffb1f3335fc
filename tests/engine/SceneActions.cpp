/*
 * Runs actions on a node in a running scene and checks where the node stands after a given time.
 * The fixture holds the node and a trace, to which small call actions add letters, so the order
 * and moment of each step can be read from one text. run() goes through a stretch of time in
 * frames, while step() makes a single frame, of a chosen length where one is given. Covered are
 * exact ends, sequences, changes made from within a call, copies, reversal, and the animation of
 * frames and bars.
 */
#include "engine/scene/Actions.h"

#include <string>
#include <vector>

#include "engine/draw/ProgressBar.h"
#include "engine/draw/Sprite.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

class SceneActions : public EngineTest {
 protected:
  void SetUp() override {
    node = Node::create();
    runEmptyScene()->addChild(node.get());
  }
  // The letter is captured by value, because the action runs long after this method has returned.
  Action* write(char c) {
    return actions::call(Callback<>([this, c] { trace += c; }));
  }
  Ptr<Node> node;
  std::string trace;
};

}  // namespace

TEST_F(SceneActions, EndExactly) {
  node->setPosition(10, 10);
  node->setOpacity(100);
  // Length and targets are uneven on purpose: adding up small steps would miss them, so the ends
  // checked below have to be set exactly.
  node->runAction(actions::moveTo(0.33f, {0.1f, 0.7f}));
  node->runAction(actions::scaleTo(0.7f, 0.3f, -1.1f));
  node->runAction(actions::rotateTo(0.21f, 1080));
  node->runAction(actions::fadeTo(0.5f, 33));
  node->runAction(actions::blink(0.5f, 3));
  run(0.1);
  // After 0.1 of 0.21 seconds the angle is about 514.
  EXPECT_GT(node->getRotation(), 360);  // three whole turns, not the shorter way
  run(0.9);
  EXPECT_EQ(node->getPosition(), (Vec2{0.1f, 0.7f}));
  EXPECT_EQ(node->getScaleX(), 0.3f);
  EXPECT_EQ(node->getScaleY(), -1.1f);
  EXPECT_EQ(node->getRotation(), 1080);
  EXPECT_EQ(node->getOpacity(), 33);
  // However the blinking falls on the frames, it has to leave the node visible.
  EXPECT_TRUE(node->isVisible());
  EXPECT_EQ(node->countActions(), 0);
}

TEST_F(SceneActions, HalfTurnsRepeatedNeverStop) {
  node->runAction(
      actions::repeatForever(actions::sequence({actions::rotateTo(0.5f, 180), actions::rotateTo(0.5f, 360)})));
  for (int i = 0; i < 3; ++i) {
    run(0.25);
    // From the second round on, the turn to 180 starts at 360. It has to go on forwards, passing
    // 90; turning back would pass 270 at this moment.
    EXPECT_NEAR(node->getRotation(), 90, 0.1);
    run(0.5);
    EXPECT_NEAR(node->getRotation(), 270, 0.1);
    run(0.25);
  }
}

TEST_F(SceneActions, ComeOneAfterTheOtherWithoutLosingTime) {
  // The null among the actions is skipped and doesn't end the list.
  node->runAction(actions::sequence({write('a'), actions::delay(0.5f), write('b'), nullptr, write('c'),
                                     actions::together({actions::moveBy(0.5f, {10, 0}), actions::moveBy(1, {0, 10})}),
                                     write('d')}));
  step();
  EXPECT_EQ(trace, "a");
  // The step above has used a sixtieth of the delay, so it ends exactly here, and both calls after
  // it run in that same frame.
  run(0.5 - 1.0 / 60);
  EXPECT_EQ(trace, "abc");
  // The two moves add up although they run at once, and 'd' waits for the longer one.
  run(1);
  EXPECT_EQ(trace, "abcd");
  EXPECT_EQ(node->getPosition(), (Vec2{10, 10}));
  // All of it in one long frame.
  trace.clear();
  node->runAction(actions::repeat(actions::sequence({actions::delay(0.25f), write('r')}), 3));
  // 0.6 seconds hold two rounds of 0.25, and the remaining 0.1 counts towards the third, which
  // therefore ends at 0.75, within the next step of 0.2.
  step(0.6);
  EXPECT_EQ(trace, "rr");
  step(0.2);
  EXPECT_EQ(trace, "rrr");
}

TEST_F(SceneActions, MayStopAndStartOthersFromACall) {
  node->runAction(actions::sequence({actions::call(Callback<>([this] {
                                       // Stops the very sequence that is running this call, so 'x'
                                       // must not follow, and the second sequence, which hasn't
                                       // had its turn, writes nothing. What is started after the
                                       // stop stays.
                                       node->stopAllActions();
                                       trace += 's';
                                       node->runAction(actions::sequence({actions::delay(0.1f), write('n')}), 7);
                                     })),
                                     write('x')}),
                  7);
  node->runAction(actions::sequence({write('y'), write('z')}));
  step();
  EXPECT_EQ(trace, "s");
  EXPECT_EQ(node->countActions(), 1);
  EXPECT_NE(node->getActionByTag(7), nullptr);
  // kNoTag is no tag to search for, even while an action is running.
  EXPECT_EQ(node->getActionByTag(kNoTag), nullptr);
  run(0.2);
  EXPECT_EQ(trace, "sn");
  // One that begins itself anew.
  const Ptr<Action> again = actions::sequence({actions::delay(0.1f), actions::call(Callback<>([&] {
                                                 trace += 'r';
                                                 // The trace is "sn" at first. The action restarts
                                                 // itself at lengths 3 and 4 and stops at 5, which
                                                 // makes three letters.
                                                 if (trace.size() < 5) node->runAction(again.get());
                                               }))});
  node->runAction(again.get());
  run(1);
  EXPECT_EQ(trace, "snrrr");
  EXPECT_EQ(node->countActions(), 0);
}

TEST_F(SceneActions, GoBackAndCanBeCopied) {
  const Ptr<Action> there = actions::sequence({actions::moveBy(0.2f, {30, 0}), actions::rotateBy(0.2f, 40)});
  // Runs a copy, so that the original can still be reversed afterwards.
  node->runAction(there->clone());
  run(0.5);
  node->runAction(there->reverse());
  run(0.1);
  // Reversing also turns the order round: the rotation is undone first, and the position hasn't
  // changed yet.
  EXPECT_EQ(node->getPosition(), (Vec2{30, 0}));  // turns back first
  run(0.5);
  EXPECT_NEAR(node->getPosition().x, 0, 1e-4);
  EXPECT_NEAR(node->getRotation(), 0, 1e-4);
  // A move to a place doesn't know where it came from, so it has no reverse.
  EXPECT_EQ(actions::moveTo(1, {})->reverse(), nullptr);
}

TEST_F(SceneActions, ACopyDoesAllThatTheFirstWould) {
  using namespace actions;
  // The original itself isn't run, so its copy has to carry every nested part. The parts take 0.6
  // seconds in all, and the run below leaves 0.1 to spare.
  const Ptr<Action> first = sequence({
      together({actions::moveTo(0.1f, {5, 6}), scaleTo(0.1f, 2), rotateTo(0.1f, 30), fadeOut(0.1f)}),
      repeat(sequence({write('r'), delay(0.05f)}), 2),
      bezierTo(0.1f, {0, 50}, {50, 50}, {70, 8}),
      blink(0.1f, 2),
      fadeIn(0.1f),
      fadeTo(0.1f, 90),
      hide(),
  });
  node->runAction(first->clone());
  run(0.7);
  EXPECT_EQ(trace, "rr");
  EXPECT_EQ(node->getPosition(), (Vec2{70, 8}));
  EXPECT_EQ(node->getScaleX(), 2);
  EXPECT_EQ(node->getRotation(), 30);
  EXPECT_EQ(node->getOpacity(), 90);
  EXPECT_FALSE(node->isVisible());
}

TEST_F(SceneActions, BackwardsEachStepIsItsOpposite) {
  using namespace actions;
  // Hidden at the start, because the reverse begins with the opposite of hide().
  node->setVisible(false);
  node->runAction(
      sequence({write('a'), fadeIn(0.1f), repeat(moveBy(0.1f, {10, 0}), 3), write('b'), hide()})->reverse());
  run(0.5);
  // The calls have no opposite and simply run in reverse order. Three moves of -10 give the -30
  // below.
  EXPECT_EQ(trace, "ba");
  EXPECT_NEAR(node->getPosition().x, -30, 1e-3);
  EXPECT_EQ(node->getOpacity(), 0);
  EXPECT_TRUE(node->isVisible());
}

TEST_F(SceneActions, ShowEachFrameForItsTime) {
  Animation animation;
  animation.secondsPerFrame = 0.1f;
  for (int i = 0; i < 3; ++i) {
    Image image{1, 1, std::vector<uint8_t>(4, 255)};
    animation.frames.emplace_back(SpriteFrame::create(Texture::create(image), {0, 0, 1, 1}));
  }
  Sprite* sprite = Sprite::create();
  node->addChild(sprite);
  sprite->runAction(actions::sequence({actions::animate(animation), write('e')}));
  for (int i = 0; i < 3; ++i) {
    // Looks in the middle of each frame's 0.1 seconds, away from the change itself.
    run(0.05);
    EXPECT_EQ(sprite->getFrame(), animation.frames[static_cast<size_t>(i)]) << i;
    EXPECT_EQ(trace, "");
    run(0.05);
  }
  // The last frame also gets its full time before the sequence goes on, and stays afterwards.
  EXPECT_EQ(trace, "e");
  EXPECT_EQ(sprite->getFrame(), animation.frames[2]);

  ProgressBar* bar = ProgressBar::create(sprite);
  bar->setPercent(20);
  node->addChild(bar);
  bar->runAction(actions::progressTo(1, 60));
  run(0.5);
  // Halfway from 20 to 60, so the action starts from the bar's current value and not from zero.
  EXPECT_NEAR(bar->getPercent(), 40, 0.1);
  run(0.5);
  EXPECT_EQ(bar->getPercent(), 60);
}
