#pragma once

#include <gtest/gtest.h>

#include <string>

#include "engine/base/Geometry.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"

// Base of tests that need the running engine: its real frames, with time and fingers in the test's hand. The clock
// stands at `kStart` (a Friday noon, Greenwich) and moves with the frames. Nothing of one test is left for the next;
// objects that somebody forgot to let go of are reported by the address sanitizer when the program ends.
class EngineTest : public ::testing::Test {
 public:
  static constexpr int64_t kStart = 1'700'222'400'000;  // 2023-11-17 12:00:00
  static constexpr double kFrame = 1.0 / 60;

 protected:
  explicit EngineTest(engine::Size window = {1280, 720});
  ~EngineTest() override;
  // Clears the stage while what the test keeps for its nodes is still there. Overrides call their base.
  void TearDown() override;

  // --- time
  void step(double seconds = kFrame);  // one frame
  void run(double seconds);            // as many frames of 1/60 as fit
  void putClockBack();                 // to the start, and to the same milliseconds from there

  // --- the player. Each event gets its frame, so its effect is there when the call returns.
  void press(engine::Vec2 point, int finger = 0);
  void moveTo(engine::Vec2 point, int finger = 0);
  void release(int finger = 0);
  void tap(engine::Vec2 point);
  void tap(const engine::Node* node);    // the middle of its box
  void tapAgain() { tap(fingers_[0]); }  // where the finger was last
  void drag(engine::Vec2 from, engine::Vec2 to, double seconds = 0.25);
  void type(const std::string& text);  // into the edit box that is open
  void back();

  virtual void beforeFrame(int64_t /*milliseconds*/) {}  // the clock has just gone on so far

  // --- the stage
  engine::Scene* runEmptyScene();  // on stage when this returns
  void setWindowSize(engine::Size size);
  static engine::Vec2 middleOf(const engine::Node* node);  // in the window

 private:
  engine::Vec2 fingers_[10];
  double unspentMilliseconds_ = 0;
};
