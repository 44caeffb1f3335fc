#pragma once

#include "engine/scene/Layer.h"

// A layer whose button would begin the Morrow channel's login. The login screen does that itself.
class MorRowSdk : public engine::Layer {
 public:
  static MorRowSdk* create() { return engine::makeInit<MorRowSdk>(); }
  void menuCallBack();  // for the server that was chosen
};
