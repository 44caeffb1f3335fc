#pragma once

#include <cstdint>
#include <deque>
#include <utility>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Layer.h"

// Sends pictures one after another along a straight or curved way and removes each at its end: the icons of new things
// on their way into the bag.
class QNObjectAutoPath : public engine::Layer {
 public:
  static QNObjectAutoPath* createLinePath(float seconds, engine::Vec2 end);
  struct Curve {
    engine::Vec2 end, control1, control2;
  };
  static QNObjectAutoPath* createWithData(float seconds, const Curve& curve);

  // Type and id say what the picture stands for: the same thing doesn't fly twice at a time.
  void addAutoPathObject(engine::Sprite* sprite, uint32_t type, uint32_t id);
  int countObjects() const { return static_cast<int>(things_.size()); }  // not all arrived yet

 private:
  static constexpr engine::Vec2 kStart{320, 500};
  static constexpr float kInterval = 0.1f;
  void sendNext();
  void arrive(engine::Node* sprite);

  engine::Ptr<engine::Action> way_;  // each picture runs a copy
  std::deque<engine::Ptr<engine::Sprite>> waiting_;
  std::vector<std::pair<uint32_t, uint32_t>> things_;  // until all have arrived
  int moving_ = 0;
  bool busy_ = false;  // the timer runs
};
