#pragma once

#include "engine/scene/Layer.h"

// The opening: four pictures that fade into each other over the whole window, and then the making of a role. Nothing in
// this edition opens it.
class QNTransScence : public engine::Layer {
 public:
  static constexpr int kPictureTag = 5555;  // plus its number, from 1

  static QNTransScence* create() { return engine::makeInit<QNTransScence>(); }
  bool init();

 private:
  void showNext();

  int shown_ = 0;
};
