#pragma once

#include "engine/scene/Layer.h"

// Notices a quick swipe over a rectangle, to turn pages. It takes no touches itself: the panel hands its own on, and
// reads the direction before it hands on the end; none then was a tap.
class QNTurnPage : public engine::Layer {
 public:
  enum Direction { None = 0, Left = 1, Right = 2, Up = 3, Down = 4 };
  static constexpr int kWay = 30;  // how far the finger must go, on a screen of 1280 × 720

  // Calls back for left and right. Null for an empty rectangle.
  static QNTurnPage* create(engine::Rect rect, engine::Callback<> onTurn, int horizontal = kWay, int vertical = kWay);

  Direction getDirection() const { return direction_; }
  bool checkIfTouchLoction(const engine::Touch& touch);  // also the place from which the swipe counts

  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchMoved(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;

 private:
  static constexpr int kLongest = 250;  // milliseconds
  bool init(engine::Rect rect, engine::Callback<> onTurn, int horizontal, int vertical);

  engine::Rect rect_;
  engine::Callback<> onTurn_;
  engine::Size threshold_;
  engine::Vec2 start_;
  int64_t startTime_ = 0;
  Direction direction_ = None;
  bool decided_ = true;  // until a touch begins
};
