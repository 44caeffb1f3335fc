#pragma once

#include "engine/scene/Layer.h"

// A pane for the role window: what the chosen role or pet is, over the equipment in the bag that it could wear. Nothing
// in this edition uses it.
class EquipLayer : public engine::Layer {
 public:
  static constexpr int kGrid = 20050;

  static EquipLayer* create() { return engine::makeInit<EquipLayer>(); }
  bool init();

 private:
  void addCaptions();
};
