#pragma once

#include <string>

#include "engine/scene/Layer.h"

class QNMenu;
struct QNMissionData;
namespace engine {
class Sprite;
}

// What the boards of the main task and the daily task have in common: one plate to tap, with the task's name over what
// there is to do. Those of the HUD take taps; those of the copy screens only show.
class QNTaskBoard : public engine::Layer {
 public:
  enum Tags { kMenu = 10000, kNameLine, kTargetLine };

 protected:
  // Hidden until it shows a task. Answers the plate, on which the two lines are to be put; null without a picture.
  engine::Node* addPlate(engine::Sprite* picture, bool isHud, engine::Callback<engine::Node*> onTap);
  // `lineRoom`: how wide a line may be that has no box.
  void showTask(const std::string& name, const QNMissionData& task, float lineRoom = 0);
  void showNothing();

  static constexpr engine::Color3 kNameColor{255, 200, 68};
  bool isHud_ = false;

 private:
  QNMenu* menu_ = nullptr;  // a child
};
