#pragma once

#include <cstdint>
#include <optional>

#include "engine/scene/Layer.h"

// A layer of item cells that tells taps, double taps and long presses apart, one finger at a time. A tap only counts
// half a second after the finger came down, when it is clear that no second one follows.
class QNItemTouchLayer : public engine::Layer {
 public:
  static constexpr int kNoCell = -1;

  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;
  void onTouchCancelled(const engine::Touch& touch) override;
  void onExit() override;

 protected:
  virtual int getCellAt(engine::Vec2 windowPoint) const = 0;             // kNoCell where there is none to be seen
  virtual void onPressed(int /*cell*/, engine::Vec2 /*windowPoint*/) {}  // not with the second press of a double tap
  virtual void onTap(int cell, engine::Vec2 windowPoint) = 0;
  virtual void DoubleClickItem(int cell) = 0;
  virtual void onLongPress(int /*cell*/) {}
  // Where the player picks one item after the other, a press on the next one makes the waiting tap count at once.
  virtual bool isPicking() const { return false; }

  void forgetTap();  // this touch is something else: a scroll, a swipe, a drag
  bool isFollowing(const engine::Touch& touch) const { return finger_ == touch.id; }

 private:
  void tapTimeUp();
  void pressTimeUp();

  std::optional<int> finger_;
  bool tapWaits_ = false;
  int cell_ = kNoCell;  // under the finger when it came down
  engine::Vec2 point_;
  std::optional<int64_t> lastRelease_;  // in milliseconds
};
