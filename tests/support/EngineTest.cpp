/*
 * Drives the engine's director one frame at a time, on a clock that moves only when a step
 * advances it. Each touch, key or typed text goes to the director or the open edit box first, and
 * a frame follows to let it take effect. Taps and drags are built from press, moveTo and release,
 * which share the last point of each finger.
 */
#include "support/EngineTest.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/scene/Scheduler.h"
#include "engine/ui/EditBox.h"

using engine::Director;
using engine::Vec2;

EngineTest::EngineTest(engine::Size window) {
  putClockBack();
  engine::clock::setTimeZone(0);
  Director::get().setWindowSize(window);
  Director::get().setFramesDrawn(true);
}

void EngineTest::TearDown() {
  Director::get().shutdown();
  engine::ReleasePool::drainCurrent();
}

// The stage is cleared before the clock is reset. After an ordinary test TearDown runs twice, so
// what it calls must bear repeating.
EngineTest::~EngineTest() {
  EngineTest::TearDown();  // for those whose own TearDown kept it to itself
  engine::clock::reset();
}

void EngineTest::step(double seconds) {
  // Whole milliseconds go to the clock; the rest waits for the next frame.
  unspentMilliseconds_ += seconds * 1000;
  // The small addend saves a millisecond that rounding left just short of whole. Three frames of
  // 1/60 s give 16, 17 and 17 ms, together 50.
  const double whole = std::floor(unspentMilliseconds_ + 1e-6);
  unspentMilliseconds_ -= whole;
  // The clock moves before the hook and the director run, so both see the new time.
  engine::clock::advance(static_cast<int64_t>(whole));
  beforeFrame(static_cast<int64_t>(whole));
  Director::get().step(seconds);
}

void EngineTest::putClockBack() {
  engine::clock::set(kStart);
  unspentMilliseconds_ = 0;
}

void EngineTest::run(double seconds) {
  // Rounds to the nearest frame, but runs at least one: 0.4 s makes 24 frames, 0 s makes 1.
  const int frames = std::max(1, static_cast<int>(std::lround(seconds / kFrame)));
  for (int i = 0; i < frames; ++i) step();
}

void EngineTest::press(Vec2 point, int finger) {
  fingers_[finger] = point;
  Director::get().touchDown(finger, point);
  step();
}

void EngineTest::moveTo(Vec2 point, int finger) {
  fingers_[finger] = point;
  Director::get().touchMove(finger, point);
  step();
}

void EngineTest::release(int finger) {
  Director::get().touchUp(finger, fingers_[finger]);
  step();
}

void EngineTest::tap(Vec2 point) {
  press(point);
  release();
}

void EngineTest::tap(const engine::Node* node) {
  ASSERT_NE(node, nullptr);
  tap(middleOf(node));
}

void EngineTest::drag(Vec2 from, Vec2 to, double seconds) {
  press(from);
  const int frames = std::max(1, static_cast<int>(std::lround(seconds / kFrame)));
  // The last move has the fraction 1 and so ends at `to`; 0.25 s makes 15 moves.
  for (int i = 1; i <= frames; ++i) moveTo(from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
  release();
}

void EngineTest::type(const std::string& text) {
  const engine::Ptr<engine::EditBox> box = engine::EditBox::getOpened();
  ASSERT_TRUE(box) << "no edit box is open";
  box->type(text);
  step();
}

void EngineTest::back() {
  Director::get().backKey();
  step();
}

engine::Scene* EngineTest::runEmptyScene() {
  engine::Scene* scene = engine::Scene::create();
  Director::get().runScene(scene);
  step();
  return scene;
}

void EngineTest::setWindowSize(engine::Size size) { Director::get().setWindowSize(size); }

Vec2 EngineTest::middleOf(const engine::Node* node) {
  const engine::Rect box = node->getContentBox();
  return node->toWindow({box.midX(), box.midY()});
}
