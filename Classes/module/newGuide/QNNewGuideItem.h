#pragma once

#include "engine/scene/Node.h"
#include "module/newGuide/QNNewGuideModel.h"

namespace engine {
class Sprite;
}

// One thing that a guide's overlay puts beside what it points at: an arrow with a few words, a tip, a picture or a box.
class QNNewGuideItem : public engine::Node {
 public:
  enum Direction { kLeft, kRight, kBelow, kAbove, kOnIt };  // where it stands

  static QNNewGuideItem* create(const GuideStep& step, const engine::Rect& target, bool isAroundNode);

 private:
  void initItemData(const GuideStep& step, const engine::Rect& target, bool isAroundNode);
  void addBox(const GuideStep& step, bool isAroundNode);
  void addLabel(const GuideStep& step, engine::Size size);
  void addInstruction(const GuideStep& step, engine::Sprite* arrow) const;

  uint32_t direction_ = kLeft;
};
