#pragma once

#include "engine/scene/Layer.h"
#include "pb/beautySend.pb.h"

// A girl on the road. She floats from left to right in the time that her escort takes, and goes when she has arrived.
class QNGirlInfo : public engine::Layer {
 public:
  using Escort = Quen::Msg::RoleInfoInBeautySend;
  enum Tags { kFigure = 600, kCloud = 601 };

  static QNGirlInfo* create(const Escort& escort, float y) { return engine::makeInit<QNGirlInfo>(escort, y); }
  bool init(const Escort& escort, float y);
  bool onTouchBegan(const engine::Touch& touch) override;

  int getGirl() const;  // her index in the table
  void turnOver();      // hurries to the end and fades

  Escort info;
  engine::Callback<> onTap;
  engine::Callback<> onArrival;  // not after `turnOver`

 private:
  float findX() const;
  void walkOn();
  void removeIt();
};
